import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { sql } from 'drizzle-orm'
import { expect, it } from 'vitest'
import { readRows } from './db/copy'
import { engines } from './db/embedded'
import { rows } from './db/db'
import { connect, openDatabase, type Place } from './db/open'
import { restore } from './restore'
import { firstBooks, newPlace } from './testing'

const total = sql`select sum(balance_je) as total from account_balance`

async function totalIn(place: Place) {
  const { db, close } = await openDatabase(place)
  return rows(db, total).finally(close)
}

/** Books that a server has kept in its own process. */
async function ownBooks() {
  const { clear, ...place } = await newPlace()
  const { db, close } = await connect({ dataDir: place.dataDir })
  await readRows(db, firstBooks).finally(close)
  return { place, clear }
}

it.runIf(process.env.DATABASE_URL)('moves books to a database server, which is not used without them', async () => {
  const { place, clear } = await ownBooks()
  await expect(openDatabase(place)).rejects.toThrow('npm run restore')
  await restore({ ...place, backupDir: '' })
  expect(await totalIn(place)).toEqual([{ total: '1501.25' }])
  await clear()
})

it.skipIf(process.env.DATABASE_URL)('opens books that an older version of the built-in database has kept', async () => {
  const { place, clear } = await ownBooks()
  engines[99] = Object.values(engines).at(-1)!
  expect(await totalIn(place)).toEqual([{ total: '1501.25' }])
  expect(existsSync(join(place.dataDir, 'db.former'))).toBe(false)
  await clear()
})
