/*
 * Reads stock documents and their lines and shapes them for the app. `inoutLines` is the common
 * query for lines: `linesOfInout` narrows it to one document, `flowPage` to what has moved in the
 * company. The documents themselves are read through `inoutScope`. `inoutWithLines` puts a
 * document and its lines together, and both the detail and the view are made from that.
 */
import { and, asc, desc, eq, type SQL } from 'drizzle-orm'
import type { StuffFlow, StuffInout, StuffInoutDetail, StuffInoutView, StuffInoutWithLines } from '@/api/stock'
import { assistCombine, stuff } from '../../db/catalogue'
import type { Db } from '../../db/db'
import { stuffOrder, stuffOrderDetail } from '../../db/orders'
import { stuffInout, stuffInoutDetail } from '../../db/stock'
import type { Member } from '../../http/access'
import { pageOf, type Page } from '../../http/paging'
import { prefixed } from '../orders/kinds'
import { described, lineRow } from '../orders/lines'
import { paperRow } from '../orders/paperRow'
import { inoutScope } from './held'
import { inoutBook } from './inouts'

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

/**
 * Used for the lines of one document as well as for the flow. A line that fulfils no order gets 0
 * as its `stuffOrderDetailId`, not null.
 */
const shown = ({ line, described, head }: Awaited<ReturnType<typeof inoutLines>>[number]) => ({
  ...lineRow(line),
  ...described,
  ...prefixed('stuffInout', head),
  stuffInoutDetailId: line.stuffInoutDetailId,
  storeId: line.storeId,
  stuffInoutDetailBzu: line.bzu,
  stuffOrderDetailId: line.stuffOrderDetailId ?? 0,
})

/**
 * Finds lines by the number of the document alone, so the caller must have made sure that the
 * member may read it.
 */
export async function linesOfInout(tx: Db, stuffInoutId: number) {
  const found = await inoutLines(tx).where(eq(stuffInoutDetail.stuffInoutId, stuffInoutId)).orderBy(asc(stuffInoutDetail.orderby))
  const lines = found.map((found): StuffInoutDetail => {
    const { line, ordered } = found
    // The order is joined from the left, so a line without one has no code here. Spreading the
    // result then adds nothing, and the order's fields are absent, not 0.
    const ofOrder = ordered?.code && {
      stuffOrderId: ordered.stuffOrderId!,
      stuffOrderCode: ordered.code,
      stuffSlOrdered: Number(ordered.sl),
      stuffSlInout: Number(ordered.moved),
    }
    // An empty remark on the order's line also gives way to the line's own.
    return { ...shown(found), ...ofOrder, stuffOrderDetailBzu: ordered?.bzu || line.bzu }
  })
  // Lines can belong to different orders; the date is that of the first line that has one, and
  // empty if none has.
  return { lines, stuffOrderRq: found.find(({ ordered }) => ordered?.rq)?.ordered?.rq ?? '' }
}

/** What has moved, the newest first. */
export async function flowPage({ tx, company }: Member, where: SQL | undefined, asked: Page) {
  // `spStatus` 1 is also the condition by which `recountStock` adds up. Within a day the number of
  // the document and then the place of the line settle the order, so that pages are cut the same
  // way each time.
  const query = inoutLines(tx)
    .where(and(eq(stuffInout.companyId, company.companyId), eq(stuffInout.spStatus, 1), where))
    .orderBy(desc(rq), desc(stuffInout.stuffInoutId), asc(stuffInoutDetail.orderby))
  const { data, ...more } = await pageOf(query, asked)
  const rows = data.map((row): StuffFlow => ({ ...shown(row), stuffInoutId: row.line.stuffInoutId, balanceRq: row.rq, extOperable: true }))
  return { data: rows, ...more }
}

/** Documents as the app gets them, the newest first. */
export async function inoutPage(member: Member, where: SQL | undefined, asked: Page) {
  // The scope is part of the query, so pages are cut from what the member may read and not thinned
  // out afterwards.
  const { readable } = await inoutScope.of(member)
  const query = member.tx.select().from(stuffInout).where(and(readable, where)).orderBy(desc(stuffInout.rq), desc(stuffInout.stuffInoutId))
  const { data, ...more } = await pageOf(query, asked)
  return { data: data.map(inoutRow), ...more }
}

const inoutRow = (inout: typeof stuffInout.$inferSelect): StuffInout => ({
  ...paperRow('stuffInout', inout),
  stuffInoutId: inout.stuffInoutId,
  stuffInoutJe: Number(inout.je),
  storeId: inout.storeId,
})

async function inoutWithLines(member: Member, stuffInoutId: number) {
  // Looked up in the member's scope first, before any lines are read.
  const inout = inoutRow(await inoutScope.find(member, stuffInoutId))
  const { lines: inoutDetailList, stuffOrderRq } = await linesOfInout(member.tx, stuffInoutId)
  return { ...inout, inoutDetailList, stuffOrderRq }
}

export async function inoutDetail(member: Member, stuffInoutId: number): Promise<StuffInoutWithLines> {
  // The date of the order is taken out, as only the view gives it.
  const { stuffOrderRq: _, ...inout } = await inoutWithLines(member, stuffInoutId)
  return inout
}

/** With the documents before and after it that go the same way. */
export async function inoutView(member: Member, stuffInoutId: number): Promise<StuffInoutView> {
  const inout = await inoutWithLines(member, stuffInoutId)
  const { companyId, symbol } = stuffInout
  // Neighbours are of the same company and direction: from a document that brings goods in, one
  // steps only to others that do.
  const among = and(eq(companyId, inout.companyId), eq(symbol, inout.stuffInoutSymbol))
  const { prev, next } = await inoutBook.neighbours(member.tx, stuffInoutId, among)
  return { ...inout, prevInoutId: prev, nextInoutId: next }
}
