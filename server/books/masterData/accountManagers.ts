import { and, asc, eq, inArray } from 'drizzle-orm'
import { companyMember } from '../../db/companies'
import { account, accountManager } from '../../db/masterData'
import type { Db } from '../../db/db'
import { user } from '../../db/session'
import type { CompanyAccess } from '../../http/access'
import { forbid } from '../../http/refusal'
import { isOn, readConfig } from '../config/documents'

/** The members who manage the company's accounts. Who has left manages none. */
export const managers = (tx: Db, companyId: number, accountIds?: number[]) =>
  tx
    .select({ accountId: accountManager.accountId, userId: user.userId, userName: user.userName, userAlias: companyMember.userAlias })
    .from(accountManager)
    .innerJoin(account, eq(account.accountId, accountManager.accountId))
    .innerJoin(companyMember, and(eq(companyMember.companyId, account.companyId), eq(companyMember.userId, accountManager.userId)))
    .innerJoin(user, eq(user.userId, accountManager.userId))
    .where(
      and(eq(account.companyId, companyId), eq(companyMember.state, 'active'), accountIds && inArray(accountManager.accountId, accountIds)),
    )
    .orderBy(asc(companyMember.joinTime), asc(user.userId))

/**
 * Tells of accounts whether the user may change them and book on them: where the company keeps accounts to their managers, only
 * they and its administrators do.
 */
export async function accountRight(tx: Db, company: CompanyAccess, userId: number) {
  const all = () => true
  if (company.isAdmin) return all
  const { right_by_account } = await readConfig(tx, company.companyId, 'companyConfig_code_accountBalance_jsons')
  if (!isOn(right_by_account)) return all
  const found = await managers(tx, company.companyId)
  const mine = new Set(found.filter((manager) => manager.userId === userId).map(({ accountId }) => accountId))
  return (accountId: number) => mine.has(accountId)
}

/** Of several accounts one must manage all. */
export const maySeeTo = async (tx: Db, company: CompanyAccess, userId: number, ...accountIds: number[]) =>
  accountIds.every(await accountRight(tx, company, userId))

export async function needAccountRight(tx: Db, company: CompanyAccess, userId: number, ...accountIds: number[]) {
  if (!(await maySeeTo(tx, company, userId, ...accountIds))) forbid('只有账户管理人和管理员可以操作该账户')
}
