/*
 * Turns the search fields for stock documents and for their lines into SQL conditions. Each set of
 * fields has its function, `matchingInouts` or `matchingFlow`, which joins the conditions with
 * `and`; one that is `undefined` is left out and narrows nothing.
 */
import { and, eq, sql, type SQL } from 'drizzle-orm'
import type { StuffKind } from '@/api/orders'
import { allRead, among, between, containing, mentioning } from '../../db/filters'
import { stuffOrder, stuffOrderDetail } from '../../db/orders'
import { stuffInout, stuffInoutDetail } from '../../db/stock'
import { chosen, optionalDay, text } from '../../http/fields'
import { kindField, matchingPaper, orderStates, paperFilterFields, withCommodity, type Filter } from '../orders/filter'
import { kinds } from '../orders/kinds'

/** What documents and their lines are searched by. */

export const inoutFilterFields = { ...paperFilterFields, stuffInoutType: kindField('单据类型'), stuffInoutZy: text('关键字') }

/**
 * A document matches if at least one of its lines fulfils an order in that state, and it is found
 * once however many do. One without any order never matches a state.
 */
const isOfOrderIn = (state: SQL | undefined) =>
  state &&
  sql`exists (select 1 from ${stuffInoutDetail}
    join ${stuffOrderDetail} on ${eq(stuffOrderDetail.stuffOrderDetailId, stuffInoutDetail.stuffOrderDetailId)}
    join ${stuffOrder} on ${eq(stuffOrder.stuffOrderId, stuffOrderDetail.stuffOrderId)}
    where ${and(eq(stuffInoutDetail.stuffInoutId, stuffInout.stuffInoutId), state)})`

/** 入库 stands for all documents that come in, 出库 for all that go out. */
function ofKind(type: StuffKind | undefined) {
  // `RK` and `CK` compare the direction alone; any other kind must fit in both direction and type.
  if (!type) return undefined
  const toward = eq(stuffInout.symbol, kinds[type].symbol)
  return type === 'RK' || type === 'CK' ? toward : and(toward, eq(stuffInout.type, type))
}

/**
 * A status that `orderStates` has no entry for sets no condition.
 */
export const matchingInouts = (
  companyId: number,
  { stuffInoutType, stuffInoutZy, stuffName, orderStatus, ...ofPaper }: Filter<typeof inoutFilterFields>,
) =>
  and(
    matchingPaper(stuffInout, ofPaper, stuffInoutZy),
    ofKind(stuffInoutType),
    containing(stuffInout.searchText, stuffInoutZy),
    withCommodity(stuffInoutDetail, eq(stuffInoutDetail.stuffInoutId, stuffInout.stuffInoutId), stuffName),
    isOfOrderIn(orderStates(companyId)[orderStatus]),
    allRead(ofPaper, paperFilterFields),
  )

/**
 * A field added here ends up in the `rest` of `matchingFlow` until it is taken out there by name.
 */
export const flowFilterFields = {
  storeId: chosen('仓库'),
  stuffId: chosen('商品'),
  stuffInoutDetailBzu: text('关键字'),
  beginRq: optionalDay('开始日期'),
  endRq: optionalDay('结束日期'),
}

/** A keyword is the name of a commodity or the number of a document. */
export const matchingFlow = ({ storeId, stuffId, stuffInoutDetailBzu, beginRq, endRq, ...rest }: Filter<typeof flowFilterFields>) =>
  and(
    between(stuffInout.rq, beginRq, endRq),
    among(stuffInoutDetail.storeId, storeId),
    among(stuffInoutDetail.stuffId, stuffId),
    stuffInoutDetailBzu
      ? sql`(${mentioning(stuffInoutDetail.stuffName, stuffInoutDetailBzu)} or ${mentioning(stuffInout.code, stuffInoutDetailBzu)})`
      : undefined,
    allRead(rest),
  )
