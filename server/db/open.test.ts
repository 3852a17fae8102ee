/*
 * Tests how a database is opened, shared, kept alive and closed. Without DATABASE_URL the first
 * test runs on a data directory of its own; with it the group for a PostgreSQL server runs
 * instead, and the last test runs either way. The group shares one test server, but the tests that
 * silence a connection or start several servers make their own place, since they would disturb the
 * others. Many steps poll until the database reports a state, because the next action only proves
 * something once that state is reached.
 */
import { mkdirSync, statSync, writeFileSync } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { connect, createServer, type AddressInfo, type Socket } from 'node:net'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { eq, sql } from 'drizzle-orm'
import pg from 'pg'
import { afterAll, beforeAll, describe, expect, inject, it } from 'vitest'
import { demoUserId } from '../books/people/users'
import { newPlace, startTestDatabase, startTestServer } from '../testing'
import { plantDemo } from './demo'
import { isDisconnection } from './connections'
import { rows, type Db } from './db'
import { openDatabase } from './open'
import { user } from './session'

/** A way to the database on which what is open can fall silent, as behind a cable that was pulled. */
async function openWire(databaseUrl: string) {
  // The client never connects; it only takes the address apart.
  const { host, port, database } = new pg.Client(databaseUrl)
  const open: Socket[] = []
  const wire = createServer((near) => {
    // A host that begins with a slash is the directory of a Unix socket, whose file name ends in
    // the port.
    const far = host.startsWith('/') ? connect(`${host}/.s.PGSQL.${port}`) : connect(port, host)
    for (const [from, to] of [
      [near, far],
      [far, near],
    ])
      from.on('error', () => {}).pipe(to)
    // An error without a listener would end the process, hence the empty handler above. Both ends
    // are kept here so that they can be silenced or destroyed later.
    open.push(near, far)
  })
  await new Promise<void>((resolve) => wire.listen(0, '127.0.0.1', resolve))
  // Port 0 lets the system choose a free port, so the address is known only once the server
  // listens.
  const address = `postgres://${new URL(databaseUrl).username}@127.0.0.1:${(wire.address() as AddressInfo).port}/${database}`
  return {
    address,
    fallSilent() {
      // The sockets stay open but nothing passes, so neither side is told of a break. Connections
      // made afterwards are not affected, which lets the test see a new one succeed.
      for (const socket of open) socket.unpipe().pause()
    },
    close() {
      wire.close()
      // Closing the server only stops new connections; the open ones have to be destroyed.
      for (const socket of open) socket.destroy()
    },
  }
}

it.skipIf(process.env.DATABASE_URL)(
  'starts over where a first start was cut short, keeps its books to itself, and gives the room of old rows back',
  { timeout: 60_000 },
  async () => {
    const { dataDir, clear } = await newPlace()
    // Leaves what an interrupted first start might: a db directory with nothing but its version
    // file, and a db.new beside it.
    for (const name of ['db', 'db.new']) mkdirSync(join(dataDir, name), { recursive: true })
    writeFileSync(join(dataDir, 'db', 'PG_VERSION'), '17')

    const { db, tidy, close } = await openDatabase({ dataDir })
    expect(statSync(join(dataDir, 'db')).mode & 0o777).toBe(0o700)
    const oldRows = () => rows(db, sql`select n_dead_tup::int as count from pg_stat_user_tables where relname = 'session'`)
    await db.execute(sql`insert into session (id_hash) select g from generate_series(1, 500) g`)
    await db.execute(sql`delete from session`)
    // Statistics are normally reported with a delay. Without this the count of dead rows could
    // still be the old one.
    await db.execute(sql`select pg_stat_force_next_flush()`)
    expect(await oldRows()).toEqual([{ count: 500 }])
    await tidy()
    expect(await oldRows()).toEqual([{ count: 0 }])

    await close()
    await clear()
  },
)

describe.runIf(process.env.DATABASE_URL)('on a PostgreSQL server', () => {
  let server: Awaited<ReturnType<typeof startTestServer>>
  beforeAll(async () => void (server = await startTestServer()))
  afterAll(() => server.stop())

  // A trigger that is not deferrable fires within the update, so it is certain that nothing was
  // saved. A deferred one fires at the commit, where the client can't tell whether the change was
  // kept. Hence the two messages.
  it.each([
    ['during the work', 'not deferrable', '暂时连不上数据库，请稍后再试'],
    ['while it is kept', 'deferrable initially deferred', '数据库连接中断，不能确定是否已保存，请核对后再试'],
  ])('outlives a connection that breaks %s, again and again', async (_when, timing, msg) => {
    const { db, newCompany } = server
    const { companyId, post } = await newCompany()
    const rename = (companyName: string) => post('/api/company/update', { companyId, companyName })
    // The trigger ends its own connection, and the sleep gives the signal time to arrive before
    // the update goes on.
    await db.execute(sql`create or replace function hang_up() returns trigger language plpgsql as
      'begin perform pg_terminate_backend(pg_backend_pid()), pg_sleep(1); return null; end'`)
    await db.execute(sql.raw(`create constraint trigger hang_up after update on company ${timing} for each row execute function hang_up()`))

    // More than there are connections: each has to be given back.
    const answers = await Promise.all(Array.from({ length: 25 }, () => rename('晨光')))
    expect(answers.map((answer) => [answer.status, answer.msg])).toEqual(answers.map(() => [400, msg]))

    await db.execute(sql`drop trigger hang_up on company`)
    expect(await rename('晨星')).toMatchObject({ status: 200 })
  })

  it('ends what nobody waits for any more, unless it saves something', async () => {
    const { db } = server
    let isGone = false
    const ask = () => db.askedBy({ sender: 'somebody', isGone: () => isGone, mayStop: true })
    const sleep = (seconds: number) => sql`select pg_sleep(${seconds}::int)`
    const search = expect(ask().execute(sleep(60))).rejects.toMatchObject({ cause: { message: '已取消' } })
    // The update before the sleep makes this a transaction that saves something. It has to finish
    // although the asker is gone, while the plain search is cancelled.
    const save = ask().transaction(async (tx) => {
      await tx.update(user).set({ userName: '小李' }).where(eq(user.userId, demoUserId))
      await tx.execute(sleep(3))
      return 'saved'
    })
    // The seconds are sent as a parameter, so the server lists both sleeps under this text. Both
    // must be running before isGone changes, or the test would not catch them at work.
    const sleeping = () => rows(db, sql`select 1 from pg_stat_activity where state = 'active' and query = 'select pg_sleep($1::int)'`)
    await expect.poll(sleeping).toHaveLength(2)
    isGone = true
    await search
    expect(await save).toBe('saved')
    await expect.poll(sleeping).toEqual([])
  })

  it('says of a search that it takes too long, in a transaction or not', { timeout: 30_000 }, async () => {
    const ask = () => server.db.askedBy({ sender: 'somebody' })
    // Longer than a search may take: if no limit stepped in, the sleep would end normally and the
    // expected refusal would be missing.
    const sleep = sql`select pg_sleep(25)`
    const searches = [ask().execute(sleep), ask().transaction((tx) => tx.execute(sleep))]
    const refusal = { cause: { message: '查询花的时间太长，请缩小范围后再试' } }
    await Promise.all(searches.map((search) => expect(search).rejects.toMatchObject(refusal)))
  })

  it('holds nobody up once a connection falls silent, and finds a new one', { timeout: 60_000 }, async () => {
    const { databaseUrl, dataDir, clear } = await newPlace(inject('template'))
    const wire = await openWire(databaseUrl!)
    const [near, far] = [await openDatabase({ databaseUrl, dataDir }), await openDatabase({ databaseUrl: wire.address, dataDir })]
    const rename = (db: Db) => db.update(user).set({ userName: '小王' }).where(eq(user.userId, demoUserId))
    const one = () => ({ sender: 'somebody' })

    // All four change the same row, so one holds it and the others wait in the database when the
    // wire falls silent. The holder's second rename then gets no answer.
    const cut = ['first', 'second', 'third', 'fourth'].map((sender) =>
      far.db.askedBy({ sender }).transaction(async (tx) => {
        await rename(tx)
        // By now the others wait for this row.
        await setTimeout(500)
        wire.fallSilent()
        await rename(tx)
      }),
    )
    // The expectations are attached at once, so that no rejection goes unhandled while the test
    // waits for other things.
    const lost = Promise.all(cut.map((one) => expect(one).rejects.toSatisfy(isDisconnection)))
    const start = Date.now()
    // This goes around the wire but needs the same row. It can finish only when the database lets
    // go of the silent connection's lock.
    const holdsUp = rename(near.db).then(() => Date.now() - start)
    await expect.poll(() => far.db.watch!.isSilent, { timeout: 10_000 }).toBe(true)
    expect(await holdsUp).toBeLessThan(25_000)
    await lost
    // The wire still accepts connections, so a fresh one gets through and the watch recovers.
    await rename(far.db.askedBy(one()))
    await expect.poll(() => far.db.watch!.isSilent, { timeout: 10_000 }).toBe(false)

    await near.db.execute(sql`insert into schema_migration (name) values ('9999_later.sql')`)
    await expect.poll(() => near.db.watch!.isOutdated, { timeout: 10_000 }).toBe(true)
    wire.close()
    await expect(rename(far.db.askedBy(one()))).rejects.toSatisfy(isDisconnection)
    await Promise.all([near.close(), far.close()])
    await clear()
  })

  it('is set up by several servers at once', async () => {
    const { databaseUrl, dataDir, clear } = await newPlace()
    const quickest = new pg.Client(databaseUrl)
    await quickest.connect()
    // The table is created but not committed, so both servers have to wait when they try to create
    // it too.
    await quickest.query('begin; create table schema_migration (name text primary key, applied_time timestamptz not null default now())')

    const start = async () => {
      const { db, close } = await openDatabase({ databaseUrl, dataDir })
      await plantDemo(db).finally(close)
    }
    const starts = Promise.allSettled([start(), start()])
    // Counts the sessions that wait for this very transaction, so it has to be asked on the same
    // connection before the commit. Two means that both servers have arrived. After the commit
    // their first attempt may fail, and migrate's second finds the table.
    const waiting = 'select 1 from pg_locks where not granted and transactionid = pg_current_xact_id()::xid'
    await expect.poll(async () => (await quickest.query(waiting)).rowCount).toBe(2)
    await quickest.query('commit')
    await quickest.end()

    expect(await starts).toEqual(Array(2).fill({ status: 'fulfilled' }))
    await clear()
  })
})

it('leaves files and network their turns while many wait for the database', async () => {
  const { db, dataDir, close } = await startTestDatabase()
  let waiting = 200
  const working = Array.from({ length: waiting }, () => db.transaction((tx) => tx.execute(sql`select 1`)).then(() => waiting--))
  // If the database work kept the event loop to itself, these five reads would end only after all
  // 200 transactions, and nothing would be left waiting.
  for (let step = 0; step < 5; step++) await readdir(dataDir)
  expect(waiting).toBeGreaterThan(0)
  await Promise.all(working)
  await close()
})
