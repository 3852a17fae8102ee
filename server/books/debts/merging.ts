import { and, eq, inArray, or } from 'drizzle-orm'
import type { IncPay } from '@/api/journal'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { passInvoices } from '../invoices/links'
import { listed } from '../masterData/references'
import { takeBooksTurn } from '../records/turn'
import { recountDebts } from './balance'
import { debtScopes, holdDebt, type Debt } from './held'
import { needUntouched, takeDebtCode } from './records'

/** Puts records of one partner under a new one, which is described as the first of them. Merged ones among them dissolve in it. */
export async function mergeDebts(member: Member, side: IncPay, ids: number[]) {
  const { tx, userId } = member
  if (new Set(ids).size < 2) refuse('请至少选择两条记录')
  await takeBooksTurn(member)
  const found = await debtScopes[side].holdAllForChange(member, ids)
  const first = found.find(({ shouldIncPayId }) => shouldIncPayId === ids[0])!
  const differ = (key: keyof Debt) => found.some((debt) => debt[key] !== first[key])
  if (found.some(({ parentId }) => parentId)) refuse('所选记录中有已合并到其他记录的，请先移出')
  if (differ('dmPartnerId')) refuse('只能合并同一对方单位的记录')
  if (differ('dmMoneyRateId')) refuse('只能合并同一货币单位的记录')

  const { shouldIncPayId: _, createTime: __, lastupdateTime: ___, ...described } = first
  const [head] = await tx
    .insert(shouldIncPay)
    .values({
      ...described,
      hasChildRecord: 1,
      shouldCode: await takeDebtCode(member, side),
      subendQtsm: listed(found.map(({ subendQtsm }) => subendQtsm)),
      createUserId: userId,
      lastupdateUserId: userId,
    })
    .returning({ shouldIncPayId: shouldIncPay.shouldIncPayId })

  const idsWhere = (hasChildRecord: 0 | 1) =>
    found.filter((debt) => debt.hasChildRecord === hasChildRecord).map(({ shouldIncPayId }) => shouldIncPayId)
  const dissolved = idsWhere(1)
  await tx
    .update(shouldIncPay)
    .set({ parentId: head.shouldIncPayId })
    .where(or(inArray(shouldIncPay.shouldIncPayId, idsWhere(0)), inArray(shouldIncPay.parentId, dissolved)))
  if (dissolved.length) {
    await tx
      .update(shouldIncPayCancel)
      .set({ shouldIncPayId: head.shouldIncPayId })
      .where(inArray(shouldIncPayCancel.shouldIncPayId, dissolved))
    await passInvoices(member, { ywType: 'SHOULDINCPAY', ywId: head.shouldIncPayId }, dissolved)
    await tx.delete(shouldIncPay).where(inArray(shouldIncPay.shouldIncPayId, dissolved))
  }
  await recountDebts(tx, head.shouldIncPayId)
  return head.shouldIncPayId
}

/** Moves records out of the one that they were merged into; all of them, when none are named. Without any it is no more. */
export async function takeOut(member: Member, mergedId: number, ids?: number[]) {
  const { tx } = member
  const { hasChildRecord } = await holdDebt(member, mergedId, 'change')
  if (!hasChildRecord) refuse('该记录不是合并记录')
  await needUntouched(tx, mergedId)
  const out = await tx
    .update(shouldIncPay)
    .set({ parentId: null })
    .where(and(eq(shouldIncPay.parentId, mergedId), ids && inArray(shouldIncPay.shouldIncPayId, ids)))
    .returning({ shouldIncPayId: shouldIncPay.shouldIncPayId })
  if (out.length === 0 || (ids && out.length < new Set(ids).size)) refuse('所选记录已不在该合并记录中，请刷新后再试')
  const [left] = await tx.select({ id: shouldIncPay.shouldIncPayId }).from(shouldIncPay).where(eq(shouldIncPay.parentId, mergedId)).limit(1)
  if (!left) await tx.delete(shouldIncPay).where(eq(shouldIncPay.shouldIncPayId, mergedId))
  await recountDebts(tx, mergedId, ...out.map(({ shouldIncPayId }) => shouldIncPayId))
}
