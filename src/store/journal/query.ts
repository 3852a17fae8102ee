import type { JournalQuery } from '@/api/journal'
import type { Page } from '@/api/kit'
import type { DateRange } from '@/utils/dateUtil'

type Value = string | number
type Option = { _key?: Value }

/** The ids of several records, or the one that was chosen. */
type Choice<Id extends string> = Value[] | { [Key in Id]?: number } | null

/** What a list of journal entries is asked for, as the screens hold it. */
export interface JournalParams {
  jyrqRange?: Partial<DateRange>
  /** Which date the range is about: an option of `rjzDateTypeOptions`, or its key. */
  balanceRqOrCreateRq?: Option | string
  beginReportYearMonth?: string
  endReportYearMonth?: string
  account?: Choice<'accountId'>
  balanceKm?: Choice<'dmBalanceKmId'>
  partner?: Choice<'dmPartnerId'>
  project?: Choice<'dmProjectId'>
  dept?: Choice<'dmDeptId'>
  employee?: Choice<'employeeId'>
  /** Who booked them. */
  user?: { userId?: number } | null
  zy?: string
  balanceIncPay?: Option | Value | null
  jeRange?: { begin?: Value; end?: Value } | null
  /** 1: the newest first. */
  isOrderByDesc?: 0 | 1 | ''
  /** Rows a page; 10 when there is none. */
  countLimit?: Value
  /** Entries last changed before this time can't be changed any more. */
  dateLimit?: string
}

/** The external query says who asks. */
export type JournalExternalParams = JournalParams & { queryFrom?: string }

export type JournalConditions = Omit<JournalQuery, keyof Page | 'companyId'>

const keyOf = (chosen: Option | Value | null | undefined) => (typeof chosen === 'object' ? chosen?._key : chosen)

const idsOf = <Id extends string>(chosen: Choice<Id> | undefined, id: Id) => (Array.isArray(chosen) ? chosen : chosen?.[id])

/** Nothing is asked of what is empty: requests leave it out. */
export const journalConditions = (params: JournalParams): JournalConditions => ({
  beginBalanceRq: params.jyrqRange?.startDate,
  endBalanceRq: params.jyrqRange?.endDate,
  balanceRqOrCreateRq: keyOf(params.balanceRqOrCreateRq)?.toString(),
  isOrderByDesc: params.isOrderByDesc,
  beginReportYearMonth: params.beginReportYearMonth,
  endReportYearMonth: params.endReportYearMonth,
  accountId: idsOf(params.account, 'accountId'),
  dmBalanceKmId: idsOf(params.balanceKm, 'dmBalanceKmId'),
  dmPartnerId: idsOf(params.partner, 'dmPartnerId'),
  dmProjectId: idsOf(params.project, 'dmProjectId'),
  dmDeptId: idsOf(params.dept, 'dmDeptId'),
  employeeId: idsOf(params.employee, 'employeeId'),
  createUserId: params.user?.userId,
  balanceZy: params.zy || undefined,
  balanceIncPay: keyOf(params.balanceIncPay),
  beginBalanceJe: params.jeRange?.begin,
  endBalanceJe: params.jeRange?.end,
})
