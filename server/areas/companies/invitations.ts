/*
 * Lets a company invite users and answer applications. Invitations and applications share one
 * record: when inviteUserId equals userId, the person asked for entry, otherwise someone invited
 * them. Sending takes two steps, a check that returns the name and a save that repeats the lookup.
 * Calls that write take the members' turn before they do so.
 */
import { and, eq, gt, isNull } from 'drizzle-orm'
import { right } from '@/utils/rightNames'
import { closeInvite, inviteOf, invites, mayBeInvited, needOwnCompany, openInvite } from '../../books/people/invites'
import type { Db } from '../../db/db'
import { user } from '../../db/session'
import { post } from '../../http/endpoint'
import { flag, id, optionalId, requiredText, safeName, safeText } from '../../http/fields'
import { refuse } from '../../http/refusal'
import { takeMembersTurn } from './turn'

const rights = [right.members] as const

const invitee = {
  inviteType: requiredText('邀请方式', 20),
  inviteCode: requiredText('受邀请人', 20),
}

/** Up to here they belong to the demonstration company: nobody is behind them, or whoever tries the app. */
const lastDemoUserId = 1000

/** By user number or by mobile number. */
async function findUser(tx: Db, { inviteType, inviteCode }: { inviteType: string; inviteCode: string }) {
  // Any inviteType other than 'login_account' is treated as a mobile number.
  const byNumber = inviteType === 'login_account'
  // At most nine digits and no leading zero: 999999999 still fits a 32-bit integer, while a longer
  // input gives false and skips the query.
  const known = byNumber ? /^[1-9]\d{0,8}$/.test(inviteCode) && eq(user.userId, Number(inviteCode)) : eq(user.mobile, inviteCode)
  const [found] = known
    ? await tx
        .select({ userId: user.userId, userName: user.userName })
        .from(user)
        .where(and(known, isNull(user.deleteTime), gt(user.userId, lastDemoUserId)))
    : []
  // Deleted and demonstration users get the same answer as unknown ones.
  return found ?? refuse(byNumber ? '没有这个用户编号，请核对后再试' : '这个手机号还没有注册，请核对后再试')
}

/** A company's side of invitations and applications. The company is always that of the record itself. */
export const invitations = [
  post('/api/user/invite-list', { rights }, ({ tx, company: { companyId } }) => invites(tx, { companyId })),

  post(
    '/api/user/invite-allow-refuse',
    { who: 'user', body: { inviteId: id('申请'), isAllow: flag(), roleId: optionalId('角色'), userAlias: safeName('别名') } },
    async ({ tx, userId, body: { inviteId, isAllow, roleId, userAlias } }) => {
      const invite = await inviteOf(tx, inviteId)
      // Only applications pass; an invitation must be answered by the invited user, not by the
      // company.
      if (!invite || invite.inviteUserId !== invite.userId) refuse('没有这条申请')
      // The record's company counts, not the caller's current one, hence who: 'user' above.
      await takeMembersTurn(tx, invite.companyId, userId)
      // Role and alias are passed on only when accepting.
      await closeInvite(tx, invite, userId, isAllow ? '同意了申请' : '拒绝了申请', isAllow ? { roleId, userAlias } : undefined)
    },
  ),

  post('/api/user/revoke-invite-apply', { who: 'user', body: { inviteId: id('邀请') } }, async ({ tx, userId, body: { inviteId } }) => {
    const invite = await inviteOf(tx, inviteId)
    // The reverse test: applications cannot be revoked here.
    if (!invite || invite.inviteUserId === invite.userId) refuse('没有这条邀请')
    await takeMembersTurn(tx, invite.companyId, userId)
    await closeInvite(tx, invite, userId, '撤回了邀请')
  }),

  post(
    '/api/user/send-invite-user-step1-check-mobile',
    { rights, limits: [{ max: 60, minutes: 10 }], body: invitee },
    async ({ tx, userId, company, body }) => {
      needOwnCompany(company.companyId)
      // Writes nothing, so the answer may be outdated by the time of the save.
      const found = await findUser(tx, body)
      await mayBeInvited(tx, company.companyId, found.userId, userId)
      return found.userName
    },
  ),

  post(
    '/api/user/send-invite-user-step2-save',
    {
      rights,
      limits: [{ max: 60, minutes: 10 }],
      body: { ...invitee, roleId: optionalId('角色'), userAlias: safeName('别名'), inviteSm: safeText('留言') },
    },
    async ({ tx, userId, company: { companyId }, body: { roleId, userAlias, inviteSm, ...invitee } }) => {
      // Taken before the lookup, so that the save works under the turn from its first read.
      await takeMembersTurn(tx, companyId, userId)
      const found = await findUser(tx, invitee)
      await openInvite(tx, { companyId, userId: found.userId, inviteUserId: userId, inviteSm, roleId, userAlias })
    },
  ),
]
