import type { AccountBalance, OwnedBalance } from '@/api/journal'
import { decimalAdd, decimalMultiply } from '@/utils/commonUtil'
import { sumsOf } from '../kit/sums'

type Counted = Pick<AccountBalance, 'balanceIncPay' | 'balanceJf' | 'balanceDf' | 'notdbMoneyRate'> &
  Partial<Pick<OwnedBalance, 'balanceProjectJe' | 'balanceDeptJe'>>

const partOf = ({ balanceProjectJe, balanceDeptJe }: Counted) => balanceProjectJe || balanceDeptJe

/** In yuan, rounded as little as in the reports. Of an entry that belongs to several projects or departments only the part of the one asked for counts. */
export function journalTotals(rows: readonly Counted[]) {
  const { sum: sumOf } = sumsOf(rows)
  const sum = (side: 1 | -1, amount: 'balanceJf' | 'balanceDf') =>
    sumOf((row) => {
      const part = partOf(row)
      return decimalMultiply(part ? (row.balanceIncPay === side ? part : 0) : row[amount], row.notdbMoneyRate)
    })
  const balanceJfTotal = sum(1, 'balanceJf')
  const balanceDfTotal = sum(-1, 'balanceDf')
  return { balanceJfTotal, balanceDfTotal, balanceTotal: decimalAdd(balanceJfTotal, -balanceDfTotal) }
}
