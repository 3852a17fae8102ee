/*
 * Provides the list of advances that can be linked to another record, and the look to show them
 * in. The list loads page by page for the current company and turns each answer into rows; the
 * look then reads those rows, choosing its wording by the direction of each advance.
 */
import { reactive } from 'vue'
import { queryYsyfyjFromExternal, type YsyfyjQuery } from '@/api/advances'
import type { Page } from '@/api/kit'
import type { ListLook } from '@/components/lists/listConfig'
import { advanceRow, type AdvanceRow } from '@/store/advances/rows'
import { pagedList } from '@/store/kit/pagedList'
import { useCompanyStore } from '@/store/masterData/company'
import { advanceLines, closingLines } from '../lines'
import { directedTitle } from '../list/look'
import { sideOf } from '../sides'

type Asked = Pick<
  YsyfyjQuery,
  'beginRq' | 'endRq' | 'balanceIncPay' | 'ysyfyjTypeId' | 'queryYsyfyjYeType' | 'ysyfyjZy' | 'dmPartnerId' | 'employeeId'
>

/** The advances that can be linked to a record. */
export const advanceCandidates = () =>
  reactive(
    pagedList(
      async (page: Page, { beginRq, endRq, balanceIncPay, ysyfyjTypeId, queryYsyfyjYeType, ysyfyjZy, dmPartnerId, employeeId }: Asked) => {
        // Looked up inside the loader, so each page is asked for with the company that is current
        // at that moment.
        const company = useCompanyStore()
        // Copied field by field, so anything else on the query object stays out of the request.
        const asked = { beginRq, endRq, balanceIncPay, ysyfyjTypeId, queryYsyfyjYeType, ysyfyjZy, dmPartnerId, employeeId }
        // Both requests run side by side, but the answer is handed on after both are done, so the
        // rows are not built before the master data has arrived. If either fails, the page fails.
        const [answer] = await Promise.all([
          queryYsyfyjFromExternal({ companyId: company.currentCompanyId, ...asked, ...page }),
          company.need('dmUsers', 'dmYsyfyjTypeNames'),
        ])
        return answer
      },
      (rows) => rows.map((row) => advanceRow(row, false)),
    ),
  )

const word = ({ balanceIncPay }: AdvanceRow) => sideOf(balanceIncPay).word

/** `balanceFirst`: what is left of an advance is what counts, so its sheet begins with that. */
export function advanceCandidateLook(balanceFirst = false): ListLook<AdvanceRow, AdvanceRow> {
  // These changes are laid over the standard line. Without a `valueClass` the balance keeps
  // 'amount color-red' from there; with one it becomes plain 'amount'. So the balance is red in
  // the variant that puts it first.
  const balance = { label: '挂账余额', ...(balanceFirst ? {} : { valueClass: 'amount' }) }
  const sums = { sum: { label: '挂账金额' }, balance }
  // `as const` keeps the literal names, which `advanceLines` needs in order to accept them.
  const lines = balanceFirst
    ? (['sum', 'balance', 'date', 'partner', 'handler', 'type', 'deductions', 'project', 'dept', 'summary'] as const)
    : (['date', 'partner', 'handler', 'summary', 'type', 'sum', 'balance', 'deductions', 'project', 'dept'] as const)
  return {
    titleField: (advance) => directedTitle(advance, word(advance)),
    fieldsConfig: [
      {
        // Label, value and condition must test the same field first: the handler wins, then the
        // partner, and with neither the line is left out.
        label: ({ employeeName }) => (employeeName ? '经办人' : '对方单位'),
        value: ({ employeeName, dmPartnerName }) => employeeName || dmPartnerName,
        show: ({ employeeName, dmPartnerName }) => employeeName || dmPartnerName,
      },
      ...advanceLines(['sum', 'balance'], sums),
    ],
    listColon: '：',
    detailTitle: (advance) => `${word(advance)}详情(${advance.ysyfyjCode})`,
    detailColon: '',
    detailFieldsConfig: [...advanceLines(lines, { ...sums, type: { label: (advance) => `${word(advance)}类别` } }), ...closingLines],
  }
}
