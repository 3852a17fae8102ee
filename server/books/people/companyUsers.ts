import { and, asc, eq, inArray, or, sql } from 'drizzle-orm'
import type { DmUser } from '@/api/masterData'
import { userDisplayName } from '@/utils/formatUtil'
import { companyMember, role, roleRight } from '../../db/companies'
import { employee } from '../../db/masterData'
import type { Db } from '../../db/open'
import { user } from '../../db/session'
import { firstSpell } from '../masterData/firstSpell'
import { maskedMobile } from './members'

/** The company's members; those who may do something are its administrators and whose role has the right. */
export async function companyUsers(tx: Db, companyId: number, rightCode?: string): Promise<DmUser[]> {
  const holders = tx
    .select({ roleId: roleRight.roleId })
    .from(roleRight)
    .where(eq(roleRight.rightCode, rightCode ?? ''))
  const found = await tx
    .select({
      userId: user.userId,
      userName: user.userName,
      userAlias: companyMember.userAlias,
      mobile: user.mobile,
      roleName: sql<string>`coalesce(${role.roleName}, '')`,
      employeeId: sql<number>`coalesce(${employee.employeeId}, 0)`,
    })
    .from(companyMember)
    .innerJoin(user, eq(user.userId, companyMember.userId))
    .leftJoin(role, eq(role.roleId, companyMember.roleId))
    .leftJoin(employee, and(eq(employee.userId, companyMember.userId), eq(employee.companyId, companyMember.companyId)))
    .where(
      and(
        eq(companyMember.companyId, companyId),
        eq(companyMember.state, 'active'),
        rightCode === undefined ? undefined : or(companyMember.isAdmin, inArray(companyMember.roleId, holders)),
      ),
    )
    .orderBy(asc(companyMember.joinTime), asc(user.userId))
  return Promise.all(
    found.map(async ({ mobile, ...who }) => ({
      ...who,
      userName4Show: userDisplayName(who),
      mobileShow: maskedMobile(mobile),
      firstSpell: await firstSpell(who.userName, { isPerson: true }),
    })),
  )
}
