import { rmSync } from 'node:fs'
import { connect, createServer, type Socket } from 'node:net'
import { join } from 'node:path'
import type { Turns } from '../http/turns'
import { ownWork } from './db'

/** Far longer than copying takes; nobody can work on the books meanwhile. */
const longest = 60_000

/** A socket that only the folder's owner can use. Where the system has none, a copy is made while no server runs. */
const addressIn = (dataDir: string) => join(dataDir, 'db.pause')

/** The files of a database at work can't be copied as they are. It rests while somebody is connected here. */
export function offerPause(turns: Turns, dataDir: string) {
  const address = addressIn(dataDir)
  // One that was killed leaves its socket behind.
  rmSync(address, { force: true })
  const guests = createServer((guest) => {
    const gone = new Promise((resolve) => guest.once('close', resolve))
    guest.on('error', () => {}).resume()
    void turns.take(ownWork(), async () => {
      if (guest.destroyed) return
      guest.setTimeout(longest, () => guest.destroy())
      guest.write('resting')
      await gone
    })
  })
  guests.on('error', () => {}).listen(address)
  return () => void guests.close()
}

/** Does the work while the server that has this database open lets it rest. Answers whether there is such a server. */
export async function duringPause(dataDir: string, work: () => Promise<void>) {
  const host = connect(addressIn(dataDir))
  const isResting = await new Promise<boolean>((resolve, reject) => {
    host.once('data', () => resolve(true)).once('error', () => resolve(false))
    host.once('end', () => reject(new Error('The server has ended.')))
  })
  if (!isResting) return false
  await work()
  if (!isOpen(host)) throw new Error('The server did not wait until all was copied.')
  host.destroy()
  return true
}

const isOpen = (socket: Socket) => socket.readyState === 'open'
