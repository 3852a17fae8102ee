/*
 * Sends text messages to mobile numbers through the shared messenger; whatever makes a send fail,
 * the caller gets one refusal that asks to try again later.
 */
import type { FastifyBaseLogger } from 'fastify'
import { refuse } from '../http/refusal'
import type { Settings } from '../settings'
import { messenger } from './messages'

export interface Sms {
  send(mobile: string, text: string): Promise<void>
}

export function createSms(settings: Settings, log: FastifyBaseLogger): Sms {
  const send = messenger(settings, log, { address: 'mobile', file: 'sms.txt', url: settings.smsUrl, key: settings.smsKey })
  return { send: (mobile, text) => send(mobile, text).catch(() => refuse('短信发送失败，请稍后再试')) }
}
