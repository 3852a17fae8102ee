import { ysyfyj } from '../../db/advances'
import type { Member } from '../../http/access'
import { readConfig } from '../config/documents'
import { dataScope } from '../records/dataScope'
import { takeTurn } from '../records/turn'

/** Every read of advances goes through it. */
export const advanceScope = dataScope(ysyfyj, {
  id: ysyfyj.ysyfyjId,
  label: '预收预付记录',
  switches: ({ tx, company }) => readConfig(tx, company.companyId, 'ccc_ysyfyj_jsons'),
})

/** The advance, if the member may change it. Nobody else changes it until the work is done: then `recount`. */
export async function holdAdvance(member: Member, ysyfyjId: number) {
  await takeTurn(member)
  return advanceScope.holdForChange(member, ysyfyjId)
}

export type Advance = typeof ysyfyj.$inferSelect
