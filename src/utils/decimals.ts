import { Decimal } from 'decimal.js'

/**
 * What app and server reckon amounts with: no step loses a digit that counts, and halves are rounded away from zero.
 * Lines of goods are rounded each, other sums when they are complete.
 */
export const Exact = Decimal.clone({ precision: 60, rounding: Decimal.ROUND_HALF_UP })

export const total = (amounts: readonly Decimal.Value[]) => amounts.reduce<Decimal>((sum, amount) => sum.plus(amount), new Exact(0))

/** To the cent, or to so many places. Nothing is never negative: no screen shows -0.00. */
export const rounded = (amount: Decimal.Value, places = 2) => new Exact(amount).toDP(places).toNumber() + 0

/** What an amount in one currency is in another, to the cent. Rates are yuan for one unit. */
export const converted = (amount: Decimal.Value, from: number, to: number) => new Exact(amount).times(from).div(to).toFixed(2)

/** What is below 0 is paid the other way: so says what is open, or, if nothing is, the whole. */
export const signOf = (open: Decimal.Value, whole: Decimal.Value) => ((Number(open) || Number(whole)) < 0 ? -1 : 1)

type Typed = number | string

/** Also what is only half typed: nothing is 0, and what is no number makes none. */
const typed = (amount: Typed) => new Exact(Number(amount))

export const decimalAdd = (...amounts: Typed[]) => total(amounts.map(typed)).toNumber()

/** What a quantity costs at a price, or an amount at a rate: to the cent. */
export const decimalMultiply = (one: Typed, other: Typed) => rounded(typed(one).times(typed(other)))

/** Whole cents for all, the remainder with the last. */
export function splitAmount(amount: Typed, count: number) {
  const share = typed(amount).div(count).toDP(3).toDP(2, Exact.ROUND_FLOOR)
  const last = typed(amount).minus(share.times(count - 1))
  return [...Array.from({ length: count - 1 }, () => share), last].map((part) => rounded(part))
}
