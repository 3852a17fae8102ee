/*
 * Keeps, for each balance report, the question that a screen edits and a holder for its answer. A
 * load action copies the question into the holder's `renew`, or clears the holder when a month or
 * the subjects are not filled in, and fetches the settings alongside. The current company's id is
 * added when the question is sent. Answers by subject pass through `bySubject`, which joins them
 * with the company's list of subjects, and answers by month become plain lists. The settings feed
 * the getters that say in which unit charts show amounts.
 */
import { defineStore } from 'pinia'
import {
  getReportBalanceConfig,
  queryReportBalance,
  queryReportBalanceDetail,
  queryReportBalanceDetailCompare,
  queryReportBalanceDetailFromExternal,
  queryReportBalanceDetailStat,
  queryReportBalanceFromExternal,
  type ReportBalanceConfig,
  type ReportBalanceDetail,
  type ReportBalanceMonths,
  type ReportConfigAnswer,
} from '@/api/reports'
import type { DmBalanceKm } from '@/api/masterData'
import type { Answer } from '@/api/request'
import { last13MonthsRange, previousMonthOf } from '@/utils/dateUtil'
import { Exact, rounded } from '@/utils/decimals'
import { currentRecord } from './kit/currentRecord'
import { isHeld, loadList } from './kit/heldList'
import { wholeList } from './kit/pagedList'
import { useCompanyStore } from './masterData/company'
import type { DmOption } from './masterData/options'
import { useUserStore } from './session/user'

/**
 * Read anew for each question, so that one asked after a change of company carries the new id.
 */
const inCompany = () => ({ companyId: useUserStore().getCurrentCompanyId() })

type Ids = (number | string)[]

export type ScopeKind = 'ALL' | 'ACCOUNT' | 'PROJECT' | 'DEPT'

/** Whose figures are asked for: the whole company's, or those of some accounts, projects or departments. */
export const wholeCompany = () => ({ itemType: 'ALL' as ScopeKind, accountIds: [] as Ids, projectIds: [] as Ids, deptIds: [] as Ids })

export type Scope = ReturnType<typeof wholeCompany>

/**
 * Without a range both months are empty, which `queryStatDataLoad` takes as no question.
 */
export const ofMonths = (range = { startDate: '', endDate: '' }) => ({
  begin_yyyy_MM: range.startDate,
  end_yyyy_MM: range.endDate,
  ...wholeCompany(),
})

export const ofMonth = (yyyyMM = previousMonthOf()) => ({ yyyyMM, ...wholeCompany() })

export type MonthsAsked = ReturnType<typeof ofMonths>
export type MonthAsked = ReturnType<typeof ofMonth>

/**
 * A function, so that the range is worked out when a question is made and not once when the module
 * loads.
 */
const yearAndMore = () => last13MonthsRange('YYYY-MM')

/**
 * No subject is chosen at first, so `queryCompareDataLoad` asks nothing until one is.
 */
export const subjectsCompared = () => {
  const { startDate, endDate } = yearAndMore()
  return { beginRq: startDate, endRq: endDate, balanceKmIds: [] as Ids }
}

export type CompareAsked = ReturnType<typeof subjectsCompared>

/** A project or department, of which the pages about it show the reports. */
export interface ReportOwner {
  itemType: 'PROJECT' | 'DEPT'
  itemTypeYwId: number
  itemTypeYwIdCheckCode: string
}

export type OwnerAsked = ReportOwner & { beginRq: string; endRq: string }

/**
 * Makes a new object at each call: the two reports of an owner are filled in independently.
 */
const ofOwner = (): OwnerAsked => ({ itemType: 'DEPT', itemTypeYwId: 0, itemTypeYwIdCheckCode: '', beginRq: '', endRq: '' })

/** The months come all at once. */
const months = <Query>(ask: (query: Query) => Promise<Answer<ReportBalanceMonths>>) =>
  wholeList(async (query: Query) => {
    const answer = await ask(query)
    // The server sends a map, while `wholeList` is given rows. The keys are dropped here, so a
    // month has to be told from its value.
    return { ...answer, data: Object.values(answer.data) }
  })

/**
 * This report names a scope by the list its ids come from: 'ACCOUNT' is sent as 'dmAccounts' with
 * `accountIds`, 'DEPT' as 'dmDepts' with `deptIds`.
 */
const listNames = { ALL: '', ACCOUNT: 'dmAccounts', PROJECT: '', DEPT: 'dmDepts' } as const

const companyMonths = () =>
  months(async ({ itemType, accountIds, deptIds, begin_yyyy_MM, end_yyyy_MM }: MonthsAsked) => {
    const { data, ...answer } = await queryReportBalance({
      ...inCompany(),
      begin_yyyy_MM,
      end_yyyy_MM,
      itemType: listNames[itemType],
      id_4_itemType: itemType === 'ACCOUNT' ? accountIds : deptIds,
    })
    // Only the map goes on as `data`, because `months` turns every value in it into a row.
    return { ...answer, data: data.map_reportBalance_month }
  })

/** The figures under the names of their subjects. */
async function bySubject(answer: Promise<Answer<ReportBalanceDetail>>) {
  const company = useCompanyStore()
  // Both are fetched side by side, but the rows can be joined only when both are in: `subjectOf`
  // is called without waiting.
  const [{ data }] = await Promise.all([answer, company.need('dmBalanceKm')])
  await company.need('dmBalanceKm')
  const { stat_report_detail_list: items, ...report } = data
  const subjects = items.map((item) => {
    const subject = company.subjectOf(item.dmBalanceKmId) as Subject
    // Whatever is not the number 1 counts as expenditure.
    const kmLb = item.itemIncPay === 1 ? ('收入' as const) : ('支出' as const)
    // The order matters: where both have a field of one name, the figure's own wins over the
    // subject's. If no subject is found, the spread adds nothing and the figures stay, without a
    // name.
    return { ...subject, ...item, kmLb, _key: String(item.dmBalanceKmId) }
  })
  return { ...report, subjects }
}

type Subject = DmOption<DmBalanceKm>

export type Report = Awaited<ReturnType<typeof bySubject>>
export type ReportSubject = Report['subjects'][number]

/** The balance reports. Figures are computed by the server: an answer is shown only while it is the newest one asked for. */
export const useReportBalanceStore = defineStore('reportBalance', {
  state: () => ({
    /** The tab that is shown. */
    active: 'list',
    /** Empty until it is loaded. Whoever has changed it empties it. */
    reportBalanceConfig: {} as Partial<ReportConfigAnswer>,
    queryParams: ofMonths(),
    queryData: companyMonths(),
    /** The months on the page where they are built. */
    queryBuildParams: ofMonths(),
    queryBuildData: companyMonths(),
    queryDetailParams: ofMonth(),
    queryDetailData: currentRecord((query: MonthAsked) => bySubject(queryReportBalanceDetail({ ...query, ...inCompany() }))),
    queryStatParams: ofMonths(yearAndMore()),
    queryStatData: currentRecord((query: MonthsAsked) => bySubject(queryReportBalanceDetailStat({ ...query, ...inCompany() }))),
    queryCompareParams: subjectsCompared(),
    queryCompareData: currentRecord(async (query: CompareAsked) => {
      // The subjects are not joined to this answer, only fetched with it. If either request fails,
      // the question fails.
      const [{ data }] = await Promise.all([
        queryReportBalanceDetailCompare({ ...query, ...inCompany() }),
        useCompanyStore().need('dmBalanceKm'),
      ])
      return data
    }),
    queryExternalParams: ofOwner(),
    queryExternalData: months((query: OwnerAsked) => queryReportBalanceFromExternal({ ...query, ...inCompany() })),
    queryExternalDetailParams: ofOwner(),
    queryExternalDetailData: currentRecord((query: OwnerAsked) =>
      bySubject(queryReportBalanceDetailFromExternal({ ...query, ...inCompany() })),
    ),
  }),

  getters: {
    // The loaded answer has a member of the same name as the state field, hence the double
    // unpacking. Before loading it is an empty object.
    conf: ({ reportBalanceConfig: { reportBalanceConfig } }): Partial<ReportBalanceConfig> => reportBalanceConfig ?? {},
    /** How charts tell amounts, what that unit is called, and how many decimals it leaves. */
    unit({ reportBalanceConfig: { accountBalanceConfig, jeJldwShow } }) {
      const divisor = accountBalanceConfig?.homepage_je_jldw || '1'
      // One decimal for each digit after the first, but at least two. With "10000" there are four,
      // so 12345 yuan become 1.2345; "1" and "100" both leave two.
      const decimals = Math.max(2, divisor.length - 1)
      // A divisor that is zero or not a number divides by 1.
      const amountOf = (yuan: number) => rounded(new Exact(yuan).div(Number(divisor) || 1), decimals)
      return { amountOf, name: jeJldwShow || '元', decimals }
    },
  },

  actions: {
    reportBalanceConfigLoad() {
      return loadList(this, 'reportBalanceConfig', async () => (await getReportBalanceConfig(inCompany().companyId)).data)
    },

    async needConfig() {
      // Fetched only while none is held, so whoever empties it makes the next report load it
      // again.
      return isHeld(this.reportBalanceConfig) ? this.reportBalanceConfig : this.reportBalanceConfigLoad()
    },

    /** What there is no question for is empty. */
    async queryDetailDataLoad() {
      if (!this.queryDetailParams.yyyyMM) return this.queryDetailData.clear()
      // The copy keeps later edits in the form out of the question already asked. It is shallow:
      // the arrays of ids are still shared, so replace them rather than change them in place.
      await Promise.all([this.queryDetailData.renew({ ...this.queryDetailParams }), this.needConfig()])
    },

    async queryStatDataLoad() {
      const { begin_yyyy_MM, end_yyyy_MM } = this.queryStatParams
      // One missing month is enough to clear the answer.
      if (!begin_yyyy_MM || !end_yyyy_MM) return this.queryStatData.clear()
      await Promise.all([this.queryStatData.renew({ ...this.queryStatParams }), this.needConfig()])
    },

    async queryCompareDataLoad() {
      const { beginRq, endRq, balanceKmIds } = this.queryCompareParams
      if (!beginRq || !endRq || !balanceKmIds.length) return this.queryCompareData.clear()
      await Promise.all([this.queryCompareData.renew({ ...this.queryCompareParams }), this.needConfig()])
    },

    queryExternalDetailDataLoad() {
      // Nothing is checked here, so the owner and the months must be filled in before the call.
      return this.queryExternalDetailData.renew({ ...this.queryExternalDetailParams })
    },
  },
})
