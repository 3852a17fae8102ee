/*
 * Turns the totals of listed advances into rows for the total bar, either separately for each
 * direction or with both directions added together. Rows marked `fold` are those that disappear
 * when the bar is folded.
 */
import type { TotalRow } from '@/components/MyTotalBar.vue'
import type { advanceTotals } from '@/store/advances/rows'
import { decimalAdd } from '@/utils/decimals'
import { numberFormat } from '@/utils/formatUtil'
import { sides } from '../sides'

interface Listed {
  totalYs: ReturnType<typeof advanceTotals>
  totalYf: ReturnType<typeof advanceTotals>
}

/** What the rows that are there come to, by direction. Folded, the balances are left. */
export function totalRows({ totalYs, totalYf }: Listed, colon = '：'): TotalRow[] {
  // This order is the order of the rows: direction 1 comes before direction -1.
  const sums = [
    [sides[1].alias, totalYs],
    [sides[-1].alias, totalYf],
  ] as const
  // Three rows for each direction, six in all, of which the two balances carry no `fold`.
  return sums.flatMap(([word, { ysyfyjYe, ysyfyjJe, subend }]) => [
    { key: `${word}余额${colon}`, value: `${numberFormat(ysyfyjYe)}元` },
    { key: `${word}金额${colon}`, value: `${numberFormat(ysyfyjJe)}元`, fold: true },
    { key: `${word}抹零扣费${colon}`, value: `${numberFormat(subend)}元`, fold: true },
  ])
}

/** The totals of advances received and paid together. */
export function undirectedTotalRows({ totalYs, totalYf }: Listed): TotalRow[] {
  // The directions are added, not set off against each other: balances of 100 and 40 make 140.
  const balance = decimalAdd(totalYs.ysyfyjYe, totalYf.ysyfyjYe)
  const sum = decimalAdd(totalYs.ysyfyjJe, totalYf.ysyfyjJe)
  // What is cleared is derived: a sum of 200 with a balance of 140 gives 60.
  return [
    { key: '挂账余额', value: `${numberFormat(balance)}元` },
    { key: '挂账金额', value: `${numberFormat(sum)}元` },
    { key: '已核金额', value: `${numberFormat(decimalAdd(sum, -balance))}元`, fold: true },
  ]
}
