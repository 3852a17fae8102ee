import { createReadStream, existsSync, readFileSync, realpathSync, statSync } from 'node:fs'
import { copyFile, cp, link, mkdir, readdir, rename, rm, symlink, writeFile } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { constants, gunzipSync } from 'node:zlib'
import dayjs from 'dayjs'
import { openServer } from './db/connections'
import { writeRows } from './db/copy'
import { openFolder } from './db/embedded'
import { lockFolder } from './db/lock'
import type { OpenDatabase } from './db/db'
import { duringPause } from './db/pause'
import { needLastPlace } from './db/place'
import type { Settings } from './settings'

/** Two weeks, when there is one each night. */
const kept = 14

const isBackup = (name: string) => /^\d{4}-\d\d-\d\d_\d{9}$/.test(name)

/** Left by one that was killed. */
export const isUnfinished = (name: string) => name.endsWith('.new') && isBackup(basename(name, '.new'))

/** Names the backup that was made last: a link or, on disks that have none, a file with the name in it. */
const lastName = 'last'

/** Whether this is one of what backups leave in their folder. */
export const isOwn = (name: string) => isBackup(name) || isUnfinished(name) || basename(name, '.new') === lastName

/** Where a backup is. */
export function placeOf(backup: string) {
  if (!existsSync(backup)) return backup
  const isName = basename(backup) === lastName && statSync(backup).isFile()
  return isName ? join(dirname(backup), readFileSync(backup, 'utf8').trim()) : realpathSync(backup)
}

export type Places = Pick<Settings, 'dataDir' | 'backupDir' | 'databaseUrl'>

/** In a backup, beside the folder of files. */
export const rowsFile = 'books.gz'

/** A folder with all that a server needs to go on from here. Resolves to its path. */
export async function backUp({ dataDir, backupDir, databaseUrl }: Places) {
  needLastPlace({ dataDir, databaseUrl, backupDir })
  await mkdir(backupDir, { recursive: true, mode: 0o700 })
  const last = join(backupDir, lastName)
  const found = await readdir(backupDir)
  const now = dayjs().format('YYYY-MM-DD_HHmmssSSS')
  // A clock may have been ahead, or be behind now: what has a later name neither counts nor goes.
  const earlier = found.filter((name) => isBackup(name) && name < now).sort()
  const path = join(backupDir, now)
  const unfinished = `${path}.new`
  await mkdir(unfinished, { mode: 0o700 })
  try {
    // Files come second: one that the books name is there by then.
    const rows = join(unfinished, rowsFile)
    if (databaseUrl) await writeAll(await openServer(databaseUrl), rows)
    else await writeEmbedded(dataDir, rows)
    const known = existsSync(last) ? placeOf(last) : join(backupDir, earlier.at(-1) ?? '')
    await copyFiles(join(dataDir, 'files'), join(unfinished, 'files'), join(known, 'files'))
    await rename(unfinished, path)
    await rm(`${last}.new`, { force: true })
    await symlink(now, `${last}.new`, 'junction').catch(() => writeFile(`${last}.new`, `${now}\n`, { mode: 0o600 }))
    await rename(`${last}.new`, last)
  } catch (error) {
    await rm(unfinished, { recursive: true, force: true })
    throw error
  }
  const own = await beginningOf(path)
  const beginnings = await Promise.all(earlier.map((name) => beginningOf(join(backupDir, name))))
  const ofTheseBooks = earlier.filter((_, index) => [own, undefined].includes(beginnings[index]))
  for (const name of [...ofTheseBooks.slice(0, 1 - kept), ...found.filter(isUnfinished)])
    await rm(join(backupDir, name), { recursive: true }).catch((error) => console.error(`An old backup can't be removed: ${error.message}`))
  return path
}

/** When its books were begun, which tells them from others: the steps that have made the tables come first. */
async function beginningOf(backup: string) {
  const chunks: Buffer[] = []
  try {
    for await (const chunk of createReadStream(join(backup, rowsFile), { end: 9999 })) chunks.push(chunk)
    const head = gunzipSync(Buffer.concat(chunks), { finishFlush: constants.Z_SYNC_FLUSH }).toString()
    return Date.parse(/"applied_time":"([^"]+)/.exec(head)![1])
  } catch {
    // An earlier version has made it, in a form of its own.
  }
}

/** What a database at work has on the disk can't be read in its place. A copy can, and people work on meanwhile. */
async function writeEmbedded(dataDir: string, path: string) {
  const copy = `${path}.copy`
  const copyFolder = () => cp(join(dataDir, 'db'), join(copy, 'db'), { recursive: true })
  if (!(await duringPause(dataDir, copyFolder))) {
    const unlock = await lockFolder(dataDir)
    await copyFolder().finally(unlock)
  }
  await writeAll(await openFolder(copy), path)
  await rm(copy, { recursive: true })
}

const writeAll = ({ db, close }: Pick<OpenDatabase, 'db' | 'close'>, path: string) => writeRows(db, path).finally(close)

/** A stored file never changes: one that the last backup has takes no more room, where the disk has links. */
async function copyFiles(from: string, to: string, last: string) {
  if (!existsSync(from)) return
  await mkdir(to, { mode: 0o700 })
  const entries = await readdir(from, { withFileTypes: true })
  // "arriving" comes before the numbers of companies: what gets its place meanwhile is found there.
  for (const entry of entries.sort((a, b) => (a.name < b.name ? 1 : -1))) {
    const [source, target] = [join(from, entry.name), join(to, entry.name)]
    const known = join(last, entry.name)
    if (entry.isDirectory()) await copyFiles(source, target, known)
    else await link(known, target).catch(() => copyFile(source, target).catch(unlessGone))
  }
}

/** Since the folder was read, a file that was arriving may have its place, and one that nobody needs may be removed. */
function unlessGone(error: NodeJS.ErrnoException) {
  if (error.code !== 'ENOENT') throw error
}
