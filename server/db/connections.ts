import { connect as connectSocket } from 'node:net'
import { setTimeout } from 'node:timers/promises'
import { DrizzleQueryError } from 'drizzle-orm'
import { drizzle } from 'drizzle-orm/node-postgres'
import pg from 'pg'
import { Halt, Late } from '../halt'
import { countStored } from '../http/stored'
import { refuse } from '../http/refusal'
import { cancelled, isVain, Turns, type Asker } from '../http/turns'
import { encoding } from '../settings'
import { forAskers, ownWork, type Db, type OpenDatabase } from './db'

/** The connection broke while changes were being kept: nobody can say whether they are. */
export class Unsettled extends Error {}

/** There is no connection: the server hung up, can't be reached or has given out all, or the driver has noticed before. */
function isBroken(error: unknown) {
  const { code = '', message } = error as Error & { code?: string }
  return /^(08|57P|53300|E(?!RR_))/.test(code) || /^Connection terminated|^timeout|not queryable$/.test(message)
}

/** Outside a transaction, the query that found no connection is wrapped once more. */
export const isDisconnection = (error: unknown): boolean =>
  error instanceof DrizzleQueryError && (isBroken(error.cause) || isDisconnection(error.cause))

/** Of one server's requests; with the connection that watches, 14 servers keep within 300. */
const connections = 20
const patience = { ms: 5000, refusal: '暂时连不上数据库，请稍后再试' }

/**
 * How many seconds a query may be without an answer, and a transaction without its next query: then the database ends it, for
 * nobody may be there any more, and its locks stop others.
 */
const limits = { request: { answer: 15, next: 10 }, ownWork: { answer: 0, next: 300 } }

export async function openServer(connectionString: string): Promise<OpenDatabase> {
  const pool = newPool({
    connectionString,
    max: connections,
    connectionTimeoutMillis: patience.ms,
    // Other servers may be waiting for one.
    idleTimeoutMillis: 3000,
    keepAlive: true,
    keepAliveInitialDelayMillis: 10_000,
  })
  await pool.query('select 1').catch(async (error) => {
    await pool.end()
    throw explained(error)
  })
  const turns = new Turns({ each: 4, all: connections, spare: 5, patience })
  const db = databaseOver({ pool, inTurn: (asker, work) => turns.take(asker ?? ownWork(), work), limits, watch })
  return { db, tidy: async () => {}, close: () => pool.end() }
}

/** A connection that breaks is replaced by the pool; without these listeners it would end the process. */
export const newPool = (config: pg.PoolConfig) =>
  new pg.Pool(config).on('error', () => {}).on('connect', (client) => client.on('error', () => {}))

interface Way {
  pool: pg.Pool
  inTurn<T>(asker: Asker | undefined, work: () => Promise<T>): Promise<T>
  /** Where the database itself is told of them. */
  limits?: typeof limits
  /** Called now and then while a query for somebody is without an answer. */
  watch(asker: Asker, client: pg.PoolClient, ms: number): void
}

export const databaseOver = (way: Way) => forAskers((asker) => over(way, asker))

function over(way: Way, asker?: Asker): Db {
  const onConnection = <T>(work: (client: Queries) => Promise<T>) =>
    way.inTurn(asker, async () => {
      const client = await connect(way.pool)
      let isLost = false
      try {
        return await work(limited(client, way, asker))
      } catch (error) {
        isLost = isBroken(error) || isDisconnection(error)
        throw error
      } finally {
        client.release(isLost)
      }
    })

  const db = queriesOver({ query: (...query) => onConnection((client) => client.query(...query)) }, asker)
  db.transaction = (work, config) =>
    onConnection(async (client) => {
      let isDone = false
      try {
        return await queriesOver(client, asker).transaction(async (tx) => {
          const result = await work(tx)
          isDone = true
          return result
        }, config)
      } catch (error) {
        throw isDone && isDisconnection(error) ? new Unsettled('connection lost at commit', { cause: (error as Error).cause }) : error
      }
    })
  return db
}

type Queries = { query(config: pg.QueryConfig, values: unknown[]): Promise<pg.QueryResult> }

function queriesOver({ query }: Queries, asker?: Asker) {
  const logger = asker && countStored(asker.sender)
  const counted = { query: logger?.counting(query) ?? query }
  return drizzle(counted as pg.PoolClient, { casing: 'snake_case', logger }) as unknown as Db
}

/** A server that has no connection to spare may have one in a moment; one that restarts is soon back. */
async function connect(pool: pg.Pool) {
  for (const end = Date.now() + patience.ms; ; await setTimeout(100)) {
    try {
      return await pool.connect()
    } catch (error) {
      if (Date.now() > end) throw new DrizzleQueryError('connect', [], error as Error)
    }
  }
}

function limited(client: pg.PoolClient, { limits, watch }: Way, asker?: Asker): Queries {
  const limit = limits?.[asker ? 'request' : 'ownWork']
  let begun: Promise<unknown> | undefined
  let isAlone = true
  return {
    async query(config, values) {
      const isBegin = config.text.startsWith('begin')
      if (isBegin) isAlone = false
      // Set with each transaction, and on the same way: PgBouncer keeps nothing that a connection is given at its start.
      const text =
        limit && isBegin
          ? `${config.text}; set local idle_in_transaction_session_timeout = '${limit.next}s'; set local statement_timeout = '${limit.answer}s'`
          : config.text
      if (asker) asker.isSaving ||= saves.test(text)
      const start = Date.now()
      const watching = asker && setInterval(() => watch(asker, client, Date.now() - start), 100)
      const answer = client.query({ ...config, text }, values).finally(() => clearInterval(watching))
      if (isBegin && !limit) {
        // The first query goes on the same way.
        begun = answer
        answer.catch(() => {})
        return { command: 'BEGIN' } as pg.QueryResult
      }
      try {
        const [result] = await Promise.all([answer, begun])
        if (text === 'commit' && result.command === 'ROLLBACK') throw new Error('A query had failed before: nothing was kept.')
        return result
      } catch (error) {
        if (asker && isVain(asker)) refuse(cancelled)
        // Outside a transaction the database knows no limit: `watch` has hung up.
        const isGivenUp = asker && !asker.isSaving && isAlone && limit && Date.now() - start > limit.answer * 1000
        if ((error as { code?: string }).code !== wasEnded && !isGivenUp) throw error
        return refuse(asker?.isSaving ? '保存花的时间太长，没有保存任何内容，请减少内容后再试' : '查询花的时间太长，请缩小范围后再试')
      }
    },
  }
}

/** What the database calls a query that took longer than it may. */
const wasEnded = '57014'

/** Whoever wants to save something locks it first. */
const saves = /\b(insert|update|delete|share)\b|lock/i

/** With a second more than it has, the database has ended the query by itself, unless nothing reaches it any more. */
function watch(asker: Asker, client: pg.PoolClient, ms: number) {
  if (ms > limits.request.answer * 1000 + 1000 || isLeft(asker, ms)) giveUp(client)
}

/** What saves something has locked it by then. */
export const isLeft = (asker: Asker, ms: number) => ms > 1000 && isVain(asker)

/** The database would go on with its query until it has the answer. It takes the wish to end one on another connection. */
function giveUp(client: pg.PoolClient) {
  const { host, port, processID, secretKey } = client as pg.PoolClient & { processID: number; secretKey: number }
  void client.end()
  const wish = Buffer.alloc(16)
  for (const [index, value] of [wish.length, 80877102, processID, secretKey].entries()) wish.writeInt32BE(value, index * 4)
  const socket = host.startsWith('/') ? connectSocket(`${host}/.s.PGSQL.${port}`) : connectSocket(port, host)
  socket.on('error', () => {}).end(wish)
}

/** A wrong name or password stays wrong. A server that can't be reached may be starting still. */
function explained({ code = '', message }: Error & { code?: string }) {
  if (code.startsWith('28')) return new Halt(`DATABASE_URL is wrong: ${message}. ${encoding}`)
  if (code.startsWith('3D')) return new Halt(`DATABASE_URL is wrong: ${message}.`)
  return new Late(`The database can't be reached yet: ${message || code}`)
}
