/*
 * Describes the one object that `main.ts` has built at the start and shares between the app and
 * the repeated work; its imports are types, so they load nothing.
 */
import type { FastifyBaseLogger } from 'fastify'
import type { Sms } from './adapters/sms'
import type { WeChat } from './adapters/weChat'
import type { FileStore } from './adapters/fileStore'
import type { InvoiceReader } from './adapters/invoiceReader'
import type { CheckCodes } from './http/secrets'
import type { Settings } from './settings'

/** What endpoints work with beside the request. */
export interface Services {
  settings: Settings
  log: FastifyBaseLogger
  checkCodes: CheckCodes
  sms: Sms
  weChat: WeChat
  files: FileStore
  invoiceReader: InvoiceReader
}
