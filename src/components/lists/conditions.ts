import type { MasterMapName } from '@/store/masterData/maps'
import { useCompanyStore } from '@/store/masterData/company'
import { monthFormat } from '@/utils/dateUtil'
import type { DateTypeOption, OptionItem } from '@/utils/optionTables'
import { validateUtil } from '@/utils/validateUtil'
import type { QuickLabel } from '../dates/quickRanges'
import { present, type Entries, type Member } from './listConfig'
import type { QueryField } from './queryConfig'

/**
 * One condition of a list: how it is edited, under which keys it is sent, and what it says once it is in force.
 * A query holds texts, ids and lists of ids under the keys that the server knows; empty ones ask for nothing.
 */
export interface Condition<Query> {
  keys: readonly Member<Query>[]
  field: QueryField<Query>
  /** What is asked for, in words. */
  says: (query: Query) => string
  /** The records whose names it says. */
  names?: MasterMapName
  /** Where the list shows it as a bar above its rows, which says it already. */
  days?: Days<Query>
  /** The members with its first and its last day, or month. */
  ends?: Bounds<Query>
  /** Values that ask for all records, as empty ones do. */
  everything?: Partial<Query>
  /** Empty asks for all records, and that isn't the usual thing. */
  emptyAsks?: boolean
  /** Above the rows it counts as soon as it is changed, not only with 查询. */
  atOnce?: boolean
  /** Set on another screen that has the query in common: here it can only be let go of. */
  isSetElsewhere?: boolean
  /** What is chosen is kept for queries that it has a say in; the others go without it. */
  counts?: (query: Query) => boolean
}

/** Whether the query is narrowed down by this condition. */
export const isAsked = <Query>({ keys, everything, emptyAsks, counts }: Condition<Query>, query: Query) =>
  (counts?.(query) ?? true) &&
  keys.some((key) => {
    const value = String(query[key] ?? '')
    return value !== everything?.[key] && (value !== '' || emptyAsks)
  })

type Key = string | number
type Bounds<Query> = readonly [from: Member<Query>, to: Member<Query>]

/** Which of a record's dates is meant, chosen by the caption. */
interface Kinds<Query> {
  name: Member<Query>
  columns: readonly DateTypeOption[]
}

interface Days<Query> {
  bounds: Bounds<Query>
  kinds?: Kinds<Query>
  /** Or there is one: the bar says it. */
  date?: string
  /** What the picker is told where whole months are meant. */
  wheels?: typeof monthWheels
}

const monthWheels = { type: 'year-month' as const, formatter: (date: string) => monthFormat(date) }

const valueOf = <Query>(query: Query, key: Member<Query>) => query[key] as unknown
const textOf = <Query>(query: Query, key: Member<Query>) => String(valueOf(query, key) ?? '')
function between(from: string, to: string) {
  if (from === to) return from
  if (from && to) return `${from} - ${to}`
  return from ? `${from} 起` : `至 ${to}`
}
const keyed = <Query>(...entries: [key: Member<Query>, value: unknown][]) => Object.fromEntries(entries) as Partial<Query>

const range = <Query>([from, to]: Bounds<Query>, names: readonly [string, string]) => ({
  read: (query: Query) => ({ [names[0]]: textOf(query, from), [names[1]]: textOf(query, to) }),
  write: (value: unknown) => {
    const ends = (value ?? {}) as Record<string, string | undefined>
    return keyed<Query>([from, ends[names[0]] ?? ''], [to, ends[names[1]] ?? ''])
  },
})

/** Days from and to. The first one of a list stands as a bar above its rows, too. `date` says more than a label like 查询日期. */
export function days<Query>(
  bounds: Bounds<Query>,
  label: string | Kinds<Query>,
  quickBtn: QuickLabel[] = ['本日', '上月', '本月', '3日', '7日', '30日'],
  date = typeof label === 'string' ? label : undefined,
): Condition<Query> {
  const kinds = typeof label === 'string' ? undefined : label
  return {
    keys: [...bounds, ...(kinds ? [kinds.name] : [])],
    field: {
      type: 'queryDateRange',
      name: bounds[0],
      label: kinds ? { ...kinds, keyed: true } : (label as string),
      props: { quickBtn },
      ...range(bounds, ['startDate', 'endDate']),
    },
    says: (query) => between(textOf(query, bounds[0]), textOf(query, bounds[1])),
    days: { bounds, kinds, date },
    ends: bounds,
    everything: kinds && keyed([kinds.name, kinds.columns[0]._key]),
  }
}

/** Months from and to: a bar above the rows, too, where a list has no days. */
export const months = <Query>(
  bounds: Bounds<Query>,
  label: string,
  quickBtn: QuickLabel[] = ['本月', '上月', '本季', '本年', '上年'],
): Condition<Query> => ({
  keys: bounds,
  field: {
    type: 'queryDateRange',
    name: bounds[0],
    label,
    props: { ...monthWheels, quickBtn },
    ...range(bounds, ['startDate', 'endDate']),
  },
  says: (query) => between(textOf(query, bounds[0]), textOf(query, bounds[1])),
  days: { bounds, wheels: monthWheels, date: label },
  ends: bounds,
})

const unsafe = '输入的内容有不合规的字符。'

/** What becomes of a keyword with signs that no summary has: it is refused, marked (on a page in other words), or taken as it is. */
type BadKeyword = 'refused' | 'marked' | 'markedOnPage' | 'free'

const marks: Partial<Record<BadKeyword, string>> = { marked: unsafe, markedOnPage: '请输入正确的关键字' }

export function keyword<Query>(
  key: Member<Query>,
  placeholder: string,
  label = '关键字',
  bad: BadKeyword = 'refused',
  allowed: RegExp = validateUtil.safeText,
): Condition<Query> {
  const isBad = (query: Query) => textOf(query, key) !== '' && !allowed.test(textOf(query, key))
  return {
    keys: [key],
    field: {
      type: 'input',
      name: key,
      label,
      props: (query) => ({
        placeholder,
        clearable: true,
        ...(bad === 'refused' && { rules: [{ pattern: allowed, message: unsafe, validateEmpty: false }] }),
        ...(marks[bad] && { errorMessage: isBad(query) ? marks[bad] : '' }),
      }),
    },
    says: (query) => textOf(query, key),
  }
}

/** Two numbers: `amounts(['beginBalanceJe', 'endBalanceJe'], '交易金额区间', ['最低金额', '最高金额'])`. */
export const amounts = <Query>(
  bounds: Bounds<Query>,
  label: string,
  [placeholder, endPlaceholder]: readonly [string, string],
): Condition<Query> => ({
  keys: bounds,
  field: {
    type: 'inputRange',
    name: bounds[0],
    label,
    props: { type: 'number', placeholder, endPlaceholder },
    ...range(bounds, ['begin', 'end']),
  },
  says: (query) => between(textOf(query, bounds[0]), textOf(query, bounds[1])),
})

interface Choice {
  placeholder?: string
  /** The option that stands for all records. */
  all?: string
  /** Off: there is always one. */
  clearable?: boolean
  /** It is shown, not chosen. */
  readonly?: boolean
}

/** One of a few options, which is held by its key. */
export function choice<Query>(
  key: Member<Query>,
  label: string,
  options: readonly OptionItem[],
  { placeholder, all, clearable = true, readonly }: Choice = {},
): Condition<Query> {
  const emptyAsks = Boolean(all) && options.some(({ _key }) => _key === '')
  const chosen = (query: Query) =>
    textOf(query, key) === '' && !emptyAsks && clearable ? undefined : options.find(({ _key }) => String(_key) === textOf(query, key))
  return {
    keys: [key],
    field: {
      type: 'picker',
      name: key,
      label,
      props: { columns: [...options], placeholder, clearable, readonly },
      read: (query) => chosen(query) ?? {},
      write: (value) => keyed([key, (value as Partial<OptionItem> | null)?._key ?? (emptyAsks ? all : '')]),
    },
    says: (query) => chosen(query)?._label ?? '',
    everything: all === undefined ? undefined : keyed([key, all]),
    emptyAsks,
  }
}

/** Asks for some records only while it is on. */
export const toggle = <Query>(key: Member<Query>, label: string, on: string, off: string): Condition<Query> => ({
  keys: [key],
  field: {
    type: 'switch',
    name: key,
    label,
    props: { size: '22px' },
    read: (query) => textOf(query, key) === on,
    write: (value) => keyed([key, value ? on : off]),
  },
  says: () => label,
  everything: keyed([key, off]),
})

type Named = Partial<Record<'_key' | '_label' | '_show', Key>>

function recordOf(map: MasterMapName, key: unknown) {
  const records = useCompanyStore()[map] as ReadonlyMap<unknown, Named> | readonly Named[]
  return 'get' in records ? records.get(Number(key)) : records.find(({ _key }) => String(_key) === String(key))
}

function namesOf(map: MasterMapName, keys: Key[]) {
  const named = (key: Key) => (map === 'dmBalanceKm' ? useCompanyStore().subjectOf(Number(key)) : recordOf(map, key))
  const names = keys.flatMap((key) => named(key)?._label ?? [])
  return names.length > 2 ? `${names[0]}等${names.length}个` : names.join('、')
}

const keysIn = <Query>(query: Query, key: Member<Query>) =>
  [valueOf(query, key) as Key | Key[]].flat().filter((id) => id != null && id !== '')

/** Several records of one kind. */
export const records = <Query>(
  key: Member<Query>,
  label: string,
  columns: MasterMapName,
  placeholder = `请选择${label}`,
): Condition<Query> => ({
  keys: [key],
  field: {
    type: 'searchField',
    name: key,
    label,
    props: { multiple: true, columns, placeholder },
    read: (query) => keysIn(query, key).map(String),
  },
  says: (query) => namesOf(columns, keysIn(query, key)),
  names: columns,
})

/** One record, which is held by its id. `text` names the member that says more of each than its name. */
export const record = <Query>(
  key: Member<Query>,
  label: string,
  columns: MasterMapName,
  placeholder?: string,
  text = '_show',
): Condition<Query> => ({
  keys: [key],
  field: {
    type: 'recordPicker',
    name: key,
    label,
    props: { columns, placeholder, columnsConfig: { text } },
    read: (query) => recordOf(columns, valueOf(query, key)) ?? {},
    write: (value) => keyed([key, (value as { _key?: Key } | null)?._key ?? '']),
  },
  says: (query) => namesOf(columns, keysIn(query, key)),
  names: columns,
})

/** Which subjects can be chosen: only those of one class, or only those without others below them. */
interface Subjects {
  singleField?: string
  selectParent?: boolean
  placeholder?: string
}

/** Subjects, each standing for those below it, too. 0 stands for records without one. */
export const subjects = <Query>(key: Member<Query>, label = '收支科目', only: Subjects = {}): Condition<Query> => ({
  keys: [key],
  field: { type: 'subjectPicker', name: key, label, props: { multiple: true, ...only }, read: (query) => keysIn(query, key).map(String) },
  says: (query) => namesOf('dmBalanceKm', keysIn(query, key)),
  names: 'dmBalanceKm',
})

export const fieldsOf = <Query>(conditions: Entries<Condition<Query>>) =>
  present(conditions)
    .filter(({ isSetElsewhere }) => !isSetElsewhere)
    .map(({ field }) => field)

/** Days that were only proposed go once months are chosen: both together would find next to nothing. */
export function fieldsWithMonths<Query>(conditions: Entries<Condition<Query>>, proposed: () => Partial<Query>) {
  const ranges = present(conditions).flatMap(({ days }) => days ?? [])
  const months = ranges.filter(({ wheels }) => wheels).map(({ bounds }) => bounds[0])
  const days = ranges.find(({ wheels }) => !wheels)?.bounds
  return fieldsOf(conditions).map((field): QueryField<Query> => {
    const { name, write } = field
    if (!days || !write || !months.includes(name)) return field
    const areProposed = (query: Query) => days.every((key) => textOf(query, key) === textOf(proposed() as Query, key))
    return {
      ...field,
      write(value, query) {
        const chosen = write(value, query)
        const areNeedless = textOf(chosen as Query, name) !== '' && areProposed(query)
        return areNeedless ? { ...keyed<Query>([days[0], ''], [days[1], '']), ...chosen } : chosen
      },
    }
  })
}

/** The query without these conditions. */
export function without<Query extends object>(query: Query, ...conditions: Condition<Query>[]): Query {
  const keys = conditions.flatMap(({ keys }) => keys)
  const empty = Object.fromEntries(keys.map((key) => [key, Array.isArray(query[key]) ? [] : '']))
  return Object.assign({ ...query, ...empty }, ...conditions.map(({ everything }) => everything))
}
