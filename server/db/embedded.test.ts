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

  it('has what is changed on the disk before it answers', async () => {
    const syncs = join(books.dataDir, 'syncs')
    const stop = await tellThreads(`{
      const fs = process.getBuiltinModule('node:fs')
      const { fsyncSync } = fs
      fs.fsyncSync = (file) => (fs.appendFileSync('${syncs}', '.'), fsyncSync(file))
      fs.writeFileSync('${syncs}', '')
    }`)
    await expect.poll(() => existsSync(syncs)).toBe(true)
    stop()
    await books.db.execute(sql`select 1`)
    expect(readFileSync(syncs, 'utf8')).toBe('')
    await books.db.update(user).set({ userName: '小王' })
    expect(readFileSync(syncs, 'utf8')).toBe('.')
  })

  const endless = (db: Db) => rows(db, sql`select count(*) from generate_series(1, 1000000) a, generate_series(1, 1000000) b`)
  const msg = (error: Error) => (error.cause as Error).message

  it(
    'ends a query after 5 s when somebody waits, then lets others go first, and keeps nothing of a save',
    { timeout: 120_000 },
    async () => {
      const [search, save, neighbour] = ['a', 'a', 'b'].map((sender) => books.db.askedBy({ sender }))
      const name = async () => (await neighbour.select({ name: user.userName }).from(user).limit(1))[0].name
      const before = await name()
      const searched = endless(search).catch(msg)
      const saved = save
        .transaction(async (tx) => {
          await tx.update(user).set({ userName: '小张' })
          await endless(tx)
        })
        .catch(msg)
      const waits: number[] = []
      for (const end = Date.now() + 13_000; Date.now() < end; await setTimeout(50)) {
        const start = Date.now()
        expect(await name()).toBe(before)
        waits.push(Date.now() - start)
      }
      expect(await searched).toBe('查询花的时间太长，请缩小范围后再试')
      expect(await saved).toBe('保存花的时间太长，没有保存任何内容，请减少内容后再试')
      const long = waits.filter((ms) => ms > 1000)
      expect(long).toHaveLength(2)
      expect(Math.max(...long)).toBeLessThan(6000)
    },
  )

  it('opens the books anew when a query doesn’t listen', async () => {
    const stop = await tellThreads('globalThis.endQuery = () => {}')
    await setTimeout(100)
    stop()
    const lost = expect(endless(books.db.askedBy({ sender: 'c' }))).rejects.toSatisfy(isDisconnection)
    await setTimeout(100)
    await books.db.update(user).set({ userName: '小李' })
    await lost
  })
})
