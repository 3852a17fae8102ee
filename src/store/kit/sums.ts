import { toRaw } from 'vue'
import { decimalAdd, Exact, rounded, total } from '@/utils/decimals'

/** Sums over records: `sumsOf(debts).inYuan(({ shouldJe }) => shouldJe)`. */
export function sumsOf<Row extends { notdbMoneyRate: number }>(rows: readonly Row[] = []) {
  // Thousands of rows: observed ones would take ten times as long.
  const plain = rows.map((row) => toRaw(row))
  return {
    sum: (amount: (row: Row) => number) => decimalAdd(...plain.map(amount)),
    inYuan: (amount: (row: Row) => number) => rounded(total(plain.map((row) => new Exact(amount(row)).times(row.notdbMoneyRate)))),
  }
}
