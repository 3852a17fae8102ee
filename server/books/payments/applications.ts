import { Exact } from '@/utils/decimals'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { holdWithCashier } from '../approvals/cashier'
import { applicationRow } from '../applications/rows'
import type { Entry } from '../ledger'
import { needUnchanged } from '../records/unchanged'
import { bookPayment } from './entries'

type Money = Pick<Entry, 'accountId' | 'dmBalanceKmId' | 'balanceRq' | 'balanceJe' | 'balanceZy' | 'balancePics'>

/** Books an expense for whom and what the application names, in its currency. `paidBefore`: what the cashier knew of, in yuan. */
export async function bookApplicationPayment(member: Member, applyId: number, money: Money, paidBefore?: string) {
  const record = { ywType: 'APPLY_M', ywId: applyId } as const
  needUnchanged(member, await holdWithCashier(member, record))
  const { dmPartnerId, dmProjectId, dmDeptId, employeeId, dmMoneyRateId, cnShifuJe } = await applicationRow(member, applyId)
  if (paidBefore && !new Exact(paidBefore).eq(cnShifuJe ?? 0)) refuse('该申请单的付款刚有变动，请返回后重新打开')
  const named = { dmPartnerId, dmProjectId, dmDeptId, employeeId }
  const ids = Object.fromEntries(Object.entries(named).filter(([, id]) => id))
  await bookPayment(member, record, { ...money, ...ids }, dmMoneyRateId)
}
