import { thisMonthRange, thisYearRange, type DateRange } from '@/utils/dateUtil'
import { cancelDateTypeOptions, type DateTypeOption } from '@/utils/optionTables'
import type { Side } from '../sides'

interface PartnerReport {
  /** Where its query and its sums are kept, and how they are read. */
  asked: 'queryReportParams' | 'queryCancelReportParams'
  held: 'queryReportData' | 'queryCancelReportData'
  load: 'queryReportDataLoad' | 'queryCancelReportDataLoad'
  title: string
  since: () => DateRange
  /** The dates that the days can be about. */
  dateKinds: DateTypeOption[]
  /** Partners without a sum or without a balance can be left out. */
  mayHide: boolean
  partLabel: (side: Side) => string
  totals: (side: Side) => [sum: string, part: string]
  /** The tab with the records behind the sums: its query and how it is read. */
  tab: 'reportDetail' | 'cancelDetail'
  tabAsked: 'queryReportParams' | 'reportDetailParams'
  tabLoad: 'queryShouldIncPayReportDetail' | 'queryCancelDetailDataLoad'
}

/** What differs between the sums of what is owed and of what was settled. */
export const partnerReports = {
  owed: {
    asked: 'queryReportParams',
    held: 'queryReportData',
    load: 'queryReportDataLoad',
    title: '应收应付详情',
    since: thisYearRange,
    dateKinds: [],
    mayHide: true,
    partLabel: ({ side }) => (side === 1 ? '余额：' : '余额: '),
    totals: ({ should }) => [`${should}金额(元)`, `${should}余额`],
    tab: 'reportDetail',
    tabAsked: 'queryReportParams',
    tabLoad: 'queryShouldIncPayReportDetail',
  },
  settled: {
    asked: 'queryCancelReportParams',
    held: 'queryCancelReportData',
    load: 'queryCancelReportDataLoad',
    title: '核销统计详情',
    since: thisMonthRange,
    dateKinds: cancelDateTypeOptions,
    mayHide: false,
    partLabel: () => '日记账核销：',
    totals: () => ['总核销金额（元）', '其中：日记账核销'],
    tab: 'cancelDetail',
    tabAsked: 'reportDetailParams',
    tabLoad: 'queryCancelDetailDataLoad',
  },
} satisfies Record<string, PartnerReport>
