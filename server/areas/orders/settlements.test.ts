/*
 * Tests how orders are settled with account entries, over HTTP against one server that all the
 * tests share. Each test gets a company of its own, so amounts and links never carry over. The
 * first follows a purchase through new and linked entries, later changes and release, the second
 * covers amounts below 0, and the third covers sales, rights and simultaneous requests. What is
 * still open on the order is read back after the steps, as it has to follow from the entries.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { StuffOrderCancel } from '@/api/orders'
import { startTestServer, type TestServer } from '../../testing'
import { orderCompany, type OrderCompany } from '../../testing/orderCompany'

let server: TestServer
let company: OrderCompany

beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  company = await orderCompany(server)
})
afterAll(() => server.stop())

const settlement = { balanceJe: '71.5', balanceRq: '2026-03-15', balanceZy: '付货款', balancePicsJson: '', requestKey: 'one' }

it('settles orders with new entries and with those that are there, right as soon as one changes', async () => {
  const { ok, refusedTo, dollars, bank, book, earned, spent, line, orderOf, orderView, checkBalances } = company
  const { dmPartnerId } = await ok('/api/partner/create', { partnerName: '五金厂' })
  const stuffOrderId = await orderOf([line()], { dmPartnerId })
  const settle = (fields: object = {}) =>
    refusedTo('create-stuff-order-cancel', { ...settlement, stuffOrderId, accountId: dollars, ...fields })
  const link = (balanceId: number, of = stuffOrderId) => refusedTo('cancel-stuff-order-by-balance', { stuffOrderId: of, balanceId })
  const settled = async () => {
    const { balanceTotalJe, balanceNeedJe } = await orderView(stuffOrderId)
    return [balanceTotalJe, balanceNeedJe]
  }
  const settlements = () => ok<StuffOrderCancel>('/api/stuff/list-stuff-order-cancel', { stuffOrderId })

  // Both calls carry the request key 'one', so the second is answered like the first but books
  // nothing: a single link is found below.
  expect([await settle(), await settle()]).toEqual(['200 ', '200 '])
  const { relateData, balanceMap } = await settlements()
  expect(relateData).toMatchObject([{ idx: 1 }])
  const first = balanceMap[relateData[0].id]
  // 71.50 yuan are 10 dollars.
  expect(first).toMatchObject({ balanceIncPay: -1, balanceJe: 10, dmBalanceKmId: 1100000, dmPartnerId, balanceZy: '付货款' })
  // The order comes to 100 yuan, and 100 - 71.5 leaves 28.5 open.
  expect(await settled()).toEqual([71.5, 28.5])

  const refund = await book({ ...earned, balanceJe: '21.5' })
  const payment = await book({ ...spent, accountId: bank, balanceJe: '60' })
  expect([await link(refund), await link(payment), await link(payment)]).toEqual(['200 ', '200 ', '400 已关联当前记录'])
  // The refund of 21.5 takes the settled amount from 71.5 down to 50. The payment of 60 then
  // counts for only the 50 still open, so the order ends at exactly 100.
  expect(await settled()).toEqual([100, 0])
  await ok('/api/accountBalance/update', { ...spent, balanceId: payment, balanceJe: '10' })
  const rates = await ok<{ dmMoneyRateId: number }[]>('/api/money-rate/list-for-setting')
  await ok('/api/money-rate/update', { dmMoneyRateId: rates.at(-1)!.dmMoneyRateId, lastMoneyRate: 8 })
  // The payment now counts in full: 71.5 - 21.5 + 10 = 60. The new rate must not touch what is
  // already settled.
  expect(await settled()).toEqual([60, 40])
  await ok('/api/accountBalance/update', { ...spent, accountId: first.accountId, balanceId: first.balanceId, balanceJe: '9' })
  // The entry keeps the rate it was booked at, 7.15 yuan to the dollar: 9 dollars are 64.35 yuan,
  // and 64.35 - 21.5 + 10 = 52.85.
  expect(await settled()).toEqual([52.85, 47.15])
  expect(await refusedTo('remove-stuff-order', { stuffOrderId })).toContain('请先反审核')
  await ok('/api/stuff/audit-stuff-order', { stuffOrderIds: [stuffOrderId], spStatus: 0 })
  // These requests all start as the list is built and may overlap, which is fine because each is
  // refused and changes nothing. The key 'two' makes the settlement a new request instead of a
  // repeat of the first.
  const cases: [refused: Promise<string>, msg: string][] = [
    [refusedTo('remove-stuff-order', { stuffOrderId }), '该记录已被关联，请先取消关联。'],
    [settle({ requestKey: 'two' }), '已审核的订单才能核销'],
    [link(payment, 7), '该订单不存在，或者您不能查看'],
  ]
  for (const [refused, msg] of cases) expect(await refused).toBe(`400 ${msg}`)
  expect(await company.refused('/api/accountBalance/remove', { balanceId: payment })).toMatch(/^400 该记录已用于购货订单GH\d+，/)

  // The same idx goes with every entry, since the entry is found by its balanceId. Those that
  // remain keep their own numbers, 1 and 3, after the second has gone.
  const release = (balanceId: number) => refusedTo('remove-stuff-order-cancel', { stuffOrderId, balanceId, idx: 1 })
  expect([await release(refund), await release(refund)]).toEqual(['200 ', '400 该日记账已不在核销记录中，请刷新后再试'])
  expect((await settlements()).relateData).toEqual([
    { id: first.balanceId, idx: 1 },
    { id: payment, idx: 3 },
  ])
  // An order can only be removed once nothing is linked to it, and an entry only once no order
  // uses it, so the links go first.
  for (const { id } of relateData.concat({ id: payment, idx: 3 })) await release(id)
  await ok('/api/stuff/remove-stuff-order', { stuffOrderId })
  await ok('/api/accountBalance/remove', { balanceId: payment })
  await checkBalances()
})

it('gives back what is below 0, and no more than that', async () => {
  const { ok, refusedTo, bank, book, earned, spent, orderOf, line, orderView, checkBalances } = company
  // The amount is sent without a sign; whether money comes in or goes out follows from what is
  // open on the order.
  const pay = (stuffOrderId: number, balanceJe: string, seenNeedJe?: string) =>
    refusedTo('create-stuff-order-cancel', { ...settlement, stuffOrderId, accountId: bank, balanceJe, seenNeedJe, requestKey: '' })
  const link = (stuffOrderId: number, balanceId: number) => refusedTo('cancel-stuff-order-by-balance', { stuffOrderId, balanceId })
  const open = async (stuffOrderId: number) => (await orderView(stuffOrderId)).balanceNeedJe
  const entriesOf = async (stuffOrderId: number) =>
    Object.values((await ok<StuffOrderCancel>('/api/stuff/list-stuff-order-cancel', { stuffOrderId })).balanceMap)

  const returned = await orderOf([line(-3)], { stuffOrderTotalJe: '-179.7' })
  expect(await open(returned)).toBe(-179.7)
  // Money spent cannot settle a purchase that is owed money back, so there is nothing for this
  // entry to count towards.
  expect(await link(returned, await book(spent))).toBe('400 没有可核销的金额')
  expect(await pay(returned, '100', '-179.70')).toBe('200 ')
  expect(await entriesOf(returned)).toMatchObject([{ balanceIncPay: 1, balanceJe: 100, dmBalanceKmId: 5100003 }])
  const refund = await book({ ...earned, balanceJe: '90' })
  // After the 100 above, -79.7 is open, so only 79.7 of the 90 counts. Lowering the entry to 60
  // leaves -19.7, and raising it to 90 again brings back 0.
  expect([await link(returned, refund), await open(returned)]).toEqual(['200 ', 0])
  // Nothing has paid it since, so it can be put right.
  for (const [balanceJe, left] of [
    ['60', -19.7],
    ['90', 0],
  ] as const) {
    await ok('/api/accountBalance/update', { ...earned, balanceId: refund, balanceJe })
    expect(await open(returned)).toBe(left)
  }

  const overpaid = await orderOf([line()])
  // Paying 150 on an order of 100 is accepted and leaves -50. The next 50 is therefore booked as
  // income, which brings the order back to 0.
  expect([await pay(overpaid, '150'), await open(overpaid)]).toEqual(['200 ', -50])
  expect([await pay(overpaid, '50', '-50'), await open(overpaid)]).toEqual(['200 ', 0])
  expect((await entriesOf(overpaid)).map(({ balanceIncPay }) => balanceIncPay).sort()).toEqual([-1, 1])
  await checkBalances()
})

it('settles sales with income, once however many have seen them open, by whoever may book', async () => {
  const { ok, refusedTo, admin, bank, book, line, orderOf, orderView } = company
  const stuffOrderId = await orderOf([line()], { stuffOrderType: 'XH' })
  const fields = { ...settlement, stuffOrderId, accountId: bank }
  expect(await refusedTo('create-stuff-order-cancel', { ...fields, balanceJe: '0' })).toBe('400 金额必须大于0')
  const clerk = await server.newMember(admin.companyId, ['1041'])
  const byEntry = { stuffOrderId, balanceId: await book() }
  // This member's rights cover none of the three ways to change a settlement, and each has to
  // refuse on its own.
  expect([
    await clerk.refused('/api/stuff/create-stuff-order-cancel', fields),
    await clerk.refused('/api/stuff/cancel-stuff-order-by-balance', byEntry),
    await clerk.refused('/api/stuff/remove-stuff-order-cancel', byEntry),
  ]).toEqual(Array(3).fill(expect.stringMatching(/^403/)))
  await ok('/api/stuff/create-stuff-order-cancel', fields)
  const { balanceMap } = await ok<StuffOrderCancel>('/api/stuff/list-stuff-order-cancel', { stuffOrderId })
  expect(Object.values(balanceMap)).toMatchObject([{ balanceIncPay: 1, balanceJe: 71.5, dmBalanceKmId: 5100003 }])

  const rest = { ...fields, balanceJe: '28.5', seenNeedJe: '28.50' }
  // Each request has its own key, so none passes as a repeat of another. All three saw 28.50 open;
  // the first to be booked takes it, and the others find 0.00 and are refused. Which one wins is
  // left to chance, hence the sort.
  const answers = await Promise.all(
    ['two', 'three', 'four'].map((requestKey) => refusedTo('create-stuff-order-cancel', { ...rest, requestKey })),
  )
  expect(answers.sort()).toEqual(['200 ', ...Array<string>(2).fill('400 该记录的余额刚刚有变动，现为0.00，请核对后再提交')])
  expect((await orderView(stuffOrderId)).balanceNeedJe).toBe(0)
})
