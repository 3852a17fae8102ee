/*
 * Checks what the journal gives back when it is read: the filtered list, its pages, the names it
 * fills in, the view for other areas and the analysis of a summary. Four entries of different
 * kinds are booked once: an income, a plain payment, one shared between projects and one with
 * lines. The tests of the list expect exactly these four, so they have to run before the later
 * test that books a fifth and sets up user fields.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import type { AccountBalance, ExternalBalance, RjzConfig, ZyAnalysis } from '@/api/journal'
import type { PagedResult } from '@/api/kit'
import { startTestServer, type TestServer } from '../../testing'
import { journalCompany, type JournalCompany } from '../../testing/journalCompany'

let server: TestServer
let company: JournalCompany
/**
 * Filled during the setup, with the projects under their own names.
 */
const ids: Record<string, number> = {}

/**
 * Builds the shape in which forms send rows, an object keyed by position: two rows become {"0": …,
 * "1": …}.
 */
const rowsJson = (...rows: object[]) => JSON.stringify(Object.fromEntries(rows.entries()))
const pics = (remark: string) => JSON.stringify({ pics: [{ code: 'a', name: 'a.jpg', remark }] })

beforeAll(async () => {
  server = await startTestServer()
  company = await journalCompany(server)
  const { ok, book, earned, bank } = company
  for (const name of ['甲', '乙']) ids[name] = (await ok('/api/project/create', { projectName: name })).dmProjectId
  ids.sales = (await ok('/api/dept/create', { deptName: '销售部' })).dmDeptId
  ids.shop = (await ok('/api/partner/create', { partnerName: '文具店' })).dmPartnerId

  // The percent sign here and the underline in the next summary are wildcards in an SQL LIKE
  // pattern. The filter tests use them to prove that they are matched as plain characters.
  await book({ ...earned, balanceRq: '2026-01-05', balanceJe: '500', balanceZy: '订金50%', dmPartnerId: ids.shop })
  await book({
    balanceRq: '2026-02-05',
    balanceJe: '80.5',
    balanceZy: 'A_4纸',
    dmProjectId: ids.甲,
    dmDeptId: ids.sales,
    balanceSl: '5',
    balanceDj: '16.1',
  })
  // The shares come to 75.5 of the 90, and the second one is the 45.5 expected further down as the
  // part of its project.
  const shares = rowsJson({ dmProjectId: ids.甲, balanceProjectJe: '30' }, { dmProjectId: ids.乙, balanceProjectJe: '45.5' })
  await book({
    balanceRq: '2026-02-05',
    balanceJe: '90',
    balanceZy: '广告',
    dmBalanceKmId: 5600001,
    multiProjectJson: shares,
    accountId: bank,
    balancePicsJson: pics('收据A'),
  })
  // Project, department and month differ between the lines, and they add up to the 100 that is
  // later expected of the entry.
  const lines = rowsJson(
    { dmBalanceKmId: 5700001, balanceJe: '60', dmProjectId: ids.乙, balanceZy: '车票', reportYearMonth: '2026-01' },
    { dmBalanceKmId: 5700002, balanceJe: '40', dmDeptId: ids.sales, reportYearMonth: '2026-02', balanceSl: '2' },
  )
  await book({ balanceRq: '2026-03-01', balanceZy: '报销', isMultiDetail: 1, reportYearMonthShow: 1, multiDetailJson: lines })
})
afterAll(() => server.stop())

const summaries = (rows: { balanceZy: string }[]) => rows.map(({ balanceZy }) => balanceZy)

describe('the list', () => {
  // Filters are functions because the table is built before beforeAll has filled company and ids.
  // Conditions on lines must hold for one and the same line: the project is on the first line and
  // subject 5700002 on the second, so asking for both finds nothing. Bounds given the wrong way
  // round, 100 to 90, still find the entries of 90 and 100.
  it.each<[name: string, filter: () => object, expected: string[]]>([
    ['nothing asked', () => ({ accountId: [], balanceIncPay: '', beginBalanceRq: '' }), ['订金50%', 'A_4纸', '广告', '报销']],
    ['an open end', () => ({ beginBalanceRq: '2026-02-05', endBalanceRq: '' }), ['A_4纸', '广告', '报销']],
    ['days of booking', () => ({ balanceRqOrCreateRq: '1', endBalanceRq: '2020-12-31' }), []],
    ['an account', () => ({ accountId: company.bank }), ['广告']],
    ['accounts', () => ({ accountId: [company.bank, company.cash] }), ['订金50%', 'A_4纸', '广告', '报销']],
    ['a subject with those below it', () => ({ dmBalanceKmId: 5700000 }), ['报销']],
    ['a project, by shares and lines too', () => ({ dmProjectId: ids.乙 }), ['广告', '报销']],
    ['a line that fits as a whole', () => ({ dmProjectId: ids.乙, dmBalanceKmId: 5700002 }), []],
    ['a department', () => ({ dmDeptId: [ids.sales] }), ['A_4纸', '报销']],
    ['a partner', () => ({ dmPartnerId: ids.shop }), ['订金50%']],
    ['months', () => ({ beginReportYearMonth: '2026-01', endReportYearMonth: '2026-01' }), ['订金50%', '报销']],
    ['amounts in either order', () => ({ beginBalanceJe: '100', endBalanceJe: '90' }), ['广告', '报销']],
    ['quantities', () => ({ beginBalanceSl: '2', endBalanceSl: '4' }), ['报销']],
    ['incomes', () => ({ balanceIncPay: '1' }), ['订金50%']],
    ['a percent sign', () => ({ balanceZy: '0%' }), ['订金50%']],
    ['an underline', () => ({ balanceZy: 'a_' }), ['A_4纸']],
    ['the note of a line', () => ({ balanceZy: '车票' }), ['报销']],
    ['the remark of a picture', () => ({ balanceZy: '收据a' }), ['广告']],
  ])('filters by %s', async (_, filter, expected) => expect(summaries(await company.entries(filter()))).toEqual(expected))

  it('comes in pages, newest first unless asked otherwise', async () => {
    const page = (fields: object) => company.ok<PagedResult<AccountBalance>>('/api/accountBalance/query', { countLimit: 3, ...fields })
    // An empty order counts as not asked. Two entries share the day 2026-02-05, and the one booked
    // later comes first.
    const { data, ...more } = await page({ isOrderByDesc: '' })
    expect([summaries(data), more]).toEqual([['报销', '广告', 'A_4纸'], { hasMore: true, nextIndex: 3 }])
    // Starting at 3 leaves one of the four entries, so nextIndex is 3 + 1 = 4.
    expect(await page({ startLimit: 3 })).toMatchObject({ data: [{ balanceZy: '订金50%' }], hasMore: false, nextIndex: 4 })
  })

  it('names everything that an entry is about', async () => {
    const [, whole, split, detailed] = await company.entries()
    expect(whole).toMatchObject({
      balanceKmNameOnlyShow: '行政支出/文具耗材',
      projectNameOnlyShow: '甲',
      deptNameOnlyShow: '销售部',
      accountName: '现金',
      notdbMoneyJldw: '元',
    })
    // An entry with several projects has no single id to give, so it shows 0 beside the joined
    // names.
    expect(split).toMatchObject({ projectNameOnlyShow: '甲、乙', dmProjectId: 0 })
    expect(detailed).toMatchObject({
      balanceKmNameOnlyShow: '差旅交通/差旅费、差旅交通/市内交通费',
      projectNameOnlyShow: '乙',
      reportYearmonthOnlyShow: '2026-01、2026-02',
    })
  })
})

it('gives other areas the part of their project and the names of chosen options', async () => {
  const { ok, book } = company
  const { dmId } = await ok('/api/setting/dm-commons-create', { dmType: 'BALANCEUSERFIELD2', dmName: '线上' })
  // Numbers and strings are mixed on purpose, for the answer below must hold strings throughout.
  // Field 4 leaves out its s and l settings, which come back as '0'.
  const configValue = '{"v_lb_2":1,"l_lb_2":"1","t_lb_2":"渠道","s_lb_2":1,"v_lb_4":"1","t_lb_4":"合同"}'
  await ok('/api/company/set-company-config', { configCode: 'companyConfig_code_accountBalance_jsons', configValue })
  const named = { balanceCode: '8807', balanceZy: '网费', userField2: dmId, userField4: 'HT-1' }
  await book({ balanceRq: '2026-03-02', dmProjectId: ids.乙, ysyfBj: 1, ...named })

  const config = await ok<RjzConfig>('/api/accountBalance/get-config', { configCode: 'companyConfig_code_accountBalance_jsons' })
  expect(config.companyConfig).toMatchObject({ configValue, jsonDatas: { t_lb_2: '渠道' } })
  expect(config.userFieldMap).toMatchObject({
    2: {
      id: 2,
      tlb: '渠道',
      vlb: '1',
      slb: '1',
      llb: '1',
      name_dmType_for_map_lb: 'BALANCEUSERFIELD2',
      map_lb: { [`i${dmId}`]: { dmId, dmName: '线上' } },
    },
    4: { tlb: '合同', slb: '0', llb: '0', map_lb: {} },
  })
  const query = (fields: object) =>
    ok<PagedResult<ExternalBalance>>('/api/accountBalance/query-from-external', { queryFrom: '', isOrderByDesc: 0, ...fields })
  // balanceProjectJe is the part that falls to the project: the share of 45.5, then the line of
  // 60. It is missing where the whole entry belongs to the project.
  const { data } = await query({ dmProjectId: ids.乙 })
  expect(data.map((row) => [row.balanceZy, row.balanceJe, row.balanceProjectJe])).toEqual([
    ['广告', 90, 45.5],
    ['报销', 100, 60],
    ['网费', 100, undefined],
  ])
  // Other areas get the name of the chosen option, while the journal's own list keeps its id as a
  // string.
  expect(data[2]).toMatchObject({ userField2: '线上', userField4: 'HT-1', ysyfyjId: 0, ysyfyjCancelId: 0 })
  // The search reaches the option's name, the text of a user field regardless of case, and the
  // code. The bare id of the option must find nothing, as people never see it.
  for (const balanceZy of ['线上', 'ht-1', '8807']) expect(summaries(await company.entries({ balanceZy }))).toEqual(['网费'])
  expect((await company.entries({ balanceZy: '网费' }))[0].userField2).toBe(String(dmId))
  expect(await company.entries({ balanceZy: String(dmId) })).toEqual([])
  expect(summaries((await query({ ysyfBj: 1 })).data)).toEqual(['网费'])
})

it('recognises a summary by the names of the company', async () => {
  const { ok, bank } = company
  const read = (zy: string) => ok<ZyAnalysis>('/api/assistant/analysis-account-balance-zy', { zy })
  // Arrays are matched with their length, so each of these kinds must yield exactly one candidate.
  // The partner is the one created in the setup.
  expect(await read('基本户付文具店打印纸120元')).toMatchObject({
    account: [{ value: bank }],
    amount: [{ value: 120 }],
    balanceIncPay: [{ value: -1 }],
    partner: [{ value: ids.shop }],
    km: [{ value: 5500004 }],
  })
  // An empty summary still answers with all nine kinds, each as an empty list.
  expect(Object.values(await read(''))).toEqual(Array(9).fill([]))
})
