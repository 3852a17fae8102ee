/*
 * Tests that the limits on sign-ins, messages and registrations stop strangers without shutting
 * out an account's owner. The tests drive one started server through callers with an address and a
 * session of their own, and read codes from the database or from the replaced sms.send. Instead of
 * waiting for time to pass, they change or delete rows of attempts. Those rows are shared, so
 * addresses and numbers differ from test to test.
 */
import { eq, like } from 'drizzle-orm'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { createApp, createServices } from '../../app'
import { createUser } from '../../books/people/users'
import { attempts, pictureCode } from '../../db/session'
import { networkOf } from '../../http/attempts'
import { hashPassword, tokenHash } from '../../http/secrets'
import { startTestServer } from '../../testing'

/** Without a test code, limits are what they are for everybody. */
let server: Awaited<ReturnType<typeof startTestServer>>
/**
 * Numbers in the order in which messages went out, so the length counts the messages.
 */
const sent: string[] = []
/**
 * Holds the last code sent to each number; a later message to the same number replaces it.
 */
const codes: Record<string, string> = {}
beforeAll(async () => {
  // The hourly total is set to 50 so that the message test can use it up.
  server = await startTestServer({ testCode: undefined, smsPerHour: 50 })
  server.services.sms.send = async (mobile, text) => {
    sent.push(mobile)
    codes[mobile] = /\d{6}/.exec(text)![0]
  }
})
afterAll(() => server.stop())

/** Somebody at an address, who can read pictures. */
async function caller(remoteAddress: string, app = server.app) {
  // The subjectId is the caller's session. The database knows it only by its hash, which is why
  // the picture is looked up by tokenHash.
  const { data: subjectId } = (await app.inject({ url: '/api/user-login/get-subjectId', remoteAddress })).json()
  async function readPicture() {
    await app.inject({ url: '/common/random/ajax/image', query: { subjectId }, remoteAddress })
    const [{ code }] = await server.db
      .select()
      .from(pictureCode)
      .where(eq(pictureCode.sessionHash, tokenHash(subjectId)))
    return code
  }
  // Answers with the message alone; an empty one stands for success in the expectations below.
  const post = async (url: string, payload: object): Promise<string> =>
    (await app.inject({ method: 'POST', url, headers: { subjectId }, payload, remoteAddress })).json().msg
  const askForCode = async (mobile: string, purpose = 'register') =>
    post(`/app/index/ajax/random/mobile/${purpose}`, { mobile, randomCode_image: await readPicture() })
  return {
    post,
    askForCode,
    /** Whoever has signed in goes on to work there. */
    work: () => app.inject({ url: '/app/userself/currentUserInfo', headers: { subjectId }, remoteAddress }),
    // A picture code that is given goes out as it is, even a wrong one; otherwise a new picture is
    // fetched and read.
    signIn: async (mobile: string, password: string, randomImgCode?: string) =>
      post('/api/user-login/loginByMobile', { mobile, password, randomImgCode: randomImgCode ?? (await readPicture()) }),
  }
}

/**
 * Starts all the work at once, so the counting is also tried with requests that overlap. The
 * answers keep the order of the indexes.
 */
const times = <T>(count: number, work: (index: number) => Promise<T>) =>
  Promise.all(Array.from({ length: count }, (_, index) => work(index)))

it('closes an account to the address that guesses its password, not to its owner', { timeout: 60_000 }, async () => {
  const mobile = '13800000001'
  await createUser(server.db, { mobile, passwordHash: await hashPassword('lvcha27'), userName: '小明' })
  const [guesser, owner] = [await caller('10.0.0.1'), await caller('10.0.0.2')]
  // Thirty sign-ins with a wrong picture code must not count as password guesses: the right
  // password still works afterwards.
  await times(30, () => guesser.signIn(mobile, 'lvcha28', 'wrong'))
  expect(await guesser.signIn(mobile, 'lvcha27')).toBe('')

  for (let guess = 0; guess < 20; guess++) expect(await guesser.signIn(mobile, `guess${guess}`)).toBe('手机号码或密码不正确')
  const closed = '密码错误次数太多，请明天再试，或者通过“忘记密码”重新设置'
  expect(await guesser.signIn(mobile, 'lvcha27')).toBe(closed)
  expect(await owner.signIn(mobile, 'lvcha27')).toBe('')
  await owner.work()

  // Many addresses together have a limit, too, but for those where the owner has been.
  await server.db.update(attempts).set({ count: 500 })
  expect(await (await caller('10.0.0.3')).signIn(mobile, 'lvcha27')).toBe(closed)
  // Only the rows of this one address go. The others stay at 500, so getting in shows that the
  // common limit does not apply here.
  await server.db.delete(attempts).where(like(attempts.of, '% from 10.0.0.2'))
  expect(await (await caller('10.0.0.2')).signIn(mobile, 'lvcha27')).toBe('')

  // What was counted while the clock was a month ahead is over.
  await server.db.update(attempts).set({ endTime: new Date(Date.now() + 30 * 86_400_000) })
  expect(await (await caller('10.0.0.3')).signIn(mobile, 'lvcha27')).toBe('')
})

it('replaces a forgotten password, whatever strangers ask for and try', async () => {
  const mobile = '13800000002'
  const passwordHash = await hashPassword('lvcha27')
  await createUser(server.db, { mobile, passwordHash, userName: '小红' })
  const owner = await caller('10.0.3.1')
  await owner.signIn(mobile, 'lvcha27')
  // Working here makes the address known as the owner's, which the request for a code further down
  // relies on.
  await owner.work()
  await server.db.update(attempts).set({ count: 1000 })

  // Twelve are more than the five messages an hour that a number may get. The counts by the minute
  // are deleted after each, or they would refuse the next stranger first.
  const strangers = await times(12, (index) => caller(`10.0.4.${index}`))
  for (const stranger of strangers) {
    await stranger.askForCode(mobile, 'forget')
    await server.db.delete(attempts).where(like(attempts.of, '% a minute'))
  }
  // Others behind his address have used up what it has.
  const neighbour = await caller('10.0.3.1')
  await neighbour.askForCode('13900000099')
  await server.db.update(attempts).set({ count: 1000 }).where(eq(attempts.of, 'sms from 10.0.3.1'))
  expect(await neighbour.askForCode('13900000098')).toContain('验证码发送次数太多')
  const forgetful = await caller('10.0.3.1')
  // A new session at the same address gets its code although the address is used up: on a known
  // network the messages are counted by user and not by address.
  expect(await forgetful.askForCode(mobile, 'forget')).toBe('')
  const reset = { mobile, mobileCode: codes[mobile], password: 'lvcha27' }
  // The strangers send the right code, but it belongs to the session that asked for it, so it is
  // of no use in theirs.
  for (const stranger of strangers) expect(await stranger.post('/app/index/ajax/forget/save', reset)).toContain('短信验证码')
  expect(await forgetful.post('/app/index/ajax/forget/save', reset)).toBe('')
})

it('registers a number three times in a month, whatever becomes of its accounts', async () => {
  const mobile = '13800000003'
  const answers = []
  for (let time = 0; time < 4; time++) {
    // Clears only the counts of messages, so that each round gets its code while the registrations
    // go on being counted.
    await server.db.delete(attempts).where(like(attempts.of, 'sms%'))
    const { askForCode, post } = await caller('10.0.5.1')
    await askForCode(mobile)
    answers.push(await post('/app/index/ajax/register/save', { mobile, mobileCode: codes[mobile], password: 'lvcha27' }))
    await post('/app/userself/userSelfDelete', {})
  }
  expect(answers).toEqual(['', '', '', '这个手机号近期注册次数太多，请一个月后再试'])
})

it('sends messages within limits for a number, an address and all, on two servers together', async () => {
  await server.db.delete(attempts)
  sent.length = 0
  // The second server has services of its own and shares only the database, the settings and the
  // replaced sms, so the two can agree on a count only through the database.
  const services = { ...(await createServices(server.db, server.settings)), sms: server.services.sms }
  const apps = [server.app, await createApp(server.db, services)]
  // Thirty colleagues behind one address begin on the same morning, and some of them ask again.
  const callers = await times(45, (index) => caller('10.0.1.1', apps[index % 2]))
  const answers = await times(45, (index) => callers[index].askForCode(String(13900000000 + index)))
  const tooMany = '验证码发送次数太多，请稍后再试'
  // An address may ask for 40 messages an hour: of 45 requests 5 are refused.
  expect(answers.filter((answer) => answer === tooMany)).toHaveLength(5)
  expect(sent).toHaveLength(40)

  const mobile = '13700000000'
  const another = await caller('10.0.1.2')
  const answersOfNumber = []
  for (let minute = 0; minute < 6; minute++) {
    answersOfNumber.push(await another.askForCode(mobile))
    if (minute === 0) expect(await another.askForCode(mobile)).toBe('验证码发送太频繁，请一分钟后再试')
    await server.db.delete(attempts).where(like(attempts.of, '% a minute'))
  }
  expect(answersOfNumber).toEqual(['', '', '', '', '', tooMany])

  const more = await times(6, async (index) => (await caller(`10.0.2.${index}`)).askForCode(String(13600000000 + index)))
  expect(more.filter((answer) => answer === '')).toHaveLength(5)
  // 40 from the first address, 5 to the one number and 5 of the last six make 50, the total for an
  // hour.
  expect(sent).toHaveLength(50)

  // Those who have an account have an allowance of their own.
  await createUser(server.db, { mobile: '13500000000', userName: '小刚' })
  expect(await (await caller('10.0.2.9')).askForCode('13500000000', 'forget')).toBe('')
  await apps[1].close()
})

// An IPv6 address counts by its first 56 bits, three groups and the upper half of the fourth: a107
// and a1ff both become a1. The zeros behind '::' are filled in first. An IPv4 address counts
// whole.
it.each([
  ['2001:db8:0:a107:1:2:3:4', '2001:db8:0:a1'],
  ['2001:db8:0:a1ff::1', '2001:db8:0:a1'],
  ['2001:db8::7:1:2:3', '2001:db8:0:0'],
  ['::1', '0:0:0:0'],
  ['10.0.0.1', '10.0.0.1'],
])('counts %s as %s', (address, network) => expect(networkOf(address)).toBe(network))
