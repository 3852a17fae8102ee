/*
 * Finds the line of an order that a stock line can count for. Lines that are already linked are
 * turned away first, then the first order line with the same goods and enough left is taken.
 * Otherwise the caller gets a reason to show.
 */
import type { StuffOrderDetail } from '@/api/orders'
import type { StuffInoutDetail } from '@/api/stock'
import { toNumberStripComma } from '@/store/orders/options'
import { decimalAdd } from '@/utils/decimals'
import { linkedToOrder } from '@/utils/linkedToOrder'

type Match = { fulfils: StuffOrderDetail } | { reason: string }

/**
 * These three must agree for two lines to mean the same goods. They are compared through `Number`,
 * so an empty text equals 0 and '3' equals 3.
 */
const what = ['stuffId', 'assistCombineId', 'stuffJldw'] as const

export const isLinkedTo = ({ stuffOrderDetailId }: StuffInoutDetail, ordered: readonly StuffOrderDetail[]) =>
  toNumberStripComma(stuffOrderDetailId) > 0 && ordered.some((detail) => Number(detail.stuffOrderDetailId) === Number(stuffOrderDetailId))

/** Which line of an order a line of a stock document can count for, or why none. */
export function matchOrderDetail(line: StuffInoutDetail | undefined, ordered: readonly StuffOrderDetail[]): Match {
  if (!line) return { reason: '无效的记录信息' }
  if (isLinkedTo(line, ordered)) return { reason: '已经关联本订单' }
  // Links to this order have returned above, so a positive id here belongs to another one.
  if (toNumberStripComma(line.stuffOrderDetailId) > 0) return { reason: linkedToOrder(line.stuffOrderCode ?? '', line.stuffInoutSymbol) }
  if (!ordered.length) return { reason: '无匹配的订单明细' }

  let reason = '没有匹配的订单明细'
  for (const detail of ordered) {
    const left = decimalAdd(toNumberStripComma(detail.stuffSl), -toNumberStripComma(detail.stuffSlInout))
    if (left === 0 || what.some((key) => Number(detail[key]) !== Number(line[key]))) continue
    if (Number(line.stuffSl) <= left) return { fulfils: detail }
    // Later lines may still fit, so the search goes on, and a later line that is too small
    // replaces this reason.
    reason = `超过最大数量：${left}`
  }
  return { reason }
}
