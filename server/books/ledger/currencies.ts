import type { Decimal } from 'decimal.js'
import { converted, Exact, total } from '@/utils/decimals'

/** What the parts of an amount are in another currency. Those that make up the whole still do: the last one takes the odd cents. */
export function convertedParts(whole: Decimal.Value, parts: Decimal.Value[], from: number, to: number): string[] {
  const results = parts.map((part) => converted(part, from, to))
  if (parts.length > 0 && total(parts).eq(whole)) {
    const others = results.slice(0, -1)
    results.splice(-1, 1, new Exact(converted(whole, from, to)).minus(total(others)).toFixed(2))
  }
  return results
}
