/*
 * Makes sure that quantities which somebody has confirmed still hold when the work is done.
 * `needCounted` reads the order lines and stock rows concerned and compares each with the amount
 * sent along; one difference is enough for `refuseRecount`.
 */
import { and, eq, inArray } from 'drizzle-orm'
import { stuffOrderDetail } from '../../db/orders'
import { stuffStoreYe } from '../../db/stock'
import type { Member } from '../../http/access'
import { takeBooksTurn } from '../records/turn'
import { refuseRecount } from '../records/unchanged'

/** How much of an order's line had moved, or what was in stock of something, when somebody was asked about it. */
interface Counted {
  /**
   * 0 means that the amount is about stock, found by the four fields below.
   */
  stuffOrderDetailId: number
  storeId: number
  stuffId: number
  assistCombineId: number
  stuffJldw: number
  sl: string
}

/** Nobody else changes it until the work is done. */
export async function needCounted(member: Member, counted: Counted[] = []) {
  if (counted.length === 0) return
  // Taken before reading, or an amount could change between the comparison and the work.
  await takeBooksTurn(member)
  const { tx, company } = member
  const ofLines = inArray(
    stuffOrderDetail.stuffOrderDetailId,
    counted.map(({ stuffOrderDetailId }) => stuffOrderDetailId),
  )
  const lines = await tx
    .select()
    .from(stuffOrderDetail)
    .where(and(eq(stuffOrderDetail.companyId, company.companyId), ofLines))
  const ofStuff = inArray(
    stuffStoreYe.stuffId,
    counted.map(({ stuffId }) => stuffId),
  )
  const stock = await tx
    .select()
    .from(stuffStoreYe)
    .where(and(eq(stuffStoreYe.companyId, company.companyId), ofStuff))
  const now = ({ stuffOrderDetailId, storeId, stuffId, assistCombineId, stuffJldw }: Counted) =>
    stuffOrderDetailId
      ? lines.find((line) => line.stuffOrderDetailId === stuffOrderDetailId)?.stuffSlInout
      : stock.find(
          (row) =>
            row.storeId === storeId &&
            row.stuffId === stuffId &&
            (row.assistCombineId ?? 0) === assistCombineId &&
            row.stuffJldw === stuffJldw,
        )?.stuffSlye
  // What has no row counts as 0. Amounts are compared as numbers, so `5.00` equals `5`.
  if (counted.some((one) => Number(now(one) ?? 0) !== Number(one.sl))) refuseRecount()
}
