/*
 * Checks `matchOrderDetail` with small made-up lines: first the cases that end in a reason, then
 * one where a line fits. Both helpers describe the same goods unless a case overrides a field.
 */
import { expect, test } from 'vitest'
import { matchOrderDetail } from './orderMatch'

const line = (stuffSl: number, others: object = {}) =>
  ({ stuffId: 1, assistCombineId: 0, stuffJldw: 3, stuffSl, stuffOrderDetailId: 0, ...others }) as never
/**
 * The empty combination and the unit as text differ in type from the 0 and 3 of `line`, so a match
 * here also depends on both being compared as numbers.
 */
const ordered = (stuffSl: number, stuffSlInout: number, others: object = {}) =>
  ({ stuffId: 1, assistCombineId: '', stuffJldw: '3', stuffSl, stuffSlInout, ...others }) as never

// The case with 0.3 and 0.1 needs decimal arithmetic, since plain subtraction gives
// 0.19999999999999998. In the last case 6, 8 and 0 are left: 9 exceeds the first two, the third is
// skipped, and the 8 stays.
test.each([
  ['nothing', undefined, [ordered(10, 0)], '无效的记录信息'],
  [
    'a line that belongs to another one',
    line(1, { stuffOrderDetailId: 8, stuffOrderCode: 'GH1', stuffInoutSymbol: 1 }),
    [ordered(10, 0)],
    '已经关联订单GH1，请先在该订单的“更多操作 - 关联入库单”中移出',
  ],
  ['a line of its own', line(1, { stuffOrderDetailId: 8 }), [ordered(10, 0, { stuffOrderDetailId: 8 })], '已经关联本订单'],
  ['an order without lines', line(1), [], '无匹配的订单明细'],
  ['another unit', line(1, { stuffJldw: 4 }), [ordered(10, 0)], '没有匹配的订单明细'],
  ['all has come', line(1), [ordered(10, 10)], '没有匹配的订单明细'],
  ['more than is still to come', line(0.4), [ordered(0.3, 0.1)], '超过最大数量：0.2'],
  ['more has come than was ordered', line(1), [ordered(10, 12)], '超过最大数量：-2'],
  ['the last reason counts', line(9), [ordered(10, 4), ordered(10, 2), ordered(5, 5)], '超过最大数量：8'],
])('it can count for no line of the order: %s', (_, stocked, details, reason) => {
  expect(matchOrderDetail(stocked, details)).toEqual({ reason })
})

test('it counts for the first line that has room for it', () => {
  // Exactly 6 are left here, just enough. The line before has room for only 5, and the 20 after it
  // is never reached.
  const fits = ordered(10, 4)
  expect(matchOrderDetail(line(6), [ordered(5, 0), fits, ordered(20, 0)])).toEqual({ fulfils: fits })
})
