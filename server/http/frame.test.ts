/*
 * Sends requests through the real frame and checks the `msg` that comes back, where an empty text
 * means that the request went through. All tests share one server with its database and services,
 * and several make small endpoints of their own on top of it, so that one rule can be tried
 * without a real screen's endpoint. What a test changes there (a replaced service, raised
 * counters) is still there for the next ones, so tests take new companies, sender names or
 * addresses, or put things back.
 */
import { EventEmitter } from 'node:events'
import { connect } from 'node:net'
import { PassThrough } from 'node:stream'
import { finished } from 'node:stream/promises'
import { setTimeout as sleep } from 'node:timers/promises'
import Fastify from 'fastify'
import { eq, like, sql } from 'drizzle-orm'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { goodsCodes } from '@/utils/goodsRights'
import { companyMember } from '../db/companies'
import { attempts, requestKey } from '../db/session'
import { startTestServer, type TestServer } from '../testing'
import { checkCode } from './checkCode'
import { post, type Endpoint } from './endpoint'
import { ids, whole } from './fields'
import { answerErrors, serve } from './frame'
import { Room } from './room'
import { countStored } from './stored'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

/** Puts the endpoints on a server of their own, and asks them for somebody. */
function serving(...endpoints: Endpoint[]) {
  // The app is new, but the database and services are those of the test server: a session begun
  // there is known here, and a service replaced there is replaced here too. `inject` needs no open
  // port.
  const app = Fastify()
  answerErrors(app)
  for (const endpoint of endpoints) serve(app, [''], server.db, server.services, endpoint)
  return async (headers: Record<string, string>, url: string, payload: object) =>
    (await app.inject({ method: 'POST', url, headers, payload })).json().msg as string
}

it('keeps the demonstration user from people and messages wherever an endpoint says nothing about it', async () => {
  const sent: string[] = []
  // Stays replaced for the rest of the file: numbers are noted down instead of being sent a
  // message.
  server.services.sms.send = async (mobile) => void sent.push(mobile)
  // By `declare`, the right 9011 gives `demo: false` and 8551 gives `demo: true`. So the first is
  // refused for writing, the second passes because it only reads, and the third is refused for its
  // message although the endpoint is open to the demonstration user.
  const endpoints = [
    post('/members/rename', { rights: ['9011'] }, ({ tx, company }) =>
      tx.update(companyMember).set({ userAlias: '路人' }).where(eq(companyMember.companyId, company.companyId)),
    ),
    post('/members/list', { rights: ['9011'] }, ({ tx }) => tx.$count(companyMember)),
    post('/payslips/send', { rights: ['8551'] }, ({ services }) => services.sms.send('13800000000', '工资已发')),
  ]
  const ask = serving(...endpoints)
  const visitor = await server.visitor()
  await visitor.post('/api/user-login/loginByDemo')
  const admin = await server.newCompany()
  // Drops whatever was sent while the visitor and the company were made, so that only the payslip
  // can show up below.
  sent.length = 0
  const answers = (headers: Record<string, string>, companyId: number) =>
    Promise.all(endpoints.map(({ path }) => ask(headers, path, { companyId })))
  const refused = '演示账号不支持此操作'
  expect(await answers(visitor.headers, 1)).toEqual([refused, '', refused])
  expect(sent).toEqual([])
  // The same three endpoints work for an ordinary administrator, so the refusals above come from
  // who asked and not from the endpoints.
  expect(await answers(admin.headers, admin.companyId)).toEqual(['', '', ''])
  expect(sent).toEqual(['13800000000'])
})

it('limits what one visitor writes into the demonstration company, not what is read there', async () => {
  const visitor = await server.visitor()
  await visitor.post('/api/user-login/loginByDemo')
  const write = (partnerName: string) => visitor.refused('/api/partner/create', { companyId: 1, partnerName })
  expect(await write('到此一游')).toBe('200 ')
  // Stands in for 500 real writes. An update reaches only rows that exist, so the write before it
  // has to come first.
  await server.db.update(attempts).set({ count: 1e6 }).where(like(attempts.of, 'demo %'))
  expect(await write('又来一游')).toBe('400 演示公司一小时内最多修改500次，请稍后再试')
  expect(await visitor.refused('/api/partner/list-for-setting', { companyId: 1 })).toBe('200 ')
  // The session stays the same and only the address changes: a new address has a count of its own.
  visitor.headers['x-forwarded-for'] = '10.0.0.1'
  expect(await write('又来一游')).toBe('200 ')
})

it('asks for the rights that a request calls for', async () => {
  const ask = serving(post('/goods', { rights: ({ menu }) => goodsCodes(menu, 1), body: { menu: whole('菜单') } }, () => {}))
  const { companyId } = await server.newCompany()
  const { headers } = await server.newMember(companyId, ['501321'])
  // One right, two answers: 501321 is among the codes for menu 2 and not for menu 3, so the rights
  // must be worked out from the body of each request.
  expect(await Promise.all([2, 3].map((menu) => ask(headers, '/goods', { companyId, menu })))).toEqual(['', '您没有这项操作的权限'])
})

it('refuses a check code that is not that of the record, one by one', async () => {
  const ask = serving(post('/read', { body: { ids: ids(), codes: checkCode('balance', 'ids') } }, () => {}))
  const { headers, companyId } = await server.newCompany()
  const [one, two] = [1, 2].map((id) => server.services.checkCodes.of('balance', id))
  const wrong = '校验码不正确，请返回列表重新打开'
  // Codes are matched to ids by position. Swapped, id 1 meets the code of 2; with one code, id 2
  // meets none; a code for `account` doesn't fit `balance`, though the id is the same. An empty
  // field skips the check. The codes stand in the comparison too, so that a failure names its
  // case.
  for (const [codes, msg] of [
    ['', ''],
    [`${one},${two}`, ''],
    [`${two},${one}`, wrong],
    [one, wrong],
    [server.services.checkCodes.of('account', 1), wrong],
  ])
    expect([codes, await ask(headers, '/read', { companyId, ids: '1,2', codes })]).toEqual([codes, msg])
})

it('says that it is outdated as soon as a newer server has changed the tables', async () => {
  const { headers, companyId } = await server.newCompany()
  const ask = serving(
    post('/gone', {}, ({ tx }) => tx.execute(sql`select gone from company`)),
    post('/wanted', {}, ({ tx }) => tx.execute(sql`insert into company default values`)),
  )
  const answers = () => Promise.all(['/gone', '/wanted'].map((path) => ask(headers, path, { companyId })))
  const { watch } = server.db
  // Both flags are still false and only `look` reports a change, so the answer can't come from the
  // flags alone: it takes a look after the failure.
  server.db.watch = { isSilent: false, isOutdated: false, look: async () => true }
  expect(await answers()).toEqual(Array(2).fill('正在更新，请稍后再试'))
  // With the real watch back, the same two failures are ordinary errors again.
  server.db.watch = watch
  expect(await answers()).toEqual(Array(2).fill('服务器出错了，请稍后再试'))
})

it('takes nothing apart that has more fields than any screen sends, whoever sends it', async () => {
  const msgOf = async (type: string, payload: string) => {
    const headers = { 'content-type': type }
    return (await server.app.inject({ method: 'POST', url: '/api/company/create', headers, payload })).json().msg as string
  }
  const tooMuch = '一次提交的内容太多了'
  // These 20,000 commas stand inside a text, which is cut out before counting. The request
  // therefore gets as far as the sign-in, and is refused only there.
  const texts = JSON.stringify({ companyName: ','.repeat(20_000) })
  // Exactly at the edge: `needFew` refuses at the 10,000th separator, while 9,999 would pass.
  expect(await msgOf('application/x-www-form-urlencoded', '0&'.repeat(10_000))).toBe(tooMuch)
  expect(await msgOf('application/json', `[${'0,'.repeat(10_000)}0]`)).toBe(tooMuch)
  expect(await msgOf('application/json', texts)).toBe('未登录')
  // A text that never ends, with 500,000 escaped quotes. The pattern has to take it as one piece;
  // starting again at each quote would keep the test from ending in time.
  expect(await msgOf('application/json', `"${'\\"'.repeat(500_000)}`)).toBe('提交的内容不正确')
})

it('keeps the answer of a request that is sent again only where it has changed something', async () => {
  const { companyId, ok } = await server.newCompany()
  const kept = () => server.db.$count(requestKey)
  // Counted after the company is made, since that may keep keys as well.
  const before = await kept()
  await ok('/api/partner/list-for-setting', { companyId, requestKey: 'a' })
  expect(await kept()).toBe(before)
  await ok('/api/partner/create', { partnerName: '老李', requestKey: 'b' })
  expect(await kept()).toBe(before + 1)
})

it('stores no more for a sender within the hour than a disk can bear', () => {
  const text = '0'.repeat(60e6)
  // Each call makes a new counter for the sender, so the sum has to outlive it: 60 million
  // characters pass once, and the second 60 million are refused. Reading costs nothing, even for a
  // sender who was just refused.
  const write = (sender: string, query = 'insert into "work_log"') => countStored(sender).logQuery(query, [text])
  write('one')
  expect(() => write('one')).toThrow('一小时内保存的内容太多了')
  write('one', 'select')
  write('other')
})

it('counts the rows that a sender has changed, however few words have changed them', async () => {
  const change = () =>
    server.db.askedBy({ sender: 'many' }).transaction(async (tx) => {
      // Each run makes 300,000 rows and changes them twice, with hardly any text sent. `on commit
      // drop` lets the second run use the same table name.
      await tx.execute(sql`create temporary table many on commit drop as select 1 as one from generate_series(1, 300000)`)
      for (const one of [2, 3]) await tx.execute(sql.raw(`update many set one = ${one}`))
    })
  await change()
  await expect(change()).rejects.toThrow('一小时内保存的内容太多了')
})

it('keeps no more in memory for a sender than it can bear, until he has taken his answers or is gone', async () => {
  const keep = (sender: string, size = 1) => {
    const [answer, connection] = [new PassThrough(), new EventEmitter()]
    const room = new Room(sender, answer, connection)
    room.keep(size)
    return { room, answer, connection }
  }
  const tooMuch = '同时处理的内容太多了'
  const { room, answer } = keep('one', 60e6)
  expect(() => keep('one')).toThrow(tooMuch)
  keep('other')
  // Being answered is not enough: the room is given back only when the answer has also been read
  // to its end.
  room.answered()
  expect(() => keep('one')).toThrow(tooMuch)
  await finished(answer.resume().end())
  const waiting = keep('one', 60e6)
  // The other way round, a closed connection frees nothing while the work still runs. Only
  // `answered` after it does.
  waiting.connection.emit('close')
  expect(() => keep('one')).toThrow(tooMuch)
  waiting.room.answered()
  keep('one')
})

it('refuses who asks for more at once than it can keep, though he sends nothing', async () => {
  const ask = async () => (await server.app.inject('/app/userself/currentUserInfo?subjectId=none')).json().msg as string
  // The set must hold both answers: some requests get as far as the sign-in, others are refused
  // before it, though none has a body.
  const answers = await Promise.all(Array.from({ length: 2600 }, ask))
  expect(new Set(answers)).toEqual(new Set(['未登录', '同时处理的内容太多了，请稍后再试']))
})

it('counts what arrives, not what is announced, for who sends it, and nothing for who asks whether it is ready', async () => {
  // A real port, because `inject` can't leave a body half sent.
  const port = new URL(await server.app.listen({ port: 0, host: '127.0.0.1' })).port
  const owner = await server.newUser()
  const { data } = await owner.post('/api/user-self/get-refresh-token')
  // Without a session, this token says for this request alone who sends it.
  const { statusCode } = await server.app.inject({ url: '/app/userself/currentUserInfo', headers: { refreshtoken: data.refreshToken } })
  expect(statusCode).toBe(200)

  const msgOf = async (path: string, from = '10.5.0.1') => {
    const { body } = await server.app.inject({ url: path, headers: { 'x-forwarded-for': from } })
    // An answer without a body, such as the 204 of `/api/ready`, gives the empty text as well.
    return body && (JSON.parse(body).msg as string)
  }
  const sendForms = (count: number, arriving: number) =>
    Array.from({ length: count }, () => {
      // Connections may break when the server or the test ends them; without a listener, that
      // error would end the test run.
      const socket = connect(Number(port), '127.0.0.1').on('error', () => {})
      socket.write('POST /api/user-login/loginByDemo HTTP/1.1\r\nHost: a\r\nX-Forwarded-For: 10.5.0.1\r\n')
      // The body stays shorter than its announced 999,000 bytes, so the request never completes
      // and what has arrived stays in memory.
      socket.write(`Content-Type: application/json\r\nContent-Length: 999000\r\n\r\n${' '.repeat(arriving)}`)
      return socket
    })
  const sockets = sendForms(60, 1)
  // Gives the forms time to arrive. They announce about 60 million bytes together but bring 60, so
  // the next request must still pass.
  await sleep(300)
  expect(await msgOf('/api/user-login/get-subjectId')).toBe('')
  sockets.push(...sendForms(60, 990_000))
  const many = () => Promise.all(Array.from({ length: 200 }, () => msgOf('/api/user-login/get-subjectId')))
  // Now 60 times 990,000 bytes, 59.4 million, are on their way. The 200 requests at once come on
  // top of them, and are repeated until the bytes have arrived.
  await expect.poll(many, { timeout: 20_000 }).toContain('同时处理的内容太多了，请稍后再试')
  expect(await msgOf('/api/ready')).toBe('')
  expect(await msgOf('/api/user-login/get-subjectId', '10.5.0.2')).toBe('')
  for (const socket of sockets) socket.destroy()
  // The server learns of the closed connections a little later, so this too is asked until the
  // room is free again.
  await expect.poll(many, { timeout: 20_000 }).not.toContain('同时处理的内容太多了，请稍后再试')
})
