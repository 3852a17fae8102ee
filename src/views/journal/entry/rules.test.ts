/*
 * Checks the small rules of journal entries against tables of cases: which dates are doubted, when
 * quantity and price disagree with the amount, which months of a stored entry's lines count as
 * chosen, and what a batch does to its lines. The rules are called directly, without a form or a
 * store; the date cases alone fake the clock.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { JournalRecord } from '@/api/journal'
import { oddDay } from '@/components/forms/questions'
import { isPricedOtherwise, linesOf, newLine } from './entryModel'
import { applyBatch, newBatch, type Batch } from './lines/batch'

afterEach(() => void vi.useRealTimers())

// One calendar month back is still fine, and a shorter month ends it early: from 31 March that is
// 29 February, so the 28th is the first to be doubted.
test.each([
  ['2024-03-31', '2024-02-29', undefined],
  ['2024-03-31', '2024-02-28', '早于当前日期一个月以上'],
  ['2024-05-20', '2024-04-20', undefined],
  ['2024-05-20', '2024-04-19', '早于当前日期一个月以上'],
  ['2024-05-20', '2024-05-21', '2024-05-21晚于今天'],
])('on %s the date %s is doubted: %s', (now, date, reason) => {
  // Without an offset the time is read as local, so the day is the same in all time zones.
  vi.useFakeTimers({ now: new Date(`${now}T15:00:00`) })
  expect(oddDay(date) || undefined).toEqual(reason && { title: '提示', message: `交易日期${reason}，是否继续保存` })
})

// In floating point 3 × 0.1 isn't 0.3, so the first case needs decimal multiplication. Nothing is
// rounded to cents: 0.6666 differs from 0.67.
test.each([
  [{ balanceJe: '0.3', balanceSl: '3', balanceDj: '0.1' }, false],
  [{ balanceJe: '5', balanceSl: '3', balanceDj: '2' }, true],
  [{ balanceJe: '0.67', balanceSl: '2', balanceDj: '0.3333' }, true],
  [{ balanceJe: '5', balanceSl: '', balanceDj: '2' }, false],
])('%j is priced otherwise: %s', (line, expected) => {
  expect(isPricedOtherwise(line)).toBe(expected)
})

// Months that all equal the entry's own come back empty; one that differs keeps them all, even the
// equal one.
test.each([
  [
    ['2026-03', '2026-03'],
    ['', ''],
  ],
  [
    ['2026-03', '2026-04'],
    ['2026-03', '2026-04'],
  ],
])('of an entry of March the months %j are taken for chosen ones: %j', (months, chosen) => {
  const record = { accountBalance: { balanceRq: '2026-03-10' }, list_abdetail: months.map((reportYearMonth) => ({ reportYearMonth })) }
  expect(linesOf(record as JournalRecord).map(({ reportYearMonth }) => reportYearMonth)).toEqual(chosen)
})

const asBefore = { dmBalanceKmId: '5', balanceJe: '7', reportYearMonth: '2025-06' }

// The last line takes the rest of a split: 33.33 + 33.33 + 33.34 = 100. A mode or step without its
// value changes nothing.
test.each<[Partial<Batch>, Partial<typeof asBefore>[]]>([
  [{}, [{}, {}, {}]],
  [{ balanceJe: '100' }, [{ balanceJe: '100' }, { balanceJe: '100' }, { balanceJe: '100' }]],
  [
    { balanceJe: '100', amountMode: 'split', dmBalanceKmId: '6' },
    ['33.33', '33.33', '33.34'].map((balanceJe) => ({ balanceJe, dmBalanceKmId: '6' })),
  ],
  [{ amountMode: 'split', monthStep: '1' }, [{}, {}, {}]],
  [{ reportYearMonth: '2025-01', monthStep: '-1' }, ['2025-01', '2024-12', '2024-11'].map((reportYearMonth) => ({ reportYearMonth }))],
])('three lines that are given %j', (given, changes) => {
  const lines = changes.map(() => ({ ...newLine(), ...asBefore }))
  applyBatch(lines, { ...newBatch(), ...given })
  expect(lines).toMatchObject(changes.map((change) => ({ ...asBefore, ...change })))
})
