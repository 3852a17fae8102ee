import { spawnSync } from 'node:child_process'
import { existsSync, statSync } from 'node:fs'
import { cp } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { isUnfinished, placeOf, rowsFile, type Places } from './backup'
import { demoCompanyId } from './books/people/users'
import { copyRows, isEmpty, readRows, rowsIn } from './db/copy'
import { openFolder } from './db/embedded'
import { lastPlace, needRoom, notePlace, takePlace } from './db/place'
import { connect } from './db/open'
import { Halt } from './halt'

/** What somebody adds who goes back to a backup whose files are not all there. */
const anyway = 'anyway'

/** Fills the database that is set from a backup; without one, a database server from the books that this server has kept itself. */
export async function restore({ dataDir, backupDir, databaseUrl }: Places, backup?: string, accepted?: string) {
  if (!backup && !databaseUrl) throw new Halt(`Say which backup, such as "npm run restore last". They are in ${backupDir}.`)
  const from = placeOf(backup ? resolve(backupDir, backup) : dataDir)
  const [written, folder, dump] = [rowsFile, 'db', 'db.dump'].map((name) => join(from, name))
  if (![written, folder, dump].some(existsSync)) throw new Halt(`There are no books in ${from}.`)
  if (isUnfinished(from)) throw new Halt(`${from} isn't whole: go back to the backup before it.`)
  if (existsSync(written)) await needWhole(from, accepted === anyway)

  const place = { dataDir, databaseUrl }
  const { db, close } = await connect(place)
  try {
    needRoom(place, await isEmpty(db))
    // If this is cut short, no server begins with what is there.
    if (backup && !lastPlace(place)) notePlace(place)
    const files = join(from, 'files')
    if (backup && existsSync(files)) await cp(files, join(dataDir, 'files'), { recursive: true })
    if (existsSync(written)) await readRows(db, written)
    else if (existsSync(folder)) {
      const earlier = await openFolder(from)
      await copyRows(earlier.db, db).finally(earlier.close)
    } else readDump(dump, databaseUrl)
    takePlace(place)
  } finally {
    await close()
  }
  return `The books of ${from} are in place.`
}

/** A backup may have been fetched from elsewhere, and not to its end. */
async function needWhole(from: string, isAccepted: boolean) {
  const stored = await rowsIn<{ company_id: number; file_name: string; size: number }>(join(from, rowsFile), 'stored_file')
  if (!stored) throw new Halt(`${from} isn't whole: fetch it again, or go back to the backup before it.`)
  const missing = stored.flatMap(({ company_id, file_name, size }) => {
    const path = join('files', String(company_id), file_name)
    // One that had no place yet when the backup was made, under the first part of its name.
    const places = [path, join('files', 'arriving', file_name.split('.')[0])]
    const isThere = places.some((place) => statSync(join(from, place), { throwIfNoEntry: false })?.size === size)
    // Visitors' files go at any time.
    return isThere || company_id === demoCompanyId ? [] : path
  })
  if (missing.length === 0 || isAccepted) return
  const some = missing.slice(0, 5).join('\n')
  throw new Halt(
    `${from} isn't whole: ${missing.length} of ${stored.length} files are missing, such as\n${some}\nFetch it again, or add "${anyway}" to go back to it without them.`,
  )
}

/** Earlier backups of database servers are in their own form. */
function readDump(path: string, databaseUrl?: string) {
  if (!databaseUrl) throw new Halt('This backup fits only a PostgreSQL server: name one in DATABASE_URL.')
  const url = new URL(databaseUrl)
  const PGPASSWORD = decodeURIComponent(url.password)
  // Everybody on the machine can read what a program is started with.
  url.password = ''
  const { status, error } = spawnSync('pg_restore', ['--no-owner', `--dbname=${url.href}`, path], {
    stdio: 'inherit',
    env: { ...process.env, ...(PGPASSWORD && { PGPASSWORD }) },
  })
  if (status !== 0) throw error ?? new Halt('pg_restore failed.')
}
