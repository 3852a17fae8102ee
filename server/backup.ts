import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { copyFile, cp, link, mkdir, readdir, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import dayjs from 'dayjs'
import { lockFolder } from './db/lock'
import { duringPause } from './db/pause'
import type { Settings } from './settings'

/** Two weeks, when there is one each night. */
const kept = 14

const isBackup = (name: string) => /^\d{4}-\d\d-\d\d_\d{9}$/.test(name)

/** Left by one that was killed. */
const isUnfinished = (name: string) => name.endsWith('.new')

/** A folder with all that a server needs in its `dataDir` to go on from here. Resolves to its path. */
export async function backUp({ dataDir, backupDir, databaseUrl }: Pick<Settings, 'dataDir' | 'backupDir' | 'databaseUrl'>) {
  await mkdir(backupDir, { recursive: true, mode: 0o700 })
  const found = await readdir(backupDir)
  const earlier = found.filter(isBackup).sort()
  const path = join(backupDir, dayjs().format('YYYY-MM-DD_HHmmssSSS'))
  const unfinished = `${path}.new`
  await mkdir(unfinished, { mode: 0o700 })
  try {
    // Files come second: one that the books name is there by then.
    if (databaseUrl) dump(databaseUrl, join(unfinished, 'db.dump'))
    else await copyDatabase(dataDir, join(unfinished, 'db'))
    const last = earlier.at(-1)
    await copyFiles(join(dataDir, 'files'), join(unfinished, 'files'), last && join(backupDir, last, 'files'))
    await rename(unfinished, path)
  } catch (error) {
    await rm(unfinished, { recursive: true, force: true })
    throw error
  }
  for (const name of [...earlier.slice(0, 1 - kept), ...found.filter(isUnfinished)]) await rm(join(backupDir, name), { recursive: true })
  return path
}

async function copyDatabase(dataDir: string, to: string) {
  const copy = () => cp(join(dataDir, 'db'), to, { recursive: true })
  if (await duringPause(dataDir, copy)) return
  const unlock = await lockFolder(dataDir)
  await copy().finally(unlock)
}

function dump(databaseUrl: string, to: string) {
  const url = new URL(databaseUrl)
  const PGPASSWORD = decodeURIComponent(url.password)
  // Everybody on the machine can read what a program is started with.
  url.password = ''
  const { status, error } = spawnSync('pg_dump', ['--format=custom', '--no-owner', `--file=${to}`, `--dbname=${url.href}`], {
    stdio: 'inherit',
    env: { ...process.env, ...(PGPASSWORD && { PGPASSWORD }) },
  })
  if (status !== 0) throw error ?? new Error('pg_dump failed.')
}

/** A stored file never changes: one that the last backup has takes no more room. */
async function copyFiles(from: string, to: string, last?: string) {
  if (!existsSync(from)) return
  await mkdir(to, { mode: 0o700 })
  for (const entry of await readdir(from, { withFileTypes: true })) {
    const [source, target] = [join(from, entry.name), join(to, entry.name)]
    const known = last && join(last, entry.name)
    if (entry.isDirectory()) await copyFiles(source, target, known)
    else if (known && existsSync(known)) await link(known, target)
    else await copyFile(source, target).catch(unlessGone)
  }
}

/** Since the folder was read, a file that was arriving may have its place, and one that nobody needs may be removed. */
function unlessGone(error: NodeJS.ErrnoException) {
  if (error.code !== 'ENOENT') throw error
}
