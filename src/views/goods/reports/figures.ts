/*
 * Prepares the figures of goods reports: lines for one row, totals over many, a gapless run of
 * months, the five largest, and the way from a report to an item's records. The calculations
 * depend just on their arguments and leave the rows they are given unchanged; `largestFive` sorts
 * the copy that its filter makes. `useItemFlow` is the exception, as it writes to the goods store
 * and then navigates.
 */
import { useRouter } from 'vue-router'
import type { GoodsItem, GoodsReportCompareRow, GoodsSection } from '@/api/goods'
import { routeTo } from '@/app/routeTable'
import type { ItemField } from '@/components/lists/listConfig'
import { useGoodsStore } from '@/store/goods/goods'
import { chosenGoods } from '@/store/goods/query'
import { shownQuantity } from '@/store/goods/section'
import { nextMonthOf, thisMonthRange } from '@/utils/dateUtil'
import { decimalAdd } from '@/utils/decimals'
import { numberFormat } from '@/utils/formatUtil'
import { pair } from '../lists/lines'

/** Reports of categories have none. */
export type ReportedItem = Pick<GoodsItem, 'goodsId' | 'goodsName'>

/** What came in and went out of an item or category in some months. */
export interface Moved {
  rkSl: number
  ckSl: number
  rkJe: number
  ckJe: number
}

/**
 * The caller supplies the first line as a label with two getters, as its quantities differ from
 * report to report; the lines for what came in and went out are fixed.
 */
export function movedLines<Row extends Moved>(
  section: GoodsSection,
  [label, first, last]: readonly [label: string, first: (row: Row) => number, last: (row: Row) => number],
): ItemField<Row>[] {
  const quantities = (one: number, other: number) => pair(shownQuantity(one, section), shownQuantity(other, section))
  return [
    { label, value: (row) => quantities(first(row), last(row)) },
    { label: '入库/领用数量', value: ({ rkSl, ckSl }) => quantities(rkSl, ckSl) },
    { label: '入库/领用金额', value: ({ rkJe, ckJe }) => pair(numberFormat(rkJe), numberFormat(ckJe)), valueClass: 'amount' },
  ]
}

export function movedTotals(rows: readonly Moved[]) {
  // A missing amount counts as 0. The sums are made with `decimalAdd`, so 0.1 and 0.2 give 0.3.
  const [taken, handedOut] = (['rkJe', 'ckJe'] as const).map((key) => decimalAdd(...rows.map((row) => Number(row[key] ?? 0))))
  // The difference is out less in, hence negative when more came in: 0.3 less 1200.3 shows as
  // '-1200.00元'. `toFixed` sets no thousands separators, unlike the sums above it.
  return [
    { key: '入库总金额', value: `${numberFormat(taken)}元` },
    { key: '出库总金额', value: `${numberFormat(handedOut)}元` },
    { key: '金额差', value: `${decimalAdd(handedOut, -taken).toFixed(2)}元` },
  ]
}

/** Nothing came in and went out in months that the answer leaves out. */
export function everyMonth(
  { beginYyyyMm, endYyyyMm }: Record<'beginYyyyMm' | 'endYyyyMm', string>,
  found: readonly GoodsReportCompareRow[],
) {
  const rows = new Map<string, GoodsReportCompareRow>()
  // Comparing texts works because year and zero-padded month sort like dates: '2026-12' is before
  // '2027-01'. An empty month ends the loop.
  for (let month = beginYyyyMm; month && month <= endYyyyMm; month = nextMonthOf(month))
    rows.set(month, { reportMonth: month, rkJe: 0, ckJe: 0 })
  // A `Map` keeps the place of a key that is set again, so an answer fills its month where it
  // stands; a month outside the range is appended at the end.
  for (const row of found) rows.set(row.reportMonth, row)
  return [...rows.values()]
}

/** From a report to what came in and went out of an item this month. */
export function useItemFlow(at: { companyId: number; menu: number; title: string }) {
  const router = useRouter()
  const goods = useGoodsStore()
  return (item?: ReportedItem) => {
    if (!item) return
    const { startDate: beginRq, endDate: endRq } = thisMonthRange()
    // Keeps the other conditions of the former query; dates and item come later in the spread and
    // so win. The store is set before the navigation starts.
    goods.queryExternalInOutParams = { ...goods.queryExternalInOutParams, beginRq, endRq, ...chosenGoods(item) }
    void router.push(routeTo('GoodsReportInOut', at))
  }
}

/** Equal ones in the order in which they came. */
export const largestFive = <Row extends Moved>(rows: readonly Row[], key: 'rkSl' | 'ckSl') =>
  rows
    .filter((row) => Number(row[key]))
    .sort((one, other) => Number(other[key]) - Number(one[key]))
    .slice(0, 5)
