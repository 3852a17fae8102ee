import { accountBalance, balanceLink } from '../../db/journal'
import type { Db } from '../../db/db'
import { stored, writeParts, type Entry } from './entry'
import type { Linked } from './uses'
import { countIn } from './months'

type Made = Pick<typeof accountBalance.$inferInsert, 'createUserId' | 'createTime'> & { balanceId: number }

/** Puts a company's past into its books at once, as it was: nobody's rights are asked and nothing is looked up. */
export async function bookHistory(tx: Db, companyId: number, history: (Entry & Made)[]) {
  const entries = history.map(({ balanceId, createUserId, createTime, ...entry }) => ({
    ...stored(entry, companyId),
    balanceId,
    made: { balanceId, companyId, createUserId, createTime, lastupdateUserId: createUserId, lastupdateTime: createTime },
  }))
  await tx.insert(accountBalance).values(entries.map(({ head, made }) => ({ ...head, ...made })))
  await writeParts(tx, entries)
  await countIn(tx, companyId, { come: entries })
}

/** Links the entries of a history to what they belong to. */
export const linkHistory = (tx: Db, links: (Linked & { balanceId: number; createUserId: number })[]) => tx.insert(balanceLink).values(links)
