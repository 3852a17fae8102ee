import { chmodSync, existsSync, mkdirSync, readFileSync, renameSync, rmSync, statfsSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { sql } from 'drizzle-orm'
import { Halt, Told } from '../halt'
import { Turns } from '../http/turns'
import { databaseOver, isLeft, newPool } from './connections'
import { copyRows } from './copy'
import { ownWork, rows, type Db, type OpenDatabase } from './db'
import { Engine, full } from './engine'
import { lockFolder } from './lock'
import { newerBooks } from './migrate'
import { offerPause } from './pause'
import { holdFolder } from './place'

/**
 * Each major version of the built-in database opens only what it has written itself. Before its library steps to the next
 * one, the last stays here under a name of its own ("pglite-19": "npm:@electric-sql/pglite@0.6.4"), so that no company's
 * books stay shut.
 */
export const engines: Record<string, string> = { 19: '@electric-sql/pglite' }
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
  const { db, turns, close } = isWhole(folder) ? await start(folder) : await create(folder)
  const endPauses = offerPause(turns, dataDir)
  return {
    db,
    tidy: () => tidy(db),
    async close() {
      endPauses()
      await close()
      unlock()
    },
  }
}

/** To read a database in the version that it has. */
export async function openFolder(dataDir: string): Promise<Pick<OpenDatabase, 'db' | 'close'>> {
  const unlock = await lockFolder(dataDir)
  const { db, close } = await start(join(dataDir, 'db'))
  return { db, close: () => close().then(unlock) }
}

/** For the next file of the log, which is 16 MB. */
function hasRoom(folder: string) {
  const { bavail, bsize } = statfsSync(dirname(folder))
  return bavail * bsize > 16 * 1024 ** 2
}

async function start(folder: string) {
  const name = engines[existsSync(folder) ? versionOf(folder) : newest()]
  if (!name) throw new Halt(newerBooks)
  const books = { folder, library: createRequire(import.meta.url).resolve(name) }
  let engine: Engine | undefined
  const pool = newPool({
    stream: () => (engine = new Engine(books, engine)),
    user: 'postgres',
    database: 'postgres',
    ssl: false,
    pipeline: true,
    max: 1,
    idleTimeoutMillis: 0,
  })
  await pool.query('select 1').catch((error) => {
    throw hasRoom(folder) ? (error.cause ?? error) : new Told(full)
  })
  // The folder above may be open to everybody.
  chmodSync(folder, 0o700)

  const [turns, needFolder] = [new Turns({ all: 1 }), holdFolder(folder)]
  const db = databaseOver({
    pool,
    inTurn: (asker, work) =>
      turns.take(asker ?? ownWork(), () => {
        // It would write into the folder that was put in the place of its own.
        needFolder()
        return work()
      }),
    // There is one connection: others wait as long as the query in work.
    watch(asker) {
      const { busyFor } = engine!
      const isTooLong = busyFor > (turns.isAwaited(asker.sender) ? 5000 : 15_000)
      if ((isTooLong || isLeft(asker, busyFor)) && engine!.endQuery() && isTooLong) turns.holdBack(asker.sender, busyFor)
    },
  })
  const close = async () => {
    await pool.end()
    await engine!.over
  }
  return { db, turns, close }
}

/** Stands beside a database that is being made: a server that is killed over it must not take the half for the whole at its next start. */
const unfinished = (folder: string) => `${folder}.new`
const isWhole = (folder: string) => existsSync(folder) && !existsSync(unfinished(folder))

/** The books as an older version of the database has left them, until the new one holds them. */
const former = (folder: string) => `${folder}.former`

async function create(folder: string) {
  mkdirSync(unfinished(folder), { recursive: true })
  rmSync(folder, { recursive: true, force: true })
  const books = await start(folder)
  if (existsSync(former(folder))) {
    const earlier = await start(former(folder))
    await copyRows(earlier.db, books.db)
    await earlier.close()
  }
  // Making a database takes memory that its thread would keep.
  await books.close()
  rmSync(unfinished(folder), { recursive: true })
  rmSync(former(folder), { recursive: true, force: true })
  return start(folder)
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
