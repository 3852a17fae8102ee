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
  const made = await ok('/api/salary/template-create', { ...form(template), tplMc: '计件工资表', isAvalible: 0 })
  const read = await ok<SalaryTemplate>('/api/salary/template-get-by-id', made)
  expect(read).toMatchObject({ tplMc: '计件工资表', isAvalible: 1 })
  expect(columnsOf(read)).toEqual(columnsOf(template))

  const stranger = await server.newCompany()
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
  for (const [fields, msg] of cases)
    expect([fields, await refusedTo('template-update', { ...form(template), ...fields })]).toEqual([fields, `400 ${msg}`])
  expect(await refusedTo('template-update', { ...form(template), companyId: stranger.companyId }, stranger)).toBe(
    '400 该工资模板不存在，请刷新后再试',
  )
  expect(await refusedTo('template-list', { companyId: admin.companyId }, stranger)).toBe('403 您不是这家公司的成员')
})

it('gives a company from before there was pay its first template, once', async () => {
  const { admin, ok, tplId } = company
  await server.db.delete(salaryTemplate).where(eq(salaryTemplate.tplId, tplId))
  await server.db.update(companies).set({ hasPay: false }).where(eq(companies.companyId, admin.companyId))
  const list = () => ok<SalaryTemplate[]>('/api/salary/template-list')
  const [first] = await list()
  expect(first.tplMc).toBe('月工资表')
  await ok('/api/salary/template-remove', { tplId: first.tplId })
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

  expect([await change('insert', 'c02'), await change('insert', 'c01')]).toEqual(['200 ', '200 '])
  expect(await codes()).toBe('c08 c01 c07 c02 c03 c04 c05 c06')
  // The editor has been open since before that.
  await ok(
    '/api/salary/template-update',
    form(template, (columns) => [...columns].reverse()),
  )
  expect(await codes()).toBe('c06 c05 c04 c03 c02 c01 c08 c07')

  await sheetOf([pay('张三', '1000', { c07: '1' })])
  const used = '400 该项已被使用，不能删除，可以取消启用。'
  expect([await change('delete', 'c04'), await change('delete', 'c06'), await change('delete', 'c07')]).toEqual([used, used, used])
  expect([await change('delete', 'c08'), await change('insert', 'c07')]).toEqual(['200 ', '200 '])
  expect(await codes()).toBe('c06 c05 c04 c03 c02 c01 c08 c07')
  expect(await refusedTo('template-remove', { tplId })).toBe('400 已有工资表正在使用这个工资模板，不能删除！')
})

it('pays by the columns that the template names now, but for locked sheets', async () => {
  const { template, ok, sheetOf, sheets, pay, refusedTo } = company
  const locked = await sheetOf([pay('张三', '1000', { c02: '7' })])
  const open = await sheetOf([pay('张三', '1000', { c02: '7' })])
  await ok('/api/salary/update-lock-status', { salaryMainId: locked, lockStatus: 1 })
  await ok('/api/salary/template-update', { ...form(template), sfgzColName: 'c02' })
  expect((await sheets()).map(({ salaryMainId, sfgzJe }) => [salaryMainId, sfgzJe])).toEqual([
    [open, 7],
    [locked, 1000],
  ])
  expect(await refusedTo('remove', { salaryMainId: locked })).toBe('400 工资表已锁定，请先解锁再修改。')
})

it('pays by a changed formula from the next sheet on', async () => {
  const { template, tplId, ok, sheetOf, sheets, pay } = company
  const salaryMainId = await sheetOf([pay('张三', '5010')])
  const less = (columns: SalaryColumn[]) => columns.map((each) => (each.colname === 'c06' ? { ...each, f: 'c03-c04-c05-100' } : each))
  await ok('/api/salary/template-update', form(template, less))
  await ok('/api/salary/recalculate-gzt-balance-sl', { salaryMainId })
  for (const copyLast of ['2', '3']) await ok('/api/salary/create', { tplId, copyLast, yyyyMM: `2026-0${copyLast}`, name: '工资', bzu: '' })
  expect((await sheets()).map(({ sfgzJe }) => sfgzJe)).toEqual([4910, 5010, 4910])
})
