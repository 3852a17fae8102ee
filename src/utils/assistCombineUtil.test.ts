/*
 * Checks that empty lists are left out, that the first list varies slowest, and that empty lists
 * alone give one empty combination.
 */
import { expect, test } from 'vitest'
import { cartesianProduct } from './assistCombineUtil'

test.each([
  [
    { 1: ['红', '蓝'], 2: [], 3: ['大', '小'] },
    [
      { 1: '红', 3: '大' },
      { 1: '红', 3: '小' },
      { 1: '蓝', 3: '大' },
      { 1: '蓝', 3: '小' },
    ],
  ],
  [{ 1: [] }, [{}]],
])('%j is combined to %j', (lists, ways) => {
  expect(cartesianProduct(lists as Record<string, string[]>)).toEqual(ways)
})
