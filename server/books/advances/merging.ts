/*
 * Joins several advances into one, or removes a single advance. Both paths hold the records first
 * and make their refusals before the first write. A merge keeps the first id that was asked for:
 * links, settlements and write-offs of the others pass to it, then their rows are deleted, then it
 * gets the sums and references, and `recountAdvances` ends the work.
 */
import { eq, inArray } from 'drizzle-orm'
import { total } from '@/utils/decimals'
import { ysyfyj, ysyfyjCancel } from '../../db/advances'
import { identifyMember, type Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { passSettlements } from '../debts/settlements'
import { passLinks, unlinkAll } from '../ledger'
import { listed } from '../masterData/references'
import { allPictures } from '../records/pictures'
import { searchText } from '../records/searchText'
import { isLinked } from '../records/linked'
import { takeBooksTurn } from '../records/turn'
import { needUnchanged } from '../records/unchanged'
import { deductions } from '../writeOffs/amounts'
import { asSettling, recountAdvances } from './balance'
import { advanceScope, holdAdvance, type Advance } from './held'

/** What the first one lacks it has from the next that has it. */
const filled = ['dmProjectId', 'dmDeptId', 'employeeId', 'ysyfyjTypeId'] as const

/**
 * Who made the merged one: somebody whose records all are shown who have made one of them. Where members see but their own, merging
 * takes nothing out of their sight, and shows them nothing of others.
 */
async function makerOf(member: Member, found: Advance[]) {
  const { tx, company } = member
  // Gives the makers whose records this user may see. A user without access, or a scope without
  // `makers`, gives nothing, and the search below takes that as no limit.
  const shownTo = async (userId: number) => {
    const access = await identifyMember(tx, userId, company.companyId)
    return access && (await advanceScope.of({ ...member, company: access, userId })).makers
  }
  const makers = [...new Set(found.map(({ createUserId }) => createUserId))]
  const groups = await Promise.all(makers.map(shownTo))
  // Takes the first maker who is in every group. If 7 sees [7] and 9 sees [7, 9], the maker is 7;
  // if 9 sees only [9], nobody is in both and the merge is refused.
  return (
    makers.find((userId) => groups.every((group) => !group || group.includes(userId))) ??
    refuse('所选记录由几位成员添加，而他们仅能查询自己的记录，不能合并')
  )
}

/** Puts all that advances have into the first one. The others are no more. */
export async function mergeAdvances(member: Member, ids: number[]) {
  const { tx, userId } = member
  // The same id given twice counts once, so [4, 4] is refused.
  if (new Set(ids).size < 2) refuse('请至少选择两条记录')
  await takeBooksTurn(member)
  const held = await advanceScope.holdAllForChange(member, ids)
  // Puts the held advances in the order of `ids`, without doubles: [9, 4, 9] gives 9, then 4, and
  // 9 is the one that stays. The `!` relies on every id being among those held.
  const found = [...new Set(ids)].map((id) => held.find(({ ysyfyjId }) => ysyfyjId === id)!)
  const [first] = found
  const differ = (key: keyof Advance) => found.some((advance) => advance[key] !== first[key])
  if (found.some(({ initYsyfyj }) => initYsyfyj)) refuse('初始记录不能合并')
  if (differ('balanceIncPay')) refuse('预收与预付不能合并')
  if (differ('dmMoneyRateId')) refuse('只能合并同一货币单位的记录')
  if (differ('dmPartnerId')) refuse('只能合并同一对方单位的记录')
  // The partner is the same in all by now, so that of the first one speaks for all.
  if (!first.dmPartnerId && differ('employeeId')) refuse('没有对方单位时，只能合并同一经办人的记录')

  const createUserId = await makerOf(member, found)
  const { ysyfyjId } = first
  const others = found.map((advance) => advance.ysyfyjId).filter((id) => id !== ysyfyjId)
  await passLinks(member, 'YSYFYJ', others, ysyfyjId)
  await passSettlements(member, 'YSYFYJ', others, asSettling(first))
  // Has to come before the delete, as these rows would otherwise still name advances that are
  // gone.
  await tx.update(ysyfyjCancel).set({ ysyfyjId }).where(inArray(ysyfyjCancel.ysyfyjId, others))
  await tx.delete(ysyfyj).where(inArray(ysyfyj.ysyfyjId, others))
  const sums = deductions.map((key) => [key, total(found.map((advance) => advance[key])).toFixed(2)])
  // Null and 0 both count as lacking: null, 3, 5 gives 3. Where none has a value the key is
  // undefined, and drizzle leaves such a column as it is.
  const references = filled.map((key) => [key, found.find((advance) => advance[key])?.[key]])
  const ysyfyjPics = allPictures(found.map((advance) => advance.ysyfyjPics))
  // `ysyfyjZy` isn't set, so the first one keeps its own text, and the search text is made from
  // that and the joined pictures.
  await tx
    .update(ysyfyj)
    .set({
      ...Object.fromEntries([...sums, ...references]),
      createUserId,
      ysyfyjPics,
      searchText: searchText(ysyfyjPics, first.ysyfyjZy),
      subendQtsm: listed(found.map(({ subendQtsm }) => subendQtsm)),
      lastupdateUserId: userId,
      lastupdateTime: new Date(),
    })
    .where(eq(ysyfyj.ysyfyjId, ysyfyjId))
  await recountAdvances(member, ysyfyjId)
}

/** Its entries can be read again. */
export async function removeAdvance(member: Member, ysyfyjId: number) {
  const { tx } = member
  needUnchanged(member, await holdAdvance(member, ysyfyjId))
  // Both refusals come before `unlinkAll`, so a refused removal leaves the entries linked.
  if (await tx.$count(ysyfyjCancel, eq(ysyfyjCancel.ysyfyjId, ysyfyjId))) refuse('该记录已有核销，请先移除核销记录')
  if (await isLinked(tx, { ywType: 'YSYFYJ', ywId: ysyfyjId })) refuse('该记录已用于核销应收应付，请先移除核销记录')
  await unlinkAll(member, { ywType: 'YSYFYJ', ywId: ysyfyjId })
  await tx.delete(ysyfyj).where(eq(ysyfyj.ysyfyjId, ysyfyjId))
}
