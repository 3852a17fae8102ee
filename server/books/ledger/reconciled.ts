import { eq, sql } from 'drizzle-orm'
import { accountBalance } from '../../db/journal'
import { account } from '../../db/masterData'
import { rows, type Db } from '../../db/db'
import { refuse } from '../../http/refusal'

/**
 * A reconciliation with the bank covers entries: while it does, they keep their date, amount, direction and account,
 * and aren't removed. It covers whatever was there up to its day and had no other one yet. That follows from the two tables:
 * nothing is written to the entries, of which there may be years.
 */

/** The reconciliation that covers an entry, or null. `entry` is what the query calls it. */
export const reconciledBy = (entry: string) => `(
  select min(check_bank_id) from account_check_bank as covering
  where covering.account_id = ${entry}.account_id and check_bank_balance_rq >= ${entry}.balance_rq and check_bank_id > ${entry}.after_check_bank_id
)`

/** Booked for a day that had been reconciled, and waiting since. */
export const isLate = (entry: string) => `${entry}.after_check_bank_id > 0 and ${reconciledBy(entry)} is null`

/** For an entry that comes to an account and a day: the reconciliations that are there don't cover it. */
export const afterChecks = ({ accountId, balanceRq }: Pick<typeof accountBalance.$inferInsert, 'accountId' | 'balanceRq'>) => ({
  afterCheckBankId: sql<number>`(
    select coalesce(max(check_bank_id), 0) from account_check_bank
    where account_id = ${accountId}::int and check_bank_balance_rq >= ${balanceRq}::date
  )`,
})

export async function isCovered(tx: Db, balanceId: number) {
  const [entry] = await tx
    .select({ check: sql<number | null>`${sql.raw(reconciledBy('account_balance'))}` })
    .from(accountBalance)
    .where(eq(accountBalance.balanceId, balanceId))
  return entry.check !== null
}

const lastDay = (checks: string) =>
  `coalesce((select max(check_bank_balance_rq) from account_check_bank as earlier where ${checks}), '-infinity')`

/** The day of the last entry that a reconciliation covers, or null. The query reads `account_check_bank`. */
export const lastCovered = sql.raw(`greatest(
  (
    select max(balance_rq) from account_balance as entry
    where entry.account_id = account_check_bank.account_id and after_check_bank_id = 0 and balance_rq <= account_check_bank.check_bank_balance_rq
      and balance_rq > ${lastDay('earlier.account_id = account_check_bank.account_id and earlier.check_bank_id < account_check_bank.check_bank_id')}
  ), (
    select max(balance_rq) from account_balance as entry
    where entry.account_id = account_check_bank.account_id and after_check_bank_id > 0 and ${reconciledBy('entry')} = account_check_bank.check_bank_id
  )
)`)

/** In another currency all entries would be worth something else. */
export async function needCurrency(tx: Db, accountId: number, dmMoneyRateId: number) {
  const [other] = await rows(
    tx,
    sql`select 1 from ${account} where account_id = ${accountId} and dm_money_rate_id <> ${dmMoneyRateId} and exists (
      select 1 from ${accountBalance} as entry
      where entry.account_id = ${accountId} and balance_rq <= ${sql.raw(lastDay('earlier.account_id = entry.account_id'))} and ${sql.raw(reconciledBy('entry'))} is not null
    )`,
  )
  if (other) refuse('该账户已有对过账的记录，不能更换货币单位')
}

/** The accounts with entries that nothing covers yet. */
export async function accountsWithOpenEntries(tx: Db, companyId: number) {
  const has = (entries: string) =>
    sql.raw(`exists (select 1 from account_balance as entry where entry.account_id = account.account_id and ${entries})`)
  const found = await rows<{ accountId: number }>(
    tx,
    sql`select account_id as "accountId" from ${account} where company_id = ${companyId}
      and (${has(`balance_rq > ${lastDay('earlier.account_id = account.account_id')}`)} or ${has(isLate('entry'))})`,
  )
  return found.map(({ accountId }) => accountId)
}
