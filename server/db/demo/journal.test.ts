/*
 * Replays the generated year event by event and checks that each account stays above zero, for
 * planting days that include month ends and a leap day.
 */
import dayjs from 'dayjs'
import { expect, it } from 'vitest'
import { yearUpTo } from './journal'

it.each(['2026-01-31', '2026-03-01', '2026-08-15', '2027-12-31', '2028-02-29'])('takes no account below zero, planted on %s', (day) => {
  const balances: Record<number, number> = {}
  const lowest: Record<number, number> = {}
  const events = yearUpTo(dayjs(day), 9)
  for (const { accountId, je } of events) {
    balances[accountId] = (balances[accountId] ?? 0) + je
    lowest[accountId] = Math.min(lowest[accountId] ?? Infinity, balances[accountId])
  }
  expect(events.at(-1)!.day.format('YYYY-MM-DD')).toBe(day)
  // Five accounts with fixed ids, and the cash account, given as 9 here.
  expect(Object.values(lowest)).toHaveLength(6)
  expect(Math.min(...Object.values(lowest))).toBeGreaterThan(0)
})
