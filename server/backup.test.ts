import { spawnSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { sql } from 'drizzle-orm'
import { afterAll, expect, it } from 'vitest'
import { backUp } from './backup'
import { openDatabase, rows, type Db } from './db/open'
import { startTestDatabase } from './testing'
import { command, databaseAddress } from './testing/template'

const backupDir = mkdtempSync(join(tmpdir(), 'books-backup-'))
afterAll(() => rmSync(backupDir, { recursive: true }))

const move = (db: Db) =>
  db.transaction(async (tx) => {
    await tx.execute(sql`update purse set je = je - 1 where name = 'left'`)
    await tx.execute(sql`update purse set je = je + 1 where name = 'right'`)
  })

/** What a server finds that is started on the backup. */
async function purses(dataDir: string) {
  const name = process.env.DATABASE_URL && `books_restored_${process.pid}_${Date.now()}`
  const databaseUrl = name ? databaseAddress(name) : undefined
  if (name) {
    await command(`create database ${name}`)
    expect(spawnSync('pg_restore', ['--no-owner', `--dbname=${databaseUrl}`, join(dataDir, 'db.dump')]).status).toBe(0)
  }
  const { db, close } = await openDatabase({ databaseUrl, dataDir })
  const found = await rows<{ je: number }>(db, sql`select je from purse order by name`)
  await close()
  if (name) await command(`drop database ${name}`)
  return found.map(({ je }) => je)
}

it('copies books and files while people work, and when nobody does', async () => {
  const { db, dataDir, databaseUrl, close } = await startTestDatabase()
  const settings = { dataDir, databaseUrl, backupDir }
  mkdirSync(join(dataDir, 'files', '7'), { recursive: true })
  writeFileSync(join(dataDir, 'files', '7', 'receipt.png'), 'receipt')
  await db.execute(sql`create table purse (name, je) as values ('left', 10000), ('right', 0)`)

  let [moved, isOver] = [0, false]
  const working = (async () => {
    for (; !isOver; moved++) await move(db)
  })()
  await expect.poll(() => moved).toBeGreaterThan(20)
  const before = moved
  const first = await backUp(settings)
  const after = moved + 1
  isOver = true
  await working
  const second = await backUp(settings)

  const [left, right] = await purses(first)
  expect(left + right).toBe(10000)
  expect(right).toBeGreaterThanOrEqual(before)
  expect(right).toBeLessThanOrEqual(after)
  expect(await purses(second)).toEqual([10000 - moved, moved])
  const receipt = join(second, 'files', '7', 'receipt.png')
  expect([readFileSync(receipt, 'utf8'), statSync(receipt).nlink]).toEqual(['receipt', 2])
  await close()
})

it('keeps the last fourteen, and whatever else lies there', async () => {
  const { dataDir, databaseUrl, close } = await startTestDatabase()
  const folder = join(backupDir, 'more')
  const old = Array.from({ length: 14 }, (_, day) => `2020-01-${10 + day}_033000000`)
  for (const name of ['notes', '2020-01-09_033000000.new', ...old]) mkdirSync(join(folder, name), { recursive: true })
  await backUp({ dataDir, databaseUrl, backupDir: folder })
  await close()
  expect(readdirSync(folder)).toEqual([...old.slice(1), expect.stringMatching(/^2/), 'notes'])
})
