import { fsyncSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { PGlite } from '@electric-sql/pglite'
import type { SQL } from 'drizzle-orm'
import { drizzle as drizzleServer } from 'drizzle-orm/node-postgres'
import type { PgDatabase, PgQueryResultHKT } from 'drizzle-orm/pg-core'
import { drizzle as drizzleEmbedded } from 'drizzle-orm/pglite'
import pg from 'pg'
import { migrate } from './migrate'

/** The database, or a transaction on it: all code works with either, on either engine. */
export type Db = PgDatabase<PgQueryResultHKT>

export interface OpenDatabase {
  db: Db
  close(): Promise<void>
}

export async function openDatabase({ databaseUrl, dataDir }: { databaseUrl?: string; dataDir: string }): Promise<OpenDatabase> {
  const open = databaseUrl ? openServer(databaseUrl) : await openEmbedded(join(dataDir, 'db'))
  await migrate(open.db)
  return open
}

/** Rows of a query written by hand. */
export async function rows<Row extends Record<string, unknown>>(db: Db, query: SQL): Promise<Row[]> {
  const result = (await db.execute(query)) as unknown as { rows: Row[] }
  return result.rows
}

function openServer(connectionString: string): OpenDatabase {
  const pool = new pg.Pool({ connectionString, max: 20 })
  // A connection that breaks while idle is replaced by the pool; without a listener it would end the process.
  pool.on('error', () => {})
  return { db: drizzleServer(pool, { casing: 'snake_case' }) as unknown as Db, close: () => pool.end() }
}

async function openEmbedded(directory: string): Promise<OpenDatabase> {
  mkdirSync(directory, { recursive: true, mode: 0o700 })
  const client = await PGlite.create({
    dataDir: directory,
    startParams: [...PGlite.defaultStartParams.filter((param) => param !== '-F'), '-c', 'wal_sync_method=fsync'],
  })
  syncToDisk(client)
  return { db: drizzleEmbedded(client, { casing: 'snake_case' }) as unknown as Db, close: () => client.close() }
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
