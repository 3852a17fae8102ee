/*
 * Lists the labelled facts of a purchase or sales order, each with a function that turns the order
 * into text. The side decides the labels, the format of the quantity and the order of the lines.
 * What is owed and overpaid comes from `../paid`, and how far the goods have moved from `stateOf`.
 */
import type { StuffOrder } from '@/api/orders'
import type { ItemField } from '@/components/lists/listConfig'
import { useCompanyStore } from '@/store/masterData/company'
import { useStuffOrderStore } from '@/store/orders/stuffOrder'
import { decimalAdd } from '@/utils/decimals'
import { numberFormat } from '@/utils/formatUtil'
import { overpaidOf, overpaidWord, owedOf } from '../paid'
import { stateOf, type OrderSide } from './sides'

type Line = ItemField<StuffOrder> & { value: (order: StuffOrder) => string }

/**
 * An `invoiceNeedJe` of -1 marks an order that needs no invoice, so it must be caught before the
 * subtraction. Otherwise 100 needed and 40 invoiced leave 60.
 */
const invoiceBalanceOf = ({ invoiceNeedJe, invoiceTotalJe }: StuffOrder) =>
  invoiceNeedJe === -1 ? '不需要发票' : numberFormat(decimalAdd(invoiceNeedJe, -invoiceTotalJe))

/** What the sheet says of an order. */
export function orderLines(side: OrderSide): Line[] {
  const company = useCompanyStore()
  const { shown } = useStuffOrderStore()
  const isPurchase = side.kind.stuffOrderType === 'GH'
  const note: Line = { label: '备注', value: ({ stuffOrderZy }) => stuffOrderZy }
  const amount: Line = {
    label: isPurchase ? '购货金额' : '销货金额',
    value: ({ stuffOrderTotalJe }) => numberFormat(stuffOrderTotalJe),
    valueClass: 'amount',
  }
  const balances: Line[] = [
    { label: '应付余额', value: (order) => numberFormat(owedOf(order)), valueClass: 'amount' },
    {
      label: overpaidWord(side.kind.stuffOrderSymbol),
      // An order of 30 with 100 paid has 70 here and 0 as owed. `show` takes the same function,
      // whose 0 is falsy when nothing is overpaid.
      value: (order) => numberFormat(overpaidOf(order)),
      valueClass: 'color-red',
      show: overpaidOf,
    },
    { label: '发票余额', value: invoiceBalanceOf, valueClass: 'amount' },
  ]
  // The first six lines are common to both sides. Then purchases put the note after the amounts,
  // and sales put it before them.
  return [
    { label: '对方单位', value: ({ dmPartnerId }) => company.getDmPartnerName(Number(dmPartnerId)) ?? '' },
    { label: '数量', value: ({ stuffOrderSl }) => (isPurchase ? numberFormat(stuffOrderSl, 4) : shown('slScale', stuffOrderSl)) },
    { label: '审核人', value: ({ spUserId }) => company.userOf(Number(spUserId))?.userName4Show ?? '' },
    { label: '订单状态', value: (order) => stateOf(order, side) },
    { label: `关联${side.word}单号`, value: ({ inoutDatas }) => inoutDatas },
    { label: '交易日期', value: ({ stuffOrderReceiveRq }) => stuffOrderReceiveRq },
    ...(isPurchase ? [amount, ...balances, note] : [note, amount, ...balances]),
  ]
}
