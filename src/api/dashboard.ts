import { defineApi, ofCompany } from './kit'
import type { AccountType, BalanceOfAccount } from './masterData'

/** An account with what is on it. Who may not see balances gets neither them nor the dates. */
export interface AccountYeRow extends Partial<BalanceOfAccount> {
  accountId: number
  accountType: AccountType
  accountTypeName: string
  accountName: string
  moneyJldw: string
  lastMoneyRate: number
  isAvalible: number
}

/** The unit of an overview or a chart: how many yuan it is, and its name. */
export interface AmountUnit {
  jeJldw: number
  jeJldwShow: string
}

/** What the accounts hold together, and those of each type, in yuan, and how the company wants to be shown what it has. */
export interface AccountTypeYe extends AmountUnit {
  balance: number
  items: { type: AccountType; typeName: string; typeBalance: number }[]
  /** An account is due for a reconciliation when the last one is older than this. */
  checkBankDays: number
}

/** This month's incomes and expenses, in yuan. */
export interface JfDfYe {
  jf: number
  df: number
}

/** An account with entries that no reconciliation with the bank covers yet. The two last are empty when it never had one. */
export interface NeedCheckBank extends AccountYeRow {
  lastCheckBankBalanceRq: string
  lastCheckBankTime: string
}

export interface NeedCheckBankList {
  needCheckBankList: NeedCheckBank[]
  isAllAccountNeverCheckBank: boolean
}

export const { listAccountTypeYe, listAccountYe, listNeedCheckBank, listJfDfYe } = defineApi({
  ListAccountTypeYe: ofCompany<AccountTypeYe>()('/api/dashboard/list-account-type-ye'),
  ListAccountYe: ofCompany<AccountYeRow[]>()('/api/account/list-account-ye'),
  ListNeedCheckBank: ofCompany<NeedCheckBankList>()('/api/account-check-bank/list-need-check-bank'),
  ListJfDfYe: ofCompany<JfDfYe>()('/api/dashboard/list-jf-df-ye'),
})
