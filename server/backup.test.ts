/*
 * Backs up real test databases and restores them elsewhere, to show that a backup is consistent,
 * complete and cleared away at the right time. In the first test, transactions keep moving one
 * unit from a "left" to a "right" number while the backup runs, so a copy that caught half a
 * transaction would show a wrong sum. The second fills a folder with made-up backup names and
 * checks which of them remain after a real one.
 */
import {
  copyFileSync,
  cpSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { sql } from 'drizzle-orm'
import { afterAll, expect, it } from 'vitest'
import { backUp, rowsFile } from './backup'
import { demoCompanyId } from './books/people/users'
import { rows, type Db } from './db/db'
import { openDatabase } from './db/open'
import type { Place } from './db/place'
import { restore } from './restore'
import { firstBooks, newPlace, startTestDatabase } from './testing'

const backupDir = mkdtempSync(join(tmpdir(), 'books-backup-'))
afterAll(() => rmSync(backupDir, { recursive: true }))

const move = (db: Db) =>
  db.transaction(async (tx) => {
    // Both updates belong to one transaction: left and right add up to 10000 before and after it,
    // and to 9999 in between.
    await tx.execute(sql`update gone_number set highest = highest - 1 where kind = 'left'`)
    await tx.execute(sql`update gone_number set highest = highest + 1 where kind = 'right'`)
  })

/** What a server finds there. */
async function purses(place: Place) {
  const { db, close } = await openDatabase(place)
  const found = await rows<{ highest: number }>(db, sql`select highest from gone_number where kind in ('left', 'right') order by kind`)
  await close()
  return found.map(({ highest }) => highest)
}

/** What the books tell once a backup is restored elsewhere. */
async function restored(backup: string) {
  const { clear, ...place } = await newPlace()
  await restore({ ...place, backupDir }, backup)
  // Restoring again into the same place must be refused, not overwrite the books that are there
  // now.
  await expect(restore({ ...place, backupDir }, backup)).rejects.toThrow('There are books already')
  expect(readFileSync(join(place.dataDir, 'files', '7', 'receipt.png'), 'utf8')).toBe('receipt')
  return purses(place).finally(clear)
}

it('copies books and files while people work, and when nobody does', async () => {
  const { db, dataDir, databaseUrl, close } = await startTestDatabase()
  const settings = { dataDir, databaseUrl, backupDir }
  mkdirSync(join(dataDir, 'files', '7'), { recursive: true })
  writeFileSync(join(dataDir, 'files', '7', 'receipt.png'), 'receipt')
  await db.execute(sql`insert into gone_number values (${demoCompanyId}, 'left', 10000), (${demoCompanyId}, 'right', 0)`)

  let [moved, isOver] = [0, false]
  const working = (async () => {
    for (; !isOver; moved++) await move(db)
  })()
  // Makes sure that the moves are well under way before the backup starts.
  await expect.poll(() => moved, { timeout: 20_000 }).toBeGreaterThan(20)
  const before = moved
  const first = await backUp(settings)
  // One more than was counted, as a move may be committed and in the backup before moved++ has
  // run.
  const after = moved + 1
  isOver = true
  // The last move has to end first: from here on moved is exact, and so is what the second backup
  // must hold.
  await working
  const second = await backUp(settings)

  const [left, right] = await restored(first)
  expect(left + right).toBe(10000)
  expect(right).toBeGreaterThanOrEqual(before)
  expect(right).toBeLessThanOrEqual(after)
  expect(await restored(second)).toEqual([10000 - moved, moved])
  // Two names for one file on the disk: the second backup has linked the receipt of the first
  // instead of copying it.
  expect(statSync(join(second, 'files', '7', 'receipt.png')).nlink).toBe(2)

  const [cutShort, harmed] = [`${second}.new`, join(backupDir, 'harmed')]
  for (const copy of [cutShort, harmed]) cpSync(second, copy, { recursive: true })
  // The other copy is complete but bears the name of an unfinished backup; this one has a proper
  // name but lost the end of its rows. Neither may be restored.
  truncateSync(join(harmed, rowsFile), 5000)
  for (const copy of [cutShort, harmed]) await expect(restore(settings, copy)).rejects.toThrow("isn't whole")
  await close()
})

it('keeps the last fourteen of these books, those of others, those made while the clock was ahead, and whatever else lies there', async () => {
  const { dataDir, databaseUrl, close } = await startTestDatabase()
  // A folder of its own, so that the backups of the test before don't count among the fourteen.
  const folder = join(backupDir, 'more')
  const old = Array.from({ length: 14 }, (_, day) => `2020-01-${10 + day}_033000000`)
  const ahead = old.map((name) => name.replace('2020', '2999'))
  const others = '2020-01-01_033000000'
  for (const name of ['notes', '2020-01-09_033000000.new', others, ...old, ...ahead]) mkdirSync(join(folder, name), { recursive: true })
  copyFileSync(firstBooks, join(folder, others, rowsFile))
  const made = await backUp({ dataDir, databaseUrl, backupDir: folder })
  await close()
  // The fourteen old ones have no rows to tell whose they are and count as these books'. With the
  // new one they are fifteen, so the oldest, 2020-01-10, goes, as does the unfinished 2020-01-09.
  expect(readdirSync(folder)).toEqual([others, ...old.slice(1), basename(made), ...ahead, 'last', 'notes'])
  expect(realpathSync(join(folder, 'last'))).toBe(made)
})
