/*
 * Builds how journal entries are shown under the record they make up, and the text that sums them.
 * `entryLook` starts from the look of journal candidates and replaces its title, card lines and
 * sheet, while the caller supplies the sheet's title, buttons, extra marks and amount label.
 * `entryTotal` puts the caller's two words before the two totals.
 */
import type { ListLook } from '@/components/lists/listConfig'
import { numberFormat } from '@/utils/formatUtil'
import { candidateLines, journalCandidateLook, sumLabel, usedFor, type JournalCandidate } from '@/views/journal/select/candidates'
import { detailLines } from '../journal/list/detailLines'

/** Others have a part of it. */
const isShared = ({ uses, balanceJe }: JournalCandidate) => uses.some(({ je }) => je !== balanceJe)

type Look = ListLook<JournalCandidate, JournalCandidate>

/** The entries that a record is made of. `marks`: what their sheets say besides. `label`: what stands before the amount of a row. */
export const entryLook = (
  detailTitle: string,
  detailOperOptions: Look['detailOperOptions'] = {},
  marks: readonly 'advance'[] = [],
  label = sumLabel,
): Look => ({
  ...journalCandidateLook,
  // This and the keys after it follow the spread, so they win over those of
  // `journalCandidateLook`. Among the card lines, the one whose value is `usedFor` is found by
  // identity and gets a condition: an entry of 100 with a single use of 100 does not show it, one
  // with a use of 60 does.
  titleField: ({ balanceRq, balanceCode }) => `${balanceRq}（${balanceCode}）`,
  fieldsConfig: [
    ...candidateLines(label).map((line) => (line.value === usedFor ? { ...line, show: isShared } : line)),
    { label: '对方单位', value: 'partnerNameOnlyShow', show: ({ partnerNameOnlyShow }) => partnerNameOnlyShow },
    { label: '经办人', value: 'employeeNameOnlyShow', show: ({ employeeNameOnlyShow }) => employeeNameOnlyShow },
    { label: '摘要', value: 'balanceZy', show: ({ balanceZy }) => balanceZy },
  ],
  detailTitle,
  detailColon: '：',
  detailFieldsConfig: detailLines(
    [
      'code',
      'sum',
      'date',
      'account',
      'subject',
      'partner',
      'project',
      'handler',
      'dept',
      'summary',
      ...marks,
      'bookedBy',
      'booked',
      'changedBy',
      'changed',
    ],
    { sum: sumLabel },
  ),
  detailOperOptions,
})

/** In yuan. */
export const entryTotal = (
  { balanceJfTotal, balanceDfTotal }: Record<'balanceJfTotal' | 'balanceDfTotal', number>,
  [income, expense]: readonly [string, string],
) => `${income}：${numberFormat(balanceJfTotal)}元\u2003${expense}：${numberFormat(balanceDfTotal)}元`
