import { toRaw } from 'vue'
import { decimalAdd, toYuan } from '@/utils/commonUtil'

/** Sums over records: `sumsOf(debts).inYuan(({ shouldJe }) => shouldJe)`. */
export function sumsOf<Row extends { notdbMoneyRate: number }>(rows: readonly Row[] = []) {
  // Thousands of rows: observed ones would take ten times as long.
  const plain = rows.map((row) => toRaw(row))
  const sum = (amount: (row: Row) => number) => decimalAdd(...plain.map(amount))
  return { sum, inYuan: (amount: (row: Row) => number) => sum((row) => toYuan(amount(row), row.notdbMoneyRate)) }
}
