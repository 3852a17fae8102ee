/*
 * Plants month-end reconciliations for two accounts, each with the balance that the ledger gives
 * for the last day of the month. The journal must be complete before, since balanceOn is asked at
 * the time of planting.
 */
import dayjs from 'dayjs'
import { balanceOn } from '../../books/ledger/accountBalances'
import { demoUserId } from '../../books/people/users'
import { accountCheckBank } from '../reconciliation'
import type { Db } from '../db'

/** Two accounts are reconciled at the end of each month. The entries since then wait, as do those of the other accounts. */
const checks = [
  { accountId: 1, months: 6, checkBankRemark: '与网银流水核对一致' },
  { accountId: 3, months: 3, checkBankRemark: '与支付宝账单核对一致' },
]

export async function plantCheckBank(tx: Db, companyId: number) {
  // The last month counts as reconciled only from the 6th on: on the 3rd of June this gives the
  // 1st of May, so the newest check is for the end of April.
  const thisMonth = dayjs().subtract(5, 'day').startOf('month')
  // Sorted by month across both accounts, so that the ids rise with time.
  const made = checks
    .flatMap(({ months, ...check }) => Array.from({ length: months }, (_, ago) => ({ ...check, next: thisMonth.subtract(ago, 'month') })))
    .sort((a, b) => a.next.valueOf() - b.next.valueOf())
  for (const [index, { next, ...check }] of made.entries()) {
    const checkBankBalanceRq = next.subtract(1, 'day').format('YYYY-MM-DD')
    // On the first of the next month from 09:40, seven minutes later for each check: the ninth is
    // at 10:36.
    const time = next.add(9 * 60 + 40 + 7 * index, 'minute').toDate()
    await tx.insert(accountCheckBank).values({
      ...check,
      checkBankId: index + 1,
      checkBankBalanceRq,
      companyId,
      checkBankYe: (await balanceOn(tx, check.accountId, checkBankBalanceRq)).toFixed(2),
      createUserId: demoUserId,
      createTime: time,
      lastupdateUserId: demoUserId,
      lastupdateTime: time,
    })
  }
}
