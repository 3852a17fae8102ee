import { ref } from 'vue'
import { useRoute } from 'vue-router'
import { useCompanyStore } from '@/store/company'
import { useFormStore } from '@/store/form'
import type { JournalParams } from '@/store/journal/query'
import { showFailure } from '@/store/kit/action'
import { useRjzStore } from '@/store/rjz'
import { daysAgoDateTime, lastNDaysRange } from '@/utils/dateUtil'
import { dateKindOf, directionOf, type JournalFilters } from './list/conditions'
import { tellLoadFailure } from './list/loadFailure'

type Keys = string[]

/** Other screens leave the record that was chosen. */
const keysOf = (choice: JournalParams['account' | 'partner' | 'project' | 'dept' | 'employee' | 'balanceKm']): Keys => {
  if (Array.isArray(choice)) return choice.map(String)
  const key = (choice as { _key?: string } | null | undefined)?._key
  return key ? [key] : []
}

const filtersOf = (params: JournalParams): JournalFilters<Keys> => ({
  jyrqRange: { ...params.jyrqRange },
  balanceRqOrCreateRq: dateKindOf(keyOf(params.balanceRqOrCreateRq)),
  months: { startDate: params.beginReportYearMonth ?? '', endDate: params.endReportYearMonth ?? '' },
  zy: params.zy ?? '',
  jeRange: { ...params.jeRange },
  balanceIncPay: directionOf(keyOf(params.balanceIncPay)) ?? {},
  user: { ...params.user },
  account: keysOf(params.account),
  balanceKm: keysOf(params.balanceKm),
  partner: keysOf(params.partner),
  project: keysOf(params.project),
  dept: keysOf(params.dept),
  employee: keysOf(params.employee),
})

const keyOf = (chosen: unknown) => (typeof chosen === 'object' ? (chosen as { _key?: unknown } | null)?._key : chosen)

const paramsOf = ({ months, ...filters }: JournalFilters<Keys>): JournalParams => ({
  ...filters,
  beginReportYearMonth: months?.startDate,
  endReportYearMonth: months?.endDate,
})

/** What the journal list asks for. Its conditions stay in the store until the user opens another area. */
export function useJournal() {
  const route = useRoute()
  const company = useCompanyStore()
  const rjz = useRjzStore()
  const form = useFormStore()

  const usualRange = () => lastNDaysRange(rjz.conf.list_def_days ?? 30)

  /** The next page. */
  async function load() {
    try {
      await rjz.queryDataLoad()
    } catch (error) {
      if (rjz.queryData.failed) tellLoadFailure(error)
    }
  }

  function reload() {
    rjz.queryData.clear()
    return load()
  }

  function refresh() {
    rjz.rjzConfig = {}
    return reload()
  }

  const entering = ref(false)

  async function enter() {
    entering.value = true
    form.$reset()
    rjz.rjzConfig = {}
    rjz.queryData.clear()
    rjz.queryParams.balanceIncPay = directionOf(route.query.type)
    try {
      await Promise.all([company.dmDefaultLoad(), rjz.rjzConfigLoad()])
      takeSettings()
      void load()
    } catch (error) {
      rjz.queryData.failed = true
      showFailure('获取失败', error)
    }
    entering.value = false
  }

  function takeSettings() {
    const { conf, queryParams } = rjz
    queryParams.jyrqRange ??= usualRange()
    queryParams.countLimit ??= conf.list_def_count
    queryParams.isOrderByDesc = conf.list_def_order === 'desc' ? 1 : 0
    queryParams.dateLimit = conf.update_def_days ? daysAgoDateTime(Number(conf.update_def_days)) : ''
  }

  function search(filters: JournalFilters<Keys>) {
    Object.assign(rjz.queryParams, paramsOf(filters))
    return reload()
  }

  return {
    load,
    reload,
    refresh,
    enter,
    search,
    filters: () => filtersOf(rjz.queryParams),
    usualFilters: () => filtersOf({ jyrqRange: usualRange() }),
  }
}
