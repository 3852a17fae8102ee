/*
 * Reads orders in the form the app shows them. The work starts in orderPage, which narrows a query
 * to what the member may read, takes one page of it and only then looks up invoices, stock
 * documents and settlements for the ids of that page. ordersWithLines adds the lines to such a
 * page, and the single order and its detail view are built on that, so rights and field names are
 * settled in one place. The sums of open amounts take a separate path and are computed in the
 * database.
 */
import { and, desc, eq, inArray, sql, type SQL } from 'drizzle-orm'
import type { PgColumn } from 'drizzle-orm/pg-core'
import type { OlderOpen } from '@/api/kit'
import type { StuffOrder, StuffOrderView, StuffOrderWithLines } from '@/api/orders'
import { decimalAdd } from '@/utils/decimals'
import { rows } from '../../db/db'
import { openSums } from '../../db/filters'
import { stuffOrder, stuffOrderDetail } from '../../db/orders'
import { stuffInout, stuffInoutDetail } from '../../db/stock'
import type { Member } from '../../http/access'
import { complete, pageOf, type Page } from '../../http/paging'
import { invoiceSummaries } from '../invoices/links'
import { orderScope } from './held'
import { orderLines } from './lines'
import { paperRow } from './paperRow'
import { orderBook } from './orders'
import { settled } from './settled'

/** What is known of orders from elsewhere: the numbers of the documents that have moved something, and what has settled them. */
async function linkedTo({ tx }: Member, stuffOrderIds: number[]) {
  // An empty page has nothing to look up, so no query is sent.
  if (stuffOrderIds.length === 0) return []
  // Refers to the stuffOrder row of the query around it, so it runs per order. Several lines of
  // one document can belong to the same order; distinct lists its code once.
  const documents = sql`select distinct ${stuffInout.code} from ${stuffInoutDetail}
    join ${stuffOrderDetail} on ${eq(stuffOrderDetail.stuffOrderDetailId, stuffInoutDetail.stuffOrderDetailId)}
    join ${stuffInout} on ${eq(stuffInout.stuffInoutId, stuffInoutDetail.stuffInoutId)}
    where ${eq(stuffOrderDetail.stuffOrderId, stuffOrder.stuffOrderId)}`
  // Selecting from stuffOrder itself gives a row even to orders without any document or
  // settlement: they get '' and 0. Documents B2 and B1 come out as 'B1、B2'.
  return rows<{ id: number; inoutDatas: string; settled: number }>(
    tx,
    sql`select ${stuffOrder.stuffOrderId} as id, ${settled}::float8 as settled,
          coalesce((select string_agg(code, '、' order by code) from (${documents}) as documents), '') as "inoutDatas"
        from ${stuffOrder} where ${inArray(stuffOrder.stuffOrderId, stuffOrderIds)}`,
  )
}

/** Orders as the app gets them, the newest first. */
export async function orderPage(member: Member, where: SQL | undefined, asked: Page, parts?: PgColumn[]) {
  const { readable } = await orderScope.of(member)
  // The id breaks ties between orders of the same rq; without it their sequence could change
  // between two pages, repeating one order and skipping another.
  const query = member.tx.select().from(stuffOrder).where(and(readable, where)).orderBy(desc(stuffOrder.rq), desc(stuffOrder.stuffOrderId))
  const { data, ...more } = await pageOf(query, asked, parts)
  const ids = data.map(({ stuffOrderId }) => stuffOrderId)
  const invoices = await invoiceSummaries(member.tx, 'STUFF_ORDER', ids)
  const links = await linkedTo(member, ids)
  const shown = data.map((order): StuffOrder => {
    const { stuffOrderId, je } = order
    const summary = invoices(stuffOrderId, je)
    // The ! relies on linkedTo giving a row for each existing order, linked or not.
    const { inoutDatas, settled } = links.find(({ id }) => id === stuffOrderId)!
    // balanceNeedJe is the whole amount here, not what is still open; orderView replaces it with
    // the difference. The last flag is inverted: 1 means that there are no invoices.
    return {
      ...paperRow('stuffOrder', order),
      ...summary,
      stuffOrderId,
      stuffOrderReceiveRq: order.receiveRq,
      stuffOrderTotalJe: Number(je),
      idCheckCode: member.services.checkCodes.of('stuffOrder', stuffOrderId),
      inoutNeedSl: Number(order.sl),
      inoutTotalSl: Number(order.inoutTotalSl),
      inoutDatas,
      balanceNeedJe: Number(je),
      balanceTotalJe: settled,
      invoiceTotalYe: summary.notdbInvoiceYe,
      is_no_invoice_datas_field: summary.invoiceCount ? 0 : 1,
    }
  })
  return { data: shown, ...more }
}

/**
 * Sums without a group by give one row even if nothing matches. The having clause drops that row,
 * so callers get an empty array instead of empty sums.
 */
export async function olderThan(member: Member, where: SQL | undefined): Promise<OlderOpen[]> {
  const { readable } = await orderScope.of(member)
  return member.tx
    .select(openSums(stuffOrder.je))
    .from(stuffOrder)
    .where(and(readable, where))
    .having(sql`count(*) > 0`)
}

/** In the order of the ids. */
export async function ordersWithLines(member: Member, stuffOrderIds: number[]): Promise<StuffOrderWithLines[]> {
  if (stuffOrderIds.length === 0) return []
  // A page as long as the list of ids, so that paging itself cuts nothing off.
  const all = { startLimit: 0, countLimit: stuffOrderIds.length }
  const found = await orderPage(member, inArray(stuffOrder.stuffOrderId, stuffOrderIds), all, [stuffOrderDetail.stuffOrderId])
  const orders = complete(found, '请少选一些订单')
  const lines = await orderLines(member.tx, stuffOrderIds)
  // Restores the order of the ids, since orderPage sorts by rq. An id that is unknown or not
  // readable is missing from the page and goes to refuseUnknown, rather than being left out
  // silently.
  return stuffOrderIds.map((id) => {
    const order = orders.find(({ stuffOrderId }) => stuffOrderId === id) ?? orderScope.refuseUnknown()
    return { ...order, orderDetailList: lines.filter(({ stuffOrderId }) => stuffOrderId === id) }
  })
}

export async function orderRow(member: Member, stuffOrderId: number) {
  const [order] = await ordersWithLines(member, [stuffOrderId])
  return order
}

/** With what is still to be settled, and the orders before and after it. */
export async function orderView(member: Member, stuffOrderId: number): Promise<StuffOrderView> {
  // An order of 100 with 30 settled shows 70 as balanceNeedJe; with 120 settled it shows -20. The
  // orders before and after are sought only among those of the same company and type.
  const order = await orderRow(member, stuffOrderId)
  const { companyId, type } = stuffOrder
  const among = and(eq(companyId, order.companyId), eq(type, order.stuffOrderType))
  const { prev, next } = await orderBook.neighbours(member.tx, stuffOrderId, among)
  const balanceNeedJe = decimalAdd(order.stuffOrderTotalJe, -order.balanceTotalJe)
  return { ...order, balanceNeedJe, prevOrderId: prev, nextOrderId: next }
}
