/*
 * Creates and changes the values that a category's attributes can take, after checking that the
 * category has the attribute in question. A category has three numbered slots for attributes, and
 * a slot without a name is not in use.
 */
import { and, eq } from 'drizzle-orm'
import { stuffAssist, stuffType } from '../../db/catalogue'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { createRecord, lockOwn, updateRecord, type Values } from '../masterData/records'

/** What the attributes of a category can be: 红 for 颜色. */

type Fields = Values<'stuffAssist'>

/** A category that doesn't exist is refused as in all records. */
async function needAttribute({ tx, company }: Member, { stuffType: code = 0, stuffAssist: slot }: Fields) {
  const [category] = await tx
    .select()
    .from(stuffType)
    .where(and(eq(stuffType.stuffType, code), eq(stuffType.companyId, company.companyId)))
  // Slot 2 reads `nameStuffAssist2`. A category that isn't found passes here and is left to the
  // record functions.
  if (category && !category[`nameStuffAssist${slot as 1 | 2 | 3}`]) refuse('请选择属性类型')
}

export async function createValue(member: Member, fields: Fields) {
  await needAttribute(member, fields)
  await createRecord(member, 'stuffAssist', fields)
}

export async function changeValue(member: Member, id: number, fields: Fields) {
  await lockOwn(member, 'stuffAssist', id)
  const [before] = await member.tx.select().from(stuffAssist).where(eq(stuffAssist.dmAssistId, id))
  // What the change leaves out is taken from the stored value, so moving it to another category
  // alone still checks its old slot there.
  const { stuffType = before.stuffType, stuffAssist: slot = before.stuffAssist } = fields
  await needAttribute(member, { stuffType, stuffAssist: slot })
  await updateRecord(member, 'stuffAssist', id, fields)
}
