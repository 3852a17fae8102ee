/*
 * Runs the functions that derive invoice sums from one another through tables of cases. Each row
 * gives the four sums before and after one step, or the doubts that a set of sums leaves. Values
 * are texts or numbers on purpose, since the number 0 and the text '0' mean different rates, and
 * typed texts such as '100' must come back unformatted.
 */
import { expect, test } from 'vitest'
import { afterAmount, afterRate, afterTotal, completed, doubtsAbout, type Sums } from './sums'

/**
 * The order of every row below: rate, total, amount, tax. Total stands before amount, which is
 * easily mixed up when a row is added.
 */
type Values = [rate: string | number, total: string | number, amount: string | number, tax: string | number]
const sums = ([invoiceRate, invoiceTotal, invoiceAmounts, invoiceRateAmounts]: Values): Sums => ({
  invoiceRate,
  invoiceTotal,
  invoiceAmounts,
  invoiceRateAmounts,
})

// Results are rounded to cents, and the tax from a total is the remainder, so that the parts add
// up: 0.57 / 1.13 gives 0.50, which leaves 0.07. A rate entered at once takes two steps: 0.5 at
// 0.13 first gives the total 0.57, then the amount is worked out anew from that total as 0.50.
// With 'invoiceAmounts' given, the 100 stays and the total moves to 106.00.
test.each<[string, (sums: Sums) => Sums, Values, Values]>([
  ['an amount gives total and tax', afterAmount, [0.13, '', '100', ''], [0.13, '113.00', '100', '13.00']],
  ['a total gives amount and tax', afterTotal, [0.13, '100', '', ''], [0.13, '100', '88.50', '11.50']],
  ['halves go up, whatever binary fractions say', afterAmount, [0.01, '', '2.50', ''], [0.01, '2.53', '2.50', '0.03']],
  ['a red invoice has the same sums below zero', afterAmount, [0.01, '', '-2.50', ''], [0.01, '-2.53', '-2.50', '-0.03']],
  ['amount and tax make up the total', afterTotal, ['0.13', '0.57', '', ''], ['0.13', '0.57', '0.50', '0.07']],
  ['a rate that nobody has chosen gives nothing', afterAmount, [0, '9', '100', '1'], [0, '', '100', '']],
  ['nor does it from the total', afterTotal, [0, '100', '9', '1'], [0, '100', '', '']],
  ['an invoice free of tax has its amount as total', afterAmount, ['0', '', '100', ''], ['0', '100.00', '100', '0.00']],
  ['half a number is none', afterAmount, [0.13, '9', '-', '1'], [0.13, '', '-', '']],
  ['a rate fills in what is missing', afterRate, ['0', '', '100', ''], ['0', '100.00', '100.00', '0.00']],
  ['then the total stays', afterRate, ['0.1', '100.00', '100.00', '0.00'], ['0.1', '100.00', '90.91', '9.09']],
  ['a rate entered at once', afterRate, ['0.13', '', '0.5', ''], ['0.13', '0.57', '0.50', '0.07']],
  ['what was read stays', (s) => afterRate(s, 'invoiceAmounts'), ['0.06', '113', '100', '13'], ['0.06', '106.00', '100', '6.00']],
  ['a rate below zero is none', afterRate, ['-1', '100', '90', '1'], ['-1', '100', '90', '1']],
  ['what is complete stays as it is', completed, [0.06, '113', '100', '13'], [0.06, '113', '100', '13']],
  ['what was read alone is completed', completed, [0.06, '', '100', ''], [0.06, '106.00', '100', '6.00']],
])('%s', (_, work, before, after) => {
  expect(work(sums(before))).toEqual(sums(after))
})

// A tax is doubted from 0.05 off: 13.04 against 13.00 passes, 12.00 doesn't. The total has no such
// margin. In the last row tax and total fit the rate of 13, so the rate alone is doubted.
test.each<[Values, string[]]>([
  [['0.13', '113.00', '100', '13.00'], []],
  [[0.13, '113.04', '100', '13.04'], []],
  [[0, 100, 100, 0], []],
  [['0.13', '112.00', '100', '12.00'], ['税额 12.00 ≠ 发票金额 × 税率 13.00']],
  [['0.13', '100', '100', '13.00'], ['含税总金额 100 ≠ 发票金额 + 税额 113.00']],
  [['13', '1400', '100', '1300'], ['税率 13 即 1300%，13% 应填 0.13']],
])('%j leaves these doubts', (values, doubts) => {
  expect(doubtsAbout(sums(values))).toEqual(doubts)
})
