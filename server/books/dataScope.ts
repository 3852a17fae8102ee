import type { Db } from '../db/open'
import type { CompanyAccess } from '../http/access'
import { groupUserIds } from './groups'

export interface Member {
  tx: Db
  company: CompanyAccess
  userId: number
}

/**
 * Where an area keeps records to those who made them, the users whose records the caller may work with.
 * Undefined: everybody's.
 */
export const creatorsInReach = async ({ tx, company, userId }: Member, isLimited: boolean) =>
  isLimited && !company.may('9901') ? groupUserIds(tx, company.companyId, userId) : undefined
