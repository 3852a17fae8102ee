/*
 * Sets up the book of orders by giving paperBook the tables and rules of orders; creating,
 * changing, auditing and removing run there. It calls back into the rules given here before it
 * changes an approval or removes an order.
 */
import { eq, inArray } from 'drizzle-orm'
import { stuffOrder, stuffOrderDetail } from '../../db/orders'
import { stuffInoutDetail } from '../../db/stock'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { needUnlinked } from '../records/linked'
import { orderScope } from './held'
import { paperBook, type LineFields, type PaperFields } from './papers'

/** What was bought and sold, before anything has moved or been paid. */

async function refuseMoved({ tx }: Member, orderIds: number[]) {
  const isMoved = await tx
    .select({ id: stuffInoutDetail.stuffInoutDetailId })
    .from(stuffOrderDetail)
    .innerJoin(stuffInoutDetail, eq(stuffInoutDetail.stuffOrderDetailId, stuffOrderDetail.stuffOrderDetailId))
    .where(inArray(stuffOrderDetail.stuffOrderId, orderIds))
    .limit(1)
  if (isMoved.length) refuse('订单已有出入库，不能反审核')
}

type OrderFields = PaperFields & Pick<typeof stuffOrder.$inferInsert, 'receiveRq'>

export const orderBook = paperBook<OrderFields, LineFields, typeof stuffOrderDetail.$inferSelect>({
  table: stuffOrder,
  id: 'stuffOrderId',
  lines: stuffOrderDetail,
  lineId: 'stuffOrderDetailId',
  keeps: ['stuffSlInout'],
  scope: orderScope,
  codeOf: (type) => type,
  // Approving passes at once; only taking it back looks for movements. paperBook awaits this
  // before it writes the new state, so a refusal leaves the orders approved.
  audited: (member, ids, spStatus) => (spStatus ? Promise.resolve() : refuseMoved(member, ids)),
  removing: ({ tx }, ywId) => needUnlinked(tx, { ywType: 'STUFF_ORDER', ywId }),
})
