/*
 * Sends pay statements through a replaced gateway and checks who gets one, who is left out and
 * what is counted. A send request is answered before the messages are through, so the results are
 * polled with vi.waitFor. The tests share one server, and its gateway and monthly limit stay as
 * the last test set them; each test therefore sets what it depends on and works in a company of
 * its own. The last test calls the sending functions directly, to give them a database that fails
 * for a while.
 */
import { setTimeout } from 'node:timers/promises'
import { sql } from 'drizzle-orm'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import type { SalaryDetail, SalarySmsStatus } from '@/api/salary'
import { prepareStatements, sendStatements } from '../../books/salary/messages'
import { salarySms } from '../../db/salary'
import { startTestServer, type TestMember, type TestServer } from '../../testing'
import { salaryCompany } from '../../testing/salaryCompany'

let server: TestServer

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

it('sends each statement once, and gives back what the gateway refuses', async () => {
  const { sheetOf, rowsOf, pay, ok, refusedTo } = await salaryCompany(server)
  const mobiles = ['13900000001', '13900000002', '']
  const salaryMainId = await sheetOf(['张三', '李四', '王五'].map((name, index) => pay(name, '1000.5', { smsMobile: mobiles[index] })))
  const rows = await rowsOf(salaryMainId)
  await ok('/api/salary/update-gzt-bzu', { salaryMainId, gztBzu: '有问题请找财务' })

  const text = '【小店】张三，2026-03实发工资1000.50元。有问题请找财务'
  // The false name and amount in the request must not reach the text, which is made from the
  // stored row.
  const asked = { salaryMainId, salaryDetailId: rows[0].salaryDetailId, employeeName: '别人', sfgz: '1' }
  expect(await ok('/api/salary/sms-preview', asked)).toMatchObject({ smsDemo: text, salaryMain: { ffgztBzu: '有问题请找财务' } })

  const sent: string[] = []
  // The gateway fails for the second number only. The third row has no number and never gets this
  // far.
  server.services.sms.send = async (mobile, words) => {
    if (mobile === mobiles[1]) throw new Error('no such number')
    await Promise.resolve(sent.push(`${mobile} ${words}`))
  }
  const sending = { salaryMainId, salaryDetailIds: rows.map(({ salaryDetailId }) => salaryDetailId).join(), requestKey: 'one' }
  // Both requests carry the same key and both succeed, yet the text goes out once, as the list of
  // sent messages shows below.
  expect(await Promise.all([refusedTo('sms-send', sending), refusedTo('sms-send', sending)])).toEqual(['200 ', '200 '])
  await vi.waitFor(async () => {
    const status = await ok<SalarySmsStatus[]>('/api/salary/sms-send-status-read')
    expect(status.map((row) => `${row.employeeName} ${row.status}`)).toEqual(['张三 已发送', '李四 发送失败', '王五 无手机号'])
  })
  expect(sent).toEqual([`${mobiles[0]} ${text}`])
  expect((await rowsOf(salaryMainId)).map(({ smsTime }) => smsTime !== '')).toEqual([true, false, false])
  expect(await ok('/api/company-order/get-sms-ye')).toBe(99)
})

it('counts pay as not told of once it is another amount, also while the message is on its way', async () => {
  const { sheetOf, rowsOf, pay, ok } = await salaryCompany(server)
  const salaryMainId = await sheetOf(['张三', '李四', '王五'].map((name, nr) => pay(name, '3000', { smsMobile: `1390000000${nr}` })))
  // The row is read afresh for each change, so one edit doesn't undo another.
  const change = async (at: number, fields: object) => ok('/api/salary/detail-update', { ...(await rowsOf(salaryMainId))[at], ...fields })
  // smsTimes runs parallel to the ids and tells the server which earlier sendings the user had
  // seen.
  const send = async (rows: SalaryDetail[]) =>
    ok<{ leftOut: object[] }>('/api/salary/sms-send', {
      salaryMainId,
      salaryDetailIds: rows.map(({ salaryDetailId }) => salaryDetailId).join(),
      smsTimes: rows.map(({ smsTime }) => smsTime).join(),
    })
  // The pay of the third row changes while its own message is being sent. The message then states
  // an old amount, so the row must not count as told afterwards.
  server.services.sms.send = async (mobile) => {
    if (mobile.endsWith('2')) await change(2, pay('王五', '2000'))
  }
  await send(await rowsOf(salaryMainId))
  const told = async () => (await rowsOf(salaryMainId)).map(({ smsTime }) => smsTime !== '')
  await vi.waitFor(async () => expect(await told()).toEqual([true, true, false]))
  const read = await rowsOf(salaryMainId)
  await change(0, pay('张三', '2000'))
  // A change of department leaves the amount alone, so the second row still counts as told.
  await change(1, { deptName: '财务部' })
  expect(await told()).toEqual([false, true, false])
  // The request still carries the time that the raise or cut has since cleared. An outdated time
  // of this kind doesn't keep the row from being sent again.
  expect(await send([read[0]])).toEqual({ leftOut: [] })
})

it('sends all that are ticked or none, and no more in a month than the companies of one founder may', async () => {
  server.settings.paySlipsPerMonth = 3
  server.services.sms.send = async () => {}
  const { admin, sheetOf, rowsOf, pay, ok, refusedTo } = await salaryCompany(server)
  const people = [1, 2, 3, 4].map((nr) => pay(`员工${nr}`, '1000', { smsMobile: `1390000000${nr}` }))
  const sheets = [await sheetOf(people), await sheetOf(people)]
  const send = async (salaryMainId: number, count: number) => {
    const rows = (await rowsOf(salaryMainId)).slice(0, count)
    return refusedTo('sms-send', { salaryMainId, salaryDetailIds: rows.map(({ salaryDetailId }) => salaryDetailId).join() })
  }
  // Four are asked for and three are left, so none goes out. The remainder in the next step
  // confirms it: 3 - 2 = 1.
  expect(await send(sheets[0], 4)).toBe('400 余额不足!本月还可以发送3条。')
  let answers: Promise<string>[] = []
  // A share lock lets others read the table but holds up their writes until the transaction ends.
  await server.db.transaction(async (tx) => {
    // Neither notes what it sends before both have had time to count.
    await tx.execute(sql`lock table ${salarySms} in share mode`)
    // The requests are started but not awaited inside the transaction: they wait for its lock, and
    // it would then wait for them for ever.
    answers = sheets.map((salaryMainId) => send(salaryMainId, 2))
    await setTimeout(500)
  })
  // Either may win, hence the sorting. The winner sends 2 of 3, and the other finds 1 left for its
  // 2.
  expect((await Promise.all(answers)).sort()).toEqual(['200 ', '400 余额不足!本月还可以发送1条。'])

  const { companyId } = await admin.ok('/api/company/create', { companyName: '分店', companyDomain: '零售' })
  // A second company of the same founder draws on the same allowance and so has just the one left.
  expect(await ok('/api/company-order/get-sms-ye', { companyId })).toBe(1)
  // No month has more than 31 days, so 32 days back is in an earlier month on whatever day the
  // test runs.
  await server.db.update(salarySms).set({ createTime: new Date(Date.now() - 32 * 86_400_000) })
  expect(await ok('/api/company-order/get-sms-ye', { companyId })).toBe(3)
})

it('leaves out whose statement is on its way or went out unseen, and gives up what no server sends any more', async () => {
  server.settings.paySlipsPerMonth = 100
  const { admin, sheetOf, rowsOf, pay, refusedTo } = await salaryCompany(server)
  const other = await server.newMember(admin.companyId, ['8551'])
  const names = ['甲', '乙', '丙', '丁', '戊', '己', '庚']
  const salaryMainId = await sheetOf(names.map((name, nr) => pay(name, '1000', { smsMobile: `1390000000${nr}` })))
  const rows = await rowsOf(salaryMainId)
  // Without given times, each row gets an empty one, meaning that the user has seen no earlier
  // sending; three rows give ',,'.
  const asked = (chosen: string, smsTimes?: string) => {
    const ids = rows.filter(({ employeeName }) => chosen.includes(employeeName)).map(({ salaryDetailId }) => salaryDetailId)
    return { salaryMainId, salaryDetailIds: ids.join(), smsTimes: smsTimes ?? ids.map(() => '').join() }
  }
  /** Names who is left out. */
  const send = async (member: TestMember, chosen: string) =>
    (await member.ok<{ leftOut: SalaryDetail[] }>('/api/salary/sms-send', asked(chosen))).leftOut.map((row) => row.employeeName).join('')
  const became = async (member = admin) =>
    (await member.ok<SalarySmsStatus[]>('/api/salary/sms-send-status-read')).map((sent) => sent.employeeName + sent.status).join()

  const sent: string[] = []
  let answer = () => {}
  // The promise runs its function at once, so answer is the real resolver before any message can
  // wait for it.
  const answered = new Promise<void>((resolve) => (answer = resolve))
  server.services.sms.send = async (_, text) => {
    // The sender '【小店】' takes up four characters, so the fifth is the one-character name.
    sent.push(text.slice(4, 5))
    await answered
  }
  await send(admin, '甲乙丙丁戊己')
  // Those already on their way are left out and named, while the seventh, which nobody had sent,
  // goes out.
  expect(await send(other, '甲己庚')).toBe('甲己')
  const refusal = '400 所选的工资条已发出或正在发送，请刷新后查看'
  // When leaving out would leave nobody, the request is refused instead of answered with an empty
  // success.
  expect(await refusedTo('sms-send', asked('甲'))).toBe(refusal)

  // Makes the messages look untouched for 61 seconds, as if the server sending them had died. The
  // next read of the status then reports them as failed.
  await server.db.update(salarySms).set({ changeTime: new Date(Date.now() - 61_000) })
  expect(await became()).toBe('甲发送失败,乙发送失败,丙发送失败,丁发送失败,戊发送失败,己发送失败')
  answer()
  // Five were already with the gateway, and its late answer corrects their status to sent. The
  // sixth had not got that far when it was given up, and it is not sent afterwards, as the list of
  // sent texts shows.
  await vi.waitFor(async () => expect(await became()).toBe('甲已发送,乙已发送,丙已发送,丁已发送,戊已发送,己发送失败'))
  expect(sent.toSorted()).toEqual([...'甲乙丙丁戊庚'].toSorted())

  // The first has gone out without this member having seen it, so it is left out. The sixth never
  // went out and can be sent now.
  expect(await send(other, '甲己')).toBe('甲')
  await vi.waitFor(async () => expect(await became(other)).toBe('己已发送'))
  expect(await refusedTo('sms-send', asked('己'))).toBe(refusal)
  const [{ smsTime }] = await rowsOf(salaryMainId)
  // With the time of the earlier sending in the request, the user evidently knows of it, and
  // sending again is allowed.
  expect(await refusedTo('sms-send', asked('甲', smsTime))).toBe('200 ')
})

it('notes what has gone out as soon as the database is back, so that nobody gets it twice', async () => {
  const { admin, sheetOf, rowsOf, pay, ok } = await salaryCompany(server)
  const salaryMainId = await sheetOf(['甲', '乙'].map((name) => pay(name, '1000', { smsMobile: '13900000001' })))
  const ids = (await rowsOf(salaryMainId)).map(({ salaryDetailId }) => salaryDetailId)
  const { messages } = await prepareStatements(await server.memberOf(admin), salaryMainId, ids)
  const sent: string[] = []
  let isAway = false
  // Everything but transaction is inherited from the real database, so only transactions fail
  // while isAway is set.
  const db = Object.create(server.db, {
    transaction: { value: (work: never) => (isAway ? Promise.reject(new Error('away')) : server.db.transaction(work)) },
  }) as typeof server.db
  const send = async (_: string, text: string) => {
    sent.push(text)
    // The connection drops as soon as a message is out, just before that can be noted.
    isAway = true
  }
  // Not awaited yet, because the notes can't be written until the database is back further down.
  const sending = sendStatements(db, { sms: { send } }, messages)
  await vi.waitFor(() => expect(sent).toHaveLength(2))
  isAway = false
  await sending
  const became = await ok<SalarySmsStatus[]>('/api/salary/sms-send-status-read')
  // Both count as sent although their first notes failed. Otherwise they would look unsent and
  // could go out a second time.
  expect(became.map(({ status }) => status)).toEqual(['已发送', '已发送'])
})
