import { spawnSync } from 'node:child_process'
import { chownSync, existsSync, mkdirSync, readdirSync, statSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { isOwn, type Places } from './backup'

/** Typed as root, a command works as the user whose the data are: the server can neither use nor clear away what is root's. */
export function actAsOwner({ dataDir, backupDir }: Places) {
  if (process.getuid?.() !== 0) return
  const named = process.argv[3] ? [resolve(backupDir, process.argv[3])] : []
  const backups = existsSync(backupDir) ? readdirSync(backupDir).filter(isOwn) : []
  // Other programs may keep theirs in the same folder.
  const own = [...new Set([...named, ...backups.map((name) => join(backupDir, name))])].filter(existsSync)

  let home = dataDir
  while (!existsSync(home)) home = dirname(home)
  const isGone = home !== dataDir
  // The folder above can be root's, though the data in it were not: then the backups tell.
  const places = isGone ? [home, backupDir, ...own] : [home]
  const owner = places
    .filter(existsSync)
    .map((place) => statSync(place))
    .find(({ uid }) => uid !== 0)
  if (!owner) return
  const { uid, gid } = owner
  if (isGone && statSync(home).uid === 0) {
    mkdirSync(dataDir, { recursive: true, mode: 0o700 })
    chownSync(dataDir, uid, gid)
  }
  // Backups may have been fetched from elsewhere. Not every disk knows owners.
  spawnSync('chown', [`${uid}:${gid}`, backupDir])
  spawnSync('chown', ['-Rh', `${uid}:${gid}`, ...own])
  // Node.js refuses to change its own user where its file system runs on io_uring.
  const { status } = spawnSync(process.execPath, process.argv.slice(1), { uid, gid, stdio: 'inherit' })
  process.exit(status ?? 1)
}
