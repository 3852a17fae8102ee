import dayjs from 'dayjs'
import { toRaw } from 'vue'

export function toggleArrayItem<T>(list: readonly T[], item: T) {
  const others = list.filter((other) => other !== item)
  return others.length < list.length ? others : [...list, item]
}

export const mapToArray = <T>(map?: ReadonlyMap<unknown, T> | null) => Array.from(map?.values() ?? [])

/** Takes "2024-11" and "202411". */
export function monthList(start: string, count: number, direction = 1) {
  const step = direction > 0 ? 1 : -1
  return Array.from({ length: count }, (_, index) =>
    dayjs(start)
      .add(index * step, 'month')
      .format('YYYY-MM'),
  )
}

export const capitalize = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

type Shown = string | number | null | undefined

/** What a cell shows: a member of the record, or what a function makes of it. */
export function cellValue<T extends object>(key: string | number | ((record: T) => Shown) | undefined, record: T, empty = '-') {
  const value = typeof key === 'function' ? key(record) : (record as Record<string, Shown>)[key ?? '']
  return value ?? empty
}

/** 0 is a value. Flags and dates have no members and count as empty. */
export function isEmptyValue(value: unknown) {
  const raw = toRaw(value)
  if (raw == null) return true
  if (typeof raw === 'number') return Number.isNaN(raw)
  if (typeof raw === 'string' || Array.isArray(raw)) return raw.length === 0
  if (raw instanceof Map || raw instanceof Set) return raw.size === 0
  return Object.keys(raw).length === 0
}

const isPlain = (value: unknown): value is object => value != null && [Object.prototype, null].includes(Object.getPrototypeOf(value))

/** Copies records, lists, maps and sets at every depth, observed ones too. The rest (dates, files) is shared. */
export function deepCopy<T>(value: T): T {
  const raw: unknown = toRaw(value)
  if (Array.isArray(raw)) return raw.map((item) => deepCopy(item)) as T
  if (raw instanceof Map) return new Map(Array.from(raw, ([key, item]) => [key, deepCopy(item)])) as T
  if (raw instanceof Set) return new Set(Array.from(raw, (item) => deepCopy(item))) as T
  if (!isPlain(raw)) return raw as T
  return Object.fromEntries(Object.entries(raw).map(([key, item]) => [key, deepCopy(item)])) as T
}

/** Gives `target` the members of `source` and no others. Whoever holds `target` sees the change. */
export function replaceMembers(target: object, source: object) {
  for (const key of Object.keys(target)) if (!(key in source)) Reflect.deleteProperty(target, key)
  Object.assign(target, source)
}
