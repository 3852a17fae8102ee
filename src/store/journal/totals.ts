import { toRaw } from 'vue'
import type { AccountBalance } from '@/api/journal'
import { decimalAdd, decimalMultiply } from '@/utils/commonUtil'

type Counted = Pick<AccountBalance, 'balanceIncPay' | 'balanceJf' | 'balanceDf' | 'notdbMoneyRate'> & { balanceProjectJe?: number }

/** In yuan. Of an entry that belongs to several projects only the part of the one asked for counts. */
export function journalTotals(rows: readonly Counted[]) {
  // Thousands of rows: observed ones would take ten times as long.
  const plain = rows.map((row) => toRaw(row))
  const sum = (side: 1 | -1, amount: 'balanceJf' | 'balanceDf') =>
    decimalAdd(
      ...plain.map((row) =>
        decimalMultiply(row.balanceProjectJe ? (row.balanceIncPay === side ? row.balanceProjectJe : 0) : row[amount], row.notdbMoneyRate),
      ),
    )
  const balanceJfTotal = sum(1, 'balanceJf')
  const balanceDfTotal = sum(-1, 'balanceDf')
  return { balanceJfTotal, balanceDfTotal, balanceTotal: decimalAdd(balanceJfTotal, -balanceDfTotal) }
}
