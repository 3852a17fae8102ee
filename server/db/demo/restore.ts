import dayjs from 'dayjs'
import { and, getTableName, gt, lt, or, sql, type SQL } from 'drizzle-orm'
import type { PgColumn, PgTable } from 'drizzle-orm/pg-core'
import { demoCompanyId } from '../../books/people/users'
import { rows, type Db } from '../db'
import { demoState, user } from '../session'
import { companyTables, rowsOf } from '../tables'
import { demoSteps } from '.'
import { drop, emptyDemo, schema } from './remove'

/** Entries go up to the day on which they were planted, so each night the company is planted anew. */
const lastNight = () => dayjs().subtract(4, 'hour').startOf('day').add(4, 'hour')

const minutesAgo = (minutes: number) => sql`now() - make_interval(mins => ${minutes})`

/**
 * Keeps the demonstration company as it was planted, whatever its visitors do: once nobody has been in it for ten minutes,
 * and each night. To be called every minute, on every server: one of them does it. Answers whether it was this one.
 */
export function demoKeeper(db: Db, nightBefore = lastNight) {
  let start: { night: number; twins: Twin[] } | undefined

  return async function restoreWhenDue() {
    const night = nightBefore()
    // A visit may have been noted a minute before the last.
    const isLeft = and(gt(demoState.usedTime, demoState.restoredTime), lt(demoState.usedTime, minutesAgo(11)))
    // What is yet to come was noted while the clock was ahead.
    const isToCome = (time: PgColumn) => gt(time, sql`now()`)
    const isOld = or(lt(demoState.restoredTime, night.toDate()), isToCome(demoState.restoredTime))
    const isMine = or(lt(demoState.triedTime, minutesAgo(10)), isToCome(demoState.triedTime))
    const [mine] = await db
      .update(demoState)
      .set({ triedTime: sql`now()` })
      .where(and(or(isLeft, isOld), isMine))
      .returning()
    if (!mine) return false
    const known = start?.night === night.valueOf() ? start : undefined
    start = undefined
    const { twins } = known ?? { twins: await plantAside(db) }
    await exchange(db, twins)
    start = { night: night.valueOf(), twins }
    await db.update(demoState).set({ restoredTime: mine.triedTime })
    return true
  }
}

/** A table and, in a schema apart, one that is like it. */
interface Twin {
  table: PgTable
  apart: SQL
  columns: string[]
}

const names = (columns: string[], of = sql``) =>
  sql.join(
    columns.map((column) => sql`${of}${sql.identifier(column)}`),
    sql`, `,
  )

/**
 * Plants the company where nobody sees it: in tables of the same names, in a schema of their own. It gets its name when it
 * is complete, so that no server takes the half for the whole.
 */
async function plantAside(db: Db) {
  const unfinished = `${schema}_new`
  await db.execute(drop(unfinished))
  await db.execute(sql`create schema ${sql.identifier(unfinished)}`)
  const twins: Twin[] = []
  for (const table of [user, ...companyTables]) {
    const columns = await db.transaction((tx) =>
      makeTwin(tx, table, sql`${sql.identifier(unfinished)}.${sql.identifier(getTableName(table))}`),
    )
    twins.push({ table, apart: sql`${sql.identifier(schema)}.${sql.identifier(getTableName(table))}`, columns })
  }

  const apart = (work: (tx: Db) => Promise<unknown>) =>
    db.transaction(async (tx) => {
      await tx.execute(sql`select set_config('search_path', ${unfinished} || ', ' || current_setting('search_path'), true)`)
      await work(tx)
    })
  for (const plant of demoSteps) await apart((tx) => plant(tx, demoCompanyId))
  await apart(async (tx) => {
    for (const table of [...companyTables].reverse()) await tx.delete(table).where(rowsOf(table, 0))
  })
  await db.transaction(async (tx) => {
    await tx.execute(drop(schema))
    await tx.execute(sql`alter schema ${sql.identifier(unfinished)} rename to ${sql.identifier(schema)}`)
  })
  return twins
}

/** With the rows that all companies share, for the time of planting. */
async function makeTwin(tx: Db, table: PgTable, twin: SQL) {
  await tx.execute(sql`create table ${twin} (like ${table} including all excluding identity)`)
  const found = await rows<{ column: string; sequence: string | null }>(
    tx,
    sql`select attname as column, case when attidentity <> '' then pg_get_serial_sequence(attrelid::regclass::text, attname) end as sequence
        from pg_attribute where attrelid = ${getTableName(table)}::regclass and attnum > 0 and not attisdropped and attgenerated = ''`,
  )
  // Ids that no other company's rows have.
  for (const { column, sequence } of found)
    if (sequence)
      await tx.execute(sql`alter table ${twin} alter ${sql.identifier(column)} set default nextval(${sql.raw(`'${sequence}'`)})`)
  const columns = found.map(({ column }) => column)
  const shared = rowsOf(table, 0)
  if (shared) await tx.execute(sql`insert into ${twin} (${names(columns)}) select ${names(columns)} from ${table} where ${shared}`)
  return columns
}

/** Whoever comes meanwhile meets either the old company or the new one. */
const exchange = (db: Db, twins: Twin[]) =>
  db.transaction(async (tx) => {
    await emptyDemo(tx)
    for (const { table, apart, columns } of twins) {
      // People stay, for their sessions do.
      const people =
        table === user ? sql`on conflict (user_id) do update set (${names(columns)}) = row (${names(columns, sql`excluded.`)})` : sql``
      await tx.execute(sql`insert into ${table} (${names(columns)}) select ${names(columns)} from ${apart} ${people}`)
    }
  })
