/*
 * Tests the report helpers without a server: totals by year, failed readings, when a month may be
 * rebuilt, the largest subjects and the comparison lines. Each test starts with a new Pinia and
 * four subjects, of which 11 and 21 share a name under different parents. The small builders fill
 * in just the fields that the code under test reads and cast the rest away.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, reactive } from 'vue'
import type { DmBalanceKm } from '@/api/masterData'
import type { ReportBalanceMonthRow } from '@/api/reports'
import { currentRecord } from '@/store/kit/currentRecord'
import { useCompanyStore } from '@/store/masterData/company'
import { subjects } from '@/store/masterData/options'
import type { ReportSubject } from '@/store/reports'
import { datetimeFormat, daysAgo } from '@/utils/dateUtil'
import { subjectColours } from './charts/colours'
import { comparedLines } from './compare/lines'
import { largest, subjectTree } from './figures/figures'
import { isBuildAllowed } from './months/build'
import { overAll, yearTotals } from './months/figures'
import { useFigures } from './useFigures'

/**
 * The full name falls back on the short one, which suits subjects at the top.
 */
const named = (dmBalanceKmId: number, parentDmBalanceKmId: number, balanceKmName: string, fullKmName4show = balanceKmName) =>
  ({ dmBalanceKmId, parentDmBalanceKmId, balanceKmName, fullKmName4show, kmLb: '支出', orderby: 0 }) as DmBalanceKm

// A new Pinia keeps one test's stores from reaching the next. The subjects go straight into the
// company store, so names are found without a reading.
beforeEach(() => {
  setActivePinia(createPinia())
  useCompanyStore().dmBalanceAllKm = subjects({
    1: named(1, 0, '行政支出'),
    2: named(2, 0, '销售支出'),
    11: named(11, 1, '快递费', '行政支出/快递费'),
    21: named(21, 2, '快递费', '销售支出/快递费'),
  })
})

/**
 * Without figures there is no build time either, which makes it a month that was not built.
 */
const month = (reportMonth: string, figures?: [income: number, payment: number]) =>
  ({
    reportMonth,
    reportYear: Number(reportMonth.slice(0, 4)),
    ...(figures && {
      buildReportTime: '2026-02-01 08:00:00',
      reportAllIncome: figures[0],
      reportAllPayment: figures[1],
      reportProfit: figures[0] - figures[1],
    }),
  }) as ReportBalanceMonthRow

test('months are summed for the latest year that was built, and all together where they reach further', () => {
  const sums = (...months: ReportBalanceMonthRow[]) => yearTotals(months, overAll).map(({ key, value }) => `${key} ${value}`)
  // 0.1 and 0.2 show whether sums are decimal: plain addition gives 0.30000000000000004.
  const year = [month('2026-01', [0.1, 0]), month('2026-02', [0.2, 1])]
  // 2027-01 isn't built, so 2026 remains the latest year and no rows for all months appear. The
  // profit is 0.1 - 0.8 = -0.7.
  expect(sums(...year, month('2027-01'))).toEqual(['2026总收入 0.30元', '2026总支出 1.00元', '2026总利润 -0.70元'])
  // The first three rows are those of 2026 and are cut off. Over all, income is 10 + 0.1 + 0.2,
  // payment 4 + 0 + 1, and profit 6 + 0.1 - 0.8.
  expect(sums(month('2025-12', [10, 4]), ...year).slice(3)).toEqual(['全部总收入 10.30元', '全部总支出 5.00元', '全部总利润 5.30元'])
})

test('figures that can’t be read anew leave no old ones', async () => {
  // One answer per reading: 5, then undefined, which the next line turns into a rejection, then 6.
  const answers = [5, undefined, 6]
  const held = reactive(currentRecord(async () => answers.shift() ?? Promise.reject(new Error('no network'))))
  // useFigures() sets up watchers outside a component, so a scope has to own them for stop() to
  // end them.
  const scope = effectScope()
  const figures = scope.run(() =>
    useFigures<number>(
      () => ({}),
      () => held,
      () => held.renew('2026-12'),
    ),
  )!
  const seen = () => [figures.data.value, figures.state.value]
  // Nothing here starts the first reading; useFigures() does so by itself, hence the waiting.
  await vi.waitFor(() => expect(seen()).toEqual([5, 'empty']))
  await figures.retry()
  // The 5 must be gone: left beside the failure, it would pass for the figure asked for.
  expect(seen()).toEqual([undefined, 'failed'])
  await figures.retry()
  expect(seen()).toEqual([6, 'empty'])
  scope.stop()
})

test('a current month may be built again after seven minutes, whatever the list said when it was read', () => {
  const built = (buildReportTime: string, allowRebuildByTime = false) =>
    isBuildAllowed({ buildReportTime, allowRebuildByTime } as ReportBalanceMonthRow)
  // Built just now is within the seven minutes, so the answer is false unless the flag allows it;
  // a build of yesterday passes by its age alone.
  const now = datetimeFormat()
  expect([built(now), built(now, true), built(`${daysAgo(1)} 08:00:00`)]).toEqual([false, true, true])
})

test('the largest five of a side are charted, those of equal amounts in their order; details only where they are asked for', () => {
  const subject = (dmBalanceKmId: number, itemJe: number, itemIncPay = -1, parentDmBalanceKmId = 0) =>
    ({ dmBalanceKmId, itemJe, itemIncPay, parentDmBalanceKmId, kmLb: '支出' }) as ReportSubject
  // For side -1, subject 2 falls out for its 0 and subject 5 for its side. Six remain, and -2 is
  // the smallest, so subject 3 is cut. The three with 5 keep their order, as sort is stable.
  const found = [subject(1, 5), subject(2, 0), subject(3, -2), subject(4, 5), subject(5, 9, 1), subject(6, 7), subject(7, 1), subject(8, 5)]
  expect(largest(found, -1).map(({ dmBalanceKmId }) => dmBalanceKmId)).toEqual([6, 1, 4, 8, 7])

  const rows = [subject(1, 5), subject(11, 3, -1, 1), subject(12, 2, -1, 1)]
  // Counts the children of the first top subject. Without details 11 and 12 are filtered out
  // before the tree is made, so there is no list of children.
  const below = (withDetails: boolean) => subjectTree(rows, withDetails).get('支出')![0]._children?.length
  expect([below(true), below(false)]).toEqual([2, undefined])
})

test('subjects that share their name are lines of their own, the largest first, each in its own colour', () => {
  const row = (dmBalanceKmId: number, reportMonth: string, itemJe: number) => ({ dmBalanceKmId, reportMonth, itemJe })
  // Subject 11 comes first in the rows but totals 3 against 9, so its line moves down. Both are
  // called 快递费 and therefore carry their full names.
  const { months, lines } = comparedLines([row(11, '2026-01', 1), row(11, '2026-02', 2), row(21, '2026-01', 0), row(21, '2026-02', 9)])
  expect(months).toEqual(['2026-01', '2026-02'])
  expect(lines.map(({ name, amounts }) => [name, ...amounts])).toEqual([
    ['销售支出/快递费', 0, 9],
    ['行政支出/快递费', 1, 2],
  ])
  // With no namesake among the rows 快递费 stays short. Both totals are 1, so the order of the rows
  // is kept.
  expect(comparedLines([row(11, '2026-01', 1), row(2, '2026-01', 1)]).lines.map(({ name }) => name)).toEqual(['快递费', '销售支出'])
  // Colours are compared within one call of subjectColours(): first the two at the top, then their
  // children of the same name.
  const colourOf = subjectColours()
  expect(new Set([1, 2].map(colourOf)).size).toBe(2)
  expect(colourOf(11)).not.toBe(colourOf(21))
})
