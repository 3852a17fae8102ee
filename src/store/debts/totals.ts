/*
 * Adds up debts, one record in its own currency or many rows in yuan. What was settled is derived
 * as amount less balance less deductions, by `settledOf` for one record and by `debtTotals` from
 * its sums.
 */
import type { ShouldIncPayRecord } from '@/api/debts'
import { decimalAdd } from '@/utils/decimals'
import { sumsOf } from '../kit/sums'

/**
 * Parts may be text: `deductionsTotal` counts an empty, null or absent one as 0.
 */
type Parts = Record<'subendJeMdlt' | 'subendJeKsxf' | 'subendJeQtfy', number | string>
type Counted = Parts & Pick<ShouldIncPayRecord, 'shouldJe' | 'shouldYe' | 'notdbMoneyRate' | 'invoiceTotalJe' | 'notdbInvoiceYe'>

/** What is let off altogether, in the currency of the record. */
export const deductionsTotal = ({ subendJeMdlt, subendJeKsxf, subendJeQtfy }: Partial<Parts>) =>
  decimalAdd(subendJeMdlt || 0, subendJeKsxf || 0, subendJeQtfy || 0)

/** What was received or paid. */
export const settledOf = (debt: Parts & Pick<Counted, 'shouldJe' | 'shouldYe'>) =>
  decimalAdd(debt.shouldJe, -debt.shouldYe, -deductionsTotal(debt))

/** In yuan. Invoices are in yuan already. */
export function debtTotals(rows: readonly Counted[]) {
  const { sum, inYuan } = sumsOf(rows)
  const shouldJe = inYuan(({ shouldJe }) => shouldJe)
  const shouldYe = inYuan(({ shouldYe }) => shouldYe)
  const subend = inYuan(deductionsTotal)
  // Sums of 100, 30 and 10 make `settled` 60. The three are in yuan before they are subtracted.
  return {
    shouldJe,
    shouldYe,
    subend,
    settled: decimalAdd(shouldJe, -shouldYe, -subend),
    invoiceJe: sum(({ invoiceTotalJe }) => invoiceTotalJe || 0),
    invoiceYe: sum(({ notdbInvoiceYe }) => notdbInvoiceYe || 0),
  }
}

export type DebtTotals = ReturnType<typeof debtTotals>
