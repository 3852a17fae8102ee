import { expect } from 'vitest'
import type { AccountYeRow } from '@/api/dashboard'
import type { AccountBalance, JournalRecord } from '@/api/journal'
import type { PagedResult } from '@/api/kit'
import type { TestServer } from './index'

/** A company of its own with two accounts in yuan and one in dollars, and short ways to its journal. */
export async function journalCompany(server: TestServer) {
  const admin = await server.newCompany()

  const { ok, refused } = admin

  const [{ accountId: cash }] = await ok<{ accountId: number }[]>('/app/dm/getAccountsByCompanyId')
  const { accountId: bank } = await ok('/api/account/create', { accountName: '基本户', accountType: 'BANK', dmMoneyRateId: 1 })
  await ok('/api/money-rate/create', { moneyJldw: '美元', lastMoneyRate: 7.15 })
  const rates = await ok<{ dmMoneyRateId: number }[]>('/api/money-rate/list-for-setting')
  const { accountId: dollars } = await ok('/api/account/create', {
    accountName: '外币户',
    accountType: 'MEIYUAN',
    dmMoneyRateId: rates.at(-1)!.dmMoneyRateId,
  })

  const spent = {
    accountId: cash,
    balanceIncPay: -1,
    balanceRq: '2026-03-10',
    balanceJe: '100',
    dmBalanceKmId: 5500004,
    isMultiDetail: 0,
    balanceZy: '文具',
  }
  const earned = { ...spent, balanceIncPay: 1, dmBalanceKmId: 5100003, balanceZy: '货款' }
  const book = async (fields: object = {}, member = admin) =>
    (await member.ok('/api/accountBalance/create', { ...spent, ...fields })).balanceId

  async function entries(filter: object = {}, member = admin) {
    const found: AccountBalance[] = []
    for (let startLimit = 0, hasMore = true; hasMore;) {
      const page = await member.ok<PagedResult<AccountBalance>>('/api/accountBalance/query', {
        isOrderByDesc: 0,
        countLimit: 500,
        ...filter,
        startLimit,
      })
      found.push(...page.data)
      startLimit = page.nextIndex
      hasMore = page.hasMore
    }
    return found
  }

  return {
    admin,
    ok,
    refused,
    cash,
    bank,
    dollars,
    spent,
    earned,
    book,
    entries,
    entry: (balanceId: number, member = admin) => member.ok<JournalRecord>('/api/accountBalance/get-by-id', { balanceId }),

    /** Every balance is what its entries add up to, after each of them and now. */
    async checkBalances() {
      const [all, accounts] = [await entries(), await ok<AccountYeRow[]>('/api/account/list-account-ye')]
      const cents: Record<number, number> = {}
      for (const { accountId, balanceJe, balanceIncPay, balanceYe, balanceId } of all) {
        cents[accountId] = (cents[accountId] ?? 0) + Math.round(balanceJe * 100) * balanceIncPay
        expect([balanceId, balanceYe]).toEqual([balanceId, cents[accountId] / 100])
      }
      expect(accounts.map(({ accountId, accountYe }) => [accountId, accountYe])).toEqual(
        accounts.map(({ accountId }) => [accountId, (cents[accountId] ?? 0) / 100]),
      )
      return Object.fromEntries(accounts.map(({ accountId, accountYe }) => [accountId, accountYe]))
    },
  }
}

export type JournalCompany = Awaited<ReturnType<typeof journalCompany>>
