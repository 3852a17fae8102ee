import { right } from '@/utils/rightNames'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { memberOf } from '../people/members'

/** Who sees to all data can put a record down to another member. */
export async function creatorOf({ tx, company }: Member, chosen: number | undefined, otherwise: number) {
  if (!chosen || chosen === otherwise || !company.may(right.allData)) return otherwise
  const member = await memberOf(tx, company.companyId, chosen)
  return member?.state === 'active' ? chosen : refuse('所选的记账人不是公司成员，请重新选择')
}
