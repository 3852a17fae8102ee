/*
 * Serves what a user does about his own companies: listing and entering them, leaving, coming
 * back, and handling invites and applications. The state of his membership decides what is
 * allowed: 'active' may enter the books, 'left' may ask to return, 'removed' is no longer listed.
 * Leaving and returning call lockCompany before they read the membership, so that what they find
 * out about administrators still holds when they write. companiesOf and currentCompany also supply
 * the user information that is loaded for the signed-in user.
 */
import { and, asc, eq, sql } from 'drizzle-orm'
import type { CurrentUserInfo, UserCompany } from '@/api/session'
import { company, companyMember, role } from '../../db/companies'
import { employee } from '../../db/masterData'
import type { Db } from '../../db/db'
import { user } from '../../db/session'
import { readDocument } from '../../books/config/documents'
import { groupUserIds } from '../../books/people/groups'
import { closeInvite, inviteOf, invites, openInvite } from '../../books/people/invites'
import { comeBack, hasAdmin, leave, lockCompany, mayLeave, memberOf, noticeSwitches } from '../../books/people/members'
import { identifyMember } from '../../http/access'
import { get, post } from '../../http/endpoint'
import { flag, id, requiredText, safeText } from '../../http/fields'
import { forbid, refuse } from '../../http/refusal'
import { timeText } from '../../time'

/**
 * Asks for a user and not for a member, so each handler checks by itself what he has to do with
 * the company or invite he names.
 */
const own = { who: 'user' } as const

/**
 * Companies he has left are included and marked by isLastexit, so callers who want only the
 * present ones must filter. Role and employee are joined loosely: a member without them is still
 * listed, with '' and 0. The company id settles the order where join times are equal.
 */
export async function companiesOf(tx: Db, userId: number): Promise<UserCompany[]> {
  const found = await tx
    .select()
    .from(companyMember)
    .innerJoin(company, eq(company.companyId, companyMember.companyId))
    .leftJoin(role, eq(role.roleId, companyMember.roleId))
    .leftJoin(employee, and(eq(employee.companyId, companyMember.companyId), eq(employee.userId, companyMember.userId)))
    .where(and(eq(companyMember.userId, userId), sql`${companyMember.state} <> 'removed'`))
    .orderBy(asc(companyMember.joinTime), asc(companyMember.companyId))
  // The invite code is shown only to an administrator who is active, not to one who has left.
  return found.map(({ company, company_member: member, role, employee }) => ({
    companyId: company.companyId,
    companyName: company.companyName,
    companyAlias: company.companyAlias,
    companyDomain: company.companyDomain,
    userAlias: member.userAlias,
    employeeId: employee?.employeeId ?? 0,
    roleName: role?.roleName ?? '',
    isAdmin: Number(member.isAdmin),
    inviteCode: member.isAdmin && member.state === 'active' ? company.inviteCode : '',
    create_userId: company.createUserId,
    create_time: timeText(company.createTime),
    lastupdate_userId: company.lastupdateUserId,
    lastupdate_time: timeText(company.lastupdateTime),
    isAllowReceiveWxmsg: member.allowWxmsg,
    isAgreeReceiveWxmsg: member.agreeWxmsg,
    isLastexit: member.state === 'left' ? 1 : 0,
    lastexitTime: timeText(member.exitTime),
  }))
}

export async function currentCompany(tx: Db, userId: number, companyId: number | null): Promise<CurrentUserInfo['currentCompany']> {
  // The stored company may be null, or one he no longer belongs to; both give an empty object
  // instead of an error.
  const access = companyId && (await identifyMember(tx, userId, companyId))
  if (!access) return {}
  const { configCode, configName, configValue } = await readDocument(tx, companyId, 'ccc_menu_jsons')
  return {
    companyId,
    isAdmin: access.isAdmin,
    permissions: access.permissions,
    groupUserIds: await groupUserIds(tx, companyId, userId),
    companyMenuConfig: { configCode, configName, configValue },
  }
}

export const ownCompanyEndpoints = [
  post(
    '/app/userself/enterCompany',
    { ...own, demo: true, body: { companyId: id('公司') } },
    async ({ tx, userId, body: { companyId } }) => {
      // Membership is checked before the company is stored as current, so a foreign id is never
      // saved here.
      if (!(await identifyMember(tx, userId, companyId))) forbid('您不是这家公司的成员')
      await tx.update(user).set({ currentCompanyId: companyId }).where(eq(user.userId, userId))
    },
  ),

  post('/api/user-self/exit-company', { ...own, body: { companyId: id('公司') } }, async ({ tx, userId, body: { companyId } }) => {
    // Without the lock, two last administrators leaving at the same moment could each still see
    // the other and both go, and the company would have none.
    await lockCompany(tx, companyId)
    if ((await memberOf(tx, companyId, userId))?.state !== 'active') forbid('您不是这家公司的成员')
    if (!(await mayLeave(tx, companyId, userId))) refuse('您是公司唯一的管理员，请先指定其他管理员再退出')
    await leave(tx, companyId, userId, 'left')
    await tx.update(user).set({ currentCompanyId: null }).where(eq(user.userId, userId))
  }),

  post('/api/user-self/get-company-list', own, ({ tx, userId }) => companiesOf(tx, userId)),

  post('/api/user-self/recover-company', { ...own, body: { companyId: id('公司') } }, async ({ tx, userId, body: { companyId } }) => {
    await lockCompany(tx, companyId)
    const member = await memberOf(tx, companyId, userId)
    // Someone who was removed cannot come back this way, nor can someone who is still active.
    if (member?.state !== 'left') refuse('这家公司不能恢复')
    const isManaged = await hasAdmin(tx, companyId)
    if (!isManaged && !member.isAdmin) refuse('这家公司已没有管理员，请先由原管理员恢复')
    // Where nobody is left to let anybody in, only who was an administrator can open the books again.
    const isIn = !isManaged || (member.returnEnd ?? 0) > new Date()
    // With an administrator there, he is in at once only until returnEnd; a null counts as 0,
    // which is long past, and he has to apply. Without one, a former administrator is in at once
    // and others were refused above.
    if (isIn) await comeBack(tx, companyId, userId)
    else await openInvite(tx, { companyId, userId, inviteUserId: userId, inviteSm: '我以前是公司的成员' })
    return { isIn }
  }),

  post('/api/user-self/get-company-invite-list', own, ({ tx, userId }) => invites(tx, { userId })),

  get('/api/user-self/get-company-invite-list-wait', own, async ({ tx, userId }) =>
    (await invites(tx, { userId })).filter(({ isAllow, inviteUserId }) => isAllow === 0 && inviteUserId !== userId),
  ),

  post(
    '/api/user-self/invite-allow-refuse',
    { ...own, body: { inviteId: id('邀请'), isAllow: flag() } },
    async ({ tx, userId, body: { inviteId, isAllow } }) => {
      // An unknown id gives the same refusal as somebody else's invite. His own application is
      // refused too: he cannot accept himself.
      const invite = await inviteOf(tx, inviteId)
      if (invite?.userId !== userId || invite.inviteUserId === userId) refuse('没有这条邀请')
      // The invite is passed a second time only when accepted; a refusal passes undefined there
      // and just closes it.
      await closeInvite(tx, invite, userId, isAllow ? '接受了邀请' : '拒绝了邀请', isAllow ? invite : undefined)
    },
  ),

  post(
    '/api/user-self/create-company-invite',
    { ...own, limits: [{ max: 60, minutes: 10 }], body: { inviteCode: requiredText('邀请码', 40), inviteSm: safeText('申请留言') } },
    async ({ tx, userId, body: { inviteCode, inviteSm } }) => {
      const [found] = await tx.select().from(company).where(eq(company.inviteCode, inviteCode))
      if (!found) refuse('邀请码不正确')
      // Naming himself as the inviter marks this as an application. That keeps it off his waiting
      // list and lets him revoke it.
      await openInvite(tx, { companyId: found.companyId, userId, inviteUserId: userId, inviteCode, inviteSm })
    },
  ),

  post('/api/user-self/revoke-company-invite', { ...own, body: { inviteId: id('申请') } }, async ({ tx, userId, body: { inviteId } }) => {
    const invite = await inviteOf(tx, inviteId)
    if (invite?.inviteUserId !== userId) refuse('没有这条申请')
    await closeInvite(tx, invite, userId, '撤回了申请')
  }),

  post(
    '/api/user-self/update-is-agree-receive-wx-msg',
    { ...own, demo: true, body: { companyId: id('公司'), balance: flag(), shouldInc: flag(), shouldPay: flag() } },
    async ({ tx, userId, body: { companyId, ...switches } }) => {
      // The condition and the change are one statement: no row comes back unless he is an active
      // member, and then nothing was changed.
      const [changed] = await tx
        .update(companyMember)
        .set({ agreeWxmsg: noticeSwitches(switches) })
        .where(and(eq(companyMember.companyId, companyId), eq(companyMember.userId, userId), eq(companyMember.state, 'active')))
        .returning()
      if (!changed) forbid('您不是这家公司的成员')
    },
  ),
]
