import { eq } from 'drizzle-orm'
import type { baoxiao } from '../../db/claims'
import type { Member } from '../../http/access'
import { forbid, refuse } from '../../http/refusal'
import { filersFor } from '../people/filers'
import { isLinked } from '../records/linked'
import { takeBooksTurn } from '../records/turn'
import { needUnchanged } from '../records/unchanged'
import { backFromCashier, passToCashier } from './events'
import { approvalOf } from './held'
import { findRecord, kinds, type Submitted } from './kinds'

/** To the cashier without an approval, and back from him. */

/** The record, if the cashier has it. Until the work is done nobody takes it back or pays it. */
export async function holdWithCashier(member: Member, record: Submitted) {
  await takeBooksTurn(member)
  const found = await findRecord(member, record)
  return found.handedTime ? found : refuse(`该${kinds[record.ywType].label}不在出纳处，请刷新后再试`)
}

export const cashierMoves = ['to', 'rollback', 'back'] as const

/** Who filed it hands it over or takes it back; the cashier returns it. */
export const moveToCashier = (member: Member, record: Submitted, move: (typeof cashierMoves)[number]) =>
  move === 'to' ? handOver(member, record) : takeFromCashier(member, record, move === 'back')

export async function handOver(member: Member, record: Submitted) {
  await takeBooksTurn(member)
  const { label } = kinds[record.ywType]
  const { filer, handedTime, ...changed } = await findRecord(member, record)
  if (!(await filersFor(member)).includes(filer)) forbid(`只能提交自己的${label}`)
  if (handedTime) refuse(`该${label}已交给出纳，请刷新后再试`)
  if (await approvalOf(member, record.ywType, record.ywId)) refuse(`该${label}已有审批流程，请先完成审批`)
  needUnchanged(member, changed)
  await passToCashier(member, record)
}

export async function takeFromCashier(member: Member, record: Submitted, isReturned: boolean) {
  const { tx, userId } = member
  const { filer, payer, ...changed } = await holdWithCashier(member, record)
  const { label, table, id } = kinds[record.ywType]
  if (!isReturned && !(await filersFor(member)).includes(filer)) forbid(`只能撤回自己的${label}`)
  if (payer && !isReturned) refuse(`该${label}已付款，不能撤回`)
  if (await isLinked(tx, record)) refuse(`该${label}已关联日记账或预付，请先移出`)
  // A colleague may have paid it just now.
  needUnchanged(member, changed)
  // A payment that nothing stands behind was saved by mistake.
  const unpaid = { cnShifuUserid: null, cnShifuTime: null, cnShifuJe: null, isPaid: false, cnShifuBalanceNotneed: 0 }
  const unlent = 'cnYujieJe' in table && { cnYujieJe: null, typedYujieJe: '0', cnShifuRq: null }
  const returned = isReturned ? { returnedUserid: userId, returnedTime: new Date() } : { returnedUserid: null, returnedTime: null }
  await tx
    .update(table as typeof baoxiao)
    .set({ handedTime: null, ...returned, ...unpaid, ...unlent })
    .where(eq(id, record.ywId))
  await backFromCashier(member, record, isReturned)
}
