import { spawnSync } from 'node:child_process'
import { existsSync, renameSync } from 'node:fs'
import { cp } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { isUnfinished, rowsFile, type Places } from './backup'
import { copyRows, isEmpty, isUnharmed, readRows } from './db/copy'
import { openFolder } from './db/embedded'
import { connect } from './db/open'
import { Halt } from './halt'

/** Fills the database that is set from a backup; without one, a database server from the books that this server has kept itself. */
export async function restore({ dataDir, backupDir, databaseUrl }: Places, backup?: string) {
  if (!backup && !databaseUrl) throw new Halt(`Say which backup, such as "npm run restore 2027-01-31_033000123". They are in ${backupDir}.`)
  const from = backup ? resolve(backupDir, backup) : dataDir
  const [written, folder, dump] = [rowsFile, 'db', 'db.dump'].map((name) => join(from, name))
  if (![written, folder, dump].some(existsSync)) throw new Halt(`There are no books in ${from}.`)
  if (isUnfinished(from) || (existsSync(written) && !(await isUnharmed(written))))
    throw new Halt(`${from} isn't whole: go back to the backup before it.`)

  const { db, close } = await connect({ dataDir, databaseUrl })
  try {
    if (!(await isEmpty(db)))
      throw new Halt('The database holds books already, and only an empty one can be filled. README.md says how to get one.')
    const files = join(from, 'files')
    if (backup && existsSync(files)) await cp(files, join(dataDir, 'files'), { recursive: true })
    if (existsSync(written)) await readRows(db, written)
    else if (existsSync(folder)) {
      const earlier = await openFolder(from)
      await copyRows(earlier.db, db).finally(earlier.close)
    } else readDump(dump, databaseUrl)
  } finally {
    await close()
  }
  // Nobody goes on with them by mistake.
  if (!backup) renameSync(folder, `${folder}.moved`)
  return `The books of ${from} are in place.`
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
