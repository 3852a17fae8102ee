import { afterAll, beforeAll, expect, it } from 'vitest'
import type { AccountTypeYe } from '@/api/dashboard'
import { startTestServer, type TestServer } from '../testing'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

it('tells the unit of overviews and when a reconciliation is due as the journal is configured', async () => {
  const admin = await server.newCompany()
  const told = async () => {
    const { jeJldw, jeJldwShow, checkBankDays } = await admin.ok<AccountTypeYe>('/api/dashboard/list-account-type-ye')
    return `${jeJldw} ${jeJldwShow}, ${checkBankDays}`
  }
  const save = (document: object) => admin.configure('companyConfig_code_accountBalance_jsons', document)
  expect(await told()).toBe('1 元, 10')
  await save({ homepage_je_jldw: '10000', check_bank_days: '40' })
  expect(await told()).toBe('10000 万元, 40')
  await save({ homepage_je_jldw: '5' })
  expect(await told()).toBe('1 元, 10')
})
