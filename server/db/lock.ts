import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { closeSync, constants, openSync, realpathSync, statSync } from 'node:fs'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { Late } from '../halt'

type Unlock = () => void

/**
 * Two servers on one folder would destroy its database. The lock is the system's own: it holds whatever path leads to the
 * folder, and ends with its process, however that ends. So nothing is left behind for the next start to judge and clear
 * away, which two starts could do at once.
 *
 * On Linux, servers in two containers, or on two machines with one network disk, keep apart through `flock` alone.
 * Where that program is missing or the disk has no locks, whoever starts them must see to it.
 */
export async function lockFolder(folder: string): Promise<Unlock> {
  const unlock = process.platform === 'linux' ? await lockOnLinux(folder) : openAlone(lockFile(folder))
  if (!unlock) throw new Late(`Another server is working with ${folder}.`)
  return unlock
}

const lockFile = (folder: string) => join(folder, 'db.lock')

/**
 * Node can't lock an open file, but `flock` can lock ours for us. An address that is no file does without that program.
 * The folder's path is claimed as well: who works in it has not ended yet when the folder is moved away.
 */
async function lockOnLinux(folder: string): Promise<Unlock | undefined> {
  const { dev, ino } = statSync(folder, { bigint: true })
  const path = createHash('sha256').update(realpathSync(folder)).digest('hex')
  const releaseFolder = await claim(`\0books-${dev}-${ino}`)
  const releasePath = releaseFolder && (await claim(`\0books-${path}`))
  if (!releasePath) return void releaseFolder?.()
  const file = openSync(lockFile(folder), 'a', 0o600)
  const unlock = () => {
    closeSync(file)
    releasePath()
    releaseFolder()
  }
  const { status } = spawnSync('flock', ['-n', '3'], { stdio: ['ignore', 'ignore', 'ignore', file] })
  return status === 1 ? void unlock() : unlock
}

function claim(address: string) {
  const holder = createServer((caller) => caller.destroy()).unref()
  return new Promise<Unlock | undefined>((resolve, reject) => {
    holder.once('error', (error: NodeJS.ErrnoException) => (error.code === 'EADDRINUSE' ? resolve(undefined) : reject(error)))
    holder.listen(address, () => resolve(() => void holder.close()))
  })
}

/** The flag by which macOS and Windows open a file for one process only: Node passes it on, but has no name for it. */
const alone = process.platform === 'win32' ? 0x10000000 : 0x20 | constants.O_NONBLOCK

function openAlone(path: string): Unlock | undefined {
  try {
    const file = openSync(path, constants.O_RDWR | constants.O_CREAT | alone, 0o600)
    return () => closeSync(file)
  } catch (error) {
    if (!['EAGAIN', 'EBUSY'].includes((error as NodeJS.ErrnoException).code ?? '')) throw error
  }
}
