import { Exact } from '@/utils/decimals'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { holdWithCashier } from '../approvals/cashier'
import { applicationRow } from '../applications/rows'
import type { Entry } from '../ledger'
import { needUnchanged } from '../records/unchanged'
import { bookPayment } from './entries'

type Money = Pick<Entry, 'accountId' | 'dmBalanceKmId' | 'balanceRq' | 'balanceJe' | 'balanceZy' | 'balancePics'>

/** What the cashier knew: how much had been paid, in yuan, and when the application was changed last. */
interface Known {
  paidBefore?: string
  lastupdateTime?: string
}

/** Books an expense for whom and what the application names, in its currency. */
export async function bookApplicationPayment(member: Member, applyId: number, money: Money, { paidBefore, lastupdateTime }: Known) {
  const record = { ywType: 'APPLY_M', ywId: applyId } as const
  needUnchanged(member, await holdWithCashier(member, record), lastupdateTime)
  const { dmPartnerId, dmProjectId, dmDeptId, employeeId, dmMoneyRateId, cnShifuJe } = await applicationRow(member, applyId)
  if (paidBefore && !new Exact(paidBefore).eq(cnShifuJe ?? 0)) refuse('该申请单的付款刚有变动，请返回后重新打开')
  const named = { dmPartnerId, dmProjectId, dmDeptId, employeeId }
  const ids = Object.fromEntries(Object.entries(named).filter(([, id]) => id))
  await bookPayment(member, record, { ...money, ...ids }, dmMoneyRateId)
}
