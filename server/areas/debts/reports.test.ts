/*
 * Checks the reports on what is owed and what was settled: sums by partner for each side, the
 * records behind them, and the settlements as a list or in pages. someDebts builds one fixed set
 * of records for most of the tests, and the expected figures follow from its amounts. The later
 * tests turn to changed exchange rates and to what members see under group settings or with rights
 * for one side. Each test starts with a new company and two partners on the shared server.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { CancelReportRow, DebtReportRow, ReportedCancel, ShouldIncPayRecord } from '@/api/debts'
import type { PagedResult } from '@/api/kit'
import { startTestServer, type TestServer } from '../../testing'
import { advanceCompany } from '../../testing/advanceCompany'
import { debtCompany, type DebtCompany } from '../../testing/debtCompany'
import { today } from '../../time'

let server: TestServer
let company: DebtCompany
let partners: Record<'factory' | 'school', number>
beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  company = await debtCompany(server)
  const partner = async (partnerName: string) => (await company.ok('/api/partner/create', { partnerName })).dmPartnerId
  partners = { factory: await partner('文具厂'), school: await partner('实验小学') }
})
afterAll(() => server.stop())

const path = (name: string) => `/api/should-inc-pay/${name}`
const march = { beginRq: '2026-03-01', endRq: '2026-03-31' }

/** Two payables of the factory, merged; a receivable in dollars of the school; one without a partner. */
async function someDebts() {
  const { ok, cash, inDollars, payable, owe, named } = company
  const ofFactory = { ...payable, dmPartnerId: partners.factory }
  // The parts are 100 and 50, so the merged payable comes to 150. Only the first of them has its
  // business day in March.
  const children = [await owe({ ...ofFactory, ywjyRq: '2026-03-02' }), await owe({ ...ofFactory, ywjyRq: '2026-02-20', shouldJe: '50' })]
  const merged = (await ok(path('merge'), { shouldIncPay: -1, shouldIncPayIds: children.join() })).shouldIncPayId
  // At 7.15 the 10.1 dollars are 72.215 yuan. The 4 dollars returned below are 28.6, which leaves
  // 6.1 dollars or 43.615 yuan.
  const foreign = await owe({ ...inDollars, dmPartnerId: partners.school, shouldJe: '10.1', ywjyRq: '2026-03-31' })
  const lone = await owe({ ywjyRq: '2026-04-01', shouldJe: '7' })

  const paid = { accountId: cash, balanceRq: '2026-03-09' }
  // 30 is paid on one part and 20 on the merged record, and both count towards the whole: 150 - 50
  // = 100. The 20 falls in April, so a report on March settlements must leave it out.
  await ok(path('cancel-balance-create'), { ...paid, shouldIncPayId: children[0], balanceJe: '30' })
  await ok(path('cancel-balance-create'), { ...paid, shouldIncPayId: merged, balanceJe: '20', balanceRq: '2026-04-09' })
  await ok(path('cancel-other-create'), { ...named(foreign), ...inDollars, cancelJe: '4', ywTitle: '退货', cancelRq: '2026-03-31' })
  return { children, merged, foreign, lone }
}

it('sums what is owed by partner in yuan, merged records once', async () => {
  const { ok } = company
  const { merged, lone, foreign } = await someDebts()
  const main = (fields: object = {}) => ok<Record<`sip_report_month_list_${'ys' | 'yf'}`, DebtReportRow[]>>(path('report-main'), fields)
  const factory = { dmPartnerId: partners.factory, dmPartnerName: '文具厂', shouldIncPay: -1, shouldJe: 150, shouldYe: 100 }
  const school = { dmPartnerId: partners.school, dmPartnerName: '实验小学', shouldIncPay: 1, shouldJe: 72.215, shouldYe: 43.615 }
  const nobody = { dmPartnerId: 0, dmPartnerName: '无对方单位', shouldIncPay: 1, shouldJe: 7, shouldYe: 7 }
  expect(await main()).toEqual({ sip_report_month_list_ys: [school, nobody], sip_report_month_list_yf: [factory] })
  // The merged payable counts in March with its full 150, although one part is dated in February.
  // nobody drops out because its debt is of 1 April.
  expect(await main(march)).toEqual({ sip_report_month_list_ys: [school], sip_report_month_list_yf: [factory] })
  // A 0 among the partners asks for debts without one, and ids may come as text or as numbers.
  expect(await main({ dmPartnerIds_or_null: ['0', partners.factory] })).toEqual({
    sip_report_month_list_ys: [nobody],
    sip_report_month_list_yf: [factory],
  })

  const detail = async (fields: object) =>
    (await ok<ShouldIncPayRecord[]>(path('report-detail'), fields)).map(({ shouldIncPayId, notdbShouldYe }) => [
      shouldIncPayId,
      notdbShouldYe,
    ])
  expect(await detail({ ...march, dmPartnerId: partners.factory })).toEqual([[merged, 100]])
  // The detail rounds each record to two places, 43.615 to 43.62, whereas the sums by partner
  // above keep the third.
  expect(await detail({ ...march, shouldIncPay: 1 })).toEqual([[foreign, 43.62]])
  expect(await detail({ shouldIncPay: 1, dmPartnerId: 0 })).toEqual([[lone, 7]])
})

it('sums and lists what was settled, by its own day or that of its entry', async () => {
  const { ok } = company
  const { children, foreign, merged } = await someDebts()
  const main = (fields: object = {}) =>
    ok<Record<`sip_report_month_cancel_${'ys' | 'yf'}`, CancelReportRow[]>>(path('report-cancel-main'), fields)
  // sumCancelJe_balance covers what was settled through an entry in the books. The school returned
  // goods, so its 28.6 counts in the total but not there, while the factory's 30 was paid from an
  // account and counts in both.
  const school = { dmPartnerId: partners.school, dmPartnerName: '实验小学', shouldIncPay: 1, sumCancelJe: 28.6, sumCancelJe_balance: 0 }
  const factory = { dmPartnerId: partners.factory, dmPartnerName: '文具厂', shouldIncPay: -1, sumCancelJe: 30, sumCancelJe_balance: 30 }
  expect(await main(march)).toEqual({ sip_report_month_cancel_ys: [school], sip_report_month_cancel_yf: [factory] })
  // With createRq the day of entry counts instead of the settlement's own. The settlements were
  // entered on the day of the test run, so March finds none, and today finds the factory's 30 + 20
  // = 50.
  expect(await main({ ...march, rqType: 'createRq' })).toEqual({ sip_report_month_cancel_ys: [], sip_report_month_cancel_yf: [] })
  expect(await main({ beginRq: today(), endRq: today(), rqType: 'createRq', dmPartnerIds_or_null: partners.factory })).toEqual({
    sip_report_month_cancel_ys: [],
    sip_report_month_cancel_yf: [{ ...factory, sumCancelJe: 50, sumCancelJe_balance: 50 }],
  })

  const { list_cancel } = await ok<{ list_cancel: ReportedCancel[] }>(path('report-cancel-detail'), { dmPartnerId: partners.factory })
  // The latest settlement comes first. mainShouldIncPay is the record that the settlement was made
  // on: the merged one of 150 for the 20, the single part of 100 for the 30.
  expect(list_cancel).toMatchObject([
    { shouldIncPayId: merged, cancelRq: '2026-04-09', notdbCancelJe: 20, mainShouldIncPay: { hasChildRecord: 1, shouldJe: 150 } },
    { shouldIncPayId: children[0], ywType: 'BALANCE', balanceIncPay: -1, mainShouldIncPay: { shouldJe: 100, nodbIncPayTitle: '应付' } },
  ])
  const page = (fields: object) => ok<PagedResult<ReportedCancel>>(path('report-cancel-detail-gridpage'), fields)
  // By day the three settlements are those of merged, foreign and the first part. Skipping one and
  // taking one gives foreign, with one more to come at index 2.
  expect(await page({ countLimit: 1, startLimit: 1, ywType: '' })).toMatchObject({
    data: [{ shouldIncPayId: foreign }],
    hasMore: true,
    nextIndex: 2,
  })
  expect(await page({ ywType: 'OTHER' })).toMatchObject({
    data: [{ ywId: 0, cancelJe: 4, notdbCancelJe: 28.6, balanceIncPay: 1 }],
    hasMore: false,
  })
})

it('counts the yuan by which a debt in dollars was settled, whatever these are worth later', async () => {
  const { ok, owe, named, inDollars, book, earned, choice, settlements, advanceBy, byAdvance } = await advanceCompany(server)
  const debt = () => owe({ ...inDollars, shouldJe: '100' })
  // Each debt is 100 dollars, worth 715 yuan at first, and each is settled in another way: by 700
  // yuan without an entry, by an entry of 715, and by 300 out of an advance.
  const [otherwise, byEntry, inAdvance] = [await debt(), await debt(), await debt()]
  const fields = { dmMoneyRateId: 1, cancelJe: '700', ywTitle: '抵账', cancelRq: '2026-03-31' }
  await ok(path('cancel-other-create'), { ...named(otherwise), ...fields })
  await ok(path('cancel-by-selected-yw'), choice(byEntry, await book({ ...earned, balanceJe: '715' })))
  await ok(path('cancel-by-selected-yw'), byAdvance(inAdvance, await advanceBy({ balanceJe: '300' })))
  // The rate changes after the settlements. If they were converted anew, the 715 would turn into
  // 650, so the expected figures hold only when the yuan of that time are kept.
  await ok('/api/money-rate/update', { ...inDollars, moneyJldw: '美元', lastMoneyRate: 6.5 })
  const { data } = await ok<PagedResult<ReportedCancel>>(path('report-cancel-detail-gridpage'))
  expect(data.map(({ notdbCancelJe }) => notdbCancelJe).sort()).toEqual([300, 700, 715])
  const { sip_report_month_cancel_ys: sums } = await ok<Record<string, CancelReportRow[]>>(path('report-cancel-main'))
  // 700 + 715 + 300 = 1715 in all. The part settled by entry is 715, as neither the set-off nor
  // the advance counts there.
  expect(sums).toMatchObject([{ sumCancelJe: 1715, sumCancelJe_balance: 715 }])
  expect(await settlements(byEntry)).toMatchObject([{ notdbCancelJe: 715 }])
})

it("tells members only of their group's debts where the company says so", async () => {
  const { admin } = company
  await someDebts()
  await admin.configure('ccc_should_inc_pay_jsons', { pay_query_self: 1 })
  const clerk = await server.newMember(admin.companyId, ['4013', '4023'])
  const main = await clerk.ok<Record<string, DebtReportRow[]>>(path('report-main'))
  // The receivables come first in the answer: the school and the row without a partner. The
  // factory's payables were added by the administrator, so the clerk gets none of them.
  expect(Object.values(main).map((rows) => rows.length)).toEqual([2, 0])
  const { data } = await clerk.ok<PagedResult<ReportedCancel>>(path('report-cancel-detail-gridpage'))
  expect(data.map(({ shouldIncPay }) => shouldIncPay)).toEqual([1])
})

it('tells members what their own records have of the settlements, also where somebody has merged them with others', async () => {
  const { admin, ok, owe, cash } = company
  const seller = await server.newMember(admin.companyId, ['4011'])
  // The seller owns 100 and 50 of the 300 that are merged and then settled in a single payment.
  // That payment has to be divided among the parts for the seller to see a share of 150.
  const parts = [await owe({ shouldJe: '100' }, seller), await owe({ shouldJe: '50' }, seller), await owe({ shouldJe: '150' })]
  const { shouldIncPayId } = await ok(path('merge'), { shouldIncPay: 1, shouldIncPayIds: parts.join() })
  await ok(path('cancel-balance-create'), { shouldIncPayId, accountId: cash, balanceJe: '300', balanceRq: '2026-03-09' })
  // The setting limits the seller to records of the group. He therefore gets two rows, one for
  // each of his parts, while the administrator gets one row of 300 on the merged record.
  await admin.configure('ccc_should_inc_pay_jsons', { inc_query_self: 1 })
  for (const [member, sum, settled] of [
    [
      seller,
      150,
      [
        [parts[1], 50],
        [parts[0], 100],
      ],
    ],
    [admin, 300, [[shouldIncPayId, 300]]],
  ] as const) {
    const { sip_report_month_cancel_ys: sums } = await member.ok<Record<string, CancelReportRow[]>>(path('report-cancel-main'))
    expect(sums).toMatchObject([{ sumCancelJe: sum, sumCancelJe_balance: sum }])
    const { data } = await member.ok<PagedResult<ReportedCancel>>(path('report-cancel-detail-gridpage'))
    expect(data.map((row) => [row.shouldIncPayId, row.cancelJe])).toEqual(settled)
    // Nothing here is in a foreign currency, so the yuan amount of each row equals the amount
    // settled.
    expect(data.map((row) => row.notdbCancelJe)).toEqual(data.map((row) => row.cancelJe))
  }
})

it('tells who works on one side nothing of the other', async () => {
  const { admin } = company
  await someDebts()
  // Each row gives the rights, the side they open, and how many partners are expected among
  // receivables and payables.
  for (const [rights, side, lists] of [
    [['4011'], 1, [2, 0]],
    [['4023'], -1, [0, 1]],
  ] as const) {
    const member = await server.newMember(admin.companyId, [...rights])
    const main = await member.ok<Record<string, DebtReportRow[]>>(path('report-main'))
    expect(Object.values(main).map((rows) => rows.length)).toEqual(lists)
    const { data } = await member.ok<PagedResult<ReportedCancel>>(path('report-cancel-detail-gridpage'))
    expect(new Set(data.map(({ shouldIncPay }) => shouldIncPay))).toEqual(new Set([side]))
    // The report answers for the opposite side with an empty list, while the lists of debts below
    // refuse that side with a 403.
    expect(await member.ok(path('report-detail'), { shouldIncPay: -side })).toEqual([])
    const [own, other] = side === 1 ? ['inc-query', 'pay-query'] : ['pay-query', 'inc-query']
    expect(await member.refused(path(own))).toBe('200 ')
    expect([await member.refused(path(other)), await member.refused(path('query-from-external'), { shouldIncPay: -side })]).toEqual(
      Array(2).fill('403 您没有这项操作的权限'),
    )
  }
})
