import { demoUserId } from '../../books/people/users'
import { CompanyAccess, type Member } from '../../http/access'
import type { Db } from '../db'

/** Who writes the company's documents. What is done so neither shows records nor sends anything. */
export const planter = (tx: Db, companyId: number) =>
  ({ tx, userId: demoUserId, company: new CompanyAccess(companyId, true, []) }) as Member
