/*
 * Builds two tabs of single records, what partners owe and what was settled, as row reports. Both
 * take their query from useShownPartners, which flattens the debts store's dateRange and
 * queryReportParams into one object and writes changes back there, so the conditions set in one
 * tab hold in the other too. Each tab makes its own list for the current company and works out its
 * totals from the rows that list holds.
 */
import { computed, reactive } from 'vue'
import { useRoute } from 'vue-router'
import { useQueryIds } from '@/app/queryIds'
import { choice, days, records, type Condition } from '@/components/lists/conditions'
import type { Entries } from '@/components/lists/listConfig'
import { debtsOfPartners, settlementsOfPartners, type PartnersAsked } from '@/store/debts/partners'
import type { DebtRow } from '@/store/debts/rows'
import { useShouldIncPayStore } from '@/store/debts/shouldIncPay'
import { reportedTotals, settledTotal, type ReportedSettlement } from '@/store/debts/statistics'
import { last3MonthsRange } from '@/utils/dateUtil'
import { decimalAdd } from '@/utils/decimals'
import { numberFormat } from '@/utils/formatUtil'
import { cancelDateTypeOptions, incPayTypeOptions } from '@/utils/optionTables'
import { readableSides, sideOf } from '../sides'
import { partnerDebtCard, partnerDebtSheet, partnerSettlementCard, partnerSettlementSheet } from './lines'
import type { RowReport } from './rowReports'

/** The partners, days and side that are looked at. Partners chosen for the sums by partner count here, too. */
export function useShownPartners() {
  // The address fills gaps only: a side or partners already in the store win over its type and
  // dmPartnerId. Without either, the side becomes '1'.
  const { query: told } = useRoute()
  const debts = useShouldIncPayStore()
  const { queryReportParams: shared, dateRange } = debts

  // A start is set only if both ends are empty, so a range that is open on one side stays as it
  // was chosen.
  if (!dateRange.startDate && !dateRange.endDate) dateRange.startDate = last3MonthsRange().startDate
  shared.paymentType ||= String(told.type || 1)
  if (!shared.dmPartnerIds_or_null.length && told.dmPartnerId) shared.dmPartnerIds_or_null = [String(told.dmPartnerId)]

  // Reads both objects from the store again instead of using the ones taken above: the setter
  // replaces dateRange, and the earlier reference would then show the old days.
  const query = computed<PartnersAsked>({
    get() {
      const { queryReportParams: shared, dateRange } = debts
      return {
        beginRq: dateRange.startDate,
        endRq: dateRange.endDate,
        rqType: shared.rqType,
        shouldIncPay: shared.paymentType || String(told.type ?? ''),
        dmPartnerId: shared.dmPartnerIds_or_null,
      }
    },
    // Expects a full query, since a key left out would be written as undefined. The other fields
    // of queryReportParams survive, because it is merged into and not replaced.
    set({ beginRq, endRq, rqType, shouldIncPay, dmPartnerId }) {
      debts.dateRange = { startDate: beginRq, endDate: endRq }
      Object.assign(debts.queryReportParams, { rqType, paymentType: shouldIncPay, dmPartnerIds_or_null: dmPartnerId })
    },
  })
  // An empty or unreadable side counts as -1: Number('') is 0, which is falsy.
  return { query, side: computed(() => sideOf(Number(query.value.shouldIncPay) || -1)) }
}

/**
 * A condition that doesn't apply leaves false in its place in the array. The side can be chosen
 * only by those who may read more than one, and it can't be cleared.
 */
const conditions = (ofSettlements: boolean): Entries<Condition<PartnersAsked>> => [
  { ...days<PartnersAsked>(['beginRq', 'endRq'], '业务日期', ['上月', '本月', '上年', '本年']), atOnce: true },
  ofSettlements && choice('rqType', '日期类型', cancelDateTypeOptions, { placeholder: '请选择日期类型' }),
  readableSides().length > 1 &&
    choice('shouldIncPay', '应收/应付', incPayTypeOptions, { placeholder: '请选择应收/应付', clearable: false }),
  records('dmPartnerId', '对方单位', 'dmPartners'),
]

export function partnerDebts(): RowReport<DebtRow, PartnersAsked> {
  const { query, side } = useShownPartners()
  const list = reactive(debtsOfPartners(useQueryIds('companyId').companyId))
  return {
    list: computed(() => list),
    query,
    conditions: conditions(false),
    look: {
      titleField: 'ywjyRq',
      listColon: '：',
      fieldsConfig: partnerDebtCard,
      detailTitle: '详情',
      detailColon: '',
      detailLabelWidth: '5em',
      detailFieldsConfig: partnerDebtSheet,
      totalCustomShow: true,
    },
    totals: computed(() => {
      // The paid balance is the subtotal without what was waived, which has a row of its own: a
      // subtotal of 100 with a subend of 5 shows as 95 and 5.
      const { should, paid } = side.value
      const { shouldJe, shouldYe, subtotal, subend, invoiceJe, invoiceYe } = reportedTotals(list.data)
      return [
        { key: `${should}余额`, value: `${numberFormat(shouldYe)}元` },
        { key: `${should}金额`, value: `${numberFormat(shouldJe)}元`, fold: true },
        { key: `${paid}余额`, value: `${numberFormat(decimalAdd(subtotal, -subend))}元`, fold: true },
        { key: '发票余额', value: `${numberFormat(invoiceYe)}元` },
        { key: '发票金额', value: `${numberFormat(invoiceJe)}元`, fold: true },
        { key: '抹零扣费', value: `${numberFormat(subend)}元`, fold: true },
      ]
    }),
  }
}

/**
 * Takes just the query, as its single total has no label that depends on the side.
 */
export function partnerSettlements(): RowReport<ReportedSettlement, PartnersAsked> {
  const { query } = useShownPartners()
  const list = reactive(settlementsOfPartners(useQueryIds('companyId').companyId))
  return {
    list: computed(() => list),
    query,
    conditions: conditions(true),
    look: {
      titleField: 'cancelRq',
      listColon: '：',
      fieldsConfig: partnerSettlementCard,
      detailTitle: '详情',
      detailColon: '',
      detailLabelWidth: '5em',
      detailFieldsConfig: partnerSettlementSheet,
    },
    totals: computed(() => [{ key: '核销金额', value: `${numberFormat(settledTotal(list.data))}元` }]),
  }
}
