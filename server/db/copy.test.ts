/*
 * Runs copying and reading against real databases instead of imitations, since what is tested
 * lives in PostgreSQL's own catalogs. One test compares the whole structure of a copy with its
 * source; the other feeds in a file with a repeated line and expects no trace of it. Places made
 * by `newPlace` are cleared only after the connection to them is closed.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { gunzipSync, gzipSync } from 'node:zlib'
import { sql } from 'drizzle-orm'
import { expect, it } from 'vitest'
import { firstBooks, newPlace, startTestDatabase } from '../testing'
import { copyRows, isEmpty, readRows } from './copy'
import { rows, type Db } from './db'
import { connect } from './open'

/** Columns, indexes, keys, and where each table goes on counting. */
const structure = (db: Db) =>
  rows(
    db,
    sql`select concat_ws(' ', attrelid::regclass, attname, format_type(atttypid, atttypmod), attnotnull, attidentity, attgenerated,
          pg_get_expr(adbin, adrelid)) as rule
        from pg_attribute join pg_class on pg_class.oid = attrelid left join pg_attrdef on adrelid = attrelid and adnum = attnum
        where relnamespace = 'public'::regnamespace and relkind = 'r' and attnum > 0
        union all select indexdef from pg_indexes where schemaname = 'public'
        union all select concat_ws(' ', conrelid::regclass, conname, pg_get_constraintdef(oid))
        from pg_constraint where connamespace = 'public'::regnamespace
        union all select row_to_json(pg_sequences)::text from pg_sequences
        order by rule`,
  )

it('leaves every column, index, key and sequence as a new installation has them', async () => {
  const { db, close } = await startTestDatabase()
  const { clear, ...place } = await newPlace()
  const copy = await connect(place)
  await copyRows(db, copy.db)
  expect(await structure(copy.db)).toEqual(await structure(db))
  // A column has a row in `pg_stats` only once its table has been analyzed with rows in it, so
  // this shows that `fill` got as far as its closing `analyze`.
  const counted = sql`select attname from pg_stats where tablename = 'account_balance' and attname = 'company_id'`
  expect(await rows(copy.db, counted)).toHaveLength(1)
  await copy.close()
  await clear()
  await close()
})

it('leaves nothing of books that break a key, which shows only once all rows are there', async () => {
  const { clear, ...place } = await newPlace()
  const { db, close } = await connect(place)
  const text = gunzipSync(readFileSync(firstBooks)).toString()
  // The file's first line holds the migration steps, so the second is the first table with rows of
  // the books. Repeating it at the end raises no error while rows go in, because the primary key
  // is added only afterwards.
  const doubled = join(dirname(place.dataDir), 'doubled.gz')
  const [, accounts] = text.split('\n')
  writeFileSync(doubled, gzipSync(`${text}${accounts}\n`))
  await expect(readRows(db, doubled)).rejects.toThrow('account_pkey')
  // The tables were made in the same transaction as the rows, so the rollback takes them away as
  // well.
  expect(await isEmpty(db)).toBe(true)
  await close()
  await clear()
})
