import type { StuffOrder, StuffSymbol } from '@/api/orders'
import { paragraphs } from '@/components/forms/questions'
import { decimalAdd } from '@/utils/decimals'
import { numberFormat } from '@/utils/formatUtil'

/** What settles an order is called by where the money goes. */
export const settlementWord = (symbol: StuffSymbol) => (symbol === 1 ? '付款' : '收款')

export const overpaidWord = (symbol: StuffSymbol) => (symbol === 1 ? '多付金额' : '多收金额')

/** An order that was paid can come to less afterwards. */
export const overpaidOf = ({ stuffOrderTotalJe, balanceTotalJe }: Pick<StuffOrder, 'stuffOrderTotalJe' | 'balanceTotalJe'>) =>
  balanceTotalJe > 0 ? Math.max(0, decimalAdd(balanceTotalJe, -stuffOrderTotalJe)) : 0

/** What is still to be paid: below 0 where what was brought back is still to be given back. */
export const owedOf = (order: Pick<StuffOrder, 'stuffOrderTotalJe' | 'balanceTotalJe'>) =>
  decimalAdd(order.stuffOrderTotalJe, -order.balanceTotalJe, overpaidOf(order))

/** Once they aren't audited any more, they can be changed, whatever was paid. */
export function reopeningQuestion(orders: readonly StuffOrder[], spStatus: 0 | 1) {
  const paid = orders.filter((order) => order.spStatus && order.balanceTotalJe)
  if (spStatus || !paid.length) return undefined
  const word = settlementWord(paid[0].stuffOrderSymbol)
  const texts = paid.map(({ stuffOrderCode, balanceTotalJe }) => `${stuffOrderCode}：已${word}${numberFormat(balanceTotalJe)}元`)
  return paragraphs([`以下订单已有${word}，确定反审核吗？`, ...texts])
}
