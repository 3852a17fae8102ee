/*
 * Runs the reminders of two servers side by side against one database, with a gateway that only
 * collects the messages and a clock that the test sets. It follows three members through two days:
 * one sees all, one only his own records, and one has declined the notices.
 */
import dayjs from 'dayjs'
import { and, eq } from 'drizzle-orm'
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest'
import { companyMember } from '../../db/companies'
import { user } from '../../db/session'
import { startTestServer, type TestServer } from '../../testing'
import { debtCompany } from '../../testing/debtCompany'
import { reminderOfDebts } from './reminders'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterEach(() => void vi.useRealTimers())
afterAll(() => server.stop())

/**
 * Only Date is faked, so that timers, which the database and server may need, go on. The day
 * counts from the clock as it stands, faked or not.
 */
const at = (daysLater: number, hour: number) => {
  const now = dayjs().startOf('day').add(daysLater, 'day').hour(hour).toDate()
  vi.useFakeTimers({ toFake: ['Date'], now })
}
const day = (daysLater: number) => dayjs().add(daysLater, 'day').format('YYYY-MM-DD')

it('tells who wants to know what is due soon, once for each due date, whichever server does it', async () => {
  const { admin, ok, owe, payable, inDollars } = await debtCompany(server)
  const { companyId } = admin
  const clerk = await server.newMember(companyId, ['4011'])
  const silent = await server.newMember(companyId)
  for (const { userId } of [admin, clerk, silent]) {
    const [allowWxmsg, agreeWxmsg] = ['{"shouldInc":"1"}', JSON.stringify({ shouldInc: userId === silent.userId ? '0' : '1' })]
    await server.db
      .update(user)
      .set({ wxUnionId: `union-${userId}` })
      .where(eq(user.userId, userId))
    await server.db
      .update(companyMember)
      .set({ allowWxmsg, agreeWxmsg })
      .where(and(eq(companyMember.companyId, companyId), eq(companyMember.userId, userId)))
  }
  await admin.configure('ccc_should_inc_pay_jsons', { notice_inc_days: '3', inc_query_self: 1 })
  const { dmPartnerId } = await ok('/api/partner/create', { partnerName: '文具厂' })
  const [soon, later] = [day(3), day(4)]
  await owe({ ...inDollars, shouldRq: soon, shouldJe: '1000', dmPartnerId })
  // The admin is told of one merged record of 70, but the clerk, who sees only his own, of his
  // part of 50.
  const merged = [await owe({ shouldRq: day(1), shouldJe: '50' }, clerk), await owe({ shouldRq: day(1), shouldJe: '20' })]
  await ok('/api/should-inc-pay/merge', { shouldIncPay: 1, shouldIncPayIds: merged.join() })
  // None of these may show up in the first notices: due a day too late, overdue, without a
  // balance, or on the other side.
  for (const fields of [{ shouldRq: later }, { shouldRq: day(-1) }, { shouldRq: soon, shouldJe: 0 }, { ...payable, shouldRq: soon }])
    await owe(fields)

  const sent: string[] = []
  let unreached = ''
  server.services.weChat.notify = async (unionId, text) => {
    if (unionId === unreached) throw new Error('The gateway is away.')
    sent.push(`${unionId} ${text}`)
  }
  const servers = [reminderOfDebts(server.db, server.services), reminderOfDebts(server.db, server.services)]
  const remind = async () => {
    // While the clerk can't be reached the work rejects, which must not end the test. Emptying
    // `sent` leaves each call with its own messages, sorted because their order isn't fixed.
    await Promise.allSettled(servers.map((work) => work()))
    return sent.splice(0).sort()
  }
  at(0, 8)
  expect(await remind()).toEqual([])
  at(0, 9)
  unreached = `union-${clerk.userId}`
  // The sum is in yuan, though the line shows dollars: 70 + 1,000 × 7.15 = 7,220.
  expect(await remind()).toEqual([
    `union-${admin.userId} 小店：2笔应收账即将到期，余额共7,220.00元：${day(1)} 三月货款 70.00元；${soon} 文具厂 1,000.00美元`,
  ])
  unreached = ''
  // His note was put back when the gateway failed, so he alone hears now, and nobody a second
  // time.
  expect(await remind()).toEqual([`union-${clerk.userId} 小店：1笔应收账即将到期，余额共50.00元：${day(1)} 三月货款 50.00元`])
  expect(await remind()).toEqual([])
  // A day on, the record due on day 4 is three days ahead and comes within the limit.
  at(1, 10)
  expect(await remind()).toEqual([`union-${admin.userId} 小店：1笔应收账即将到期，余额共100.00元：${later} 三月货款 100.00元`])
})
