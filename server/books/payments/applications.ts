import { Exact, converted } from '../ledger/currencies'
import type { Member } from '../../http/access'
import { holdWithCashier } from '../approvals/cashier'
import { applicationRow } from '../applications/rows'
import type { Entry } from '../ledger'
import { bookPayment } from './entries'

/** What is still to be paid, in the application's currency. */
export async function leftToPay(member: Member, applyId: number) {
  const { applyJe, cnShifuJe, notdbMoneyRate } = await applicationRow(member, applyId)
  return Exact.max(new Exact(applyJe).minus(converted(cnShifuJe ?? 0, 1, notdbMoneyRate)), 0).toNumber()
}

type Money = Pick<Entry, 'accountId' | 'dmBalanceKmId' | 'balanceRq' | 'balanceJe' | 'balanceZy' | 'balancePics'>

/** Books an expense for whom and what the application names, in its currency. */
export async function bookApplicationPayment(member: Member, applyId: number, money: Money) {
  const record = { ywType: 'APPLY_M', ywId: applyId } as const
  await holdWithCashier(member, record)
  const { dmPartnerId, dmProjectId, dmDeptId, employeeId, dmMoneyRateId } = await applicationRow(member, applyId)
  const named = { dmPartnerId, dmProjectId, dmDeptId, employeeId }
  const ids = Object.fromEntries(Object.entries(named).filter(([, id]) => id))
  await bookPayment(member, record, { ...money, ...ids }, dmMoneyRateId)
}
