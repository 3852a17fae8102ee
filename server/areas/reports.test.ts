/*
 * Checks the report endpoints against books whose sums can be worked out by hand. Each test starts
 * with its own company from reportCompany, books entries and debts through the API, and compares
 * what the reports tell. The first group is about the figures, the second about stored months and
 * when they become outdated, the third about access and settings. Details are worked out when they
 * are asked for, while the payments and profits in the list of months stay as they were last
 * built; several tests rest on that difference.
 */
import { eq, sql } from 'drizzle-orm'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import type {
  CaculateType,
  ReportBalanceCompareRow,
  ReportBalanceDetail,
  ReportBalanceMonthList,
  ReportBalanceMonths,
  ReportConfigAnswer,
} from '@/api/reports'
import type { JfDfYe } from '@/api/dashboard'
import { journalTotals } from '@/store/journal/totals'
import { fixedSubjects } from '../books/masterData/subjects'
import { balanceKm } from '../db/masterData'
import { reportMonth } from '../db/reports'
import { startTestServer, type TestServer } from '../testing'
import { advanceCompany } from '../testing/advanceCompany'
import { today } from '../time'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

/**
 * The last two are subjects below the group 5500000, whose figure is the sum of what is below it.
 */
const [salesId, servicesId, stationeryId, postageId] = [fixedSubjects.sales, fixedSubjects.services, 5500004, 5500005]

/** A company with books, and short ways to its reports. */
async function reportCompany() {
  const company = await advanceCompany(server)
  const { admin, dollars } = company
  const ask = <T>(path: string, fields: object = {}) => admin.ok<T>(`/api/report-balance/${path}`, fields)
  const months = async (fields: object = {}) => (await ask<ReportBalanceMonthList>('query-report-list', fields)).map_reportBalance_month
  const build = (yyyyMM: string) => ask('build-report-month', { yyyyMM })
  const projects = async (...names: string[]) => {
    // One after the other, so that the ids come back in the order of the names and can be taken
    // apart by position.
    const made = []
    for (const projectName of names) made.push((await admin.ok('/api/project/create', { projectName })).dmProjectId)
    return made
  }
  // In the default of reckon, incomes and payments are reckoned alike and the year begins in
  // January. current looks only at January to June 2026 and gives the bare month, such as 03, so
  // tests that use it must keep their work within that half year.
  return {
    ...company,
    ask,
    months,
    build,
    projects,
    detail: (yyyyMM: string, fields: object = {}) => ask<ReportBalanceDetail>('query-report-detail', { yyyyMM, ...fields }),
    stat: (begin_yyyy_MM: string, end_yyyy_MM: string, fields: object = {}) =>
      ask<ReportBalanceDetail>('query-report-detail-stat', { begin_yyyy_MM, end_yyyy_MM, ...fields }),
    reckon: (incomeCaculateType: CaculateType, paymentCaculateType = incomeCaculateType, others: object = {}) =>
      ask('report-config-update', { incomeCaculateType, paymentCaculateType, startMonth: 1, ...others }),
    /** The months that were built and are current. */
    current: async () =>
      Object.values(await months({ begin_yyyy_MM: '2026-01', end_yyyy_MM: '2026-06' }))
        .filter(({ isneedRebuild }) => !isneedRebuild)
        .map(({ reportMonth }) => reportMonth.slice(5)),
    inDollars: { ...company.inDollars, accountId: dollars },
  }
}

describe('figures', () => {
  it('agree with the journal, with the home screen, and with each other however they are divided', async () => {
    const { admin, book, earned, spent, entries, cash, bank, inDollars, projects, detail, build, months } = await reportCompany()
    const [one, other, third] = await projects('甲', '乙', '丙')
    const { dmDeptId } = await admin.ok('/api/dept/create', { deptName: '销售部' })
    const [day, month] = [today(), today().slice(0, 7)]
    const line = (dmBalanceKmId: number, balanceJe: string, others = {}) => ({ dmBalanceKmId, balanceJe, ...others })

    // A dollar is worth 7.15 yuan here. The earnings are 1000.01, then 33.33 and 20.07 dollars,
    // together 381.81 yuan, and the 7 below: 1388.82. The opening 500 is money that came in
    // without being earned.
    await book({ ...earned, balanceRq: day, balanceJe: '1000.01', dmProjectId: one, dmDeptId })
    await book({ ...earned, balanceRq: day, balanceJe: '33.33', accountId: inDollars.accountId })
    await book({ ...earned, balanceRq: day, balanceJe: '20.07', accountId: inDollars.accountId, dmProjectId: other })
    await book({ ...earned, balanceRq: day, balanceJe: '500', dmBalanceKmId: fixedSubjects.opening })
    // Of last month's work.
    await book({ ...earned, balanceRq: '2026-03-01', balanceJe: '7', reportYearMonth: month, reportYearMonthShow: 1 })
    // Of the 100 only 75.5 are given to projects; the other 24.5 belong to the department but to
    // no project.
    await book({
      ...spent,
      balanceRq: day,
      balanceJe: '100',
      dmDeptId,
      multiProjectJson: JSON.stringify({
        a: { dmProjectId: one, balanceProjectJe: '30' },
        b: { dmProjectId: third, balanceProjectJe: '45.5' },
      }),
    })
    // An entry of 60 dollars with two lines, each with its own subject and scope. In yuan they are
    // 143.07 and 285.93, together 429.
    await book({
      ...spent,
      balanceRq: day,
      balanceJe: '60',
      accountId: inDollars.accountId,
      isMultiDetail: 1,
      multiDetailJson: JSON.stringify({ a: line(stationeryId, '20.01', { dmProjectId: one }), b: line(postageId, '39.99', { dmDeptId }) }),
    })
    // A transfer within the company is neither earned nor spent, but it counts once on each side
    // of the totals over everything.
    await admin.ok('/api/accountBalance/create-account-to-account', {
      fromAccountId: cash,
      toAccountId: bank,
      balanceJe: '250',
      balanceRq: day,
    })

    await build(month)
    const whole = await detail(month)
    const totals = whole.reportBalanceAddon
    // Spent are 100 + 429 = 529. Over everything the 500 and the transfer are added: 1388.82 + 500
    // + 250 = 2138.82 came in and 529 + 250 = 779 went out.
    expect(totals).toMatchObject({ reportIncome: 1388.82, reportPayment: 529, reportAllIncome: 2138.82, reportAllPayment: 779 })
    const { jf, df } = await admin.ok<JfDfYe>('/api/dashboard/list-jf-df-ye')
    expect([jf, df]).toEqual([totals.reportIncome, totals.reportPayment])
    const journal = journalTotals(await entries({ beginReportYearMonth: month, endReportYearMonth: month }))
    expect([journal.balanceJfTotal, journal.balanceDfTotal].map((je) => je.toFixed(2))).toEqual(['2138.82', '779.00'])
    const { reportAllIncome, reportIncome, reportPayment, reportBalanceYe } = (await months({ begin_yyyy_MM: month }))[month]
    expect({ reportAllIncome, reportIncome, reportPayment }).toEqual({
      reportAllIncome: 2138.82,
      reportIncome: 1388.82,
      reportPayment: 529,
    })
    // On the accounts is all that ever came and went.
    expect(reportBalanceYe).toBe(1359.82)

    const parts = async (scopes: object[]) =>
      (await Promise.all(scopes.map((scope) => detail(month, scope)))).map((part) => part.reportBalanceAddon)
    const accounts = await parts([cash, bank, inDollars.accountId].map((id) => ({ itemType: 'ACCOUNT', accountIds: [id] })))
    // The parts are figures with decimals added up in floating point, so they are compared closely
    // and not exactly.
    expect(accounts.reduce((sum, part) => sum + part.reportAllPayment, 0)).toBeCloseTo(779, 9)
    const ofProjects = await parts([one, other, third].map((id) => ({ itemType: 'PROJECT', projectIds: [id] })))
    // The first project spent 30 of the divided entry and 20.01 dollars of the other: 30 + 143.07.
    // The 20.07 dollars of the second are 143.5005 yuan and appear as 143.5.
    expect(ofProjects.map((part) => [part.reportAllIncome, part.reportAllPayment])).toEqual([
      [1000.01, 173.07],
      [143.5, 0],
      [0, 45.5],
    ])
    // Only the ids that fit the itemType count. The bank sent along with the department narrows
    // nothing: its 39.99 dollars were paid from the dollar account and are still in the 385.93.
    // Asking for accounts without naming one finds nothing, not everything.
    const [ofDept, ofNone] = await parts([{ itemType: 'DEPT', deptIds: [dmDeptId], accountIds: [bank] }, { itemType: 'ACCOUNT' }])
    expect([ofDept.reportAllIncome, ofDept.reportAllPayment]).toEqual([1000.01, 385.93])
    expect([ofNone.reportAllIncome, ofNone.reportAllPayment]).toEqual([0, 0])

    const { stat_report_detail_list: subjects, stat_report_detail_map: bySubject } = whole
    expect(subjects.map(({ dmBalanceKmId, itemJe }) => [dmBalanceKmId, itemJe])).toContainEqual([5500000, 529])
    // Stationery has the 100 and the line of 20.01 dollars. A subject without any figure isn't in
    // the map at all.
    expect([stationeryId, postageId, 5500006].map((id) => bySubject[id]?.itemJe)).toEqual([243.07, 285.93, undefined])
    // The days are those of the entries and not of the report month, so the 7 booked for this
    // month bring 1 March with them.
    expect(bySubject[salesId]?.detail_src_balance).toEqual({ itemJe: 1388.82, minJyrq: '2026-03-01', maxJyrq: day })
  })

  // In March 1000 are owed, 400 of them for no subject. An entry of 700 settles 600 in May, when another one earns 50.
  it.each<[CaculateType, number[], object]>([
    ['BALANCE', [0, 750], { detail_src_balance: { itemJe: 750, minJyrq: '2026-05-02', maxJyrq: '2026-05-03' } }],
    ['BALANCE_ADD_SHOULD', [1000, 750], { detail_src_balance: { itemJe: 750 }, detail_src_should: { itemJe: 600 } }],
    [
      'BALANCE_ADD_SHOULD_SUB_CANCEL',
      [1000, 150],
      {
        detail_src_balance: { itemJe: 750 },
        detail_src_should: { itemJe: 600 },
        detail_src_cancel: { itemJe: -600, maxJyrq: '2026-05-02' },
      },
    ],
    ['SHOULD', [1000, 0], { detail_src_should: { itemJe: 600, minJyrq: '2026-03-01' } }],
  ])('are made of what the company wants: %s', async (mode, perMonth, sources) => {
    const { admin, owe, book, earned, choice, reckon, stat, detail } = await reportCompany()
    const [paid, unnamed] = [await owe({ shouldJe: '600' }), await owe({ shouldJe: '400', dmBalanceKmId: '' })]
    const balanceId = await book({ ...earned, balanceRq: '2026-05-02', balanceJe: '700' })
    await book({ ...earned, balanceRq: '2026-05-03', balanceJe: '50' })
    await admin.ok('/api/should-inc-pay/cancel-by-selected-yw', choice(paid, balanceId))
    // The two debts are merged after one of them was settled. The figures must still keep the 600
    // under sales and the 400 under no subject.
    await admin.ok('/api/should-inc-pay/merge', { shouldIncPay: 1, shouldIncPayIds: [paid, unnamed] })
    // Only incomes follow the mode under test.
    await reckon(mode, 'BALANCE')
    const months = [await detail('2026-03'), await detail('2026-05')]
    // May has 700 + 50 = 750 booked. Where settled debts are taken off, the 600 go again because
    // March has them already, and 150 are left.
    expect(months.map(({ reportBalanceAddon }) => reportBalanceAddon.reportIncome)).toEqual(perMonth)
    const { stat_report_detail_map: bySubject } = await stat('2026-03', '2026-05')
    expect(bySubject[salesId]).toMatchObject(sources)
    // What has no subject is kept under -1. Only debts bring such an amount here, so the mode that
    // looks at entries alone has no such row.
    expect(bySubject[-1]?.itemJe).toBe(mode === 'BALANCE' ? undefined : 400)
  })

  it('take off what has settled debts where it was booked, and once', async () => {
    const { admin, owe, book, earned, spent, inDollars, choice, advanceBy, byAdvance, moved, reckon, stat, detail } = await reportCompany()
    await reckon('BALANCE_ADD_SHOULD_SUB_CANCEL')
    const settle = (fields: object) => admin.ok('/api/should-inc-pay/cancel-by-selected-yw', fields)
    // Income and payment after everything was taken off, then what was taken off under sales,
    // services and stationery. The five figures are followed through all the steps below.
    const takenOff = async () => {
      const { stat_report_detail_map: bySubject, reportBalanceAddon } = await stat('2026-01', '2026-05')
      const { reportIncome, reportPayment } = reportBalanceAddon
      return [reportIncome, reportPayment, ...[salesId, servicesId, stationeryId].map((id) => bySubject[id]?.detail_src_cancel?.itemJe)]
    }
    const lines = [
      { dmBalanceKmId: salesId, balanceJe: '70' },
      { dmBalanceKmId: servicesId, balanceJe: '30' },
    ]
    const divided = { ...earned, balanceRq: '2026-05-01', isMultiDetail: 1, multiDetailJson: JSON.stringify(lines) }
    const balanceId = await book(divided)
    const receivable = await owe({ shouldJe: '90' })
    await settle(choice(receivable, balanceId))
    // The entry of 100 settles a debt of 90, so 100 + 90 - 90 stays 100. The 90 are taken off as
    // the entry is divided, 70 to 30: 63 from sales and 27 from services.
    expect(await takenOff()).toEqual([100, 0, -63, -27, undefined])

    // The customer is paid in goods that are bought from him: one is earned, the other spent.
    await settle(choice(await owe({ shouldJe: '40' }), await book({ ...spent, balanceJe: '40' })))
    // The debt adds 40 to what is earned and the purchase adds 40 to what is spent. They lie on
    // different sides, so nothing is counted twice and nothing is taken off.
    expect(await takenOff()).toEqual([140, 40, -63, -27, undefined])

    // A deposit of January, in two currencies, is set off against sales on credit. What was there before the books was never booked.
    const deposit = await advanceBy({ ...earned, balanceRq: '2026-01-05', balanceJe: '57' })
    const more = await book({ ...earned, balanceRq: '2026-02-05', balanceJe: '20', accountId: inDollars.accountId })
    await admin.ok('/api/ysyfyj/ysyfyj-balance-selected-save', moved(deposit, more))
    const { ysyfyjId: opening } = await admin.ok('/api/ysyfyj/create-init', { balanceIncPay: 1, ysyfyjJe: '25', ywjyRq: '2026-01-01' })
    // The deposit is 57 yuan and 20 dollars, which are 143 yuan: 140 + 57 + 143 = 340. The opening
    // advance of 25 changes no figure.
    expect(await takenOff()).toEqual([340, 40, -63, -27, undefined])
    const sale = await owe({ shouldJe: '125' })
    await settle(byAdvance(sale, deposit))
    // The sale adds 125 and the same 125 are taken off the deposit, so the income stays and sales
    // go from -63 to -188.
    expect(await takenOff()).toEqual([340, 40, -188, -27, undefined])
    // The 125 fall on both parts of the deposit by their share of 200. January bears 57/200 of
    // them, 35.625, and 57 - 35.625 = 21.375 appears as 21.38. The rest is taken off in February,
    // where the dollars were booked.
    expect((await detail('2026-01')).reportBalanceAddon.reportIncome).toBe(21.38)
    await settle(byAdvance(await owe({ shouldJe: '25' }), opening))
    // This sale adds its 25 in full. There is no booked entry behind the opening advance that they
    // could be taken off from.
    expect(await takenOff()).toEqual([365, 40, -188, -27, undefined])

    // A credit note lowers what was earned; the refund that settles it isn't spent besides.
    await settle(choice(await owe({ shouldJe: '-40' }), await book({ ...spent, balanceJe: '40' })))
    // The credit note brings the income from 365 to 325. The refund adds 40 to the payments and is
    // taken off again under stationery, where it was booked, so the payments stay at 40.
    expect(await takenOff()).toEqual([325, 40, -188, -27, -40])

    // Dollars are worth more later, but no more was settled with them.
    const [{ dmMoneyRateId }] = (await admin.ok<{ dmMoneyRateId: number }[]>('/api/money-rate/list-for-setting')).slice(-1)
    await admin.ok('/api/money-rate/update', { dmMoneyRateId, lastMoneyRate: 8 })
    // The 20 dollars are now 160 yuan instead of 143, which adds 17 to the income. What was taken
    // off keeps the value it had when it was settled.
    expect(await takenOff()).toEqual([342, 40, -188, -27, -40])
  })

  it('add up from the month in which the year of the company begins', async () => {
    const { book, spent, reckon, detail, stat } = await reportCompany()
    // Each amount has its own decimal place, so a sum shows at once which of the entries are in
    // it.
    for (const [balanceRq, balanceJe] of [
      ['2025-03-31', '1'],
      ['2025-04-01', '10'],
      ['2026-03-31', '100'],
      ['2026-04-01', '1000'],
    ])
      await book({ ...spent, balanceRq, balanceJe })
    await reckon('BALANCE', 'BALANCE', { startMonth: 4 })
    const told = ({ reportBalanceAddon: own, reportBalanceAddon_4thisYear: year, ...others }: ReportBalanceDetail) => [
      own.reportPayment,
      year.reportPayment,
      others.stat_report_detail_map[stationeryId]?.itemStatJe4thisYear,
      others.beg_yyyy_MM_4thisyear,
      others.end_yyyy_MM_4thisyear,
    ]
    // The year that March 2026 belongs to began in April 2025: 10 + 100. The 1 of the day before
    // that is left out.
    expect(told(await detail('2026-03'))).toEqual([100, 110, 110, '2025-04', '2026-03'])
    // April begins a new year, which reaches only to the month that was asked for and not to its
    // end.
    expect(told(await detail('2026-04'))).toEqual([1000, 1000, 1000, '2026-04', '2026-04'])
    // The range itself has all thirteen months, 1 + 10 + 100, but the year beside it is that of
    // the last month and starts in April 2025.
    expect(told(await stat('2025-03', '2026-03'))).toEqual([111, 110, 110, '2025-04', '2026-03'])
    expect(told(await detail('2027-04')).slice(0, 3)).toEqual([0, 0, undefined])
  })

  it('stay with a subject that is stopped, and go with one that is moved under a group that is left out', async () => {
    const { admin, ask, book, spent, detail, reckon } = await reportCompany()
    const { dmBalanceKmId } = await admin.ok('/api/balance-km/create', { balanceKmName: '样品费', kmLb: '支出' })
    await book({ ...spent, dmBalanceKmId })
    await admin.ok('/api/balance-km/toggle-dead-status', { dmBalanceKmId })
    await reckon('BALANCE', 'BALANCE', { showAllKm: 1 })
    const shown = async () => (await detail('2026-03')).stat_report_detail_list.map((item) => item.dmBalanceKmId)
    // All subjects are to be shown. The stopped one stays because 100 are booked on it in March.
    expect(await shown()).toContain(dmBalanceKmId)
    await admin.ok('/api/balance-km/toggle-dead-status', { dmBalanceKmId: postageId })
    // Postage is stopped as well but has nothing booked, so it disappears, while stationery
    // without entries is in use and stays.
    expect(await shown()).not.toContain(postageId)
    expect(await shown()).toContain(stationeryId)

    await ask('report-config-detail-update-by-type', { detailType: 0, dmBalanceKmIds: '5600000' })
    const profit = async () => (await detail('2026-03')).reportBalanceAddon.reportProfit
    expect(await profit()).toBe(-100)
    await admin.ok('/api/balance-km/update', { dmBalanceKmId, parentDmBalanceKmId: 5600000 })
    // The entry itself hasn't changed. Its subject now lies below the group that is left out, and
    // the 100 spent no longer lower the profit.
    expect(await profit()).toBe(0)
  })

  it('leave capital out of the profit wherever it comes from, but for what the company lets count', async () => {
    const { admin, ask, book, earned, detail, build, current } = await reportCompany()
    const [borrowed, business] = [3200000, 5100000]
    // Makes a subject below a group and at once books an income on it in March. The amounts 1, 20
    // and 300 can be told apart in any sum.
    const add = async (balanceKmName: string, parentDmBalanceKmId: number, balanceJe: string) => {
      const made = await admin.ok('/api/balance-km/create', { balanceKmName, parentDmBalanceKmId })
      await book({ ...earned, ...made, balanceJe })
      return made.dmBalanceKmId as number
    }
    const profit = async () => (await detail('2026-03')).reportBalanceAddon.reportProfit
    const leaveOut = (dmBalanceKmIds: number[], idsBefore?: number[]) =>
      ask('report-config-detail-update-by-type', {
        detailType: 0,
        dmBalanceKmIds: `${dmBalanceKmIds}`,
        ...(idsBefore && { idsBefore: `${idsBefore}` }),
      })
    // The ids that are left out of the profit at the moment.
    const chosen = async () => {
      const { dmBalanceKmIdDetailMap } = await ask<{ dmBalanceKmIdDetailMap: object }>('report-config-detail-get-by-type', {
        detailType: 0,
      })
      return Object.keys(dmBalanceKmIdDetailMap).map(Number)
    }

    const boss = await add('老板垫资', borrowed, '1')
    // A new subject below the borrowed money is left out from the start. Taking it from the list
    // makes the 1 of the boss count.
    await leaveOut((await chosen()).filter((id) => id !== boss))
    const seen = await chosen()
    const friend = await add('朋友借款', borrowed, '20')
    const advice = await add('咨询费', business, '300')
    // 1 + 300. The 20 of the friend came below the same group later and are left out without
    // anybody choosing so.
    expect(await profit()).toBe(301)
    // The page was opened before the friend's money had a subject.
    await leaveOut([...seen, salesId], seen)
    expect([await profit(), (await chosen()).includes(friend)]).toEqual([301, true])

    await build('2026-03')
    expect(await current()).toEqual(['03'])
    const move = (dmBalanceKmId: number, parentDmBalanceKmId: number) =>
      admin.ok('/api/balance-km/update', { dmBalanceKmId, parentDmBalanceKmId })
    await move(advice, borrowed)
    // Moved below the borrowed money, the 300 leave the profit. The stored March is outdated by
    // the move alone, without any new entry.
    expect([await profit(), await current()]).toEqual([1, []])
    await move(friend, business)
    await move(boss, business)
    // Both the 1 and the 20 now lie below business and count.
    expect(await profit()).toBe(21)
    await move(boss, borrowed)
    // What was once allowed for the boss's subject is gone after it has been elsewhere. Back below
    // the borrowed money it is left out like any other, and only the friend's 20 remain.
    expect(await profit()).toBe(20)
  })

  it('of a comparison have a row for every subject and month, the groups with those below them', async () => {
    const { ask, book, spent, inDollars, stat } = await reportCompany()
    await book()
    await book({ ...spent, balanceRq: '2026-05-31', dmBalanceKmId: postageId })
    const asked = { beginRq: '2026-03', endRq: '2026-05', balanceKmIds: [5500000, stationeryId] }
    const found = await ask<ReportBalanceCompareRow[]>('query-report-detail-compare', { ...asked, startLimit: 0, countLimit: 2 })
    // Two subjects by three months make six rows, with 0 where nothing was booked, although
    // countLimit is 2: it doesn't cut rows off. The postage of May shows in the group and not
    // under stationery.
    expect(found.map(({ dmBalanceKmId, reportMonth, itemJe }) => [dmBalanceKmId, reportMonth, itemJe])).toEqual([
      [5500000, '2026-03', 100],
      [5500000, '2026-04', 0],
      [5500000, '2026-05', 100],
      [stationeryId, '2026-03', 100],
      [stationeryId, '2026-04', 0],
      [stationeryId, '2026-05', 0],
    ])

    // 5.005 yuan in each of two months.
    for (const balanceRq of ['2026-01-01', '2026-02-01']) await book({ ...spent, ...inDollars, balanceRq, balanceJe: '0.7' })
    const ofDollars = { beginRq: '2026-01', endRq: '2026-02', balanceKmIds: [stationeryId] }
    const added = (await ask<ReportBalanceCompareRow[]>('query-report-detail-compare', ofDollars)).reduce((sum, row) => sum + row.itemJe, 0)
    // Rounding each month by itself could give 10.02 where the exact sum is 10.01. Whichever way
    // the figures are rounded, months added up must give what the range gives.
    expect(added).toBeCloseTo((await stat('2026-01', '2026-02')).stat_report_detail_map[stationeryId]!.itemJe, 9)
  })

  it('of a comparison are at most a hundred thousand', async () => {
    const { admin } = await reportCompany()
    const subject = { companyId: admin.companyId, balanceKmName: '杂费', kmLb: '支出', createUserId: 1, lastupdateUserId: 1 } as const
    // Straight into the table, which spares two hundred requests. The subjects need no entries,
    // since a month without any has a row too.
    const made = await server.db.insert(balanceKm).values(Array(200).fill(subject)).returning({ id: balanceKm.dmBalanceKmId })
    const ask = (beginRq: string) =>
      admin.post('/api/report-balance/query-report-detail-compare', { beginRq, endRq: '2026-12', balanceKmIds: made.map(({ id }) => id) })
    // April 1985 to December 2026 are 501 months, and with 200 subjects that makes 100200 rows.
    // The year 2026 alone gives 12 times 200, which is 2400.
    expect((await ask('1985-04')).msg).toBe('一次最多对比100000个数据，请减少报表月份')
    expect((await ask('2026-01')).data).toHaveLength(2400)
  })
})

describe('months', () => {
  it('are current until something that they are made of changes', async () => {
    const company = await reportCompany()
    const { admin, book, spent, earned, build, current, reckon, ask, owe, choice, advanceBy, byAdvance, inDollars, receivable } = company
    const all = ['01', '02', '03', '04', '05', '06']
    // Only months that aren't current are built, because a current one is refused for some minutes
    // after it was built.
    const buildAll = async () => {
      for (const month of all.filter((each) => !built.includes(each))) await build(`2026-${month}`)
    }
    let built: string[] = []
    /** Which months a piece of work makes outdated. */
    const outdated = async (work: () => Promise<unknown>) => {
      // All six months are made current first, so whatever is outdated afterwards comes from the
      // work and not from an earlier step. The list built is shared with buildAll and has to be
      // read before it runs.
      built = await current()
      await buildAll()
      const result = await work()
      built = await current()
      return { result, months: all.filter((month) => !built.includes(month)).join() }
    }
    const on = (balanceRq: string, fields: object = {}) => ({ ...spent, balanceRq, ...fields })
    const lines = (...months: string[]) =>
      JSON.stringify(
        months.map((month) => ({ dmBalanceKmId: stationeryId, balanceJe: String(100 / months.length), reportYearMonth: month })),
      )

    const { result: balanceId, months } = await outdated(() => book(on('2026-02-01')))
    expect(months).toBe('02')
    const checkcode = server.services.checkCodes.of('balance', balanceId as number)
    const update = (fields: object) => outdated(() => admin.ok('/api/accountBalance/update', { balanceId, checkcode, ...fields }))
    // Moving an entry changes the month it leaves as well as the one it comes to.
    expect((await update(on('2026-03-01'))).months).toBe('02,03')
    const inLines = { isMultiDetail: 1, reportYearMonthShow: 1, multiDetailJson: lines('2026-05', '2026-06') }
    // The lines belong to May and June with 50 each. March loses the entry to them and is outdated
    // too.
    expect((await update(on('2026-03-01', inLines))).months).toBe('03,05,06')
    // March again, because the entry is dated there even though its lines are reported in other
    // months.
    expect((await outdated(() => admin.ok('/api/accountBalance/remove', { balanceId }))).months).toBe('03,05,06')

    // As long as only entries are reckoned, a new debt changes no figure. Saving the same way of
    // reckoning again outdates nothing either.
    expect((await outdated(() => owe())).months).toBe('')
    expect((await outdated(() => reckon('BALANCE'))).months).toBe('')
    expect((await outdated(() => reckon('BALANCE_ADD_SHOULD_SUB_CANCEL'))).months).toBe(all.join())
    const owed = await outdated(() => owe({ ywjyRq: '2026-04-01', reportYearMonth: '2026-01', reportYearMonthShow: 1 }))
    // The debt is dated in April but reported in January, and just the report month is touched.
    expect(owed.months).toBe('01')
    const shouldIncPayId = owed.result as number
    const paidBy = await book({ ...earned, balanceRq: '2026-06-30' })
    const settled = await outdated(() => admin.ok('/api/should-inc-pay/cancel-by-selected-yw', choice(shouldIncPayId, paidBy)))
    // The settling is seen in the month of the debt and in that of the entry that paid it.
    expect(settled.months).toBe('01,06')
    const moved = { ...receivable, shouldIncPayId, ywjyRq: '2026-04-01', reportYearMonthShow: 1 }
    // The debt goes from January to April, while June with the entry that settled it stays
    // current.
    expect((await outdated(() => admin.ok('/api/should-inc-pay/update', moved))).months).toBe('01,04')
    // Made outside of outdated on purpose: March is outdated by the new debt, built again, and
    // then only the removal is measured.
    const unpaid = { shouldIncPayId: await owe({ ywjyRq: '2026-03-01' }) }
    expect((await outdated(() => admin.ok('/api/should-inc-pay/remove', unpaid))).months).toBe('03')
    const deposit = await advanceBy({ ...earned, balanceRq: '2026-02-01', balanceJe: '30' })
    const sale = await owe({ ywjyRq: '2026-05-01' })
    // The sale is of May, but what is taken off is taken off in February, where the deposit was
    // booked.
    expect((await outdated(() => admin.ok('/api/should-inc-pay/cancel-by-selected-yw', byAdvance(sale, deposit)))).months).toBe('02,05')

    const { dmMoneyRateId } = inDollars
    const rate = (fields: object) => outdated(() => admin.ok('/api/money-rate/update', { dmMoneyRateId, ...fields }))
    // The remark is new, the rate is the one in force, so the figures stay as they are.
    expect((await rate({ bzu: '年初汇率', lastMoneyRate: 7.15 })).months).toBe('')
    // A rate has no month of its own. Changing it outdates all six, even those without an entry in
    // dollars.
    expect((await rate({ lastMoneyRate: 7.2 })).months).toBe(all.join())
    const leaveOut = () => ask('report-config-detail-update-by-type', { detailType: -1, dmBalanceKmIds: '' })
    expect((await outdated(leaveOut)).months).toBe(all.join())
  })

  it('are built again once outdated, or after a while', async () => {
    const { admin, book, build, months } = await reportCompany()
    const march = async () => (await months({ begin_yyyy_MM: '2026-03', end_yyyy_MM: '2026-03' }))['2026-03']
    // Gives status and message as one text; a request that succeeds reads as 200 with an empty
    // message after it.
    const again = () => admin.refused('/api/report-balance/build-report-month', { yyyyMM: '2026-03' })
    await book()
    // A month that was never built has no payments or profit yet, but the balance of the accounts
    // is known without building.
    expect(await march()).toEqual({
      reportYear: 2026,
      reportMonth: '2026-03',
      isneedRebuild: 1,
      allowRebuildByTime: true,
      reportBalanceYe: -100,
    })
    await build('2026-03')
    expect(await march()).toMatchObject({ isneedRebuild: 0, allowRebuildByTime: false, reportPayment: 100, reportProfit: -100 })
    // Current and just built, so there is nothing to gain from building again yet.
    expect(await again()).toBe('400 距上次生成时间7分钟后可重新生成')
    await book()
    // The new entry only marks the month. The payments still show the 100 from when it was built,
    // until it is built again and gives 200.
    expect(await march()).toMatchObject({ isneedRebuild: 1, allowRebuildByTime: true, reportPayment: 100 })
    expect(await again()).toBe('200 ')
    expect(await march()).toMatchObject({ reportPayment: 200 })
    // Sets the time of building back instead of waiting: eight minutes are more than the seven
    // asked for, so the month may be built again although it isn't outdated.
    await server.db
      .update(reportMonth)
      .set({ buildTime: sql`now() - interval '8 minutes'` })
      .where(eq(reportMonth.companyId, admin.companyId))
    expect((await march()).allowRebuildByTime).toBe(true)
    expect(await again()).toBe('200 ')
    expect(await admin.refused('/api/report-balance/build-report-month')).toBe('400 请选择报表月份')
  })

  it('miss nothing that is booked while several people build them', async () => {
    const { admin, book, months, detail } = await reportCompany()
    await book()
    // Who comes when it has just been built is told so.
    const buildWhile = () => admin.post('/api/report-balance/build-report-month', { yyyyMM: '2026-03' })
    await Promise.all([buildWhile(), buildWhile(), buildWhile()])
    // Two entries are booked between the builds, so a build may have read the books before or
    // after either of them.
    await Promise.all([buildWhile(), book(), buildWhile(), book(), buildWhile(), buildWhile()])
    const { reportPayment, isneedRebuild } = (await months({ begin_yyyy_MM: '2026-03', end_yyyy_MM: '2026-03' }))['2026-03']
    // Either order is right, as long as the month admits it. An outdated month gives 1 whatever
    // its figure is; one that claims to be current must have all three entries, 300.
    expect(isneedRebuild || reportPayment).toBe(isneedRebuild ? 1 : 300)
    // The detail doesn't depend on which build came last.
    expect((await detail('2026-03')).reportBalanceAddon.reportPayment).toBe(300)
  })

  it('add up to years, as they were built', async () => {
    const { ask, book, spent, build } = await reportCompany()
    for (const balanceRq of ['2025-12-31', '2026-01-01', '2026-02-01', '2026-03-01']) await book({ ...spent, balanceRq })
    // March is left unbuilt on purpose, to see what the sums make of it.
    for (const month of ['2025-12', '2026-01', '2026-02']) await build(month)
    const { map_reportBalance_month: months, map_total_reportBalance_by_year: years } = await ask<ReportBalanceMonthList>(
      'query-report-list',
      {
        end_yyyy_MM: '2026-03',
      },
    )
    expect(Object.keys(months)).toEqual(['2025-12', '2026-01', '2026-02', '2026-03'])
    // The balance runs on through March, built or not.
    expect(Object.values(months).map(({ reportBalanceYe }) => reportBalanceYe)).toEqual([-100, -200, -300, -400])
    // The year 2026 has January and February, 200, and lacks the 100 of March. The last row adds
    // up the years shown.
    expect(Object.entries(years).map(([year, { reportPayment, reportProfitPure }]) => [year, reportPayment, reportProfitPure])).toEqual([
      ['2025', 100, -100],
      ['2026', 200, -200],
      ['全部', 300, -300],
    ])
  })
})

describe('who may ask', () => {
  it('sees of one project or department what the tab of its kind shows', async () => {
    const { admin, book, spent, projects, build } = await reportCompany()
    const [dmProjectId] = await projects('甲')
    await book({ ...spent, dmProjectId })
    // A second 100 without a project. Were it to show up below, the scope would have been lost.
    await book()
    await build('2026-03')
    const member = await server.newMember(admin.companyId, ['801306'])
    const { checkCodes } = server.services
    const asked = { itemType: 'PROJECT', itemTypeYwId: dmProjectId, beginRq: '2026-02', endRq: '2026-03', countLimit: 1 }
    // The code is made for one kind of thing and one id together, so that of a department with the
    // same number doesn't fit.
    const withCode = { ...asked, itemTypeYwIdCheckCode: checkCodes.of('project', dmProjectId) }
    const list = '/api/report-balance/query-report-list-from-external'
    const months = await member.ok<ReportBalanceMonths>(list, withCode)
    // Both months are listed, February without any figures. The project has 100 in March, although
    // the company spent 200.
    expect(Object.entries(months).map(([month, row]) => [month, row.reportAllPayment, row.reportBalance?.isneedRebuild])).toEqual([
      ['2026-02', undefined, undefined],
      ['2026-03', 100, 0],
    ])
    const { reportBalanceAddon } = await member.ok<ReportBalanceDetail>('/api/report-balance/query-report-detail-from-external', withCode)
    expect(reportBalanceAddon.reportPayment).toBe(100)
    expect(await member.refused(list, { ...withCode, itemTypeYwIdCheckCode: checkCodes.of('dept', dmProjectId) })).toMatch(/^400 校验码/)
    // The member's right is for the tab of projects only; departments and the report of the whole
    // company are closed to him.
    expect(await member.refused(list, { ...asked, itemType: 'DEPT' })).toMatch(/^403/)
    expect(await member.refused('/api/report-balance/query-report-list')).toMatch(/^403/)
    const elsewhere = await reportCompany()
    const unseen = '400 该项目不存在，或者您不能查看'
    expect(await elsewhere.admin.refused(list, asked)).toBe(unseen)
    // From now on a project is shown only to those it belongs to. The code is still right, but it
    // doesn't replace that permission.
    await admin.configure('ccc_project_jsons', { belongtouser: '1' })
    expect(await member.refused(list, withCode)).toBe(unseen)
    const scope = { yyyyMM: '2026-03', projectIds: dmProjectId }
    expect(await elsewhere.admin.refused('/api/report-balance/query-report-detail', { ...scope, itemType: 'PROJECT' })).toMatch(
      /^400 所选的项目/,
    )
    // With ALL the project ids aren't looked at, so a foreign one does no harm and is answered
    // with the company's own figures.
    expect(await elsewhere.admin.refused('/api/report-balance/query-report-detail', { ...scope, itemType: 'ALL' })).toBe('200 ')
    expect(await admin.refused('/api/report-balance/query-report-list', { begin_yyyy_MM: '1900-01' })).toBe('400 报表月份的范围太大')
  })

  it('keeps what a company starts with when it first changes a part of it', async () => {
    const { ask, reckon } = await reportCompany()
    const leftOut = async (detailType: number) => {
      const { dmBalanceKmIdDetailMap } = await ask<{ dmBalanceKmIdDetailMap: object }>('report-config-detail-get-by-type', { detailType })
      // Number-like keys of an object come in ascending order, so the lists can be compared
      // whatever order the ids were sent in.
      return Object.keys(dmBalanceKmIdDetailMap).map(Number)
    }
    const atStart = [await leftOut(-1), await leftOut(0)]
    expect(atStart).toEqual([[1200005, 3100000, 3200005], expect.arrayContaining([1200001, 3200004, 3100000])])
    await ask('report-config-detail-update-by-type', { detailType: -1, dmBalanceKmIds: `${salesId},${postageId}` })
    // Changing the one list must not lose the defaults of the other, even though the company had
    // saved nothing of its own before.
    expect([await leftOut(-1), await leftOut(0)]).toEqual([[salesId, postageId], atStart[1]])
    await reckon('SHOULD', 'BALANCE_ADD_SHOULD', { startMonth: '4', showAllKm: '1', isShowSl: '1' })
    const { reportBalanceConfig } = await ask<ReportConfigAnswer>('get-config')
    // The settings are sent as text and come back as numbers. The flags follow from the modes:
    // SHOULD takes in debts but no entries, BALANCE_ADD_SHOULD both.
    expect(reportBalanceConfig).toMatchObject({
      incomeCaculateType: 'SHOULD',
      paymentCaculateType: 'BALANCE_ADD_SHOULD',
      startMonth: 4,
      showAllKm: 1,
      notdbIsIncludeBalance4Inc: false,
      notdbIsIncludeShould4Inc: true,
      notdbIsIncludeBalance4Pay: true,
      notdbIsIncludeShould4Pay: true,
    })
    // Saving the way of reckoning leaves the chosen subjects alone.
    expect(await leftOut(-1)).toEqual([salesId, postageId])
  })
})
