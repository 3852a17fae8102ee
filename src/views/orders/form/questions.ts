import { listStuffOrdersWithDetail, type StuffKind } from '@/api/orders'
import { getStuffSlye } from '@/api/stock'
import { doubtful, passes, type Hurdle } from '@/components/forms/questions'
import { moveWord, symbolOf } from '@/store/orders/options'
import type { PaperLine } from '@/store/orders/papers'
import { companyId } from '@/store/session/user'
import { decimalAdd } from '@/utils/decimals'
import { numberFormat, priceFormat } from '@/utils/formatUtil'

/** What the user is asked before an order or a stock document is stored. */

/** The catalogue has offered what something costs for what is sold, or the other way round, and nobody has typed another price. */
export function priceQuestion(lines: readonly PaperLine[], type: StuffKind): Hurdle {
  const symbol = symbolOf(type)
  const [differs, usual] = symbol === 1 ? ['高于采购价', '采购价'] : ['低于销售价', '销售价']
  const texts = lines.flatMap(({ stuffName, stuffDj, offeredDj, usualDj }, index) =>
    usualDj && stuffDj === offeredDj && (Number(stuffDj) - Number(usualDj)) * symbol > 0
      ? `${index + 1}、${stuffName}：单价${priceFormat(stuffDj)}元，${usual}${priceFormat(usualDj)}元`
      : [],
  )
  return doubtful(`以下商品的单价${differs}，确定保存吗？`, texts)
}

/** The rate is a part of the amount, and a percentage typed for it gives more away than the goods are worth. */
export function discountQuestion(lines: readonly PaperLine[]): Hurdle {
  const texts = lines.flatMap(({ stuffName, stuffYhrate, stuffJe, stuffYhje }, index) =>
    Number(stuffYhrate) >= 1 ? `${index + 1}、${stuffName}：金额${numberFormat(stuffJe)}元，优惠${numberFormat(stuffYhje)}元` : [],
  )
  return doubtful('优惠率是优惠占金额的比例，优惠5%应填0.05。确定按以下优惠保存吗？', texts)
}

/** More than a warehouse has is mostly a slip. Where nothing is left, people sell what they don't count. */
export async function agreesToShortage(lines: readonly PaperLine[]) {
  const placeOf = ({ storeId, stuffId, assistCombineId, stuffJldw }: PaperLine) =>
    [storeId, stuffId, assistCombineId, stuffJldw].map(Number)
  const places = [...new Set(lines.map((line) => placeOf(line).join()))]
  const texts = await Promise.all(
    places.map(async (place) => {
      const same = lines.filter((line) => placeOf(line).join() === place)
      const [store, stuff, combination, unit] = placeOf(same[0])
      const { stuffSlye } = (await getStuffSlye(companyId(), store, stuff, combination, unit)).data
      const now = decimalAdd(...same.map(({ stuffSl }) => stuffSl))
      return stuffSlye > 0 && now > stuffSlye ? `${lines.indexOf(same[0]) + 1}、${same[0].stuffName}：库存${stuffSlye}，本次出库${now}` : ''
    }),
  )
  return passes(doubtful('数量超过库存，确定保存吗？', texts.filter(Boolean)))
}

interface Moving {
  stuffOrderId?: string | number
  stuffOrderDetailId: string | number
  stuffSl: string | number
}

/** `before`: what the document moved when it was stored last. Others may have moved some since, so what is left is read anew. */
export async function agreesToMore(lines: readonly Moving[], before: readonly Moving[] = []) {
  const orderIds = new Set(lines.map(({ stuffOrderId }) => Number(stuffOrderId)).filter(Boolean))
  if (!orderIds.size) return true
  const { data: orders } = await listStuffOrdersWithDetail(companyId(), [...orderIds])
  const texts = orders
    .flatMap(({ orderDetailList }) => orderDetailList)
    .flatMap(({ stuffOrderDetailId, stuffOrderSymbol, stuffName, stuffSl, stuffSlInout }) => {
      const sumOf = (moving: readonly Moving[]) =>
        decimalAdd(...moving.filter((line) => Number(line.stuffOrderDetailId) === stuffOrderDetailId).map((line) => line.stuffSl))
      const [now, moved] = [sumOf(lines), decimalAdd(stuffSlInout, -sumOf(before))]
      // What is taken back was ordered with less than 0.
      const isMore = now && decimalAdd(now, moved, -stuffSl) * stuffSl > 0
      const word = moveWord(stuffOrderSymbol)
      return isMore ? `${stuffName}：订单${stuffSl}，已${word}${moved}，本次${word}${now}` : []
    })
  return passes(doubtful('数量超过订单的剩余数量，确定保存吗？', texts))
}
