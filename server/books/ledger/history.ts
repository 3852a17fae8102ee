import type { Decimal } from 'decimal.js'
import { accountBalance, balanceLink } from '../../db/journal'
import type { Db } from '../../db/db'
import { stored, writeParts, type Entry } from './entry'
import { countIn } from './months'
import { afterChecks } from './reconciled'
import { withTaken, type Linked } from './taken'

type Made = Pick<typeof accountBalance.$inferInsert, 'createUserId' | 'createTime'> & { balanceId: number }

/** Puts a company's past into its books at once, as it was: nobody's rights are asked and nothing is looked up. */
export async function bookHistory(tx: Db, companyId: number, history: (Entry & Made)[]) {
  const entries = history.map(({ balanceId, createUserId, createTime, ...entry }) => ({
    ...stored(entry, companyId),
    balanceId,
    made: { balanceId, companyId, createUserId, createTime, lastupdateUserId: createUserId, lastupdateTime: createTime },
  }))
  await tx.insert(accountBalance).values(entries.map(({ head, made }) => ({ ...head, ...afterChecks(head), ...made })))
  await writeParts(tx, entries)
  await countIn(tx, companyId, { come: entries })
}

type Link = Linked & { balanceId: number; je: Decimal.Value } & Pick<typeof balanceLink.$inferInsert, 'createUserId' | 'createTime'>

/** Links the entries of a history to what they have paid. */
export const linkHistory = async (tx: Db, links: Link[]) => tx.insert(balanceLink).values(await withTaken(tx, links))
