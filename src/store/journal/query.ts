import type { JournalQuery } from '@/api/journal'

type Ids = (string | number)[] | string | number

/** What a list of entries can be asked for, under the keys that are sent. What is empty asks for nothing. */
export const journalQuery = () => ({
  /** Which date the range is about: a key of `rjzDateTypeOptions`. */
  balanceRqOrCreateRq: '',
  beginBalanceRq: '',
  endBalanceRq: '',
  accountId: [] as Ids,
  dmBalanceKmId: [] as Ids,
  dmPartnerId: [] as Ids,
  dmProjectId: [] as Ids,
  dmDeptId: [] as Ids,
  dmSalermanId: [] as Ids,
  balanceHwId: [] as Ids,
  employeeId: [] as Ids,
  balanceZy: '',
  /** "1" incomes, "-1" expenses. */
  balanceIncPay: '',
  beginBalanceJe: '',
  endBalanceJe: '',
  /** Who booked them. */
  createUserId: '' as string | number,
  notdbInvoiceYeType4Query: '',
  beginBalanceSl: '',
  endBalanceSl: '',
  beginBalanceDj: '',
  endBalanceDj: '',
  beginReportYearMonth: '',
  endReportYearMonth: '',
  /** 1: the newest first. */
  isOrderByDesc: '' as 0 | 1 | '',
})

export type JournalAsked = ReturnType<typeof journalQuery> & Pick<JournalQuery, 'balanceRqOrCreateRq'>
