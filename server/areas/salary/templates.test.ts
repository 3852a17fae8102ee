/*
 * Checks the routes for pay templates and what a changed template does to sheets that exist
 * already. Tests read a template, turn it into the editor's form, change columns or fields and
 * send it back, then look at the columns, totals or refusals that follow. The server is shared by
 * all tests and the company is new for each, since many tests alter its template. Totals are
 * chosen so that old and new formulas give different amounts.
 */
import { eq } from 'drizzle-orm'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { SalaryColumn, SalaryTemplate } from '@/api/salary'
import { columnsOf } from '@/utils/salaryColumns'
import { company as companies } from '../../db/companies'
import { salaryTemplate } from '../../db/salary'
import { startTestServer, type TestServer } from '../../testing'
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

/** As the editor sends a template that it has read. */
const form = (template: SalaryTemplate, change: (columns: SalaryColumn[]) => SalaryColumn[] = (columns) => columns) => ({
  tplId: template.tplId,
  tplMc: template.tplMc,
  tplBzu: template.tplBzu,
  yvDept: template.yvDept,
  checkcode: template.checkcode,
  yfgzColName: template.yfgzColname,
  sfgzColName: template.sfgzColname,
  colItems: JSON.stringify(change(columnsOf(template))),
})

/**
 * A plain column that is switched on and holds numbers; a test gives only what should differ.
 */
const column = (colname: string, fields: object = {}) => ({
  colname,
  t: colname,
  y: 1,
  v: 1,
  r: 0,
  n: 1,
  inline: 0,
  f: '',
  def: '',
  m: 0,
  ...fields,
})

it('takes what the editor sends and refuses what its rules refuse', async () => {
  const { template, refusedTo, ok, admin } = company
  // The form still has the tplId of the first template and asks for isAvalible 0. The answer is a
  // new template all the same, and it is switched on.
  const made = await ok('/api/salary/template-create', { ...form(template), tplMc: '计件工资表', isAvalible: 0 })
  const read = await ok<SalaryTemplate>('/api/salary/template-get-by-id', made)
  expect(read).toMatchObject({ tplMc: '计件工资表', isAvalible: 1 })
  expect(columnsOf(read)).toEqual(columnsOf(template))

  const stranger = await server.newCompany()
  // Each case spoils a form that would otherwise be accepted. Codes are compared with their case,
  // so C06 isn't c06. The two short lists of columns lack c03 and c06 as well, which shows that
  // repeated codes and bad formulas are reported before missing pay columns.
  const cases: [fields: object, msg: string][] = [
    [{ tplMc: '' }, '名称不能为空'],
    [{ tplMc: '<b>' }, '输入的内容有不合规的字符。'],
    [{ yfgzColName: '' }, '应发工资编号不能为空'],
    [{ sfgzColName: 'C06' }, '请使用列表中存在且己启用的列名'],
    [form(template, (columns) => columns.map((each) => ({ ...each, y: 0 }))), '请使用列表中存在且己启用的列名'],
    [{ colItems: JSON.stringify([column('c01'), column('c01')]) }, '列名不能重复'],
    [{ colItems: JSON.stringify([column('c01', { f: 'alert(1)' })]) }, '公式只允许以c开头的列名及四则运算符号'],
    [{ tplId: 1, checkcode: '' }, '系统模板不能修改，请另存为自己的模板。'],
  ]
  // The fields are put on both sides so that a failure shows which case it was.
  for (const [fields, msg] of cases)
    expect([fields, await refusedTo('template-update', { ...form(template), ...fields })]).toEqual([fields, `400 ${msg}`])
  // Under his own company the stranger is told that the template doesn't exist. Under the other
  // company's id he is already stopped as no member of it.
  expect(await refusedTo('template-update', { ...form(template), companyId: stranger.companyId }, stranger)).toBe(
    '400 该工资模板不存在，请刷新后再试',
  )
  expect(await refusedTo('template-list', { companyId: admin.companyId }, stranger)).toBe('403 您不是这家公司的成员')
})

it('gives a company from before there was pay its first template, once', async () => {
  const { admin, ok, tplId } = company
  // Without a template and with hasPay false, the company looks like one that pay has never been
  // set up for. Reading the list is what creates the first template.
  await server.db.delete(salaryTemplate).where(eq(salaryTemplate.tplId, tplId))
  await server.db.update(companies).set({ hasPay: false }).where(eq(companies.companyId, admin.companyId))
  const list = () => ok<SalaryTemplate[]>('/api/salary/template-list')
  const [first] = await list()
  expect(first.tplMc).toBe('月工资表')
  await ok('/api/salary/template-remove', { tplId: first.tplId })
  // The list stays empty after the removal. If a missing template were reason enough, the company
  // would get a new one here.
  expect(await list()).toEqual([])
})

it('never gives a column another code, and keeps those that something names', async () => {
  const { template, tplId, refusedTo, ok, sheetOf, pay } = company
  const change = (insertOrDelete: string, colName: string) =>
    refusedTo('template-insert-or-delete-item', { tplId, insertOrDelete, colName })
  const codes = async () =>
    columnsOf(await ok<SalaryTemplate>('/api/salary/template-get-by-id', { tplId }))
      .map(({ colname }) => colname)
      .join(' ')

  // A new column goes in front of the one named and takes a free code: c07 before c02, then c08
  // before c01. The existing columns keep theirs, because rows and formulas refer to them by code.
  expect([await change('insert', 'c02'), await change('insert', 'c01')]).toEqual(['200 ', '200 '])
  expect(await codes()).toBe('c08 c01 c07 c02 c03 c04 c05 c06')
  // The editor has been open since before that.
  await ok(
    '/api/salary/template-update',
    form(template, (columns) => [...columns].reverse()),
  )
  // The form knew only the six first columns. The two added meanwhile aren't dropped but follow at
  // the end, in the order in which they stood.
  expect(await codes()).toBe('c06 c05 c04 c03 c02 c01 c08 c07')

  await sheetOf([pay('张三', '1000', { c07: '1' })])
  const used = '400 该项已被使用，不能删除，可以取消启用。'
  // Each is held by something else: c04 by a formula, c06 as the column of the pay, c07 by the
  // value 1 in a row.
  expect([await change('delete', 'c04'), await change('delete', 'c06'), await change('delete', 'c07')]).toEqual([used, used, used])
  // Nothing names c08, so it can go. Its code is free again, and the column inserted before c07
  // gets it.
  expect([await change('delete', 'c08'), await change('insert', 'c07')]).toEqual(['200 ', '200 '])
  expect(await codes()).toBe('c06 c05 c04 c03 c02 c01 c08 c07')
  expect(await refusedTo('template-remove', { tplId })).toBe('400 已有工资表正在使用这个工资模板，不能删除！')
})

it('lets lists follow when other columns hold the pay, but for those that are locked, booked, passed or waiting', async () => {
  const { template, tplId, ok, sheetOf, sheets, rowsOf, pay, cash, admin } = company
  const checker = await server.newMember(admin.companyId, ['502100'])
  await admin.configure('ccc_salary_jsons', { need_check: 0, check_user_1: checker.userId, check_user_2: '' })
  const people = [pay('张三', '4000'), pay('李四', '4000', { c02: '7' })]
  // Each entry brings a new sheet into one state, and the sheet is named after it, so the totals
  // below can be read by state.
  const reach: Record<string, (salaryMainId: number) => unknown> = {
    open: () => {},
    locked: (salaryMainId) => ok('/api/salary/update-lock-status', { salaryMainId, lockStatus: 1 }),
    waiting: (salaryMainId) => ok('/api/salary/check-for-submit', { salaryMainId }),
    async passed(salaryMainId) {
      await ok('/api/salary/check-for-submit', { salaryMainId })
      await checker.ok('/api/salary/check-for-next', { companyId: admin.companyId, salaryMainId, status: '1' })
    },
    async booked(salaryMainId) {
      const [{ salaryDetailId }] = await rowsOf(salaryMainId)
      const entry = { accountId: cash, dmBalanceKmId: 5400001, balanceRq: '2026-04-10' }
      await ok('/api/salary/balance-batch-create', { salaryMainId, salaryDetailIds: salaryDetailId, ...entry })
    },
  }
  // One after the other, because booking and checking must be finished before the template
  // changes.
  for (const [name, work] of Object.entries(reach)) await work(await sheetOf(people, { name }))

  // For 4000 in c06, c09 is 40 and the empty c07 counts as nothing, so c08 is 3960. The formula of
  // c08 names c09, which stands after it, so the order of columns can't be the order of working
  // out.
  const takeHome = form(template, (columns) => [
    ...columns,
    column('c07') as SalaryColumn,
    column('c08', { f: 'c06-c09-c07' }) as SalaryColumn,
    column('c09', { f: 'c06*0.01' }) as SalaryColumn,
  ])
  const change = { ...takeHome, sfgzColName: 'c08' }
  const pays = async () =>
    Object.fromEntries((await sheets()).map(({ salaryMc, sfgzJe, checkStatus }) => [salaryMc, [sfgzJe, checkStatus]]))
  const kept = { locked: [8000, null], waiting: [8000, 0], passed: [8000, 1], booked: [8000, null] }
  // The preview lists only the open sheet, with each total before and after: 2 × 3960 = 7920. The
  // totals read next are still the old ones, as nothing has been stored yet.
  expect(await ok('/api/salary/template-pay-changes', change)).toEqual([
    { salaryYyyyMm: '2026-03', salaryMc: 'open', yfgzJe: [8000, 8000], sfgzJe: [8000, 7920] },
  ])
  expect(await pays()).toEqual({ ...kept, open: [8000, null] })
  await ok('/api/salary/template-update', change)
  // The open sheet has followed to 7920. The other four keep 8000 and their check status.
  expect(await pays()).toEqual({ ...kept, open: [7920, null] })

  // Also when they are worked on again.
  const { locked, passed } = Object.fromEntries((await sheets()).map(({ salaryMc, salaryMainId }) => [salaryMc, salaryMainId]))
  await ok('/api/salary/update-lock-status', { salaryMainId: locked, lockStatus: 0 })
  // Unlocking or editing doesn't bring the new pay column into these sheets. 王五 adds his full 100,
  // which makes 8100, where c08 would have given him 99. The sheet that had passed goes to status
  // 3 through the edit.
  for (const salaryMainId of [locked, passed]) {
    const [row] = await rowsOf(salaryMainId)
    await ok('/api/salary/detail-update', { ...row, smsMobile: '13900000001' })
    await ok('/api/salary/detail-create', { salaryMainId, ...pay('王五', '100') })
  }
  expect(await pays()).toEqual({ ...kept, open: [7920, null], locked: [8100, null], passed: [8100, 3] })

  // A column without a formula: who has nothing in it gets what he got.
  const bonus = { ...form(await ok<SalaryTemplate>('/api/salary/template-get-by-id', { tplId })), sfgzColName: 'c02' }
  await ok('/api/salary/template-update', bonus)
  // Now c02 holds the pay, and only 李四 has something in it, 7. In the open sheet 张三 keeps 3960,
  // which makes 3967. In the unlocked one 张三 keeps 4000 and 王五 100, which makes 4107.
  expect(await pays()).toMatchObject({ open: [3967, null], locked: [4107, null], booked: [8000, null] })
  await sheetOf([], { name: 'booked', copyLast: '2', yyyyMM: '2026-04' })
  // The copy of the booked sheet follows the new template, although the sheet itself didn't: 4000
  // for 张三 and 7 for 李四.
  expect((await sheets())[0]).toMatchObject({ salaryYyyyMm: '2026-04', sfgzJe: 4007 })
})

it('pays by a changed formula from the next sheet on', async () => {
  const { template, tplId, ok, sheetOf, sheets, pay } = company
  const salaryMainId = await sheetOf([pay('张三', '5010')])
  // Only the formula of c06 changes; it takes off 100 more.
  const less = (columns: SalaryColumn[]) => columns.map((each) => (each.colname === 'c06' ? { ...each, f: 'c03-c04-c05-100' } : each))
  await ok('/api/salary/template-update', form(template, less))
  await ok('/api/salary/recalculate-gzt-balance-sl', { salaryMainId })
  for (const copyLast of ['2', '3']) await ok('/api/salary/create', { tplId, copyLast, yyyyMM: `2026-0${copyLast}`, name: '工资', bzu: '' })
  // The sheet from before stays at 5010, even after the call to recalculate. Both new ones come to
  // 5010 - 100 = 4910, whichever way they were copied.
  expect((await sheets()).map(({ sfgzJe }) => sfgzJe)).toEqual([4910, 5010, 4910])
})

it('refuses formulas that can’t be worked out, whoever sends them', async () => {
  const { template, refusedTo } = company
  // The code c1 is not c01, so the formula names a column that doesn't exist. With n at 0 the
  // column holds no numbers, and the same formula is let through.
  const wrong = (f: string, more: object = {}) =>
    form(template, (columns) => columns.map((each) => (each.colname === 'c04' ? { ...each, f, ...more } : each)))
  const missing = '400 c04 社保公积金：公式中的c1不存在'
  expect([
    await refusedTo('template-update', wrong('c1*0.08')),
    await refusedTo('template-create', wrong('c1*0.08')),
    await refusedTo('template-update', wrong('c1*0.08', { n: 0 })),
  ]).toEqual([missing, missing, '200 '])
})

it('lets nobody store what was worked out by formulas of before', async () => {
  const { template, ok, sheet, sheetOf, refusedTo, pay } = company
  const salaryMainId = await sheetOf([pay('张三', '5000')])
  const read = await sheet(salaryMainId)
  const templateTime = read.salaryTemplate.lastupdateTime
  // Five seconds ahead, so that the time surely differs from the one that was read just before.
  await server.db.update(salaryTemplate).set({ lastupdateTime: new Date(Date.now() + 5000) })
  const stale = '409 工资模板已有新的修改，请核对按新公式算出的金额后再保存'
  const [row] = read.salaryDetailList
  const now = (await ok<SalaryTemplate>('/api/salary/template-get-by-id', { tplId: template.tplId })).lastupdateTime
  // With the old time, a new row or a changed amount is refused, but a new phone number is
  // accepted, as it changes no amount. With the time read afresh, a new row is accepted too.
  expect([
    await refusedTo('detail-create', { salaryMainId, templateTime, ...pay('李四', '5000') }),
    await refusedTo('detail-update', { ...row, templateTime, c01: '6000' }),
    await refusedTo('detail-update', { ...row, templateTime, smsMobile: '13900000001' }),
    await refusedTo('detail-create', { salaryMainId, templateTime: now, ...pay('李四', '5000') }),
  ]).toEqual([stale, stale, '200 ', '200 '])
})

it('pays nothing any more for what has been switched off, in new lists and to new people', async () => {
  const { template, ok, sheetOf, rowsOf, pay } = company
  const before = await sheetOf([pay('张三', '4500', { c01: '4000', c02: '500' })])
  // c02 and c03 are switched off, and c02 gets a default of 300 that must not be paid to anybody.
  const off = (columns: SalaryColumn[]) =>
    columns.map((each) => ({
      ...each,
      ...(['c02', 'c03'].includes(each.colname) && { y: 0 as const }),
      def: each.colname === 'c02' ? '300' : '',
    }))
  // The gross pay moves to c06, since a column that is switched off can't be chosen for it.
  await ok('/api/salary/template-update', { ...form(template, off), yfgzColName: 'c06' })
  const next = await sheetOf([], { copyLast: '2', yyyyMM: '2026-04' })
  await ok('/api/salary/detail-insert-up', { salaryMainId: next, salaryDetailId: (await rowsOf(next))[0].salaryDetailId })
  const paid = async (salaryMainId: number) => (await rowsOf(salaryMainId)).map(({ c02, c03, sfgzJe }) => [c02, c03, sfgzJe])
  // The old sheet keeps its 4500. In the new one 张三 loses the 500 of c02 and gets 4000; c03 is
  // still worked out, although it is off. The blank row above him gets nothing, not even the
  // default of 300.
  expect([await paid(before), await paid(next)]).toEqual([
    [['500', '4500', 4500]],
    [
      ['', '', 0],
      ['', '4000.00', 4000],
    ],
  ])
})
