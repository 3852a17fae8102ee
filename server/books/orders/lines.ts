import { and, asc, desc, eq, inArray, sql, type SQL } from 'drizzle-orm'
import type { StuffFlow, StuffInoutDetail, StuffOrderDetail } from '@/api/orders'
import { assistCombine, stuff } from '../../db/catalogue'
import type { Db } from '../../db/db'
import { stuffInout, stuffInoutDetail, stuffOrder, stuffOrderDetail } from '../../db/orders'
import type { Member } from '../../http/access'
import { pagedResult, pageOf, type Page } from '../../http/paging'
import { prefixed } from './kinds'

/** Lines as the app gets them. */

type OrderLine = typeof stuffOrderDetail.$inferSelect
type Line = Omit<Pick<OrderLine, keyof OrderLine & keyof typeof stuffInoutDetail.$inferSelect>, 'stuffOrderDetailId'>

/** The commodity of a line as it is now, and the attributes that it comes in. */
const described = {
  notDbStuffCode: sql<string>`${stuff.stuffCode}::text`,
  notDbStuffSpec: stuff.stuffSpec,
  dmAssistId1: sql<number>`coalesce(${assistCombine.dmAssistId1}, 0)`,
  dmAssistId2: sql<number>`coalesce(${assistCombine.dmAssistId2}, 0)`,
  dmAssistId3: sql<number>`coalesce(${assistCombine.dmAssistId3}, 0)`,
}

const common = (line: Line) => ({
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
  const found = await tx
    .select({ line: stuffOrderDetail, described, head: { type: stuffOrder.type, symbol: stuffOrder.symbol, code: stuffOrder.code } })
    .from(stuffOrderDetail)
    .innerJoin(stuffOrder, eq(stuffOrder.stuffOrderId, stuffOrderDetail.stuffOrderId))
    .innerJoin(stuff, eq(stuff.stuffId, stuffOrderDetail.stuffId))
    .leftJoin(assistCombine, eq(assistCombine.dmAssistCombineId, stuffOrderDetail.assistCombineId))
    .where(inArray(stuffOrderDetail.stuffOrderId, stuffOrderIds))
    .orderBy(asc(stuffOrderDetail.orderby))
  return found.map(({ line, described, head }) => ({
    ...common(line),
    ...described,
    ...prefixed('stuffOrder', head),
    stuffOrderId: line.stuffOrderId,
    stuffOrderDetailId: line.stuffOrderDetailId,
    stuffOrderDetailBzu: line.bzu,
    stuffSlInout: Number(line.stuffSlInout),
  }))
}

const { type, symbol, code, rq } = stuffInout

/** Lines of documents with those of orders that they fulfil. */
const inoutLines = (tx: Db) =>
  tx
    .select({
      line: stuffInoutDetail,
      described,
      head: { type, symbol, code },
      rq,
      ordered: {
        stuffOrderId: stuffOrder.stuffOrderId,
        code: stuffOrder.code,
        rq: stuffOrder.rq,
        bzu: stuffOrderDetail.bzu,
        sl: stuffOrderDetail.stuffSl,
        moved: stuffOrderDetail.stuffSlInout,
      },
    })
    .from(stuffInoutDetail)
    .innerJoin(stuffInout, eq(stuffInout.stuffInoutId, stuffInoutDetail.stuffInoutId))
    .innerJoin(stuff, eq(stuff.stuffId, stuffInoutDetail.stuffId))
    .leftJoin(assistCombine, eq(assistCombine.dmAssistCombineId, stuffInoutDetail.assistCombineId))
    .leftJoin(stuffOrderDetail, eq(stuffOrderDetail.stuffOrderDetailId, stuffInoutDetail.stuffOrderDetailId))
    .leftJoin(stuffOrder, eq(stuffOrder.stuffOrderId, stuffOrderDetail.stuffOrderId))

const shown = ({ line, described, head }: Awaited<ReturnType<typeof inoutLines>>[number]) => ({
  ...common(line),
  ...described,
  ...prefixed('stuffInout', head),
  stuffInoutDetailId: line.stuffInoutDetailId,
  storeId: line.storeId,
  stuffInoutDetailBzu: line.bzu,
  stuffOrderDetailId: line.stuffOrderDetailId ?? 0,
})

export async function linesOfInout(tx: Db, stuffInoutId: number) {
  const found = await inoutLines(tx).where(eq(stuffInoutDetail.stuffInoutId, stuffInoutId)).orderBy(asc(stuffInoutDetail.orderby))
  const lines = found.map((found): StuffInoutDetail => {
    const { line, ordered } = found
    const ofOrder = ordered?.code && {
      stuffOrderId: ordered.stuffOrderId!,
      stuffOrderCode: ordered.code,
      stuffSlOrdered: Number(ordered.sl),
      stuffSlInout: Number(ordered.moved),
    }
    return { ...shown(found), ...ofOrder, stuffOrderDetailBzu: ordered?.bzu || line.bzu }
  })
  return { lines, stuffOrderRq: found.find(({ ordered }) => ordered?.rq)?.ordered?.rq ?? '' }
}

/** What has moved, the newest first. */
export async function flowPage({ tx, company }: Member, where: SQL | undefined, asked: Page) {
  const { offset, limit } = pageOf(asked)
  const found = await inoutLines(tx)
    .where(and(eq(stuffInout.companyId, company.companyId), eq(stuffInout.spStatus, 1), where))
    .orderBy(desc(rq), desc(stuffInout.stuffInoutId), asc(stuffInoutDetail.orderby))
    .offset(offset)
    .limit(limit)
  const { data, ...more } = pagedResult(found, asked)
  const rows = data.map((row): StuffFlow => ({ ...shown(row), stuffInoutId: row.line.stuffInoutId, balanceRq: row.rq, extOperable: true }))
  return { data: rows, ...more }
}
