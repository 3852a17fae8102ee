/*
 * Changes units and keeps the combinations made of them consistent. A combination stores its own
 * name, so `changeUnit` rewrites the name wherever the unit occurs. Creating or changing a
 * combination first passes through `needUnits`, for a change with the stored units filled in.
 */
import { eq, or } from 'drizzle-orm'
import { combinationName } from '@/utils/combinationName'
import { jldw, jldwCombine } from '../../db/catalogue'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { createRecord, lockOwn, updateRecord, type Values } from '../masterData/records'
import { takeBooksTurn } from '../records/turn'

/** The combinations that it is part of are named after it. */
export async function changeUnit(member: Member, id: number, fields: Values<'jldw'>) {
  const { tx, company } = member
  await takeBooksTurn(member)
  await updateRecord(member, 'jldw', id, fields)
  // Read after the update, so that the names below are built from the unit's new name.
  const units = await tx.select().from(jldw).where(eq(jldw.companyId, company.companyId))
  const { jldw1, jldw2, jldw3 } = jldwCombine
  for (const combination of await tx
    .select()
    .from(jldwCombine)
    .where(or(eq(jldw1, id), eq(jldw2, id), eq(jldw3, id)))) {
    const jldwCombineName = combinationName(combination, (unit) => units.find(({ dmJldwId }) => dmJldwId === unit)?.jldwName)
    // Unlike the unit's own update, these follow-up updates go without the member's `seen`.
    await updateRecord({ ...member, seen: undefined }, 'jldwCombine', combination.dmJldwCombineId, { jldwCombineName })
  }
}

type Fields = Values<'jldwCombine'>

/** A base unit and up to two others, each named once. */
function needUnits({ jldw1, jldw2, jldw3 }: Fields) {
  // Empty places are dropped first, or two of them would count as a repeated unit. Units 4, 4 and
  // none leave two names but one distinct value and are refused.
  const named = [jldw1, jldw2, jldw3].filter(Boolean)
  if (!jldw1 || (jldw3 && !jldw2) || new Set(named).size < named.length) refuse('请选择计量单位')
}

export async function createCombination(member: Member, fields: Fields) {
  needUnits(fields)
  await createRecord(member, 'jldwCombine', fields)
}

export async function changeCombination(member: Member, id: number, fields: Fields) {
  // Comes before the read, because the check below is only as good as the stored units it fills
  // in.
  await lockOwn(member, 'jldwCombine', id)
  const [before] = await member.tx.select().from(jldwCombine).where(eq(jldwCombine.dmJldwCombineId, id))
  // The defaults stand in for `undefined` only. A `null` empties the place and is checked as
  // empty, so clearing the second unit while a third remains is refused.
  const { jldw1 = before.jldw1, jldw2 = before.jldw2, jldw3 = before.jldw3 } = fields
  needUnits({ jldw1, jldw2, jldw3 })
  await updateRecord(member, 'jldwCombine', id, fields)
}
