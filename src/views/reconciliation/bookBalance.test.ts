/*
 * Checks the book balance for days on, between, before and after the entries, and where no balance
 * can be told.
 */
import { expect, it } from 'vitest'
import { bookBalanceOn } from './bookBalance'

const entry = (balanceRq: string, balanceIncPay: 1 | -1, balanceJe: number, balanceYe: number) => ({
  balanceRq,
  balanceIncPay,
  balanceJe,
  balanceYe,
})
/**
 * Each balance includes its own entry: 100.3 - 0.2 = 100.1, then + 50 = 150.1. Before the first
 * entry the books held 100.3 - 0.1 = 100.2.
 */
const entries = [entry('2026-03-05', 1, 0.1, 100.3), entry('2026-03-05', -1, 0.2, 100.1), entry('2026-03-09', 1, 50, 150.1)]

it.each([
  ['the last entry of the day', '2026-03-05', '2026-03-01', entries, 100.1],
  ['a day without entries', '2026-03-08', '2026-03-01', entries, 100.1],
  ['before the first entry', '2026-03-04', '2026-03-01', entries, 100.2],
  ['an account without entries since', '2026-03-04', '2026-03-01', [], 150.1],
  ['a day before the last reconciliation', '2026-02-28', '2026-03-01', entries, undefined],
  ['any day of a first reconciliation', '2020-01-01', '', entries, 100.2],
  ['no day', '', '', entries, undefined],
])('tells what the books held: %s', (_, day, lastCheckBankBalanceRq, entries, balance) => {
  // The account's 150.1 equals the last entry's balance.
  expect(bookBalanceOn(day, { accountYe: 150.1, lastCheckBankBalanceRq }, entries)).toBe(balance)
})
