/*
 * Tests when a database may be opened, by opening and closing it on real folders. A successful
 * start leaves a note beside the data folder; the tests then move the folder, change the note or
 * name another database, and expect the next start to refuse or go on. Two of them depend on
 * DATABASE_URL: one runs only without it, the other only with it.
 */
import { existsSync, mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { sql } from 'drizzle-orm'
import { expect, it } from 'vitest'
import { backUp } from '../backup'
import { newPlace } from '../testing'
import { openDatabase } from './open'
import type { Place } from './place'

const begin = async (place: Place) => (await openDatabase(place)).close()

it('begins with new books only where there were none, or when somebody says so', async () => {
  const { clear, ...place } = await newPlace()
  const { dataDir } = place
  await begin(place)
  await begin(place)
  renameSync(dataDir, `${dataDir}.away`)
  await expect(begin(place)).rejects.toThrow(`${dataDir} is missing or empty`)
  // As a restore leaves them that was killed among the files.
  const elsewhere = await newPlace()
  // With this folder there, the check before connecting passes, and it is the empty database that
  // stops the start.
  mkdirSync(join(dataDir, 'files'), { recursive: true })
  await expect(begin({ ...elsewhere, dataDir })).rejects.toThrow('is empty')
  writeFileSync(`${dataDir}.where`, 'anew\n')
  await begin({ ...elsewhere, dataDir })
  await elsewhere.clear()
  await clear()
})

it('begins with new books beside the backups of others only when somebody says so', async () => {
  const { clear, ...elsewhere } = await newPlace()
  const backupDir = join(elsewhere.dataDir, '..', 'backups')
  mkdirSync(join(backupDir, 'last'), { recursive: true })
  const place = { ...elsewhere, backupDir }
  await expect(begin(place)).rejects.toThrow(`There are backups in ${backupDir}, but ${place.dataDir} is missing`)
  await expect(backUp(place)).rejects.toThrow('Correct DATA_DIR')
  expect(existsSync(place.dataDir)).toBe(false)
  mkdirSync(join(place.dataDir, 'files'), { recursive: true })
  await expect(begin(place)).rejects.toThrow('is empty')
  writeFileSync(`${place.dataDir}.where`, 'anew\n')
  await begin(place)
  // The first start has replaced "anew" with the place's name, so this one passes because the
  // database is no longer empty.
  await begin(place)
  await clear()
})

it.skipIf(process.env.DATABASE_URL)('writes nothing once its folder was moved away, and keeps others out until it has ended', async () => {
  const { dataDir, clear } = await newPlace()
  const { db, close } = await openDatabase({ dataDir })
  renameSync(dataDir, `${dataDir}.away`)
  mkdirSync(join(dataDir, 'files'), { recursive: true })
  await expect(begin({ dataDir })).rejects.toThrow('Another server')
  // Drizzle wraps what the driver throws, so the reason is looked for in the cause.
  await expect(db.execute(sql`select 1`)).rejects.toMatchObject({ cause: { message: expect.stringContaining('was moved away') } })
  renameSync(dataDir, `${dataDir}.new`)
  renameSync(`${dataDir}.away`, dataDir)
  await close()
  await clear()
})

it.runIf(process.env.DATABASE_URL)('asks for the database server that has kept the books, and goes on there', async () => {
  const { clear, ...place } = await newPlace()
  const { dataDir } = place
  await begin(place)
  await expect(begin({ dataDir })).rejects.toThrow('DATABASE_URL does not name it')
  // The network disk that should lie over them isn't there.
  mkdirSync(join(dataDir, 'db'))
  // The note holds the server's URL while `db` lies in the data folder, so the two contradict each
  // other.
  await expect(begin(place)).rejects.toThrow('Mount the disk')
  rmSync(join(dataDir, 'db'), { recursive: true })
  writeFileSync(`${dataDir}.where`, 'anew')
  await begin({ dataDir })
  // The start before noted the embedded books in `db`, so naming a server now counts as leading
  // elsewhere.
  await expect(begin(place)).rejects.toThrow('DATABASE_URL leads elsewhere')
  await clear()
})
