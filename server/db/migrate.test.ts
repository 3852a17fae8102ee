import { sql } from 'drizzle-orm'
import { expect, it } from 'vitest'
import { firstBooks, newPlace } from '../testing'
import { reconciledBy } from '../books/ledger/reconciled'
import { readRows } from './copy'
import { migrate, steps } from './migrate'
import { rows, type Db } from './db'
import { connect, openDatabase } from './open'

/** Nobody had rows yet where steps up to this one add to tables or make them stricter. */
const firstForFilledTables = '0025'

const seen = new Set<string>()

/** Gives a table that is empty a row with nothing but what it must have. */
async function fill(db: Db, table: string) {
  if (seen.has(table)) return
  seen.add(table)
  const [{ isFilled }] = await rows<{ isFilled: boolean }>(db, sql`select exists (select 1 from ${sql.raw(table)}) as "isFilled"`)
  if (isFilled) return
  const needed = await rows<{ column: string; type: string; named?: string; key?: string }>(
    db,
    sql`select quote_ident(a.attname) as column, format_type(a.atttypid, null) as type, confrelid::regclass::text as named, quote_ident(k.attname) as key
        from pg_attribute a
        left join pg_constraint on contype = 'f' and conrelid = a.attrelid and conkey[1] = a.attnum
        left join pg_attribute k on k.attrelid = confrelid and k.attnum = confkey[1]
        where a.attrelid = ${table}::regclass and a.attnum > 0 and a.attnotnull and not a.atthasdef and a.attidentity = ''`,
  )
  for (const { named } of needed) if (named) await fill(db, named)
  const values = needed.map(({ type, named, key }) =>
    named ? `(select ${key} from ${named} limit 1)` : /date|time/.test(type) ? `'2026-03-01'` : `'1'`,
  )
  await db.execute(sql.raw(`insert into ${table} (${needed.map(({ column }) => column).join()}) values (${values.join()})`))
}

/** Two up to one day: an entry that the first covers, and two that came after it, of which the second covers one. */
const reconciliations = sql`
  with entry as (select * from account_balance order by balance_id limit 1), made as (
    insert into account_check_bank (check_bank_id, company_id, account_id, check_bank_balance_rq, check_bank_ye, create_user_id, lastupdate_user_id)
    select made, company_id, account_id, balance_rq, 0, 1, 1 from entry, (values (7), (8)) as checks (made) returning account_id
  )
  insert into account_balance (company_id, account_id, balance_inc_pay, balance_je, balance_rq, report_year_month, create_user_id, lastupdate_user_id, balance_zy, check_bank_id)
  select company_id, account_id, 1, 0, balance_rq, '2026-03', 1, 1, 'reconciled', nullif(covering, 0)
  from entry, (values (7), (8), (0)) as late (covering), (select count(*) from made) as first`

it('brings the books of the first server to this version, and rows of every table through each step', async () => {
  const { clear, ...place } = await newPlace()
  const first = await connect(place)
  await readRows(first.db, firstBooks)
  for (const { name } of steps) {
    if (name >= firstForFilledTables) {
      const tables = await rows<{ name: string }>(first.db, sql`select tablename as name from pg_tables where schemaname = 'public'`)
      for (const table of tables) await fill(first.db, table.name)
    }
    if (name === '0030_reconciled-by-day.sql') await first.db.execute(reconciliations)
    await migrate(first.db, [name])
  }
  await first.close()

  const { db, close } = await openDatabase(place)
  const entries = sql`select balance_je, r.je from account_balance b left join invoice_relate r on yw_id = balance_id and r.company_id = b.company_id
                      order by balance_id limit 2`
  expect(await rows(db, entries)).toEqual([
    { balance_je: '100.25', je: '50.0000' },
    { balance_je: '200.25', je: null },
  ])
  const covered = sql`select ${sql.raw(reconciledBy('account_balance'))} as by from account_balance where balance_zy = 'reconciled' order by balance_id`
  expect(await rows(db, covered)).toEqual([{ by: 7 }, { by: 8 }, { by: null }])
  expect(await rows(db, sql`select stuff_name, first_spell from stuff`)).toEqual([{ stuff_name: '1', first_spell: '1' }])
  await close()

  const refused = [
    { name: '9998_taken.sql', text: 'create table taken ()' },
    { name: '9999_refused.sql', text: 'alter table account_balance add check (balance_je < 0)' },
  ]
  steps.push(...refused)
  await expect(openDatabase(place)).rejects.toThrow("These books don't allow the step 9999_refused.sql: check constraint")
  steps.splice(-refused.length)
  // The version without these steps goes on.
  const again = await openDatabase(place)
  await again.db.execute(sql`insert into schema_migration (name) values ('9999_later.sql')`)
  await again.close()
  await expect(openDatabase(place)).rejects.toThrow('newer version of the server')
  await clear()
})
