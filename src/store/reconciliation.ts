import { defineStore } from 'pinia'
import { getAccountCheckBankList, type CheckBankAccount } from '@/api/reconciliation'
import { loadList } from './kit/heldList'
import { useUserStore } from './session/user'

/** The accounts with their reconciliations with the bank. An empty list is not loaded yet. */
export const useCheckBankStore = defineStore('checkBank', {
  state: () => ({ accountCheckBankList: [] as CheckBankAccount[] }),
  actions: {
    async accountCheckBankListLoad() {
      const companyId = useUserStore().getCurrentCompanyId()
      const accounts = await loadList(this, 'accountCheckBankList', async () => (await getAccountCheckBankList(companyId)).data.accounts)
      return { accounts }
    },
    /** Reads the list anew after a change. Never fails: the change stands, and the list is loaded when it is shown next. */
    async accountCheckBankListRenew() {
      this.accountCheckBankList = []
      await this.accountCheckBankListLoad().catch(() => {})
    },
  },
})
