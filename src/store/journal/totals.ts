import type { AccountBalance, OwnedBalance } from '@/api/journal'
import { decimalAdd } from '@/utils/decimals'
import { sumsOf } from '../kit/sums'

type Counted = Pick<AccountBalance, 'balanceIncPay' | 'balanceJf' | 'balanceDf' | 'notdbMoneyRate'> &
  Partial<Pick<OwnedBalance, 'balanceProjectJe' | 'balanceDeptJe'>>

const partOf = ({ balanceProjectJe, balanceDeptJe }: Counted) => balanceProjectJe ?? balanceDeptJe

/** Whether entries count whole although they are divided. */
export const countsWhole = (rows: readonly (Counted & Pick<AccountBalance, 'isMultiDetail' | 'isMultiProject'>)[]) =>
  rows.some((row) => (row.isMultiDetail || row.isMultiProject) && partOf(row) === undefined)

/** In yuan. Of an entry that belongs to several projects or departments only the part of the one asked for counts. */
export function journalTotals(rows: readonly Counted[]) {
  const { inYuan } = sumsOf(rows)
  const sum = (side: 1 | -1, amount: 'balanceJf' | 'balanceDf') =>
    inYuan((row) => {
      const part = partOf(row)
      return part === undefined ? row[amount] : row.balanceIncPay === side ? part : 0
    })
  const balanceJfTotal = sum(1, 'balanceJf')
  const balanceDfTotal = sum(-1, 'balanceDf')
  return { balanceJfTotal, balanceDfTotal, balanceTotal: decimalAdd(balanceJfTotal, -balanceDfTotal) }
}

/** The totals of what entries count for a record that they are linked to, which need not be all of them. */
export const linkedTotals = (rows: readonly (Counted & { linkedJe?: number })[]) =>
  journalTotals(
    rows.map(({ linkedJe, ...row }) =>
      linkedJe !== undefined
        ? {
            ...row,
            balanceProjectJe: undefined,
            balanceDeptJe: undefined,
            balanceJf: row.balanceIncPay === 1 ? linkedJe : 0,
            balanceDf: row.balanceIncPay === 1 ? 0 : linkedJe,
            notdbMoneyRate: 1,
          }
        : row,
    ),
  )
