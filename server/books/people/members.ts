import { randomInt } from 'node:crypto'
import { and, eq, ne, or, sql } from 'drizzle-orm'
import { right } from '@/utils/rightNames'
import { company, companyInvite, companyMember, role } from '../../db/companies'
import { shenpi, shenpiStep } from '../../db/approvals'
import { rows, type Db } from '../../db/db'
import { employee } from '../../db/masterData'
import { salaryMain } from '../../db/salary'
import { user } from '../../db/session'
import { refuse } from '../../http/refusal'
import { releaseApprovals } from '../approvals/chain'
import { releaseSheets } from '../salary/held'
import { membersOf } from './companyUsers'

type Membership = typeof companyMember.$inferSelect

const membership = (companyId: number, userId: number) => and(eq(companyMember.companyId, companyId), eq(companyMember.userId, userId))

/** Members of one company change one after the other: else two administrators could leave at once. */
export const lockCompany = (tx: Db, companyId: number) =>
  tx.select({ id: company.companyId }).from(company).where(eq(company.companyId, companyId)).for('update')

export async function memberOf(tx: Db, companyId: number, userId: number): Promise<Membership | undefined> {
  const [found] = await tx.select().from(companyMember).where(membership(companyId, userId))
  return found
}

/** A number that the company gives to who shall join. */
export async function newInviteCode(tx: Db): Promise<string> {
  const code = String(randomInt(10_000_000, 100_000_000))
  const [taken] = await tx.select({ id: company.companyId }).from(company).where(eq(company.inviteCode, code))
  return taken ? newInviteCode(tx) : code
}

type JoinFields = Partial<Pick<Membership, 'isAdmin' | 'roleId' | 'userAlias'>>

export async function join(tx: Db, companyId: number, userId: number, fields: JoinFields = {}) {
  const state = { isAdmin: false, roleId: 0, ...fields, state: 'active' as const, joinTime: new Date(), exitTime: null, returnEnd: null }
  await tx
    .insert(companyMember)
    .values({ companyId, userId, ...state })
    .onConflictDoUpdate({ target: [companyMember.companyId, companyMember.userId], set: state })
}

/** The only administrator can't go while others stay: nobody could manage them. */
export async function mayLeave(tx: Db, companyId: number, userId: number) {
  const others = await tx
    .select({ isAdmin: companyMember.isAdmin })
    .from(companyMember)
    .where(and(eq(companyMember.companyId, companyId), eq(companyMember.state, 'active'), ne(companyMember.userId, userId)))
  return others.length === 0 || others.some(({ isAdmin }) => isAdmin) || !(await memberOf(tx, companyId, userId))?.isAdmin
}

export async function hasAdmin(tx: Db, companyId: number) {
  const isOne = and(eq(companyMember.companyId, companyId), eq(companyMember.state, 'active'), companyMember.isAdmin)
  return (await tx.$count(companyMember, isOne)) > 0
}

/** Members whom nobody can manage are let in by no way. */
export async function needAdmin(tx: Db, companyId: number, msg: string) {
  if (!(await hasAdmin(tx, companyId))) refuse(msg)
}

/** Back with the rights that the member had. */
export const comeBack = (tx: Db, companyId: number, userId: number) =>
  tx.update(companyMember).set({ state: 'active', exitTime: null }).where(membership(companyId, userId))

/** How many records wait for whose approval, pay lists included. */
export async function waitingByApprover(tx: Db, companyId: number) {
  const found = await rows<{ userId: number; count: number }>(
    tx,
    sql`select user_id as "userId", count(*)::int as count from (
          select ${shenpiStep.operUserid} as user_id from ${shenpiStep} join ${shenpi} on ${eq(shenpi.shenpiId, shenpiStep.shenpiId)}
          where ${and(eq(shenpi.companyId, companyId), shenpiStep.isHolder)}
          union all
          select unnest(array[${salaryMain.checkUserId}, nullif(${salaryMain.user2CheckId}, ${salaryMain.checkUserId})]) from ${salaryMain}
          where ${and(eq(salaryMain.companyId, companyId), eq(salaryMain.checkStatus, 0))}
        ) as waiting where user_id is not null group by 1`,
  )
  return new Map(found.map(({ userId, count }) => [userId, count]))
}

/** To be called after every change of members or their rights: what waits for somebody who can't approve any more is handed to another. */
export async function releaseUndecided(tx: Db, companyId: number) {
  const approvers = (await membersOf(tx, companyId, right.approve)).map(({ userId }) => userId)
  await releaseApprovals(tx, companyId, approvers)
  await releaseSheets(tx, companyId, approvers)
}

/** Nobody comes in any more by an invitation to this user or from him: into one company, or any. */
export async function closeInvitesOf(tx: Db, userId: number, why: string, companyId?: number) {
  const ofUser = or(eq(companyInvite.userId, userId), eq(companyInvite.inviteUserId, userId))
  const there = companyId ? eq(companyInvite.companyId, companyId) : undefined
  await tx
    .update(companyInvite)
    .set({ isAllow: -1, allowSm: why })
    .where(and(eq(companyInvite.isAllow, 0), ofUser, there))
}

/**
 * The records of who leaves stay with the department that he is in then. Also noted before his employee record is deleted or given to
 * another, as that may come first.
 */
export async function noteDept(tx: Db, companyId: number, key: 'employeeId' | 'userId', id: number) {
  const isOfMember = and(eq(employee.companyId, companyMember.companyId), eq(employee.userId, companyMember.userId))
  await tx
    .update(companyMember)
    .set({ dmDeptId: sql`${employee.dmDeptId}` })
    .from(employee)
    .where(and(eq(companyMember.companyId, companyId), eq(companyMember.state, 'active'), isOfMember, eq(employee[key], id)))
}

export async function leave(tx: Db, companyId: number, userId: number, state: 'left' | 'removed') {
  if (state === 'removed') await closeInvitesOf(tx, userId, '成员已被移出公司', companyId)
  const returnEnd = sql`coalesce(${companyMember.returnEnd}, now() + interval '1 day')`
  await noteDept(tx, companyId, 'userId', userId)
  await tx.update(companyMember).set({ state, exitTime: new Date(), returnEnd }).where(membership(companyId, userId))
  await tx
    .update(user)
    .set({ currentCompanyId: null })
    .where(and(eq(user.userId, userId), eq(user.currentCompanyId, companyId)))
  await releaseUndecided(tx, companyId)
}

/** Roles that a company can give: the shared ones and its own. */
export async function needRole(tx: Db, companyId: number, roleId: number) {
  if (roleId === 0) return
  const [found] = await tx.select({ companyId: role.companyId }).from(role).where(eq(role.roleId, roleId))
  if (!found || ![0, companyId].includes(found.companyId)) refuse('角色不存在')
}

/** The notices that a member may get, or wants to, as they are kept. */
export const noticeSwitches = ({ balance, shouldInc, shouldPay }: Partial<Record<'balance' | 'shouldInc' | 'shouldPay', unknown>>) =>
  JSON.stringify(
    Object.fromEntries(Object.entries({ balance, shouldInc, shouldPay }).map(([kind, on]) => [kind, Number(on) === 1 ? '1' : '0'])),
  )
