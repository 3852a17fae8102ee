import { defineStore } from 'pinia'
import {
  createShouldIncPay,
  getAllShouldIncPayById,
  getShouldIncPayCancelList,
  getShouldIncPayConfig,
  queryOlderDebts,
  queryShouldInc,
  queryShouldPay,
  type OneDebt,
  type ShouldIncPayFields,
  type ShouldIncPayRecord,
} from '@/api/debts'
import type { IncPay } from '@/api/journal'
import type { Page } from '@/api/kit'
import { debtSettings, withFieldOptions, type DebtConfig, type DebtSettings } from './config'
import { owedByPartner, settledByPartner } from './byPartner'
import { defaultCandidateQuery, defaultReportQuery, defaultShouldIncPayQuery, type DebtAsked } from './query'
import { debtDetail, debtRow } from './rows'
import { debtTotals } from './totals'
import { currentRecord } from '../kit/currentRecord'
import { isHeld, loadList } from '../kit/heldList'
import { withOlder } from '../kit/older'
import { pagedList } from '../kit/pagedList'
import { sumsOf } from '../kit/sums'
import { useCompanyStore } from '../masterData/company'
import { companyId } from '../session/user'

type One = Omit<OneDebt, 'companyId'>

/** Records are shown as the company has configured it, with the names of users and accounts. */
export async function withLookups<T>(answer: Promise<T>): Promise<T> {
  const [result] = await Promise.all([answer, useShouldIncPayStore().getShouldConfig(), useCompanyStore().need('dmUsers', 'dmAccounts')])
  return result
}

const settingsOf = (shouldIncPay: IncPay): DebtSettings => useShouldIncPayStore().conf(shouldIncPay)

export const debtsShown = (rows: ShouldIncPayRecord[]) => rows.map((row) => debtRow(row, settingsOf(row.shouldIncPay)))

/** A list of receivables or of payables, as its query says. */
export const debtList = () =>
  pagedList((page: Page, query: DebtAsked) => {
    const { shouldIncPay, ...asked } = { ...query, companyId: companyId() }
    const list = (shouldIncPay === 1 ? queryShouldInc : queryShouldPay)({ ...asked, ...page })
    return withLookups(withOlder(list, page, query.beginShouldRq, () => queryOlderDebts({ ...asked, shouldIncPay })))
  }, debtsShown)

/** One record, empty until the one that was asked for is there. */
export const currentDebt = () =>
  currentRecord(async ({ shouldIncPayId, shouldIncPay }: One) => {
    const { data } = await withLookups(getAllShouldIncPayById({ companyId: companyId(), shouldIncPayId, shouldIncPay }))
    return debtDetail(data, settingsOf(data.record.shouldIncPay))
  })

/** Receivables and payables. Whoever changes a record, what settles it or its invoices calls `outdate`. */
export const useShouldIncPayStore = defineStore('shouldIncPay', {
  state: () => ({
    /** Empty until it is loaded. Whoever has changed it empties it. */
    shouldConfig: {} as Partial<DebtConfig>,
    queryParams: defaultShouldIncPayQuery(),
    queryData: debtList(),
    /** Counted, so that a list that is in sight reads its rows anew. */
    changes: 0,
    detailData: currentDebt(),
    /** What has settled a record. */
    cancelList: currentRecord(async ({ shouldIncPayId, shouldIncPay }: One) => {
      const { data } = await withLookups(getShouldIncPayCancelList({ companyId: companyId(), shouldIncPayId, shouldIncPay }))
      return data.map((cancel) => ({ ...cancel, updateUserName: useCompanyStore().getUserNameShow(cancel.lastupdateUserid) }))
    }),
    /** What the records that can settle one are asked for. */
    queryCancelParams: defaultCandidateQuery(),
    /** What is owed by partner. `paymentType`: the side of those whose records are looked at, "1" or "-1". */
    queryReportParams: { ...defaultReportQuery(), paymentType: '' },
    queryReportData: currentRecord(owedByPartner),
    /** What was settled by partner. */
    queryCancelReportParams: defaultReportQuery('cancelRq'),
    queryCancelReportData: currentRecord(settledByPartner),
    /** The business days of the partners whose records are looked at. */
    dateRange: { startDate: '', endDate: '' },
    /** What another screen has begun a new record with. The form that takes it empties it. */
    formModel: {} as Partial<ShouldIncPayFields>,
  }),

  getters: {
    incConf: ({ shouldConfig }) => debtSettings(shouldConfig, 'inc'),
    payConf: ({ shouldConfig }) => debtSettings(shouldConfig, 'pay'),
    conf(): (shouldIncPay: IncPay) => DebtSettings {
      return (shouldIncPay) => (shouldIncPay === 1 ? this.incConf : this.payConf)
    },

    /** In yuan, over the rows that are there. */
    totals: ({ queryData }) => debtTotals(queryData.data),
    /** In yuan, of what has settled the record. */
    totalCancel: ({ cancelList }) => sumsOf(cancelList.data).sum(({ notdbCancelJe }) => notdbCancelJe),
  },

  actions: {
    shouldConfigLoad() {
      return loadList(this, 'shouldConfig', async () => withFieldOptions((await getShouldIncPayConfig(companyId())).data))
    },

    /** Loads the configuration only while there is none. */
    async getShouldConfig() {
      return isHeld(this.shouldConfig) ? this.shouldConfig : this.shouldConfigLoad()
    },

    /** The next page of `queryParams`, or the first one of another query. */
    search() {
      return this.queryData.load(this.queryParams, this.conf(this.queryParams.shouldIncPay).listPageSize)
    },

    /** `detailData` shows nothing until this record is there. */
    detailDataLoad(shouldIncPayId: number, shouldIncPay: IncPay) {
      return this.detailData.open({ shouldIncPayId, shouldIncPay })
    },

    /** The record as it is held, or read if it isn't. */
    needDetail(shouldIncPayId: number, shouldIncPay: IncPay) {
      return this.detailData.need({ shouldIncPayId, shouldIncPay })
    },

    queryReportDataLoad() {
      const { paymentType: _, ...asked } = this.queryReportParams
      return this.queryReportData.open(asked)
    },

    queryCancelReportDataLoad() {
      return this.queryCancelReportData.open({ ...this.queryCancelReportParams })
    },

    async create(debt: ShouldIncPayFields & { requestKey: string }) {
      const { data } = await createShouldIncPay(debt)
      this.queryData.expect({ ...data, shouldIncPay: debt.shouldIncPay })
    },

    /** Whoever shows a record or a list next reads it anew, and so does the list that is shown already. */
    outdate() {
      this.changes++
      this.detailData.clear()
      this.cancelList.clear()
    },
  },
})
