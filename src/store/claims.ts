import Decimal from 'decimal.js'
import { defineStore } from 'pinia'

const toFix2 = (amount: number) => new Decimal(amount).toFixed(2)

/** Expense claims and their approval. */
export const useBaoxiaoShenpiStore = defineStore('baoxiaoShenpi', {
  state: () => ({
    /** Of the journal entries that pay a claim, or could: in yuan. */
    totalBalanceIn: 0,
    totalBalancePay: 0,
  }),
  getters: {
    totalBalanceInToFix2: ({ totalBalanceIn }) => toFix2(totalBalanceIn),
    totalBalancePayToFix2: ({ totalBalancePay }) => toFix2(totalBalancePay),
  },
  actions: {
    /** The totals stand until a load sets them anew. */
    resetTotal() {},
  },
})
