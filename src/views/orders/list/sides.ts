/*
 * Describes the two sides on which orders are listed and tells how far an order's goods have
 * moved. The direction word is derived once from the symbol and used again in the hint and in the
 * state.
 */
import type { StuffOrder } from '@/api/orders'
import { moveWord } from '@/store/orders/options'

/** Purchase and sales orders are listed alike. */
const sideOf = (stuffOrderType: 'GH' | 'XH', stuffOrderSymbol: 1 | -1, title: string) => {
  const word = moveWord(stuffOrderSymbol)
  return { kind: { stuffOrderType, stuffOrderSymbol }, word, title, moved: `请先取消勾选已经全部${word}的订单` }
}

/**
 * The keys are also the names of the two list screens in the routes.
 */
export const sides = { OrderGhManage: sideOf('GH', 1, '购货订单'), OrderXhManage: sideOf('XH', -1, '销货订单') }
export type OrderSide = ReturnType<typeof sideOf>

type Moved = Pick<StuffOrder, 'inoutNeedSl' | 'inoutTotalSl'>

/**
 * Where nothing needs to move, 0 of 0 doesn't count as all moved.
 */
export const isAllMoved = ({ inoutNeedSl, inoutTotalSl }: Moved) => Boolean(inoutNeedSl) && inoutNeedSl === inoutTotalSl

/**
 * With 10 needed, 0 moved gives 未, 4 gives 部分 and 10 gives 全部, each followed by the side's word.
 */
export const stateOf = (order: Moved, { word }: OrderSide) =>
  (order.inoutTotalSl ? (order.inoutTotalSl === order.inoutNeedSl ? '全部' : '部分') : '未') + word
