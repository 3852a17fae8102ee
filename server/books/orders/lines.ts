/*
 * Reads the lines of orders and shapes them for the app. orderLines joins lines to their orders,
 * commodities and attributes, and lineRow, described and prefixed each supply a part of the
 * result. A query that selects described must join both stuff and assistCombine.
 */
import { asc, eq, inArray, sql } from 'drizzle-orm'
import type { StuffOrderDetail } from '@/api/orders'
import { assistCombine, stuff } from '../../db/catalogue'
import type { Db } from '../../db/db'
import { stuffOrder, stuffOrderDetail } from '../../db/orders'
import { stuffInoutDetail } from '../../db/stock'
import { prefixed } from './kinds'

/** Lines as the app gets them: those of orders, and what those of stock documents have in common with them. */

type OrderLine = typeof stuffOrderDetail.$inferSelect
/**
 * The stuffOrderDetailId is left out because it means two things: a line's own id in orders, but a
 * link to an order line in stock documents.
 */
type Line = Omit<Pick<OrderLine, keyof OrderLine & keyof typeof stuffInoutDetail.$inferSelect>, 'stuffOrderDetailId'>

/** The commodity of a line as it is now, and the attributes that it comes in. */
export const described = {
  notDbStuffCode: sql<string>`${stuff.stuffCode}::text`,
  notDbStuffSpec: stuff.stuffSpec,
  dmAssistId1: sql<number>`coalesce(${assistCombine.dmAssistId1}, 0)`,
  dmAssistId2: sql<number>`coalesce(${assistCombine.dmAssistId2}, 0)`,
  dmAssistId3: sql<number>`coalesce(${assistCombine.dmAssistId3}, 0)`,
}

export const lineRow = (line: Line) => ({
  stuffId: line.stuffId,
  stuffName: line.stuffName,
  assistCombineId: line.assistCombineId ?? 0,
  stuffJldw: line.stuffJldw,
  stuffDj: Number(line.stuffDj),
  stuffSl: Number(line.stuffSl),
  stuffJe: Number(line.stuffJe),
  stuffYhrate: Number(line.stuffYhrate),
  stuffYhje: Number(line.stuffYhje),
})

export async function orderLines(tx: Db, stuffOrderIds: number[]): Promise<StuffOrderDetail[]> {
  if (stuffOrderIds.length === 0) return []
  // The left join keeps lines without attributes, whose three ids then become 0. The order is by
  // place within an order alone, so lines of several orders come mixed: callers must group them by
  // stuffOrderId.
  const found = await tx
    .select({ line: stuffOrderDetail, described, head: { type: stuffOrder.type, symbol: stuffOrder.symbol, code: stuffOrder.code } })
    .from(stuffOrderDetail)
    .innerJoin(stuffOrder, eq(stuffOrder.stuffOrderId, stuffOrderDetail.stuffOrderId))
    .innerJoin(stuff, eq(stuff.stuffId, stuffOrderDetail.stuffId))
    .leftJoin(assistCombine, eq(assistCombine.dmAssistCombineId, stuffOrderDetail.assistCombineId))
    .where(inArray(stuffOrderDetail.stuffOrderId, stuffOrderIds))
    .orderBy(asc(stuffOrderDetail.orderby))
  return found.map(({ line, described, head }) => ({
    ...lineRow(line),
    ...described,
    ...prefixed('stuffOrder', head),
    stuffOrderId: line.stuffOrderId,
    stuffOrderDetailId: line.stuffOrderDetailId,
    stuffOrderDetailBzu: line.bzu,
    stuffSlInout: Number(line.stuffSlInout),
  }))
}
