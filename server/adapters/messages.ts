import { appendFile, chmod, mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { Settings } from '../settings'
import { timeText } from '../time'

interface Way {
  /** How the gateway calls the address, and the outbox its file. */
  address: 'mobile' | 'unionId'
  file: string
  url?: string
  key?: string
}

/** Sends texts to people; with a gateway's address they go there, else into a file that only its owner can read. */
export const messenger = ({ dataDir }: Settings, { url, key = '', address, file }: Way) =>
  url
    ? async (to: string, text: string) => {
        const answer = await fetch(url, {
          method: 'POST',
          headers: { 'Content-Type': 'application/json', ...(key && { Authorization: `Bearer ${key}` }) },
          body: JSON.stringify({ [address]: to, text }),
          signal: AbortSignal.timeout(5000),
        })
        if (!answer.ok) throw new Error(`The gateway for ${file} answered ${answer.status}.`)
      }
    : async (to: string, text: string) => {
        const path = join(dataDir, 'outbox', file)
        await mkdir(join(dataDir, 'outbox'), { recursive: true, mode: 0o700 })
        await appendFile(path, `${timeText(new Date())} ${to} ${text}\n`, { mode: 0o600 })
        await chmod(path, 0o600)
      }
