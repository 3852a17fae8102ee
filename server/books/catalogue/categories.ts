/*
 * Creates, changes and pins commodity categories. Creating and changing both take the books turn,
 * then check the two-level rule in `needPlace`, then write, so a refusal leaves nothing written.
 * Pinning changes the order number alone and needs no such check.
 */
import { and, eq, isNotNull, or } from 'drizzle-orm'
import { stuffType, unpinned } from '../../db/catalogue'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { createRecord, nextOrder, updateRecord, type Values } from '../masterData/records'
import { takeBooksTurn } from '../records/turn'

type Fields = Omit<Values<'stuffType'>, 'stuffType' | 'companyId'>

/** Categories stand in two levels: none is put below one that has a parent, and none with children below another. */
async function needPlace({ tx, company }: Member, parentStuffType: number | null | undefined, code?: number) {
  // A category without a parent fits in any case, even one that has children.
  if (!parentStuffType) return
  const isParentBelow = and(eq(stuffType.stuffType, parentStuffType), isNotNull(stuffType.parentStuffType))
  // Only an existing category can have children, so creation passes no `code` and this condition
  // drops out.
  const hasChildren = code ? eq(stuffType.parentStuffType, code) : undefined
  const own = eq(stuffType.companyId, company.companyId)
  // One count covers both ways to a third level. A category named as its own parent is refused
  // before the query.
  if (parentStuffType === code || (await tx.$count(stuffType, and(own, or(isParentBelow, hasChildren))))) refuse('商品类别只有两级')
}

export async function createCategory(member: Member, fields: Fields) {
  await takeBooksTurn(member)
  await needPlace(member, fields.parentStuffType)
  await createRecord(member, 'stuffType', fields)
}

export async function changeCategory(member: Member, code: number, fields: Fields) {
  await takeBooksTurn(member)
  await needPlace(member, fields.parentStuffType, code)
  await updateRecord(member, 'stuffType', code, fields)
}

/** A pinned category comes before all others. */
export async function pinCategory(member: Member, code: number, isTop: boolean) {
  await takeBooksTurn(member)
  // The maximum keeps a pinned number above `unpinned` even when the next order number is lower.
  const orderby = isTop ? Math.max(unpinned, await nextOrder(member.tx, 'stuffType', member.company.companyId, 0)) + 1 : unpinned
  await updateRecord(member, 'stuffType', code, { orderby })
}
