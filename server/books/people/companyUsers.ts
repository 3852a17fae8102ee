import { and, asc, eq, inArray, or, sql } from 'drizzle-orm'
import type { DmUser } from '@/api/masterData'
import { userDisplayName } from '@/utils/formatUtil'
import { companyMember, role, roleRight } from '../../db/companies'
import { employee } from '../../db/masterData'
import type { Db } from '../../db/open'
import { user } from '../../db/session'
import type { Member } from '../../http/access'
import { firstSpell } from '../masterData/firstSpell'
import { maskedMobile } from './members'

/** The present members; those who may do something are the administrators and whose role has the right. */
export function membersOf(tx: Db, companyId: number, rightCode?: string) {
  const holders = tx
    .select({ roleId: roleRight.roleId })
    .from(roleRight)
    .where(eq(roleRight.rightCode, rightCode ?? ''))
  return tx
    .select({
      userId: user.userId,
      userName: user.userName,
      userAlias: companyMember.userAlias,
      mobile: user.mobile,
      roleId: companyMember.roleId,
      roleName: sql<string>`coalesce(${role.roleName}, '')`,
      isAdmin: companyMember.isAdmin,
      employeeId: sql<number>`coalesce(${employee.employeeId}, 0)`,
      isAllowReceiveWxmsg: companyMember.allowWxmsg,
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
}

/** As records keep the name of who acts, where he is no employee. */
export async function nameOfMember({ tx, company, userId }: Pick<Member, 'tx' | 'company' | 'userId'>) {
  const [{ userName, userAlias }] = await tx
    .select({ userName: user.userName, userAlias: companyMember.userAlias })
    .from(companyMember)
    .innerJoin(user, eq(user.userId, companyMember.userId))
    .where(and(eq(companyMember.companyId, company.companyId), eq(companyMember.userId, userId)))
  return [userName, userAlias].filter(Boolean).join('/')
}

/** The members as everybody in the company sees them. */
export async function companyUsers(tx: Db, companyId: number, rightCode?: string): Promise<DmUser[]> {
  const found = await membersOf(tx, companyId, rightCode)
  return Promise.all(
    found.map(async ({ userId, userName, userAlias, mobile, roleName, employeeId }) => ({
      userId,
      userName,
      userAlias,
      roleName,
      employeeId,
      userName4Show: userDisplayName({ userName, userAlias }),
      mobileShow: maskedMobile(mobile),
      firstSpell: await firstSpell(userName, { isPerson: true }),
    })),
  )
}
