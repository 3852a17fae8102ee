/*
 * Pins which values `toNumber` converts and which give the fallback: a real 0 stays 0, and a NaN
 * fallback ends as 0.
 */
import { expect, test } from 'vitest'
import { toNumber } from './valueUtil'

test.each([
  ['', 5, 5],
  [null, 5, 5],
  [undefined, undefined, 0],
  ['abc', 5, 5],
  ['abc', 0, 0],
  ['12元', 5, 5],
  ['abc', NaN, 0],
  [Infinity, 5, 5],
  [' 12.5 ', 5, 12.5],
  [0, 5, 0],
  ['0', 5, 0],
])('toNumber of %j with fallback %j is %j', (value, fallback, number) => {
  expect(toNumber(value, fallback)).toBe(number)
})
