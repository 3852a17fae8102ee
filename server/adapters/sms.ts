import { appendFile, chmod, mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { refuse } from '../http/refusal'
import type { Settings } from '../settings'
import { timeText } from '../time'

export interface Sms {
  send(mobile: string, text: string): Promise<void>
}

/** With a gateway's address messages go there, else into a file that only its owner can read. */
export const createSms = ({ smsUrl, smsKey, dataDir }: Settings): Sms =>
  smsUrl ? gateway(smsUrl, smsKey) : outbox(join(dataDir, 'outbox'))

function gateway(url: string, key = ''): Sms {
  return {
    async send(mobile, text) {
      const answer = await fetch(url, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json', ...(key && { Authorization: `Bearer ${key}` }) },
        body: JSON.stringify({ mobile, text }),
        signal: AbortSignal.timeout(5000),
      }).catch(() => undefined)
      if (!answer?.ok) refuse('短信发送失败，请稍后再试')
    },
  }
}

function outbox(directory: string): Sms {
  return {
    async send(mobile, text) {
      await mkdir(directory, { recursive: true, mode: 0o700 })
      const file = join(directory, 'sms.txt')
      await appendFile(file, `${timeText(new Date())} ${mobile} ${text}\n`, { mode: 0o600 })
      await chmod(file, 0o600)
    },
  }
}
