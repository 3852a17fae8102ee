import { sql, type SQL } from 'drizzle-orm'
import type { PgDatabase, PgQueryResultHKT } from 'drizzle-orm/pg-core'
import type { Asker } from '../http/turns'

/** The database, or a transaction on it: all code works with either, on either engine. */
export type Db = PgDatabase<PgQueryResultHKT>

/** What a server knows of a database that it may share with others. */
export interface Watch {
  /** It hasn't answered for some seconds. */
  readonly isSilent: boolean
  /** A newer server has changed the tables. */
  readonly isOutdated: boolean
  /** Asks at once whether they have changed. */
  look(): Promise<boolean>
}

/** What the server works with by itself, and what it gives to those who ask for something: whose turn it is depends on them. */
export interface Database extends Db {
  askedBy(asker: Asker): Db
  watch?: Watch
}

export const forAskers = (over: (asker?: Asker) => Db): Database => Object.assign(over(), { askedBy: over })

/** The server's own works have turns like a user's. */
export const ownWork = () => ({ sender: 'server' })

export interface OpenDatabase {
  db: Database
  /** To be called now and then: what a database server does for itself, the one in this process must be told to. */
  tidy(): Promise<void>
  close(): Promise<void>
}

/** Rows of a query written by hand. */
export async function rows<Row extends Record<string, unknown>>(db: Db, query: SQL): Promise<Row[]> {
  const result = (await db.execute(query)) as unknown as { rows: Row[] }
  return result.rows
}

/** Whether this transaction has changed anything yet. */
export async function hasChanged(tx: Db) {
  const [{ isChange }] = await rows<{ isChange: boolean }>(tx, sql`select pg_current_xact_id_if_assigned() is not null as "isChange"`)
  return isChange
}
