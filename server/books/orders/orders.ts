import { and, eq, inArray } from 'drizzle-orm'
import { balanceLink } from '../../db/journal'
import { stuffInoutDetail, stuffOrder, stuffOrderDetail } from '../../db/orders'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { hasInvoices } from '../invoices/links'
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

async function refuseLinked({ tx }: Member, ywId: number) {
  const record = { ywType: 'STUFF_ORDER', ywId } as const
  const entries = await tx.$count(balanceLink, and(eq(balanceLink.ywType, record.ywType), eq(balanceLink.ywId, ywId)))
  if (entries > 0 || (await hasInvoices(tx, record))) refuse('该记录已被关联，请先取消关联。')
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
  audited: (member, ids, spStatus) => (spStatus ? Promise.resolve() : refuseMoved(member, ids)),
  removing: refuseLinked,
})
