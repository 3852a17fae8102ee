/*
 * Pins how an amount is divided over debts: by what is open, else by their amounts, else equally,
 * with the shares in the order of the debts.
 */
import { expect, it } from 'vitest'
import { Exact } from '@/utils/decimals'
import { spread } from './balance'

// Each row gives the amount, a pair of open and full amount for each debt, and the expected
// shares. In the last row the amount is negative, so the open -10 weighs 10, the open 30 weighs 0,
// and the first debt takes all.
it.each([
  [
    'by what is open',
    '50',
    [
      ['100', '100'],
      ['0', '80'],
      ['300', '300'],
    ],
    ['12.50', '0.00', '37.50'],
  ],
  [
    'by their amounts once nothing is open',
    '30',
    [
      ['0', '100'],
      ['-5', '200'],
    ],
    ['10.00', '20.00'],
  ],
  [
    'equally where there are no amounts',
    '3',
    [
      ['0', '0'],
      ['0', '0'],
    ],
    ['1.50', '1.50'],
  ],
  [
    'an odd cent to the last one',
    '100',
    [
      ['50', '50'],
      ['50', '50'],
      ['50', '50'],
    ],
    ['33.33', '33.33', '33.34'],
  ],
  [
    'and never to one on which nothing is open',
    '1',
    [
      ['1', '1'],
      ['1', '1'],
      ['1', '1'],
      ['0', '1'],
    ],
    ['0.33', '0.33', '0.34', '0.00'],
  ],
  [
    'all but two cents without overrunning any',
    '2.98',
    [
      ['1', '1'],
      ['1', '1'],
      ['1', '1'],
    ],
    ['0.99', '0.99', '1.00'],
  ],
  [
    'what was paid back',
    '-10',
    [
      ['-10', '-30'],
      ['30', '30'],
    ],
    ['-10.00', '0.00'],
  ],
])('spreads %s', (_, amount, debts, parts) => {
  const spreadOut = spread(
    new Exact(amount),
    debts.map(([open, je]) => ({ open: new Exact(open), je: new Exact(je) })),
  )
  expect(spreadOut.map((part) => part.toFixed(2))).toEqual(parts)
})
