/*
 * Declares the endpoints that create, change, remove and audit orders, and one that links order
 * lines with stock movement lines. Each lists the fields of its body and hands the values on to
 * the order book or, for links, to linkToOrder. Creating and changing share one set of fields,
 * which asOrder turns into an order and its lines.
 */
import { z } from 'zod'
import { unprefixed } from '../../books/orders/kinds'
import { linkToOrder } from '../../books/orders/moved'
import { orderBook } from '../../books/orders/orders'
import { takeAlong } from '../../books/writeOffs/along'
import { post } from '../../http/endpoint'
import { along, amount, day, flag, id, ids, optionalId, rows, text } from '../../http/fields'
import { kindAmong, lineFields, mostLines, paperFields, spStatus } from './fields'

const stuffOrderId = id('订单')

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

/**
 * Takes the prefixes off the names, so stuffOrderTotalJe becomes totalJe and then je. A body
 * without lines gives an empty list. The result is typed as a fixed pair, which lets create spread
 * it as its last two arguments.
 */
function asOrder({ orderDetailList = [], ...body }: z.infer<z.ZodObject<typeof order>>) {
  const { totalJe: je, ...fields } = unprefixed('stuffOrder', body)
  return [{ ...fields, je }, orderDetailList.map((line) => unprefixed('stuffOrderDetail', line))] as const
}

export const records = [
  post('/api/stuff/create-stuff-order', { body: { ...order, stuffOrderType: kindAmong(['GH', 'XH', 'TH']) } }, (member) => {
    const { stuffOrderType, ...body } = member.body
    return orderBook.create(member, stuffOrderType, ...asOrder(body))
  }),
  post('/api/stuff/update-stuff-order', { unread: ['stuffOrderType'], body: { ...order, stuffOrderId, along } }, async (member) => {
    const { stuffOrderId, along, ...body } = member.body
    const [fields, lines] = asOrder(body)
    // Awaited before the order is changed: if this rejects, the order book is not called at all.
    await takeAlong(member, { ywType: 'STUFF_ORDER', ywId: stuffOrderId }, along, fields)
    return orderBook.change(member, stuffOrderId, fields, lines)
  }),
  post('/api/stuff/remove-stuff-order', { body: { stuffOrderId } }, (member) => orderBook.remove(member, member.body.stuffOrderId)),
  post('/api/stuff/audit-stuff-order', { body: { stuffOrderIds: ids('订单'), spStatus } }, (member) =>
    orderBook.audit(member, member.body.stuffOrderIds, member.body.spStatus),
  ),
  post(
    '/api/stuff/relate-stuff-inout-to-order',
    { body: { stuffOrderDetailIds: ids('订单明细'), stuffInoutDetailIds: ids('出入库明细'), isReleased: flag() } },
    (member) => linkToOrder(member, member.body.stuffOrderDetailIds, member.body.stuffInoutDetailIds, member.body.isReleased),
  ),
]
