import { Decimal } from 'decimal.js'
import { refuse } from '../http/refusal'

/** No step of a calculation loses a digit that counts. */
export const Exact = Decimal.clone({ precision: 60, rounding: Decimal.ROUND_HALF_UP })

/** Yuan for one unit. */
type Rate = number

/** What an amount in one currency is in another, to the cent. */
export function converted(amount: Decimal.Value, from: Rate, to: Rate): string {
  const result = new Exact(amount).times(from).div(to).toDecimalPlaces(2)
  if (result.abs().gte(1e13)) refuse('金额太大')
  return result.toFixed(2)
}

export const total = (amounts: Decimal.Value[]) => amounts.reduce<Decimal>((sum, amount) => sum.plus(amount), new Exact(0))

/** Parts that make up the whole still do afterwards: the last one takes the odd cents. */
export function convertedParts(whole: Decimal.Value, parts: Decimal.Value[], from: Rate, to: Rate): string[] {
  const results = parts.map((part) => converted(part, from, to))
  if (parts.length > 0 && total(parts).eq(whole)) {
    const others = results.slice(0, -1)
    results.splice(-1, 1, new Exact(converted(whole, from, to)).minus(total(others)).toFixed(2))
  }
  return results
}
