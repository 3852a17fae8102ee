import { and, asc, eq, inArray, or, sql } from 'drizzle-orm'
import type { CompanyInvite } from '@/api/session'
import { right } from '@/utils/rightNames'
import { company, companyInvite, companyMember } from '../../db/companies'
import { rows, type Db } from '../../db/db'
import { user } from '../../db/session'
import { refuse } from '../../http/refusal'
import { timeText } from '../../time'
import { maskedMobile, membersOf } from './companyUsers'
import { join, lockCompany, memberOf, needAdmin, needRole } from './members'
import { demoCompanyId } from './users'

type Invite = typeof companyInvite.$inferSelect

/** How a user is shown to people who don't know them yet. */
const publicName = (userName: string, mobile: string | null) => [userName, maskedMobile(mobile)].filter(Boolean).join(' ')

/** Everybody is in the demonstration company: through it nobody leaves notes for the others, or finds out whose a number is. */
export function needOwnCompany(companyId: number) {
  if (companyId === demoCompanyId) refuse('演示公司不接受新成员')
}

async function needStranger(tx: Db, companyId: number, userId: number, by: number) {
  if ((await memberOf(tx, companyId, userId))?.state === 'active') refuse(userId === by ? '您已经是这家公司的成员' : '对方已经是公司的成员')
}

/** Refuses who is a member, and who has an invitation or an application waiting. */
export async function mayBeInvited(tx: Db, companyId: number, userId: number, by: number) {
  await needStranger(tx, companyId, userId, by)
  const [open] = await tx
    .select({ inviteId: companyInvite.inviteId })
    .from(companyInvite)
    .where(and(eq(companyInvite.companyId, companyId), eq(companyInvite.userId, userId), eq(companyInvite.isAllow, 0)))
  if (open) refuse('已有一条等待处理的邀请或申请')
}

/** Opens an invitation or an application, one at a time for each user and company. */
export async function openInvite(tx: Db, fields: typeof companyInvite.$inferInsert) {
  needOwnCompany(fields.companyId)
  await lockCompany(tx, fields.companyId)
  await mayBeInvited(tx, fields.companyId, fields.userId, fields.inviteUserId)
  await needRole(tx, fields.companyId, fields.roleId ?? 0)
  await tx.insert(companyInvite).values(fields)
}

export async function inviteOf(tx: Db, inviteId: number): Promise<Invite | undefined> {
  const [found] = await tx.select().from(companyInvite).where(eq(companyInvite.inviteId, inviteId))
  return found
}

/**
 * An open invitation or application is closed once, with a note of who did what and when.
 * One that is accepted makes its user a member, with this role and alias.
 */
export async function closeInvite(
  tx: Db,
  { inviteId, companyId, userId, inviteUserId }: Invite,
  by: number,
  done: string,
  accepted?: Pick<Invite, 'roleId' | 'userAlias'>,
) {
  await lockCompany(tx, companyId)
  const [{ userName }] = await tx.select({ userName: user.userName }).from(user).where(eq(user.userId, by))
  const [closed] = await tx
    .update(companyInvite)
    .set({ isAllow: accepted ? 1 : -1, allowSm: `${timeText(new Date())} ${userName} ${done}` })
    .where(and(eq(companyInvite.inviteId, inviteId), eq(companyInvite.isAllow, 0)))
    .returning({ inviteId: companyInvite.inviteId })
  if (!closed) refuse('这条记录已经处理过了')
  if (!accepted) return
  // Somebody who had left may have come back by themselves, with the role they had.
  await needStranger(tx, companyId, userId, by)
  await needRole(tx, companyId, accepted.roleId)
  await join(tx, companyId, userId, accepted)
  await needAdmin(tx, companyId, '这家公司已没有管理员，不能加入')
  const isInvited = inviteUserId !== userId
  if (isInvited && !(await membersOf(tx, companyId, right.members)).some((member) => member.userId === inviteUserId))
    refuse('邀请已失效，请联系管理员重新邀请')
}

/** The companies that a user is in, and those that may be taking the user in just now. */
export const lockCompaniesOf = (tx: Db, userId: number) =>
  tx
    .select({ id: company.companyId })
    .from(company)
    .where(
      or(
        inArray(company.companyId, tx.select({ id: companyMember.companyId }).from(companyMember).where(eq(companyMember.userId, userId))),
        inArray(
          company.companyId,
          tx
            .select({ id: companyInvite.companyId })
            .from(companyInvite)
            .where(and(eq(companyInvite.userId, userId), eq(companyInvite.isAllow, 0))),
        ),
      ),
    )
    .orderBy(asc(company.companyId))
    .for('update')

/** The invitations and applications that concern a user or a company: what waits for an answer, then the newest. */
export async function invites(tx: Db, of: { userId: number } | { companyId: number }): Promise<CompanyInvite[]> {
  const found = await rows<
    Omit<CompanyInvite, 'inviteUserMsg' | 'userMsg'> &
      Record<'fromName' | 'toName', string> &
      Record<'fromMobile' | 'toMobile', string | null>
  >(
    tx,
    sql`select i.invite_id as "inviteId", i.company_id as "companyId", c.company_name as "companyName", i.user_id as "userId", i.invite_user_id as "inviteUserId",
          i.invite_code as "inviteCode", i.invite_sm as "inviteSm", i.is_allow as "isAllow", i.allow_sm as "allowSm", i.invite_rq as "inviteRq",
          f.user_name as "fromName", f.mobile as "fromMobile", t.user_name as "toName", t.mobile as "toMobile"
        from company_invite i join company c on c.company_id = i.company_id join app_user f on f.user_id = i.invite_user_id join app_user t on t.user_id = i.user_id
        where ${'userId' in of ? sql`i.user_id = ${of.userId}` : sql`i.company_id = ${of.companyId}`}
        order by i.is_allow <> 0, i.invite_id desc limit 200`,
  )
  return found.map(({ fromName, fromMobile, toName, toMobile, inviteRq, ...invite }) => ({
    ...invite,
    inviteRq: timeText(inviteRq),
    inviteUserMsg: publicName(fromName, fromMobile),
    userMsg: publicName(toName, toMobile),
  }))
}
