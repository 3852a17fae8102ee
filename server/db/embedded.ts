import { chmodSync, existsSync, fsyncSync, mkdirSync, readFileSync, renameSync, rmSync, statfsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { PGlite } from '@electric-sql/pglite'
import { sql } from 'drizzle-orm'
import { drizzle } from 'drizzle-orm/pglite'
import { Halt, Told } from '../halt'
import { countStored } from '../http/stored'
import { Turns } from '../http/turns'
import { copyRows } from './copy'
import { holdFolder } from './place'
import { lockFolder } from './lock'
import { newerBooks } from './migrate'
import { forAskers, ownWork, rows, type Db, type OpenDatabase } from './db'
import { offerPause } from './pause'

/**
 * Each major version of the built-in database opens only what it has written itself. Before its library steps to the next
 * one, the last stays here under a name of its own ("pglite-19": "npm:@electric-sql/pglite@0.6.4"), so that no company's
 * books stay shut.
 */
export const engines: Record<string, () => Promise<typeof PGlite>> = { 19: async () => PGlite }
const newest = () => Object.keys(engines).at(-1)!

const versionOf = (folder: string) => readFileSync(join(folder, 'PG_VERSION'), 'utf8').trim()

export async function openEmbedded(dataDir: string): Promise<OpenDatabase> {
  mkdirSync(dataDir, { recursive: true, mode: 0o700 })
  const unlock = await lockFolder(dataDir)
  const folder = join(dataDir, 'db')
  if (isWhole(folder) && Number(versionOf(folder)) < Number(newest())) {
    rmSync(former(folder), { recursive: true, force: true })
    renameSync(folder, former(folder))
  }
  const client = isWhole(folder) ? await start(folder) : await create(folder)
  const endPauses = offerPause(client, dataDir)
  const db = over(client, folder)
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

/** To read a database in the version that it has. */
export async function openFolder(dataDir: string): Promise<Pick<OpenDatabase, 'db' | 'close'>> {
  const unlock = await lockFolder(dataDir)
  const folder = join(dataDir, 'db')
  const client = await start(folder)
  return { db: over(client, folder), close: () => client.close().then(unlock) }
}

/** None begins when the folder was moved away: it would write into the one that is put in its place. */
function over(client: PGlite, folder: string) {
  const [turns, needFolder] = [new Turns({ all: 1 }), holdFolder(folder)]
  return forAskers((asker) => {
    const inTurn = <T>(work: () => Promise<T>) =>
      turns.take(asker ?? ownWork(), () => {
        needFolder()
        return work()
      })
    const logger = asker && countStored(asker.sender)
    const queries: Pick<PGlite, 'query' | 'transaction'> = {
      query: (...query) => inTurn(() => client.query(...query)),
      transaction: (work) => inTurn(() => client.transaction((tx) => work({ ...tx, query: logger?.counting(tx.query) ?? tx.query }))),
    }
    return drizzle(queries as PGlite, { casing: 'snake_case', logger }) as unknown as Db
  })
}

const full = 'The disk is full: the books have no room to go on.'

/** For the next file of the log, which is 16 MB. */
function hasRoom(folder: string) {
  const { bavail, bsize } = statfsSync(dirname(folder))
  return bavail * bsize > 16 * 1024 ** 2
}

async function start(folder: string) {
  const engine = await engines[existsSync(folder) ? versionOf(folder) : newest()]?.()
  if (!engine) throw new Halt(newerBooks)
  const startParams = [...engine.defaultStartParams.filter((param) => param !== '-F'), '-c', 'wal_sync_method=fsync']
  const client = await engine.create({ dataDir: folder, startParams }).catch((error) => {
    throw hasRoom(folder) ? error : new Told(full)
  })
  // The folder above may be open to everybody.
  chmodSync(folder, 0o700)
  syncToDisk(client)
  return client
}

/** Stands beside a database that is being made: a server that is killed over it must not take the half for the whole at its next start. */
const unfinished = (folder: string) => `${folder}.new`
const isWhole = (folder: string) => existsSync(folder) && !existsSync(unfinished(folder))

/** The books as an older version of the database has left them, until the new one holds them. */
const former = (folder: string) => `${folder}.former`

async function create(folder: string) {
  mkdirSync(unfinished(folder), { recursive: true })
  rmSync(folder, { recursive: true, force: true })
  const client = await start(folder)
  if (existsSync(former(folder))) {
    const earlier = await start(former(folder))
    await copyRows(over(earlier, former(folder)), over(client, folder))
    await earlier.close()
  }
  rmSync(unfinished(folder), { recursive: true })
  rmSync(former(folder), { recursive: true, force: true })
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
  node: object
}

interface FileLayer {
  FS: {
    getPath(node: object): string
    lookupPath(path: string): { node: { mount: { type: { stream_ops: StreamWork } } } }
  }
}

interface StreamWork {
  fsync?(stream: NodeStream): void
  write(stream: NodeStream, ...rest: unknown[]): number
}

/**
 * The engine's file layer has no fsync of its own; with this one, a commit is on the disk before it is answered. And where the
 * disk has no room for the log, the engine would wait for ever: the server ends instead, to be started anew.
 */
function syncToDisk(client: PGlite) {
  const { FS } = client.Module as unknown as FileLayer
  const files = FS.lookupPath('/pglite/data').node.mount.type.stream_ops
  const { write } = files
  files.fsync = ({ nfd }) => fsyncSync(nfd)
  files.write = (stream, ...rest) => {
    try {
      return write(stream, ...rest)
    } catch (error) {
      if (!FS.getPath(stream.node).includes('/pg_wal/')) throw error
      console.error(full)
      process.exit(1)
    }
  }
}
