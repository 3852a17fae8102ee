/*
 * Shows what a correction of a journal entry would lead to, without keeping it. `tryCorrection`
 * makes the correction behind a savepoint, reads the consequences from the changed tables and
 * rolls back. The answer has two parts: what is then open of each record that the entry is used
 * for, and the other half if it is a transfer. Amounts are told only as far as the member may read
 * the records.
 */
import { and, eq, getTableColumns, inArray, ne, or, sql, type SQL } from 'drizzle-orm'
import type { Correction } from '@/api/journal'
import { ysyfyj } from '../../db/advances'
import { number } from '../../db/columns'
import { shouldIncPay } from '../../db/debts'
import { accountBalance, type LinkedType } from '../../db/journal'
import { account, moneyRate } from '../../db/masterData'
import { stuffOrder } from '../../db/orders'
import type { Member } from '../../http/access'
import { advanceScope } from '../advances/held'
import { kinds as approved } from '../approvals/kinds'
import { debtScopes } from '../debts/held'
import { entryScope } from '../ledger'
import { usesOf } from '../ledger/uses'
import { fixedSubjects } from '../masterData/subjects'
import { orderScope } from '../orders/held'
import { settled } from '../orders/settled'
import { openOfApplication, openOfClaim } from '../payments/recount'
import { kinds } from '../writeOffs/linked'

/** What somebody reads before he corrects the amount or the direction of an entry. */

interface Told {
  /**
   * Refers to columns of the record's own table, which `openOf` selects from.
   */
  open: SQL
  /**
   * A condition on the record; undefined sets none, and `false` hides every record of the kind.
   */
  readable: (member: Member) => Promise<SQL | undefined>
}

/** What is open of each kind of record, for whom it is shown. What is still to be paid of wages, their rows say. */
const told: Record<Exclude<LinkedType, 'SALARY' | 'YSYFYJ_CANCEL'>, Told> = {
  SHOULDINCPAY: {
    open: sql`${shouldIncPay.shouldYe}`,
    // A debt can fall under either of the two scopes, so the condition of one is enough.
    readable: async (member) => or((await debtScopes[1].of(member)).readable, (await debtScopes[-1].of(member)).readable),
  },
  YSYFYJ: { open: sql`${ysyfyj.ysyfyjYe}`, readable: async (member) => (await advanceScope.of(member)).readable },
  BAOXIAO: {
    open: openOfClaim,
    // Decided by the member's rights for the whole kind, not record by record.
    readable: ({ company }) => Promise.resolve(company.may(...approved.BAOXIAO.readers) ? undefined : sql`false`),
  },
  APPLY_M: { open: openOfApplication, readable: () => Promise.resolve(undefined) },
  STUFF_ORDER: { open: sql`${stuffOrder.je} - ${settled}`, readable: async (member) => (await orderScope.of(member)).readable },
}

/**
 * Gives undefined for a record that the member may not read.
 */
async function openOf(member: Member, kind: keyof typeof told, recordId: number) {
  const { table, id, currency } = kinds[kind]
  const { open, readable } = told[kind]
  const [record] = await member.tx
    .select({ open: sql<number>`(${open})::float8`, moneyJldw: moneyRate.moneyJldw })
    .from(table)
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, currency))
    .where(and(eq(getTableColumns(table)[id], recordId), await readable(member)))
  return record
}

async function openNow(member: Member, balanceId: number): Promise<Correction['uses']> {
  const uses: Correction['uses'] = []
  for (const { ywType, title, code, recordId } of await usesOf(member.tx, [balanceId], sql`true`)) {
    // A cancelled advance is looked up as the advance itself, since both kinds of link lead to the
    // same table.
    const kind = ywType === 'YSYFYJ_CANCEL' ? 'YSYFYJ' : ywType
    // Spreading `false` or undefined adds nothing, so wages and unreadable records keep their
    // title and code but show no open amount.
    uses.push({ title, code, ...(kind !== 'SALARY' && (await openOf(member, kind, recordId))) })
  }
  return uses
}

const { transferIn, transferOut } = fixedSubjects

/** The other half of a transfer, which was booked in the same moment. */
async function otherHalf(member: Member, balanceId: number) {
  const { tx, company } = member
  // The entry must exist. Its subject is read after the correction, so the corrected one decides.
  const [{ dmBalanceKmId }] = await tx.select().from(accountBalance).where(eq(accountBalance.balanceId, balanceId))
  if (dmBalanceKmId !== transferIn && dmBalanceKmId !== transferOut) return undefined
  const { readable } = await entryScope.of(member)
  // The creation times are compared inside the database, so no precision is lost on the way
  // through JavaScript. The two conditions on the subject leave just the opposite one: for
  // `transferIn` that is `transferOut`.
  const [other] = await tx
    .select({ accountName: account.accountName, je: number(accountBalance.balanceJe), moneyJldw: moneyRate.moneyJldw })
    .from(accountBalance)
    .innerJoin(account, eq(account.accountId, accountBalance.accountId))
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, account.dmMoneyRateId))
    .where(
      and(
        readable,
        eq(accountBalance.companyId, company.companyId),
        sql`${accountBalance.createTime} = (select create_time from account_balance as half where half.balance_id = ${balanceId})`,
        inArray(accountBalance.dmBalanceKmId, [transferIn, transferOut]),
        ne(accountBalance.dmBalanceKmId, dmBalanceKmId),
      ),
    )
  return other
}

/** Corrects an entry to see what comes of it, and leaves everything as it was. */
export async function tryCorrection(member: Member, balanceId: number, correct: () => Promise<unknown>): Promise<Correction> {
  // Needs an open transaction. `correct` must work on the same `tx`, or the rollback wouldn't
  // reach what it did.
  await member.tx.execute(sql`savepoint correction`)
  await correct()
  // Both must be read before the rollback, while the corrected amounts are still in the tables.
  const answer = { uses: await openNow(member, balanceId), otherHalf: await otherHalf(member, balanceId) }
  // Undoes the correction only; what the transaction did before the savepoint stays.
  await member.tx.execute(sql`rollback to savepoint correction`)
  return answer
}
