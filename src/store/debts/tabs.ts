import { defineStore } from 'pinia'
import type { IncPay } from '@/api/journal'
import { defaultShouldIncPayQuery } from './query'
import { currentDebt, debtList, useShouldIncPayStore } from './shouldIncPay'
import { debtTotals } from './totals'

/** Receivables or payables as a tab beside other records: their query and their rows are the same wherever the tab is shown. */
const tabStore = (id: 'tabsShouldInc' | 'tabsShouldPay', shouldIncPay: IncPay) =>
  defineStore(id, {
    state: () => ({
      queryParams: defaultShouldIncPayQuery(shouldIncPay),
      queryData: debtList(),
      detail: currentDebt(),
    }),

    getters: {
      loading: ({ queryData }) => queryData.view.dataLoading,
      finished: ({ queryData }) => !queryData.hasMore,
      /** In yuan, over the rows that are there. */
      statistics: ({ queryData }) => debtTotals(queryData.data),
      conf: () => useShouldIncPayStore().conf(shouldIncPay),
    },

    actions: {
      async fetchConf() {
        this.queryData.failed = false
        try {
          await useShouldIncPayStore().getShouldConfig()
        } catch (error) {
          this.queryData.failed = true
          throw error
        }
      },

      /** The next page, or the first one anew: with the configuration as it is now, unless `resetConfig` is off. */
      async fetchList(mode?: 'refresh', resetConfig = true) {
        if (mode) this.queryData.clear()
        if (mode && resetConfig) {
          this.queryParams.shouldRqOrCreateRq = '0'
          useShouldIncPayStore().shouldConfig = {}
        }
        try {
          await this.fetchConf()
          await this.queryData.load(this.queryParams, this.conf.listPageSize)
        } catch {
          // The list says that it failed, and the request client has told why.
        }
      },

      /** `detail` shows nothing until this record is there. */
      fetchDetail({ shouldIncPayId }: { shouldIncPayId: number }) {
        return this.detail.open({ shouldIncPayId, shouldIncPay }).catch(() => undefined)
      },
    },
  })

export const useTabsShouldIncStore = tabStore('tabsShouldInc', 1)
export const useTabsShouldPayStore = tabStore('tabsShouldPay', -1)
