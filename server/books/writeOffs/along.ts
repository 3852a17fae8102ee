import { and, asc, eq, or, sql } from 'drizzle-orm'
import type { EntriesOf } from '@/api/journal'
import { toChangeEntries } from '@/utils/rightNames'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import { accountBalance, balanceLink } from '../../db/journal'
import type { Member } from '../../http/access'
import { advanceScope } from '../advances/held'
import { findDebt } from '../debts/held'
import { readJournalConfig } from '../journal/config'
import { change, entryScope } from '../ledger'
import { accountRight } from '../masterData/accountManagers'

/** A receivable, payable or advance gets another customer or subject, and its entries go along if the user wants it. */

const names = ['dmPartnerId', 'dmBalanceKmId'] as const

/** Advances have no subject. */
type Named = Partial<Record<(typeof names)[number], number | null>>

const find = { SHOULDINCPAY: findDebt, YSYFYJ: advanceScope.find }

/**
 * An advance is made of its entries. One that was made for a debt, or for a part of a merged one, is as old as their link; one that
 * was picked for it is older.
 */
const ofRecord = ({ ywType, ywId }: EntriesOf) =>
  ywType === 'YSYFYJ'
    ? eq(balanceLink.ywId, ywId)
    : and(
        eq(balanceLink.createTime, accountBalance.createTime),
        sql`${balanceLink.ywId} in (
          select ${shouldIncPayCancel.cancelId} from ${shouldIncPayCancel}
          join ${shouldIncPay} on ${eq(shouldIncPay.shouldIncPayId, shouldIncPayCancel.shouldIncPayId)}
          where ${or(eq(shouldIncPay.shouldIncPayId, ywId), eq(shouldIncPay.parentId, ywId))}
        )`,
      )

/** The entries that still name what the record does until it is changed. */
export async function entriesAlong(member: Member, record: EntriesOf, after: Named) {
  const { tx, company, userId } = member
  const before: Named = await find[record.ywType](member, record.ywId)
  const { mayChange } = await entryScope.of(member)
  const found = await tx
    .select({ entry: accountBalance })
    .from(accountBalance)
    .innerJoin(balanceLink, and(eq(balanceLink.balanceId, accountBalance.balanceId), eq(balanceLink.ywType, record.ywType)))
    .where(and(eq(accountBalance.companyId, company.companyId), ofRecord(record)))
    .orderBy(asc(accountBalance.balanceRq), asc(accountBalance.balanceId))
  const mayBook = await accountRight(tx, company, userId)
  const { update_def_days: days } = await readJournalConfig(member)
  const since = days ? Date.now() - Number(days) * 86_400_000 : 0
  return found.flatMap(({ entry }) => {
    // The lines of an entry have a subject each.
    const own: Named = entry.isMultiDetail ? { dmPartnerId: entry.dmPartnerId } : entry
    const changed = names.filter((name) => after[name] && after[name] !== before[name] && own[name] === before[name])
    if (!changed.length) return []
    const isOpen =
      company.may(...toChangeEntries) &&
      mayChange(entry.createUserId) &&
      mayBook(entry.accountId) &&
      entry.lastupdateTime.getTime() >= since
    return { ...entry, isOpen, changes: Object.fromEntries(changed.map((name) => [name, after[name]])) }
  })
}

/** To be called before the record is changed. */
export async function takeAlong(member: Member, record: EntriesOf, balanceIds: number[], after: Named) {
  if (!balanceIds.length) return
  await entryScope.holdAll(member, balanceIds)
  for (const { balanceId, isOpen, changes } of await entriesAlong(member, record, after))
    if (isOpen && balanceIds.includes(balanceId)) await change(member, balanceId, changes)
}
