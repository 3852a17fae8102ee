import { and, eq, gt, gte, inArray, isNull, lte, ne, or, sql, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import { wordsOf } from '@/utils/searchUtil'
import { timeZone } from '../time'
import { balanceKm, moneyRate } from './masterData'

/** Conditions of lists. What is left out or empty filters nothing. */

/** 0 stands for rows that name nothing. */
export function among(column: AnyPgColumn, ids: number[] = []) {
  if (ids.length === 0) return undefined
  return ids.includes(0) ? or(inArray(column, ids), isNull(column)) : inArray(column, ids)
}

/** A subject stands for those below it, too; 0 for rows that name none. */
export function underSubjects(column: AnyPgColumn, ids: number[] = []) {
  if (ids.length === 0) return undefined
  const { dmBalanceKmId, parentDmBalanceKmId } = balanceKm
  const named = ids.filter((id) => id !== 0)
  const under = sql`${column} in (select ${dmBalanceKmId} from ${balanceKm} where ${or(inArray(dmBalanceKmId, named), inArray(parentDmBalanceKmId, named))})`
  return named.length < ids.length ? or(isNull(column), under) : under
}

/** For days and months, both ends included. */
export const between = (column: AnyPgColumn, begin?: string, end?: string) =>
  and(begin ? gte(column, begin) : undefined, end ? lte(column, end) : undefined)

/** A whole number that somebody types is meant whatever its day. */
export const orNumbered = (days: SQL | undefined, number: AnyPgColumn, typed?: string) =>
  days && typed ? or(days, eq(number, typed)) : days

/** For amounts: the bounds may come in either order. */
export const within = (column: AnyPgColumn, begin?: string, end?: string) =>
  begin && end && Number(begin) > Number(end) ? between(column, end, begin) : between(column, begin, end)

/** For times: on these days, both included. */
export function onDays(column: AnyPgColumn | SQL, begin?: string, end?: string) {
  const startOf = (day: SQL) => sql`(${day})::timestamp at time zone ${timeZone}`
  return and(
    begin ? sql`${column} >= ${startOf(sql`${begin}::date`)}` : undefined,
    end ? sql`${column} < ${startOf(sql`${end}::date + 1`)}` : undefined,
  )
}

/** The text as it stands, in small or capital letters, in a column that holds small ones. */
export const containing = (column: AnyPgColumn, text?: string) => (text ? sql`position(${text.toLowerCase()} in ${column}) > 0` : undefined)

/** Finds a keyword in a column that holds what was typed. */
export const mentioning = (column: AnyPgColumn | SQL, text?: string) =>
  text ? sql`position(${text.toLowerCase()} in lower(${column})) > 0` : undefined

/** Ten are enough to find by: more words leave out little, and each is looked for in every row. */
const mostWords = 10

/** As the app's pickers search: each word stands somewhere in this text, which is in small letters. */
export function holdingWords(text: SQL, keyword?: string) {
  const words = [...new Set(wordsOf(keyword))].slice(0, mostWords)
  const patterns = words.map((word) => sql`${`%${word.replace(/[%_\\]/g, '\\$&')}%`}`)
  return words.length ? sql`${text} like all (array[${sql.join(patterns, sql`, `)}])` : undefined
}

/** Any of these texts stands there. One pattern for all of them: each by itself would take as long as this. */
export const mentioningAny = (column: AnyPgColumn, texts: string[]) =>
  texts.length
    ? sql`lower(${column}) ~ ${texts.map((text) => text.toLowerCase().replace(/[.*+?^${}()|[\]\\]/g, '\\$&')).join('|')}`
    : undefined

/** Stands last among the conditions of a list, with what they left of its filter: the compiler names what none of them reads. */
export const allRead = <Rest extends object, Elsewhere extends object = Record<never, never>>(
  _: Rest & Record<Exclude<keyof Rest, keyof Elsewhere>, 'is asked for, but no condition reads it'>,
  _elsewhere?: Elsewhere,
) => undefined

interface Dates {
  /** What the days mean: "1" when a record was made, "2" when it was changed last, else its own date. */
  kind?: string
  begin?: string
  end?: string
}

export function inDates(table: { createTime: AnyPgColumn; lastupdateTime: AnyPgColumn }, own: AnyPgColumn, { kind, begin, end }: Dates) {
  if (kind === '1') return onDays(table.createTime, begin, end)
  if (kind === '2') return onDays(table.lastupdateTime, begin, end)
  return between(own, begin, end)
}

/** Records that such a range leaves out, those of no day among them. No range leaves out none. */
export const outside = (range?: SQL) => (range ? sql`(${range}) is not true` : sql`false`)

/** What an amount in its record's own currency comes to, to the cent. */
export const inYuan = (amount: AnyPgColumn | SQL, dmMoneyRateId: AnyPgColumn) =>
  sql`round(${amount} * (select ${moneyRate.lastMoneyRate} from ${moneyRate} where ${eq(moneyRate.dmMoneyRateId, dmMoneyRateId)}), 2)`

/** What is open from before the days of a list: how many records and, in yuan, what they come to. */
export const openSums = (yuan: AnyPgColumn | SQL) => ({
  count: sql<number>`count(*)::int`,
  ye: sql<number>`sum(${yuan})::float8`,
})

/**
 * For balances: 0 all, -1 those that aren't zero, -2 those that are, else those with more than this left, in yuan; 1 stands for
 * anything more than 0. With `isIncluded` that much is enough.
 */
export function withLeft(balance: AnyPgColumn, dmMoneyRateId: AnyPgColumn, least = 0, isIncluded = false) {
  if (least === 0) return undefined
  if (least < 0) return least === -1 ? ne(balance, '0') : eq(balance, '0')
  return least === 1 ? gt(balance, '0') : (isIncluded ? gte : gt)(inYuan(balance, dmMoneyRateId), String(least))
}
