/*
 * Runs the salary audit through the HTTP endpoints of a real test server: what each audit state
 * allows, how two checkers take turns, and what a checker gets to see. One server serves the whole
 * file, while every test gets a fresh company with two members, the first of whom is configured as
 * the only checker. Calls through refusedTo give back status and message as one string, so '200 '
 * with its trailing space means success and anything else is the refusal itself. The checkStatus
 * values are null before the first submission, 0 while waiting, 1 passed, 2 rejected and 3 changed
 * since it was submitted.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { SalaryCheckItem } from '@/api/approvals'
import type { PagedResult } from '@/api/kit'
import type { SalaryDetail, SalarySheet } from '@/api/salary'
import { leave } from '../../books/people/members'
import { startTestServer, type TestMember, type TestServer } from '../../testing'
import { salaryCompany, type SalaryCompany } from '../../testing/salaryCompany'

let server: TestServer
let company: SalaryCompany
let first: TestMember
let second: TestMember

beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  company = await salaryCompany(server)
  const { companyId } = company.admin
  first = await server.newMember(companyId, ['502100'])
  second = await server.newMember(companyId, ['502100'])
  await configure({ check_user_1: String(first.userId) })
})
afterAll(() => server.stop())

/**
 * The given fields are spread last and so win over the defaults. A call that names only
 * check_user_1 also sends an empty check_user_2, which is how a test goes back to a single
 * checker.
 */
const configure = (fields: object) => company.admin.configure('ccc_salary_jsons', { need_check: 1, check_user_2: '', ...fields })

const stateOf = async (salaryMainId: number) => (await company.sheets()).find((sheet) => sheet.salaryMainId === salaryMainId)!.checkStatus

it('allows in each state what may be done there, and what is changed must be checked again', async () => {
  const { sheetOf, rowsOf, refusedTo, pay, cash, book } = company
  const submit = (salaryMainId: number) => refusedTo('check-for-submit', { salaryMainId })
  // The checker defaults to the first member, whom beforeEach configured as the only one, so a
  // single '1' is enough to pass a sheet here.
  const decide = (salaryMainId: number, status: string, sm = '', member = first) =>
    refusedTo('check-for-next', { salaryMainId, status, sm }, member)
  const states: Record<string, (salaryMainId: number) => Promise<unknown>> = {
    new: () => Promise.resolve(),
    waiting: submit,
    // The awaits in the array run from left to right, so the sheet is submitted before it is
    // decided on. Their answers aren't checked here; a step that failed would show as a wrong row
    // in the table below.
    passed: async (id) => [await submit(id), await decide(id, '1')],
    rejected: async (id) => [await submit(id), await decide(id, '2', '奖金不对')],
    locked: async (id) => [
      await submit(id),
      await decide(id, '1'),
      await refusedTo('update-lock-status', { salaryMainId: id, lockStatus: 1 }),
    ],
    // Adding a row to a sheet that waits for its checker is enough to bring it to state 3.
    changed: async (id) => [await submit(id), await refusedTo('detail-create', { salaryMainId: id, ...pay('新人', '1') })],
  }
  const entry = { accountId: cash, dmBalanceKmId: 5400001, balanceRq: '2026-04-10' }
  const operations: Record<string, (salaryMainId: number, row: SalaryDetail) => Promise<string>> = {
    submit,
    decide: (id) => decide(id, '1'),
    change: (_, row) => refusedTo('detail-update', { ...row, c02: '5' }),
    insert: (id, { salaryDetailId }) => refusedTo('detail-insert-up', { salaryMainId: id, salaryDetailId }),
    rename: (id) => refusedTo('update', { salaryMainId: id, yyyyMM: '2026-03', name: '改名', bzu: '', isAvailable: 1 }),
    book: (id, { salaryDetailId }) => refusedTo('balance-batch-create', { salaryMainId: id, salaryDetailIds: salaryDetailId, ...entry }),
    // An entry is booked anew for each run, so a refusal comes from the state of the sheet and not
    // from an entry already in use.
    link: async (id, { salaryDetailId }) =>
      refusedTo('balance-selected-save', { salaryMainId: id, salaryDetailIds: salaryDetailId, balanceId: await book() }),
    send: (id, { salaryDetailId }) => refusedTo('sms-send', { salaryMainId: id, salaryDetailIds: salaryDetailId }),
    note: (id) => refusedTo('update-gzt-bzu', { salaryMainId: id, gztBzu: '有问题请找财务' }),
    lock: (id) => refusedTo('update-lock-status', { salaryMainId: id, lockStatus: 1 }),
  }

  const done: Record<string, string> = {}
  for (const [state, reach] of Object.entries(states)) {
    const outcomes = []
    for (const [operation, run] of Object.entries(operations)) {
      // Every pair of state and operation gets its own sheet, because an accepted operation may
      // move the sheet to another state and would spoil the next one.
      const salaryMainId = await sheetOf([pay('张三', '1000')])
      await reach(salaryMainId)
      // The row is read after the state is reached, so operations that send it back whole start
      // from what is stored now.
      const [row] = await rowsOf(salaryMainId)
      const answer = await run(salaryMainId, row)
      // An accepted operation is noted with the state it leaves behind, a refused one with a dash.
      // So 'change 3' under passed means that the edit went through and the sheet has to be
      // checked again, while 'book 1' means that booking left it passed.
      outcomes.push(`${operation} ${answer === '200 ' ? await stateOf(salaryMainId) : '-'}`)
    }
    done[state] = outcomes.join(', ')
  }
  expect(done).toEqual({
    new: 'submit 0, decide -, change null, insert null, rename null, book -, link -, send -, note null, lock null',
    waiting: 'submit -, decide 1, change 3, insert 3, rename 3, book -, link -, send -, note 0, lock 0',
    passed: 'submit -, decide -, change 3, insert 3, rename 3, book 1, link 1, send 1, note 1, lock 1',
    rejected: 'submit -, decide -, change 3, insert 3, rename 3, book -, link -, send -, note 2, lock 2',
    locked: 'submit -, decide -, change -, insert -, rename -, book 1, link 1, send 1, note 1, lock 1',
    changed: 'submit 0, decide -, change 3, insert 3, rename 3, book -, link -, send -, note 3, lock 3',
  })
})

it('goes to one checker after the other, and keeps the audit before this one', async () => {
  const { sheetOf, sheets, refusedTo, pay, admin } = company
  const salaryMainId = await sheetOf([pay('张三', '1000')])
  const submit = () => refusedTo('check-for-submit', { salaryMainId })
  const decide = (member: TestMember, status: string, sm = '') => refusedTo('check-for-next', { salaryMainId, status, sm }, member)
  const waiting = async (member: TestMember) => (await member.ok<PagedResult<SalaryCheckItem>>('/api/shenpi/list-will-salary-check')).data
  // Takes the first sheet of the list, which works because this test makes only one.
  const one = async () => (await sheets())[0]

  await configure({ check_user_1: '' })
  expect(await submit()).toBe('400 请先在工资管理配置中选择审核人。')
  await configure({ check_user_1: first.userId, check_user_2: second.userId })
  expect(await submit()).toBe('200 ')
  // The item carries the time of submission as preOperTime, the same value the sheet shows as
  // checkCreateTime.
  expect(await waiting(first)).toEqual([
    { salaryMainId, checkTitle: '2026-03 三月工资', createUserId: admin.userId, preOperTime: (await one()).checkCreateTime },
  ])
  const outOfTurn = '400 该工资表当前不需要您审核。'
  // Being configured as second checker, or being the admin who submitted, gives no right to decide
  // while it is the first checker's turn.
  expect([await decide(second, '1'), await decide(admin, '1')]).toEqual([outOfTurn, outOfTurn])
  // The second call is refused because the first approval has already handed the turn on; a double
  // click can't count for both levels.
  expect([await decide(first, '1', '同意'), await decide(first, '1')]).toEqual(['200 ', outOfTurn])
  // One approval of two leaves the sheet waiting at 0. Only checkUserId moves on, and the first
  // verdict is kept in the user1 fields.
  expect(await one()).toMatchObject({
    checkStatus: 0,
    checkUserId: second.userId,
    user1CheckStatus: 1,
    user1CheckSm: '同意',
    user2CheckStatus: 0,
  })
  expect([await waiting(first), (await waiting(second)).length]).toEqual([[], 1])
  // A rejection without a reason is refused and uses up nothing: the same checker can reject again
  // at once, this time with a reason.
  expect([await decide(second, '2'), await decide(second, '2', '奖金不对')]).toEqual(['400 审核不通过需要填写原因说明', '200 '])
  // The backup is still null after the verdict, as it is the next submission that puts the
  // finished audit there.
  expect(await one()).toMatchObject({ checkStatus: 2, checkUserId: second.userId, checkSm: '奖金不对', checkDataBak: null })

  await admin.ok('/api/salary/detail-create', { salaryMainId, ...pay('李四', '1') })
  await submit()
  // The backup is taken out because it is a JSON string, which is parsed and compared by itself
  // further down.
  const { checkDataBak, ...again } = await one()
  // A new submission starts over with the first checker and clears both verdicts, although it was
  // the second who had rejected.
  expect(again).toMatchObject({
    checkStatus: 0,
    checkUserId: first.userId,
    checkTime: null,
    checkSm: '',
    user1CheckStatus: 0,
    user2CheckSm: '',
  })
  // It is the first checker's turn again, so only the outdated checkCreateTime can cause the
  // refusal: a verdict counts for the submission that was on the screen, not for a later one.
  const before = { salaryMainId, status: '1', sm: '', checkCreateTime: '2026-03-31 08:00:00' }
  expect(await refusedTo('check-for-next', before, first)).toBe('400 工资表修改后重新提交了，请刷新后再审核。')
  expect(JSON.parse(checkDataBak!)).toMatchObject({
    createUserId: admin.userId,
    user1CheckStatus: 1,
    user2CheckStatus: 2,
    user2CheckSm: '奖金不对',
  })

  // The sheet is waiting for the first checker here, yet the second one's leaving is enough to
  // bring it back to state 3, since the round could no longer be finished.
  await leave(server.db, admin.companyId, second.userId, 'left')
  expect((await one()).checkStatus).toBe(3)
  expect(await submit()).toBe('400 二级审核人已不能审核，请先在工资管理配置中重新选择。')
  await configure({ check_user_1: first.userId })
  expect(await submit()).toBe('200 ')
  // Whoever lost the right is as good as gone.
  await admin.ok('/api/user/change-company-user-role', { userId: first.userId, roleId: 0 })
  // The pending audit ends as it did for the member who left. The next submission is answered as
  // if no first checker had been configured, though the setting still holds his id.
  expect(await decide(first, '1')).toBe(outOfTurn)
  expect((await one()).checkStatus).toBe(3)
  expect(await submit()).toBe('400 请先在工资管理配置中选择审核人。')
})

it('shows a checker the sheets that name him, with what was changed before, and nothing else', async () => {
  const { sheetOf, sheet, rowsOf, sheets, refusedTo, pay, template, tplId, admin } = company
  // This sheet is never submitted, so it names no checker and must stay out of his reach in all
  // that follows.
  const hidden = await sheetOf([pay('李四', '9000')], { yyyyMM: '2026-02' })
  const salaryMainId = await sheetOf([pay('张三', '1000'), pay('李四', '2000')])
  expect(await refusedTo('query', {}, first)).toBe('403 您没有这项操作的权限')
  const [row] = await rowsOf(salaryMainId)
  await admin.ok('/api/salary/check-for-submit', { salaryMainId })
  // The edit lies between two submissions, which gives the second audit an earlier amount to
  // compare with.
  await admin.ok('/api/salary/detail-update', { ...row, c06: '1100' })
  await admin.ok('/api/salary/check-for-submit', { salaryMainId })

  expect((await sheets({}, first)).map((found) => found.salaryMainId)).toEqual([salaryMainId])
  const compare = (compareMainIds: unknown, member = first) =>
    member.ok<{ salaryDetailList: SalaryDetail[] }>('/api/salary/check-query', { salaryMainId, compareMainIds })
  const amounts = ({ salaryDetailList }: { salaryDetailList: SalaryDetail[] }) =>
    salaryDetailList.map(({ employeeName, c06, sfgzJe }) => `${employeeName} ${c06} ${sfgzJe}`)
  // A changed row comes twice, first as it is now and then as it was: 1100, then 1000. The
  // unchanged row comes once.
  expect(amounts(await compare('shenpi'))).toEqual(['张三 1100 1100', '张三 1000 1000', '李四 2000 2000'])
  // Given sheet ids instead of a word, the rows of those sheets are listed beside the sheet's own:
  // two of its own and the one with 9000.
  expect(amounts(await compare([hidden], admin))).toEqual(['张三 1100 1100', '李四 2000 2000', '李四 9000 9000'])
  expect(amounts(await sheet(salaryMainId, {}, first))).toHaveLength(2)

  // The message leaves open whether the sheet exists, so a checker can't find out by trying ids.
  // It also answers a comparison of his own sheet with a hidden one.
  const foreign = '400 该工资表不存在，或者您不能查看'
  const cases: [path: string, fields: object, answer: string][] = [
    ['detail-query', { salaryMainId: hidden }, foreign],
    ['get-by-id', { salaryMainId: hidden }, foreign],
    ['check-query', { salaryMainId, compareMainIds: hidden }, foreign],
    ['balance-list', { salaryMainId: hidden, balanceIds: 7 }, foreign],
    ['template-list', {}, '200 '],
    ['check-list-salary-main-by-tpl-id', { tplId, tplIdCheckCode: template.checkcode }, '200 '],
    ['detail-update', { ...row, c06: '1' }, '403 您没有这项操作的权限'],
    ['stat-list', {}, '403 您没有这项操作的权限'],
    ['update-lock-status', { salaryMainId, lockStatus: 1 }, '403 您没有这项操作的权限'],
  ]
  // The path is compared along with the answer so that a failing case names itself.
  for (const [path, fields, answer] of cases) expect([path, await refusedTo(path, fields, first)]).toEqual([path, answer])
})

it('shows what has changed since the last checker agreed, however often it was saved or refused', async () => {
  const { sheetOf, rowsOf, refusedTo, pay, admin } = company
  await configure({ check_user_1: first.userId, check_user_2: second.userId })
  const salaryMainId = await sheetOf([pay('张三', '3000'), pay('李四', '3000')])
  // The row is read again before each change, so that a later save builds on the one before and
  // doesn't bring back old values.
  const change = async (name: string, fields: object) => {
    const row = (await rowsOf(salaryMainId)).find(({ employeeName }) => employeeName === name)!
    await admin.ok('/api/salary/detail-update', { ...row, ...fields })
  }
  const submit = () => admin.ok('/api/salary/check-for-submit', { salaryMainId })
  const decide = (member: TestMember, status: string) => refusedTo('check-for-next', { salaryMainId, status, sm: '核对' }, member)
  const seen = async () => {
    const { salaryDetailList } = await first.ok<SalarySheet>('/api/salary/check-query', { salaryMainId, compareMainIds: 'shenpi' })
    return salaryDetailList.map(({ employeeName, sfgzJe, isAdded }) => `${employeeName}${sfgzJe}${isAdded ? '新' : ''}`).join()
  }

  await change('张三', { smsMobile: '13900000001' })
  await submit()
  // At the first submission there is nothing earlier to compare with, so each row comes once.
  expect(await seen()).toBe('张三3000,李四3000')
  await change('张三', pay('张三', '30000'))
  // A second save of the same row, which leaves the pay alone, must not make 30000 the amount to
  // compare with; 3000 still has to show.
  await change('张三', { smsMobile: '13900000002' })
  await admin.ok('/api/salary/detail-create', { salaryMainId, ...pay('王五', '1') })
  await submit()
  const changes = '张三30000,张三3000,李四3000,王五1新'
  expect(await seen()).toBe(changes)
  await decide(first, '1')
  // The array is evaluated in order, so the changes are read before and after the second checker's
  // refusal. Neither the first approval alone nor the refusal settles them.
  expect([await seen(), await decide(second, '2'), await seen()]).toEqual([changes, '200 ', changes])
  await change('王五', pay('王五', '2'))
  await submit()
  await decide(first, '1')
  await decide(second, '1')
  // Once both have agreed, the sheet as it stands is what later changes are measured by: no old
  // amounts are left, and the added row has lost its mark.
  expect(await seen()).toBe('张三30000,李四3000,王五2')
})
