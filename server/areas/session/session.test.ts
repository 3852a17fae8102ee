/*
 * Exercises signing in, registering, the own account, WeChat and companies through HTTP requests
 * to one running server. Its database and services are shared by all the tests, so rows and
 * replaced services outlast the test that made them; tests therefore mostly make their own users
 * and compare counts with an earlier one. A visitor carries its session in its headers, and has to
 * look at a picture before it posts a picture code. Where two requests might get in each other's
 * way, they are sent together and the answers are compared without regard to which came first.
 */
import { setTimeout } from 'node:timers/promises'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { clearOutdated } from '../../db/clearOutdated'
import { companyInvite } from '../../db/companies'
import { pictureCode, session, usageEvent } from '../../db/session'
import { startTestServer } from '../../testing'

/**
 * Assigned in beforeAll, so it can be used inside tests and hooks but not while the describe
 * blocks are being collected.
 */
let server: Awaited<ReturnType<typeof startTestServer>>
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

/**
 * Sent both as the picture code and as the code from a text message.
 */
const code = '1234'
const login = (mobile: string, password = 'lvcha27', randomImgCode = code) => ({ mobile, password, randomImgCode })

/**
 * Signs in from a session of its own and returns that visitor together with the answer. A refused
 * sign-in doesn't throw: callers look at answer.status, and can go on using the visitor either
 * way.
 */
async function signIn(mobile: string, password?: string) {
  const visitor = await server.visitor()
  await visitor.lookAtPicture()
  return { ...visitor, answer: await visitor.post('/api/user-login/loginByMobile', login(mobile, password)) }
}

describe('signing in', () => {
  it('takes number, password and picture code, and names no reason that would tell who has an account', async () => {
    const { mobile } = await server.newUser()
    const visitor = await server.visitor()
    await visitor.lookAtPicture()
    // A wrong password, a number without an account and a wrong picture code. The first two must
    // get the very same message, or the answer would tell which numbers are registered.
    const wrong = [login(mobile, 'lvcha28'), login('13900000000'), login(mobile, 'lvcha27', '9999')]
    const answers = await Promise.all(wrong.map((fields) => visitor.post('/api/user-login/loginByMobile', fields)))
    expect(answers.map(({ status, msg }) => [status, msg])).toEqual([
      [400, '手机号码或密码不正确'],
      [400, '手机号码或密码不正确'],
      [400, '图形验证码不正确'],
    ])
    expect((await visitor.get('/app/userself/currentUserInfo')).status).toBe(401)
    // The picture code is the one that the three failed tries used, so a few failures must not use
    // it up.
    expect((await visitor.post('/api/user-login/loginByMobile', login(mobile))).status).toBe(200)
    // The middle four digits are hidden: 13712345678 would be shown as 137****5678.
    expect((await visitor.get('/app/userself/currentUserInfo')).data.user).toMatchObject({
      userName: '小明',
      mobileShow: mobile.replace(/^(...)....(....)$/, '$1****$2'),
    })
  })

  it('draws the same code as other points each time', async () => {
    const visitor = await server.visitor()
    const pictures = await Promise.all([visitor.lookAtPicture(), visitor.lookAtPicture()])
    const [one, other] = pictures.map(({ rawPayload }) => rawPayload.toString('hex'))
    // The eight bytes that png writes ahead of its first chunk.
    expect(one).toMatch(/^89504e470d0a1a0a/)
    // Bend, way of writing and grain are drawn by lot for each picture, so equal bytes would mean
    // that a picture was stored and sent again.
    expect(other).not.toBe(one)
  })

  it('ends a picture code after ten tries', async () => {
    const { mobile } = await server.newUser()
    const visitor = await server.visitor()
    await visitor.lookAtPicture()
    // The tries go one after another with the right password and a wrong picture code. The
    // eleventh has everything right and must still fail, with the message that the code has run
    // out rather than that it is wrong.
    for (let attempt = 0; attempt < 10; attempt++) await visitor.post('/api/user-login/loginByMobile', login(mobile, 'lvcha27', '0000'))
    expect((await visitor.post('/api/user-login/loginByMobile', login(mobile))).msg).toBe('图形验证码已失效，请换一张')
  })

  it('lets a refresh token sign a new session in, until it is signed out', async () => {
    const user = await server.newUser()
    const { data } = await user.post('/api/user-self/get-refresh-token')
    const visitor = await server.visitor()
    // The visitor's own session id goes along with the token, so the server can sign that session
    // in.
    const headers = { ...visitor.headers, refreshtoken: data.refreshToken }
    const me = (sent: Record<string, string>) => server.app.inject({ url: '/app/userself/currentUserInfo', headers: sent })
    expect((await me(headers)).statusCode).toBe(200)
    // Without the token this time: the request before must have signed the session itself in.
    expect((await me(visitor.headers)).statusCode).toBe(200)
    await server.app.inject({ method: 'POST', url: '/app/userself/logout', headers })
    // The token is sent again here. If signing out ended only the session, the token would open it
    // anew.
    expect((await me(headers)).statusCode).toBe(401)
    // The session that the token was fetched from is another one and stays signed in.
    expect((await me(user.headers)).statusCode).toBe(200)
  })

  it('ends every refresh token of the device that signs out, and none of another device', async () => {
    const user = await server.newUser()
    const elsewhere = await signIn(user.mobile)
    const tokenOf = async (caller: typeof elsewhere | typeof user) =>
      (await caller.post('/api/user-self/get-refresh-token')).data.refreshToken as string
    // Two tokens for the first device and one for the second, all of the same user.
    const [lost, kept, other] = [await tokenOf(user), await tokenOf(user), await tokenOf(elsewhere)]
    // The session has run out: the device goes on in a new one by its token.
    const { headers } = await server.visitor()
    // With no session given, the token has to do alone, which shows whether it is still good by
    // itself.
    const me = (refreshtoken: string, session = {}) =>
      server.app.inject({ url: '/app/userself/currentUserInfo', headers: { ...session, refreshtoken } })
    // Only `kept` is used in the new session. Signing out there must end `lost` as well, though
    // this session never saw it: both were given to the same device.
    expect((await me(kept, headers)).statusCode).toBe(200)
    await server.app.inject({ method: 'POST', url: '/app/userself/logout', headers })
    expect(await Promise.all([lost, kept, other].map(async (token) => (await me(token)).statusCode))).toEqual([401, 401, 200])
  })

  it('gives a session id that is signed out no second life', async () => {
    const user = await server.newUser()
    await user.post('/app/userself/logout')
    // The ended id is offered for renewal, and a fresh one must come back instead of the same.
    const { data } = await user.get('/api/user-login/get-subjectId', { subjectId: user.headers.subjectId })
    expect(data).toMatch(/^[0-9a-f]{56}$/)
    expect(data).not.toBe(user.headers.subjectId)
  })
})

it('keeps nothing of who never signs in, and takes only ids that it has made', async () => {
  const { db } = server
  // Compared with a count taken beforehand, as earlier tests have left sessions in the table.
  const before = await db.$count(session)
  const visitor = await server.visitor()
  await visitor.lookAtPicture()
  expect(await db.$count(session)).toBe(before)
  // Makes every picture code eleven minutes old, those of earlier tests included, so that the
  // clearing must leave the table empty.
  await db.update(pictureCode).set({ createTime: new Date(Date.now() - 11 * 60_000) })
  await clearOutdated(db)
  expect(await db.$count(pictureCode)).toBe(0)

  // Copied before the header is overwritten below, where its tail is needed.
  const { subjectId } = visitor.headers
  const sameId = async (id: string) => (await visitor.get('/api/user-login/get-subjectId', { subjectId: id })).data === id
  // The id is accepted although looking at the picture has added no session.
  expect(await sameId(subjectId)).toBe(true)
  // Only the first eight characters change. Length and form stay right, so the id can't be refused
  // for its looks.
  visitor.headers.subjectId = '0'.repeat(8) + subjectId.slice(8)
  expect(await sameId(visitor.headers.subjectId)).toBe(false)
  // `refused` gives status and message in one string; for a request that succeeds that is '200 '
  // with nothing after the space.
  expect(await visitor.refused('/api/user-login/loginByDemo')).toBe('400 页面已过期，请刷新后重试')
})

it('knows for 90 days what a user has opened', async () => {
  const { db } = server
  const { userId } = await server.newUser()
  const event = (action: string, days: number) => ({ userId, action, createTime: new Date(Date.now() - days * 86_400_000) })
  // One day on either side of the limit of 90.
  await db.insert(usageEvent).values([event('进入工资模块', 91), event('进入报表模块', 89)])
  await clearOutdated(db)
  // Reads the whole table, so an event left by another test would show up here too.
  expect(await db.select({ action: usageEvent.action }).from(usageEvent)).toEqual([{ action: '进入报表模块' }])
})

describe('registering', () => {
  it('makes one user of two registrations at once', async () => {
    const mobile = '13712345678'
    const callers = await Promise.all([server.visitor(), server.visitor()])
    // Each caller gets its own message code for the same number beforehand, so that only the two
    // registrations below meet.
    for (const caller of callers) {
      await caller.lookAtPicture()
      await caller.post('/app/index/ajax/random/mobile/register', { mobile, randomCode_image: code })
    }
    const answers = await Promise.all(
      callers.map((caller) => caller.post('/app/index/ajax/register/save', { mobile, mobileCode: code, password: 'lvcha27' })),
    )
    // Sorted, because either of the two may win.
    expect(answers.map(({ status }) => status).sort()).toEqual([200, 400])
    // Asks in the session of the winner, who is signed in by registering. The name given without
    // being asked for ends in the last four digits of the number.
    const { data } = await callers[answers[0].status === 200 ? 0 : 1].get('/app/userself/currentUserInfo')
    expect(data.user.userName).toBe('用户5678')
  })

  it('refuses a taken number, and a code after five wrong tries', async () => {
    const { mobile } = await server.newUser()
    const visitor = await server.visitor()
    await visitor.lookAtPicture()
    const ask = (number: string) => visitor.post('/app/index/ajax/random/mobile/register', { mobile: number, randomCode_image: code })
    expect((await ask(mobile)).msg).toBe('该手机号已经注册，请直接登录')
    const free = '13712340001'
    // Goes through with the same picture code that was sent with the taken number.
    expect((await ask(free)).status).toBe(200)
    const save = (mobileCode: string) => visitor.post('/app/index/ajax/register/save', { mobile: free, mobileCode, password: 'lvcha27' })
    // Sent at once, so tries that overlap must each be counted. If two were counted as one, the
    // right code below would still be accepted.
    await Promise.all(Array.from({ length: 5 }, () => save('0000')))
    expect((await save(code)).msg).toBe('短信验证码已失效，请重新获取')
  })
})

describe('the own account', () => {
  it('ends the other sessions with a new password, not the present one', async () => {
    const user = await server.newUser()
    const other = await signIn(user.mobile)
    expect(other.answer.status).toBe(200)
    const change = { passwordOld: 'lvcha27', passwordNew: 'new456' }
    // The wrong old password stands after the spread and so replaces the right one.
    expect((await user.post('/app/userself/ajax/update/password/save', { ...change, passwordOld: 'lvcha29' })).msg).toBe('原密码不正确')
    expect((await user.post('/app/userself/ajax/update/password/save', change)).status).toBe(200)
    expect((await other.get('/app/userself/currentUserInfo')).status).toBe(401)
    expect((await user.get('/app/userself/currentUserInfo')).status).toBe(200)
    // Without a second argument signIn sends the old password, which must no longer do.
    expect((await signIn(user.mobile)).answer.status).toBe(400)
    expect((await signIn(user.mobile, 'new456')).answer.status).toBe(200)
  })

  // A password change races with a token and with a sign-in. Whatever gets in just before the
  // change must be closed by it, and whatever comes after must be refused; both ways end in 401.
  it('leaves nobody signed in who was just coming in with a copied token or the old password', async () => {
    // Each round delays the token request by another 10 ms, from 0 to 70, to meet the change at
    // different moments.
    for (let round = 0; round < 8; round++) {
      const user = await server.newUser()
      const { refreshToken } = await user.ok('/api/user-self/get-refresh-token')
      const thief = await server.visitor()
      const withToken = { ...thief.headers, refreshtoken: String(refreshToken) }
      const ask = (headers: Record<string, string>) =>
        server.app.inject({ method: 'POST', url: '/api/user-self/get-refresh-token', headers })
      const [, stolen, guest] = await Promise.all([
        user.ok('/app/userself/ajax/update/password/save', { passwordOld: 'lvcha27', passwordNew: 'new456' }),
        setTimeout(round * 10).then(() => ask(withToken)),
        signIn(user.mobile),
      ])
      // If the token request was refused there is no new token, and the text 'undefined' is sent,
      // which must get 401 as well.
      const refreshtoken = String(stolen.json().data?.refreshToken)
      // The copied token, the token that was got with it, and the session that came in by the old
      // password.
      const left = [await ask(withToken), await ask({ refreshtoken }), await ask(guest.headers)]
      expect(left.map(({ statusCode }) => statusCode)).toEqual([401, 401, 401])
      expect((await user.get('/app/userself/currentUserInfo')).status).toBe(200)
    }
  })

  it('asks for the password before it gets another number or WeChat account, and tells the old number', async () => {
    const sent: string[][] = []
    const { sms, weChat } = server.services
    // Kept to be put back at the end, since later tests use the same services.
    const usual = sms.send
    sms.send = async (...message) => void sent.push(message)
    weChat.accountOf = async () => ({ unionId: 'union-b', nickname: '阿强' })
    const user = await server.newUser()
    await user.lookAtPicture()
    const mobileNew = '13712340009'
    await user.post('/app/index/ajax/random/mobile/update', { mobileOld: user.mobile, mobileNew, randomCode: code })
    // Asking for the code above may have sent a message itself. From here on only what the two
    // changes send is counted.
    sent.length = 0
    // Tries both changes in turn, first WeChat and then the number. Calling it twice with the same
    // message code shows that a wrong password doesn't use the code up.
    const take = async (password: string) => [
      await user.refused('/api/user-self/bind-wx-unionId', { wxCode: 'b', password }),
      await user.refused('/app/userself/ajax/update/mobile/save', { mobileOld: user.mobile, mobileNew, mobileCode: code, password }),
    ]
    expect(await take('lvcha28')).toEqual(['400 密码不正确', '400 密码不正确'])
    expect(sent).toEqual([])
    expect(await take('lvcha27')).toEqual(['200 ', '200 '])
    // Exactly one message, to the old number, with the middle of the new one hidden. Binding
    // WeChat sends none.
    expect(sent).toEqual([[user.mobile, expect.stringContaining('137****0009')]])
    sms.send = usual
  })

  it('is not taken by who knew its password, however closely a new one follows', async () => {
    const user = await server.newUser()
    const thief = await signIn(user.mobile)
    const change = (passwordOld: string, passwordNew: string) => ({ passwordOld, passwordNew })
    const path = '/app/userself/ajax/update/password/save'
    // Changes the password while the binding waits for its WeChat account. The password was right
    // when the request was sent, but is outdated before there is an account to store, so the
    // binding must compare once more when it writes.
    server.services.weChat.accountOf = async () => {
      await user.ok(path, change('lvcha27', 'new456'))
      return { unionId: 'union-thief', nickname: '阿强' }
    }
    expect(await thief.refused('/api/user-self/bind-wx-unionId', { wxCode: 'b', password: 'lvcha27' })).toBe('400 密码不正确')

    const other = await signIn(user.mobile, 'new456')
    // Two sessions replace the same password at once, with newer450 and newer451. The one that
    // comes second gives an old password that no longer holds, even if it was right when looked
    // at.
    const answers = [user, other].map((caller, index) => caller.refused(path, change('new456', `newer45${index}`)))
    expect((await Promise.all(answers)).toSorted()).toEqual(['200 ', '400 原密码不正确'])
  })

  it('takes no password that everybody knows', async () => {
    const user = await server.newUser()
    const known = ['a123456', 'Abc123456', 'QQ123456', 'woaini1314', '123456a', 'wang1988', '1Q2w3e4r']
    // The old password is right in each request, so a refusal can only be due to the new one. As
    // none is accepted, it stays right for the others.
    const answers = known.map((passwordNew) =>
      user.refused('/app/userself/ajax/update/password/save', { passwordOld: 'lvcha27', passwordNew }),
    )
    // Equal answers fall together in the set, so a single password that got through would add a
    // second entry.
    expect(new Set(await Promise.all(answers))).toEqual(new Set(['400 这个新密码太常见，容易被猜到，请换一个']))
  })

  it('is not deleted while it alone manages a company with others in it', async () => {
    const admin = await server.newCompany('鸿运商行')
    // The second member makes the difference: in the company below, whose manager is alone,
    // deleting the account is allowed.
    await server.newMember(admin.companyId)
    expect((await admin.post('/app/userself/userSelfDelete')).msg).toContain('鸿运商行')
    const alone = await server.newCompany()
    expect((await alone.post('/app/userself/userSelfDelete')).status).toBe(200)
    // The deleted number gets the same 400 as a wrong password.
    expect((await signIn(alone.mobile)).answer.status).toBe(400)
  })

  it('is left by visitors of the demonstration as they found it', async () => {
    const { companyId, userId, headers } = await server.newCompany()
    const [{ inviteCode }] = (await server.app.inject({ url: '/app/userself/currentUserInfo', headers })).json().data.companyList
    // Written straight into the table, so that the demonstration's user has a real invitation to
    // answer. Otherwise the refusal might only mean that there was none.
    const [{ inviteId }] = await server.db.insert(companyInvite).values({ companyId, userId: 18, inviteUserId: userId }).returning()
    const visitor = await server.visitor()
    await visitor.post('/api/user-login/loginByDemo')
    // The change of number below sends a picture code.
    await visitor.lookAtPicture()
    // Taken before the requests below, to be compared in full afterwards.
    const before = (await visitor.get('/app/userself/currentUserInfo')).data
    expect(before).toMatchObject({ user: { userId: 18 }, currentCompany: { companyId: 1, isAdmin: true } })

    // Path and fields of each change to try. A new route that changes something belongs in this
    // list, as nothing else here would notice that it is open to the demonstration.
    const mischief = {
      '/app/userself/ajax/update/info/save': { userName: '到此一游' },
      '/app/userself/ajax/update/password/save': { passwordOld: 'lvcha27', passwordNew: 'lvcha28' },
      '/app/index/ajax/random/mobile/update': { mobileOld: '13800000001', mobileNew: '13800000002', randomCode: code },
      '/app/userself/userSelfDelete': {},
      '/api/company/update': { companyId: 1, companyName: '到此一游', companyDomain: '零售' },
      '/api/company/create': { companyName: '到此一游', companyDomain: '零售', requestKey: 'k1' },
      '/api/user-self/exit-company': { companyId: 1 },
      '/api/user-self/create-company-invite': { inviteCode, inviteSm: '到此一游' },
      '/api/user-self/invite-allow-refuse': { inviteId, isAllow: 1 },
      '/api/employee/unbind-user': { companyId: 1, employeeId: 1 },
    }
    const answers = []
    for (const [path, fields] of Object.entries(mischief)) answers.push([path, (await visitor.post(path, fields)).msg])
    // Keys come in the same order as the entries above, and each path stands beside its message,
    // so a failure shows which one got through.
    expect(answers).toEqual(Object.keys(mischief).map((path) => [path, '演示账号不支持此操作']))
    expect((await visitor.get('/app/userself/currentUserInfo')).data).toEqual(before)
    // Looking around must go on working: entering the company and reading its settings are no
    // changes.
    expect((await visitor.post('/app/userself/enterCompany', { companyId: 1 })).status).toBe(200)
    expect((await visitor.post('/api/setting/dm-commons-list-all', { companyId: 1 })).status).toBe(200)
  })
})

describe('WeChat', () => {
  const accounts: Record<string, { unionId: string; nickname: string }> = { a: { unionId: 'union-a', nickname: '阿花' } }
  // Replaces whatever accountOf the tests above have left on the shared server.
  beforeAll(() => {
    server.services.weChat.accountOf = async (authorisation) => accounts[authorisation]
  })

  const registration = (mobile: string) => ({ unionId: 'union-a', mobile, mobileCode: code, userName: '阿花', password: 'lvcha27' })

  it('registers only the account that this session has shown to be its own', async () => {
    // This visitor knows the unionId and has a code for the number, but never signed in by WeChat
    // in this session. The unionId in the fields must not count as proof.
    const thief = await server.visitor()
    await thief.lookAtPicture()
    const mobile = '13712340002'
    await thief.post('/app/index/ajax/random/mobile/auto', { mobile, randomCode_image: code, checkWxId: 1 })
    const path = '/api/user-login/auto-register-login-by-wx-unionId-and-mobile'
    expect((await thief.post(path, registration(mobile))).msg).toBe('微信授权已失效，请重新登录')

    const owner = await server.visitor()
    // An account that belongs to nobody yet gets its unionId and nickname back, without a userId.
    // By this request the session has shown the account to be its own.
    expect((await owner.post('/api/user-login/login-by-wx-code', { code: 'a' })).data).toEqual({
      unionId: 'union-a',
      userInfo: { nickname: '阿花' },
    })
    await owner.lookAtPicture()
    await owner.post('/app/index/ajax/random/mobile/auto', { mobile, randomCode_image: code, checkWxId: 1 })
    expect((await owner.post(path, registration(mobile))).status).toBe(200)
    // A third session brings nothing but the WeChat code and is given a userId, so the
    // registration has tied the account to the user.
    expect((await (await server.visitor()).post('/api/user-login/login-by-wx-code', { code: 'a' })).data.userInfo.userId).toBeGreaterThan(
      1000,
    )
  })
})

describe('companies', () => {
  it('are entered by members only', async () => {
    const admin = await server.newCompany()
    const stranger = await server.newUser()
    expect((await stranger.post('/app/userself/enterCompany', { companyId: admin.companyId })).status).toBe(403)
    expect(
      (await stranger.post('/api/company/get-company-config', { companyId: admin.companyId, configCode: 'ccc_menu_jsons' })).status,
    ).toBe(403)
    const member = await server.newMember(admin.companyId, ['3011'])
    expect((await member.get('/app/userself/currentUserInfo')).data.currentCompany).toMatchObject({ isAdmin: false, permissions: ['3011'] })
    // Being a member with a permission isn't enough to change the company; that takes isAdmin.
    expect((await member.post('/api/company/update', { companyName: '别家' })).status).toBe(403)
  })

  it('take an application once, and bring back who left but not who manages alone', async () => {
    const admin = await server.newCompany()
    const { inviteCode } = (await admin.get('/app/userself/currentUserInfo')).data.companyList[0]
    const applicant = await server.newUser()
    const apply = () => applicant.post('/api/user-self/create-company-invite', { inviteCode, inviteSm: '我是小明' })
    // Sent together, so one of them must be refused even when neither sees the other's row at
    // first.
    expect((await Promise.all([apply(), apply()])).map(({ status }) => status).sort()).toEqual([200, 400])
    const [{ inviteId }] = (await applicant.post('/api/user-self/get-company-invite-list')).data
    // The applicant tries to accept the application it made itself. It is told that there is no
    // such invitation, as only the other side may decide.
    expect((await applicant.post('/api/user-self/invite-allow-refuse', { inviteId, isAllow: 1 })).msg).toBe('没有这条邀请')
    expect((await applicant.post('/api/user-self/revoke-company-invite', { inviteId })).status).toBe(200)
    // Revoking again is refused as already dealt with instead of succeeding twice.
    expect((await applicant.post('/api/user-self/revoke-company-invite', { inviteId })).msg).toBe('这条记录已经处理过了')

    const member = await server.newMember(admin.companyId, ['3011'])
    // There is another member, but no other manager, so the company would be left without one.
    expect((await admin.post('/api/user-self/exit-company')).msg).toContain('唯一的管理员')
    expect((await member.post('/api/user-self/exit-company')).status).toBe(200)
    expect((await member.get('/app/userself/currentUserInfo')).data).toMatchObject({ currentCompany: {}, companyList: [] })
    expect((await member.post('/api/user-self/recover-company')).status).toBe(200)
    // Coming back doesn't need a companyId; entering is a step of its own, after which the
    // permissions from before must be there again.
    await member.post('/app/userself/enterCompany')
    expect((await member.get('/app/userself/currentUserInfo')).data.currentCompany.permissions).toEqual(['3011'])
  })

  it('are created once by a request sent twice', async () => {
    const user = await server.newUser()
    const fields = { companyName: '双击商店', companyDomain: '零售', requestKey: 'a1b2' }
    // The same requestKey twice at once, as a double click would send it. Both must succeed with
    // one and the same company, so the second gets the first one's result and no error.
    const answers = await Promise.all([1, 2].map(() => user.post('/api/company/create', fields)))
    expect(answers[0].data.companyId).toBe(answers[1].data.companyId)
    // The same key with another name is no repetition. Answering with the first company would hide
    // that the second was never made.
    expect((await user.post('/api/company/create', { ...fields, companyName: '另一家' })).msg).toBe('这条记录已经保存过，请返回列表核对。')
    // Counts what the user really has, which equal ids in the answers alone don't prove.
    expect((await user.get('/app/userself/currentUserInfo')).data.companyList).toHaveLength(1)
  })
})
