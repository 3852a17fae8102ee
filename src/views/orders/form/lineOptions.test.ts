/*
 * Checks how an order line gets its unit, price and combinations from a commodity, and how the
 * open quantity is worded. One commodity with deliberate gaps in its prices serves the price and
 * combination tests, and the stores are rebuilt before each test.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import type { JldwCombine, Stuff } from '@/api/catalogue'
import type { StuffKind } from '@/api/orders'
import * as make from '@/store/catalogue/lists'
import { useStuffStore } from '@/store/catalogue/stuff'
import { combinationsOf, lineOf, offerPrice, remainingOf } from './lineOptions'

beforeEach(() => {
  setActivePinia(createPinia())
  // The units get the ids 1 to 3, which the combination 7 below refers to and the price table uses
  // as text.
  const units = ['个', '盒', '箱'].map((jldwName, index) => ({ dmJldwId: index + 1, jldwName }))
  const boxes = { dmJldwCombineId: 7, jldw1: 1, jldw2: 2, jldw3: 3, jldw1Rate: 1, jldw2Rate: 10, jldw3Rate: 100 }
  useStuffStore().$patch({ units: make.units(units as never), multiUnits: make.multiUnits([boxes as JldwCombine]) })
})

const stuff = {
  stuffId: 5,
  stuffName: '螺丝',
  stuffJldwCombine: 7,
  stuffJldw1Xsdj: 10,
  stuffJldw2Xsdj: 95,
  stuffJldw3Xsdj: null,
  stuffJldw1Cgdj: 0.0245,
  stuffJldw2Cgdj: 70,
  stuffJldw3Cgdj: null,
  dmAssistCombineList: [
    { dmAssistCombineId: 31, assistCombineName: '红', isAvailable: 1, stuffJldw1Cgdj: 8, stuffJldw2Cgdj: 76, stuffJldw3Cgdj: null },
    { dmAssistCombineId: 32, assistCombineName: '蓝', isAvailable: 0 },
    { dmAssistCombineId: 33, assistCombineName: '绿', isAvailable: 1, stuffJldw2Cgdj: null },
  ],
} as Stuff

it('offers what the commodity sells for, and once it is said what it comes in, what that costs', () => {
  const line = lineOf(stuff, 'GH')
  // Although it is bought (GH), a line without a combination starts with the selling price 10.00,
  // not the purchase price 0.0245.
  expect(line).toMatchObject({ stuffId: '5', stuffJldw: '1', stuffDj: '10.00', stuffSl: '1', stuffJe: '10' })
  // Combination 31 has its own purchase price 76 for unit 2, so that is offered. 33 has none
  // there: GH falls back to the commodity's purchase price 70, XH to its selling price 95. Unit 3
  // has no price at all, which gives 0.00 and no usual price.
  const prices: [type: StuffKind, unit: string, combination: string, price: string, usual: string][] = [
    ['GH', '2', '', '95.00', '70'],
    ['GH', '2', '31', '76.00', '76'],
    ['XH', '1', '31', '8.00', '10'],
    ['XH', '2', '33', '95.00', '95'],
    ['GH', '2', '33', '70.00', '70'],
    ['TH', '1', '33', '0.0245', ''],
    ['GH', '3', '33', '0.00', ''],
    ['GH', '3', '', '0.00', ''],
  ]
  // The same line goes through all the rows, so a price left over from the row before would show
  // up as a failure.
  for (const [type, stuffJldw, assistCombineId, price, usual] of prices) {
    Object.assign(line, { stuffJldw, assistCombineId })
    offerPrice(line, type, stuff)
    expect({ type, ...line }).toMatchObject({ type, stuffJldw, assistCombineId, stuffDj: price, usualDj: usual })
  }
})

it('offers what a commodity comes in; what it no longer comes in stays where it was chosen', () => {
  const offered = (chosen: string) => combinationsOf(stuff, chosen).map(({ _label }) => _label)
  // 32 is not available and appears when it is the chosen one, in its old place between the
  // others.
  expect([offered(''), offered('32')]).toEqual([
    ['红', '绿'],
    ['红', '蓝', '绿'],
  ])
})

// 240 less 100 leaves 140. With 7 moved of 5 the rest is -2, whose sign differs from the order's,
// so it counts as complete; -3 less -1 is -2 with the same sign and is still open. A moved '0' is
// worded as not begun, while '' gives 0.00.
it.each([
  ['240', '100', '140.00'],
  ['5', '5', '全部已入库'],
  ['5', '7', '全部已入库'],
  ['5', '0', '未入库'],
  ['-3', '-1', '-2.00'],
  ['', '', '0.00'],
])('of %s ordered, with %s moved, %s is left, however much this document moves', (stuffSlOrdered, stuffSlInout, left) => {
  // The line's own quantity of 40 is set to show that it has no influence on the result.
  expect(remainingOf({ ...lineOf(stuff, 'GH'), stuffSl: '40', stuffSlOrdered, stuffSlInout }, '入库')).toBe(left)
})
