import { existsSync, fsyncSync, mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import { PGlite } from '@electric-sql/pglite'
import { sql, type SQL } from 'drizzle-orm'
import type { PgDatabase, PgQueryResultHKT } from 'drizzle-orm/pg-core'
import { drizzle } from 'drizzle-orm/pglite'
import { openServer } from './connections'
import { lockFolder } from './lock'
import { migrate } from './migrate'
import { offerPause } from './pause'

/** The database, or a transaction on it: all code works with either, on either engine. */
export type Db = PgDatabase<PgQueryResultHKT>

export interface OpenDatabase {
  db: Db
  /** To be called now and then: what a database server does for itself, the one in this process must be told to. */
  tidy(): Promise<void>
  close(): Promise<void>
}

export async function openDatabase({ databaseUrl, dataDir }: { databaseUrl?: string; dataDir: string }): Promise<OpenDatabase> {
  const open = databaseUrl ? openServer(databaseUrl) : await openEmbedded(dataDir)
  await migrate(open.db)
  return open
}

/** Rows of a query written by hand. */
export async function rows<Row extends Record<string, unknown>>(db: Db, query: SQL): Promise<Row[]> {
  const result = (await db.execute(query)) as unknown as { rows: Row[] }
  return result.rows
}

async function openEmbedded(dataDir: string): Promise<OpenDatabase> {
  mkdirSync(dataDir, { recursive: true, mode: 0o700 })
  const unlock = await lockFolder(dataDir)
  const folder = join(dataDir, 'db')
  const client = existsSync(folder) && !existsSync(unfinished(folder)) ? await start(folder) : await create(folder)
  syncToDisk(client)
  leaveTurns(client)
  const endPauses = offerPause(client, dataDir)
  const db = drizzle(client, { casing: 'snake_case' }) as unknown as Db
  return {
    db,
    tidy: () => tidy(db),
    async close() {
      endPauses()
      await client.close()
      unlock()
    },
  }
}

const start = (dataDir: string) =>
  PGlite.create({ dataDir, startParams: [...PGlite.defaultStartParams.filter((param) => param !== '-F'), '-c', 'wal_sync_method=fsync'] })

/** Stands beside a database that is being made: a server that is killed over it must not take the half for the whole at its next start. */
const unfinished = (folder: string) => `${folder}.new`

async function create(folder: string) {
  mkdirSync(unfinished(folder), { recursive: true })
  rmSync(folder, { recursive: true, force: true })
  const client = await start(folder)
  rmSync(unfinished(folder), { recursive: true })
  return client
}

/** Gives back the room of old rows, counts what queries are planned by, and ends the log that a restart has to read. */
async function tidy(db: Db) {
  const changed = await rows<{ name: string }>(
    db,
    sql`select relid::regclass::text as name from pg_stat_all_tables
        where schemaname <> 'pg_toast' and (n_dead_tup > 100 + n_live_tup / 5 or n_mod_since_analyze > 100 + n_live_tup / 10)`,
  )
  for (const { name } of changed) await db.execute(sql.raw(`vacuum analyze ${name}`))
  await db.execute(sql`checkpoint`)
}

interface NodeStream {
  nfd: number
}

/** The engine's file layer has no fsync of its own; with this one, a commit is on the disk before it is answered. */
function syncToDisk(client: PGlite) {
  const { FS } = client.Module as unknown as {
    FS: { lookupPath(path: string): { node: { mount: { type: { stream_ops: { fsync?(stream: NodeStream): void } } } } } }
  }
  FS.lookupPath('/pglite/data').node.mount.type.stream_ops.fsync = ({ nfd }) => fsyncSync(nfd)
}

/** The next transaction would begin the moment one ends, and as long as any wait, nothing would arrive from network or disk. */
function leaveTurns(client: PGlite) {
  const alone = client._runExclusiveTransaction.bind(client)
  client._runExclusiveTransaction = (work) => alone(() => setImmediate().then(work))
}
