/*
 * Checks the two-decimal getters, and that `resetTotal` leaves the totals as they are.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { useBaoxiaoShenpiStore } from './claims'

test('totals are texts with two decimals, which stand until they are loaded anew', () => {
  setActivePinia(createPinia())
  const claims = useBaoxiaoShenpiStore()
  expect(claims.totalBalanceInToFix2).toBe('0.00')
  // Decimal rounds 1.005 half up to 1.01, where the number's own `toFixed(2)` gives 1.00.
  claims.$patch({ totalBalanceIn: 1.005, totalBalancePay: 1234.5 })
  claims.resetTotal()
  expect([claims.totalBalanceInToFix2, claims.totalBalancePayToFix2]).toEqual(['1.01', '1234.50'])
})
