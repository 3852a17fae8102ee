import type { Decimal } from 'decimal.js'
import { eq, sql, type SQL } from 'drizzle-orm'
import { alias, type AnyPgColumn } from 'drizzle-orm/pg-core'
import { Exact, total } from '@/utils/decimals'
import { moneyRate } from '../../db/masterData'
import type { Db } from '../../db/db'
import { refuse } from '../../http/refusal'

/** What is let off of a receivable or payable, or of an advance. */
export const deductions = ['subendJeMdlt', 'subendJeKsxf', 'subendJeQtfy'] as const

export type Deducted = Record<(typeof deductions)[number], string>

export const deducted = (record: Deducted) => total(deductions.map((key) => record[key]))

/** Who decides by a balance decides anew once that has changed. `seen`: what it was when the user looked at it. */
export function needSeen(seen: string | undefined, now: string) {
  if (seen !== undefined && Number(seen) !== Number(now)) refuse(`该记录的余额刚刚有变动，现为${now}，请核对后再提交`)
}

const other = alias(moneyRate, 'other_rate')

interface Amounts {
  amount: AnyPgColumn | SQL
  /** The currency that each is in. */
  dmMoneyRateId: AnyPgColumn
  /** `from … where …` */
  from: SQL
}

/** In a query: what amounts of any currencies come to in another, given by its rate. */
export const sumIn = (rate: AnyPgColumn | SQL, { amount, dmMoneyRateId, from }: Amounts) => sql`coalesce((
  select sum(round(amounts.je * ${other.lastMoneyRate} / ${rate}, 2))
  from (select ${amount} as je, ${dmMoneyRateId} as currency ${from}) as amounts
  join ${moneyRate} as ${other} on ${eq(other.dmMoneyRateId, sql`amounts.currency`)}), 0)`

/** Yuan for one unit of a currency. */
export async function rateOf(tx: Db, dmMoneyRateId: number) {
  const [{ rate }] = await tx.select({ rate: moneyRate.lastMoneyRate }).from(moneyRate).where(eq(moneyRate.dmMoneyRateId, dmMoneyRateId))
  return rate
}

interface Open {
  je: string
  dmMoneyRateId: number
}

/** How much of what is open a record with this left, in yuan, can write off. */
export async function coveredBy(tx: Db, { je, dmMoneyRateId }: Open, left: Decimal, rounding: Decimal.Rounding = Exact.rounding) {
  const covered = Exact.min(je, left.div(await rateOf(tx, dmMoneyRateId)).toDP(2, rounding))
  return covered.gt(0) ? covered.toFixed(2) : refuse('没有可核销的金额')
}
