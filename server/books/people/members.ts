import { randomInt } from 'node:crypto'
import { and, eq, ne, sql } from 'drizzle-orm'
import { company, companyInvite, companyMember, role } from '../../db/companies'
import { rows, type Db } from '../../db/open'
import { user } from '../../db/session'
import { refuse } from '../../http/refusal'
import { timeText } from '../../time'

type Member = typeof companyMember.$inferSelect

const membership = (companyId: number, userId: number) => and(eq(companyMember.companyId, companyId), eq(companyMember.userId, userId))

/** Members of one company change one after the other: else two administrators could leave at once. */
export const lockCompany = (tx: Db, companyId: number) =>
  tx.select({ id: company.companyId }).from(company).where(eq(company.companyId, companyId)).for('update')

export async function memberOf(tx: Db, companyId: number, userId: number): Promise<Member | undefined> {
  const [found] = await tx.select().from(companyMember).where(membership(companyId, userId))
  return found
}

/** A number that the company gives to who shall join. */
export async function newInviteCode(tx: Db): Promise<string> {
  const code = String(randomInt(10_000_000, 100_000_000))
  const [taken] = await tx.select({ id: company.companyId }).from(company).where(eq(company.inviteCode, code))
  return taken ? newInviteCode(tx) : code
}

type JoinFields = Partial<Pick<Member, 'isAdmin' | 'roleId' | 'userAlias'>>

export async function join(tx: Db, companyId: number, userId: number, fields: JoinFields = {}) {
  const state = { isAdmin: false, roleId: 0, ...fields, state: 'active' as const, joinTime: new Date(), exitTime: null }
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

export async function leave(tx: Db, companyId: number, userId: number, state: 'left' | 'removed') {
  await tx.update(companyMember).set({ state, exitTime: new Date() }).where(membership(companyId, userId))
  await tx
    .update(user)
    .set({ currentCompanyId: null })
    .where(and(eq(user.userId, userId), eq(user.currentCompanyId, companyId)))
}

/** Roles that a company can give: the shared ones and its own. */
export async function needRole(tx: Db, companyId: number, roleId: number) {
  if (roleId === 0) return
  const [found] = await tx.select({ companyId: role.companyId }).from(role).where(eq(role.roleId, roleId))
  if (!found || ![0, companyId].includes(found.companyId)) refuse('角色不存在')
}

/** How a user is shown to people who don't know them yet: the name and the masked number. */
export const maskedMobile = (mobile: string | null) => (mobile ? `${mobile.slice(0, 3)}****${mobile.slice(-4)}` : '')
export const publicName = (who: { userName: string; mobile: string | null }) =>
  [who.userName, maskedMobile(who.mobile)].filter(Boolean).join(' ')

/** An open invitation or application is closed once, with a note of who did what and when. */
export async function closeInvite(tx: Db, inviteId: number, isAllow: 1 | -1, done: string, userId: number) {
  const [by] = await tx.select({ userName: user.userName }).from(user).where(eq(user.userId, userId))
  const [closed] = await tx
    .update(companyInvite)
    .set({ isAllow, allowSm: `${timeText(new Date())} ${by.userName} ${done}` })
    .where(and(eq(companyInvite.inviteId, inviteId), eq(companyInvite.isAllow, 0)))
    .returning()
  return closed ?? refuse('这条记录已经处理过了')
}

/** Opens an invitation or an application, one at a time for each user and company. */
export async function openInvite(tx: Db, fields: typeof companyInvite.$inferInsert) {
  await lockCompany(tx, fields.companyId)
  if ((await memberOf(tx, fields.companyId, fields.userId))?.state === 'active')
    refuse(fields.userId === fields.inviteUserId ? '您已经是这家公司的成员' : '对方已经是公司的成员')
  const [open] = await tx
    .select({ inviteId: companyInvite.inviteId })
    .from(companyInvite)
    .where(and(eq(companyInvite.companyId, fields.companyId), eq(companyInvite.userId, fields.userId), eq(companyInvite.isAllow, 0)))
  if (open) refuse('已有一条等待处理的邀请或申请')
  await tx.insert(companyInvite).values(fields)
}

/** The invitations and applications that concern a user or a company, newest first. */
export async function invites(tx: Db, of: { userId: number } | { companyId: number }) {
  const found = await rows<{
    inviteId: number
    companyId: number
    userId: number
    inviteUserId: number
    inviteCode: string
    inviteSm: string
    isAllow: number
    allowSm: string
    inviteRq: string
    fromName: string
    fromMobile: string | null
    toName: string
    toMobile: string | null
  }>(
    tx,
    sql`select i.invite_id as "inviteId", i.company_id as "companyId", i.user_id as "userId", i.invite_user_id as "inviteUserId",
          i.invite_code as "inviteCode", i.invite_sm as "inviteSm", i.is_allow as "isAllow", i.allow_sm as "allowSm", i.invite_rq as "inviteRq",
          f.user_name as "fromName", f.mobile as "fromMobile", t.user_name as "toName", t.mobile as "toMobile"
        from company_invite i join app_user f on f.user_id = i.invite_user_id join app_user t on t.user_id = i.user_id
        where ${'userId' in of ? sql`i.user_id = ${of.userId}` : sql`i.company_id = ${of.companyId}`}
        order by i.invite_id desc limit 200`,
  )
  return found.map(({ fromName, fromMobile, toName, toMobile, inviteRq, ...invite }) => ({
    ...invite,
    inviteRq: timeText(inviteRq),
    inviteUserMsg: publicName({ userName: fromName, mobile: fromMobile }),
    userMsg: publicName({ userName: toName, mobile: toMobile }),
  }))
}
