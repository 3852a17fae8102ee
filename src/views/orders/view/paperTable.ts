/*
 * Brings orders and stock documents into one shape, so that both can be shown alike. `lineLook`
 * describes their lines for the card and the sheet, with room for facts that only one of them has.
 * `orderPlate` and `inoutPlate` do the same for the head of the document: number, day, sums, date,
 * note and pictures.
 */
import type { StuffOrderView } from '@/api/orders'
import type { StuffInoutView } from '@/api/stock'
import type { DetailField, ItemField, ListLook } from '@/components/lists/listConfig'
import { useStuffStore } from '@/store/catalogue/stuff'
import { moveWord } from '@/store/orders/options'
import { numberFormat, priceFormat } from '@/utils/formatUtil'
import { overpaidOf, overpaidWord, owedOf } from '../paid'

type Row = readonly [name: string, text: unknown]

/** What an order and a stock document say under names of their own. */
export interface PaperPlate {
  code: Row
  /** The day at the right of its number. */
  day: string
  /**
   * The amount comes first and its name second, the other way round than in a `Row`.
   */
  sums: readonly (readonly [amount: number, name: string])[]
  date: Row
  note: string
  pics: string
}

/**
 * Either kind of line. What `lineLook` reads itself must exist on both, and the rest comes in
 * through `own`.
 */
type Line = StuffOrderView['orderDetailList'][number] | StuffInoutView['inoutDetailList'][number]

export const yuan = (amount: number) => `${numberFormat(amount)} 元`

/**
 * Name A with code B1 gives A(B1), and without a code the name stands alone, with no empty
 * brackets.
 */
const codeBehind = (name: string, code: string) => (code ? `${name}(${code})` : name)

/** The lines of either. `own` are facts that only one of them knows: on the card, and on the sheet. */
export function lineLook<Shown extends Line>(own: { card?: ItemField<Shown>[]; sheet: DetailField<Shown>[] }): ListLook<Shown, Shown> {
  // Taken once for the whole look, and used by the functions below for each line that is shown.
  const { getStuffAssistNames, getUnitLabel } = useStuffStore()
  const attributes = ({ dmAssistId1, dmAssistId2, dmAssistId3 }: Shown) => getStuffAssistNames([dmAssistId1, dmAssistId2, dmAssistId3])
  // A unit without a label is written as a dash, so the price never ends in a bare slash.
  const price = ({ stuffDj, stuffJldw }: Shown) => `${priceFormat(stuffDj)}元 / ${getUnitLabel(stuffJldw) || '-'}`
  const quantity = ({ stuffSl }: Shown) => numberFormat(stuffSl, 4)
  // Shared by card and sheet. `show` returns the note itself, so an empty one is falsy.
  const note = {
    label: '备注',
    value: ({ stuffOrderDetailBzu }: Shown) => stuffOrderDetailBzu,
    show: (line: Shown) => line.stuffOrderDetailBzu,
  }
  // The card gives the attributes and the discount amount without a condition. The sheet ties
  // attributes, specification and discount rate to their own values by passing the same getter as
  // `show`. The facts in `own` go in after the quantity on the card, but before the price on the
  // sheet.
  return {
    titleField: ({ stuffName, notDbStuffCode }) => codeBehind(stuffName, notDbStuffCode),
    listColon: '：',
    fieldsConfig: [
      { label: '属性', value: attributes },
      { label: '商品价格', value: price },
      { label: '数量', value: quantity },
      ...(own.card ?? []),
      { label: '商品金额', value: ({ stuffJe }) => yuan(stuffJe), valueClass: 'amount' },
      { label: '优惠金额', value: ({ stuffYhje }) => yuan(stuffYhje) },
      note,
    ],
    detailTitle: ({ stuffName, notDbStuffCode }) => codeBehind(stuffName, notDbStuffCode),
    detailColon: '：',
    detailFieldsConfig: [
      { label: '商品名称', value: ({ stuffName }) => stuffName },
      { label: '属性', value: attributes, show: attributes },
      { label: '规格', value: ({ notDbStuffSpec }) => notDbStuffSpec, show: ({ notDbStuffSpec }) => notDbStuffSpec },
      ...own.sheet,
      { label: '单价', value: price },
      { label: '数量', value: quantity },
      { label: '优惠率', value: ({ stuffYhrate }) => stuffYhrate, show: ({ stuffYhrate }) => stuffYhrate },
      { label: '优惠金额', value: ({ stuffYhje }) => yuan(stuffYhje) },
      { label: '金额', value: ({ stuffJe }) => yuan(stuffJe), valueClass: 'amount' },
      note,
    ],
  }
}

/**
 * The third sum is added only if something is overpaid: an order of 30 with 100 paid lists 30,
 * then 0 as open, then 70. `owedOf` has already taken the surplus out, so the open balance doesn't
 * show it a second time as a negative amount.
 */
export const orderPlate = (order: StuffOrderView): PaperPlate => ({
  code: ['订单编号', order.stuffOrderCode],
  day: order.stuffOrderRq,
  sums: [
    [order.stuffOrderTotalJe, '订单金额'],
    [owedOf(order), `${order.stuffOrderSymbol === 1 ? '应付' : '应收'}余额`],
    ...(overpaidOf(order) ? [[overpaidOf(order), overpaidWord(order.stuffOrderSymbol)] as const] : []),
  ],
  date: ['交易日期', order.stuffOrderReceiveRq],
  note: order.stuffOrderZy,
  pics: order.stuffOrderPics,
})

/**
 * The labels for number, amount and date follow the direction of the movement, so one function
 * serves both incoming and outgoing documents. Unlike an order, it has the same two sums in each
 * case.
 */
export function inoutPlate(inout: StuffInoutView): PaperPlate {
  const word = moveWord(inout.stuffInoutSymbol)
  return {
    code: [`${word}编号`, inout.stuffInoutCode],
    day: inout.stuffOrderRq,
    sums: [
      [inout.stuffInoutJe, `${word}金额`],
      [inout.stuffInoutYhje, '优惠余额'],
    ],
    date: [`${word}日期`, inout.stuffInoutRq],
    note: inout.stuffInoutZy,
    pics: inout.stuffInoutPics,
  }
}
