import type { StuffSymbol } from '@/api/orders'

/** Why a line of a stock document can't be linked to an order, and how it gets free. */
export const linkedToOrder = (code: string, symbol: StuffSymbol) =>
  `已经关联订单${code}，请先在该订单的“更多操作 - 关联${symbol === 1 ? '入库' : '出库'}单”中移出`
