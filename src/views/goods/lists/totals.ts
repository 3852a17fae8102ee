import type { GoodsSection } from '@/api/goods'
import type { flowTotals } from '@/store/goods/rows'
import { shownQuantity } from '@/store/goods/section'
import { numberFormat } from '@/utils/formatUtil'

/** Of the rows that are there, as long as others are still to come. */
export const partly = ({ hasMore, data }: { hasMore: boolean; data: readonly unknown[] }) => (hasMore ? `（前${data.length}条）` : '')

type Totals = ReturnType<typeof flowTotals>

export function flowTotalRows(list: Parameters<typeof partly>[0], totals: Totals, section: GoodsSection) {
  const covers = partly(list)
  return [
    { key: `入库总数量${covers}`, value: shownQuantity(totals.totalGoodsInNum, section) },
    { key: `出库总数量${covers}`, value: shownQuantity(totals.totalGoodsOutNum, section) },
    { key: '入库总金额', value: `${numberFormat(totals.totalGoodsInJe)}元` },
    { key: '出库总金额', value: `${numberFormat(totals.totalGoodsOutJe)}元` },
  ]
}
