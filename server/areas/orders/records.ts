import { z } from 'zod'
import type { StuffKind } from '@/api/orders'
import { inoutBook } from '../../books/stock/inouts'
import { kinds, unprefixed } from '../../books/orders/kinds'
import { linkToOrder } from '../../books/orders/moved'
import { orderBook } from '../../books/orders/orders'
import { post } from '../../http/endpoint'
import { amount, day, flag, id, ids, optionalId, reference, rows, text } from '../../http/fields'
import { lineFields, paperFields } from './fields'

const kindAmong = (codes: readonly StuffKind[]) =>
  text('单据类型', 2)
    .refine((type) => codes.includes(type as StuffKind), '单据类型不正确')
    .transform((type) => type as StuffKind)

/** Documents are made of several orders at once. */
const mostLines = 1000

const stuffOrderId = id('订单')
const stuffInoutId = id('出入库单')

const order = {
  ...paperFields('stuffOrder'),
  stuffOrderReceiveRq: day('交易日期'),
  stuffOrderTotalJe: amount('订单总金额'),
  orderDetailList: rows(
    '商品',
    { ...lineFields, stuffOrderDetailId: optionalId('明细'), stuffOrderDetailBzu: text('备注', 200) },
    mostLines,
  ),
}

function asOrder({ orderDetailList = [], ...body }: z.infer<z.ZodObject<typeof order>>) {
  const { totalJe: je, ...fields } = unprefixed('stuffOrder', body)
  return [{ ...fields, je }, orderDetailList.map((line) => unprefixed('stuffOrderDetail', line))] as const
}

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

const asInout = ({ inoutDetailList = [], ...body }: z.infer<z.ZodObject<typeof inout>>) =>
  [unprefixed('stuffInout', body), inoutDetailList.map((line) => unprefixed('stuffInoutDetail', line))] as const

const spStatus = flag().transform((isAudited) => (isAudited ? 1 : 0))

export const records = [
  post('/api/stuff/create-stuff-order', { body: { ...order, stuffOrderType: kindAmong(['GH', 'XH', 'TH']) } }, (member) => {
    const { stuffOrderType, ...body } = member.body
    return orderBook.create(member, stuffOrderType, ...asOrder(body))
  }),
  post('/api/stuff/update-stuff-order', { unread: ['stuffOrderType'], body: { ...order, stuffOrderId } }, (member) => {
    const { stuffOrderId, ...body } = member.body
    return orderBook.change(member, stuffOrderId, ...asOrder(body))
  }),
  post('/api/stuff/remove-stuff-order', { body: { stuffOrderId } }, (member) => orderBook.remove(member, member.body.stuffOrderId)),
  post('/api/stuff/audit-stuff-order', { body: { stuffOrderIds: ids('订单'), spStatus } }, (member) =>
    orderBook.audit(member, member.body.stuffOrderIds, member.body.spStatus),
  ),
  post(
    '/api/stuff/relate-stuff-inout-to-order',
    { body: { stuffOrderDetailIds: ids('订单明细'), stuffInoutDetailIds: ids('出入库明细') } },
    (member) => linkToOrder(member, member.body.stuffOrderDetailIds, member.body.stuffInoutDetailIds),
  ),

  post('/api/stuff/create-stuff-inout', { body: { ...inout, stuffInoutType: kindAmong(Object.keys(kinds) as StuffKind[]) } }, (member) => {
    const { stuffInoutType, ...body } = member.body
    return inoutBook.create(member, stuffInoutType, ...asInout(body))
  }),
  post('/api/stuff/update-stuff-inout', { unread: ['stuffInoutType'], body: { ...inout, stuffInoutId } }, (member) => {
    const { stuffInoutId, ...body } = member.body
    return inoutBook.change(member, stuffInoutId, ...asInout(body))
  }),
  post('/api/stuff/remove-stuff-inout', { body: { stuffInoutId } }, (member) => inoutBook.remove(member, member.body.stuffInoutId)),
  post('/api/stuff/audit-stuff-inout', { body: { stuffInoutIds: ids('出入库单'), spStatus } }, (member) =>
    inoutBook.audit(member, member.body.stuffInoutIds, member.body.spStatus),
  ),
]
