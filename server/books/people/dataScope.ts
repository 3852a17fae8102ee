import type { Member } from '../../http/access'
import { groupUserIds } from './groups'

/**
 * Where an area keeps records to those who made them, the users whose records the member may work with.
 * Undefined: everybody's.
 */
export async function creatorsInReach({ tx, company, userId }: Member, isLimited: () => Promise<boolean>) {
  const isFree = company.may('9901') || !(await isLimited())
  return isFree ? undefined : groupUserIds(tx, company.companyId, userId)
}
