import { Decimal } from 'decimal.js'

/** No step of a calculation loses a digit that counts. */
export const Exact = Decimal.clone({ precision: 60, rounding: Decimal.ROUND_HALF_UP })

/** Yuan for one unit. */
type Rate = number

/** What an amount in one currency is in another, to the cent. */
export const converted = (amount: Decimal.Value, from: Rate, to: Rate): string => new Exact(amount).times(from).div(to).toFixed(2)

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
