import { spawnSync } from 'node:child_process'
import { existsSync, statSync } from 'node:fs'
import { dirname } from 'node:path'
import type { Places } from './backup'

/** Typed as root, a command works as the user whose the data are: the server can neither use nor clear away what is root's. */
export function actAsOwner({ dataDir, backupDir }: Places) {
  if (process.getuid?.() !== 0) return
  let home = dataDir
  while (!existsSync(home)) home = dirname(home)
  const { uid, gid } = statSync(home)
  if (uid === 0) return
  // Backups may have been fetched from elsewhere.
  if (existsSync(backupDir)) spawnSync('chown', ['-R', `${uid}:${gid}`, backupDir])
  // Node.js refuses to change its own user where its file system runs on io_uring.
  const { status } = spawnSync(process.execPath, process.argv.slice(1), { uid, gid, stdio: 'inherit' })
  process.exit(status ?? 1)
}
