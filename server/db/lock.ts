import { rmSync } from 'node:fs'
import { connect, createServer } from 'node:net'
import { join, relative, resolve } from 'node:path'

/**
 * Two servers on one folder would destroy its database. The lock is an address that answers as long as its process lives,
 * so that none is left behind by one that was killed. On a disk that knows no such addresses the server does without.
 */
export async function lockFolder(folder: string) {
  const address = process.platform === 'win32' ? join('\\\\?\\pipe', resolve(folder)) : relative('', join(folder, 'lock'))
  const lock = createServer((caller) => caller.destroy()).unref()
  const listen = () =>
    new Promise<string | undefined>((done) => {
      lock.once('error', ({ code }: NodeJS.ErrnoException) => done(code))
      lock.listen(address, () => done(undefined))
    })
  if ((await listen()) === 'EADDRINUSE') {
    if (await answers(address)) throw new Error(`Another server is working with ${folder}.`)
    rmSync(address)
    await listen()
  }
  return () => lock.close()
}

const answers = (address: string) => new Promise<boolean>((done) => connect(address, () => done(true)).on('error', () => done(false)))
