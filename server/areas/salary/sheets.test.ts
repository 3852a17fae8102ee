import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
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

it('begins with a template of the company, and adds up what the rows of a sheet pay', async () => {
  const { template, sheetOf, sheets, pay, rowsOf, refusedTo } = company
  expect(template).toMatchObject({ tplMc: '月工资表', yfgzColname: 'c03', sfgzColname: 'c06', yvDept: '11', salaryUsedCount: 0 })
  expect(Object.keys(template).filter((key) => key.startsWith('config'))).toEqual(
    ['C01', 'C02', 'C03', 'C04', 'C05', 'C06'].map((c) => `config${c}`),
  )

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
  expect(await refusedTo('detail-create', { salaryMainId, ...pay('王五', 'Infinity') })).toBe('400 基本工资必须是数值，最多2位小数')
})
