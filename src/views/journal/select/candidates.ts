/*
 * Fetches and describes the journal entries that can be linked to another record. A paged,
 * reactive list turns a CandidateQuery into the external request, and its rows are then completed
 * with the empty parts that a detail sheet expects. The two looks tell a list how to show such
 * entries, and differ in how the sheet labels the sum.
 */
import { reactive } from 'vue'
import { accountBalanceQueryFromExternal, type ExternalBalance } from '@/api/journal'
import type { Page } from '@/api/kit'
import type { ItemField, ListLook } from '@/components/lists/listConfig'
import { externalRow, type ExternalRow } from '@/store/journal/rows'
import { pagedList } from '@/store/kit/pagedList'
import { useCompanyStore } from '@/store/masterData/company'
import { numberFormat } from '@/utils/formatUtil'
import { colourOf, isIncome, sumOf } from '../list/cardLines'
import { detailLines, type EntryDetail } from '../list/detailLines'

/** What entries that can be linked to a record are asked for. */
export interface CandidateQuery {
  beginRq: string
  endRq: string
  balanceIncPay: string
  balanceZy: string
  dmPartnerId: string
  employeeId: string
  dmProjectId?: string
  dmDeptId?: string
  dmBalanceKmId?: number[]
  /** 0: the oldest first. */
  isOrderByDesc?: 0
  /** "1": only those that were marked as advances. */
  ysyfBj?: string
}

export type JournalCandidate = EntryDetail & Pick<ExternalBalance, 'ysyfyjId' | 'ysyfyjCancelId' | 'uses' | 'balanceProjectJe'>

/** An entry as its sheet shows it, without its projects and lines. */
export const candidateOf = (row: ExternalRow): JournalCandidate => ({ ...row, projects: [], list_abdetail: [], userFields: [] })

export const journalCandidates = () =>
  reactive(
    pagedList(
      async (
        page: Page,
        {
          beginRq,
          endRq,
          balanceIncPay,
          balanceZy,
          dmPartnerId,
          dmProjectId,
          dmDeptId,
          dmBalanceKmId,
          employeeId,
          ysyfBj,
          isOrderByDesc,
        }: CandidateQuery,
      ) => {
        // The store is asked when a page is loaded, not when the list is made, so the request
        // carries the company that is current at that moment.
        const company = useCompanyStore()
        // The conditions are named one by one, so further properties on the query object do not
        // reach the request. The two dates are left out here because the request knows them by
        // other names.
        const asked = {
          balanceIncPay,
          balanceZy,
          dmPartnerId,
          dmProjectId,
          dmDeptId,
          dmBalanceKmId,
          employeeId,
          ysyfBj,
          isOrderByDesc,
        }
        // Both calls run side by side, and the page is handed on once the users are there, too. If
        // either call rejects, loading the page fails.
        const [answer] = await Promise.all([
          accountBalanceQueryFromExternal({
            companyId: company.currentCompanyId,
            ...asked,
            beginBalanceRq: beginRq,
            endBalanceRq: endRq,
            ...page,
          }),
          company.need('dmUsers'),
        ])
        // What is returned is still the raw answer; its rows are converted in the next function
        // given to pagedList.
        return answer
      },
      (rows) => rows.map((row) => candidateOf(externalRow(row, {}))),
    ),
  )

/**
 * The direction is worked out from the entry by isIncome, and sumLabel builds on it: an income is
 * labelled 收入金额, anything else 支出金额.
 */
export const wayOf = (entry: EntryDetail) => (isIncome(entry) ? '收入' : '支出')
export const sumLabel = (entry: EntryDetail) => `${wayOf(entry)}金额`

/**
 * Without `as const` these names would widen to plain strings, and their exact types would be lost
 * to detailLines.
 */
const sheet = [
  'sum',
  'date',
  'account',
  'subject',
  'summary',
  'partner',
  'project',
  'dept',
  'handler',
  'bookedBy',
  'booked',
  'changedBy',
  'changed',
] as const

/** What an entry pays already. */
export const usedFor = ({ uses, notdbMoneyJldw }: JournalCandidate) =>
  uses.map(({ title, code, je }) => `${title}${code} ${numberFormat(je)}${notdbMoneyJldw}`).join('，')

/** `label`: what stands before the amount. */
export const candidateLines = (label = sumLabel): ItemField<JournalCandidate>[] => [
  { label, value: sumOf, valueClass: (entry) => `amount ${colourOf(entry)}` },
  { label: '交易账户', value: 'accountName' },
  { label: '收支科目', value: 'balanceKmNameOnlyShow' },
  { label: '已用于', value: usedFor, show: usedFor },
]

/**
 * In the lines from candidateLines, usedFor is both the value and the condition for showing it: an
 * entry without uses gives '', which counts as false. Several uses are joined by '，'.
 */
export const journalCandidateLook: ListLook<JournalCandidate, JournalCandidate> = {
  titleField: 'balanceRq',
  fieldsConfig: candidateLines(),
  listColon: '：',
  // The sheet's title carries the entry's code, while the list uses the date as its title.
  detailTitle: ({ balanceCode }) => `收支详情(${balanceCode})`,
  detailColon: '',
  detailFieldsConfig: detailLines(sheet),
}

/** Its sheet says which way the money went. */
export const directedCandidateLook: typeof journalCandidateLook = {
  ...journalCandidateLook,
  detailFieldsConfig: detailLines(sheet, { sum: sumLabel }),
}
