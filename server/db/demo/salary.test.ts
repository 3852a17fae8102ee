/*
 * Signs in to the demonstration company and checks that its planted salary sheets agree with its
 * journal, through the same requests that the pages use.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { AccountBalance } from '@/api/journal'
import type { SalaryMain, SalarySheet } from '@/api/salary'
import { startTestServer, type TestServer } from '../../testing'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

it('pays what the journal says, and leaves the last sheet to be checked', async () => {
  const visitor = await server.visitor()
  await visitor.post('/api/user-login/loginByDemo')
  const ask = <T>(path: string, fields: object = {}) => visitor.ok<T>(path, { companyId: 1, ...fields })
  // Relies on the newest sheet coming first: that one waits for its check, and the five others are
  // paid.
  const [waiting, ...paid] = (await ask<{ data: SalaryMain[] }>('/api/salary/query')).data
  expect(waiting).toMatchObject({ checkStatus: 0, balanceSl: 0, gztSl: 12 })
  expect((await ask<{ data: object[] }>('/api/shenpi/list-will-salary-check')).data).toMatchObject([{ salaryMainId: waiting.salaryMainId }])
  expect(paid).toHaveLength(5)
  for (const { salaryMainId, sfgzJe, gztSl, balanceSl } of paid) {
    const { salaryDetailList } = await ask<SalarySheet>('/api/salary/detail-query', { salaryMainId })
    const balanceIds = salaryDetailList.map(({ balanceId }) => balanceId)
    const entries = await ask<AccountBalance[]>('/api/salary/balance-list', { salaryMainId, balanceIds })
    // Every pay slip is linked, and all slips of a sheet lead to one single entry, whose amount is
    // the sheet's total.
    expect([balanceSl, entries.map(({ balanceJe }) => balanceJe)]).toEqual([gztSl, [sfgzJe]])
  }
})
