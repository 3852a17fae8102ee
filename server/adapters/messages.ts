import type { FastifyBaseLogger } from 'fastify'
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
export const messenger = ({ dataDir }: Settings, log: FastifyBaseLogger, { url, key = '', address, file }: Way) =>
  url
    ? async (to: string, text: string) => {
        const sent = fetch(url, {
          method: 'POST',
          headers: { 'Content-Type': 'application/json', ...(key && { Authorization: `Bearer ${key}` }) },
          body: JSON.stringify({ [address]: to, text }),
          signal: AbortSignal.timeout(5000),
        })
        const { ok, status, words } = await sent.then(
          async (answer) => ({ ok: answer.ok, status: answer.status, words: await answer.text() }),
          (error: Error) => ({ ok: false, status: 0, words: String(error.cause ?? error) }),
        )
        // Some gateways accept everything, and say in words what they don't send.
        log[ok ? 'info' : 'warn']({ gateway: new URL(url).host, status, answer: withoutSecrets(words, [key, to, text]) })
        if (!ok) throw new Error(`The gateway for ${file} answered ${status}.`)
      }
    : async (to: string, text: string) => {
        const path = join(dataDir, 'outbox', file)
        await mkdir(join(dataDir, 'outbox'), { recursive: true, mode: 0o700 })
        await appendFile(path, `${timeText(new Date())} ${to} ${text}\n`, { mode: 0o600 })
        await chmod(path, 0o600)
      }

/** A gateway may repeat what it was sent, the code or the pay in it included. */
function withoutSecrets(answer: string, secrets: string[]) {
  const numbers = secrets.flatMap((secret) => secret.match(/[\d.,]{4,}/g) ?? [])
  return [...secrets, ...numbers].reduce((left, secret) => (secret ? left.replaceAll(secret, '…') : left), answer).slice(0, 300)
}
