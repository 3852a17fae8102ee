/*
 * Words and sums the figures of months for lists and total bars. `counted` and `overAll` name
 * which fields of a month are income, payment and profit, and the functions take one of them, so
 * the same code serves both sets. A month counts as built when builtAt() finds a time.
 */
import type { ReportBalanceMonthRow } from '@/api/reports'
import type { ItemField } from '@/components/lists/listConfig'
import type { TotalRow } from '@/components/MyTotalBar.vue'
import { decimalAdd } from '@/utils/decimals'
import { dateMinFormat, numberFormat } from '@/utils/formatUtil'

/** Which of a month's figures are meant. */
interface MonthFigures {
  income: 'reportIncome' | 'reportAllIncome'
  payment: 'reportPayment' | 'reportAllPayment'
  profit: 'reportProfitPure' | 'reportProfit'
}

/** Those of the subjects that count, and those of all subjects. */
export const counted: MonthFigures = { income: 'reportIncome', payment: 'reportPayment', profit: 'reportProfitPure' }
export const overAll: MonthFigures = { income: 'reportAllIncome', payment: 'reportAllPayment', profit: 'reportProfit' }

type Month = ReportBalanceMonthRow

/**
 * The time of the row itself comes before that of the report within it. Also used as a test:
 * without a time the lines are hidden and yearTotals() skips the month.
 */
const builtAt = ({ buildReportTime, reportBalance }: Month) => buildReportTime ?? reportBalance?.buildReportTime

export const monthLines = ({ income, payment, profit }: MonthFigures): ItemField<Month>[] => [
  { label: '收入', value: (month) => numberFormat(month[income] ?? 0), valueClass: 'amount income', show: builtAt },
  { label: '支出', value: (month) => numberFormat(month[payment] ?? 0), valueClass: 'amount expense', show: builtAt },
  { label: '利润', value: (month) => numberFormat(month[profit] ?? 0), valueClass: 'amount', show: builtAt },
]

export const builtLine: ItemField<Month> = { label: '生成时间', value: (month) => dateMinFormat(builtAt(month)), show: builtAt }

/**
 * Gives three sums in the order income, payment, profit, which the callers rely on by position. A
 * missing figure counts as 0.
 */
const sums = (months: readonly Month[], figures: MonthFigures) =>
  (['income', 'payment', 'profit'] as const).map((kind) => decimalAdd(...months.map((month) => month[figures[kind]] ?? 0)))

export const rangeTotals = (months: readonly Month[], figures: MonthFigures): TotalRow[] => {
  const [income, payment, profit] = sums(months, figures).map((sum) => numberFormat(sum))
  return [
    { key: '收入合计', value: income, class: 'income' },
    { key: '支出合计', value: payment, class: 'expense' },
    { key: '利润合计', value: profit },
  ]
}

/** Of the latest year, and of all months where these reach into another one. */
export function yearTotals(months: readonly Month[], figures: MonthFigures): TotalRow[] {
  const built = months.filter(builtAt)
  // Takes the last built month for the latest, so the months must come in ascending order. With
  // none built the year is undefined and the names begin with 总.
  const year = built.at(-1)?.reportYear
  const ofYear = built.filter(({ reportYear }) => reportYear === year)
  // `at` matches the order of sums() to the words, so 2026 gives 2026总收入, 2026总支出 and 2026总利润.
  const rows = (name: string | number, of: readonly Month[], fold = false) =>
    sums(of, figures).map((sum, at) => ({ key: `${name}总${['收入', '支出', '利润'][at]}`, value: `${numberFormat(sum)}元`, fold }))
  // The second three rows appear if some built month lies outside that year: with 2025-12, 2026-01
  // and 2026-02 built, 2 of 3 are of 2026, and 全部 follows, folded.
  return [...rows(year ?? '', ofYear), ...(ofYear.length < built.length ? rows('全部', built, true) : [])]
}
