import { and, desc, eq, inArray, sql, type SQL } from 'drizzle-orm'
import type { StuffInout, StuffInoutView, StuffInoutWithLines, StuffOrder, StuffOrderView, StuffOrderWithLines } from '@/api/orders'
import { Exact } from '@/utils/decimals'
import { rows } from '../../db/db'
import { stuffInout, stuffInoutDetail, stuffOrder, stuffOrderDetail } from '../../db/orders'
import type { Member } from '../../http/access'
import { pagedResult, pageOf, type Page } from '../../http/paging'
import { timeText } from '../../time'
import { invoiceSummaries } from '../invoices/links'
import { inoutScope, orderScope } from './held'
import { inoutBook } from '../stock/inouts'
import { prefixed } from './kinds'
import { linesOfInout, orderLines } from './lines'
import { orderBook } from './orders'
import { settled } from './settlements'

type Order = typeof stuffOrder.$inferSelect
type Inout = typeof stuffInout.$inferSelect
type Paper = Pick<Order, keyof Order & keyof Inout>

/** What both have under names of their own, and what they have under the same. */
const named = ({ type, symbol, code, rq, sl, yhrate, yhje, zy, pics }: Paper) => ({
  type,
  symbol,
  code,
  rq,
  zy,
  pics,
  sl: Number(sl),
  yhrate: Number(yhrate),
  yhje: Number(yhje),
})
const common = (paper: Paper) => ({
  companyId: paper.companyId,
  dmPartnerId: paper.dmPartnerId,
  dmProjectId: paper.dmProjectId,
  dmDeptId: paper.dmDeptId,
  employeeId: paper.employeeId,
  dmSalesmanId: paper.dmSalesmanId,
  sendstuffStatus: paper.sendstuffStatus as 0 | 1,
  sendstuffLinkmanName: paper.sendstuffLinkmanName,
  sendstuffLinkmanTel: paper.sendstuffLinkmanTel,
  sendstuffLinkmanAddress: paper.sendstuffLinkmanAddress,
  spStatus: paper.spStatus as 0 | 1,
  spUserId: paper.spUserId,
  spTime: timeText(paper.spTime),
  extOperable: true,
  createUserid: paper.createUserId,
  createTime: timeText(paper.createTime),
  lastupdate_userId: paper.lastupdateUserId,
  lastupdateTime: timeText(paper.lastupdateTime),
})

/** What is known of orders from elsewhere: the numbers of the documents that have moved something, and what has settled them. */
async function linkedTo({ tx }: Member, stuffOrderIds: number[]) {
  if (stuffOrderIds.length === 0) return []
  const documents = sql`select distinct ${stuffInout.code} from ${stuffInoutDetail}
    join ${stuffOrderDetail} on ${eq(stuffOrderDetail.stuffOrderDetailId, stuffInoutDetail.stuffOrderDetailId)}
    join ${stuffInout} on ${eq(stuffInout.stuffInoutId, stuffInoutDetail.stuffInoutId)}
    where ${eq(stuffOrderDetail.stuffOrderId, stuffOrder.stuffOrderId)}`
  return rows<{ id: number; inoutDatas: string; settled: number }>(
    tx,
    sql`select ${stuffOrder.stuffOrderId} as id, ${settled}::float8 as settled,
          coalesce((select string_agg(code, '、' order by code) from (${documents}) as documents), '') as "inoutDatas"
        from ${stuffOrder} where ${inArray(stuffOrder.stuffOrderId, stuffOrderIds)}`,
  )
}

/** Orders as the app gets them, the newest first. */
export async function orderPage(member: Member, where: SQL | undefined, asked: Page) {
  const { readable } = await orderScope.of(member)
  const { offset, limit } = pageOf(asked)
  const found = await member.tx
    .select()
    .from(stuffOrder)
    .where(and(readable, where))
    .orderBy(desc(stuffOrder.rq), desc(stuffOrder.stuffOrderId))
    .offset(offset)
    .limit(limit)
  const { data, ...more } = pagedResult(found, asked)
  const ids = data.map(({ stuffOrderId }) => stuffOrderId)
  const invoices = await invoiceSummaries(member.tx, 'STUFF_ORDER', ids)
  const links = await linkedTo(member, ids)
  const shown = data.map((order): StuffOrder => {
    const { stuffOrderId, je } = order
    const summary = invoices(stuffOrderId, je)
    const { inoutDatas, settled } = links.find(({ id }) => id === stuffOrderId)!
    return {
      ...prefixed('stuffOrder', named(order)),
      ...common(order),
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

/** Documents as the app gets them, the newest first. */
export async function inoutPage(member: Member, where: SQL | undefined, asked: Page) {
  const { readable } = await inoutScope.of(member)
  const { offset, limit } = pageOf(asked)
  const found = await member.tx
    .select()
    .from(stuffInout)
    .where(and(readable, where))
    .orderBy(desc(stuffInout.rq), desc(stuffInout.stuffInoutId))
    .offset(offset)
    .limit(limit)
  const { data, ...more } = pagedResult(found, asked)
  return { data: data.map(inoutRow), ...more }
}

const inoutRow = (inout: Inout): StuffInout => ({
  ...prefixed('stuffInout', named(inout)),
  ...common(inout),
  stuffInoutId: inout.stuffInoutId,
  stuffInoutJe: Number(inout.je),
  storeId: inout.storeId,
})

/** In the order of the ids. */
export async function ordersWithLines(member: Member, stuffOrderIds: number[]): Promise<StuffOrderWithLines[]> {
  if (stuffOrderIds.length === 0) return []
  const { data } = await orderPage(member, inArray(stuffOrder.stuffOrderId, stuffOrderIds), {
    startLimit: 0,
    countLimit: stuffOrderIds.length,
  })
  const lines = await orderLines(member.tx, stuffOrderIds)
  return stuffOrderIds.map((id) => {
    const order = data.find(({ stuffOrderId }) => stuffOrderId === id) ?? orderScope.refuseUnknown()
    return { ...order, orderDetailList: lines.filter(({ stuffOrderId }) => stuffOrderId === id) }
  })
}

export async function orderRow(member: Member, stuffOrderId: number) {
  const [order] = await ordersWithLines(member, [stuffOrderId])
  return order
}

/** With what is still to be settled, and the orders before and after it. */
export async function orderView(member: Member, stuffOrderId: number): Promise<StuffOrderView> {
  const order = await orderRow(member, stuffOrderId)
  const { companyId, type } = stuffOrder
  const among = and(eq(companyId, order.companyId), eq(type, order.stuffOrderType))
  const { prev, next } = await orderBook.neighbours(member.tx, stuffOrderId, among)
  const open = new Exact(order.stuffOrderTotalJe).minus(order.balanceTotalJe)
  return { ...order, balanceNeedJe: Exact.max(open, 0).toNumber(), prevOrderId: prev, nextOrderId: next }
}

async function inoutWithLines(member: Member, stuffInoutId: number) {
  const inout = inoutRow(await inoutScope.find(member, stuffInoutId))
  const { lines: inoutDetailList, stuffOrderRq } = await linesOfInout(member.tx, stuffInoutId)
  return { ...inout, inoutDetailList, stuffOrderRq }
}

export async function inoutDetail(member: Member, stuffInoutId: number): Promise<StuffInoutWithLines> {
  const { stuffOrderRq: _, ...inout } = await inoutWithLines(member, stuffInoutId)
  return inout
}

/** With the documents before and after it that go the same way. */
export async function inoutView(member: Member, stuffInoutId: number): Promise<StuffInoutView> {
  const inout = await inoutWithLines(member, stuffInoutId)
  const { companyId, symbol } = stuffInout
  const among = and(eq(companyId, inout.companyId), eq(symbol, inout.stuffInoutSymbol))
  const { prev, next } = await inoutBook.neighbours(member.tx, stuffInoutId, among)
  return { ...inout, prevInoutId: prev, nextInoutId: next }
}
