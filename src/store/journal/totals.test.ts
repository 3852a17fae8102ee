/*
 * Checks the yuan totals of journal rows: incomes, expenses and their difference, with exchange
 * rates, rounding and divided entries.
 */
import { expect, test } from 'vitest'
import { journalTotals } from './totals'

const income = (amount: number, notdbMoneyRate = 1) => ({ balanceIncPay: 1 as const, balanceJf: amount, balanceDf: 0, notdbMoneyRate })
const expense = (amount: number, balanceProjectJe?: number, balanceDeptJe?: number) => ({
  balanceIncPay: -1 as const,
  balanceJf: 0,
  balanceDf: amount,
  notdbMoneyRate: 1,
  balanceProjectJe,
  balanceDeptJe,
})

// Rounding comes after adding: 0.7 × 7.15 = 5.005 gives 5.01, but twice that is 10.01, not 10.02.
// A part replaces the whole amount even when it is 0, so the expense of 5 adds nothing and 0.3 −
// 30 = −29.7.
test.each([
  ['nothing', [], [0, 0, 0]],
  ['another currency', [income(100, 6.5), expense(50)], [650, 50, 600]],
  ['cents that binary sums miss', [income(0.1), income(0.2), income(1.1, 3), expense(0.01), expense(0.14)], [3.6, 0.15, 3.45]],
  ['half a cent', [income(0.7, 7.15)], [5.01, 0, 5.01]],
  ['half a cent twice', [income(0.7, 7.15), income(0.7, 7.15)], [10.01, 0, 10.01]],
  ["a department's part of an expense", [expense(100, undefined, 25)], [0, 25, -25]],
  ["a project's part of an expense, which lines can make nothing", [income(0.3), expense(100, 30), expense(5, 0)], [0.3, 30, -29.7]],
])('totals of %s', (_, rows, [balanceJfTotal, balanceDfTotal, balanceTotal]) => {
  expect(journalTotals(rows)).toEqual({ balanceJfTotal, balanceDfTotal, balanceTotal })
})
