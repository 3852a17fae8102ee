/*
 * Reckons a company's monthly totals, stores them in one row per month and gives them out as lists
 * with sums by year. Building goes from the reckoning rules through `figures` to `totalsOf`, and
 * keeps the result as text with two decimals. The lists read these stored amounts, or reckon
 * afresh where a scope narrows them, and show a bare row for a month that was never built. Changes
 * to records mark the stored row as outdated, and building it anew clears that mark.
 */
import dayjs from 'dayjs'
import { and, between, eq, getTableColumns, inArray, isNotNull, lte, min, sql } from 'drizzle-orm'
import type { ReportBalanceMonthList, ReportBalanceMonthRow, ReportBalanceMonths, ReportBalanceTotals } from '@/api/reports'
import { rounded, total } from '@/utils/decimals'
import { shownTime } from '../../db/columns'
import { accountBalance, accountBalanceDetail, accountMonth } from '../../db/journal'
import { account, moneyRate } from '../../db/masterData'
import type { Db } from '../../db/db'
import { reportMonth } from '../../db/reports'
import { refuse } from '../../http/refusal'
import { today } from '../../time'
import { figures } from './figures'
import { readReckoning, totalsOf, type Months, type Scope } from './report'

/** A report that is current is built again only after a while. */
const mayBeBuilt = sql<boolean>`${reportMonth.isOutdated} or ${reportMonth.buildTime} < now() - interval '7 minutes'`

/**
 * The totals that are stored with a month. Profit isn't among them, because `added` derives it
 * from the last two.
 */
const totalKeys = [
  'reportAllIncome',
  'reportAllPayment',
  'reportIncome',
  'reportPayment',
  'reportIncome4profit',
  'reportPayment4profit',
] as const

type Kept = Record<(typeof totalKeys)[number], string>

/**
 * Gives fresh totals the form of stored ones, 1234.5 becoming "1234.50", so that `added` takes
 * both alike.
 */
const kept = (totals: ReportBalanceTotals) => Object.fromEntries(totalKeys.map((key) => [key, totals[key].toFixed(2)])) as Kept

/** The sum of months, as they were built. */
function added(months: Kept[]): ReportBalanceTotals {
  const of = (key: keyof Kept) => total(months.map((month) => month[key]))
  // Profit rests on the two amounts meant for it, not on all income and payment: incomes of 100
  // and 80 less payments of 30.5 make 149.5. Numbers are made only after adding, so that cents
  // don't drift.
  const reportProfit = of('reportIncome4profit').minus(of('reportPayment4profit')).toNumber()
  const sums = Object.fromEntries(totalKeys.map((key) => [key, of(key).toNumber()])) as Record<keyof Kept, number>
  return { ...sums, reportProfit, reportProfitPure: reportProfit }
}

/** Builds a month anew, in a transaction of its own. Of two who do so at once the second finds it done. */
export function build(db: Db, companyId: number, month: string) {
  // Taken before the wait for the row. If another build ends at 10:00:02 while this one, asked at
  // 10:00:00, is waiting, its time is the later one and there is nothing left to do. Taken after
  // the wait, it would be later than that build, and the caller would be refused for the seven
  // minutes.
  const asked = new Date()
  return db.transaction(async (tx) => {
    // There must be a row to lock: without one, the select below would hold nothing and find
    // nothing.
    await tx.insert(reportMonth).values({ companyId, month }).onConflictDoNothing()
    const own = and(eq(reportMonth.companyId, companyId), eq(reportMonth.month, month))
    // Whoever changes records of the month holds this row, too: the change is either seen here or marks the report afterwards.
    const [{ buildTime, isOutdated, isAllowed }] = await tx
      .select({ buildTime: reportMonth.buildTime, isOutdated: reportMonth.isOutdated, isAllowed: mayBeBuilt })
      .from(reportMonth)
      .where(own)
      .for('update')
    // This comes before the refusal, so that the second of two simultaneous callers ends quietly
    // instead of being told to wait.
    if (!isOutdated && buildTime && buildTime > asked) return
    if (!isAllowed) refuse('距上次生成时间7分钟后可重新生成')
    const reckoning = await readReckoning(tx, companyId)
    const found = await figures(tx, companyId, ['month', 'dmBalanceKmId'], { begin: month, end: month }, reckoning.modes)
    // The build time is read anew after the reckoning, so that it lies after the `asked` of those
    // who began to wait meanwhile.
    await tx
      .update(reportMonth)
      .set({ ...kept(totalsOf(reckoning, found)), buildTime: new Date(), isOutdated: false })
      .where(own)
  })
}

const longest = 600
/**
 * The end counts as one of the 600 months, so only 599 are subtracted: 2026-03 leads back to
 * 1976-04.
 */
const earliest = (end: string) =>
  dayjs(`${end}-01`)
    .subtract(longest - 1, 'month')
    .format('YYYY-MM')

/** The months of a range, in their order: without a start from the first entries on, without an end up to today. */
export async function monthsOf(tx: Db, companyId: number, { begin, end = today().slice(0, 7) }: Months): Promise<string[]> {
  // An empty start counts as none. A company without entries gets just the end month.
  const start = dayjs(`${begin || (await firstMonth(tx, companyId)) || end}-01`)
  const count = dayjs(`${end}-01`).diff(start, 'month') + 1
  // A range that was asked for is refused, one that merely follows from old entries is cut. The
  // cut one has exactly 600 months, so this calls itself once at most.
  if (count > longest) return begin ? refuse('报表月份的范围太大') : monthsOf(tx, companyId, { begin: earliest(end), end })
  // From 2026-01 to 2026-03 the count is 2 + 1 = 3. A start after the end gives an empty list.
  return Array.from({ length: Math.max(count, 0) }, (_, index) => start.add(index, 'month').format('YYYY-MM'))
}

/**
 * Lines of an entry have months of their own, so both tables are asked. A table without rows
 * yields null, which is flattened away; "YYYY-MM" sorts by time as text, and without any entries
 * the result is undefined.
 */
async function firstMonth(tx: Db, companyId: number) {
  const firstIn = async (table: typeof accountBalance | typeof accountBalanceDetail) =>
    (
      await tx
        .select({ month: min(table.reportYearMonth) })
        .from(table)
        .where(eq(table.companyId, companyId))
    )[0].month ?? []
  return [await firstIn(accountBalance), await firstIn(accountBalanceDetail)].flat().sort()[0]
}

/** A row for each of the months. Those that were built have what they came to, in a scope what they come to there now. */
async function monthRows(tx: Db, companyId: number, months: string[], scope?: Scope) {
  if (months.length === 0) return []
  const range = { begin: months[0], end: months.at(-1)! }
  // Rows that `outdate` inserted for months without a report have no build time, and are passed
  // over as not built.
  const found = await tx
    .select({ ...getTableColumns(reportMonth), builtAt: shownTime(reportMonth.buildTime), allowRebuildByTime: mayBeBuilt })
    .from(reportMonth)
    .where(and(eq(reportMonth.companyId, companyId), between(reportMonth.month, range.begin, range.end), isNotNull(reportMonth.buildTime)))
  const built = new Map(found.map((row) => [row.month, row]))
  // An empty list is truthy, so it narrows, too: to no records at all.
  const isNarrowed = Object.values(scope ?? {}).some(Boolean)
  const reckoning = isNarrowed && built.size ? await readReckoning(tx, companyId) : undefined
  // One query covers the whole range and is split by month below. It is skipped where no month is
  // built, since such rows show no amounts.
  const now = reckoning && (await figures(tx, companyId, ['month', 'dmBalanceKmId'], { ...range, ...scope }, reckoning.modes))

  return months.map((month) => {
    const report = built.get(month)
    const row: ReportBalanceMonthRow = {
      reportYear: Number(month.slice(0, 4)),
      reportMonth: month,
      isneedRebuild: 1,
      allowRebuildByTime: true,
    }
    // Without `totals` the month stays out of the sums by year.
    if (!report) return { month, row }
    const totals = now
      ? kept(
          totalsOf(
            reckoning,
            now.filter((figure) => figure.month === month),
          ),
        )
      : report
    const { reportIncome4profit: _, reportPayment4profit: __, ...shown } = added([totals])
    // The profit from `added` is replaced here by all income less all payment, while
    // `reportProfitPure` keeps it. With 100 and 60 in all, but 80 and 50 for profit, the row shows
    // 40 and 30.
    return {
      month,
      totals,
      row: {
        ...row,
        ...shown,
        reportProfit: total([totals.reportAllIncome]).minus(totals.reportAllPayment).toNumber(),
        notdbReportPayment: shown.reportPayment,
        reportId: report.reportId,
        buildReportTime: report.builtAt,
        isneedRebuild: Number(report.isOutdated) as 0 | 1,
        allowRebuildByTime: report.allowRebuildByTime,
      },
    }
  })
}

/** What is on the accounts at the end of each of the months. */
async function balances(tx: Db, companyId: number, months: string[], { accountIds, deptIds }: Scope) {
  const { incomes, expenses, month, accountId } = accountMonth
  const lastDay = dayjs(`${months.at(-1)}-01`)
    .endOf('month')
    .format('YYYY-MM-DD')
  // There is no lower bound, because a balance consists of everything moved before. Other
  // currencies are converted at their last rate, whatever the month. Departments are those of the
  // accounts here, not those of the entries.
  const moved = await tx
    .select({
      month: sql<string>`to_char(${month}, 'YYYY-MM')`,
      je: sql<string>`sum((${incomes} - ${expenses}) * ${moneyRate.lastMoneyRate})::text`,
    })
    .from(accountMonth)
    .innerJoin(account, eq(account.accountId, accountId))
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, account.dmMoneyRateId))
    .where(
      and(
        eq(account.companyId, companyId),
        lte(month, lastDay),
        accountIds && inArray(accountId, accountIds),
        deptIds && inArray(account.dmDeptId, deptIds),
      ),
    )
    .groupBy(month)
  // Adds up what moved until the month asked for: with 100 in January and -30 in February,
  // February has 70, and so has a March without movement.
  return (asked: string) => rounded(total(moved.filter((row) => row.month <= asked).map(({ je }) => je)))
}

export async function monthList(tx: Db, companyId: number, asked: Months, scope: Scope): Promise<ReportBalanceMonthList> {
  const months = await monthsOf(tx, companyId, asked)
  const found = await monthRows(tx, companyId, months, scope)
  const balanceOf = await balances(tx, companyId, months, scope)
  const builtIn = (year?: number) => found.flatMap(({ row, totals }) => (totals && (!year || row.reportYear === year) ? totals : []))
  // A year in which no month is built gets no sum, rather than one of zeros.
  const years = [...new Set(found.map(({ row }) => row.reportYear))].filter((year) => builtIn(year).length)
  // The balance is set on months that were never built, too, since it comes from the accounts and
  // not from the report.
  return {
    map_reportBalance_month: Object.fromEntries(found.map(({ month, row }) => [month, { ...row, reportBalanceYe: balanceOf(month) }])),
    map_total_reportBalance_by_year: Object.fromEntries([
      ...years.map((year) => [year, added(builtIn(year))]),
      ...(years.length ? [['全部', added(builtIn())]] : []),
    ]),
  }
}

/** The months as they fall on one project or department. */
export async function monthsOfOwner(tx: Db, companyId: number, asked: Months, scope: Scope): Promise<ReportBalanceMonths> {
  const found = await monthRows(tx, companyId, await monthsOf(tx, companyId, asked), scope)
  return Object.fromEntries(
    found.map(({ month, row }) => {
      // A month that was never built has no build time, and so gets no `reportBalance`.
      const { buildReportTime, isneedRebuild } = row
      return [month, { ...row, ...(buildReportTime && { reportBalance: { buildReportTime, isneedRebuild } }) }]
    }),
  )
}
