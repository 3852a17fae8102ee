import type { AccountBalance } from '@/api/journal'
import { decimalAdd, decimalMultiply } from '@/utils/commonUtil'

type Counted = Pick<AccountBalance, 'balanceIncPay' | 'balanceJf' | 'balanceDf' | 'notdbMoneyRate'> & { balanceProjectJe?: number }

/** In yuan. Of an entry that belongs to several projects only the part of the one asked for counts. */
export function journalTotals(rows: readonly Counted[]) {
  const sum = (side: 1 | -1, amount: 'balanceJf' | 'balanceDf') =>
    decimalAdd(
      ...rows.map(({ balanceProjectJe, balanceIncPay, notdbMoneyRate, ...row }) =>
        decimalMultiply(balanceProjectJe ? (balanceIncPay === side ? balanceProjectJe : 0) : row[amount], notdbMoneyRate),
      ),
    )
  const balanceJfTotal = sum(1, 'balanceJf')
  const balanceDfTotal = sum(-1, 'balanceDf')
  return { balanceJfTotal, balanceDfTotal, balanceTotal: decimalAdd(balanceJfTotal, -balanceDfTotal) }
}
