/*
 * Turns the totals of goods records into four labelled rows, in and out, quantities before
 * amounts; quantities are formatted by the section's settings, amounts get two-way labels and end
 * in '元'.
 */
import type { GoodsSection } from '@/api/goods'
import type { flowTotals } from '@/store/goods/rows'
import { shownQuantity } from '@/store/goods/section'
import { numberFormat } from '@/utils/formatUtil'

export const flowTotalRows = (totals: ReturnType<typeof flowTotals>, section: GoodsSection) => [
  { key: '入库总数量', value: shownQuantity(totals.totalGoodsInNum, section) },
  { key: '出库总数量', value: shownQuantity(totals.totalGoodsOutNum, section) },
  { key: '入库总金额', value: `${numberFormat(totals.totalGoodsInJe)}元` },
  { key: '出库总金额', value: `${numberFormat(totals.totalGoodsOutJe)}元` },
]
