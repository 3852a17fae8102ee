import type { Decimal } from 'decimal.js'
import type { Typed } from '@/api/kit'
import { Exact } from '@/utils/decimals'

/** As typed, or as they stand in the record. */
export interface Sums {
  /** 0.13 is thirteen per cent. The number 0 is a rate that nobody has chosen; the text "0" is one. */
  invoiceRate: Typed
  invoiceTotal: Typed
  invoiceAmounts: Typed
  invoiceRateAmounts: Typed
}

const isThere = (value: Typed) => value !== 0 && /^-?(\d+\.?\d*|\.\d+)$/.test(String(value))
const isRate = (value: Typed) => isThere(value) && Number(value) >= 0

const round = (value: Decimal) => value.toFixed(2)

function fromAmount<T extends Sums>(sums: T): T {
  const amount = new Exact(sums.invoiceAmounts)
  const tax = amount.times(sums.invoiceRate)
  return { ...sums, invoiceTotal: round(amount.plus(tax)), invoiceRateAmounts: round(tax) }
}

function fromTotal<T extends Sums>(sums: T): T {
  const total = new Exact(sums.invoiceTotal)
  const invoiceAmounts = round(total.div(new Exact(1).plus(sums.invoiceRate)))
  return { ...sums, invoiceAmounts, invoiceRateAmounts: round(total.minus(invoiceAmounts)) }
}

/** The amount without tax has been typed. */
export const afterAmount = <T extends Sums>(sums: T): T =>
  isThere(sums.invoiceAmounts) && isRate(sums.invoiceRate) ? fromAmount(sums) : { ...sums, invoiceTotal: '', invoiceRateAmounts: '' }

export const afterTotal = <T extends Sums>(sums: T): T =>
  isThere(sums.invoiceTotal) && isRate(sums.invoiceRate) ? fromTotal(sums) : { ...sums, invoiceAmounts: '', invoiceRateAmounts: '' }

/** Where only one of the two amounts is there, the other one and the tax follow from it. */
export function completed<T extends Sums>(sums: T): T {
  const [amount, total] = [isThere(sums.invoiceAmounts), isThere(sums.invoiceTotal)]
  if (!isRate(sums.invoiceRate) || amount === total) return sums
  return amount ? fromAmount(sums) : fromTotal(sums)
}

/** `given`: the amount that stands on the picture of the invoice, and therefore stays. */
export function afterRate<T extends Sums>(sums: T, given: 'invoiceAmounts' | 'invoiceTotal' = 'invoiceTotal'): T {
  const full = completed(sums)
  if (![full.invoiceAmounts, full.invoiceTotal].every(isThere) || !isRate(full.invoiceRate)) return full
  return given === 'invoiceAmounts' ? fromAmount(full) : fromTotal(full)
}

/** What doesn't add up. Lines of an invoice are rounded each, so that their tax may be some cents off. */
export function doubtsAbout({ invoiceRate, invoiceTotal, invoiceAmounts, invoiceRateAmounts }: Sums) {
  const tax = new Exact(invoiceAmounts).times(invoiceRate)
  const total = new Exact(invoiceAmounts).plus(invoiceRateAmounts)
  return [
    Number(invoiceRate) >= 1 && `税率 ${invoiceRate} 即 ${new Exact(invoiceRate).times(100)}%，13% 应填 0.13`,
    tax.minus(invoiceRateAmounts).abs().gte(0.05) && `税额 ${invoiceRateAmounts} ≠ 发票金额 × 税率 ${round(tax)}`,
    !total.eq(invoiceTotal) && `含税总金额 ${invoiceTotal} ≠ 发票金额 + 税额 ${round(total)}`,
  ].filter((doubt) => doubt !== false)
}
