import { and, eq, inArray, sql } from 'drizzle-orm'
import type { StuffSymbol } from '@/api/orders'
import { linkedToOrder } from '@/utils/linkedToOrder'
import { stuffOrder, stuffOrderDetail } from '../../db/orders'
import { stuffInout, stuffInoutDetail } from '../../db/stock'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { takeBooksTurn } from '../records/turn'

/** What documents have moved of orders: it counts from the moment that a document is saved. */

/** Brings orders up to date, given the lines of theirs that documents have moved more or less of. */
export async function countMoved({ tx }: Pick<Member, 'tx'>, detailIds: (number | null)[]) {
  const ids = [...new Set(detailIds.filter((id) => id !== null))]
  if (ids.length === 0) return
  const moved = sql`(select coalesce(sum(${stuffInoutDetail.stuffSl}), 0) from ${stuffInoutDetail}
    where ${eq(stuffInoutDetail.stuffOrderDetailId, stuffOrderDetail.stuffOrderDetailId)})`
  const changed = await tx
    .update(stuffOrderDetail)
    .set({ stuffSlInout: moved })
    .where(inArray(stuffOrderDetail.stuffOrderDetailId, ids))
    .returning({ stuffOrderId: stuffOrderDetail.stuffOrderId })
  // What came beyond the order of one line is no part of another one. A line that takes something back is less than 0.
  const { stuffSl, stuffSlInout } = stuffOrderDetail
  const counted = sql`(select sum(greatest(least(${stuffSl}, 0), least(greatest(${stuffSl}, 0), ${stuffSlInout}))) from ${stuffOrderDetail}
    where ${eq(stuffOrderDetail.stuffOrderId, stuffOrder.stuffOrderId)})`
  const orderIds = changed.map(({ stuffOrderId }) => stuffOrderId)
  await tx.update(stuffOrder).set({ inoutTotalSl: counted }).where(inArray(stuffOrder.stuffOrderId, orderIds))
}

interface Fulfilling extends Pick<typeof stuffInoutDetail.$inferSelect, 'stuffOrderDetailId' | 'stuffId' | 'stuffJldw'> {
  symbol: StuffSymbol
}

/**
 * Refuses what can't fulfil the lines of orders that it names: commodities move as they were ordered, and once that is approved.
 * Answers these lines, in the order of those that fulfil them.
 */
export async function needOrdered({ tx, company }: Member, lines: Fulfilling[]) {
  const ids = lines.flatMap(({ stuffOrderDetailId }) => stuffOrderDetailId || [])
  if (ids.length === 0) return []
  const found = await tx
    .select({ line: stuffOrderDetail, symbol: stuffOrder.symbol, spStatus: stuffOrder.spStatus })
    .from(stuffOrderDetail)
    .innerJoin(stuffOrder, eq(stuffOrder.stuffOrderId, stuffOrderDetail.stuffOrderId))
    .where(and(eq(stuffOrder.companyId, company.companyId), inArray(stuffOrderDetail.stuffOrderDetailId, ids)))
  const ordered = new Map(found.map((row) => [row.line.stuffOrderDetailId, row]))
  return lines.flatMap(({ stuffOrderDetailId, stuffId, stuffJldw, symbol }) => {
    if (!stuffOrderDetailId) return []
    const { line, ...order } = ordered.get(stuffOrderDetailId) ?? refuse('订单明细不存在，请刷新后再试')
    if (!order.spStatus) refuse('已审核的订单才能出入库')
    if (order.symbol !== symbol || line.stuffId !== stuffId || line.stuffJldw !== stuffJldw) refuse(notOrdered)
    return [line]
  })
}
const notOrdered = '没有匹配的订单明细'

/** Lines of documents fulfil those lines of orders that stand at the same places. `isReleased`: they no longer do. */
export async function linkToOrder(member: Member, stuffOrderDetailIds: number[], stuffInoutDetailIds: number[], isReleased: boolean) {
  if (stuffOrderDetailIds.length !== stuffInoutDetailIds.length || stuffInoutDetailIds.length === 0) refuse('请选择要关联的库单')
  const { tx, company } = member
  await takeBooksTurn(member)
  const found = await tx
    .select({ line: stuffInoutDetail, symbol: stuffInout.symbol, orderCode: stuffOrder.code })
    .from(stuffInoutDetail)
    .innerJoin(stuffInout, eq(stuffInout.stuffInoutId, stuffInoutDetail.stuffInoutId))
    .leftJoin(stuffOrderDetail, eq(stuffOrderDetail.stuffOrderDetailId, stuffInoutDetail.stuffOrderDetailId))
    .leftJoin(stuffOrder, eq(stuffOrder.stuffOrderId, stuffOrderDetail.stuffOrderId))
    .where(and(eq(stuffInout.companyId, company.companyId), inArray(stuffInoutDetail.stuffInoutDetailId, stuffInoutDetailIds)))
  if (found.length < stuffInoutDetailIds.length) refuse('出入库明细不存在或重复，请刷新后再试')
  const named = ({ stuffInoutDetailId }: { stuffInoutDetailId: number }) =>
    stuffOrderDetailIds[stuffInoutDetailIds.indexOf(stuffInoutDetailId)]
  if (isReleased) {
    if (found.some(({ line }) => line.stuffOrderDetailId !== named(line))) refuse('所选明细已不在该订单中，请刷新后再试')
    await tx
      .update(stuffInoutDetail)
      .set({ stuffOrderDetailId: null })
      .where(inArray(stuffInoutDetail.stuffInoutDetailId, stuffInoutDetailIds))
    return countMoved(member, stuffOrderDetailIds)
  }
  const taken = found.find(({ orderCode }) => orderCode)
  if (taken) refuse(linkedToOrder(taken.orderCode!, taken.symbol))
  const lines = found.map(({ line, symbol }) => ({ ...line, symbol, stuffOrderDetailId: named(line) }))
  // Who writes a document for an order may take blue instead of red. What moved by itself answers only what it is.
  const ordered = await needOrdered(member, lines)
  if (ordered.some(({ assistCombineId }, index) => assistCombineId !== lines[index].assistCombineId)) refuse(notOrdered)
  for (const { stuffInoutDetailId, stuffOrderDetailId } of lines)
    await tx.update(stuffInoutDetail).set({ stuffOrderDetailId }).where(eq(stuffInoutDetail.stuffInoutDetailId, stuffInoutDetailId))
  await countMoved(member, stuffOrderDetailIds)
}
