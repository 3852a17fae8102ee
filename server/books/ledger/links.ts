import { and, eq } from 'drizzle-orm'
import { accountBalance, balanceLink, type LinkedType } from '../../db/journal'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { entryScope } from './held'

/** A business record that entries settle, pay or make up. */
export interface Linked {
  ywType: LinkedType
  ywId: number
}

const between = (balanceId: number, { ywType, ywId }: Linked) =>
  and(eq(balanceLink.balanceId, balanceId), eq(balanceLink.ywType, ywType), eq(balanceLink.ywId, ywId))

/** `alone`: the entry can belong to only one record of this kind. */
export async function link(member: Member, balanceId: number, record: Linked & { purpose?: string }, { alone = false } = {}) {
  const entry = await entryScope.hold(member, balanceId)
  const links = await member.tx.select().from(balanceLink).where(eq(balanceLink.balanceId, balanceId))
  const ofKind = links.filter(({ ywType }) => ywType === record.ywType)
  if (ofKind.some(({ ywId }) => ywId === record.ywId)) refuse('已关联当前记录')
  if (alone && ofKind.length) refuse('该记录已被关联，请先取消关联。')
  await member.tx.insert(balanceLink).values({ ...record, balanceId, createUserId: member.userId })
  return entry
}

/** Whoever works on the record lets go of its entries, whoever has made them. */
export async function unlink({ tx, company }: Member, balanceId: number, record: Linked) {
  const [own] = await tx
    .select({ balanceId: accountBalance.balanceId })
    .from(accountBalance)
    .where(and(eq(accountBalance.balanceId, balanceId), eq(accountBalance.companyId, company.companyId)))
    .for('update')
  if (own) await tx.delete(balanceLink).where(between(balanceId, record))
}

type Follow = (member: Member, ywId: number) => Promise<unknown>
const followers = new Map<LinkedType, Follow>()

/** What an area keeps of its linked entries follows their changes: `follow('YSYFYJ', recount)`. */
export const follow = (ywType: LinkedType, recount: Follow) => followers.set(ywType, recount)

export async function tellLinked(member: Member, balanceId: number) {
  if (followers.size === 0) return
  const links = await member.tx.select().from(balanceLink).where(eq(balanceLink.balanceId, balanceId))
  for (const { ywType, ywId } of links) await followers.get(ywType)?.(member, ywId)
}
