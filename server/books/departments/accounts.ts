/*
 * Lists the accounts of one department with their balances. The department's own rows, the
 * balances, the managers and the company's account list are read one after another on the member's
 * transaction and then joined in memory by accountId.
 */
import { and, eq } from 'drizzle-orm'
import type { DeptAccount } from '@/api/departments'
import { converted } from '@/utils/decimals'
import { userDisplayName } from '@/utils/formatUtil'
import { shownTime } from '../../db/columns'
import { account } from '../../db/masterData'
import type { Member } from '../../http/access'
import { accountBalances, neverUsed } from '../ledger/accountBalances'
import { managers } from '../masterData/accountManagers'
import { accounts } from '../masterData/lists'
import { listed } from '../masterData/references'

/** The accounts of a department, with what is on them in yuan. Types and managers narrow down where some are named. */
export async function deptAccounts(member: Member, dmDeptId: number, accountType = '', managerIds: number[] = []): Promise<DeptAccount[]> {
  const { tx, company } = member
  // Decides which accounts belong to the department and type, and brings the creator and time that
  // are added to the listed rows below.
  const made = await tx
    .select({ accountId: account.accountId, createUserid: account.createUserId, createTime: shownTime(account.createTime) })
    .from(account)
    .where(
      and(
        eq(account.companyId, company.companyId),
        eq(account.dmDeptId, dmDeptId),
        accountType ? eq(account.accountType, accountType) : undefined,
      ),
    )
  const balances = await accountBalances(tx, company.companyId)
  const allManagers = await managers(tx, company.companyId)
  return (await accounts(member)).flatMap((row) => {
    const own = made.find(({ accountId }) => accountId === row.accountId)
    const ofAccount = allManagers.filter(({ accountId }) => accountId === row.accountId)
    // One manager among those asked for is enough. With managerIds empty, accounts that nobody
    // manages are listed, too.
    if (!own || (managerIds.length && !ofAccount.some(({ userId }) => managerIds.includes(userId)))) return []
    const balance = balances.get(row.accountId) ?? neverUsed
    const accountYe = Number(converted(balance.accountYe, row.lastMoneyRate, 1))
    // The order of the spreads matters: balance has an accountYe of its own, which the converted
    // one must replace.
    return { ...row, ...own, ...balance, accountYe, nodbAccountYe: accountYe, accountMasterNames: listed(ofAccount.map(userDisplayName)) }
  })
}
