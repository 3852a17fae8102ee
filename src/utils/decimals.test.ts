/*
 * Pins the decimal helpers on sums that binary floating point gets wrong, on halves and on
 * negative amounts.
 */
import { expect, test } from 'vitest'
import { decimalAdd, decimalMultiply, splitAmount } from './decimals'

test.each([
  [[], 0],
  [[0.1, 0.2], 0.3],
  [['1234.10', '', -1000], 234.1],
  [[9007199254740.99, 0.01, -9007199254740], 1],
])('decimalAdd of %j', (values, sum) => {
  expect(decimalAdd(...values)).toBe(sum)
})

// 0.5 times 0.15 is 0.075 and goes up to 0.08. The last row must give 0, as toBe tells it from -0.
test.each([
  [3, 1.1, 3.3],
  ['0.5', '0.15', 0.08],
  [-0.7, 7.15, -5.01],
  [-0.001, 1, 0],
])('%s times %s is %s', (one, other, product) => {
  expect(decimalMultiply(one, other)).toBe(product)
})

// 0.02 in 3 gives a share of 0.007, floored to 0.00, so the last part takes it all.
test.each([
  [100, 3, [33.33, 33.33, 33.34]],
  [10, 4, [2.5, 2.5, 2.5, 2.5]],
  [0.58, 2, [0.29, 0.29]],
  ['0.05', 3, [0.01, 0.01, 0.03]],
  [-100, 3, [-33.34, -33.34, -33.32]],
  [1.005, 1, [1.01]],
  [0.02, 3, [0, 0, 0.02]],
])('splitAmount of %j in %i', (amount, count, parts) => {
  expect(splitAmount(amount, count)).toEqual(parts)
})
