/*
 * Serves the signed-in user's own account: his profile, password, mobile number, WeChat binding,
 * tokens and the end of the account. Short changes run inside the transaction of their endpoint.
 * Those built on slow check passwords and codes first and open a transaction only for the change,
 * where they ask again, because things may have changed in between. A message code belongs to
 * session, purpose and number, so the request and the save that follows must name the same three.
 */
import { and, desc, eq, notInArray, or, sql } from 'drizzle-orm'
import type { FastifyRequest } from 'fastify'
import type { CurrentUserInfo } from '@/api/session'
import type { Db } from '../../db/db'
import { refreshToken, session, usageEvent, user } from '../../db/session'
import { lockCompaniesOf } from '../../books/people/invites'
import { maskedMobile } from '../../books/people/companyUsers'
import { closeInvitesOf, leave, mayLeave } from '../../books/people/members'
import { mergeUsers } from '../../books/people/mergeUsers'
import { endSession, endSessions, heldUser, signIn, userByMobile } from '../../books/people/users'
import { get, post, type Limit } from '../../http/endpoint'
import { mobile, password, requiredText, safeName, text } from '../../http/fields'
import { refuse, signedOut } from '../../http/refusal'
import { hashPassword, randomToken, tokenHash } from '../../http/secrets'
import type { Services } from '../../services'
import { timeText } from '../../time'
import { checkPictureCode, checkSmsCode, consumeSmsCode, sendSmsCode } from './codes'
import { companiesOf, currentCompany } from './ownCompanies'
import { isPasswordOf, needSamePassword } from './passwords'

const own = { who: 'user' } as const
/**
 * Without a transaction around the handler, tries that were counted stay counted after a refusal,
 * and none is held open while a password is hashed or another service answers.
 */
const slow = { who: 'user', transaction: false } as const
/**
 * Shared by the endpoints here that check a password or a code.
 */
const guesses: Limit[] = [{ max: 60, minutes: 10 }]
const smsCode = text('短信验证码', 20)
/**
 * For a password that is compared with the stored one, so only its length is limited. Where it
 * becomes a new password, password() has to check it as well.
 */
const givenPassword = text('密码', 100)

const appStyles = JSON.stringify({ bln: [{ styleId: 'bln', styleName: '默认', isDefault: 1 }] })

export const ownUserEndpoints = [
  get('/app/userself/currentUserInfo', own, async ({ tx, userId }): Promise<CurrentUserInfo> => {
    const [me] = await tx.select().from(user).where(eq(user.userId, userId))
    // Includes companies he has left; the companyList of the answer drops those.
    const companies = await companiesOf(tx, userId)
    return {
      user: {
        userId,
        userName: me.userName,
        userAlias: '',
        userName4Show: me.userName,
        mobileShow: maskedMobile(me.mobile),
        loginAccount: String(userId),
        nickname: me.nickname,
        wxUnionId: me.wxUnionId ?? '',
        createTime: timeText(me.createTime),
        json_configJsonSelf: me.configJson,
      },
      currentCompany: await currentCompany(tx, userId, me.currentCompanyId),
      companyList: companies.filter(({ isLastexit }) => !isLastexit),
      sysConfig: { 'sys.appStylesJsonStr': appStyles },
    }
  }),

  post(
    '/app/userself/ajax/update/info/save',
    { ...own, body: { userName: safeName('姓名') } },
    async ({ tx, userId, body: { userName } }) => {
      if (!userName) refuse('姓名不能为空')
      await tx.update(user).set({ userName }).where(eq(user.userId, userId))
    },
  ),

  post(
    '/app/userself/updateUserSelfJsonConfig',
    { ...own, body: { configCode: requiredText('设置项', 40), configValue: text('设置值', 400) } },
    async ({ tx, userId, body: { configCode, configValue } }) => {
      // The code becomes a key of the stored settings, so only this one name is let in.
      if (configCode !== 'appStyleId') refuse('没有这个设置项')
      const change = JSON.stringify({ [configCode]: configValue })
      // The || merges at the top level: {"appStyleId":"bln"} replaces that key and leaves others
      // as they are. Merging in the database spares reading the settings first, which could lose a
      // change made meanwhile.
      await tx
        .update(user)
        .set({ configJson: sql`${user.configJson} || ${change}::jsonb` })
        .where(eq(user.userId, userId))
    },
  ),

  post(
    '/app/userself/ajax/update/password/save',
    { ...slow, limits: guesses, body: { passwordOld: text('原密码', 100), passwordNew: password('新密码') } },
    async ({ tx: db, services, request, userId, caller, body }) => {
      const [me] = await db.select().from(user).where(eq(user.userId, userId))
      const wrong = '原密码不正确'
      if (!(await isPasswordOf(db, services, request, me, body.passwordOld))) refuse(wrong)
      // Hashing is slow on purpose, so it is done before the transaction begins.
      const passwordHash = await hashPassword(body.passwordNew)
      await db.transaction(async (tx) => {
        // The old password was checked before the transaction. Asking again keeps a second change
        // made in the meantime from being overwritten on the strength of a password that is no
        // longer valid.
        await needSamePassword(tx, me, wrong)
        await tx.update(user).set({ passwordHash }).where(eq(user.userId, userId))
        await endSessions(tx, userId, caller.sessionHash)
      })
    },
  ),

  post(
    '/app/index/ajax/random/mobile/update',
    {
      ...slow,
      limits: guesses,
      body: { mobileOld: mobile('原手机号码'), mobileNew: mobile('新手机号码'), randomCode: text('图形验证码', 20) },
    },
    async ({ tx, userId, services, request, caller: { sessionHash }, body }) => {
      // The picture comes first, so that without it nobody learns whether a number is in use.
      await checkPictureCode(tx, sessionHash, body.randomCode)
      await checkOwnMobile(tx, userId, body.mobileOld)
      // Spares a message that would lead nowhere. It is no promise: takeMobile looks again when
      // the number is saved.
      if (await userByMobile(tx, body.mobileNew)) refuse('新手机号码已被使用')
      await sendSmsCode(tx, services, request, { sessionHash, purpose: 'mobile', mobile: body.mobileNew }, { userId })
    },
  ),

  post(
    '/app/userself/ajax/update/mobile/save',
    {
      ...slow,
      limits: guesses,
      body: { mobileOld: mobile('原手机号码'), password: givenPassword, mobileNew: mobile('新手机号码'), mobileCode: smsCode },
    },
    async ({ tx: db, services, request, userId, caller: { sessionHash }, body }) => {
      await checkOwnMobile(db, userId, body.mobileOld)
      // The password is checked before the code, so a wrong one uses up none of the code's five
      // tries.
      const needSame = await checkOwnPassword(db, services, request, userId, body.password)
      const asked = { sessionHash, purpose: 'mobile', mobile: body.mobileNew } as const
      await checkSmsCode(db, asked, body.mobileCode)
      // All or nothing: if the number turns out to be taken, the refusal also brings back the code
      // that was just consumed.
      await db.transaction(async (tx) => {
        await needSame(tx)
        await consumeSmsCode(tx, asked)
        await takeMobile(tx, userId, { mobile: body.mobileNew })
      })
      // Told only after the transaction, so no message goes out about a change that was undone.
      // The answer does not wait for it.
      const change = `您的账号已改用手机号${maskedMobile(body.mobileNew)}登录`
      // It is changed, whether the old number can be told or not.
      services.sms.send(body.mobileOld, `【簿朗通】${change}。如果不是您本人操作，请马上联系客服或公司管理员。`).catch(() => {})
    },
  ),

  post(
    '/app/userself/auto-bind-mobile-or-merge-user',
    { ...slow, limits: guesses, body: { mobile: mobile(), mobileCode: smsCode, password: givenPassword } },
    async ({ tx: db, userId, caller: { sessionHash }, body }) => {
      const [me] = await db.select().from(user).where(eq(user.userId, userId))
      if (me.mobile) refuse('您已经绑定了手机号码')
      const asked = { sessionHash, purpose: 'auto', mobile: body.mobile } as const
      await checkSmsCode(db, asked, body.mobileCode)
      const other = await userByMobile(db, body.mobile)
      // A free number is bound to this account and needs a valid new password. A number that has
      // an account leads to a merge, and the password sent along is ignored.
      const chosen = other ? undefined : password().safeParse(body.password)
      if (chosen?.error) refuse(chosen.error.issues[0].message)
      const passwordHash = chosen && (await hashPassword(chosen.data))
      await db.transaction(async (tx) => {
        await consumeSmsCode(tx, asked)
        // Should somebody register the number after the lookup above, takeMobile refuses; it does
        // not turn into a merge.
        if (!other) return takeMobile(tx, userId, { mobile: body.mobile, passwordHash })
        // One WeChat account between the two is fine, whichever side has it; two would leave one
        // without a place.
        if (other.wxUnionId && me.wxUnionId) refuse('该手机号已绑定其他微信账号')
        await mergeUsers(tx, userId, other.userId)
        // The other account is the one that goes on, so this session has to be signed in to it.
        await signIn(tx, sessionHash, other.userId)
      })
    },
  ),

  post(
    '/api/user-self/bind-wx-unionId',
    { ...slow, limits: guesses, unread: ['fromApp'], body: { wxCode: requiredText('授权码', 512), password: givenPassword } },
    async ({ tx: db, userId, services, request, caller, body }) => {
      // Comes before the call to WeChat, so a wrong password does not spend the authorization
      // code.
      const needSame = await checkOwnPassword(db, services, request, userId, body.password)
      const { unionId, nickname } = await services.weChat.accountOf(body.wxCode)
      await db.transaction(async (tx) => {
        await needSame(tx)
        const [taken] = await tx.select({ userId: user.userId }).from(user).where(eq(user.wxUnionId, unionId))
        // Binding the same WeChat account again is allowed and renews the nickname.
        if (taken && taken.userId !== userId) refuse('该微信账号已绑定其他用户')
        await tx.update(user).set({ wxUnionId: unionId, nickname }).where(eq(user.userId, userId))
        await endSessions(tx, userId, caller.sessionHash)
      })
    },
  ),

  post('/api/user-self/un-bind-wx-unionId', own, async ({ tx, userId }) => {
    const [me] = await tx.select().from(user).where(eq(user.userId, userId))
    // Without a number, nothing would be left to sign in with.
    if (!me.mobile) refuse('请先绑定手机号码，再解除微信绑定')
    await tx.update(user).set({ wxUnionId: null, nickname: '' }).where(eq(user.userId, userId))
  }),

  post('/app/userself/logout', { ...own, demo: true }, async ({ tx, caller, request }) => {
    const sent = eq(refreshToken.tokenHash, tokenHash(String(request.headers.refreshtoken ?? '')))
    // The token sent may stem from another session than the present one, so both that token and
    // those of this session go.
    await tx.delete(refreshToken).where(or(sent, eq(refreshToken.sessionHash, caller.sessionHash)))
    await endSession(tx, eq(session.idHash, caller.sessionHash))
  }),

  post('/api/user-self/get-refresh-token', { ...own, demo: true }, async ({ tx, userId, caller: { sessionHash }, request }) => {
    // Without a session no token is made; the one that was sent goes back unchanged.
    if (!sessionHash) return { refreshToken: String(request.headers.refreshtoken) }
    // The user is held before the session is looked up, so that a session being ended at the same
    // time cannot still get a new token.
    await heldUser(tx, userId)
    const isSignedIn = and(eq(session.idHash, sessionHash), eq(session.userId, userId))
    if (!(await tx.$count(session, isSignedIn))) signedOut()
    const token = randomToken(32)
    const ofDevice = eq(refreshToken.sessionHash, sessionHash)
    // An answer can get lost, so the last one goes on, but no more are kept for who asks without end.
    const last = tx
      .select({ hash: refreshToken.tokenHash })
      .from(refreshToken)
      .where(ofDevice)
      .orderBy(desc(refreshToken.usedTime))
      .limit(1)
    // Keeps the token used last and adds one. With A used after B, B is deleted and A and C
    // remain, so at most two are left for a session.
    await tx.delete(refreshToken).where(and(ofDevice, notInArray(refreshToken.tokenHash, last)))
    // Only the hash is stored; the token itself exists nowhere but in this answer.
    await tx.insert(refreshToken).values({ tokenHash: tokenHash(token), userId, sessionHash })
    return { refreshToken: token }
  }),

  post('/app/userself/userSelfDelete', own, async ({ tx, userId }) => {
    await lockCompaniesOf(tx, userId)
    await closeInvitesOf(tx, userId, '用户已注销')
    for (const { companyId, companyName, isLastexit } of await companiesOf(tx, userId)) {
      if (isLastexit) continue
      // A refusal at the second company also undoes the leaving of the first, since all of it is
      // one transaction.
      if (!(await mayLeave(tx, companyId, userId))) refuse(`您是“${companyName}”唯一的管理员，请先指定其他管理员再注销`)
      await leave(tx, companyId, userId, 'removed')
    }
    await endSessions(tx, userId)
    // The row stays, marked by deleteTime. Emptying number and WeChat id frees both for a new
    // account.
    await tx.update(user).set({ mobile: null, wxUnionId: null, passwordHash: null, deleteTime: new Date() }).where(eq(user.userId, userId))
  }),

  post(
    '/api/user-self/event-report',
    { ...own, demo: true, limits: [{ max: 600, minutes: 10 }], body: { action: requiredText('事件', 100), from: text('来源', 100) } },
    async ({ tx, userId, body: { action, from } }) => {
      await tx.insert(usageEvent).values({ userId, action, origin: from })
    },
  ),
]

async function checkOwnMobile(tx: Db, userId: number, given: string) {
  const [me] = await tx.select({ mobile: user.mobile }).from(user).where(eq(user.userId, userId))
  // An account without a number has null here, which equals no number given, so it is refused.
  if (me.mobile !== given) refuse('原手机号码不正确')
}

/**
 * What opens an account for good isn't changed by whoever holds its owner's phone for a minute. Some have no password yet.
 * The change itself asks once more, by what this answers.
 */
async function checkOwnPassword(db: Db, services: Services, request: FastifyRequest, userId: number, given: string) {
  const [me] = await db.select().from(user).where(eq(user.userId, userId))
  const wrong = '密码不正确'
  // An account without a password passes with whatever was given. The function returned keeps the
  // user as read here, so it must be called inside the transaction that makes the change.
  if (me.passwordHash && !(await isPasswordOf(db, services, request, me, given))) refuse(wrong)
  return (tx: Db) => needSamePassword(tx, me, wrong)
}

/** Somebody else may have taken the number in the meantime. */
async function takeMobile(tx: Db, userId: number, fields: { mobile: string; passwordHash?: string }) {
  if (await userByMobile(tx, fields.mobile)) refuse('该手机号码已被使用')
  // Without a passwordHash the stored password stays, as Drizzle leaves undefined fields out of
  // the update.
  await tx.update(user).set(fields).where(eq(user.userId, userId))
}
