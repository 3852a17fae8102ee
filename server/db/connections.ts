import { DrizzleQueryError } from 'drizzle-orm'
import { drizzle } from 'drizzle-orm/node-postgres'
import pg from 'pg'
import { Halt, Told } from '../halt'
import { encoding } from '../settings'
import type { Db, OpenDatabase } from './db'

/** The connection broke while changes were being kept: nobody can say whether they are. */
export class Unsettled extends Error {}

/** Whether a query failed because there is no connection: the server hung up, can't be reached, or the driver has noticed before. */
export function isDisconnection(error: unknown) {
  if (!(error instanceof DrizzleQueryError)) return false
  const { code = '', message } = error.cause as Error & { code?: string }
  return /^(08|57P|E(?!RR_))/.test(code) || /^Connection terminated|not queryable$/.test(message)
}

export async function openServer(connectionString: string): Promise<OpenDatabase> {
  const pool = new pg.Pool({ connectionString, max: 20 })
  const over = (client: pg.Pool | pg.PoolClient) => drizzle(client, { casing: 'snake_case' }) as unknown as Db
  const sessions = new WeakMap<pg.PoolClient, Db>()
  // A connection that breaks is replaced by the pool; without these listeners it would end the process.
  pool.on('error', () => {})
  pool.on('connect', (client) => {
    client.on('error', () => {})
    sessions.set(client, over(client))
  })
  await pool.query('select 1').catch(async (error) => {
    await pool.end()
    throw explained(error)
  })

  const db = over(pool)
  // The library's own way never gives a connection back that breaks before the transaction has begun.
  db.transaction = async (work, config) => {
    const client = await pool.connect().catch((error) => {
      throw new DrizzleQueryError('connect', [], error)
    })
    let [isDone, isBroken] = [false, false]
    try {
      return await sessions.get(client)!.transaction(async (tx) => {
        const result = await work(tx)
        isDone = true
        return result
      }, config)
    } catch (error) {
      isBroken = isDisconnection(error)
      throw isBroken && isDone ? new Unsettled('connection lost at commit', { cause: (error as Error).cause }) : error
    } finally {
      client.release(isBroken)
    }
  }
  return { db, tidy: async () => {}, close: () => pool.end() }
}

/** A wrong name or password stays wrong. A server that can't be reached may be starting still. */
function explained({ code = '', message }: Error & { code?: string }) {
  if (code.startsWith('28')) return new Halt(`DATABASE_URL is wrong: ${message}. ${encoding}`)
  if (code.startsWith('3D')) return new Halt(`DATABASE_URL is wrong: ${message}.`)
  return new Told(`The database can't be reached yet: ${message || code}`)
}
