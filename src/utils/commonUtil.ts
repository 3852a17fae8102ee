import dayjs from 'dayjs'
import { toRaw } from 'vue'

export function toggleArrayItem<T>(list: readonly T[], item: T) {
  const others = list.filter((other) => other !== item)
  return others.length < list.length ? others : [...list, item]
}

export const mapToArray = <T>(map?: ReadonlyMap<unknown, T> | null) => Array.from(map?.values() ?? [])

const roundHalfAway = (value: number) => Math.sign(value) * Math.round(Math.abs(value))

/** Whole cents for all, the remainder with the last. Counted in tenths of a cent, where nothing is lost. */
export function splitAmount(amount: number | string, count: number) {
  const total = roundHalfAway(Number(amount) * 1000)
  const share = Math.floor(roundHalfAway(total / count) / 10)
  const last = roundHalfAway(total / 10 - share * (count - 1))
  return [...Array.from({ length: count - 1 }, () => share), last].map((cents) => cents / 100)
}

/** Takes "2024-11" and "202411". */
export function monthList(start: string, count: number, direction = 1) {
  const step = direction > 0 ? 1 : -1
  return Array.from({ length: count }, (_, index) =>
    dayjs(start)
      .add(index * step, 'month')
      .format('YYYY-MM'),
  )
}

function decimalsOf(value: number) {
  const [digits, exponent = '0'] = String(value).split('e')
  return Math.max(0, (digits.split('.')[1] ?? '').length - Number(exponent))
}

/** Adds in whole numbers, so that 0.1 and 0.2 give 0.3. */
export function decimalAdd(...values: (number | string)[]) {
  return values.map(Number).reduce((sum, value) => {
    const scale = 10 ** Math.max(decimalsOf(sum), decimalsOf(value))
    return (Math.round(sum * scale) + Math.round(value * scale)) / scale
  }, 0)
}

/** Multiplies in whole numbers, so that 3 times 0.1 gives 0.3. */
export function decimalMultiply(one: number | string, other: number | string) {
  const [a, b] = [Number(one), Number(other)]
  const [scaleA, scaleB] = [10 ** decimalsOf(a), 10 ** decimalsOf(b)]
  return (Math.round(a * scaleA) * Math.round(b * scaleB)) / (scaleA * scaleB)
}

/** To so many places, halves away from zero: 0.5 × 0.15 is 0.08. */
export const decimalRound = (value: number, places: number) =>
  (Math.sign(value) * Math.round(Number(`${Math.abs(value).toFixed(8)}e${places}`))) / 10 ** places

/** What an amount in another currency comes to in yuan, to the cent as the server reckons it. */
export const toYuan = (amount: number, rate: number) => decimalRound(decimalMultiply(amount, rate), 2)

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
