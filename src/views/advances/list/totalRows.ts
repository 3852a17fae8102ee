import type { TotalRow } from '@/components/MyTotalBar.vue'
import type { useYsyfyjStore } from '@/store/advances/ysyfyj'
import { numberFormat } from '@/utils/formatUtil'
import { sides } from '../sides'

/** What the rows that are there come to, by direction. Folded, the balances are left. */
export function totalRows({ queryData, totalYs, totalYf }: ReturnType<typeof useYsyfyjStore>): TotalRow[] {
  if (!queryData.loaded) return []
  const covers = queryData.hasMore ? `（${queryData.covers}）` : ''
  const sums = [
    [sides[1].alias, totalYs],
    [sides[-1].alias, totalYf],
  ] as const
  return sums.flatMap(([word, { ysyfyjYe, ysyfyjJe, subend }]) => [
    { key: `${word}余额${covers}：`, value: `${numberFormat(ysyfyjYe)}元` },
    { key: `${word}金额：`, value: `${numberFormat(ysyfyjJe)}元`, fold: true },
    { key: `${word}抹零扣费：`, value: `${numberFormat(subend)}元`, fold: true },
  ])
}
