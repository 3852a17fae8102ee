import { right } from '@/utils/rightNames'
import { lockCompany } from '../../books/people/members'
import type { Db } from '../../db/db'
import { identifyMember } from '../../http/access'
import { forbid } from '../../http/refusal'

/**
 * Members and roles of a company change one after the other. Who asks for a change is looked at again when it is their
 * turn: the change before may have been about them.
 */
export async function takeMembersTurn(tx: Db, companyId: number, userId: number) {
  await lockCompany(tx, companyId)
  const access = (await identifyMember(tx, userId, companyId)) ?? forbid('您不是这家公司的成员')
  access.need(right.members)
  return access
}
