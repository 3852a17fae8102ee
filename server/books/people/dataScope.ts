import type { Db } from '../../db/open'
import type { CompanyAccess } from '../../http/access'
import { groupUserIds } from './groups'

export interface Member {
  tx: Db
  company: CompanyAccess
  userId: number
}

/**
 * Where an area keeps records to those who made them, the users whose records the member may work with.
 * Undefined: everybody's.
 */
export async function creatorsInReach({ tx, company, userId }: Member, isLimited: () => Promise<boolean>) {
  const isFree = company.may('9901') || !(await isLimited())
  return isFree ? undefined : groupUserIds(tx, company.companyId, userId)
}
