/*
 * Checks the pay sheet routes through a running test server: making and copying sheets, size
 * limits, order and search of rows, stale changes, locks and statistics. One server serves all
 * tests, while each test gets a company of its own, so sheets of one test don't turn up in the
 * next. Expected refusals are written as status and message in one text, with '200 ' for a request
 * that was accepted. Where a case needs thousands of rows or another date, the tests write to the
 * database directly.
 */
import { eq } from 'drizzle-orm'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { SalaryMain, SalaryStat, SalaryStatDetails } from '@/api/salary'
import { salaryDetail, salaryMain } from '../../db/salary'
import { startTestServer, type TestMember, type TestServer } from '../../testing'
import { salaryCompany, type SalaryCompany } from '../../testing/salaryCompany'

let server: TestServer
let company: SalaryCompany

beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  company = await salaryCompany(server)
})
afterAll(() => server.stop())

it('begins with a template of the company, and adds up what the rows of a sheet pay', async () => {
  const { template, sheetOf, sheets, pay, rowsOf, refusedTo } = company
  expect(template).toMatchObject({ tplMc: '月工资表', yfgzColname: 'c03', sfgzColname: 'c06', yvDept: '11', salaryUsedCount: 0 })
  // Compares the whole list of keys, since toMatchObject would let a seventh column pass
  // unnoticed.
  expect(Object.keys(template).filter((key) => key.startsWith('config'))).toEqual(
    ['C01', 'C02', 'C03', 'C04', 'C05', 'C06'].map((c) => `config${c}`),
  )

  // The total of the sheet has to be 1000.1 + 2000.2 = 3000.3, with both people counted.
  const salaryMainId = await sheetOf([pay('张三', '1000.1'), pay('李四', '2000.2', { deptName: '财务部' })])
  expect(await sheets()).toMatchObject([
    {
      salaryMainId,
      salaryYyyyMm: '2026-03',
      gztSl: 2,
      sfgzJe: 3000.3,
      balanceSl: 0,
      checkStatus: null,
      checkUserId: null,
      sdgzbUserid: 0,
      checkDataBak: null,
    },
  ])
  // Columns with nothing in them come as empty text, even c40, which the template doesn't have.
  expect(await rowsOf(salaryMainId)).toMatchObject([
    {
      employeeName: '张三',
      c01: '1000.1',
      c02: '',
      c40: '',
      sfgzJe: 1000.1,
      balanceId: 0,
      smsTime: '',
      viewCheckType: 0,
      salaryYyyyMm_forshow: '2026-03',
    },
    { employeeName: '李四', deptName: '财务部' },
  ])
  // Number('Infinity') is a number to JavaScript, so a check for NaN alone would let this amount
  // in.
  expect(await refusedTo('detail-create', { salaryMainId, ...pay('王五', 'Infinity') })).toBe('400 基本工资必须是数值，最多2位小数')
})

it('copies people, or what they get, too, from the last sheet that fits', async () => {
  const { ok, tplId, sheetOf, sheets, rowsOf, pay } = company
  // The second template has a default of 50 in c01 and a division by zero in c02. The copies below
  // show that such a result stays empty and doesn't disturb the pay.
  const other = await ok('/api/salary/template-create', {
    tplMc: '奖金表',
    tplBzu: '',
    yvDept: '11',
    yfgzColName: 'c01',
    sfgzColName: 'c01',
    colItems: JSON.stringify([
      { colname: 'c01', t: '奖金', y: 1, v: 1, r: 0, n: 1, inline: 0, f: '', def: '50', m: 0 },
      { colname: 'c02', t: '每天', y: 1, v: 1, r: 1, n: 1, inline: 0, f: 'c01/0', def: '', m: 0 },
    ]),
  })
  await sheetOf([pay('张三', '1000', { deptName: '财务部', smsMobile: '13900000001' })], { yyyyMM: '2026-01' })
  await sheetOf([{ employeeName: '李四', c01: '300' }], { ...other, yyyyMM: '2026-02' })
  // Each copy is removed again, or the next call could take it for the last sheet. Its month,
  // 2020-01, lies before the sheets it copies from, so "last" doesn't mean last before the new
  // month.
  const copied = async (fields: object) => {
    const salaryMainId = await sheetOf([], { yyyyMM: '2020-01', ...fields })
    const rows = await rowsOf(salaryMainId)
    await ok('/api/salary/remove', { salaryMainId })
    return rows.map(({ employeeName, deptName, smsMobile, c01, c02, sfgzJe }) =>
      [employeeName, deptName, smsMobile, c01, c02, sfgzJe].join(),
    )
  }
  // Way 3 looks for the same template: it takes January with its amounts, although February is
  // newer.
  expect(await copied({ tplId, copyLast: '3' })).toEqual(['张三,财务部,13900000001,1000,,1000'])
  // Way 2 takes the newest sheet, February. That one has another template, so only the person
  // comes along and the 300 in c01 does not.
  expect(await copied({ tplId, copyLast: '2' })).toEqual(['李四,,,,,0'])
  // With the same template on both sides, way 2 brings the 300 too.
  expect(await copied({ ...other, copyLast: '2' })).toEqual(['李四,,,300,,300'])
  // Way 1 copies the person only, and c01 starts from the template's default of 50.
  expect(await copied({ ...other, copyLast: '1' })).toEqual(['李四,,,50,,50'])
  expect(await copied({ tplId, copyLast: '0' })).toEqual([])
  expect(await sheets({ beginRq: '2026-02-01', endRq: '2026-02-28' })).toHaveLength(1)
})

it('copies the last sheet of the same name, and of another one where there is none', async () => {
  const { ok, tplId, sheetOf, pay, rowsOf } = company
  const january = await sheetOf([pay('张三', '5000'), pay('李四', '5000')], { yyyyMM: '2026-11', name: '月工资表' })
  const bonus = await sheetOf([pay('张三', '40000')], { yyyyMM: '2026-12', name: '年终奖' })
  // The December sheet is the newest. A sheet of the same name still goes before it, so 月工资表 finds
  // January's, and only 三月工资, a name that no sheet has, falls back to December's.
  const cases = [
    ['月工资表', '2', january],
    ['月工资表', '3', january],
    ['年终奖', '1', bonus],
    ['三月工资', '2', bonus],
  ] as const
  for (const [name, copyLast, copied] of cases)
    expect(await ok<SalaryMain>('/api/salary/sheet-to-copy', { tplId, copyLast, name })).toMatchObject({ salaryMainId: copied })
  const next = await sheetOf([], { yyyyMM: '2027-01', name: '月工资表', copyLast: '2' })
  // Two rows of 5000 prove that the sheet was copied by name; the December one would give a single
  // 40000.
  expect((await rowsOf(next)).map(({ sfgzJe }) => sfgzJe)).toEqual([5000, 5000])
})

it('refuses rows and formulas that would keep everybody waiting, by their length and the number of people', async () => {
  const { ok, sheetOf, refusedTo, pay } = company
  // Columns c02 to c40 each have a formula of 499 characters, 3 for the first c01 and 124 times 4
  // for the rest. The last five columns hold text, as n is 1 only up to c35.
  const columns = Array.from({ length: 40 }, (_, at) => ({
    colname: `c${String(at + 1).padStart(2, '0')}`,
    ...{ t: '项', y: 1, v: 1, r: 0, n: Number(at < 35), inline: 0, f: at ? 'c01' + '/c01'.repeat(124) : '', def: '', m: 0 },
  }))
  const template = { tplMc: '长公式', tplBzu: '', yvDept: '11', yfgzColName: 'c01', sfgzColName: 'c01', colItems: JSON.stringify(columns) }
  const { tplId } = await ok('/api/salary/template-create', template)
  const salaryMainId = await sheetOf([pay('张三', '2')], { tplId })
  // Four texts of 500 characters make exactly 2000. One more character in c40 goes over the limit,
  // an empty c40 stays on it.
  const texts = { c36: '长'.repeat(500), c37: '长'.repeat(500), c38: '长'.repeat(500), c39: '长'.repeat(500) }
  const add = (c40: string) => refusedTo('detail-create', { salaryMainId, employeeName: '李四', ...texts, c40 })
  expect([await add('长'), await add('')]).toEqual(['400 一行的内容合计不能超过2000个字', '200 '])

  // Way 3 copies the last sheet of this template, so the number of people in that sheet decides
  // whether the formulas are too long.
  const next = () => refusedTo('create', { tplId, copyLast: '3', yyyyMM: '2026-04', name: '三月工资', bzu: '' })
  expect(await next()).toBe('200 ')
  const [row] = await server.db.select().from(salaryDetail).where(eq(salaryDetail.salaryMainId, salaryMainId))
  // The id is left out, because the copies inserted below can't share it.
  const { salaryDetailId: _, ...more } = row
  // The call of next above has made a sheet for 2026-04. Moving the big one to May makes it the
  // last again, the one that next copies.
  await server.db.update(salaryMain).set({ salaryYyyyMm: '2026-05' }).where(eq(salaryMain.salaryMainId, salaryMainId))
  // The sheet has two rows by now, the first and the one accepted with an empty c40, so 298 more
  // make 300.
  await server.db.insert(salaryDetail).values(Array.from({ length: 298 }, () => more))
  expect(await next()).toBe('400 工资模板的公式太长，不能用于300人的工资表，请先简化公式')

  const { columns: __, isAdded: ___, ...short } = more
  // 300 and 4700 rows fill the sheet to 5000, and the next single row is refused. Their columns
  // are empty to keep the insert small.
  await server.db.insert(salaryDetail).values(Array.from({ length: 4700 }, () => ({ ...short, columns: {} })))
  expect(await add('')).toBe('400 一张工资表最多5000行，请分成几张')
  // Now 5000 rows hold 3500 characters each, 17.5 million in all. Comparing a small sheet with
  // this one is refused for the amount of content.
  await server.db
    .update(salaryDetail)
    .set({ columns: { c40: '长'.repeat(3500) } })
    .where(eq(salaryDetail.salaryMainId, salaryMainId))
  const other = await sheetOf([pay('张三', '2')], { tplId })
  const compare = { salaryMainId: other, compareMainIds: salaryMainId }
  expect(await refusedTo('check-query', compare)).toBe('400 所选的工资表内容太多，请少选几张')
})

it('keeps rows in the order in which they were put, and finds them by words and ranges', async () => {
  const { ok, sheetOf, rowsOf, pay } = company
  const salaryMainId = await sheetOf([pay('甲', '10', { deptName: '财务部' }), pay('乙', '-0.5'), pay('丙', '300')])
  // A row without a name shows as "-", so the blank row that is inserted can be seen in the order.
  const names = async (filter: object = {}) => (await rowsOf(salaryMainId, filter)).map(({ employeeName }) => employeeName || '-').join('')
  const [first, second, third] = await rowsOf(salaryMainId)
  const change = (path: string, { salaryDetailId }: typeof first, fields: object = {}) =>
    ok(`/api/salary/${path}`, { salaryMainId, salaryDetailId, ...fields })
  // From 甲乙丙, moving 丙 up gives 甲丙乙. Moving 甲 up changes nothing, as it is first already, and the
  // blank row then goes above 乙.
  await change('detail-move', third, { upDown: 'up' })
  await change('detail-move', first, { upDown: 'up' })
  await change('detail-insert-up', second)
  expect(await names()).toBe('甲丙-乙')
  await ok('/api/salary/detail-remove-by-ids', { salaryMainId, salaryDetailIds: first.salaryDetailId })
  await ok('/api/salary/detail-create', { salaryMainId, ...pay('丁', '20', { deptName: '销售部' }) })
  expect(await names()).toBe('丙-乙丁')

  // Left are 丙 with 300, the blank row, 乙 with -0.5 and 丁 with 20. Names parted by a space mean
  // either one, and part of a department's name is enough. A range includes its ends, so 0-20
  // finds 丁, and it may begin below zero: -1-0 finds 乙. A single number is found inside others, as
  // 30 in 300, but only in the column asked for.
  const cases: [filter: object, names: string][] = [
    [{ employeeNames: '丙 丁' }, '丙丁'],
    [{ deptNames: '销售' }, '丁'],
    [{ allKeys: '0-20' }, '丁'],
    [{ allKeys: '-1-0', configItemColName: 'c06' }, '乙'],
    [{ allKeys: '30', configItemColName: 'c06' }, '丙'],
    [{ allKeys: '300', configItemColName: 'c02' }, ''],
  ]
  for (const [filter, found] of cases) expect([filter, await names(filter)]).toEqual([filter, found])
})

it('refuses a row that has been changed since it was read', async () => {
  const { sheetOf, rowsOf, refusedTo, pay, admin } = company
  const other = await server.newMember(admin.companyId, ['8551'])
  const salaryMainId = await sheetOf([pay('张三', '1000')])
  const [{ salaryDetailId, lastupdateTime }] = await rowsOf(salaryMainId)
  // By default the change claims to have read the row at a time that isn't the stored one. Only
  // the third call sends the time that was really read.
  const change = (c02: string, member: TestMember, seen = '2026-03-31 08:00:00') =>
    refusedTo('detail-update', { salaryMainId, salaryDetailId, employeeName: '张三', c02, lastupdateTime: seen }, member)
  const stale = '409 该记录已有新的修改，请刷新后再试'
  // An administrator is refused like anybody else. The calls run one after the other, so the two
  // refused ones have left the row as it was for the third.
  expect([await change('100', other), await change('100', admin), await change('200', other, lastupdateTime)]).toEqual([
    stale,
    stale,
    '200 ',
  ])
  expect((await rowsOf(salaryMainId))[0].c02).toBe('200')
})

it('is unlocked by who has locked it, or by an administrator', async () => {
  const { admin, sheetOf, sheets, refusedTo } = company
  const [one, other] = [await server.newMember(admin.companyId, ['8554']), await server.newMember(admin.companyId, ['8551'])]
  const salaryMainId = await sheetOf()
  const lock = (member: typeof one, lockStatus: 0 | 1) => refusedTo('update-lock-status', { salaryMainId, lockStatus }, member)
  // The order matters, as each call builds on the lock left by the one before. The second member
  // can neither unlock nor take over, and the lock stays with the first.
  expect([await lock(one, 1), await lock(other, 0), await lock(other, 1)]).toEqual([
    '200 ',
    '403 只有锁定人或管理员可以解锁',
    '400 该工资表已被其他人锁定',
  ])
  expect((await sheets())[0].sdgzbUserid).toBe(one.userId)
  // Once the first member has unlocked, the second can lock, and the administrator can undo a lock
  // that is not his own.
  expect([await lock(one, 0), await lock(other, 1), await lock(admin, 0)]).toEqual(['200 ', '200 ', '200 '])
})

it('adds up what everybody got in some months', async () => {
  const { ok, sheetOf, pay, refusedTo } = company
  for (const yyyyMM of ['2026-01', '2026-02', '2026-03'])
    await sheetOf([pay('张三', '1000.1', { deptName: '财务部' }), pay('李四', '2000', { deptName: '财务部' }), pay('张三丰', '1')], {
      yyyyMM,
    })
  // This sheet is made invalid by isAvailable 0. If it still counted, 张三 would have three payments
  // in the sums below.
  const salaryMainId = await sheetOf([pay('张三', '9')], { yyyyMM: '2026-02' })
  expect(await refusedTo('update', { salaryMainId, yyyyMM: '2026-02', name: '作废', bzu: '', isAvailable: 0 })).toBe('200 ')

  const months = { beginYyyyMm: '2026-02', endYyyyMm: '2026-03' }
  const groups = async (fields: object) =>
    (await ok<SalaryStat[]>('/api/salary/stat-list', { ...months, ...fields })).map(
      ({ deptName, employeeName, salaryCount, sfgzJe, c01 }) => [deptName, employeeName, salaryCount, sfgzJe, c01].join(),
    )
  // February and March give 张三 twice 1000.1 and 李四 twice 2000. 张三丰 has no department, so his line
  // begins with a comma.
  expect(await groups({})).toEqual(['财务部,张三,2,2000.2,2000.2', '财务部,李四,2,4000,4000', ',张三丰,2,2,2'])
  // The department has four payments: 2 × (1000.1 + 2000) = 6000.2. Words may be parted by a
  // Chinese comma, and one that fits nothing does no harm.
  expect(await groups({ groupByDept: 'group_by_dept', deptName: '销售，财务' })).toEqual(['财务部,,4,6000.2,6000.2'])
  // The text .* is looked for as it stands; taken as a pattern, it would find everybody.
  expect(await groups({ employeeName: '.*，李' })).toEqual(['财务部,李四,2,4000,4000'])
  const details = async (fields: object) =>
    (await ok<SalaryStatDetails>('/api/salary/stat-detail', { employeeName: '张三', ...fields })).data.map(
      (row) => `${row.salaryYyyyMm_forshow} ${row.employeeName}`,
    )
  // With equals, 张三丰 is left out; without a queryType, as in the next call, part of a name is
  // enough.
  expect(await details({ ...months, queryType: 'equals' })).toEqual(['2026-03 张三', '2026-02 张三'])
  expect(await details({ beginYyyyMm: '2026-03', endYyyyMm: '2026-03' })).toEqual(['2026-03 张三', '2026-03 张三丰'])
  expect(await details({ beginYyyyMm: '2026-03', employeeName: '', withoutDept: 1 })).toEqual(['2026-03 张三丰'])
  // Only one row is returned, but the sums cover all six that fit: 2 × (1000.1 + 2000 + 1) =
  // 6002.2.
  expect(await ok('/api/salary/stat-detail', { ...months, countLimit: 1 })).toMatchObject({
    data: [{ sfgzJe: 1000.1 }],
    hasMore: true,
    sums: { salaryCount: 6, sfgzJe: 6002.2, c01: 6002.2 },
  })
})
