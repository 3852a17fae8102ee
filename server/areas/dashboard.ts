import { and, eq, sql } from 'drizzle-orm'
import type { AccountTypeYe, AccountYeRow, NeedCheckBankList } from '@/api/dashboard'
import type { AccountType } from '@/api/masterData'
import { monthTotals } from '../books/accountBalances'
import { converted, total } from '../books/currencies'
import { accounts } from '../books/masterLists'
import { accountTypeNames } from '../books/typeNames'
import { accountBalance } from '../db/journal'
import { account } from '../db/masterData'
import { post } from '../http/endpoint'

export const dashboard = [
  post('/api/account/list-account-ye', {}, (reader): Promise<AccountYeRow[]> => accounts(reader)),

  post('/api/dashboard/list-account-type-ye', { rights: ['1012', '1014', '9021'] }, async (reader): Promise<AccountTypeYe> => {
    const all = await accounts(reader)
    const types = Object.entries(accountTypeNames) as [AccountType, string][]
    return {
      items: types.flatMap(([type, typeName]) => {
        const balances = all.filter(({ accountType }) => accountType === type).map(({ accountYe = 0, lastMoneyRate }) => converted(accountYe, lastMoneyRate, 1))
        return balances.length ? [{ type, typeName, typeBalance: total(balances).toNumber() }] : []
      }),
    }
  }),

  post('/api/dashboard/list-jf-df-ye', { rights: ['1012'] }, ({ tx, company }) => monthTotals(tx, company.companyId)),

  post('/api/account-check-bank/list-need-check-bank', { rights: ['3013'] }, async (reader): Promise<NeedCheckBankList> => {
    const { tx, company } = reader
    const hasEntries = (covered: ReturnType<typeof sql>) =>
      sql<boolean>`exists (select 1 from ${accountBalance} where ${and(eq(accountBalance.accountId, account.accountId), covered)})`
    const states = await tx
      .select({
        accountId: account.accountId,
        isOpen: hasEntries(sql`${accountBalance.checkBankId} is null`),
        isReconciled: hasEntries(sql`${accountBalance.checkBankId} is not null`),
      })
      .from(account)
      .where(eq(account.companyId, company.companyId))
    const open = new Set(states.filter(({ isOpen }) => isOpen).map(({ accountId }) => accountId))
    return {
      needCheckBankList: (await accounts(reader))
        .filter(({ accountId }) => open.has(accountId))
        .map((found) => ({ ...found, lastCheckBankBalanceRq: '', lastCheckBankTime: '' })),
      isAllAccountNeverCheckBank: !states.some(({ isReconciled }) => isReconciled),
    }
  }),
]
