import type { Decimal } from 'decimal.js'
import { eq, sql, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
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

/** In a query: what an amount of one currency is in another by the rates of now, to the cent. */
export function inCurrency(amount: AnyPgColumn | SQL, from: AnyPgColumn | SQL, to: AnyPgColumn | SQL | number) {
  const rate = (id: AnyPgColumn | SQL | number) =>
    sql`(select ${moneyRate.lastMoneyRate} from ${moneyRate} where ${eq(moneyRate.dmMoneyRateId, id)})`
  return sql`round(${amount} * ${rate(from)} / ${rate(to)}, 2)`
}

/** Yuan for one unit of a currency. */
export async function rateOf(tx: Db, dmMoneyRateId: number) {
  const [{ rate }] = await tx.select({ rate: moneyRate.lastMoneyRate }).from(moneyRate).where(eq(moneyRate.dmMoneyRateId, dmMoneyRateId))
  return rate
}

interface Open {
  je: Decimal.Value
  dmMoneyRateId: number
}

/** How much of what is open a record with this left, in yuan, can write off. */
export async function payableFrom(tx: Db, { je, dmMoneyRateId }: Open, left: Decimal) {
  const covered = Exact.min(je, left.div(await rateOf(tx, dmMoneyRateId)).toDP(2))
  return covered.gt(0) ? covered : refuse('没有可核销的金额')
}
