import type { IncPay } from './journal'
import { defineApi, post, type InCompany } from './kit'

/** What a side of the report is made of: journal entries, receivables or payables, or both, with or without what settled them. */
export type CaculateType = 'BALANCE' | 'BALANCE_ADD_SHOULD_SUB_CANCEL' | 'BALANCE_ADD_SHOULD' | 'SHOULD'

/** How the company's reports are reckoned. `configId` is "" until it is saved for the first time. */
export interface ReportBalanceConfig {
  configId: number | ''
  configTitle: string
  incomeCaculateType: CaculateType
  paymentCaculateType: CaculateType
  /** 1 to 12: from this month on figures add up to those of the year. */
  startMonth: number
  /** 0: subjects without figures are left out. */
  showAllKm: 0 | 1
  isShowSl: string
  slCaculateType: string
  lastupdateUserid: number
  lastupdateTime: string
  /** What the two modes draw on. */
  notdbIsIncludeBalance4Inc: boolean
  notdbIsIncludeBalance4Pay: boolean
  notdbIsIncludeShould4Inc: boolean
  notdbIsIncludeShould4Pay: boolean
}

export interface ReportConfigAnswer {
  reportBalanceConfig: ReportBalanceConfig
  /** `homepage_je_jldw`: what amounts are divided by, "1", "1000" or "10000"; `jeJldwShow` is its name. */
  accountBalanceConfig: { homepage_je_jldw: string }
  jeJldwShow: string
  list_def_inc_count: number
}

/** The figures of a period, in yuan: over all subjects, over those that count in the totals, and over those that count in the profit. */
export interface ReportBalanceTotals {
  reportAllIncome: number
  reportAllPayment: number
  reportIncome: number
  reportPayment: number
  reportIncome4profit: number
  reportPayment4profit: number
  reportProfit: number
  reportProfitPure: number
}

/** A month of the list. One that was never built has neither `reportId` nor figures. */
export interface ReportBalanceMonthRow extends Partial<Omit<ReportBalanceTotals, 'reportIncome4profit' | 'reportPayment4profit'>> {
  reportId?: number
  reportYear: number
  /** "2026-01" */
  reportMonth: string
  buildReportTime?: string
  /** 1: something has changed since. */
  isneedRebuild: 0 | 1
  /** Whether it may be built again now. */
  allowRebuildByTime: boolean
  /** Holds what `reportPayment` does. */
  notdbReportPayment?: number
  /** What is on the accounts at the end of the month. Not in lists of one project or department. */
  reportBalanceYe?: number
  /** In lists of one project or department: the month's build. */
  reportBalance?: { buildReportTime: string; isneedRebuild: 0 | 1 }
}

/** By month, "2026-01". */
export type ReportBalanceMonths = Record<string, ReportBalanceMonthRow>

export interface ReportBalanceMonthList {
  map_reportBalance_month: ReportBalanceMonths
  /** By year, and under "全部" for the whole range. */
  map_total_reportBalance_by_year: Record<string, ReportBalanceTotals>
}

/** What a subject's figure comes from, with the first and the last day of the records behind it. What was settled counts against it. */
export interface ReportBalanceDetailSource {
  itemJe: number
  minJyrq: string
  maxJyrq: string
}

/**
 * The figures of a subject, those of its children included. Receivables and payables that name no subject stand under -1 and -2.
 */
export interface ReportBalanceDetailItem {
  dmBalanceKmId: number
  itemIncPay: IncPay
  itemJe: number
  itemStatJe4thisYear: number
  detail_src_balance?: ReportBalanceDetailSource
  detail_src_should?: ReportBalanceDetailSource
  detail_src_cancel?: ReportBalanceDetailSource
}

export interface ReportBalanceDetail {
  /** By subject: null for one without figures. */
  stat_report_detail_map: Record<string, ReportBalanceDetailItem | null>
  stat_report_detail_list: ReportBalanceDetailItem[]
  reportBalanceAddon: ReportBalanceTotals
  /** From the start month of the year to the end of the period. */
  reportBalanceAddon_4thisYear: ReportBalanceTotals
  beg_yyyy_MM_4thisyear: string
  end_yyyy_MM_4thisyear: string
}

export interface ReportBalanceCompareRow {
  dmBalanceKmId: number
  reportMonth: string
  itemJe: number
}

/** Subjects that don't count: -1 in the totals, 0 in the profit. */
export type ExcludedFrom = -1 | 0

interface Months {
  begin_yyyy_MM?: string
  end_yyyy_MM?: string
}

/** Whose figures are asked for. None named: the whole company's. */
interface Scope {
  itemType?: 'ALL' | 'ACCOUNT' | 'PROJECT' | 'DEPT' | ''
  accountIds?: (number | string)[]
  projectIds?: (number | string)[]
  deptIds?: (number | string)[]
}

/** The figures of one project or department, for the pages about it. */
interface OfOwner extends InCompany {
  itemType: 'PROJECT' | 'DEPT'
  itemTypeYwId: number
  itemTypeYwIdCheckCode: string
  beginRq: string
  endRq: string
}

export const {
  getReportBalanceConfig,
  updateReportBalanceReportConfig,
  buildReportBalance,
  getReportBalanceDetailReportConfig,
  updateReportBalanceDetailReportConfig,
  queryReportBalance,
  queryReportBalanceDetail,
  queryReportBalanceDetailStat,
  queryReportBalanceDetailCompare,
  queryReportBalanceFromExternal,
  queryReportBalanceDetailFromExternal,
} = defineApi({
  getReportBalanceConfig: post<[companyId: number], ReportConfigAnswer>()('/api/report-balance/get-config', (companyId) => ({ companyId })),
  updateReportBalanceReportConfig: post<
    InCompany &
      Pick<ReportBalanceConfig, 'configId' | 'configTitle' | 'incomeCaculateType' | 'paymentCaculateType' | 'isShowSl' | 'slCaculateType'> &
      Record<'startMonth' | 'showAllKm', number | string>,
    undefined
  >()('/api/report-balance/report-config-update'),
  /** Builds the company's month anew, whoever asks. */
  buildReportBalance: post<InCompany & { reportId?: number; yyyyMM: string }, undefined>()('/api/report-balance/build-report-month'),
  getReportBalanceDetailReportConfig: post<
    InCompany & { configId: number | ''; detailType: ExcludedFrom },
    { dmBalanceKmIdDetailMap: Record<string, { dmBalanceKmId: number }> }
  >()('/api/report-balance/report-config-detail-get-by-type'),
  /** The ids are joined by commas: those that are left out, and those that were when the user began. */
  updateReportBalanceDetailReportConfig: post<
    InCompany & { configId: number | ''; detailType: ExcludedFrom; dmBalanceKmIds: string; idsBefore: string },
    undefined
  >()('/api/report-balance/report-config-detail-update-by-type'),
  /** `itemType` names the list that the ids are from. */
  queryReportBalance: post<
    InCompany & Months & { itemType?: 'dmAccounts' | 'dmDepts' | ''; id_4_itemType?: (number | string)[] },
    ReportBalanceMonthList
  >()('/api/report-balance/query-report-list'),
  queryReportBalanceDetail: post<InCompany & Scope & { yyyyMM: string; reportId?: number }, ReportBalanceDetail>()(
    '/api/report-balance/query-report-detail',
  ),
  queryReportBalanceDetailStat: post<InCompany & Scope & Months, ReportBalanceDetail>()('/api/report-balance/query-report-detail-stat'),
  /** A row for each subject and month. */
  queryReportBalanceDetailCompare: post<
    InCompany & { beginRq: string; endRq: string; balanceKmIds: (number | string)[] },
    ReportBalanceCompareRow[]
  >()('/api/report-balance/query-report-detail-compare'),
  queryReportBalanceFromExternal: post<OfOwner, ReportBalanceMonths>()('/api/report-balance/query-report-list-from-external'),
  queryReportBalanceDetailFromExternal: post<OfOwner, ReportBalanceDetail>()('/api/report-balance/query-report-detail-from-external'),
})
