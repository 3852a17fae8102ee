/*
 * Checks through the endpoints what members read as master data and whose records they share. One
 * server runs for the whole file, and each test starts with companies of its own, so that what one
 * test creates doesn't show up in the lists of another. Most tests read as the administrator whom
 * newCompany returns; members with chosen rights are added where the answer depends on them.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import type { DmAccount, DmBalanceKm, DmUser } from '@/api/masterData'
import { startTestServer, type TestMember, type TestServer } from '../testing'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

/**
 * Takes lists as well as objects keyed by id, since Object.values gives the rows of both. For
 * whole-number keys JavaScript goes through them in ascending order, so the names of a keyed
 * answer come by id and not in the order the server found them.
 */
const names = async (member: TestMember, path: string, key: string) =>
  Object.values(await member.ok<Record<string, Record<string, unknown>>>(path)).map((row) => row[key])

it('gives a new company what it needs to start', async () => {
  const admin = await server.newCompany()
  // Matching against an array also compares its length, so the cash account has to be the one
  // account of a new company.
  expect(await admin.ok<DmAccount[]>('/app/dm/getAccountsByCompanyId')).toMatchObject([
    {
      accountName: '现金',
      accountType: 'CASH',
      accountTypeName: '现金',
      dmMoneyRateId: 1,
      moneyJldw: '元',
      isAvalible: 1,
      firstSpell: 'xj',
      lastBalanceRq: '',
    },
  ])
  // The names have to agree in number and order, so a missing, an additional or a moved entry
  // fails. The empty lists state that a new company has no such entries yet.
  const lists: [path: string, key: string, expected: unknown[]][] = [
    ['/api/dm/getMoneyRateByCompanyId', 'moneyJldw', ['元']],
    ['/api/baoxiao/get-bx-types', 'dmName', ['差旅费', '日常费用', '业务招待费', '采购费用', '其他费用']],
    ['/api/baoxiao/get-bx-fee-types', 'dmName', ['交通费', '住宿费', '餐饮费', '出差补贴', '通讯费', '快递费', '礼品费', '其他费用']],
    ['/api/ysyfyj/ysyfyj-dm-types-get', 'dmName', ['货款', '差旅费', '备用金', '押金']],
    ['/api/project/pm-get-project-types', 'dmName', ['工程类', '服务类', '贸易类', '研发类', '其他类']],
    ['/api/dm/getBalanceHwsByCompanyId', 'dmName', []],
    ['/app/dm/getPartnersByCompanyId', 'partnerName', []],
    ['/app/dm/getUsersByCompanyId', 'userId', [admin.userId]],
  ]
  for (const [path, key, expected] of lists) expect(await names(admin, path, key)).toEqual(expected)
  // Without goods types the map is empty, and so is the joined text of those on top.
  expect(await admin.ok('/api/goods/goods-type-list', { goodsMenu: 0 })).toEqual({ goodsType: {}, topOrder: '' })
  // Keys that aren't numbers keep the order in which they were set, so the first one tells what
  // the server put first.
  expect(Object.keys(await admin.ok('/api/dm/getAccountTypeNamesByCompanyId'))[0]).toBe('BANK')
})

it('has the shared subjects on which the books stand', async () => {
  const all = await (await server.newCompany()).ok<Record<string, DmBalanceKm>>('/app/dm/getBalanceKmByCompanyId')
  // The row carries companyId 0 although a new company asked for it: it is shared and not a copy
  // made for that company.
  expect(all[3100000]).toMatchObject({
    balanceKmName: '初始收入',
    kmLb: '收入',
    isAvalible: 1,
    hasChild: false,
    nodbIsAllowStop: 0,
    companyId: 0,
  })
  expect(all[1100000]).toMatchObject({ balanceKmName: '采购支出', kmLb: '支出', hasChild: false })
  // The full name is put together from the parent's name and its own, with a slash between them.
  // Its parent 5100000 is checked below to know that it has children.
  expect(all[5100003]).toMatchObject({ fullKmName4show: '经营收入/销售收入', parentDmBalanceKmId: 5100000, firstSpell: 'xssr' })
  expect([1200005, 3200005, 5400001].map((id) => all[id].balanceKmName)).toEqual(['账户转出', '账户转入', '工资'])
  expect(all[5100000].hasChild).toBe(true)
})

it('keeps every list to its own company and puts high order numbers first', async () => {
  const [mine, other] = [await server.newCompany(), await server.newCompany()]
  for (const deptName of ['甲部', '乙部', '丙部']) await mine.ok('/api/dept/create', { deptName })
  await other.ok('/api/dept/create', { deptName: '别家的部门' })
  // No order number is set yet, so the departments come as they were created and the second one is
  // 乙部.
  const [, second] = await mine.ok<{ dmDeptId: number }[]>('/app/dm/getDeptsByCompanyId')
  // Order number 5 has to lift 乙部 above the two others, which keep their order between them. Being
  // unavailable must not drop it from the list.
  await mine.ok('/api/dept/update', { dmDeptId: second.dmDeptId, orderBy: 5, isAvailable: 0 })
  expect(await names(mine, '/app/dm/getDeptsByCompanyId', 'deptName')).toEqual(['乙部', '甲部', '丙部'])
})

it('leaves balances out for who may not see them', async () => {
  const { companyId } = await server.newCompany()
  const [cashier, salesman] = [await server.newMember(companyId, ['3012']), await server.newMember(companyId, ['4011', '7011'])]
  // Both answers are lists of accounts; the pattern on the left takes the first account of each
  // member.
  const [[seen], [hidden]] = await Promise.all(
    [cashier, salesman].map((member) => member.ok<DmAccount[]>('/app/dm/getAccountsByCompanyId')),
  )
  expect(seen).toHaveProperty('accountYe', 0)
  expect(hidden.accountName).toBe('现金')
  // The balance has to be missing altogether. A null or a 0 would still be a property and fail
  // here, while the cashier above does get a 0.
  expect(hidden).not.toHaveProperty('accountYe')
  expect(hidden).not.toHaveProperty('lastBalanceRq')
})

describe('users', () => {
  it('with a right are those whose role has it, and the administrators', async () => {
    const admin = await server.newCompany()
    const approver = await server.newMember(admin.companyId, ['502100'])
    // This right is the beginning of the one asked for. Its holder must not turn up below, which
    // he would if rights were compared by their first digits.
    await server.newMember(admin.companyId, ['5021'])
    const holders = await admin.ok<DmUser[]>('/api/dm/getUsersByRightId', { rightId: '502100' })
    expect(holders.map(({ userId }) => userId)).toEqual([admin.userId, approver.userId])
    // Company 0 counts as no company and gives an empty list, whereas naming a company one doesn't
    // belong to is refused with a 403 below.
    expect(await admin.ok('/api/dm/getUsersByRightId', { rightId: '502100', companyId: 0 })).toEqual([])
    await expect(
      (await server.newUser()).post('/api/dm/getUsersByRightId', { rightId: '502100', companyId: admin.companyId }),
    ).resolves.toMatchObject({ status: 403 })
  })

  it('share their records with the colleagues of their department', async () => {
    const admin = await server.newCompany()
    const [seller, colleague, buyer] = [
      await server.newMember(admin.companyId),
      await server.newMember(admin.companyId),
      await server.newMember(admin.companyId),
    ]
    const [sales, purchase] = [
      await admin.ok<object>('/api/dept/create', { deptName: '销售部' }),
      await admin.ok<object>('/api/dept/create', { deptName: '采购部' }),
    ]
    // Makes an employee in the department and binds the user to him. The answers of the create
    // calls are spread into the next request, so the ids travel under the names the server gave
    // them.
    const employ = async ({ userId }: TestMember, dept: object) => {
      const made = await admin.ok<{ employeeId: number }>('/api/employee/create', { employeeName: '小红', ...dept })
      await admin.ok('/api/employee/bind-user', { ...made, userId })
      return made.employeeId
    }
    const employeeId = await employ(seller, sales)
    const colleagueId = await employ(colleague, sales)
    await employ(buyer, purchase)
    const { currentCompany, companyList } = (await seller.get('/app/userself/currentUserInfo')).data
    // Both sides are sorted because the order of the group doesn't matter. The buyer is missing,
    // as he is in the other department.
    expect(currentCompany.groupUserIds.sort()).toEqual([seller.userId, colleague.userId].sort())
    expect(companyList[0].employeeId).toBe(employeeId)
    // The administrator was never made an employee, so his group is just himself.
    expect((await admin.get('/app/userself/currentUserInfo')).data.currentCompany.groupUserIds).toEqual([admin.userId])

    // Who leaves leaves his records with them, whoever is the employee after him, or was so before he left.
    const [followed, deleted] = [await server.newMember(admin.companyId), await server.newMember(admin.companyId)]
    // The employee is first bound to the one who will leave and then to the colleague, so somebody
    // else stands in his place before he goes.
    await admin.ok('/api/employee/bind-user', { employeeId: await employ(followed, sales), userId: colleague.userId })
    // Here the employee himself is gone before his user leaves the company, so the department
    // can't be looked up through him any more.
    await admin.ok('/api/employee/remove', { employeeId: await employ(deleted, sales) })
    for (const { userId } of [colleague, followed, deleted]) await admin.ok('/api/user/remove-company-user', { userId })
    // The buyer takes the place the colleague had in sales. That brings him into the group, and
    // the colleague's records must stay in it nevertheless.
    await admin.ok('/api/employee/bind-user', { employeeId: colleagueId, userId: buyer.userId })
    for (const member of [seller, buyer]) {
      const { data } = await member.get('/app/userself/currentUserInfo')
      expect(data.currentCompany.groupUserIds.sort()).toEqual(
        [seller, colleague, buyer, followed, deleted].map(({ userId }) => userId).sort(),
      )
    }
  })
})
