import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import type { SalarySmsStatus } from '@/api/salary'
import { startTestServer, type TestServer } from '../../testing'
import { salaryCompany } from '../../testing/salaryCompany'

let server: TestServer

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

it('sends each statement once, and gives back what the gateway refuses', async () => {
  const { sheetOf, rowsOf, pay, ok, refusedTo } = await salaryCompany(server)
  const mobiles = ['13900000001', '13900000002', '']
  const salaryMainId = await sheetOf(['张三', '李四', '王五'].map((name, index) => pay(name, '1000.5', { smsMobile: mobiles[index] })))
  const rows = await rowsOf(salaryMainId)
  await ok('/api/salary/update-gzt-bzu', { salaryMainId, gztBzu: '有问题请找财务' })

  const text = '【小店】张三，2026-03实发工资1000.50元。有问题请找财务'
  const asked = { salaryMainId, salaryDetailId: rows[0].salaryDetailId, employeeName: '别人', sfgz: '1' }
  expect(await ok('/api/salary/sms-preview', asked)).toMatchObject({ smsDemo: text, salaryMain: { ffgztBzu: '有问题请找财务' } })

  const sent: string[] = []
  server.services.sms.send = async (mobile, words) => {
    if (mobile === mobiles[1]) throw new Error('no such number')
    await Promise.resolve(sent.push(`${mobile} ${words}`))
  }
  const sending = { salaryMainId, salaryDetailIds: rows.map(({ salaryDetailId }) => salaryDetailId).join(), requestKey: 'one' }
  expect(await Promise.all([refusedTo('sms-send', sending), refusedTo('sms-send', sending)])).toEqual(['200 ', '200 '])
  await vi.waitFor(async () => {
    const status = await ok<SalarySmsStatus[]>('/api/salary/sms-send-status-read')
    expect(status.map((row) => `${row.employeeName} ${row.status}`)).toEqual(['张三 已发送', '李四 发送失败', '王五 无手机号'])
  })
  expect(sent).toEqual([`${mobiles[0]} ${text}`])
  expect((await rowsOf(salaryMainId)).map(({ smsTime }) => smsTime !== '')).toEqual([true, false, false])
  expect(await ok('/api/company-order/get-sms-ye')).toBe(99)
})
