import type { JournalSettings } from '@/store/journal/config'
import { userFieldKey } from '@/store/journal/config'
import { journalListQueryDefaults, type JournalListQuery, type useTabsRjzStore } from '@/store/journal/tabsRjz'
import type { CardUserField } from './cardLines'
import { dateKindOf, directionOf, type JournalFilters } from './conditions'
import type { EntryDetail } from './detailLines'

/** Where the query holds what the sheet calls otherwise. */
const choices = {
  account: 'accountId',
  balanceKm: 'dmBalanceKmId',
  partner: 'dmPartnerId',
  project: 'dmProjectId',
  dept: 'dmDeptId',
  employee: 'employeeId',
  salerman: 'dmSalermanId',
  hw: 'balanceHwId',
} as const

type Choices = Record<keyof typeof choices, string[]>

/** The query of the journal tab as its sheet edits it. */
export const filtersOf = (query: JournalListQuery): JournalFilters<string[]> => ({
  ...(Object.fromEntries(Object.entries(choices).map(([name, id]) => [name, query[id].map(String)])) as Choices),
  jyrqRange: { startDate: query.beginBalanceRq, endDate: query.endBalanceRq },
  balanceRqOrCreateRq: dateKindOf(query.balanceRqOrCreateRq),
  months: { startDate: query.beginReportYearMonth, endDate: query.endReportYearMonth },
  zy: query.balanceZy,
  jeRange: { begin: query.beginBalanceJe, end: query.endBalanceJe },
  djRange: { begin: query.beginBalanceDj, end: query.endBalanceDj },
  slRange: { begin: query.beginBalanceSl, end: query.endBalanceSl },
  balanceIncPay: query.balanceIncPay ? (directionOf(query.balanceIncPay) ?? {}) : {},
})

export function queryOf(filters: JournalFilters<string[]>): JournalListQuery {
  const { jyrqRange, months, jeRange, djRange, slRange } = filters
  const text = (value?: string | number) => String(value ?? '')
  return {
    ...journalListQueryDefaults(),
    ...Object.fromEntries(Object.entries(choices).map(([name, id]) => [id, filters[name as keyof Choices] ?? []])),
    beginBalanceRq: text(jyrqRange.startDate),
    endBalanceRq: text(jyrqRange.endDate),
    balanceRqOrCreateRq: text(filters.balanceRqOrCreateRq._key),
    beginReportYearMonth: text(months?.startDate),
    endReportYearMonth: text(months?.endDate),
    balanceZy: filters.zy,
    beginBalanceJe: text(jeRange.begin),
    endBalanceJe: text(jeRange.end),
    beginBalanceDj: text(djRange?.begin),
    endBalanceDj: text(djRange?.end),
    beginBalanceSl: text(slRange?.begin),
    endBalanceSl: text(slRange?.end),
    balanceIncPay: text(filters.balanceIncPay._key),
  }
}

type UserFields = JournalSettings['customField']

/** The tab's rows hold the ids of chosen options. */
export const userFieldsOf = (fields: UserFields = []): CardUserField[] =>
  fields
    .filter(({ enable }) => enable)
    .map(({ id, text, isSelect, columns }) => ({
      id,
      text,
      nameOf: (stored) =>
        (isSelect && columns.find(({ _key }) => String(_key) === String(stored))?._label) || (Number(stored) === 0 ? '' : stored),
    }))

type Opened = NonNullable<ReturnType<typeof useTabsRjzStore>['detail']['data']>

export const detailOf = (opened: Opened | undefined, fields: readonly CardUserField[]): EntryDetail | undefined =>
  opened && {
    ...opened,
    userFields: fields
      .map(({ id, text, nameOf }) => ({ text, value: nameOf?.(opened[userFieldKey(id)]) ?? '' }))
      .filter(({ value }) => value),
  }
