import type { YsyfyjCancelRecord, YsyfyjRecord } from '@/api/advances'
import type { IncPay } from '@/api/journal'
import { deductionsTotal } from '../debts/totals'
import { isOperable } from '../kit/dataScope'
import { sumsOf } from '../kit/sums'
import { useCompanyStore } from '../masterData/company'

/** An advance with what all screens show of it, in its own currency. */
export function advanceRow(row: YsyfyjRecord, ownOnly: boolean) {
  const { getUserNameShow, dmYsyfyjTypeNames } = useCompanyStore()
  return {
    ...row,
    subendJeTotal: deductionsTotal(row),
    dmPartnerName: row.partnerName,
    dmProjectName: row.projectName,
    dmDeptName: row.deptName,
    ysyfyjTypeName: dmYsyfyjTypeNames.get(row.ysyfyjTypeId)?.dmName ?? '',
    createUserName: getUserNameShow(row.createUserid),
    updateUserName: getUserNameShow(row.lastupdateUserid),
    /** Whether the user may change it, and write it off, as far as only own records may be. */
    extOperable: isOperable(row.createUserid, ownOnly),
  }
}

export type AdvanceRow = ReturnType<typeof advanceRow>

export const cancelRow = (row: YsyfyjCancelRecord) => ({
  ...row,
  updateUserName: useCompanyStore().userOf(row.lastupdateUserid)?.userName ?? '',
})

export type CancelRow = ReturnType<typeof cancelRow>

/** In yuan, of the advances received or of those paid. */
export function advanceTotals(rows: readonly AdvanceRow[], side: IncPay) {
  const { inYuan } = sumsOf(rows)
  const sum = (amount: (row: AdvanceRow) => number) => inYuan((row) => (row.balanceIncPay === side ? amount(row) : 0))
  return {
    ysyfyjJe: sum(({ ysyfyjJe }) => ysyfyjJe),
    ysyfyjYe: sum(({ ysyfyjYe }) => ysyfyjYe),
    subend: sum(({ subendJeTotal }) => subendJeTotal),
  }
}
