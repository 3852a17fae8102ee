export { isEmptyValue as isEmpty } from './commonUtil'

/** What is not set gives the fallback; so does what is not a finite number. */
export function toNumber(value: unknown, fallback = 0) {
  if (value === '' || value == null) return fallback
  const number = Number(value)
  return Number.isFinite(number) ? number : fallback || 0
}
