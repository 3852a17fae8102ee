import { defineStore } from 'pinia'
import {
  listAccountTypeYe,
  listAccountYe,
  listJfDfYe,
  listNeedCheckBank,
  type AccountTypeYe,
  type AccountYeRow,
  type JfDfYe,
  type NeedCheckBankList,
} from '@/api/dashboard'
import { loadList } from './kit/heldList'
import { companyId } from './session/user'

/** As account pickers take it. */
export type AccountYeOption = AccountYeRow & { _key: string; _label: string }

export type AccountTypeBalance = AccountTypeYe['items'][number]

const asOption = (row: AccountYeRow): AccountYeOption => ({
  ...row,
  _key: String(row.accountId),
  _label: `${row.accountTypeName}  /  ${row.accountName}`,
})

/**
 * What is on the current company's accounts. Whoever has booked something loads it again; an answer that is still on its way
 * when the company changes, or when a key is emptied, is dropped.
 */
export const useDashboardStore = defineStore('dashboard', {
  state: () => ({
    accountTypeYe: {} as Partial<AccountTypeYe>,
    accountYe: [] as AccountYeOption[],
    /** The account type whose accounts are listed. */
    currentAccountType: {} as Partial<AccountTypeBalance>,
    needCheckBank: {} as Partial<NeedCheckBankList>,
    /** This month's incomes and expenses. */
    jfDfYe: {} as Partial<JfDfYe>,
  }),

  getters: {
    /** Accounts with entries that no reconciliation covers. */
    needCheckBankList: ({ needCheckBank }) => needCheckBank.needCheckBankList ?? [],
    isAllAccountNeverCheckBank: ({ needCheckBank }) => needCheckBank.isAllAccountNeverCheckBank ?? true,
  },

  actions: {
    accountTypeYeLoad() {
      return loadList(this, 'accountTypeYe', async () => (await listAccountTypeYe(companyId())).data ?? {})
    },

    accountYeLoad() {
      return loadList(this, 'accountYe', async () => ((await listAccountYe(companyId())).data ?? []).map(asOption))
    },

    async accountNeedCheckBankLoad() {
      await loadList(this, 'needCheckBank', async () => (await listNeedCheckBank(companyId())).data ?? {})
    },

    jfDfYeLoad() {
      return loadList(this, 'jfDfYe', async () => (await listJfDfYe(companyId())).data ?? {})
    },
  },
})
