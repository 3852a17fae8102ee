/*
 * Describes what a tab of records needs and builds two such reports, for debts and for
 * settlements, on the statistics store. List and query are read from the store through computed
 * values, so they follow when the store swaps either object, and setting a query replaces the
 * store's object whole. A debt is followed into its settlement view, while a settlement leads on
 * through the jump handed to its lines. Totals are worked out from the rows held at the time.
 */
import { computed, type ComputedRef, type WritableComputedRef } from 'vue'
import { useRouter } from 'vue-router'
import type { IncPay } from '@/api/journal'
import { choice, days, months, record, type Condition } from '@/components/lists/conditions'
import type { Entries, ListLook, Member } from '@/components/lists/listConfig'
import type { TotalRow } from '@/components/MyTotalBar.vue'
import type { DebtRow } from '@/store/debts/rows'
import {
  reportedTotals,
  settledTotal,
  useSholudIncPayStatisticsStore,
  type DebtsAsked,
  type ReportedSettlement,
  type SettlementsAsked,
} from '@/store/debts/statistics'
import { confirmed } from '@/store/kit/action'
import type { PagedRows } from '@/store/kit/pagedList'
import { useUserStore } from '@/store/session/user'
import { last3MonthsRange, thisYearRange, today } from '@/utils/dateUtil'
import { numberFormat } from '@/utils/formatUtil'
import { cancelDateTypeOptions, cancelSourceOptions, incPayTypeOptions } from '@/utils/optionTables'
import { useSettlement } from '../list/settlement'
import { markedTitle } from '../lines'
import { ways } from '../settle/ways'
import { readableSides, sideOf } from '../sides'
import { debtCard, debtSheet, settlementLines } from './lines'

/** The records behind the sums by partner, as a tab lists them. */
export interface RowReport<Row extends object, Query extends object> {
  /**
   * A computed value and not the bare list, so that a report may point at a list that gets
   * replaced.
   */
  list: ComputedRef<PagedRows<Row, Query>>
  query: WritableComputedRef<Query>
  conditions: Entries<Condition<Query>>
  /**
   * A function, so that ranges that depend on today are worked out when asked for and not when the
   * report is built.
   */
  proposes?: () => Partial<Query>
  look: ListLook<Row, Row>
  totals: ComputedRef<TotalRow[]>
  /**
   * Left out where a row leads nowhere as a whole, as with settlements.
   */
  follow?: (row: Row) => unknown
  /** Which of what is owed is listed. */
  owed?: ComputedRef<{ side: IncPay; partners: (string | number)[] } | undefined>
}

/** Partner 0 stands for the records without one. */
function partner<Query>(key: Member<Query>): Condition<Query> {
  // Compared as text, so 0 and '0' both match while an empty choice doesn't; with Number() an
  // empty string would also pass for partner 0.
  const known = record<Query>(key, '对方单位', 'dmPartners', '点击选择对方单位')
  return { ...known, says: (query) => (String(query[key]) === '0' ? '无对方单位' : known.says(query)) }
}

/**
 * Must be called during a component's setup, like the composables it uses. The query lives in the
 * store and so outlasts the component.
 */
export function reportedDebts(): RowReport<DebtRow, DebtsAsked> {
  const store = useSholudIncPayStatisticsStore()
  const { openSettlement } = useSettlement()
  return {
    list: computed(() => store.queryReportData),
    query: computed({ get: () => store.queryReportParams, set: (query) => (store.queryReportParams = query) }),
    conditions: [
      days(['beginRq', 'endRq'], '业务日期'),
      months(['beginReportYearMonth', 'endReportYearMonth'], '账期'),
      partner('dmPartnerId'),
      readableSides().length > 1 && choice('shouldIncPay', '收支方向', incPayTypeOptions, { placeholder: '点击选择收支方向' }),
    ],
    // Ends today and not with the year, so later records are left out until the days are changed.
    proposes: () => ({ beginRq: thisYearRange().startDate, endRq: today() }),
    look: {
      titleField: (debt) => markedTitle(debt.ywjyRq, debt),
      titleRight: '查看',
      titleRightClass: 'color-blue',
      listColon: '：',
      detailColon: '',
      detailLabelWidth: '5em',
      fieldsConfig: debtCard,
      detailTitle: ({ shouldCode }) => `应收应付明细(${shouldCode || '-'})`,
      detailFieldsConfig: debtSheet,
    },
    totals: computed(() => {
      // Both are read from the store inside the computed, so a new list or another side refreshes
      // labels and sums together.
      const { queryReportData: list, queryReportParams } = store
      // With no side chosen, the labels are those of side -1.
      const { should, paid } = sideOf(Number(queryReportParams.shouldIncPay) || -1)
      const { shouldJe, subtotal, shouldYe, invoiceJe, invoiceYe } = reportedTotals(list.data)
      return [
        { key: should, value: `${numberFormat(shouldJe)}元` },
        { key: `${paid}小计`, value: `${numberFormat(subtotal)}元` },
        { key: `${should}余额`, value: `${numberFormat(shouldYe)}元` },
        { key: '发票金额', value: `${numberFormat(invoiceJe)}元` },
        { key: '发票余额', value: `${numberFormat(invoiceYe)}元` },
      ]
    }),
    follow: (debt) => openSettlement(debt, 'view'),
    owed: computed(() => {
      // Without a side there is nothing to tell, hence undefined. One id or several become a flat
      // array: 5 gives [5], ['3', '4'] stays, '' gives []. Only the empty string is dropped, so
      // partner 0 is kept.
      const { shouldIncPay, dmPartnerId } = store.queryReportParams
      const side = Number(shouldIncPay)
      return side ? { side: side as IncPay, partners: [dmPartnerId].flat().filter((id) => id !== '') } : undefined
    }),
  }
}

export function reportedSettlements(): RowReport<ReportedSettlement, SettlementsAsked> {
  const store = useSholudIncPayStatisticsStore()
  const router = useRouter()

  /** To what has settled a part of the record. */
  async function jump({ ywType, ywId }: ReportedSettlement) {
    // Each ywType that occurs needs an entry in ways, or the destructuring throws; the entry
    // itself may lack a source.
    const { source } = ways[ywType]
    // The source is checked first, so nobody is asked to confirm a jump that has no target.
    if (!source || !(await confirmed({ title: '提示', message: '确定要跳转查看详情吗？' }))) return
    await router.push(source({ companyId: useUserStore().getCurrentCompanyId(), ywId }))
  }
  // Card and sheet share one jump, so both ask and lead to the same place.
  const { card, sheet } = settlementLines(jump)

  return {
    list: computed(() => store.queryCancelData),
    query: computed({ get: () => store.reportDetailParams, set: (query) => (store.reportDetailParams = query) }),
    conditions: [
      days(['beginRq', 'endRq'], '查询日期'),
      choice('rqType', '日期类型', cancelDateTypeOptions, { placeholder: '请选择日期类型', all: 'cancelRq', clearable: false }),
      choice('ywType', '核销方式', cancelSourceOptions, { placeholder: '请选择核销方式' }),
      partner('dmPartnerId'),
      readableSides().length > 1 && choice('shouldIncPay', '收支方向', incPayTypeOptions, { placeholder: '点击选择收支方向' }),
    ],
    // Only renames the ends of the range to the query's keys.
    proposes: () => {
      const { startDate, endDate } = last3MonthsRange()
      return { beginRq: startDate, endRq: endDate }
    },
    look: {
      titleField: 'cancelRq',
      listColon: '：',
      detailColon: '',
      detailLabelWidth: '5em',
      fieldsConfig: card,
      detailTitle: ({ cancelId }) => `销售明细(${cancelId || '-'})`,
      detailFieldsConfig: sheet,
    },
    totals: computed(() => {
      // Without rows there is no total at all, rather than a sum of 0.
      const { queryCancelData: list } = store
      return list.data.length ? [{ key: '核销金额小计（元）', value: numberFormat(settledTotal(list.data)) }] : []
    }),
  }
}
