import { right } from '@/utils/rightNames'
import type { Member } from '../../http/access'
import { needMembers } from '../people/companyUsers'

/** Who sees to all data can put a record down to another member. */
export async function creatorOf(member: Member, chosen: number | undefined, otherwise: number) {
  if (!chosen || chosen === otherwise || !member.company.may(right.allData)) return otherwise
  await needMembers(member, chosen)
  return chosen
}
