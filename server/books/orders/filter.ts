/*
 * Turns the search fields of orders into one SQL condition. The field tables are zod shapes;
 * matchingPaper covers what orders and stock documents share, and matchingOrders adds the lines,
 * the quantity moved and the invoices. olderOrders runs matchingOrders again without its days, to
 * find open orders that the chosen days leave out. An undefined condition drops out of drizzle's
 * and(), so a state that its table doesn't list sets no limit.
 */
import { and, eq, gt, gte, ne, not, or, sql, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import { z } from 'zod'
import type { StuffKind } from '@/api/orders'
import { allRead, among, between, containing, mentioning, orNumbered, outside } from '../../db/filters'
import { invoice, invoiceNeed, invoiceRelate } from '../../db/invoices'
import { stuffOrder, stuffOrderDetail } from '../../db/orders'
import { stuffInout, stuffInoutDetail } from '../../db/stock'
import { chosen, optionalDay, text, yesOrNo } from '../../http/fields'
import { counted } from '../invoices/links'
import { kinds } from './kinds'
import { isSettled } from './settled'

/** What orders and documents are searched by. */

export const kindField = (label: string) => text(label, 2).transform((type) => (type in kinds ? (type as StuffKind) : undefined))

export const paperFilterFields = {
  stuffName: text('商品名称'),
  /** What has moved of the order: 0 nothing, 1 a part, 2 all of it, 3 not all of it. Nothing is in state 4; in 5 something is still to move or to be settled. */
  orderStatus: text('订单状态', 1),
  spStatus: yesOrNo('审核状态'),
  beginRq: optionalDay('开始日期'),
  endRq: optionalDay('结束日期'),
  dmPartnerId: chosen('对方单位'),
  dmProjectId: chosen('项目'),
  dmDeptId: chosen('部门'),
  employeeId: chosen('经办人'),
  createUserId: chosen('记账人'),
}

export const orderFilterFields = {
  ...paperFilterFields,
  stuffOrderType: kindField('订单类型'),
  stuffOrderZy: text('关键字'),
  /** The invoices still to come: 1 some, 2 some or too many, 3 for all of the order; 4: it needs none. */
  orderFpye: text('发票余额', 1),
}

export type Filter<Fields extends z.ZodRawShape> = z.infer<z.ZodObject<Fields>>

type PaperFilter = Omit<Filter<typeof paperFilterFields>, 'stuffName' | 'orderStatus'>
type Paper = typeof stuffOrder | typeof stuffInout

/**
 * The approval state is compared with undefined, not tested for truth, because 0 is a state to
 * search for too. A field that isn't named in the parameters ends up in rest and so reaches
 * allRead.
 */
export const matchingPaper = (
  paper: Paper,
  { beginRq, endRq, spStatus, dmPartnerId, dmProjectId, dmDeptId, employeeId, createUserId, ...rest }: PaperFilter,
  keyword: string,
) =>
  and(
    orNumbered(between(paper.rq, beginRq, endRq), paper.code, keyword),
    spStatus === undefined ? undefined : eq(paper.spStatus, Number(spStatus)),
    among(paper.dmPartnerId, dmPartnerId),
    among(paper.dmProjectId, dmProjectId),
    among(paper.dmDeptId, dmDeptId),
    among(paper.employeeId, employeeId),
    among(paper.createUserId, createUserId),
    allRead(rest),
  )

/**
 * With 10 ordered, 0 moved meets states 0, 3 and 5; 4 moved meets 1, 3 and 5; 10 moved meets 2,
 * and 5 only while the order isn't settled.
 */
const { sl, inoutTotalSl } = stuffOrder
/** How much of an order has moved. */
export const orderStates = (companyId: number): Record<string, SQL | undefined> => ({
  0: eq(inoutTotalSl, '0'),
  1: and(ne(inoutTotalSl, '0'), ne(inoutTotalSl, sl)),
  2: and(ne(inoutTotalSl, '0'), eq(inoutTotalSl, sl)),
  3: ne(inoutTotalSl, sl),
  4: sql`false`,
  5: or(ne(inoutTotalSl, sl), not(isSettled(companyId))),
})

/**
 * Ties a subquery to the order of the outer query. The ywType is needed because an id alone could
 * also belong to a record of another type.
 */
const ofOrder = (table: typeof invoiceNeed | typeof invoiceRelate) =>
  and(eq(table.ywType, 'STUFF_ORDER'), eq(table.ywId, stuffOrder.stuffOrderId))
/**
 * Only a row that says so frees an order from invoices; an order without such a row still counts
 * as needing them.
 */
const needsNone = sql`exists (select 1 from ${invoiceNeed} where ${and(ofOrder(invoiceNeed), eq(invoiceNeed.isNeeded, false))})`
/**
 * The amount of the order less what its invoices count for. Without coalesce, an order with no
 * invoices would give null, and no comparison with null is true.
 */
const toCome = sql`(${stuffOrder.je} - coalesce((select sum(${counted}) from ${invoiceRelate}
  left join ${invoice} on ${eq(invoice.invoiceId, invoiceRelate.invoiceId)} where ${ofOrder(invoiceRelate)}), 0))`
/**
 * For an order of 1000: 700 to come meets states 1 and 2, -200 meets only 2, and the full 1000
 * meets 1, 2 and 3.
 */
const invoiceStates: Record<string, SQL | undefined> = {
  1: and(sql`not ${needsNone}`, gt(toCome, 0)),
  2: and(sql`not ${needsNone}`, ne(toCome, 0)),
  3: and(sql`not ${needsNone}`, gte(toCome, stuffOrder.je)),
  4: needsNone,
}

/**
 * Asking with exists finds a paper once, even when several of its lines match; a join would repeat
 * it.
 */
export const withCommodity = (lines: typeof stuffOrderDetail | typeof stuffInoutDetail, of: SQL | undefined, name: string) =>
  name ? sql`exists (select 1 from ${lines} where ${and(of, mentioning(lines.stuffName as AnyPgColumn, name))})` : undefined

export const matchingOrders = (
  companyId: number,
  { stuffOrderType, stuffOrderZy, stuffName, orderStatus, orderFpye, ...ofPaper }: Filter<typeof orderFilterFields>,
) =>
  and(
    matchingPaper(stuffOrder, ofPaper, stuffOrderZy),
    stuffOrderType && and(eq(stuffOrder.symbol, kinds[stuffOrderType].symbol), eq(stuffOrder.type, stuffOrderType)),
    containing(stuffOrder.searchText, stuffOrderZy),
    withCommodity(stuffOrderDetail, eq(stuffOrderDetail.stuffOrderId, stuffOrder.stuffOrderId), stuffName),
    orderStates(companyId)[orderStatus],
    invoiceStates[orderFpye],
    allRead(ofPaper, paperFilterFields),
  )

/** What is still to move or to be settled, and is left out for its day alone. */
export const olderOrders = (companyId: number, { beginRq, endRq: _, ...asked }: Filter<typeof orderFilterFields>) =>
  and(
    matchingOrders(companyId, { ...asked, beginRq: '', endRq: '' }),
    orderStates(companyId)[5],
    outside(orNumbered(between(stuffOrder.rq, beginRq), stuffOrder.code, asked.stuffOrderZy)),
  )
