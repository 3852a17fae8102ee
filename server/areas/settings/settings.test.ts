/*
 * Exercises the settings endpoints through a test server that is started once, with a new company
 * and its administrator before each test, so one test's records are not in the company of the
 * next. Requests go out through a member object: ok hands back the data of an answer, post the
 * answer with its status, and refused the status and message as one string, which reads "200 "
 * when nothing was refused. The tests change something through one endpoint and read it back
 * through another, or send requests at once to see that their order does not matter.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import type { DmBalanceKm, DmCommon, DmPartner, DmUser } from '@/api/masterData'
import type { ManagedAccount } from '@/api/settings'
import { startTestServer, type TestMember, type TestServer } from '../../testing'
import * as settings from './index'

/**
 * Shared by the whole file and started only once, so tests must not rely on the server being
 * empty; they stay apart by working in their own companies.
 */
let server: TestServer
/**
 * Replaced before each test. Helpers must read it when they are called, not when they are defined.
 */
let admin: TestMember
beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  admin = await server.newCompany()
})
afterAll(() => server.stop())

/**
 * The default is evaluated at each call, so it picks the administrator of the current test. The
 * answer is keyed by subject number, which lets tests look up a subject by its id.
 */
const subjects = (member: TestMember = admin) => member.ok<Record<string, DmBalanceKm>>('/app/dm/getBalanceKmByCompanyId')

/**
 * Read together as a picture of the company's settings. An endpoint that is not listed here can
 * change its data without the comparison in the first test noticing it.
 */
const lists = [
  '/app/dm/getBalanceKmByCompanyId',
  '/api/account/list-for-setting',
  '/api/partner/list-for-setting',
  '/api/project/list-for-setting',
  '/api/dept/list-for-setting',
  '/api/employee/list-for-setting',
  '/api/money-rate/list-for-setting',
  '/api/project/pm-get-project-types',
]
/**
 * Promise.all keeps the order of the paths, whichever answer comes first, so two results can be
 * compared item by item. The configuration is asked for separately because it needs a body.
 */
const everything = async () => [
  ...(await Promise.all(lists.map((path) => admin.ok<unknown>(path)))),
  await admin.ok<unknown>('/api/company/get-company-config', { configCode: 'ccc_menu_jsons' }),
]

it('answers bad input with a clear message and changes nothing', async () => {
  // A top-level subject of the company's own, in the category 支出. The cases below try to make it
  // its own parent and to switch it to 收入.
  const { dmBalanceKmId } = await admin.ok('/api/balance-km/create', {
    balanceKmName: '活动经费',
    kmLb: '支出',
    parentDmBalanceKmId: '',
    isAvailable: 1,
  })
  const { dmPartnerId } = await admin.ok('/api/partner/create', { partnerName: '青禾文具' })
  const { dmDeptId } = await admin.ok('/api/dept/create', { deptName: '行政部' })
  const { dmMoneyRateId } = await admin.ok('/api/money-rate/create', { moneyJldw: '美元', lastMoneyRate: '7.1234' })
  // Records of a second company have real numbers that exist in the database, yet the cases expect
  // the same message as for a number that does not exist.
  const other = await server.newCompany()
  const foreignSubject = (await other.ok('/api/balance-km/create', { balanceKmName: '别家科目', kmLb: '支出' })).dmBalanceKmId
  const foreignDept = await other.ok('/api/dept/create', { deptName: '别家部门' })

  // Taken after the setup and before the first case, so that only requests meant to be refused lie
  // between the two pictures.
  const before = await everything()
  // Most rows break one rule with otherwise usable fields, so that the message shows which check
  // answered. Examples: 5100001 is itself a child, so making it a parent would open a third level;
  // '7.12345' has five decimals where four are allowed; the subject without a parent and without
  // kmLb has nowhere to take its category from. Status 400 is not written in the rows but expected
  // for all of them in the loop.
  const cases: [path: string, fields: Record<string, unknown>, msg: string][] = [
    ['/api/balance-km/update', { dmBalanceKmId, parentDmBalanceKmId: dmBalanceKmId, balanceKmName: '新名' }, '科目不能是自己的上级'],
    ['/api/balance-km/update', { dmBalanceKmId, balanceKmName: '新名', kmLb: '收入' }, '科目类别不能修改'],
    ['/api/balance-km/update', { dmBalanceKmId: foreignSubject, balanceKmName: '新名' }, '该科目不存在，请刷新后再试'],
    ['/api/balance-km/update', { dmBalanceKmId: 5100001, balanceKmName: '新名' }, '平台默认的收支科目不能修改或删除'],
    ['/api/balance-km/create', { balanceKmName: '打印纸', parentDmBalanceKmId: foreignSubject }, '上级科目不存在'],
    ['/api/balance-km/create', { balanceKmName: '第三级', parentDmBalanceKmId: 5100001 }, '科目只有两级，下级科目不能再有下级'],
    ['/api/balance-km/create', { balanceKmName: '下级', parentDmBalanceKmId: 3100000 }, '“初始收入”不能添加下级科目'],
    ['/api/balance-km/create', { balanceKmName: '没有类别' }, '请选择科目类别'],
    ['/api/balance-km/toggle-dead-status', { dmBalanceKmId: 3100000 }, '“初始收入”不能停用'],
    ['/api/balance-km/remove', { dmBalanceKmId: 5100001 }, '平台默认的收支科目不能修改或删除'],
    ['/api/balance-km/remove-common-km', { dmBalanceKmId: 5100000 }, '只能删除平台默认的下级科目'],
    ['/api/balance-km/remove-common-km', { dmBalanceKmId: 5100003 }, '系统记账要用到该科目，不能删除，可以停用'],
    ['/api/money-rate/create', { moneyJldw: '欧元', lastMoneyRate: 0 }, '换人民币率必须大于0且小数位最多4位。'],
    ['/api/money-rate/create', { moneyJldw: '欧元' }, '换人民币率必须大于0且小数位最多4位。'],
    ['/api/money-rate/update', { dmMoneyRateId, lastMoneyRate: '7.12345' }, '换人民币率必须大于0且小数位最多4位。'],
    ['/api/money-rate/update', { dmMoneyRateId: 1, lastMoneyRate: 2 }, '平台默认的货币单位不能修改或删除'],
    ['/api/partner/update', { partnerName: '新名' }, '对方单位编号不正确'],
    ['/api/partner/update', { dmPartnerId, partnerName: ' ' }, '对方单位名称不能为空'],
    ['/api/partner/update', { dmPartnerId: 1, partnerName: '新名' }, '该对方单位不存在，请刷新后再试'],
    ['/api/dept/update', { dmDeptId, orderBy: '12a' }, '排序号必须是整数，最多9位'],
    ['/api/dept/remove', foreignDept, '该部门不存在，请刷新后再试'],
    ['/api/employee/create', { employeeName: '小红', ...foreignDept }, '所选的部门不存在，请重新选择'],
    ['/api/account/create', { accountName: '基本户', dmMoneyRateId: '' }, '请选择货币单位'],
    ['/api/account/create', { accountName: '基本户', dmMoneyRateId: 1, accountType: 'GOLD' }, '账户类型不正确'],
    ['/api/setting/dm-commons-create', { dmType: 'UNKNOWN', dmName: '名称' }, '代码类型不正确'],
    ['/api/company/set-company-config', { configCode: 'ccc_menu_jsons', configValue: '{"mysp_invalid":' }, '配置不正确'],
    ['/api/company/set-company-config', { configCode: 'ccc_other_jsons', configValue: '{}' }, '没有这项配置'],
  ]
  // Runs one case after the other. The path is part of both compared arrays so that a failure
  // shows which endpoint gave the wrong answer.
  for (const [path, fields, msg] of cases) expect([path, await admin.refused(path, fields)]).toEqual([path, `400 ${msg}`])
  expect(await everything()).toEqual(before)
})

it('leaves fields that a change does not name, and clears those that it empties', async () => {
  // The telephone is set here and not sent again, and the contact is sent again as an empty
  // string: the two cases that the update has to tell apart.
  const made = await admin.ok('/api/partner/create', {
    partnerName: '青禾文具',
    partnerLxr: '小禾',
    partnerTel: '0571-05550000',
    isFromCrm: 0,
  })
  // Spreading the answer of create supplies the record's number. The flag is sent as isAvailable
  // but read back as isAvalible.
  await admin.ok('/api/partner/update', { ...made, partnerName: '重山五金', partnerLxr: '', isAvailable: 0 })
  // firstSpell was not sent: it follows the new name, with the initials cswj for 重山五金. The
  // telephone survives because it was left out, while the contact is empty because it was sent
  // empty.
  expect(await admin.ok('/api/partner/get-by-id', made)).toMatchObject({
    partnerName: '重山五金',
    firstSpell: 'cswj',
    partnerLxr: '',
    partnerTel: '0571-05550000',
    isAvalible: 0,
    isFromCrm: 0,
    lastupdate_userId: admin.userId,
  })
  const dept = await admin.ok('/api/dept/create', { deptName: '仓储部' })
  const employee = await admin.ok('/api/employee/create', { employeeName: '小红', ...dept })
  // The department is not sent again, and the employee is then expected to have department 0. This
  // differs from the partner's telephone above, which stays when it is left out.
  await admin.ok('/api/employee/update', { ...employee, employeeName: '小红' })
  expect(await admin.ok('/api/employee/get-by-id', employee)).toMatchObject({ dmDeptId: 0 })
})

describe('a record in use', () => {
  it('is stopped, not removed, until nothing names it', async () => {
    const dept = await admin.ok('/api/dept/create', { deptName: '外贸部' })
    const currency = await admin.ok('/api/money-rate/create', { moneyJldw: '美元', lastMoneyRate: 7 })
    // The account names both the currency and the department, which is what blocks their removal
    // in the next two lines.
    const account = await admin.ok('/api/account/create', { accountName: '美元户', accountType: 'MEIYUAN', ...currency, ...dept })
    expect(await admin.refused('/api/dept/remove', dept)).toBe('400 该部门已被使用，不能删除，可以停用')
    expect(await admin.refused('/api/money-rate/remove', currency)).toBe('400 该货币单位已被使用，不能删除，可以停用')
    // Stopping is accepted while the account still names the department; only removal has to wait.
    await admin.ok('/api/dept/update', { ...dept, isAvailable: 0 })
    // With the account gone nothing names the two records, so the removals that were refused
    // before now succeed.
    await admin.ok('/api/account/remove', account)
    await admin.ok('/api/dept/remove', dept)
    await admin.ok('/api/money-rate/remove', currency)
  })

  it('is not removed while another request begins to name it', async () => {
    const dept = await admin.ok('/api/dept/create', { deptName: '外贸部' })
    // Both requests start together and either may win. If the removal is first, the employee's
    // department no longer exists; if the employee is first, the department is in use. Both
    // succeeding would leave an employee in a missing department.
    const answers = await Promise.all([
      admin.post('/api/dept/remove', dept),
      admin.post('/api/employee/create', { employeeName: '小红', ...dept }),
    ])
    // Sorted because the winner is not fixed: what matters is that exactly one of the two
    // succeeds.
    expect(answers.map(({ status }) => status).sort()).toEqual([200, 400])
  })
})

describe('subjects', () => {
  it('that all companies share are stopped, pinned and removed for one company alone', async () => {
    const other = await server.newCompany()
    // The first toggle stops the shared subject for this company; the same call further down
    // starts it again.
    await admin.ok('/api/balance-km/toggle-dead-status', { dmBalanceKmId: 1300000 })
    // Removes a shared child subject. The endpoint lists companyKmType as unread, so its value has
    // no effect on the result.
    await admin.ok('/api/balance-km/remove-common-km', { dmBalanceKmId: 1300004, companyKmType: 'common' })
    // An empty isCancelTop counts as "do not cancel", the same as 0 in the next call, so both
    // subjects end up pinned.
    await admin.ok('/api/balance-km/change-top-order', { dmBalanceKmId: 5700000, isCancelTop: '' })
    await admin.ok('/api/balance-km/change-top-order', { dmBalanceKmId: 1300000, isCancelTop: 0 })
    // 5700000 was pinned first but comes second here: the string follows the order of the subject
    // list, not the order of pinning.
    expect(await admin.ok('/api/balance-km/list-for-setting')).toMatchObject({
      topOrderConfig: '1300000;5700000',
      invalidConfig: '1300000',
    })
    await admin.ok('/api/balance-km/change-top-order', { dmBalanceKmId: 1300000, isCancelTop: 1 })
    expect(await admin.ok('/api/balance-km/list-for-setting')).toMatchObject({ topOrderConfig: '5700000' })

    const [mine, theirs] = [await subjects(), await subjects(other)]
    // The stop shows as 0 in the company that made it and leaves the other company's view of the
    // same subject at 1.
    expect([mine[1300000].isAvalible, theirs[1300000].isAvalible]).toEqual([0, 1])
    // A removed subject is missing from the answer altogether, whereas a stopped one is still
    // there with isAvalible 0.
    expect([1300004 in mine, 1300004 in theirs]).toEqual([false, true])
    await admin.ok('/api/balance-km/toggle-dead-status', { dmBalanceKmId: 1300000 })
    expect((await subjects())[1300000].isAvalible).toBe(1)
  })

  it('of the own stand in two levels, a child in its parent’s category', async () => {
    const parent = await admin.ok('/api/balance-km/create', {
      balanceKmName: '办公费',
      kmLb: '支出',
      parentDmBalanceKmId: '',
      isAvailable: 1,
    })
    // Sends 收入 under a parent of 支出 on purpose: the parent's category is expected to win, without
    // a refusal.
    const child = await admin.ok('/api/balance-km/create', {
      balanceKmName: '打印纸',
      kmLb: '收入',
      parentDmBalanceKmId: parent.dmBalanceKmId,
    })
    // Picks the two subjects out of the answer by their numbers, which are known only at run time.
    const { [parent.dmBalanceKmId]: above, [child.dmBalanceKmId]: below } = await subjects()
    expect(above).toMatchObject({ hasChild: true, companyId: admin.companyId })
    expect(below).toMatchObject({ kmLb: '支出', fullKmName4show: '办公费/打印纸' })
    expect(await admin.refused('/api/balance-km/remove', parent)).toBe('400 该科目有下级科目，请先删除下级科目')
    // Sending 支出 passes although the child was created with 收入, because the stored category is the
    // one taken from the parent. The empty parent moves the subject to the top level, where its
    // parent reads as 0.
    await admin.ok('/api/balance-km/update', { ...child, balanceKmName: '打印纸', kmLb: '支出', parentDmBalanceKmId: '' })
    expect((await subjects())[child.dmBalanceKmId].parentDmBalanceKmId).toBe(0)
    // Refused a few lines above, this succeeds now because the only child has moved away.
    await admin.ok('/api/balance-km/remove', parent)
  })
})

describe('rights', () => {
  // Builds the five paths that the record kinds have in common, plus extra ones. The prefix must
  // end in a slash because the action is appended directly.
  const own = (path: string, ...actions: string[]) =>
    ['list-for-setting', 'get-by-id', 'create', 'update', 'remove', ...actions].map((action) => path + action)
  const binding = ['bind-user', 'unbind-user', 'batch-make-employee-no-bind-user'].map((action) => `/api/employee/${action}`)
  const staff = [
    ...own('/api/employee/'),
    ...binding,
    ...own('/api/salerman/', 'get-max-order-by'),
    ...own('/api/balanceHw/', 'get-max-order-by'),
  ]

  /** Whatever any of the endpoints asks for, naming nothing that exists. */
  const anything = { dmType: 'PROJECTTYPE', dmName: '名称' }

  // Each row pairs one right with the complete list of endpoints it opens, so an endpoint that
  // opens too much fails as well as one that opens too little. The row for 8531 expects none. The
  // row for 9029 leaves out dm-commons-create because the request names PROJECTTYPE; the next test
  // shows that the same right may add to BALANCEHW.
  it.each([
    ['9023', own('/api/partner/')],
    ['9025', own('/api/project/')],
    ['9027', own('/api/dept/', 'get-max-order-by')],
    ['9029', staff],
    ['9011', [...binding, '/api/setting/dm-commons-list-all']],
    ['8011', ['/api/setting/dm-commons-create']],
    ['3011', ['/api/account/get-by-id']],
    ['8531', []],
  ])('%s opens just what it is for', async (right, opened) => {
    const member = await server.newMember(admin.companyId, [right])
    const found: string[] = []
    // Walks through whatever the settings index exports, so a newly exported endpoint is covered
    // without touching the test, and a row has to be extended if its right opens it.
    for (const { path } of Object.values(settings).flat()) {
      // Any status but 403 counts as opened, including a 400 for missing fields. This works only
      // while the rights are checked before the body is judged.
      if ((await member.post(path, anything)).status !== 403) found.push(path)
    }
    // The expected list is copied before sorting, since sort changes an array in place and the
    // rows share the staff and binding lists.
    expect(found.sort()).toEqual([...opened].sort())
  })

  it('let forms add to the one code list that they need', async () => {
    const member = await server.newMember(admin.companyId, ['9029'])
    await member.ok('/api/setting/dm-commons-create', { dmType: 'BALANCEHW', dmName: '复印纸' })
    // Same endpoint and same right as the line before; the code type alone turns the answer into a
    // 403.
    expect((await member.post('/api/setting/dm-commons-create', { dmType: 'PROJECTTYPE', dmName: '装修' })).status).toBe(403)
    // A project type is used as the number of a code from another list. If removal looked at the
    // number alone, this right could delete codes of a list that it may not manage.
    const [item] = await admin.ok<DmCommon[]>('/api/project/pm-get-project-types')
    expect(await member.refused('/api/balanceHw/remove', { dmId: item.dmId })).toBe('400 该代码不存在，请刷新后再试')
  })
})

describe('what is under management', () => {
  it('is seen and changed as there, and its name by all', async () => {
    const { companyId } = admin
    // Two members with equal rights, neither of them the administrator, so that a difference
    // between them can come only from who added a record.
    const [one, other] = [
      await server.newMember(companyId, ['9023', '9025', '9027']),
      await server.newMember(companyId, ['9023', '9025', '9027']),
    ]
    // Marks the records as under management with isFromCrm 1. The supplier below is created with 0
    // and serves as the counterexample.
    const add = (kind: string, fields: object) => one.ok(`/api/${kind}/create`, { ...fields, isFromCrm: 1 })
    const customer = await add('partner', { partnerName: '大客户', partnerTel: '13800000000' })
    const supplier = await one.ok('/api/partner/create', { partnerName: '纸厂', partnerTel: '13900000000', isFromCrm: 0 })
    const project = await add('project', { projectName: '装修' })
    const dept = await add('dept', { deptName: '门店' })
    const requests = [
      ['partner', customer],
      ['project', project],
      ['dept', dept],
      ['partner', supplier],
    ] as const
    // The second member tries to change records of the first. The statuses come back in the order
    // of the requests, so the last one belongs to the supplier.
    const changes = () =>
      Promise.all(requests.map(async ([kind, id]) => (await other.post(`/api/${kind}/update`, { ...id, isAvailable: 1 })).status))
    expect(await changes()).toEqual([200, 200, 200, 200])

    // After edit_self is set, the three marked records are closed to the second member, while the
    // supplier stays open because it is not under management.
    for (const code of ['ccc_partner_jsons', 'ccc_project_jsons', 'ccc_dept_jsons'] as const)
      await admin.configure(code, { edit_self: '1' })
    expect(await changes()).toEqual([403, 403, 403, 200])
    expect(await other.refused('/api/partner/remove', customer)).toBe('403 只能修改自己或同组成员添加的记录')
    // Restricting changes does not restrict reading: "200 " is what refused returns for a request
    // that went through.
    expect(await other.refused('/api/partner/get-by-id', customer)).toBe('200 ')

    await admin.configure('ccc_partner_jsons', { edit_self: '1', query_self: '1' })
    // With query_self the record is reported as not existing, instead of as forbidden, so the
    // answer does not reveal that the number is taken.
    expect(await other.refused('/api/partner/get-by-id', customer)).toBe('400 该对方单位不存在，请刷新后再试')
    // Joins name and telephone into one string, so a blanked telephone shows up as a bare name.
    const names = async (member: TestMember, path: string) =>
      (await member.ok<DmPartner[]>(path)).map(({ partnerName, partnerTel }) => partnerName + partnerTel)
    expect(await names(other, '/api/partner/list-for-setting')).toEqual(['纸厂13900000000'])
    // The list that other pages use still names the customer, but without its telephone. The
    // supplier keeps both.
    expect(await names(other, '/app/dm/getPartnersByCompanyId')).toEqual(['大客户', '纸厂13900000000'])
    expect(await names(one, '/api/partner/list-for-setting')).toEqual(['大客户13800000000', '纸厂13900000000'])
  })
})

describe('accounts with managers', () => {
  // Read anew at each call, because the managers change during the test. The company has an
  // account from the start, so none is created.
  const first = async () => (await admin.ok<ManagedAccount[]>('/api/account/list-for-setting'))[0]

  it('are changed by them and by administrators only, where the company wants it so', async () => {
    const [manager, bookkeeper] = [await server.newMember(admin.companyId, ['9021']), await server.newMember(admin.companyId, ['9021'])]
    const { accountId, checkcode } = await first()
    // Takes any number of users and joins their numbers with commas. Called without users it sends
    // an empty string, which clears the managers.
    const appoint = (member: TestMember, ...userIds: number[]) =>
      member.post('/api/account/set-master-users', { accountId, accountIdCheckCode: checkcode, rightUserIds: userIds.join(',') })
    expect((await admin.post('/api/account/set-master-users', { accountId, accountIdCheckCode: 'x', rightUserIds: '' })).msg).toContain(
      '校验码',
    )
    // A user who exists but does not belong to the company cannot be appointed.
    expect((await appoint(bookkeeper, (await server.newUser()).userId)).msg).toBe('管理人必须是公司的成员')
    // The account has no manager yet, so a bookkeeper may appoint one. Two lines further on the
    // same bookkeeper gets a 403, because by then there is a manager and it is someone else.
    expect((await appoint(bookkeeper, manager.userId)).status).toBe(200)
    expect(await first()).toMatchObject({ accountMasterIds: String(manager.userId), accountMasterNames: '小红' })
    expect((await appoint(bookkeeper, bookkeeper.userId)).status).toBe(403)
    // Carries an old time of last change, so even the administrator gets a 409 instead of
    // overwriting the managers appointed since.
    const stale = { accountId, accountIdCheckCode: checkcode, rightUserIds: bookkeeper.userId, lastupdateTime: '2026-01-01 08:00:00' }
    expect(await admin.refused('/api/account/set-master-users', stale)).toBe('409 该记录已有新的修改，请刷新后再试')

    const rename = (member: TestMember) => member.post('/api/account/update', { accountId, accountName: '备用金' })
    // Without the company's setting, having a manager does not keep other bookkeepers from
    // changing the account itself.
    expect((await rename(bookkeeper)).status).toBe(200)
    await admin.configure('companyConfig_code_accountBalance_jsons', { right_by_account: '1' })
    // With right_by_account on, the bookkeeper is refused while the manager and the administrator
    // pass. The statuses follow the order of the three calls.
    expect((await Promise.all([rename(bookkeeper), rename(manager), rename(admin)])).map(({ status }) => status)).toEqual([403, 200, 200])
    expect((await bookkeeper.post('/api/account/remove', { accountId })).status).toBe(403)
    // The manager gives the account up by appointing nobody, after which the list of managers is
    // empty.
    expect((await appoint(manager)).status).toBe(200)
    expect(await first()).toMatchObject({ accountMasterIds: '' })
  })
})

describe('employees and members', () => {
  // The employee number of each user, in the order of the user list, with 0 for a user who is
  // bound to no employee.
  const bound = async () => (await admin.ok<DmUser[]>('/app/dm/getUsersByCompanyId')).map(({ employeeId }) => employeeId)

  it('belong together one by one, and a new binding ends the former ones', async () => {
    const member = await server.newMember(admin.companyId)
    // Gives an employee to each of the two users, who have none so far. Repeating it finds nobody
    // left and is refused.
    await admin.ok('/api/employee/batch-make-employee-no-bind-user')
    expect(await admin.refused('/api/employee/batch-make-employee-no-bind-user')).toBe('400 没有需要导入的信息了')
    const [first, second] = await bound()
    expect(first && second && first !== second).toBeTruthy()
    // Moves the administrator's employee to the member. That ends two bindings: the administrator
    // is left with 0, and the member's own second employee is replaced by first.
    await admin.ok('/api/employee/bind-user', { employeeId: first, userId: member.userId })
    expect(await bound()).toEqual([0, first])
    await admin.ok('/api/employee/unbind-user', { employeeId: first })
    expect(await bound()).toEqual([0, 0])
  })
})

it('names the user-defined fields that are chosen from a list, and keeps their items in order', async () => {
  // Three fields with one difference each: field 2 has both flags set and is expected in the
  // answer, field 3 has l_lb_3 at 0, and field 4 has no v_lb_4. The flags are given as the number
  // 1 and as the string '1', and both must work.
  const journal = { v_lb_2: 1, l_lb_2: '1', t_lb_2: '渠道', v_lb_3: 1, l_lb_3: 0, t_lb_3: '备注', l_lb_4: 1, t_lb_4: '停用' }
  await admin.configure('companyConfig_code_accountBalance_jsons', journal)
  await admin.configure('ccc_should_inc_pay_jsons', { pay_v_lb_1: 1, pay_l_lb_1: 1, pay_t_lb_1: '合同' })
  expect(await admin.ok('/api/setting/dm-commons-list-all')).toEqual({
    commonsDmType: { BALANCEUSERFIELD2: '日记账-渠道', SHOULDPAYUSERFIELD1: '应付账-合同' },
  })

  const dmType = 'BALANCEUSERFIELD2'
  // The array elements are awaited one after the other, so 门店 is created before 网店. Only the first
  // is needed later.
  const [shop] = [
    await admin.ok('/api/setting/dm-commons-create', { dmType, dmName: '门店' }),
    await admin.ok('/api/setting/dm-commons-create', { dmType, dmName: '网店' }),
  ]
  // Used as a number below: 门店 gets this value and 展会 one more.
  const last = await admin.ok<number>('/api/setting/dm-commons-get-max-order-by', { dmType, step: 1 })
  await admin.ok('/api/setting/dm-commons-update', { ...shop, dmType, dmOrderBy: last })
  await admin.ok('/api/setting/dm-commons-create', { dmType, dmName: '展会', dmOrderBy: last + 1 })
  const { dmTypeData } = await admin.ok<{ dmTypeData: Record<string, DmCommon> }>('/api/setting/dm-commons-list-by-type', { dmType })
  // The higher order number comes first: 展会 at last + 1, then 门店 at last, then 网店, which kept the
  // number it was created with.
  expect(Object.values(dmTypeData).map(({ dmName }) => dmName)).toEqual(['展会', '门店', '网店'])
})
