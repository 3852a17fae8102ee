import { and, eq, isNotNull, isNull, lte, ne, sql } from 'drizzle-orm'
import { accountBalance } from '../../db/journal'
import { account } from '../../db/masterData'
import type { Db } from '../../db/db'
import { refuse } from '../../http/refusal'

/**
 * A reconciliation with the bank covers entries: while it does, they keep their date, amount, direction and account,
 * and aren't removed. Whoever calls holds the account.
 */

interface Reconciliation {
  checkBankId: number
  accountId: number
  checkBankBalanceRq: string
}

/** Covers what no other one has covered up to its day. An entry that is being changed is judged as it is afterwards. */
export async function cover(tx: Db, { checkBankId, accountId, checkBankBalanceRq }: Reconciliation) {
  await tx
    .update(accountBalance)
    .set({ checkBankId })
    .where(
      and(eq(accountBalance.accountId, accountId), isNull(accountBalance.checkBankId), lte(accountBalance.balanceRq, checkBankBalanceRq)),
    )
}

export async function uncover(tx: Db, checkBankId: number) {
  await tx.update(accountBalance).set({ checkBankId: null }).where(eq(accountBalance.checkBankId, checkBankId))
}

/** In another currency all entries would be worth something else. */
export async function needCurrency(tx: Db, accountId: number, dmMoneyRateId: number) {
  const covered = and(eq(accountBalance.accountId, accountId), isNotNull(accountBalance.checkBankId))
  const [other] = await tx
    .select({ accountId: account.accountId })
    .from(account)
    .where(
      and(
        eq(account.accountId, accountId),
        ne(account.dmMoneyRateId, dmMoneyRateId),
        sql`exists (select 1 from ${accountBalance} where ${covered})`,
      ),
    )
  if (other) refuse('该账户已有对过账的记录，不能更换货币单位')
}

/** The accounts with entries that nothing covers yet. */
export async function accountsWithOpenEntries(tx: Db, companyId: number) {
  const open = sql`exists (select 1 from ${accountBalance} where ${and(eq(accountBalance.accountId, account.accountId), isNull(accountBalance.checkBankId))})`
  const found = await tx
    .select({ accountId: account.accountId })
    .from(account)
    .where(and(eq(account.companyId, companyId), open))
  return found.map(({ accountId }) => accountId)
}
