/*
 * Serves what a person does before being signed in: fetching picture and SMS codes, registering,
 * replacing a forgotten password, and signing in by password, demo account or WeChat. The steps
 * are tied together by the caller's session hash: a picture code opens the way to an SMS code, and
 * the saving endpoint must name the same session, purpose and mobile to have that SMS code
 * accepted. The endpoints that take a password check and hash first, and open a transaction of
 * their own only for the writes that belong together.
 */
import { eq } from 'drizzle-orm'
import type { Db } from '../../db/db'
import { session, user } from '../../db/session'
import { createUser, demoUserId, endSessions, heldUser, signIn, userByMobile } from '../../books/people/users'
import { newSubjectId, type Caller } from '../../http/access'
import { countAttempt } from '../../http/attempts'
import { get, post, RawAnswer, type Limit } from '../../http/endpoint'
import { flag, mobile, password, requiredText, safeName, text } from '../../http/fields'
import { refuse } from '../../http/refusal'
import { note } from '../../http/log'
import { hashPassword, tokenHash } from '../../http/secrets'
import type { Services } from '../../services'
import { checkPictureCode, checkSmsCode, consumeSmsCode, newPictureCode, sendSmsCode } from './codes'
import { isPasswordOf, needSamePassword } from './passwords'
import { drawCode } from './picture'

/** Tries count outside of what a refusal takes back, and slow hashes must not hold up other transactions. */
const guessable = { who: 'anyone', transaction: false } as const

/**
 * At most 300 in 10 minutes. Fetching a subject id has a wider limit of 3000, and the info map
 * sets none here.
 */
const limits: Limit[] = [{ max: 300, minutes: 10 }]

/**
 * refuse doesn't return, so callers get a hash that is never empty and can tie codes and sign-ins
 * to it.
 */
const sessionOf = ({ sessionHash }: Caller) => sessionHash || refuse('页面已过期，请刷新后重试')

/** Whoever deletes an account may register again, but not for a new month's pay slips each time. */
async function register(tx: Db, services: Services, fields: Parameters<typeof createUser>[1] & { mobile: string }) {
  // The window is 43200 minutes, which is 30 days. The counter's name holds a hash of the mobile
  // instead of the number itself.
  const accounts = { of: `accounts of ${tokenHash(fields.mobile)}`, max: 3, minutes: 30 * 24 * 60 }
  // Has to come before createUser: the refusal of a fourth registration must leave no account
  // behind.
  await countAttempt(tx, services, [accounts], '这个手机号近期注册次数太多，请一个月后再试')
  return createUser(tx, fields)
}

const smsRequest = { mobile: mobile(), randomCode_image: text('图形验证码', 20) }
const smsCode = text('短信验证码', 20)

export const signInEndpoints = [
  get(
    '/api/user-login/get-subjectId',
    { who: 'anyone', limits: [{ max: 3000, minutes: 10 }], body: { subjectId: text('会话', 100) } },
    ({ services, caller, body }) => (caller.sessionHash === tokenHash(body.subjectId) ? body.subjectId : newSubjectId(services.checkCodes)),
  ),

  get('/common/random/ajax/image', { ...guessable, limits }, async ({ tx, services, caller }) => {
    // The code is made for this session, and the SMS endpoints check the typed text against the
    // same session hash.
    const code = await newPictureCode(tx, services, sessionOf(caller))
    // Each fetch makes a new code, so a picture out of a cache would show an older one than the
    // session was last given.
    return new RawAnswer('image/png', drawCode(code), { 'Cache-Control': 'no-store' })
  }),

  get('/api/public/get-info-map', { who: 'anyone' }, ({ services: { settings } }) => ({
    customerservice_wx_code: settings.customerService.wxCode,
    customerservice_400_tel: settings.customerService.tel,
    customerservice_400_remark: settings.customerService.remark,
    hasDemo: settings.demo,
    hasNewCompanies: settings.newCompanies,
  })),

  post(
    '/app/index/ajax/random/mobile/register',
    { ...guessable, limits, body: smsRequest },
    async ({ tx, services, request, caller, body }) => {
      const sessionHash = sessionOf(caller)
      // Comes before the look-up, so that learning whether a mobile is registered costs a solved
      // picture each time.
      await checkPictureCode(tx, sessionHash, body.randomCode_image)
      if (await userByMobile(tx, body.mobile)) refuse('该手机号已经注册，请直接登录')
      // The purpose is part of what the code is good for: one sent for 'register' is looked up by
      // the register endpoint under these same three values, not by the one for forgotten
      // passwords.
      await sendSmsCode(tx, services, request, { sessionHash, purpose: 'register', mobile: body.mobile })
    },
  ),

  post(
    '/app/index/ajax/random/mobile/forget',
    { ...guessable, limits, body: smsRequest },
    async ({ tx, services, request, caller, body }) => {
      const sessionHash = sessionOf(caller)
      await checkPictureCode(tx, sessionHash, body.randomCode_image)
      // Without an account the request ends here, so sendSmsCode is handed an owner that exists.
      const owner = (await userByMobile(tx, body.mobile)) ?? refuse('该手机号还没有注册')
      await sendSmsCode(tx, services, request, { sessionHash, purpose: 'forget', mobile: body.mobile }, owner)
    },
  ),

  post(
    '/app/index/ajax/random/mobile/auto',
    { ...guessable, limits, body: { ...smsRequest, checkWxId: flag() } },
    async ({ tx, services, request, caller, body }) => {
      const sessionHash = sessionOf(caller)
      await checkPictureCode(tx, sessionHash, body.randomCode_image)
      const found = await userByMobile(tx, body.mobile)
      // Here any bound WeChat account is a reason to refuse, even the caller's own, but only if
      // the form sets checkWxId. The endpoint that saves compares the ids and refuses only a
      // different one.
      if (found?.wxUnionId && body.checkWxId) refuse('该手机号已绑定其他微信账号')
      await sendSmsCode(tx, services, request, { sessionHash, purpose: 'auto', mobile: body.mobile }, found)
      // Tells the form what saving will do: true means that an existing account gets bound, false
      // that a new one is created.
      return { userExists: Boolean(found) }
    },
  ),

  post(
    '/app/index/ajax/register/save',
    {
      ...guessable,
      limits,
      body: {
        mobile: mobile(),
        mobileCode: smsCode,
        password: password(),
        userName: safeName('姓名'),
        fromMsg: text('来源', 60),
        inviteCode: text('邀请码', 40),
      },
    },
    async ({ tx: db, services, request, caller, body: { mobileCode, password, ...fields } }) => {
      const sessionHash = sessionOf(caller)
      const asked = { sessionHash, purpose: 'register', mobile: fields.mobile } as const
      // A wrong code ends the request before the slow hash is computed.
      await checkSmsCode(db, asked, mobileCode)
      const passwordHash = await hashPassword(password)
      await db.transaction(async (tx) => {
        // Shares the transaction with the registration: if register refuses, what was written
        // through tx is rolled back and the code isn't spent for nothing.
        await consumeSmsCode(tx, asked)
        // An empty name becomes 用户 and the last four digits: a mobile ending in 1234 gives 用户1234.
        const userName = fields.userName || '用户' + fields.mobile.slice(-4)
        // The plain password and the SMS code were split off from fields in the parameter list, so
        // createUser receives only the hash.
        const { userId } = await register(tx, services, { ...fields, userName, passwordHash })
        note(request, { userId })
        await signIn(tx, sessionHash, userId)
      })
    },
  ),

  post(
    '/app/index/ajax/forget/next',
    { ...guessable, limits, body: { mobile: mobile(), mobileCode: smsCode } },
    async ({ tx, caller, body }) => {
      // Checked but not consumed, because saving the new password asks for the same code once
      // more.
      await checkSmsCode(tx, { sessionHash: sessionOf(caller), purpose: 'forget', mobile: body.mobile }, body.mobileCode)
      const found = await userByMobile(tx, body.mobile)
      return found?.userId ?? refuse('该手机号还没有注册')
    },
  ),

  post(
    '/app/index/ajax/forget/save',
    { ...guessable, limits, body: { mobile: mobile(), mobileCode: smsCode, password: password() } },
    async ({ tx: db, request, caller, body }) => {
      const asked = { sessionHash: sessionOf(caller), purpose: 'forget', mobile: body.mobile } as const
      await checkSmsCode(db, asked, body.mobileCode)
      const passwordHash = await hashPassword(body.password)
      await db.transaction(async (tx) => {
        await consumeSmsCode(tx, asked)
        // The default in this pattern is evaluated only if the update returned no row. An unknown
        // mobile thus refuses from inside the transaction, which also undoes the consuming of the
        // code.
        const [{ userId } = refuse('该手机号还没有注册')] = await tx
          .update(user)
          .set({ passwordHash })
          .where(eq(user.mobile, body.mobile))
          .returning({ userId: user.userId })
        note(request, { userId })
        // Whoever was signed in with the old password has to sign in again. This request doesn't
        // open a session either.
        await endSessions(tx, userId)
      })
    },
  ),

  post(
    '/api/user-login/loginByMobile',
    {
      ...guessable,
      limits,
      unread: ['isRemember'],
      body: { mobile: text('手机号码', 20), password: text('密码', 100), randomImgCode: text('图形验证码', 20) },
    },
    async ({ tx: db, services, request, caller, body }) => {
      const sessionHash = sessionOf(caller)
      await checkPictureCode(db, sessionHash, body.randomImgCode)
      const wrong = '手机号码或密码不正确'
      const found = await userByMobile(db, body.mobile)
      const owner = found ?? { mobile: body.mobile, passwordHash: null }
      note(request, { userId: found?.userId })
      // The password check stands first so that it runs even when nobody was found. Testing found
      // afterwards also assures the compiler that it is set below.
      if (!(await isPasswordOf(db, services, request, owner, body.password)) || !found) refuse(wrong)
      await db.transaction(async (tx) => {
        // The password was compared outside of this transaction and may have been changed since,
        // so the account found then is held against the present one before the session is signed
        // in.
        await needSamePassword(tx, found, wrong)
        await signIn(tx, sessionHash, found.userId)
      })
    },
  ),

  post('/api/user-login/loginByDemo', { who: 'anyone', limits }, async ({ tx, services, request, caller }) => {
    note(request, { userId: demoUserId })
    // No password or code is asked for: this setting alone decides whether the demo account can be
    // used.
    if (!services.settings.demo) refuse('这台服务器没有体验账号')
    await signIn(tx, sessionOf(caller), demoUserId)
  }),

  post(
    '/api/user-login/login-by-wx-code',
    { ...guessable, limits, unread: ['fromApp'], body: { code: requiredText('授权码', 512) } },
    async ({ tx: db, services, request, caller, body }) => {
      const sessionHash = sessionOf(caller)
      // WeChat is asked while no transaction is open, so a slow answer holds no locks.
      const { unionId, nickname } = await services.weChat.accountOf(body.code)
      const [found] = await db.select({ userId: user.userId }).from(user).where(eq(user.wxUnionId, unionId))
      if (found) {
        note(request, { userId: found.userId })
        await db.transaction(async (tx) => {
          // The look-up above ran before the transaction. If the account was bound to another
          // WeChat account in between, signing in would let the former one in.
          if ((await heldUser(tx, found.userId)).wxUnionId !== unionId) refuse('微信授权已失效，请重新登录')
          await signIn(tx, sessionHash, found.userId)
        })
        return { userInfo: { userId: found.userId, nickname } }
      }
      // Nobody has this WeChat account yet. The session remembers that it proved the id, which the
      // registration by mobile requires later. The row is inserted or updated, as the session may
      // or may not have one already.
      const proved = { wxUnionId: unionId, usedTime: new Date() }
      await db
        .insert(session)
        .values({ idHash: sessionHash, ...proved })
        .onConflictDoUpdate({ target: session.idHash, set: proved })
      // No userId in the answer means that nobody was signed in. The form sends unionId back along
      // with a mobile to finish.
      return { unionId, userInfo: { nickname } }
    },
  ),

  post(
    '/api/user-login/auto-register-login-by-wx-unionId-and-mobile',
    {
      ...guessable,
      limits,
      body: {
        unionId: requiredText('微信账号', 200),
        mobile: mobile(),
        mobileCode: smsCode,
        // A WeChat nickname may be sent, with whatever its owner has put into it.
        userName: text('姓名'),
        password: password(),
        fromMsg: text('来源', 60),
      },
    },
    async ({ tx: db, services, request, caller, body }) => {
      const sessionHash = sessionOf(caller)
      const { unionId: wxUnionId, mobile, userName: nickname, fromMsg } = body
      const [proved] = await db.select().from(session).where(eq(session.idHash, sessionHash))
      // The id in the request is only a claim; what counts is the one that this session proved
      // through WeChat. A session without a row or without an id is refused as well.
      if (proved?.wxUnionId !== wxUnionId) refuse('微信授权已失效，请重新登录')
      const asked = { sessionHash, purpose: 'auto', mobile } as const
      await checkSmsCode(db, asked, body.mobileCode)
      const passwordHash = await hashPassword(body.password)
      await db.transaction(async (tx) => {
        await consumeSmsCode(tx, asked)
        // Locked, for its owner may be deleting the account.
        const [known = undefined] = await tx.select().from(user).where(eq(user.mobile, mobile)).for('no key update')
        // An account already bound to this same WeChat account passes, and so does one that has
        // none.
        if (known?.wxUnionId && known.wxUnionId !== wxUnionId) refuse('该手机号已绑定其他微信账号')
        if (known) {
          await tx.update(user).set({ wxUnionId, nickname, passwordHash }).where(eq(user.userId, known.userId))
          // Must come before signIn below, or the session that is just being signed in could be
          // ended with the others.
          await endSessions(tx, known.userId)
        }
        // register runs only for an unknown mobile, so binding an existing account doesn't count
        // towards the three registrations.
        const { userId } =
          known ??
          (await register(tx, services, {
            mobile,
            passwordHash,
            wxUnionId,
            nickname,
            fromMsg,
            userName: nickname || '用户' + mobile.slice(-4),
          }))
        note(request, { userId })
        await signIn(tx, sessionHash, userId)
      })
    },
  ),
]
