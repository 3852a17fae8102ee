import { createReadStream, createWriteStream } from 'node:fs'
import { pipeline } from 'node:stream/promises'
import { createGunzip, createGzip } from 'node:zlib'
import { sql, type SQL } from 'drizzle-orm'
import { Told } from '../halt'
import { migrate } from './migrate'
import { rows, type Db } from './db'

/**
 * The books as lines of text: a table's name, a space, and some of its rows as JSON. Every version of either database can be
 * filled from them. Amounts and times are written and read by the databases alone, so none is rounded on its way.
 */
type Lines = AsyncIterable<string>

export const copyRows = (from: Db, to: Db) => withLines(from, (lines) => fill(to, lines))

export const writeRows = (db: Db, path: string) =>
  withLines(db, (lines) => pipeline(lines, createGzip(), createWriteStream(path, { mode: 0o600 })))

/** The rows of one table; nothing when the file isn't as it was written, which its end tells. */
export async function rowsIn<Row>(path: string, table: string) {
  const found: Row[] = []
  const collect = async (lines: Lines) => {
    for await (const line of lines) if (line.startsWith(`${table} `)) found.push(...JSON.parse(line.slice(table.length)))
  }
  return pipeline(createReadStream(path), createGunzip().setEncoding('utf8'), split, collect).then(
    () => found,
    () => undefined,
  )
}

export async function readRows(db: Db, path: string) {
  // The pipeline itself only says that it was ended.
  let fault: Error | undefined
  const write = (lines: Lines) => fill(db, lines).catch((error) => (fault = error))
  await pipeline(createReadStream(path), createGunzip().setEncoding('utf8'), split, write).catch((error) => (fault ??= error))
  if (!fault) return
  if (fault instanceof Told) throw fault
  // Without the rows that were being written.
  throw new Told(`The books can't be written: ${((fault.cause ?? fault) as Error).message}`)
}

/** Whoever works on the books meanwhile changes nothing in what is read. */
const withLines = (db: Db, use: (lines: Lines) => Promise<unknown>) =>
  db.transaction((tx) => use(read(tx)), { isolationLevel: 'repeatable read', accessMode: 'read only' })

/** The steps that have made the tables come first: before anything else, they are made again. */
const tablesOf = (db: Db) =>
  rows<{ name: string }>(
    db,
    sql`select quote_ident(tablename) as name from pg_tables where schemaname = 'public' order by tablename <> 'schema_migration', tablename`,
  )

export const isEmpty = async (db: Db) => (await tablesOf(db)).length === 0

/** Where tables go on counting. They come last, so that no row is ahead of its table's numbers. */
const sequences = 'pg_sequences'

async function* read(tx: Db): Lines {
  const tables = (await tablesOf(tx)).map(({ name }) => name)
  if (tables.length === 0) throw new Told('There are no books in the database yet.')
  await tx.execute(sql.raw(`lock table ${tables.join()} in access share mode`))
  for (const table of [...tables, sequences]) {
    await tx.execute(sql.raw(`declare found no scroll cursor for select row_to_json("a row")::text as row from ${table} as "a row"`))
    for (;;) {
      const found = await rows<{ row: string }>(tx, sql`fetch 200 from found`)
      if (found.length === 0) break
      yield `${table} [${found.map(({ row }) => row).join()}]\n`
    }
    await tx.execute(sql`close found`)
  }
}

/** Texts that people write may hold other signs that end a line elsewhere. */
async function* split(texts: AsyncIterable<string>): Lines {
  let rest = ''
  for await (const text of texts) {
    const [end, ...others] = text.split('\n')
    rest += end
    for (const next of others) {
      yield rest
      rest = next
    }
  }
}

/** All or nothing. Indexes and keys come last: with them in place, each row would cost several times as much. */
async function fill(db: Db, lines: Lines) {
  await db.transaction(async (tx) => {
    let tables: Awaited<ReturnType<typeof makeTables>> | undefined
    for await (const line of lines) {
      const [table] = line.split(' ', 1)
      const found = line.slice(table.length)
      tables ??= await makeTables(tx, JSON.parse(found))
      if (table === sequences)
        await tx.execute(sql`select setval(quote_ident(sequencename)::regclass, last_value)
          from json_populate_recordset(null::pg_sequences, ${found}) where schemaname = 'public'`)
      else {
        const columns = tables.columns.get(table)
        await tx.execute(
          sql`insert into ${sql.raw(`${table} (${columns}) select ${columns} from json_populate_recordset(null::${table},`)} ${found})`,
        )
      }
    }
    for (const { make } of tables?.rules ?? []) await tx.execute(sql.raw(make))
    // What queries are planned by: the built-in database would first count it after many changes.
    await tx.execute(sql`analyze`)
  })
}

/** Empty, and without what finds, checks and counts rows, which is answered in the order in which it can be made. */
async function makeTables(tx: Db, steps: { name: string }[]) {
  await migrate(
    tx,
    steps.map(({ name }) => name),
  )
  const columns = await rows<{ table: string; names: string }>(
    tx,
    sql`select attrelid::regclass::text as table, string_agg(quote_ident(attname), ', ') as names
        from pg_attribute join pg_class on pg_class.oid = attrelid
        where relnamespace = 'public'::regnamespace and relkind = 'r' and attnum > 0 and not attisdropped and attgenerated = '' group by 1`,
  )
  await tx.execute(sql.raw(`truncate ${columns.map(({ table }) => table).join()}`))
  const triggers = await takeRules(
    tx,
    sql`select format('drop trigger %I on %s', tgname, tgrelid::regclass) as drop, pg_get_triggerdef(oid) as make
        from pg_trigger where not tgisinternal`,
  )
  // Foreign keys go first, since they need the others.
  const constraints = await takeRules(
    tx,
    sql`select format('alter table %s drop constraint %I', conrelid::regclass, conname) as drop,
          format('alter table %s add constraint %I %s', conrelid::regclass, conname, pg_get_constraintdef(oid)) as make
        from pg_constraint where contype in ('f', 'p', 'u') and connamespace = 'public'::regnamespace order by contype`,
  )
  const indexes = await takeRules(
    tx,
    sql`select format('drop index %I', indexname) as drop, indexdef as make from pg_indexes where schemaname = 'public'`,
  )
  return { columns: new Map(columns.map(({ table, names }) => [table, names])), rules: [...triggers, ...constraints, ...indexes].reverse() }
}

async function takeRules(tx: Db, query: SQL) {
  const rules = await rows<{ drop: string; make: string }>(tx, query)
  for (const { drop } of rules) await tx.execute(sql.raw(drop))
  return rules
}
