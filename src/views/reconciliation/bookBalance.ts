import type { CheckBankAccount, CheckBankEntry } from '@/api/reconciliation'
import { decimalAdd } from '@/utils/decimals'

type Entry = Pick<CheckBankEntry, 'balanceRq' | 'balanceIncPay' | 'balanceJe' | 'balanceYe'>
type Account = Pick<CheckBankAccount, 'accountYe' | 'lastCheckBankBalanceRq'>

/**
 * What the books held at the end of a day, by the entries since the last reconciliation, oldest first.
 * They tell nothing of the time before it.
 */
export function bookBalanceOn(day: string, { accountYe, lastCheckBankBalanceRq }: Account, entries: readonly Entry[]) {
  if (!day || day < lastCheckBankBalanceRq) return undefined
  const last = entries.findLast(({ balanceRq }) => balanceRq <= day)
  if (last) return last.balanceYe
  if (!entries.length) return accountYe
  const [{ balanceYe, balanceIncPay, balanceJe }] = entries
  return decimalAdd(balanceYe, -balanceIncPay * balanceJe)
}
