/*
 * Tries `restore` on real folders and databases: from a backup that lacks a file, from a server's
 * own books into a database server, and with books opened by a newer engine. Some checks depend on
 * DATABASE_URL. Where books must have arrived, the sum of their balances is compared.
 */
import { copyFileSync, existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { sql } from 'drizzle-orm'
import { expect, it } from 'vitest'
import { rowsFile } from './backup'
import { readRows } from './db/copy'
import { engines } from './db/embedded'
import { rows } from './db/db'
import { connect, openDatabase } from './db/open'
import type { Place } from './db/place'
import { restore } from './restore'
import { firstBooks, newPlace } from './testing'

const total = sql`select sum(balance_je) as total from account_balance`

/**
 * Closes the database even if the query fails, so that the folder can be opened or cleared
 * afterwards.
 */
async function totalIn(place: Place) {
  const { db, close } = await openDatabase(place)
  return rows(db, total).finally(close)
}

/** Books that a server has kept in its own process. */
async function ownBooks() {
  const { clear, ...place } = await newPlace()
  // Gets the folder alone, without `databaseUrl`, so the books land in the built-in database even
  // when a server is set.
  const { db, close } = await connect({ dataDir: place.dataDir })
  await readRows(db, firstBooks).finally(close)
  return { place, clear }
}

it('goes back to a backup without one of its files only when told to', async () => {
  const { clear, ...place } = await newPlace()
  const backup = join(place.dataDir, '..', 'fetched')
  const settings = { ...place, backupDir: '' }
  mkdirSync(backup)
  copyFileSync(firstBooks, join(backup, rowsFile))
  const name = '660f63012f4a3481a8f3bbdf5b3890e5'
  // Just the rows were copied, so the one file they name is missing. This is refused before the
  // database is touched, which leaves it empty for the next call.
  await expect(restore(settings, backup)).rejects.toThrow(`1 of 1 files are missing, such as\nfiles/1001/${name}.png`)

  await restore(settings, backup, 'anyway')
  // One that was arriving is there, too: nothing but the filled database is in the way.
  mkdirSync(join(backup, 'files', 'arriving'), { recursive: true })
  // `needWhole` looks here for the name without its ending and compares the size, so the 5008
  // bytes count as the missing file. The refusal that follows comes from the filled database.
  writeFileSync(join(backup, 'files', 'arriving', name), Buffer.alloc(5008))
  await expect(restore(settings, backup)).rejects.toThrow(
    place.databaseUrl ? /alter database (books_test_\w+) rename.*\n.* -O \w+ \1$/ : `mv ${place.dataDir} `,
  )
  await clear()
})

it.runIf(process.env.DATABASE_URL)('moves books to a database server, which is not used without them', async () => {
  const { place, clear } = await ownBooks()
  await expect(openDatabase(place)).rejects.toThrow('npm run restore')
  await restore({ ...place, backupDir: '' })
  expect(await totalIn(place)).toEqual([{ total: '1501.25' }])
  await clear()
})

it.skipIf(process.env.DATABASE_URL)('opens books that an older version of the built-in database has kept', async () => {
  const { place, clear } = await ownBooks()
  // Number keys are kept in ascending order, so 99 becomes the last engine and the books just
  // written count as older, though the engine is the same. Nothing takes the entry out again.
  engines[99] = Object.values(engines).at(-1)!
  expect(await totalIn(place)).toEqual([{ total: '1501.25' }])
  expect(existsSync(join(place.dataDir, 'db.former'))).toBe(false)
  await clear()
})
