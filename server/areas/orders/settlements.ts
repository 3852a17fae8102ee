/*
 * Declares the endpoints that list the settlements of an order, settle it with a new entry or one
 * already there, and release an entry again. Booking a new entry asks for the right to book, while
 * the others ask for the right to pick entries. The work itself is done by the settlements book,
 * which gets the member and the order each time.
 */
import { toBook, toPickEntries } from '@/utils/rightNames'
import { release, settle, settlementsOf, settleWith } from '../../books/orders/settlements'
import { post } from '../../http/endpoint'
import { agreed, amount, day, id, optionalAmount, pictures, safeText, whole } from '../../http/fields'

const stuffOrderId = id('订单')
const balanceId = id('日记账记录')

export const settlements = [
  post('/api/stuff/list-stuff-order-cancel', { rights: toPickEntries, body: { stuffOrderId } }, (member) =>
    settlementsOf(member, member.body.stuffOrderId),
  ),
  post(
    '/api/stuff/create-stuff-order-cancel',
    {
      rights: toBook,
      unread: ['dmBalanceKmId'],
      body: {
        stuffOrderId,
        accountId: id('账户'),
        balanceJe: amount().refine((value) => Number(value) > 0, '金额必须大于0'),
        balanceRq: day(),
        balanceZy: safeText('备注'),
        balancePicsJson: pictures,
        seenNeedJe: optionalAmount('余额'),
      },
    },
    (member) => {
      // What the member saw as open goes on separately, as it is there to be compared and is no
      // part of the entry.
      const { stuffOrderId, balancePicsJson: balancePics, seenNeedJe, ...entry } = member.body
      return settle(member, stuffOrderId, { ...entry, balancePics }, seenNeedJe)
    },
  ),
  post('/api/stuff/cancel-stuff-order-by-balance', { rights: toPickEntries, body: { stuffOrderId, balanceId, ...agreed } }, (member) =>
    settleWith(member, member.body.stuffOrderId, member.body),
  ),
  post(
    '/api/stuff/remove-stuff-order-cancel',
    { rights: toPickEntries, body: { stuffOrderId, balanceId, idx: whole('序号', { fallback: 0 }) } },
    (member) => release(member, member.body.stuffOrderId, member.body.balanceId),
  ),
]
