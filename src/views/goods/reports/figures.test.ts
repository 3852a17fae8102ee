/*
 * Pins down the report figures at their edges: months outside the answer or the range, ties and
 * zero quantities, and sums of cents.
 */
import { expect, test } from 'vitest'
import { everyMonth, largestFive, movedTotals } from './figures'

const moved = (rkJe: number, ckJe: number, rkSl = 0, ckSl = 0) => ({ rkJe, ckJe, rkSl, ckSl })

test('months without an answer are drawn at nothing, others stand after the range', () => {
  const found = [
    { reportMonth: '2026-12', rkJe: 100, ckJe: 40 },
    { reportMonth: '2027-05', rkJe: 1, ckJe: 2 },
  ]
  const shown = everyMonth({ beginYyyyMm: '2026-11', endYyyyMm: '2027-01' }, found)
  expect(shown.map(({ reportMonth, rkJe, ckJe }) => [reportMonth, rkJe, ckJe])).toEqual([
    ['2026-11', 0, 0],
    ['2026-12', 100, 40],
    ['2027-01', 0, 0],
    ['2027-05', 1, 2],
  ])
})

test('the five largest, equal ones as they came, none without a quantity', () => {
  // The index becomes the id. Id 1 falls out for its zero, the two 3s keep the order 0, 3, and id
  // 4 with quantity 1 is the sixth and cut off.
  const rows = [3, 0, 9, 3, 1, 2, 4].map((rkSl, id) => ({ ...moved(0, 0, rkSl), id }))
  expect(largestFive(rows, 'rkSl').map(({ id }) => id)).toEqual([2, 6, 0, 3, 5])
  expect(largestFive(rows, 'ckSl')).toEqual([])
})

test('the difference is what was handed out less what came in, to the cent', () => {
  // 0.1 + 0.2 is not exactly 0.3 in binary floating point, so these amounts need decimal addition.
  const rows = [moved(1200.1, 0.1), moved(0.2, 0.2)]
  expect(movedTotals(rows).map(({ value }) => value)).toEqual(['1,200.30元', '0.30元', '-1200.00元'])
  expect(movedTotals([]).map(({ value }) => value)).toEqual(['0.00元', '0.00元', '0.00元'])
})
