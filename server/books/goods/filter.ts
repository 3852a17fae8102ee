/*
 * Turns the search fields of goods documents into SQL conditions, in two forms.
 * matchingGoodsInouts is for queries of documents and asks about items through a subquery;
 * matchingLines is for queries that already join lines, documents and items. Both share matching
 * for what the document says and ofItem for what the item says, so a condition added there counts
 * in both.
 */
import { and, eq, sql, type SQL } from 'drizzle-orm'
import type { z } from 'zod'
import { allRead, among, containing, inDates, mentioning } from '../../db/filters'
import { goodsInoutDetail, goodsInoutMain, goodsItem } from '../../db/goods'
import { chosen, direction, optionalDay, reference, text } from '../../http/fields'
import { inGoodsType } from './categories'

/** What documents are searched by. */
export const goodsInoutFilterFields = {
  inOrOut: direction,
  /** Whole: numbers are counted up from 1. */
  mainCode: text('单号'),
  inoutZy: text('关键字'),
  typeId: reference('类别'),
  goodsId4query: reference('物品'),
  dmPartnerId: chosen('对方单位'),
  dmProjectId: chosen('归属项目'),
  dmDeptId: chosen('归属部门'),
  employeeId: chosen('经办人'),
  userId: chosen('记账人'),
  isInoutRq1CreateRq2: text('日期类型', 1),
  beginRq: optionalDay('开始日期'),
  endRq: optionalDay('结束日期'),
  /** None is ever disabled. */
  isAvailable: text('是否启用', 1),
}

type GoodsInoutFilter = z.infer<z.ZodObject<typeof goodsInoutFilterFields>>
/**
 * Documents and lines answer these three differently, so they are kept out of the type that
 * matching takes.
 */
type OfLines = 'inoutZy' | 'typeId' | 'goodsId4query'

/**
 * Fields not taken out by name end up in rest, which goes to allRead. The number is compared as
 * text: "12" finds 12 but not 112, and a text that is no number finds nothing instead of failing
 * in a cast.
 */
const matching = ({
  isAvailable,
  inOrOut,
  mainCode,
  dmPartnerId,
  dmProjectId,
  dmDeptId,
  employeeId,
  userId,
  isInoutRq1CreateRq2,
  beginRq,
  endRq,
  ...rest
}: Omit<GoodsInoutFilter, OfLines>) =>
  and(
    isAvailable === '0' ? sql`false` : undefined,
    inOrOut && eq(goodsInoutMain.inOrOut, inOrOut),
    mainCode ? sql`${goodsInoutMain.mainCode}::text = ${mainCode}` : undefined,
    among(goodsInoutMain.dmPartnerId, dmPartnerId),
    among(goodsInoutMain.dmProjectId, dmProjectId),
    among(goodsInoutMain.dmDeptId, dmDeptId),
    among(goodsInoutMain.employeeId, employeeId),
    among(goodsInoutMain.createUserId, userId),
    inDates(goodsInoutMain, goodsInoutMain.inoutRq, { kind: isInoutRq1CreateRq2, begin: beginRq, end: endRq }),
    allRead(rest),
  )

/** In a query of lines with their items. */
const ofItem = ({ goodsId4query, typeId }: Pick<GoodsInoutFilter, OfLines>) =>
  and(goodsId4query ? eq(goodsInoutDetail.goodsId, goodsId4query) : undefined, inGoodsType(goodsItem.goodsType, typeId))

/**
 * Without a condition it stays undefined, so the search is not narrowed. Otherwise one and the
 * same line must meet all of it: a document with item 7 of category 4 and another item of category
 * 3 is not found by item 7 with category 3.
 */
const withLine = (condition: SQL | undefined) =>
  condition &&
  sql`exists (select 1 from ${goodsInoutDetail} join ${goodsItem} on ${eq(goodsItem.goodsId, goodsInoutDetail.goodsId)}
    where ${and(eq(goodsInoutDetail.mainId, goodsInoutMain.mainId), condition)})`

/** A keyword stands in remarks, or in names and models of items. */
export const matchingGoodsInouts = (filter: GoodsInoutFilter) =>
  and(matching(filter), containing(goodsInoutMain.searchText, filter.inoutZy), withLine(ofItem(filter)))

/** Which lines match: what one says counts, and the remark of its document. */
export function matchingLines(filter: GoodsInoutFilter) {
  const { goodsName, goodsSpec, inoutZy } = goodsInoutDetail
  const places = [goodsName, goodsSpec, inoutZy, goodsInoutMain.inoutZy].map((column) => mentioning(column, filter.inoutZy))
  // The brackets keep the alternatives together, for the other conditions are joined to them by
  // "and", which binds more tightly than "or".
  return and(matching(filter), ofItem(filter), filter.inoutZy ? sql`(${sql.join(places as SQL[], sql` or `)})` : undefined)
}
