import { createReadStream, createWriteStream } from 'node:fs'
import { pipeline } from 'node:stream/promises'
import { createGunzip, createGzip } from 'node:zlib'
import { sql } from 'drizzle-orm'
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
    const lines = (rest + text).split('\n')
    rest = lines.pop()!
    yield* lines
  }
}

/** All or nothing. */
async function fill(db: Db, lines: Lines) {
  await db.transaction(async (tx) => {
    let links: Link[] | undefined
    for await (const line of lines) {
      const [table] = line.split(' ', 1)
      const found = line.slice(table.length)
      links ??= await makeTables(tx, JSON.parse(found))
      if (table === sequences)
        await tx.execute(sql`select setval(quote_ident(sequencename)::regclass, last_value)
          from json_populate_recordset(null::pg_sequences, ${found}) where schemaname = 'public'`)
      else {
        const [{ columns }] = await rows<{ columns: string }>(
          tx,
          sql`select string_agg(quote_ident(attname), ', ') as columns from pg_attribute
              where attrelid = ${table}::regclass and attnum > 0 and not attisdropped and attgenerated = ''`,
        )
        await tx.execute(
          sql`insert into ${sql.raw(`${table} (${columns}) select ${columns} from json_populate_recordset(null::${table},`)} ${found})`,
        )
      }
    }
    for (const { table, name, rule } of links ?? []) await tx.execute(sql.raw(`alter table ${table} add constraint ${name} ${rule}`))
  })
}

interface Link extends Record<string, unknown> {
  table: string
  name: string
  rule: string
}

/** Without the rules by which rows name each other, which can hold only when all are there. */
async function makeTables(tx: Db, steps: { name: string }[]) {
  await migrate(
    tx,
    steps.map(({ name }) => name),
  )
  const links = await rows<Link>(
    tx,
    sql`select conrelid::regclass::text as table, quote_ident(conname) as name, pg_get_constraintdef(oid) as rule
        from pg_constraint where contype = 'f' and connamespace = 'public'::regnamespace`,
  )
  for (const { table, name } of links) await tx.execute(sql.raw(`alter table ${table} drop constraint ${name}`))
  await tx.execute(sql.raw(`truncate ${(await tablesOf(tx)).map(({ name }) => name).join()}`))
  return links
}
