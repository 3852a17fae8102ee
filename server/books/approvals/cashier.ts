import { and, eq } from 'drizzle-orm'
import { ysyfyjCancel } from '../../db/advances'
import { balanceLink } from '../../db/journal'
import type { Member } from '../../http/access'
import { forbid, refuse } from '../../http/refusal'
import { takeTurn } from '../records/turn'
import { backFromCashier } from './events'
import { approvalOf } from './held'
import { findRecord, kinds, type Submitted } from './kinds'

/** To the cashier without an approval, and back from him. */

const setHanded = ({ tx }: Member, { ywType, ywId }: Submitted, handedTime: Date | null) =>
  tx.update(kinds[ywType].table).set({ handedTime }).where(eq(kinds[ywType].id, ywId))

export async function handOver(member: Member, record: Submitted) {
  await takeTurn(member)
  const { label } = kinds[record.ywType]
  const { filer, handedTime } = await findRecord(member, record)
  if (filer !== member.userId) forbid(`只能提交自己的${label}`)
  if (handedTime) refuse(`该${label}已交给出纳，请刷新后再试`)
  if (await approvalOf(member, record.ywType, record.ywId)) refuse(`该${label}已有审批流程，请先完成审批`)
  await setHanded(member, record, new Date())
}

/** Returned by the cashier, or taken back by who filed it. */
export async function takeBack(member: Member, record: Submitted, isReturned: boolean) {
  const { tx, userId } = member
  await takeTurn(member)
  const { label } = kinds[record.ywType]
  const { filer, handedTime, payer } = await findRecord(member, record)
  if (!isReturned && filer !== userId) forbid(`只能撤回自己的${label}`)
  if (!handedTime) refuse(`该${label}不在出纳处，请刷新后再试`)
  if (payer) refuse(`该${label}已付款，不能退回`)
  const uses = [balanceLink, ysyfyjCancel].map((table) =>
    tx.$count(table, and(eq(table.ywType, record.ywType), eq(table.ywId, record.ywId))),
  )
  if ((await Promise.all(uses)).some(Boolean)) refuse(`该${label}已关联日记账或预付，请先移出`)
  await setHanded(member, record, null)
  await backFromCashier(member, record, isReturned)
}
