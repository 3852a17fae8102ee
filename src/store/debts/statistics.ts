/*
 * Holds two paged lists, debts and settlements, each with its own parameters, and adds up rows of
 * either kind. A load hands the parameters to the list, which sends them with the page and the
 * company. `withLookups` holds the answer back until names and settings are there, because the
 * rows are built from them.
 */
import { defineStore } from 'pinia'
import { queryShouldIncPayCancelReportDetailGridPage, queryShouldIncPayFromExternal, type ReportedCancel } from '@/api/debts'
import type { Page } from '@/api/kit'
import { thisYearRange, today } from '@/utils/dateUtil'
import { decimalAdd } from '@/utils/decimals'
import { pagedList } from '../kit/pagedList'
import { sumsOf } from '../kit/sums'
import { useCompanyStore } from '../masterData/company'
import { useUserStore } from '../session/user'
import type { DebtRow } from './rows'
import { debtsShown, withLookups } from './shouldIncPay'
import { deductionsTotal } from './totals'

const inCompany = () => ({ companyId: useUserStore().getCurrentCompanyId() })

/**
 * The name is looked up while the row is made, so the users have to be loaded by then.
 */
const settlementShown = (settlement: ReportedCancel) => ({
  ...settlement,
  updateUserName: useCompanyStore().getUserNameShow(settlement.lastupdateUserid),
})

export type ReportedSettlement = ReturnType<typeof settlementShown>

export const settlementsShown = (rows: ReportedCancel[]) => rows.map(settlementShown)

/** In yuan. */
export function reportedTotals(rows: readonly DebtRow[]) {
  const { sum, inYuan } = sumsOf(rows)
  const shouldJe = inYuan(({ shouldJe }) => shouldJe)
  const shouldYe = inYuan(({ shouldYe }) => shouldYe)
  // With a `shouldJe` of 100 and a `shouldYe` of 30, `subtotal` is 70. A `subend` of 10 is part of
  // that 70, whereas `debtTotals` takes it off and gives 60 as `settled`.
  return {
    shouldJe,
    shouldYe,
    /** Received or paid, or let off. */
    subtotal: decimalAdd(shouldJe, -shouldYe),
    subend: inYuan(deductionsTotal),
    invoiceJe: sum(({ invoiceTotalJe }) => invoiceTotalJe || 0),
    invoiceYe: sum(({ notdbInvoiceYe }) => notdbInvoiceYe || 0),
  }
}

/** In yuan: what was paid in yuan is worth the same at every rate. */
export const settledTotal = (rows: readonly Pick<ReportedSettlement, 'notdbMoneyRate' | 'notdbCancelJe'>[]) =>
  sumsOf(rows).sum(({ notdbCancelJe }) => notdbCancelJe)

/**
 * The dates are worked out when the state is created, not at each load: a state that outlives
 * midnight keeps the earlier day as its end.
 */
const debtsAsked = () => ({
  beginRq: thisYearRange().startDate,
  endRq: today(),
  beginReportYearMonth: '',
  endReportYearMonth: '',
  dmPartnerId: '',
  shouldIncPay: '1',
})

/**
 * Unlike debts, settlements begin without any days.
 */
const settlementsAsked = () => ({
  beginRq: '',
  endRq: '',
  rqType: 'cancelRq',
  ywType: '',
  dmPartnerId: '',
  shouldIncPay: '1',
})

export type DebtsAsked = ReturnType<typeof debtsAsked>
export type SettlementsAsked = ReturnType<typeof settlementsAsked>

/** The records behind the sums by partner. Those sums themselves are kept with the receivables and payables. */
export const useSholudIncPayStatisticsStore = defineStore('sholudIncPayStatistics', {
  state: () => ({
    /** The tab that is shown. */
    active: 'report',
    queryReportParams: debtsAsked(),
    queryReportData: pagedList((page: Page, query: DebtsAsked) => {
      // The days go out under both pairs of keys, `beginRq` and `endRq` as well as `beginYwjyRq`
      // and `endYwjyRq`.
      const days = { beginYwjyRq: query.beginRq, endYwjyRq: query.endRq }
      return withLookups(queryShouldIncPayFromExternal({ ...query, ...days, ...page, ...inCompany() }))
    }, debtsShown),
    reportDetailParams: settlementsAsked(),
    queryCancelData: pagedList(
      (page: Page, query: SettlementsAsked) =>
        withLookups(queryShouldIncPayCancelReportDetailGridPage({ ...query, ...page, ...inCompany() })),
      settlementsShown,
    ),
  }),

  actions: {
    /** The next page, or the first one anew. */
    queryShouldIncPayReportDetail(reset = false) {
      return this.queryReportData[reset ? 'reload' : 'load'](this.queryReportParams)
    },

    queryCancelDetailDataLoad(reset = false) {
      return this.queryCancelData[reset ? 'reload' : 'load'](this.reportDetailParams)
    },
  },
})
