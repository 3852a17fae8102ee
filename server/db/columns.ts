import { sql, type SQL } from 'drizzle-orm'
import { integer, numeric, timestamp, type AnyPgColumn } from 'drizzle-orm/pg-core'
import { timeZone } from '../time'

/** Ids below `start` are for records that every company shares. */
export const ownId = (start = 1000001) => integer().primaryKey().generatedByDefaultAsIdentity({ startWith: start })

export const at = () => timestamp({ withTimezone: true, mode: 'date' })

export const now = () => at().notNull().defaultNow()

/** Money, exact to the cent. */
export const money = () => numeric({ precision: 18, scale: 2 })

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
