import type { AccountBalance } from '@/api/journal'
import { decimalAdd } from '@/utils/commonUtil'
import { sumsOf } from '../kit/sums'

type Counted = Pick<AccountBalance, 'balanceIncPay' | 'balanceJf' | 'balanceDf' | 'notdbMoneyRate'> & { balanceProjectJe?: number }

/** In yuan. Of an entry that belongs to several projects only the part of the one asked for counts. */
export function journalTotals(rows: readonly Counted[]) {
  const { inYuan } = sumsOf(rows)
  const sum = (side: 1 | -1, amount: 'balanceJf' | 'balanceDf') =>
    inYuan((row) => (row.balanceProjectJe ? (row.balanceIncPay === side ? row.balanceProjectJe : 0) : row[amount]))
  const balanceJfTotal = sum(1, 'balanceJf')
  const balanceDfTotal = sum(-1, 'balanceDf')
  return { balanceJfTotal, balanceDfTotal, balanceTotal: decimalAdd(balanceJfTotal, -balanceDfTotal) }
}
