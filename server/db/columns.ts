import { sql, type SQL } from 'drizzle-orm'
import { integer, numeric, text, timestamp, type AnyPgColumn } from 'drizzle-orm/pg-core'
import { timeZone } from '../time'

/** Ids below `start` are for records that every company shares. */
export const ownId = (start = 1000001) => integer().primaryKey().generatedByDefaultAsIdentity({ startWith: start })

export const at = () => timestamp({ withTimezone: true, mode: 'date' })

export const now = () => at().notNull().defaultNow()

/** A text that may be empty. */
export const words = () => text().notNull().default('')

/** The company's own fields: see its configuration. */
export const userFields = () => ({
  userField1: words(),
  userField2: words(),
  userField3: words(),
  userField4: words(),
  userField5: words(),
})

/** Money, exact to the cent. */
export const money = () => numeric({ precision: 18, scale: 2 })

/** How much of something there is, or what one of it costs. */
export const quantity = () => numeric({ precision: 18, scale: 4 })

/** The code of a record where it is a whole number, so that the next one can follow it: `codeNumber: numberIn('balance_code')`. */
export const numberIn = (column: string) =>
  numeric().generatedAlwaysAs(sql.raw(`case when ${column} ~ '^[0-9]+$' then ${column}::numeric end`))

/** Who made a record and who changed it last. */
export const authorship = () => ({
  createUserId: integer().notNull(),
  createTime: now(),
  lastupdateUserId: integer().notNull(),
  lastupdateTime: now(),
})

/** In a select: the time as the app shows it, "2026-01-31 08:30:00". */
export const shownTime = (column: AnyPgColumn | SQL) =>
  sql<string>`coalesce(to_char(${column} at time zone ${timeZone}, 'YYYY-MM-DD HH24:MI:SS'), '')`

export const timeOrNull = (column: AnyPgColumn) => sql<string | null>`nullif(${shownTime(column)}, '')`

type Selected = AnyPgColumn | SQL | SQL.Aliased

/** In a select: amounts as numbers, which the database gives as texts. */
export const number = (column: Selected) => sql<number>`${column}::float8`
export const orNull = (column: Selected) => sql<number | null>`${column}::float8`

/** In a select: an id or amount, 0 for none. */
export const orNone = (column: Selected) => sql<number>`coalesce(${column}, 0)`
