import type { Dayjs } from 'dayjs'
import type { Entry } from '../../books/ledger'

/** What happened on an account of the demonstration company. */
export interface Event extends Partial<Omit<Entry, 'balanceRq' | 'balanceJe' | 'balanceIncPay' | 'accountId'>> {
  accountId: number
  day: Dayjs
  /** An expense is negative. */
  je: number
}
