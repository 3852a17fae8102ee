/*
 * Reads who belongs or belonged to a company, and checks and names them. One joined query supplies
 * the lists and the lookup by id; callers narrow it by state or by right. Former members stay in
 * it, marked as such, so that old records can still show a name while new choices of them are
 * refused.
 */
import { and, asc, eq, inArray, ne, or, sql, type SQL } from 'drizzle-orm'
import type { DmUser } from '@/api/masterData'
import { userDisplayName } from '@/utils/formatUtil'
import { companyMember, role, roleRight } from '../../db/companies'
import { employee } from '../../db/masterData'
import type { Db } from '../../db/db'
import { user } from '../../db/session'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { firstSpell } from '../masterData/firstSpell'

/**
 * Keeps the first three and last four digits: 13812345678 becomes 138****5678. Null or empty gives
 * an empty text.
 */
export const maskedMobile = (mobile: string | null) => (mobile ? `${mobile.slice(0, 3)}****${mobile.slice(-4)}` : '')

/**
 * Role and employee are left joins, so a member without them still appears, with an empty role
 * name and employee id 0. The employee must match the company too, since the same user can be an
 * employee elsewhere.
 */
const peopleOf = (tx: Db, companyId: number, which?: SQL) =>
  tx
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
      isFormer: sql<boolean>`${ne(companyMember.state, 'active')}`,
    })
    .from(companyMember)
    .innerJoin(user, eq(user.userId, companyMember.userId))
    .leftJoin(role, eq(role.roleId, companyMember.roleId))
    .leftJoin(employee, and(eq(employee.userId, companyMember.userId), eq(employee.companyId, companyMember.companyId)))
    .where(and(eq(companyMember.companyId, companyId), which))
    .orderBy(asc(companyMember.joinTime), asc(user.userId))

/** The present members; those who may do something are the administrators and whose role has the right. */
export function membersOf(tx: Db, companyId: number, rightCode?: string) {
  const isPresent = eq(companyMember.state, 'active')
  if (rightCode === undefined) return peopleOf(tx, companyId, isPresent)
  // Stays a subquery inside the member query, so it costs no round trip of its own.
  const holders = tx.select({ roleId: roleRight.roleId }).from(roleRight).where(eq(roleRight.rightCode, rightCode))
  return peopleOf(tx, companyId, and(isPresent, or(companyMember.isAdmin, inArray(companyMember.roleId, holders))))
}

/** Who it is, for refusals: `const person = await people(tx, companyId)`, then `person(7)`. Strangers aren't named. */
export async function people(tx: Db, companyId: number) {
  // Everybody is loaded once, former members included, so the returned lookup needs no further
  // query and can be passed to map.
  const found = new Map((await peopleOf(tx, companyId)).map((one) => [one.userId, one]))
  return (userId: number) => found.get(userId) ?? { userName: '所选的人员', isFormer: true }
}

/**
 * Refuses with the first of the given ids that is no present member. Unknown ids count as former
 * and are refused under the general wording; without ids it passes.
 */
export async function needMembers({ tx, company }: Pick<Member, 'tx' | 'company'>, ...userIds: number[]) {
  const gone = userIds.map(await people(tx, company.companyId)).find(({ isFormer }) => isFormer)
  if (gone) refuse(`${gone.userName}已不是公司成员，请重新选择`)
}

/** As records keep the name of who acts, where he is no employee. */
export async function nameOfMember({ tx, company, userId }: Pick<Member, 'tx' | 'company' | 'userId'>) {
  // The membership row must exist, as the first result is unpacked unchecked. Its state doesn't
  // matter.
  const [{ userName, userAlias }] = await tx
    .select({ userName: user.userName, userAlias: companyMember.userAlias })
    .from(companyMember)
    .innerJoin(user, eq(user.userId, companyMember.userId))
    .where(and(eq(companyMember.companyId, company.companyId), eq(companyMember.userId, userId)))
  // An empty alias leaves no trailing slash: "Li" alone stays "Li", with alias "Lee" it is
  // "Li/Lee".
  return [userName, userAlias].filter(Boolean).join('/')
}

/** The members as everybody in the company sees them, and who was one; or only who may do something. */
export async function companyUsers(tx: Db, companyId: number, rightCode?: string): Promise<DmUser[]> {
  const found = await (rightCode === undefined ? peopleOf(tx, companyId) : membersOf(tx, companyId, rightCode))
  // Promise.all keeps the order of the query, by join time. Only the masked number is passed on.
  return Promise.all(
    found.map(async ({ userId, userName, userAlias, mobile, roleName, employeeId, isFormer }) => ({
      userId,
      userName,
      userAlias,
      roleName,
      employeeId,
      isFormer,
      userName4Show: userDisplayName({ userName, userAlias }),
      mobileShow: maskedMobile(mobile),
      firstSpell: await firstSpell(userName, { isPerson: true }),
    })),
  )
}
