import { listStuffOrdersWithDetail, type StuffKind } from '@/api/orders'
import {
  getStuffInoutById,
  listStuffStoreYe,
  type CountedQuantity,
  type StuffInout,
  type StuffInoutDetail,
  type StuffStoreYe,
} from '@/api/stock'
import { stockText } from '@/components/catalogue/stocked'
import { doubtful, passes, type Hurdle } from '@/components/forms/questions'
import { useStuffStore } from '@/store/catalogue/stuff'
import { moveWord, symbolOf } from '@/store/orders/options'
import type { PaperLine } from '@/store/orders/papers'
import { companyId } from '@/store/session/user'
import { decimalAdd } from '@/utils/decimals'
import { numberFormat, priceFormat } from '@/utils/formatUtil'

/** What the user is asked before an order or a stock document is stored, or audited. */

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

type Place = 'storeId' | 'stuffId' | 'assistCombineId' | 'stuffJldw'
type Taken = Pick<PaperLine | StuffInoutDetail, Place | 'stuffName' | 'stuffSl'>

/** What a question has counted with last. It goes along with what is stored then: where it has changed, the question comes again. */
export type Counted = Map<string, CountedQuantity>

export function sentCounted(...counted: Counted[]) {
  const all = counted.flatMap((found) => [...found.values()])
  return all.length ? JSON.stringify(all) : undefined
}

/** More than a warehouse has is mostly a slip. Who has none of it anywhere sells what he doesn't count. */
export async function agreesToShortage(lines: readonly Taken[], counted: Counted = new Map(), asked = '数量超过库存，确定保存吗？') {
  const before = new Map(counted)
  counted.clear()
  const stuffIds = [...new Set(lines.map(({ stuffId }) => Number(stuffId)))]
  const stock = (await Promise.all(stuffIds.map((stuffId) => listStuffStoreYe(companyId(), stuffId)))).flatMap(({ data }) => data)
  const placeOf = ({ storeId, stuffId, assistCombineId }: Taken | StuffStoreYe) => [storeId, stuffId, assistCombineId].map(Number).join()
  const texts = lines.flatMap((line, index) => {
    const isInUnit = ({ stuffJldw }: Taken | StuffStoreYe) => Number(stuffJldw) === Number(line.stuffJldw)
    const same = lines.filter((other) => placeOf(other) === placeOf(line) && isInUnit(other))
    const now = decimalAdd(...same.map(({ stuffSl }) => stuffSl))
    const kept = stock.filter((row) => Number(row.stuffId) === Number(line.stuffId))
    const isTaken = (row: StuffStoreYe) => placeOf(row) === placeOf(line) && isInUnit(row)
    const there = kept.find(isTaken)?.stuffSlye ?? 0
    const { storeId, stuffId, assistCombineId, stuffJldw } = line
    const key = `${placeOf(line)},${stuffJldw}`
    // Somebody was quicker.
    const isGone = same[0] === line && (before.get(key)?.sl ?? 0) > there
    counted.set(key, { storeId, stuffId, assistCombineId, stuffJldw, sl: there })
    const isCounted = isGone || kept.some(({ stuffSlye }) => stuffSlye > 0)
    if (same[0] !== line || !isCounted || now <= there) return []
    const written = (quantity: number) => `${quantity}${useStuffStore().getUnitLabel(stuffJldw)}`
    const others = kept.filter((row) => row.stuffSlye > 0 && !isTaken(row)).map((row) => stockText(row))
    const elsewhere = others.length ? `（另有${others.join('、')}）` : ''
    return `${index + 1}、${line.stuffName}：库存${written(there)}${elsewhere}，本次出库${written(now)}`
  })
  return passes(doubtful(asked, texts))
}

/** Stock moves when its documents are audited: those that were stored before have counted on the same goods. */
export function auditQuestion(inouts: readonly StuffInout[], spStatus: 0 | 1, counted: Counted = new Map()) {
  counted.clear()
  if (spStatus === 0 || inouts.every(({ stuffInoutSymbol }) => Number(stuffInoutSymbol) !== -1)) return undefined
  return async () => {
    const found = await Promise.all(inouts.map(({ companyId, stuffInoutId }) => getStuffInoutById(companyId, stuffInoutId)))
    const lines = found.flatMap(({ data }) => data.inoutDetailList)
    return agreesToShortage(lines, counted, '数量超过库存，确定审核吗？')
  }
}

interface Moving {
  stuffOrderId?: string | number
  stuffOrderDetailId: string | number
  stuffSl: string | number
}

/** `before`: what the document moved when it was stored last. Others may have moved some since, so what is left is read anew. */
export async function agreesToMore(lines: readonly Moving[], before: readonly Moving[] = [], counted: Counted = new Map()) {
  counted.clear()
  const orderIds = new Set(lines.map(({ stuffOrderId }) => Number(stuffOrderId)).filter(Boolean))
  if (!orderIds.size) return true
  const { data: orders } = await listStuffOrdersWithDetail(companyId(), [...orderIds])
  const texts = orders
    .flatMap(({ orderDetailList }) => orderDetailList)
    .flatMap(({ stuffOrderDetailId, stuffOrderSymbol, stuffName, stuffSl, stuffSlInout }) => {
      const sumOf = (moving: readonly Moving[]) =>
        decimalAdd(...moving.filter((line) => Number(line.stuffOrderDetailId) === stuffOrderDetailId).map((line) => line.stuffSl))
      const [now, moved] = [sumOf(lines), decimalAdd(stuffSlInout, -sumOf(before))]
      if (now) counted.set(String(stuffOrderDetailId), { stuffOrderDetailId, sl: stuffSlInout })
      // What is taken back was ordered with less than 0.
      const isMore = now && decimalAdd(now, moved, -stuffSl) * stuffSl > 0
      const word = moveWord(stuffOrderSymbol)
      return isMore ? `${stuffName}：订单${stuffSl}，已${word}${moved}，本次${word}${now}` : []
    })
  return passes(doubtful('数量超过订单的剩余数量，确定保存吗？', texts))
}
