/*
 * Takes one database from the first server's books through the migration steps one at a time and
 * checks that stored values survive. Before each step from 0025 on, the tables get fresh rows,
 * their contents are read, the step runs, and the contents are read again. The columns that lost
 * something are gathered and compared with a fixed list. The same database is then opened in the
 * ordinary way to look at a few converted values, to see a failing step undone, and to see books
 * with an unknown step turned away.
 */
import { isDeepStrictEqual } from 'node:util'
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

/**
 * The test compares this with a sorted list, so the entries stay in sort order. The names are
 * those from before the step, and a dropped table is listed by its columns.
 */
const lostOnPurpose = [
  'account_balance.check_bank_id',
  // It counts what changes.
  'company_lists.changes',
  'sms_code.code',
  'sms_code.create_time',
  'sms_code.mobile',
  'sms_code.purpose',
  'sms_code.tries',
  'sms_credit.company_id',
  'sms_credit.credit',
]

/** Gives each table a row with something of its own in every column. */
async function fill(db: Db, number: number) {
  // Identity and generated columns are left out because the database fills them itself.
  // schema_migration is left out because a made-up name there would count as a step of a newer
  // version. Of a foreign key only the first column is looked at.
  const columns = await rows<{ table: string; name: string; type: string; place: number; named?: string; key?: string }>(
    db,
    sql`select a.attrelid::regclass::text as table, quote_ident(a.attname) as name, format_type(a.atttypid, null) as type, a.attnum as place,
          confrelid::regclass::text as named, quote_ident(k.attname) as key
        from pg_class t join pg_attribute a on a.attrelid = t.oid and a.attnum > 0 and not a.attisdropped
        left join pg_constraint on contype = 'f' and conrelid = a.attrelid and conkey[1] = a.attnum
        left join pg_attribute k on k.attrelid = confrelid and k.attnum = confkey[1]
        where relkind = 'r' and relnamespace = 'public'::regnamespace and relname <> 'schema_migration'
          and a.attidentity = '' and a.attgenerated = ''`,
  )
  const seen = new Set<string>()
  const inserts: string[] = []
  // Tables that a foreign key names are added first, so that their rows exist when min(key) is
  // read. Marking the table as seen before going deeper ends the recursion where tables name
  // themselves or each other.
  function add(table: string) {
    if (seen.has(table)) return
    seen.add(table)
    const own = columns.filter((column) => column.table === table)
    for (const { named } of own) if (named) add(named)
    // A plain value is the step's number plus the column's place: at step 30 the column at place 4
    // gets '34', which PostgreSQL reads as the column's type. A date at place 4 becomes
    // 2026-03-05. Two such columns of a row therefore never hold the same number.
    const values = own.map(({ type, place, named, key }) => {
      if (named) return `(select min(${key}) from ${named})`
      return type === 'boolean' ? 'true' : /date|time/.test(type) ? `date '2026-03-01' + ${place}` : `'${number + place}'`
    })
    inserts.push(`insert into ${table} (${own.map(({ name }) => name).join()}) values (${values.join()}) on conflict do nothing;`)
  }
  for (const { table } of columns) add(table)
  await db.execute(sql.raw(`do $$ begin ${inserts.join('\n')} end $$`))
}

/** What each column holds, by the number that it keeps when it or its table gets another name. */
async function contents(db: Db) {
  const tables = await rows<{ name: string }>(db, sql`select tablename as name from pg_tables where schemaname = 'public'`)
  // The table's oid and the column's attnum outlast a rename, so they serve as the key. A table
  // without rows yields nothing, and equal cells count once.
  const columns = tables.map(
    ({ name }) => `select "a row".tableoid || ' ' || attnum as number, '${name}.' || attname as name, jsonb_agg(distinct cell) as cells
      from ${name} as "a row", jsonb_each(to_jsonb("a row")) as cells (called, cell)
      join pg_attribute on attrelid = '${name}'::regclass and attname = called and attgenerated = '' group by 1, 2`,
  )
  return rows<{ number: string; name: string; cells: unknown[] }>(db, sql.raw(columns.join(' union all ')))
}

/** The columns that the step drops, or in which a value is missing afterwards. What was empty may be filled. */
async function lostBy(step: string, db: Db) {
  const before = await contents(db)
  await migrate(db, [step])
  const after = new Map((await contents(db)).map(({ number, cells }) => [number, cells]))
  // A dropped column has no entry afterwards, so even its empty cells count as lost. In a column
  // that remains, null, false, 0 and '' may turn into something else. A number that became a
  // string is a loss, since the comparison is strict.
  const isKept = (number: string, cell: unknown) => after.get(number)?.some((other) => !cell || isDeepStrictEqual(other, cell))
  return before.filter(({ number, cells }) => !cells.every((cell) => isKept(number, cell))).map(({ name }) => name)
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
  const lost: string[] = []
  // Names compare as strings, so '0025_…' is already greater than '0025'. The steps before it run
  // in one go, without filled tables.
  const start = steps.findIndex(({ name }) => name >= firstForFilledTables)
  await migrate(
    first.db,
    steps.slice(0, start).map(({ name }) => name),
  )
  for (const { name } of steps.slice(start)) {
    await fill(first.db, parseInt(name))
    // These entries name check_bank_id, so they have to be stored while account_balance still has
    // that column.
    if (name === '0030_reconciled-by-day.sql') await first.db.execute(reconciliations)
    lost.push(...(await lostBy(name, first.db)))
  }
  expect(lost.sort(), 'columns in which a step loses something').toEqual(lostOnPurpose)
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
  // The fill gives both columns different numbers, so equal values show that the initials were
  // worked out from the name.
  expect(await rows(db, sql`select stuff_name, first_spell from stuff limit 1`)).toEqual([{ stuff_name: '29', first_spell: '29' }])
  await close()

  const refused = [
    { name: '9998_taken.sql', text: 'create table taken ()' },
    { name: '9999_refused.sql', text: 'alter table account_balance add check (balance_je < 0)' },
  ]
  // migrate reads its default names from this array at the call, so pushing here is enough. Both
  // steps run in one transaction: the check fails on stored amounts such as 100.25, and 9998 is
  // undone with it. Had 9998 stayed recorded, the next opening would take the books for newer
  // ones.
  steps.push(...refused)
  await expect(openDatabase(place)).rejects.toThrow("These books don't allow the step 9999_refused.sql: check constraint")
  steps.splice(-refused.length)
  // The version without these steps goes on.
  const again = await openDatabase(place)
  // No step has this name, so the next opening stops before it changes anything.
  await again.db.execute(sql`insert into schema_migration (name) values ('9999_later.sql')`)
  await again.close()
  await expect(openDatabase(place)).rejects.toThrow('newer version of the server')
  await clear()
})
