/*
 * Tests the tabs that show what belongs to one project or department: journal, receivables and
 * payables, advances and goods, together with the departments' own totals. Each test gets a new
 * company with two projects and a department, books records that name them, and reads them back
 * through check codes. New members with chosen rights show what each right opens. Expected amounts
 * follow from the entries booked at the start of each test.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import type { DeptAccount } from '@/api/departments'
import type { ShouldIncPayRecord } from '@/api/debts'
import type { OwnedBalance } from '@/api/journal'
import type { PagedResult } from '@/api/kit'
import { startTestServer, type TestServer } from '../../testing'
import { advanceCompany, type AdvanceCompany } from '../../testing/advanceCompany'

let server: TestServer
let company: AdvanceCompany
/** Two projects and a department, as requests name them. */
let shop: { dmProjectId: number }
/**
 * The second project is mostly the outsider: what belongs to it must not show up under the first.
 */
let house: { dmProjectId: number }
let sales: { dmDeptId: number }

beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  // A new company for each test keeps the counts exact, since no earlier records can turn up in a
  // list.
  company = await advanceCompany(server)
  const { ok } = company
  // Keeps only the id, so that spreading a project into a request adds no other field.
  const project = async (projectName: string) => ({ dmProjectId: (await ok('/api/project/create', { projectName })).dmProjectId })
  ;[shop, house] = [await project('门店'), await project('住宅')]
  sales = { dmDeptId: (await ok('/api/dept/create', { deptName: '销售部' })).dmDeptId }
})
afterAll(() => server.stop())

const ofProjects = '/api/project/pm-'
const ofDepts = '/api/dept-manage/'
/**
 * Each of these exists under both prefixes, so one loop can ask the same of projects and
 * departments.
 */
const tabs = ['balance-query', 'should-inc-pay-query', 'ys-yf-yj-query', 'goods-inout-query']
/**
 * Rows go out under numbered keys, {"0":…,"1":…}, and not as a JSON array.
 */
const json = (...rows: object[]) => JSON.stringify({ ...rows })

/**
 * Takes the code from the running server's own service, so it is one that the server will accept.
 * The field's name follows the kind of owner.
 */
const codeOf = (owner: { dmProjectId: number } | { dmDeptId: number }) =>
  'dmProjectId' in owner
    ? { dmProjectIdCheckCode: server.services.checkCodes.of('project', owner.dmProjectId) }
    : { dmDeptIdCheckCode: server.services.checkCodes.of('dept', owner.dmDeptId) }

/**
 * The limit stands before the fields, so a caller may still override it. Only the rows are
 * returned, without the paging marks.
 */
const listed = async <Row>(path: string, fields: object, member = company.admin) =>
  (await member.ok<PagedResult<Row>>(path, { countLimit: 100, ...fields })).data

it('answers for the owner of the check code alone', async () => {
  const { ok, refused, book, owe, advanceBy } = company
  // Each record below names both the project and the department, so each tab should find exactly
  // one for either owner.
  const named = { ...shop, ...sales }
  await book(named)
  await owe({ ...named, shouldIncPay: -1, dmBalanceKmId: 5500004 })
  const ysyfyjId = await advanceBy()
  // The advance is made without an owner and gets both by this change.
  await ok('/api/ysyfyj/update', { ysyfyjId, ywjyRq: '2026-03-10', ...named })
  const goodsMenu = 0
  await ok('/api/goods/create', { goodsMenu, goodsName: '笔' })
  // The id of the goods is read back from the list, because the stock movement must refer to it.
  const [{ goodsId }] = await listed<{ goodsId: number }>('/api/goods/query', { goodsMenu })
  const detailList = json({ goodsId, inoutSl: 2 })
  await ok('/api/goods-inout/create', { goodsMenu, inOrOut: -1, inoutRq: '2026-03-10', detailList, ...named })

  const stranger = await server.newCompany('别家')
  const foreign = await stranger.ok('/api/project/create', { projectName: '别家的' })
  // No code, an invented one, a department's code in the place of a project's, and the code of
  // another company's project. Each is sent with the real project id, which must not help.
  const unknown = [
    {},
    { dmProjectIdCheckCode: '0'.repeat(16) },
    { dmProjectIdCheckCode: codeOf(sales).dmDeptIdCheckCode },
    codeOf(foreign as typeof shop),
  ]
  for (const tab of tabs) {
    for (const code of unknown)
      expect(await refused(ofProjects + tab, { goodsMenu, ...code, ...shop })).toBe('400 该项目不存在，或者您不能查看')
    // The id of the department alone opens nothing either.
    expect(await refused(ofDepts + tab, { goodsMenu, ...sales })).toBe('400 该部门不存在，或者您不能查看')
    expect(await listed(ofProjects + tab, { goodsMenu, ...codeOf(shop) })).toHaveLength(1)
    // Naming the owner's own id beside its code, and a department that the record also has, leaves
    // the result as it was.
    expect(await listed(ofProjects + tab, { goodsMenu, ...codeOf(shop), ...shop, ...sales })).toHaveLength(1)
    // The code of one project with the id of another is no error; it finds nothing.
    expect(await listed(ofProjects + tab, { goodsMenu, ...codeOf(shop), ...house })).toEqual([])
    expect(await listed(ofProjects + tab, { goodsMenu, ...codeOf(house) })).toEqual([])
    expect(await listed(ofDepts + tab, { goodsMenu, ...codeOf(sales) })).toHaveLength(1)
  }
})

it('tells what is open from before the days of a tab', async () => {
  const { ok, owe, advanceBy } = company
  await owe({ ...shop, shouldJe: '50000', shouldRq: '2025-10-31' })
  // Has the same day but another project, so it would show in the count and the sum if the owner
  // were ignored.
  await owe({ ...house, shouldJe: '7', shouldRq: '2025-10-31' })
  const ysyfyjId = await advanceBy()
  // Moves the advance to a day before the tab begins, so that it counts as older.
  await ok('/api/ysyfyj/update', { ysyfyjId, ywjyRq: '2025-10-10', ...shop })
  // Carries the first day for both kinds of record, each under its own name, so that one set of
  // fields serves both requests.
  const ofShop = { ...codeOf(shop), shouldIncPay: 1, beginShouldRq: '2026-01-01', beginYwjyRq: '2026-01-01' }
  expect(await ok(`${ofProjects}should-inc-pay-query-older`, ofShop)).toMatchObject([{ incPay: 1, count: 1, ye: 50000 }])
  expect(await ok(`${ofProjects}ys-yf-yj-query-older`, ofShop)).toMatchObject([{ count: 1 }])
  // The later spread replaces the code, so this asks for the other project, which has no advances.
  expect(await ok(`${ofProjects}ys-yf-yj-query-older`, { ...ofShop, ...codeOf(house) })).toEqual([])
  // Here the code stays and only the id differs; the answer is an empty list, not an empty page.
  expect(await ok(`${ofProjects}ys-yf-yj-query-older`, { ...ofShop, ...house })).toEqual([])
})

it('tells who is shown but the records of his group that others have made more', async () => {
  const { admin, book, owe } = company
  // Has the rights to these tabs, so empty lists below come from the settings and not from a
  // refusal.
  const member = await server.newMember(admin.companyId, ['801301', '801302', '801303', '803301', '803302'])
  await admin.configure('companyConfig_code_accountBalance_jsons', { query_self: '1' })
  await admin.configure('ccc_should_inc_pay_jsons', { inc_query_self: '1' })
  // Both records are the admin's, so under the two settings the new member is shown neither.
  await book({ ...shop, ...sales })
  await owe({ ...shop, ...sales })
  const requests = [
    [`${ofProjects}balance-query`, codeOf(shop)],
    [`${ofDepts}balance-query`, codeOf(sales)],
    [`${ofProjects}should-inc-pay-query`, { ...codeOf(shop), shouldIncPay: 1 }],
    [`${ofProjects}balance-query`, codeOf(house)],
  ] as const
  // Gives for each request the number of rows and whether others have more.
  const told = (who = member) =>
    Promise.all(
      requests.map(async ([path, fields]) => {
        const { data, lacksOthers } = await who.ok<PagedResult<object>>(path, fields)
        return [data.length, lacksOthers]
      }),
    )
  // Nothing is shown, yet the first three say that records exist. The last is false because that
  // project has none at all, so the mark speaks of the owner and not of the company.
  expect(await told()).toEqual([
    [0, true],
    [0, true],
    [0, true],
    [0, false],
  ])
  // The admin sees the records themselves, so there is nothing more to tell of.
  expect(await told(admin)).toEqual([
    [1, false],
    [1, false],
    [1, false],
    [0, false],
  ])
})

describe('the journal of a project or department', () => {
  it('has divided entries once, with the part of its own', async () => {
    const { book, spent } = company
    const whole = await book({ ...shop, ...sales })
    // Divides 80 of the entry's 100 between the projects; the department is named for the entry as
    // a whole.
    const shares = json({ ...shop, balanceProjectJe: '30' }, { ...house, balanceProjectJe: '50' })
    const shared = await book({ ...sales, multiProjectJson: shares })
    const line = { balanceJe: '20', dmBalanceKmId: spent.dmBalanceKmId }
    // Two lines of 20 are the shop's, one of which is also the department's, and 60 is the other
    // project's: together the 100 of the entry.
    const lines = json({ ...line, ...shop, ...sales }, { ...line, ...shop }, { ...line, balanceJe: '60', ...house })
    const detailed = await book({ isMultiDetail: 1, multiDetailJson: lines })
    // Belongs to the other project alone and must appear in neither list.
    await book(house)

    // Reduces each row to its id, the amount shown, the part of the project or department, and the
    // division among projects.
    const parts = (rows: OwnedBalance[]) =>
      rows.map((row) => [row.balanceId, row.notdbItemJe, row.balanceProjectJe, row.balanceDeptJe, row.projects])
    const both = (shopJe: number, houseJe: number) => [
      { ...shop, notdbItemJe: shopJe },
      { ...house, notdbItemJe: houseJe },
    ]
    // Oldest first, so the rows come in the order they were booked.
    const ofShop = await listed<OwnedBalance>(`${ofProjects}balance-query`, { ...codeOf(shop), isOrderByDesc: 0 })
    // The undivided entry counts in full, the shared one with 30, and the one with lines once,
    // with 20 + 20 = 40.
    expect(parts(ofShop)).toEqual([
      [whole, 100, undefined, undefined, null],
      [shared, 30, 30, undefined, both(30, 50)],
      [detailed, 40, 40, undefined, both(40, 60)],
    ])
    const ofSales = await listed<OwnedBalance>(`${ofDepts}balance-query`, { ...codeOf(sales), isOrderByDesc: 0 })
    // The shared entry counts in full here, since it was divided among projects and not
    // departments. Of the lines only one names the department, hence 20.
    expect(parts(ofSales)).toEqual([
      [whole, 100, undefined, undefined, null],
      [shared, 100, undefined, undefined, both(30, 50)],
      [detailed, 20, undefined, 20, both(40, 60)],
    ])
  })

  it('shows the direction that the member may see, and opens no other entries', async () => {
    const { admin, book, earned } = company
    const income = await book({ ...earned, ...shop, ...sales })
    // One is the project's but of the other direction; the other has the right direction but no
    // owner.
    const others = [await book({ ...shop, ...sales }), await book(earned)]
    const reader = await server.newMember(admin.companyId, ['801301'])
    const open = async (balanceId: number) => (await reader.post('/api/accountBalance/get-by-id', { balanceId })).code
    // Only the income that names an owner opens. Either difference is enough for a refusal.
    expect(await Promise.all([income, ...others].map(open))).toEqual([200, 400, 400])
    // Makes a new member for each call, so that no rights carry over from the one before.
    const directions = async (rights: string[], path: string, owner: typeof shop | typeof sales, balanceIncPay: number | '') => {
      const member = await server.newMember(admin.companyId, rights)
      const rows = await listed<OwnedBalance>(`${path}balance-query`, { ...codeOf(owner), balanceIncPay }, member as typeof admin)
      return rows.map((row) => row.balanceIncPay).sort()
    }
    // Asks for expenses with a right to incomes only, and gets the incomes: the right outweighs
    // the filter.
    expect(await directions(['801301'], ofProjects, shop, -1)).toEqual([1])
    expect(await directions(['801302'], ofProjects, shop, '')).toEqual([-1])
    expect(await directions(['803302'], ofDepts, sales, 1)).toEqual([-1])
    // With both rights and no direction asked, both entries show.
    expect(await directions(['803301', '803302'], ofDepts, sales, '')).toEqual([-1, 1])
  })
})

it('has merged receivables as one where all of them are its own, else only its part', async () => {
  const { admin, ok, owe } = company
  const merge = async (...ids: number[]) =>
    (await ok('/api/should-inc-pay/merge', { shouldIncPay: 1, shouldIncPayIds: ids.join() })).shouldIncPayId
  const [first, second, third, other] = [await owe(shop), await owe(shop), await owe({ ...shop, shouldJe: '1000' }), await owe(house)]
  // The first merger lies wholly within the shop; the second joins one of its receivables with one
  // of the other project.
  const [own, shared] = [await merge(first, second), await merge(third, other)]
  const found = async (owner: typeof shop, fields: object = {}, member = admin) => {
    // Asks for merged records and names the project by id as well as by code.
    const asked = { ...codeOf(owner), ...owner, shouldIncPay: 1, hasChildRecord: 1, ...fields }
    const rows = await listed<ShouldIncPayRecord>(`${ofProjects}should-inc-pay-query`, asked, member)
    // Without a comparing function numbers would sort as text, with 10 before 9.
    return rows.map(({ shouldIncPayId }) => shouldIncPayId).sort((a, b) => a - b)
  }
  // The merger within the shop stands as one record, while of the shared one only the shop's own
  // receivable is listed.
  expect(await found(shop)).toEqual([third, own])
  expect(await found(house)).toEqual([other])
  // Asked for single records, the same project shows the three that were merged and no merger.
  expect(await found(shop, { hasChildRecord: 0 })).toEqual([first, second, third])
  // Filters apply to the project's own part as well: its share of the shared merger has the 1000
  // asked for.
  expect(await found(shop, { queryShouldYeType: 1000 })).toEqual([third])
  expect(await found(shop, { queryShouldYeType: -2 })).toEqual([])
  expect([own, shared]).toHaveLength(2)

  const clerk = await server.newMember(admin.companyId, ['801303', '4011'])
  const his = await owe(shop, clerk)
  // Both parts are the shop's, but one was made by the clerk and the other by the admin.
  await merge(his, await owe(shop))
  await admin.configure('ccc_should_inc_pay_jsons', { inc_query_self: 1 })
  // Kept to his own records, the clerk gets his part and not the merger, although all of it
  // belongs to the shop.
  expect(await found(shop, {}, clerk)).toEqual([his])
})

it('opens by their numbers the records that it shows, and what has settled them', async () => {
  const { admin, ok, owe, advanceBy, byAdvance } = company
  const merge = async (...ids: number[]) =>
    (await ok('/api/should-inc-pay/merge', { shouldIncPay: 1, shouldIncPayIds: ids.join() })).shouldIncPayId
  const named = { ...shop, ...sales }
  const [own, other] = [await owe(named), await owe(house)]
  // Neither advance names an owner. One settles a receivable of the shop and the department, which
  // is the only tie it has to them.
  const [settled, unsettled] = [await advanceBy(), await advanceBy()]
  await ok('/api/should-inc-pay/cancel-by-selected-yw', byAdvance(own, settled))
  // The first merger is wholly of the shop and the department; the second has a part that belongs
  // to the other project and to no department.
  const [merged, shared] = [await merge(await owe(named), await owe(named)), await merge(await owe(named), await owe(house))]

  // Makes a member with the given rights and returns the ids that open for him, debts first and
  // then advances.
  const opened = async (...rights: string[]) => {
    const member = await server.newMember(admin.companyId, rights)
    const answers = async (path: string, key: string, ids: number[]) => {
      const found = []
      // A request that succeeds reads as '200 ', the code and an empty message, so here it marks a
      // record that opened.
      for (const id of ids) if ((await member.refused(path, { [key]: id })) === '200 ') found.push(id)
      return found
    }
    const advances = await answers('/api/ysyfyj/get-by-id', 'ysyfyjId', [settled, unsettled])
    // What an advance has settled must open for the same ids as the advance itself.
    expect(await answers('/api/ysyfyj/ysyfyj-balance-list', 'ysyfyjId', [settled, unsettled])).toEqual(advances)
    return [...(await answers('/api/should-inc-pay/get-all-by-id', 'shouldIncPayId', [own, other, merged, shared])), ...advances]
  }
  expect(await opened('8012')).toEqual([])
  // The receivable of the other project and the half-foreign merger stay shut, since the
  // department does not have all of them.
  expect(await opened('803303')).toEqual([own, merged, settled])
  // Every receivable here has a project in all its parts, so all four open. The unused advance
  // does not, because nothing ties it to a project.
  expect(await opened('801303')).toEqual([own, other, merged, shared, settled])
  // This right opens both advances directly and none of the receivables.
  expect(await opened('4021')).toEqual([settled, unsettled])
})

it('tells what a project or department comes to only those who have a right to such pages', async () => {
  const { admin } = company
  const [storekeeper, buyer] = [
    await server.newMember(admin.companyId, ['5011', '8531']),
    await server.newMember(admin.companyId, ['4021']),
  ]
  const asked = [`${ofProjects}query`, `${ofProjects}get-by-id`, `${ofProjects}detail-get`, `${ofDepts}query`]
  // These members have rights of other kinds. The path stands on both sides so that a failure
  // names it.
  for (const member of [storekeeper, buyer])
    for (const path of asked) expect([path, await member.refused(path, shop)]).toEqual([path, '403 您没有这项操作的权限'])
})

it('adds up what departments took in and paid out, and what is on their accounts', async () => {
  const { ok, book, earned, spent, dollars, inDollars } = company
  await book({ ...earned, ...sales, accountId: dollars, balanceJe: '10' })
  // Falls in April, so the March query below must leave out its 100.
  await book({ ...sales, balanceRq: '2026-04-01' })
  const line = { balanceJe: '70', dmBalanceKmId: spent.dmBalanceKmId }
  // Only the line of 30 names the department; the 70 beside it belongs to none and must not be
  // added.
  await book({ isMultiDetail: 1, multiDetailJson: json({ ...line, balanceJe: '30', ...sales }, line) })
  await ok('/api/dept/create', { deptName: '停用部', isAvailable: 0 })

  const query = async (fields: object) => {
    // The answer holds the list and the totals side by side, so it is cast to that shape here.
    const { deptList, accountBalanceStaticsMap } = (await ok(`${ofDepts}query`, fields)) as unknown as {
      deptList: PagedResult<{ deptName: string }>
      accountBalanceStaticsMap: object
    }
    return [deptList.data.map(({ deptName }) => deptName), accountBalanceStaticsMap]
  }
  // Paid out is 100 + 30 = 130, and the 10 dollars taken in count as 71.5.
  expect(await query({})).toEqual([['销售部'], { [sales.dmDeptId]: { sum_jf: 71.5, sum_df: 130 } }])
  // The empty filter brings in the stopped department, which has no entries and so no totals.
  // March alone leaves 30 paid out.
  expect(await query({ isAvailable: '', beginRq: '2026-03-01', endRq: '2026-03-31' })).toEqual([
    ['销售部', '停用部'],
    { [sales.dmDeptId]: { sum_jf: 71.5, sum_df: 30 } },
  ])

  // Gives the dollar account to the department; until then it is not one of the department's
  // accounts.
  await ok('/api/account/update', { accountId: dollars, ...inDollars, ...sales })
  // The balance is the 10 dollars booked above, told as 71.5 beside the name of the account's own
  // currency.
  expect(await ok<DeptAccount[]>(`${ofDepts}account-query`, codeOf(sales))).toMatchObject([
    { accountId: dollars, accountYe: 71.5, moneyJldw: '美元', accountTypeName: '美元', accountMasterNames: '' },
  ])
})
