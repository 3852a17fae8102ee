import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { SQL } from 'drizzle-orm'
import type { PgDatabase, PgQueryResultHKT } from 'drizzle-orm/pg-core'
import { Halt } from '../halt'
import { openServer } from './connections'
import { isEmpty } from './copy'
import { openEmbedded } from './embedded'
import { migrate } from './migrate'

/** The database, or a transaction on it: all code works with either, on either engine. */
export type Db = PgDatabase<PgQueryResultHKT>

export interface OpenDatabase {
  db: Db
  /** To be called now and then: what a database server does for itself, the one in this process must be told to. */
  tidy(): Promise<void>
  close(): Promise<void>
}

export interface Place {
  databaseUrl?: string
  dataDir: string
}

export async function openDatabase(place: Place): Promise<OpenDatabase> {
  const open = await connect(place)
  try {
    if (place.databaseUrl && existsSync(join(place.dataDir, 'db')) && (await isEmpty(open.db)))
      throw new Halt(
        `DATABASE_URL leads to an empty database, but there are books in ${place.dataDir}. Bring them over with "npm run restore", or move ${join(place.dataDir, 'db')} away to begin anew.`,
      )
    await migrate(open.db)
    return open
  } catch (error) {
    await open.close()
    throw error
  }
}

/** As it is, whatever version it has. */
export const connect = async ({ databaseUrl, dataDir }: Place) => (databaseUrl ? openServer(databaseUrl) : openEmbedded(dataDir))

/** Rows of a query written by hand. */
export async function rows<Row extends Record<string, unknown>>(db: Db, query: SQL): Promise<Row[]> {
  const result = (await db.execute(query)) as unknown as { rows: Row[] }
  return result.rows
}
