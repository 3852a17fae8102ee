/*
 * Answers the requests behind the dashboard: account balances, their totals by account type,
 * income and expense of the current month, and the accounts that have entries to reconcile. The
 * figures come from the books and are shaped here, with the configuration deciding unit and
 * interval.
 */
import type { AccountTypeYe, AccountYeRow, NeedCheckBankList } from '@/api/dashboard'
import type { AccountType } from '@/api/masterData'
import { Exact, rounded, total } from '@/utils/decimals'
import { right } from '@/utils/rightNames'
import { amountUnit } from '../books/config/amountUnit'
import { accountsWithChecks } from '../books/reconciliation/checkBank'
import { readConfig } from '../books/config/documents'
import { accountsWithOpenEntries } from '../books/ledger/reconciled'
import { accounts } from '../books/masterData/lists'
import { accountTypeNames } from '../books/masterData/typeNames'
import { monthTotals } from '../books/reports/report'
import { post } from '../http/endpoint'
import { today } from '../time'

export const dashboard = [
  post('/api/account/list-account-ye', {}, (member): Promise<AccountYeRow[]> => accounts(member)),

  post(
    '/api/dashboard/list-account-type-ye',
    { rights: [right.overview, right.accountTypes, right.settings] },
    async (member): Promise<AccountTypeYe> => {
      const all = await accounts(member)
      const types = Object.entries(accountTypeNames) as [AccountType, string][]
      const config = await readConfig(member.tx, member.company.companyId, 'companyConfig_code_accountBalance_jsons')
      // Converts before adding: 100 at a rate of 7 adds 700. Only the sum is rounded, so the
      // rounded type balances may differ slightly from the overall one. An account without a
      // balance counts as 0.
      const balanceOf = (some: typeof all) =>
        rounded(total(some.map(({ accountYe = 0, lastMoneyRate }) => new Exact(accountYe).times(lastMoneyRate))))
      // The days fall back to 10 when the setting is missing, 0 or not a number; '40' gives 40.
      return {
        ...amountUnit(config),
        checkBankDays: Number(config.check_bank_days) || 10,
        balance: balanceOf(all),
        items: types.flatMap(([type, typeName]) => {
          // Types without an account are dropped, while one whose accounts add up to 0 stays.
          const own = all.filter(({ accountType }) => accountType === type)
          return own.length ? [{ type, typeName, typeBalance: balanceOf(own) }] : []
        }),
      }
    },
  ),

  post('/api/dashboard/list-jf-df-ye', { rights: [right.overview] }, ({ tx, company }) =>
    monthTotals(tx, company.companyId, today().slice(0, 7)),
  ),

  post('/api/account-check-bank/list-need-check-bank', { rights: [right.reconcile] }, async (member): Promise<NeedCheckBankList> => {
    const open = await accountsWithOpenEntries(member.tx, member.company.companyId)
    const all = await accountsWithChecks(member)
    // With no accounts at all the flag is true, since none has a lastCheckBankId.
    return {
      needCheckBankList: all.filter(({ accountId }) => open.includes(accountId)),
      isAllAccountNeverCheckBank: !all.some(({ lastCheckBankId }) => lastCheckBankId),
    }
  }),
]
