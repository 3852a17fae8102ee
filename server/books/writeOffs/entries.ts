import { and, eq } from 'drizzle-orm'
import { accountBalance, type LinkedType } from '../../db/journal'
import { account, moneyRate } from '../../db/masterData'
import type { Db } from '../../db/open'
import type { Member } from '../../http/access'
import { entryScope, follow, link, unlink } from '../ledger'
import { Exact, total } from '../ledger/currencies'
import { titled, type Source, type WriteOffTable } from '.'

/** Entries of the journal, with which debts and advances alike are written off. */

const describe = ({ balanceCode, balanceZy, balanceRq }: typeof accountBalance.$inferSelect) => ({
  ywTitle: titled('日记账', balanceCode, balanceZy),
  cancelRq: balanceRq,
})

/** The entry with its worth in yuan. Until the work is done nothing else is written off with it. */
export async function holdEntry(member: Member, balanceId: number) {
  const entry = await entryScope.hold(member, balanceId)
  const [{ rate }] = await member.tx
    .select({ rate: moneyRate.lastMoneyRate })
    .from(account)
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, account.dmMoneyRateId))
    .where(eq(account.accountId, entry.accountId))
  return { ...describe(entry), rate, inYuan: new Exact(entry.balanceJe).times(rate) }
}

/** What an entry has written off in a table, in yuan. */
export async function writtenOffWith(tx: Db, table: WriteOffTable, balanceId: number) {
  const found = await tx
    .select({ je: table.cancelJe, rate: moneyRate.lastMoneyRate })
    .from(table)
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, table.dmMoneyRateId))
    .where(and(eq(table.ywType, 'BALANCE'), eq(table.ywId, balanceId)))
  return total(found.map(({ je, rate }) => new Exact(je).times(rate)))
}

type Entry = Awaited<ReturnType<typeof holdEntry>>

/**
 * While the write-off is there, so is the entry. Nobody types its day and title, so they are those that the entry has now;
 * its amount is its own. `alone`: the kinds of records of which an entry belongs to one only.
 */
export function entrySource(table: WriteOffTable, ywType: LinkedType, alone?: readonly LinkedType[]): Source<Entry> {
  follow(ywType, async ({ tx, company }, cancelId) => {
    const own = and(eq(table.cancelId, cancelId), eq(table.companyId, company.companyId))
    const [found] = await tx.select().from(accountBalance).innerJoin(table, eq(table.ywId, accountBalance.balanceId)).where(own)
    if (found) await tx.update(table).set(describe(found.account_balance)).where(own)
  })
  return {
    codeKind: 'balance',
    hold: holdEntry,
    made: (member, balanceId, cancelId) => link(member, balanceId, { ywType, ywId: cancelId }, { alone }),
    removed: (member, balanceId, cancelId) => unlink(member, balanceId, { ywType, ywId: cancelId }),
  }
}
