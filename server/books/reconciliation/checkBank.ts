/*
 * Finds the latest bank reconciliation, for one account or for a list of accounts. In both
 * functions the highest checkBankId decides, not the day or the time of the reconciliation, so the
 * two agree on which one counts.
 */
import { and, desc, eq, sql } from 'drizzle-orm'
import type { CheckBankAccount } from '@/api/reconciliation'
import { accountCheckBank } from '../../db/reconciliation'
import { shownTime } from '../../db/columns'
import type { Db } from '../../db/db'
import { accounts } from '../masterData/lists'
import type { Member } from '../../http/access'

/** The reconciliation that counts: the latest one of the account. */
export async function latestCheck(tx: Db, accountId: number) {
  const [latest] = await tx
    .select()
    .from(accountCheckBank)
    .where(eq(accountCheckBank.accountId, accountId))
    .orderBy(desc(accountCheckBank.checkBankId))
    .limit(1)
  // Taking the first element of an empty result gives undefined, which the inferred type may hide.
  // The cast makes callers deal with an account that was never reconciled.
  return latest as typeof latest | undefined
}

/**
 * Stands in for an account without a reconciliation, so that the app gets the same keys for each
 * account.
 */
const never = { lastCheckBankId: 0, lastCheckBankBalanceRq: '', lastCheckBankTime: '' }

/** The company's accounts, or the one with the id, and up to when each was reconciled with the bank. */
export async function accountsWithChecks(member: Member, id?: number): Promise<CheckBankAccount[]> {
  // DISTINCT ON keeps the first row per account, so the order must begin with accountId and then
  // put the highest id first: of reconciliations 4 and 9, 9 stays.
  const latest = await member.tx
    .selectDistinctOn([accountCheckBank.accountId], {
      accountId: accountCheckBank.accountId,
      lastCheckBankId: accountCheckBank.checkBankId,
      lastCheckBankBalanceRq: sql<string>`${accountCheckBank.checkBankBalanceRq}`,
      lastCheckBankTime: shownTime(accountCheckBank.createTime),
    })
    .from(accountCheckBank)
    .where(and(eq(accountCheckBank.companyId, member.company.companyId), id === undefined ? undefined : eq(accountCheckBank.accountId, id)))
    .orderBy(accountCheckBank.accountId, desc(accountCheckBank.checkBankId))
  const checks = new Map(latest.map((check) => [check.accountId, check]))
  return (await accounts(member, id)).map((account) => ({ ...account, ...(checks.get(account.accountId) ?? never) }))
}
