/*
 * Leads from a subject's figure in a report to the records it was summed from. tap() remembers the
 * subject, `sheet` derives the choices and their amounts from it, and open() turns the chosen
 * source into a query for the journal or debts tab, then makes that tab active. The report's own
 * question is read through `asked` at the moment of opening, so the records keep to the same
 * months and scope. open() needs a tapped subject and clears it at the end.
 */
import { showToast } from 'vant'
import { computed, ref } from 'vue'
import type { ReportBalanceDetailSource } from '@/api/reports'
import { useTabsShouldIncStore, useTabsShouldPayStore } from '@/store/debts/tabs'
import { defaultShouldIncPayQuery } from '@/store/debts/query'
import { journalQuery } from '@/store/journal/query'
import { useTabsRjzStore } from '@/store/journal/tabsRjz'
import { useReportBalanceStore, type MonthsAsked, type ReportSubject } from '@/store/reports'
import { thisYearRange, today } from '@/utils/dateUtil'
import { numberFormat } from '@/utils/formatUtil'

/**
 * `prop` is both the key of the part within a subject and what open() decides the tab by.
 */
interface Source {
  prop: 'detail_src_balance' | 'detail_src_should' | 'detail_src_cancel'
  text: string
}

interface Asking {
  queryData: { loaded: boolean; failed: boolean; loading: boolean }
  fetchList: (mode: 'refresh', resetConfig: boolean) => Promise<void>
}

/** A tab that was never shown reads its list by itself. */
const follow = ({ queryData: { loaded, failed, loading }, fetchList }: Asking) => {
  // A list that has been read, is being read or has failed would otherwise stay with the query of
  // before. The promise isn't waited for.
  if (loaded || failed || loading) void fetchList('refresh', false)
}

/** From the figure of a subject to the records behind it, which are listed in a tab beside the report. */
export function useSources(asked: () => MonthsAsked) {
  const store = useReportBalanceStore()
  const tapped = ref<ReportSubject>()

  const sources = computed(() => {
    const { notdbIsIncludeBalance4Inc, notdbIsIncludeBalance4Pay, notdbIsIncludeShould4Inc, notdbIsIncludeShould4Pay } = store.conf
    // What the configuration leaves out becomes false or undefined here and is dropped below; the
    // order is that of the choices in the sheet. The journal is offered if either side includes
    // it.
    const all: (Source | false | undefined)[] = [
      (notdbIsIncludeBalance4Inc || notdbIsIncludeBalance4Pay) && { prop: 'detail_src_balance', text: '日记账' },
      notdbIsIncludeShould4Inc && { prop: 'detail_src_should', text: '应收应付' },
      notdbIsIncludeShould4Pay && { prop: 'detail_src_cancel', text: '核销' },
    ]
    return all.filter((source) => Boolean(source)) as Source[]
  })

  // A missing part and an amount of 0 both show as a dash.
  const amountOf = (part?: ReportBalanceDetailSource) => (part?.itemJe ? numberFormat(part.itemJe) : '-')

  const sheet = computed(() => {
    // With nothing tapped the sheet is empty instead of undefined, so whoever shows it needs no
    // check.
    const subject = tapped.value
    if (!subject) return { actions: [], description: '' }
    const { fullKmName4show, itemIncPay, itemJe } = subject
    return {
      actions: sources.value.map((source) => ({ name: `${source.text}: ${amountOf(subject[source.prop])}`, source })),
      description: `${fullKmName4show} ${itemIncPay === 1 ? '收入' : '支出'} ${numberFormat(itemJe)}`,
    }
  })

  function tap(subject: ReportSubject) {
    // One part among the offered sources is enough, even if its amount is 0. Parts of sources that
    // are switched off don't count.
    if (sources.value.some(({ prop }) => subject[prop])) tapped.value = subject
    else showToast('无数据')
  }

  function open({ prop }: Source) {
    // Throws if nothing is tapped. The part is taken out under the name of the chosen source, and
    // may be absent.
    const { dmBalanceKmId, itemIncPay, [prop]: part } = tapped.value!
    const { begin_yyyy_MM, end_yyyy_MM, itemType, accountIds, projectIds, deptIds } = asked()
    // The days come from the earliest and latest record of the part. Where it has none, they reach
    // from the start of this year's range to today.
    const [from, to] = [part?.minJyrq ?? thisYearRange().startDate, part?.maxJyrq ?? today()]
    // Just the ids of the way that is in force are passed on; the other two lists are emptied, so
    // leftovers in the question can't narrow the records. A negative subject id becomes "0".
    const records = {
      beginReportYearMonth: begin_yyyy_MM,
      endReportYearMonth: end_yyyy_MM,
      // Those without a subject are asked for by 0.
      dmBalanceKmId: [String(Math.max(0, dmBalanceKmId))],
      accountId: itemType === 'ACCOUNT' ? accountIds : [],
      dmProjectId: itemType === 'PROJECT' ? projectIds : [],
      dmDeptId: itemType === 'DEPT' ? deptIds : [],
    }
    if (prop === 'detail_src_should') {
      const isIncome = itemIncPay === 1
      const debts = isIncome ? useTabsShouldIncStore() : useTabsShouldPayStore()
      // Merged records count through those that they are made of.
      const days = { shouldRqOrCreateRq: '-1', beginShouldRq: from, endShouldRq: to, hasChildRecord: '0' }
      // Later spreads win: the defaults give way to the report's conditions, and those to the
      // days.
      debts.queryParams = { ...defaultShouldIncPayQuery(itemIncPay), ...records, ...days }
      store.active = isIncome ? 'shouldInc' : 'shouldPay'
      follow(debts)
    } else {
      const journal = useTabsRjzStore()
      journal.queryParams = { ...journalQuery(), ...records, balanceIncPay: String(itemIncPay), beginBalanceRq: from, endBalanceRq: to }
      store.active = 'rjz'
      follow(journal)
    }
    // Comes last because the subject is needed above; it also empties the sheet.
    tapped.value = undefined
  }

  return { sources, tapped, sheet, tap, open }
}
