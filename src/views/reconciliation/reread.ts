import type { RequestError } from '@/api/request'
import { useCheckBankStore } from '@/store/reconciliation'

/**
 * What the server refuses may have changed meanwhile: the screen reads it anew, and so does the list of accounts when it
 * is shown next. `save(record).catch(reread(load))`
 */
export const reread =
  (load: () => Promise<unknown>) =>
  (error: Partial<RequestError>): never => {
    useCheckBankStore().accountCheckBankList = []
    if (error.response) load().catch(() => {})
    throw error
  }
