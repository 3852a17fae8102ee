import { toRaw } from 'vue'

/** Whether two values, or two records of plain data, hold the same at every depth. */
export function sameValue(one: unknown, other: unknown): boolean {
  const [a, b] = [toRaw(one), toRaw(other)]
  if (Object.is(a, b)) return true
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b || Array.isArray(a) !== Array.isArray(b)) return false
  const members = Object.entries(a)
  const others = b as Record<string, unknown>
  return members.length === Object.keys(b).length && members.every(([key, value]) => key in b && sameValue(value, others[key]))
}
