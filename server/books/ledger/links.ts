import type { Decimal } from 'decimal.js'
import { and, eq, inArray } from 'drizzle-orm'
import { accountBalance, balanceLink, type LinkedType } from '../../db/journal'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { anyEntryScope } from './held'
import type { Resized } from './corrected'
import { linkOf, withTaken, type Linked } from './taken'

interface Link extends Linked {
  balanceId: number
  purpose?: string
  /** What it counts for the record, in yuan; left out where an entry has all its uses to itself, or none. */
  je?: Decimal.Value
  /** What it counts for an application, in the currency of that. */
  recordJe?: string
}

/** Whoever calls has held the entries, and asked what they pay already. */
export async function linkAll(member: Member, given: Link[]) {
  const balanceIds = given.map(({ balanceId }) => balanceId)
  await anyEntryScope.holdAll(member, balanceIds)
  const links = await member.tx.select().from(balanceLink).where(inArray(balanceLink.balanceId, balanceIds))
  const isThere = ({ balanceId, ywType, ywId }: Link) =>
    links.some((link) => link.balanceId === balanceId && link.ywType === ywType && link.ywId === ywId)
  if (given.some(isThere)) refuse('已关联当前记录')
  await member.tx.insert(balanceLink).values((await withTaken(member.tx, given)).map((link) => ({ ...link, createUserId: member.userId })))
}

export const link = (member: Member, balanceId: number, record: Omit<Link, 'balanceId'>) => linkAll(member, [{ ...record, balanceId }])

/** Whoever works on the record lets go of its entries, whoever has made them. Answers whether the entry was one of them. */
export async function unlink({ tx, company }: Member, balanceId: number, record: Linked) {
  const [own] = await tx
    .select({ balanceId: accountBalance.balanceId })
    .from(accountBalance)
    .where(and(eq(accountBalance.balanceId, balanceId), eq(accountBalance.companyId, company.companyId)))
    .for('update')
  const gone = own ? await tx.delete(balanceLink).where(linkOf(balanceId, record)).returning() : []
  return gone.length > 0
}

/** Lets go of all entries of records that are no more, or of one that is named. */
export const unlinkAll = (
  { tx }: Member,
  { ywType, ywId, balanceId }: Pick<Linked, 'ywType'> & { ywId: number | number[]; balanceId?: number },
) =>
  tx
    .delete(balanceLink)
    .where(
      and(
        eq(balanceLink.ywType, ywType),
        inArray(balanceLink.ywId, [ywId].flat()),
        balanceId === undefined ? undefined : eq(balanceLink.balanceId, balanceId),
      ),
    )

/** The entries of records become those of another one. */
export const passLinks = ({ tx }: Member, ywType: LinkedType, ywIds: number[], ywId: number) =>
  tx
    .update(balanceLink)
    .set({ ywId })
    .where(and(eq(balanceLink.ywType, ywType), inArray(balanceLink.ywId, ywIds)))

/** What a record keeps of a linked entry follows its changes. `resized`: if the record takes more or less of it than before. */
export type Follow = (member: Member, ywId: number, resized?: Resized) => Promise<unknown>

/** One for each kind of record; `undefined`: it keeps nothing. */
export type Followers = Record<LinkedType, Follow | undefined>

let followers: Followers | undefined

/** To be called at the start: areas are built on the ledger, so it doesn't know theirs by itself. */
export const followEntries = (table: Followers) => (followers = table)

export async function tellLinked(member: Member, balanceId: number, resized: Resized[]) {
  const links = await member.tx.select().from(balanceLink).where(eq(balanceLink.balanceId, balanceId))
  for (const { ywType, ywId } of links)
    await followers![ywType]?.(
      member,
      ywId,
      resized.find((link) => link.ywType === ywType && link.ywId === ywId),
    )
}
