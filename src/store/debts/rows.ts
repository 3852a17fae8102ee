import type { ShouldIncPayDetail, ShouldIncPayRecord } from '@/api/debts'
import { useCompanyStore } from '../masterData/company'
import { isOperable } from '../kit/dataScope'
import { withNames } from '../kit/shownNames'
import type { DebtSettings } from './config'
import { deductionsTotal } from './totals'

/** A record with what all screens show of it, whichever store holds it. */
export function debtRow(row: ShouldIncPayRecord, settings: DebtSettings) {
  const extOperable = isOperable(row.createUserid, settings.permissionEdit)
  const subendJe = deductionsTotal(row)
  return {
    ...withNames(row),
    subendJe,
    subendJeTotal: subendJe,
    accountName: useCompanyStore().getDmAccountName(row.accountId),
    /** Whether the user may change it, and settle it, as far as only own records may be. */
    extOperable,
    cancelOperable: extOperable,
  }
}

export type DebtRow = ReturnType<typeof debtRow>

/** With the record that it was merged into, and with those that were merged into it and their projects. */
export const debtDetail = ({ record, parent, childList, projects }: ShouldIncPayDetail, settings: DebtSettings) => ({
  ...debtRow(record, settings),
  parent: parent && debtRow(parent, settings),
  childList: (childList ?? []).map((child) => debtRow(child, settings)),
  projects,
})

export type DebtDetail = ReturnType<typeof debtDetail>
