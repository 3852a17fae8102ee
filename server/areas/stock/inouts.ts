/*
 * Defines the endpoints for documents that move goods in and out of warehouses: paged queries,
 * single views, and creating, changing, removing and auditing. The field lists describe what a
 * request may contain; asInout then turns the checked body into the head and lines that inoutBook
 * takes. Creating, changing and auditing first pass through needCounted, which compares the
 * quantities the user saw with the present ones, and go on only if it does not refuse.
 */
import { z } from 'zod'
import type { StuffKind } from '@/api/orders'
import { kinds, unprefixed } from '../../books/orders/kinds'
import { flowFilterFields, inoutFilterFields, matchingFlow, matchingInouts } from '../../books/stock/filter'
import { needCounted } from '../../books/stock/counted'
import { flowPage, inoutDetail, inoutPage, inoutView } from '../../books/stock/inoutRows'
import { inoutBook } from '../../books/stock/inouts'
import { post } from '../../http/endpoint'
import { amount, id, ids, optionalId, reference, rows, text } from '../../http/fields'
import { paging, startOf } from '../catalogue/fields'
import { kindAmong, lineFields, mostLines, paperFields, spStatus } from '../orders/fields'

const stuffInoutId = id('出入库单')
const oneInout = { body: { stuffInoutId } }

const inout = {
  ...paperFields('stuffInout'),
  stuffInoutJe: amount('金额'),
  storeId: reference('仓库'),
  inoutDetailList: rows(
    '商品',
    {
      ...lineFields,
      storeId: id('仓库'),
      stuffInoutDetailId: optionalId('明细'),
      stuffInoutDetailBzu: text('备注', 200),
      stuffOrderDetailId: reference('订单明细'),
    },
    mostLines,
  ),
}

/** What the user was asked by: see `needCounted`. */
const counted = rows(
  '数量',
  {
    stuffOrderDetailId: optionalId('订单明细'),
    storeId: optionalId('仓库'),
    stuffId: optionalId('商品'),
    assistCombineId: optionalId('属性'),
    stuffJldw: optionalId('计量单位'),
    sl: amount('数量', 4),
  },
  2 * mostLines,
)

/**
 * Returns a pair, head first and lines second, which callers spread into the last two arguments of
 * the book's methods. The const assertion keeps it a tuple, without which the spread would not
 * type-check. Missing lines become an empty list.
 */
const asInout = ({ inoutDetailList = [], ...body }: z.infer<z.ZodObject<typeof inout>>) =>
  [unprefixed('stuffInout', body), inoutDetailList.map((line) => unprefixed('stuffInoutDetail', line))] as const

export const inouts = [
  post('/api/stuff/query-stuff-inout', { transaction: false, body: { ...inoutFilterFields, ...paging } }, (member) =>
    inoutPage(member, matchingInouts(member.company.companyId, member.body), startOf(member.body)),
  ),
  post('/api/stuff/get-stuff-inout-by-id', oneInout, (member) => inoutDetail(member, member.body.stuffInoutId)),
  post('/api/stuff/get-stuff-inout-view', oneInout, (member) => inoutView(member, member.body.stuffInoutId)),
  post('/api/stuff/query-stuff-inout-flow', { transaction: false, body: { ...flowFilterFields, ...paging } }, (member) =>
    flowPage(member, matchingFlow(member.body), startOf(member.body)),
  ),

  post(
    '/api/stuff/create-stuff-inout',
    { body: { ...inout, counted, stuffInoutType: kindAmong(Object.keys(kinds) as StuffKind[]) } },
    async (member) => {
      // Type and counted quantities are taken out first, so that body holds just the document's
      // own fields when asInout removes the prefixes.
      const { stuffInoutType, counted, ...body } = member.body
      // Must be awaited before the book writes: the new document would itself change the
      // quantities being compared.
      await needCounted(member, counted)
      return inoutBook.create(member, stuffInoutType, ...asInout(body))
    },
  ),
  post('/api/stuff/update-stuff-inout', { unread: ['stuffInoutType'], body: { ...inout, counted, stuffInoutId } }, async (member) => {
    // The type is listed as unread, so a form may send it back, but it does not reach the change.
    const { stuffInoutId, counted, ...body } = member.body
    await needCounted(member, counted)
    return inoutBook.change(member, stuffInoutId, ...asInout(body))
  }),
  post('/api/stuff/remove-stuff-inout', { body: { stuffInoutId } }, (member) => inoutBook.remove(member, member.body.stuffInoutId)),
  post('/api/stuff/audit-stuff-inout', { body: { stuffInoutIds: ids('出入库单'), spStatus, counted } }, async (member) => {
    // One counted list covers the whole batch of documents.
    await needCounted(member, member.body.counted)
    return inoutBook.audit(member, member.body.stuffInoutIds, member.body.spStatus)
  }),
]
