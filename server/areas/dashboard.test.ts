/*
 * Checks two figures of the dashboard against a running test server: the unit and reconciliation
 * interval taken from the configuration, and the month's income and expense. Each test opens a
 * company of its own, so neither sees the other's settings or entries, while the server is shared.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { AccountTypeYe } from '@/api/dashboard'
import { fixedSubjects } from '../books/masterData/subjects'
import { startTestServer, type TestServer } from '../testing'
import { today } from '../time'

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
  // A unit of 5 isn't accepted and falls back to 1 元; the days return to 10, since this document
  // no longer has the 40 saved before.
  await save({ homepage_je_jldw: '5' })
  expect(await told()).toBe('1 元, 10')
})

it('counts as earned and spent neither transfers nor what was there before the books', async () => {
  const admin = await server.newCompany()
  const { accountId } = Object.values(await admin.ok<Record<string, { accountId: number }>>('/app/dm/getAccountsByCompanyId'))[0]
  await admin.ok('/api/account/create', { accountName: '基本户', accountType: 'BANK', dmMoneyRateId: 1 })
  const accounts = Object.values(await admin.ok<Record<string, { accountId: number }>>('/app/dm/getAccountsByCompanyId'))
  const other = accounts.find((account) => account.accountId !== accountId)!.accountId
  const entry = (balanceIncPay: number, balanceJe: string, dmBalanceKmId: number) =>
    admin.ok('/api/accountBalance/create', { accountId, balanceRq: today(), balanceIncPay, balanceJe, dmBalanceKmId })
  await entry(1, '5000', fixedSubjects.opening)
  await entry(1, '300.5', 5100003)
  await entry(-1, '20', 5500004)
  await admin.ok('/api/accountBalance/create-account-to-account', {
    fromAccountId: accountId,
    toAccountId: other,
    balanceJe: '1000',
    balanceRq: today(),
  })
  // The opening 5000 and the transfer of 1000 are left out: 300.5 and 20 remain.
  expect(await admin.ok('/api/dashboard/list-jf-df-ye')).toEqual({ jf: 300.5, df: 20 })

  // What a company leaves out of its reports is left out here, too.
  await admin.ok('/api/report-balance/report-config-detail-update-by-type', { detailType: -1, dmBalanceKmIds: '5500004' })
  // The list just sent takes the place of the default exclusions, so opening and transfer count
  // now: 5000 + 300.5 + 1000 = 6300.5 came in, and of the 20 and the 1000 that went out only the
  // transfer is left.
  expect(await admin.ok('/api/dashboard/list-jf-df-ye')).toEqual({ jf: 6300.5, df: 1000 })
})
