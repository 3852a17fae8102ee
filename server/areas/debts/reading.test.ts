/*
 * Asks a running test server for debts and for the settings kept about them, and compares the
 * answers with records whose fields are known. The first test creates named records, settles,
 * merges and invoices them, then runs a table of filters over the list before it turns to older
 * debts, paging, the other lists and the configured order. Both tests share one server and one
 * company, so the settings document that the first leaves behind is still there when the second
 * writes its own.
 */
import { eq } from 'drizzle-orm'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { ShouldIncPayConfigAnswer, ShouldIncPayRecord } from '@/api/debts'
import type { PagedResult } from '@/api/kit'
import { shouldIncPay } from '../../db/debts'
import { startTestServer, type TestServer } from '../../testing'
import { debtCompany, type DebtCompany } from '../../testing/debtCompany'

let server: TestServer
let company: DebtCompany
beforeAll(async () => {
  server = await startTestServer()
  company = await debtCompany(server)
})
afterAll(() => server.stop())

const path = (name: string) => `/api/should-inc-pay/${name}`

it('lists what was asked for, by every condition', async () => {
  const { admin, ok, owe, payable, named, bank, inDollars } = company
  const { dmPartnerId } = await ok('/api/partner/create', { partnerName: '文具厂' })
  const { dmProjectId } = await ok('/api/project/create', { projectName: '校园' })
  const { userId } = await server.newMember(admin.companyId)
  // The keys double as names for the records in the expectations below. merged stays 0 until the
  // merge has given it an id, since merging needs the ids of first and second.
  const debts = {
    open: await owe({
      ywjyRq: '2026-01-10',
      shouldRq: '2026-03-31',
      shouldJe: '5000',
      dmPartnerId,
      balanceSl: 3,
      reportYearMonth: '2026-01',
    }),
    paid: await owe({ ywjyRq: '2026-01-20', shouldRq: '2026-02-28', shouldJe: '40', dmProjectId, shouldZy: 'Umbrella 伞' }),
    overpaid: await owe({ ywjyRq: '2026-02-01', shouldJe: '10', createUserId: userId, dmBalanceKmId: '' }),
    dollars: await owe({ ...inDollars, ywjyRq: '2026-02-10', shouldJe: '1000.01', shouldRq: '2026-02-28' }),
    first: await owe({ ywjyRq: '2026-03-01', shouldJe: '1' }),
    second: await owe({
      ywjyRq: '2026-03-02',
      shouldJe: '2',
      dmBalanceKmId: 5100001,
      shouldPics: JSON.stringify({ pics: [{ code: 'a', name: 'a.jpg', remark: '雨伞签收单' }] }),
    }),
    payable: await owe({ ...payable, ywjyRq: '2026-02-05' }),
    merged: 0,
  }
  debts.merged = (await ok(path('merge'), { shouldIncPay: 1, shouldIncPayIds: [debts.first, debts.second].join() })).shouldIncPayId
  const money = { accountId: bank, balanceRq: '2026-02-20' }
  // After these two settlements paid has 40 - 40 = 0 left and overpaid 10 - 11 = -1, so the
  // balance filters meet a record at zero and one below it.
  await ok(path('cancel-balance-create'), { ...money, shouldIncPayId: debts.paid, balanceJe: '40' })
  await ok(path('cancel-other-create'), { ...named(debts.overpaid), cancelJe: '11', ywTitle: '抵账', cancelRq: '2026-02-02' })
  const invoice = (name: keyof typeof debts, fields: object) =>
    ok(`/api/invoice-relate/${'je' in fields ? 'create-by-yw' : 'set-need-or-not-invoice-relate'}`, {
      ywType: 'SHOULDINCPAY',
      ywId: debts[name],
      rq: '2026-03-01',
      ...fields,
    })
  // open has invoices for 10 of its 5000, paid for all of its 40, and overpaid needs none. merged
  // and dollars have none yet, so type 1 finds them together with open, while type 2 finds open
  // alone.
  await invoice('open', { je: '10' })
  await invoice('paid', { je: '40' })
  await invoice('overpaid', { isNotNeed: 1 })
  // At UTC+8 these moments are 23:59:59 on 5 May and midnight on 6 May. Finding open by creation
  // on the 5th and by update on the 6th shows where a day is cut.
  await server.db
    .update(shouldIncPay)
    .set({ createTime: new Date('2026-05-05T15:59:59Z'), lastupdateTime: new Date('2026-05-05T16:00:00Z') })
    .where(eq(shouldIncPay.shouldIncPayId, debts.open))

  type Name = keyof typeof debts
  // Newest business day first. first and second are absent because merged stands for them, and
  // payable because it is on the other side.
  const all: Name[] = ['merged', 'dollars', 'overpaid', 'paid', 'open']
  // Empty values count as no filter. Day bounds are inclusive, so open, due 03-31, drops out when
  // the end is 03-30. paid has no report month and is found by its business day in January. A
  // balance limit must be exceeded, in yuan: at 5000, open with exactly 5000 is out, while
  // dollars, 1000.01 at 7.15, is in with about 7150. A range given backwards, 4 to 3, still finds
  // the 3.
  const cases: [filter: object, found: Name[]][] = [
    [{ hasChildRecord: null, shouldRqOrCreateRq: '', queryShouldYeType: '', accountId: '' }, all],
    [{ hasChildRecord: '0' }, ['second', 'first', 'dollars', 'overpaid', 'paid', 'open']],
    [{ beginShouldRq: '2026-02-28', endShouldRq: '2026-03-30' }, ['dollars', 'paid']],
    [{ shouldRqOrCreateRq: '-1', beginShouldRq: '2026-02-01', endShouldRq: '2026-02-10' }, ['dollars', 'overpaid']],
    [{ shouldRqOrCreateRq: '1', endShouldRq: '2026-05-05' }, ['open']],
    [{ shouldRqOrCreateRq: '2', beginShouldRq: '2026-05-06', endShouldRq: '2026-05-06' }, ['open']],
    [{ beginYwjyRq: '2026-01-11', endYwjyRq: '2026-02-01' }, ['overpaid', 'paid']],
    [{ beginReportYearMonth: '2026-01', endReportYearMonth: '2026-01' }, ['paid', 'open']],
    [{ queryShouldYeType: -1 }, ['merged', 'dollars', 'overpaid', 'open']],
    [{ queryShouldYeType: 1 }, ['merged', 'dollars', 'open']],
    [{ queryShouldYeType: 1000 }, ['dollars', 'open']],
    [{ queryShouldYeType: '5000' }, ['dollars']],
    [{ queryShouldYeType: '10000' }, []],
    [{ notdbInvoiceYeType4Query: -1 }, ['overpaid']],
    [{ notdbInvoiceYeType4Query: -2 }, ['overpaid', 'paid']],
    [{ notdbInvoiceYeType4Query: -3 }, ['paid']],
    [{ notdbInvoiceYeType4Query: 1 }, ['merged', 'dollars', 'open']],
    [{ notdbInvoiceYeType4Query: 2 }, ['open']],
    [{ shouldZy: 'umbrella' }, ['paid']],
    [{ shouldZy: '签收', hasChildRecord: 0 }, ['second']],
    [{ dmPartnerId: [dmPartnerId, 77] }, ['open']],
    [{ dmPartnerId: 0 }, ['merged', 'dollars', 'overpaid', 'paid']],
    [{ dmProjectId }, ['paid']],
    [{ accountId: bank }, ['paid']],
    [{ dmBalanceKmId: 5100001, hasChildRecord: 0 }, ['second']],
    [{ dmBalanceKmId: 5100000 }, ['merged', 'dollars', 'paid', 'open']],
    [{ dmBalanceKmId: 0 }, ['overpaid']],
    [{ beginBalanceSl: 4, endBalanceSl: 3 }, ['open']],
  ]
  const names = ({ data }: PagedResult<ShouldIncPayRecord>) =>
    data.map(({ shouldIncPayId }) => (Object.keys(debts) as Name[]).find((name) => debts[name] === shouldIncPayId))
  // The filter stands on both sides of the comparison so that a failure shows which case it was.
  for (const [filter, found] of cases)
    expect([filter, names(await ok(path('inc-query'), { ...filter, countLimit: 50 }))]).toEqual([filter, found])

  const older = (filter: object) => ok(path('query-older'), { shouldIncPay: 1, queryShouldYeType: 1, ...filter })
  // open is due on 03-31, so it counts as older when asked from 04-01 but not from 03-31. since is
  // its business day, not the day it is due.
  expect(await older({ beginShouldRq: '2026-04-01', dmPartnerId })).toEqual([{ incPay: 1, count: 1, ye: 5000, since: '2026-01-10' }])
  for (const nothing of [{ beginShouldRq: '2026-03-31' }, { beginShouldRq: '2026-04-01', queryShouldYeType: -2 }])
    expect(await older({ ...nothing, dmPartnerId })).toEqual([])
  // One of no day, and one that was paid too much.
  expect(await older({ beginShouldRq: '2020-01-01' })).toMatchObject([
    { ye: 3, since: '2026-03-01' },
    { count: 1, isBelow: true },
  ])

  // Five records match. Skipping one and taking two leaves paid and open, and the next page starts
  // at 1 + 2 = 3.
  const page = await ok<PagedResult<ShouldIncPayRecord>>(path('inc-query'), { startLimit: 1, countLimit: 2 })
  expect([names(page), page.hasMore, page.nextIndex]).toEqual([['dollars', 'overpaid'], true, 3])
  expect(names(await ok(path('pay-query')))).toEqual(['payable'])
  expect(names(await ok(path('query-from-external')))).toEqual(['payable'])
  expect(names(await ok(path('query-from-external'), { shouldIncPay: 1, userId }))).toEqual(['overpaid'])

  const sorted = async (document: object) => {
    await admin.configure('ccc_should_inc_pay_jsons', document)
    return names(await ok(path('inc-query')))
  }
  // paid and dollars are both due on 02-28, so the second key decides by business day, 01-20
  // before 02-10. Records without a due day come last although the order is descending.
  const byDueDate = { orderby_inc_1: 't_should_inc_pay.should_rq', ascdesc_inc_1: 'desc' }
  const thenByDay = { orderby_inc_2: 't_should_inc_pay.ywjy_rq', ascdesc_inc_2: 'asc' }
  expect(await sorted({ ...byDueDate, ...thenByDay })).toEqual(['open', 'paid', 'dollars', 'overpaid', 'merged'])
  expect(await sorted({ orderby_inc_1: 'should_je; drop table should_inc_pay', ascdesc_inc_1: 'desc' })).toEqual(all)
})

it('tells what the company keeps of each side', async () => {
  const { admin, ok } = company
  const { dmId } = await ok('/api/setting/dm-commons-create', { dmType: 'SHOULDPAYUSERFIELD2', dmName: '华东' })
  // A flag may be stored as 1 or as '1', and both have to count as set.
  const document = { inc_v_lb_1: 1, inc_t_lb_1: '合同', pay_v_lb_2: '1', pay_t_lb_2: '区域', pay_l_lb_2: 1, pay_s_lb_2: 1 }
  await admin.configure('ccc_should_inc_pay_jsons', document)
  const { companyConfig, incUserFieldMap, payUserFieldMap } = await ok<ShouldIncPayConfigAnswer>(path('get-config'))
  expect([companyConfig.jsonDatas, JSON.parse(companyConfig.configValue)]).toEqual([document, document])
  expect(incUserFieldMap).toEqual({
    1: { id: 1, tlb: '合同', vlb: '1', slb: '0', llb: '0', map_lb: {}, name_dmType_for_map_lb: 'SHOULDINCUSERFIELD1' },
  })
  // Field 2 is a list on this side, so its options come along, keyed by i and the id of the
  // option.
  expect(payUserFieldMap).toMatchObject({ 2: { tlb: '区域', slb: '1', llb: '1', map_lb: { [`i${dmId}`]: { dmName: '华东' } } } })
})
