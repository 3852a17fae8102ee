/*
 * Pins down the edge cases of the small list, cell and copy helpers: what counts as empty, what a
 * cell shows for a missing value, and how far a deep copy is separate from its source.
 */
import { expect, test } from 'vitest'
import { reactive } from 'vue'
import { capitalize, cellValue, deepCopy, isEmptyValue, mapToArray, monthList, toggleArrayItem } from './commonUtil'

test('toggleArrayItem adds or removes in a new list', () => {
  const list = [1, 2, 1]
  // Removing takes out every equal item, so both 1s go. The list itself comes last to show that it
  // is unchanged.
  expect([toggleArrayItem(list, 1), toggleArrayItem(list, 3), list]).toEqual([[2], [1, 2, 1, 3], [1, 2, 1]])
})

test('mapToArray', () => {
  expect(
    mapToArray(
      new Map([
        [2, 'b'],
        [1, 'a'],
      ]),
    ),
  ).toEqual(['b', 'a'])
  expect(mapToArray(undefined)).toEqual([])
})

test('monthList crosses the year in both directions', () => {
  expect(monthList('2024-11', 3)).toEqual(['2024-11', '2024-12', '2025-01'])
  expect(monthList('202402', 3, -1)).toEqual(['2024-02', '2024-01', '2023-12'])
})

test('capitalize', () => {
  expect([capitalize('incPay'), capitalize('')]).toEqual(['IncPay', ''])
})

test('a cell shows every value that is there', () => {
  const row = { sl: 0, zy: '', name: null }
  // Only null and undefined give way to the placeholder; 0 and the empty text are shown as they
  // are.
  const shown = [cellValue('sl', row), cellValue('zy', row), cellValue('name', row), cellValue('none', row, '无')]
  expect(shown).toEqual([0, '', '-', '无'])
  const made = [cellValue(({ sl }) => sl + 1, row), cellValue(({ name }) => name, row), cellValue(undefined, row)]
  expect(made).toEqual([1, '-', '-'])
})

test('isEmptyValue', () => {
  const observed = [reactive({}), reactive([]), reactive(new Map())]
  const empty = [undefined, null, '', [], new Map(), new Set(), NaN, {}, false, true, new Date(), ...observed]
  // A member counts even if its value is undefined, and a blank is a text with a length.
  const filled = [0, ' ', [0], new Map([[1, 1]]), new Set([0]), { a: undefined }, reactive([0])]
  expect(empty.filter((value) => !isEmptyValue(value))).toEqual([])
  expect(filled.filter(isEmptyValue)).toEqual([])
})

test('a deep copy shares no record, list or map, and nothing observed', () => {
  const format = () => ''
  const source = reactive({ list: [{ a: 1 }], map: new Map([[1, { b: 1 }]]), set: new Set([1]), date: new Date(0), format })
  const copy = deepCopy(source)
  expect(copy).toEqual({ list: [{ a: 1 }], map: new Map([[1, { b: 1 }]]), set: new Set([1]), date: new Date(0), format })
  // The source is changed after copying; the copy must keep its old values.
  source.list[0].a = 2
  source.map.get(1)!.b = 2
  source.set.add(2)
  expect([copy.list[0].a, copy.map.get(1)!.b, copy.set.size]).toEqual([1, 1, 1])
  // `structuredClone` throws on Vue's proxies, so passing shows that none is left inside the
  // copied list.
  expect(() => structuredClone(copy.list)).not.toThrow()
})
