import type { IncPay } from '@/api/journal'

type Ids = (string | number)[] | string | number

/** What a list of receivables (1) or payables (-1) can be asked for, under the keys that are sent. What is empty asks for nothing. */
export const defaultShouldIncPayQuery = (shouldIncPay: IncPay = 1) => ({
  shouldIncPay,
  /** Which date the range is about: a key of `shouldDateTypeOptions`, or "-1" for the business date. */
  shouldRqOrCreateRq: '0',
  beginShouldRq: '',
  endShouldRq: '',
  beginYwjyRq: '',
  endYwjyRq: '',
  beginReportYearMonth: '',
  endReportYearMonth: '',
  /** "1": as they are after merging. "0": the records that were merged, not what became of them. */
  hasChildRecord: '1',
  shouldZy: '',
  /** "0": all. */
  queryShouldYeType: '0',
  notdbInvoiceYeType4Query: '',
  accountId: '' as Ids,
  dmBalanceKmId: [] as Ids,
  dmPartnerId: [] as Ids,
  dmProjectId: [] as Ids,
  dmDeptId: [] as Ids,
  employeeId: [] as Ids,
  /** Who booked them. Only projects and departments are asked for it. */
  userId: '' as string | number,
  dmSalermanId: [] as Ids,
  balanceHwId: [] as Ids,
  beginBalanceDj: '',
  endBalanceDj: '',
  beginBalanceSl: '',
  endBalanceSl: '',
})

export type DebtAsked = ReturnType<typeof defaultShouldIncPayQuery>

/** What the reports by partner are asked for. `rqType` says which date of a settlement the days are about. */
export const defaultReportQuery = (rqType = '') => ({
  rqType,
  beginRq: '',
  endRq: '',
  /** None: all partners. */
  dmPartnerIds_or_null: [] as (string | number)[],
})

export type ReportAsked = ReturnType<typeof defaultReportQuery>

/** What records of other areas are asked for that can settle one. */
export const defaultCandidateQuery = () => ({
  beginRq: '',
  endRq: '',
  balanceIncPay: '',
  balanceZy: '',
  ysyfyjZy: '',
  ysyfyjTypeId: '',
  dmPartnerId: '',
  employeeId: '',
})
