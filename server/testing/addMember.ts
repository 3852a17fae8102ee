import { role, roleRight } from '../db/companies'
import type { Db } from '../db/db'
import { join } from '../books/people/members'

export async function addMember(db: Db, companyId: number, userId: number, rights: string[]) {
  const [{ roleId }] = await db.insert(role).values({ companyId, roleName: '试用' }).returning()
  if (rights.length) await db.insert(roleRight).values(rights.map((rightCode) => ({ roleId, rightCode })))
  await join(db, companyId, userId, { roleId })
}
