import { Exact } from '@/utils/decimals'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { holdWithCashier } from '../approvals/cashier'
import { applicationRow } from '../applications/rows'
import type { Entry, PickedEntry } from '../ledger'
import { needUnchanged } from '../records/unchanged'
import { bookPayment, payWith } from './entries'
import { endApplication } from './recount'

type Money = Pick<Entry, 'accountId' | 'dmBalanceKmId' | 'balanceRq' | 'balanceJe' | 'balanceZy' | 'balancePics'>

const asLinked = (applyId: number) => ({ ywType: 'APPLY_M', ywId: applyId }) as const

/** `paidBefore`: what the cashier knew of, in yuan. */
async function rowToPay(member: Member, applyId: number, paidBefore?: string) {
  const application = await applicationRow(member, applyId)
  if (paidBefore && !new Exact(paidBefore).eq(application.cnShifuJe ?? 0)) refuse('该申请单的付款刚有变动，请返回后重新打开')
  return application
}

interface Said {
  paidBefore?: string
  /** Whether the rest isn't to be paid any more. Left out: as it was. */
  isEnd?: boolean
}

/** Books an expense for whom and what the application names, in its currency. */
export async function bookApplicationPayment(member: Member, applyId: number, money: Money, { paidBefore, isEnd }: Said) {
  needUnchanged(member, await holdWithCashier(member, asLinked(applyId)))
  const { dmPartnerId, dmProjectId, dmDeptId, employeeId, dmMoneyRateId } = await rowToPay(member, applyId, paidBefore)
  const named = { dmPartnerId, dmProjectId, dmDeptId, employeeId }
  const ids = Object.fromEntries(Object.entries(named).filter(([, id]) => id))
  await bookPayment(member, asLinked(applyId), { ...money, ...ids }, dmMoneyRateId)
  if (isEnd !== undefined) await endApplication(member, applyId, isEnd)
}

/** With an expense that is there. */
export async function payApplicationWith(member: Member, applyId: number, picked: PickedEntry, { paidBefore, isEnd }: Said) {
  await holdWithCashier(member, asLinked(applyId))
  await rowToPay(member, applyId, paidBefore)
  await payWith(member, asLinked(applyId), picked)
  if (isEnd !== undefined) await endApplication(member, applyId, isEnd)
}
