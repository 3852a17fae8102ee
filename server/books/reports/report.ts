/*
 * Turns a company's figures by month and subject into a report, a comparison of months and the
 * totals of one month. The functions report, compare and monthTotals each call readReckoning
 * first, because its modes go into figures() and its two predicates into totalsOf. Rows are built
 * from the groups that bySubject makes, while totals are added up from the ungrouped list. Nothing
 * is written, and no state is kept between calls.
 */
import dayjs from 'dayjs'
import type { JfDfYe } from '@/api/dashboard'
import type { IncPay } from '@/api/journal'
import type { ReportBalanceCompareRow, ReportBalanceDetail, ReportBalanceDetailItem, ReportBalanceTotals } from '@/api/reports'
import { Exact } from '@/utils/decimals'
import type { Db } from '../../db/db'
import { today } from '../../time'
import { subjects } from '../masterData/subjects'
import { leftOut, readReportConfig } from './config'
import { figures, type Asked, type Figure } from './figures'
import type { Source } from './postings'

/** The accounts, projects or departments whose figures are asked for. Without any list: the whole company's. */
export type Scope = Pick<Asked, 'accountIds' | 'projectIds' | 'deptIds'>

/** "2026-01", both included. */
export interface Months {
  begin?: string
  end?: string
}

/**
 * Both keys are asked of figures() in each query here: the month cuts the periods, the subject
 * makes the groups.
 */
type OfSubject = Figure<'month' | 'dmBalanceKmId'>

/** How the company reckons, with its subjects. */
export async function readReckoning(tx: Db, companyId: number) {
  const [config, all] = [await readReportConfig(tx, companyId), await subjects(tx, companyId)]
  const byId = new Map(all.map((subject) => [subject.dmBalanceKmId, subject]))
  // Gives a test for one kind of total, -1 for the income and expense totals, 0 for the profit. A
  // subject counts unless it or its parent is left out, so leaving out a parent takes its direct
  // children along. A figure without subject is looked up as 0.
  const counts = async (detailType: -1 | 0) => {
    const without = new Set((await leftOut(tx, companyId, detailType, all)).map(({ dmBalanceKmId }) => dmBalanceKmId))
    return ({ dmBalanceKmId }: Pick<OfSubject, 'dmBalanceKmId'>) => {
      const parentId = byId.get(dmBalanceKmId ?? 0)?.parentDmBalanceKmId ?? 0
      return !without.has(dmBalanceKmId ?? 0) && !without.has(parentId)
    }
  }
  return {
    config,
    byId,
    modes: { 1: config.incomeCaculateType, [-1]: config.paymentCaculateType },
    inTotals: await counts(-1),
    inProfit: await counts(0),
  }
}

type Reckoning = Awaited<ReturnType<typeof readReckoning>>

/** Every digit counts until the sum is there. */
const exactSum = (found: Pick<OfSubject, 'je'>[]) => found.reduce((whole, { je }) => whole.plus(je), new Exact(0))
const sum = (found: Pick<OfSubject, 'je'>[]) => exactSum(found).toDP(2)

export function totalsOf({ inTotals, inProfit }: Pick<Reckoning, 'inTotals' | 'inProfit'>, found: OfSubject[]): ReportBalanceTotals {
  // Without a test, all figures of the side count, which gives the two reportAll amounts.
  const side = (incPay: IncPay, counts: (figure: OfSubject) => boolean = () => true) =>
    sum(found.filter((figure) => figure.incPay === incPay && counts(figure)))
  const [earned, spent] = [side(1, inProfit), side(-1, inProfit)]
  // Both sides are rounded before they are subtracted, so the profit agrees with the two amounts
  // returned beside it: 100.01 less 40.00 is 60.01.
  const reportProfit = earned.minus(spent).toNumber()
  return {
    reportAllIncome: side(1).toNumber(),
    reportAllPayment: side(-1).toNumber(),
    reportIncome: side(1, inTotals).toNumber(),
    reportPayment: side(-1, inTotals).toNumber(),
    reportIncome4profit: earned.toNumber(),
    reportPayment4profit: spent.toNumber(),
    reportProfit,
    reportProfitPure: reportProfit,
  }
}

const partNames: Record<Source, 'detail_src_balance' | 'detail_src_should' | 'detail_src_cancel'> = {
  balance: 'detail_src_balance',
  should: 'detail_src_should',
  cancel: 'detail_src_cancel',
}

/** Days and months in their order. */
const first = (texts: string[]) => texts.reduce((one, other) => (other < one ? other : one))
/**
 * Comparing as text gives the order in time only for texts like "2026-01", year first and padded
 * with zeros. An empty list makes reduce throw, here as in first.
 */
const last = (texts: string[]) => texts.reduce((one, other) => (other > one ? other : one))

/**
 * Only sources that occur become keys, so no figures give an empty object, and first and last get
 * at least one day.
 */
function partsOf(found: OfSubject[]) {
  const sources = [...new Set(found.map(({ source }) => source))]
  return Object.fromEntries(
    sources.map((source) => {
      const own = found.filter((figure) => figure.source === source)
      const days = { minJyrq: first(own.map(({ minJyrq }) => minJyrq)), maxJyrq: last(own.map(({ maxJyrq }) => maxJyrq)) }
      return [partNames[source], { itemJe: sum(own).toNumber(), ...days }]
    }),
  )
}

/** Receivables and payables need no subject. What has none stands here, apart for income and expense. 0 is above all subjects. */
export const nameless = { 1: -1, [-1]: -2 }

/** By subject, each with those below it. */
function bySubject({ byId }: Pick<Reckoning, 'byId'>, found: OfSubject[]) {
  const grouped = new Map<number, OfSubject[]>()
  for (const figure of found) {
    const id = figure.dmBalanceKmId ?? nameless[figure.incPay]
    // A figure of subject 12 under parent 3 goes into both groups. Groups therefore overlap, and
    // adding them all up would count it twice. It climbs one level only, and the check skips a
    // parent that is missing or 0.
    for (const each of [id, byId.get(id)?.parentDmBalanceKmId]) if (each) grouped.set(each, [...(grouped.get(each) ?? []), figure])
  }
  return grouped
}

const monthOf = (day: string | dayjs.Dayjs) => dayjs(day).format('YYYY-MM')

/** The figures of some months, and those from the start of the company's year to the end of them. */
export async function report(
  tx: Db,
  companyId: number,
  { begin = '', end = monthOf(today()) }: Months,
  scope: Scope = {},
): Promise<ReportBalanceDetail> {
  const reckoning = await readReckoning(tx, companyId)
  const { config, byId, modes } = reckoning
  // The months of dayjs count from 0, those of the config from 1.
  const startOfYear = dayjs(`${end}-01`).month(config.startMonth - 1)
  // The year must not begin after the end. With startMonth 4, an end of 2026-02 first gives
  // 2026-04, which is later, so the year begins in 2025-04. An end of 2026-05 keeps 2026-04.
  const yearBegin = monthOf(monthOf(startOfYear) > end ? startOfYear.subtract(1, 'year') : startOfYear)

  // One query serves both periods, from whichever begins earlier. An empty begin sorts before any
  // month, so it is passed on as it is, and the period then keeps everything found.
  const found = await figures(tx, companyId, ['month', 'dmBalanceKmId'], { ...scope, begin: first([begin, yearBegin]), end }, modes)
  const from = (month: string) => found.filter((figure) => figure.month! >= month)
  const [period, thisYear] = [from(begin), from(yearBegin)]
  const [inPeriod, inYear] = [bySubject(reckoning, period), bySubject(reckoning, thisYear)]

  const item = (dmBalanceKmId: number, itemIncPay: IncPay): ReportBalanceDetailItem => {
    const own = inPeriod.get(dmBalanceKmId) ?? []
    // The parts by source cover the asked months only; the year gets just its sum.
    return {
      dmBalanceKmId,
      itemIncPay,
      itemJe: sum(own).toNumber(),
      itemStatJe4thisYear: sum(inYear.get(dmBalanceKmId) ?? []).toNumber(),
      ...partsOf(own),
    }
  }
  // Higher orderby comes first, and the id settles ties. Each subject gets an item here, even with
  // nothing booked; which are shown is decided below.
  const all = [...byId.values()]
    .sort((a, b) => b.orderby - a.orderby || a.dmBalanceKmId - b.dmBalanceKmId)
    .map(({ dmBalanceKmId, kmLb, isAvalible }) => ({ dmBalanceKmId, isAvalible, item: item(dmBalanceKmId, kmLb === '收入' ? 1 : -1) }))
  // Figures without subject come last, and only where the period has some.
  const others = ([1, -1] as const)
    .filter((incPay) => inPeriod.has(nameless[incPay]))
    .map((incPay) => ({ dmBalanceKmId: nameless[incPay], isAvalible: 1, item: item(nameless[incPay], incPay) }))
  const rows = [...all, ...others]
  // The map has a key for each row, with null where the period has no figures, even if the year
  // has some. The list keeps a disabled subject that has figures, and adds empty ones only if
  // showAllKm is set and they are enabled.
  return {
    stat_report_detail_map: Object.fromEntries(
      rows.map(({ dmBalanceKmId, item }) => [dmBalanceKmId, inPeriod.has(dmBalanceKmId) ? item : null]),
    ),
    stat_report_detail_list: rows
      .filter(({ dmBalanceKmId, isAvalible }) => inPeriod.has(dmBalanceKmId) || (config.showAllKm && isAvalible))
      .map(({ item }) => item),
    reportBalanceAddon: totalsOf(reckoning, period),
    reportBalanceAddon_4thisYear: totalsOf(reckoning, thisYear),
    beg_yyyy_MM_4thisyear: yearBegin,
    end_yyyy_MM_4thisyear: end,
  }
}

/**
 * What subjects come to in each of the months, those without figures included. Not rounded: whoever adds them up gets what
 * the report over these months says.
 */
export async function compare(tx: Db, companyId: number, subjectIds: number[], months: string[]): Promise<ReportBalanceCompareRow[]> {
  if (months.length === 0) return []
  const reckoning = await readReckoning(tx, companyId)
  // The first and last month bound the query, so months must come in ascending order. Months
  // between them that weren't named are fetched but match no cell.
  const found = await figures(tx, companyId, ['month', 'dmBalanceKmId'], { begin: months[0], end: months.at(-1) }, reckoning.modes)
  const grouped = bySubject(reckoning, found)
  return subjectIds.flatMap((dmBalanceKmId) =>
    months.map((reportMonth) => {
      const own = (grouped.get(dmBalanceKmId) ?? []).filter(({ month }) => month === reportMonth)
      // Three months of 0.004 add up to 0.012, so 0.01, where rounding each first would give 0.
      return { dmBalanceKmId, reportMonth, itemJe: exactSum(own).toNumber() }
    }),
  )
}

/** What was earned and spent in a month, as its report counts it. */
export async function monthTotals(tx: Db, companyId: number, month: string): Promise<JfDfYe> {
  const reckoning = await readReckoning(tx, companyId)
  const found = await figures(tx, companyId, ['month', 'dmBalanceKmId'], { begin: month, end: month }, reckoning.modes)
  // These are the totals without the left-out subjects, not the reportAll amounts.
  const { reportIncome: jf, reportPayment: df } = totalsOf(reckoning, found)
  return { jf, df }
}
