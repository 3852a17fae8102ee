/*
 * Translates between the filters of the journal list and the query kept in the store, and decides
 * when the list is read. Entering resets the chosen records and the list, then opening goes
 * through begin, which applies the configuration before the first load. Later queries store the
 * new filters first, then clear the list and read it again.
 */
import { computed } from 'vue'
import { useRoute } from 'vue-router'
import { useFormStore } from '@/store/journal/form'
import type { JournalParams } from '@/store/journal/query'
import { useRjzStore } from '@/store/journal/rjz'
import { daysAgoDateTime } from '@/utils/dateUtil'
import { dateKindOf, directionOf, type JournalFilters } from './list/conditions'
import { takeListSettings, usualRange } from './list/listSettings'
import { tellLoadFailure } from './list/loadFailure'
import { useOpening } from './list/opening'

type Keys = string[]

/** Other screens leave the record that was chosen. */
const keysOf = (choice: JournalParams['account' | 'partner' | 'project' | 'dept' | 'employee' | 'balanceKm']): Keys => {
  // Both shapes end as a list of strings: [3, 5] gives ['3', '5'], a record with _key '3' gives
  // ['3'], and null or a record without a key gives [].
  if (Array.isArray(choice)) return choice.map(String)
  const key = (choice as { _key?: string } | null | undefined)?._key
  return key ? [key] : []
}

/**
 * The ranges and the user are spread into new objects, so editing the filters does not change the
 * store; spreading an undefined one gives {}.
 */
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

/**
 * Takes a chosen option or its bare key: { _key: '1' } and '1' both give '1'. Since typeof null is
 * 'object' too, the optional access is needed.
 */
const keyOf = (chosen: unknown) => (typeof chosen === 'object' ? (chosen as { _key?: unknown } | null)?._key : chosen)

/**
 * Undoes what filtersOf does to the months, which the query keeps as two separate fields.
 */
const paramsOf = ({ months, ...filters }: JournalFilters<Keys>): JournalParams => ({
  ...filters,
  beginReportYearMonth: months?.startDate,
  endReportYearMonth: months?.endDate,
})

/** What the journal list asks for. Its conditions stay in the store until the user opens another area. */
export function useJournal() {
  const route = useRoute()
  const rjz = useRjzStore()
  const form = useFormStore()

  async function load() {
    try {
      await rjz.queryDataLoad()
    } catch (error) {
      // The user is told when the list itself has failed. Any other error ends here as well, so
      // load does not reject.
      if (rjz.queryData.failed) tellLoadFailure(error)
    }
  }

  function begin() {
    const { conf, queryParams } = rjz
    takeListSettings(queryParams, conf)
    // A setting of 30 puts the limit 30 days back; without a setting the limit is ''. It has to be
    // in place before load sends the query.
    queryParams.dateLimit = conf.update_def_days ? daysAgoDateTime(Number(conf.update_def_days)) : ''
    return load()
  }

  const { open, more } = useOpening({ list: () => rjz.queryData, load, begin })

  function reload() {
    rjz.queryData.clear()
    return more()
  }

  /** The old configuration stays until the new one is there, so that the screen keeps its shape. */
  async function refresh() {
    rjz.queryData.clear()
    // If the configuration cannot be read, the error is dropped and the list is still loaded with
    // the old one.
    await rjz.rjzConfigLoad().catch(() => {})
    return more()
  }

  function enter() {
    form.$reset()
    rjz.queryData.clear()
    // Overwrites the direction left from an earlier visit, and has to happen before open starts
    // the query.
    rjz.queryParams.balanceIncPay = directionOf(route.query.type)
    return open()
  }

  function ask(filters: JournalFilters<Keys>) {
    // Merges instead of replacing, so parameters that are no filters, such as dateLimit, stay.
    // Both month keys are present even without months, so earlier months are overwritten with
    // undefined.
    Object.assign(rjz.queryParams, paramsOf(filters))
    return reload()
  }

  /** Shown before the first query, too. */
  const range = computed({
    // The usual range is a fallback for reading and is not written to the store.
    get: () => rjz.queryParams.jyrqRange ?? usualRange(rjz.conf),
    set: (range) => (rjz.queryParams.jyrqRange = range),
  })

  const dateKind = computed({
    get: () => dateKindOf(keyOf(rjz.queryParams.balanceRqOrCreateRq)),
    set: (kind) => (rjz.queryParams.balanceRqOrCreateRq = kind),
  })

  return {
    range,
    dateKind,
    more,
    reload,
    refresh,
    enter,
    ask,
    filters: () => filtersOf(rjz.queryParams),
    // Built from the usual range alone, so the other conditions come out empty.
    usualFilters: () => filtersOf({ jyrqRange: usualRange(rjz.conf) }),
  }
}
