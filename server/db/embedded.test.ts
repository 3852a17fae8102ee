/*
 * Tests the built-in database as a whole: that a change is on the disk before it is answered, and
 * that an endless query can't keep others waiting. To see or disturb what happens in the
 * database's thread, code is sent there. What it replaces is not put back, so the case that
 * disables endQuery comes last.
 */
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { sql } from 'drizzle-orm'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { startTestDatabase } from '../testing'
import { isDisconnection } from './connections'
import { rows, type Db } from './db'
import { tellThreads } from './engine'
import { user } from './session'

describe.skipIf(process.env.DATABASE_URL)('the built-in database', () => {
  let books: Awaited<ReturnType<typeof startTestDatabase>>
  beforeAll(async () => void (books = await startTestDatabase()))
  afterAll(() => books.close())

  /** Has the database's thread do something, which then writes an empty file of this name. */
  async function inThread(name: string, expression: string) {
    const file = join(books.dataDir, name)
    const stop = await tellThreads(`{
      const fs = process.getBuiltinModule('node:fs')
      const file = '${file}'
      ${expression}
      fs.writeFileSync(file, '')
    }`)
    // The file is written after the expression has run, so once it exists the change is in force.
    await expect.poll(() => existsSync(file)).toBe(true)
    stop()
    return file
  }

  it('has what is changed on the disk before it answers', async () => {
    const syncs = await inThread(
      'syncs',
      'const { fsyncSync } = fs; fs.fsyncSync = (synced) => (fs.appendFileSync(file, "."), fsyncSync(synced))',
    )
    await books.db.execute(sql`select 1`)
    expect(readFileSync(syncs, 'utf8')).toBe('')
    await books.db.update(user).set({ userName: '小王' })
    // One dot for each sync: reading caused none, and the update had caused exactly one when it
    // answered.
    expect(readFileSync(syncs, 'utf8')).toBe('.')
  })

  const endless = (db: Db) => rows(db, sql`select count(*) from generate_series(1, 1000000) a, generate_series(1, 1000000) b`)

  it('ends a query sooner when somebody waits, then lets others go first, and keeps nothing of a save', async () => {
    // The search and the save share a sender, and the neighbour is another. Its waiting lowers
    // their limit from 15 to 5 seconds.
    const [search, save, neighbour] = ['a', 'a', 'b'].map((sender) => books.db.askedBy({ sender }))
    const name = async () => (await neighbour.select({ name: user.userName }).from(user).limit(1))[0].name
    const before = await name()
    const ended: string[] = []
    const note = (error: Error) => ended.push((error.cause as Error).message)
    const start = Date.now()
    const searched = endless(search).catch(note)
    const saved = save
      .transaction(async (tx) => {
        await tx.update(user).set({ userName: '小张' })
        await endless(tx)
      })
      .catch(note)
    // How often the neighbour was answered before the first of the two ended, and then before the
    // second did.
    const turns = [0, 0]
    while (ended.length < 2) {
      // The save has already renamed the user within its transaction, which nobody else may see.
      expect(await name()).toBe(before)
      turns[ended.length]++
      await setTimeout(50)
    }
    await Promise.all([searched, saved])
    expect(ended.sort()).toEqual(['保存花的时间太长，没有保存任何内容，请减少内容后再试', '查询花的时间太长，请缩小范围后再试'])
    // The sender was held back after its first long query, so the neighbour got several turns
    // before the next one began.
    expect(turns[1]).toBeGreaterThan(5)
    // Two that nobody waits for take 30 s.
    expect(Date.now() - start).toBeLessThan(30_000)
  })

  it('opens the books anew when a query doesn’t listen', async () => {
    await inThread('deaf', 'globalThis.endQuery = () => {}')
    // The expectation is attached at once, so that the rejection finds a handler even while the
    // update is awaited.
    const lost = expect(endless(books.db.askedBy({ sender: 'c' }))).rejects.toSatisfy(isDisconnection)
    // Gives the endless query time to start, so that the update has to get past it.
    await setTimeout(100)
    await books.db.update(user).set({ userName: '小李' })
    await lost
  })
})
