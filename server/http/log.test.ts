/*
 * Checks what gets into the log, both for requests and for a gateway that fails. The logger writes
 * into an array that both tests share, so each empties it before it acts. The requests go to an
 * app of its own, which has this logger but the database and services of the test server, so that
 * sessions made there are valid here.
 */
import { createServer } from 'node:http'
import { type AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { pino } from 'pino'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { createSms } from '../adapters/sms'
import { createApp } from '../app'
import { companyMember } from '../db/companies'
import { startTestServer, testCode, type TestServer } from '../testing'
import { post } from './endpoint'
import { serve } from './frame'

const lines: Record<string, unknown>[] = []
/**
 * Without base and timestamp, pino leaves out the process, the host and the time, which differ
 * from run to run.
 */
const log = pino({ base: undefined, timestamp: false }, { write: (line) => void lines.push(JSON.parse(line)) })

let server: TestServer
let app: Awaited<ReturnType<typeof createApp>>
beforeAll(async () => {
  server = await startTestServer()
  app = await createApp(server.db, { ...server.services, log })
  // The caller is a member of this company already, so the insert breaks the primary key, which
  // gives a fault that comes from the database.
  const joinAgain = post('/join/again', {}, ({ tx, userId, company: { companyId } }) =>
    tx.insert(companyMember).values({ companyId, userId }),
  )
  serve(app, [''], server.db, server.services, joinAgain)
})
afterAll(async () => {
  await app.close()
  await server.stop()
})

it('says who asked, why it was refused, and what was removed, with nothing else that was sent', async () => {
  const { headers, companyId, userId, mobile, lookAtPicture } = await server.newCompany()
  const caller = { ip: '127.0.0.1', userId, companyId }
  const logged = async (url: string, payload: object | string) => {
    lines.length = 0
    const asJson = { ...headers, 'content-type': 'application/json' }
    await app.inject({ method: 'POST', url: `${url}?secret`, headers: asJson, payload })
    // What varies is taken off, so the rest can be compared whole. One request must leave exactly
    // one line, and its path must have lost "?secret".
    const [{ level: _level, reqId: _reqId, method: _method, ms: _ms, path, ...reason }, ...others] = lines
    expect([path, others]).toEqual([url, []])
    return reason
  }
  const partner = '/api/partner/create'
  const refused = { status: 400, ...caller }
  expect(await logged(partner, { companyId, partnerName: '甲' })).toEqual({ status: 200, ...caller })
  expect(await logged(partner, { companyId, partnerName: '' })).toEqual({ ...refused, msg: '对方单位名称不能为空' })
  // Fields are noted if their name ends in id or ids and they hold integers, so dmPartnerId is
  // kept and the text in note is not.
  expect(await logged('/api/partner/remove', { companyId, dmPartnerId: 7, note: '甲' })).toMatchObject({ removed: { dmPartnerId: 7 } })
  // The body fails to parse before the handler looks for the caller, so neither userId nor
  // companyId is known.
  expect(await logged(partner, '{"partnerName":"甲')).toEqual({
    status: 400,
    ip: caller.ip,
    msg: '提交的内容不正确',
    fault: 'FST_ERR_CTP_INVALID_JSON_BODY',
  })
  const signIn = { mobile, password: 'wrong123', randomImgCode: testCode }
  await lookAtPicture()
  // The userId comes from the session in the headers, not from the mobile number. No companyId was
  // sent, so none is logged.
  expect(await logged('/api/user-login/loginByMobile', signIn)).toEqual({
    status: 400,
    ip: caller.ip,
    userId,
    msg: '手机号码或密码不正确',
  })
  const msg = '同样的记录已经存在，请刷新后再试'
  expect(await logged('/join/again', { companyId })).toEqual({ ...refused, msg, fault: '23505 company_member_company_id_user_id_pk' })
  // Leaving a company doesn't count as a removal, as the path has none of the words that
  // noteRemoval looks for: an extra "removed" would fail here.
  expect(await logged('/api/user-self/exit-company', { companyId })).toEqual({ status: 200, ...caller })
})

it('says what a gateway answered, without the code in it', async () => {
  // It sends back what it was sent, so the number and the code would reach the log if they weren't
  // blotted out.
  const gateway = createServer(async (request, response) => {
    response.statusCode = 503
    response.end(`no money left for ${await text(request)}`)
  })
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await new Promise<void>((resolve) => gateway.listen(0, '127.0.0.1', resolve))
  const smsUrl = `http://127.0.0.1:${(gateway.address() as AddressInfo).port}`
  lines.length = 0
  await expect(createSms({ ...server.settings, smsUrl }, log).send('13800000000', '验证码123456')).rejects.toThrow('短信发送失败')
  gateway.close()
  expect(lines).toMatchObject([{ level: 40, status: 503, answer: 'no money left for {"mobile":"…","text":"…"}' }])
})
