/*
 * Follows applications for money from filing to payment through the HTTP endpoints. An applicant
 * files one, and the cashier pays it by booking a new entry or by linking one that exists; what is
 * paid and what is open is then derived from the linked entries. Later corrections of an entry
 * must therefore reach the application, while a change of the exchange rate must not. Each test
 * starts with a new company in which a dollar is 7.15 yuan.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { ApplyBalance, ApplyRecord } from '@/api/applications'
import { startTestServer, type TestServer } from '../testing'
import { paymentCompany, type PaymentCompany } from '../testing/paymentCompany'

let server: TestServer
let company: PaymentCompany

beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  company = await paymentCompany(server)
})
afterAll(() => server.stop())

const path = (name: string) => `/api/apply/${name}`
const [booking, byEntry, withoutEntry] = [path('cnfk-balance-create'), path('cnfk-selected-from-balance'), path('cnfk-remove-from-balance')]

/** As the form sends it: what isn't chosen is an empty text. */
const empty = Object.fromEntries(
  [
    'employeeId',
    'dmPartnerId',
    'dmProjectId',
    'dmDeptId',
    'dmMoneyRateId',
    'applySl',
    'applySljldw',
    'applySm',
    'applyBz',
    'applyPics',
  ].map((key) => [key, '']),
)
const sent = { ...empty, applyMenu: 'M', applyRq: '2026-03-01', applyJe: '1234.5' }

it('keeps an application as its applicant files it', async () => {
  const { admin, ok, employeeId, inDollars, application } = company
  const { companyId } = admin
  const clerk = await server.newMember(companyId)
  // Names the admin as applicant on purpose: the record must still belong to the clerk who sends
  // it. The shared requestKey makes the second request add nothing.
  const filed = { ...sent, applyUserId: admin.userId, requestKey: 'one' }
  await clerk.ok(path('create'), filed)
  await clerk.ok(path('create'), filed)
  const { data } = await ok<{ data: ApplyRecord[] }>(path('query'), { cnSfStatus: '' })
  expect(data).toMatchObject([
    { applyCode: '1', applyJe: 1234.5, applyUserid: clerk.userId, employeeName: '小红', notdbMoneyJldw: '元', is_allow_edit: null },
  ])
  const [{ applyId }] = data
  // The state of an application nobody has paid: empty amount, and 0 for date and entry.
  expect(data[0]).toMatchObject({ cnShifuRq: 0, cnShifuJe: null, cnShifuBalanceId: 0, applySpStatus: 0, shenpiId: null, spStatus: null })

  const changed = { ...sent, applyId, employeeId, ...inDollars, applySl: '2.5', applySljldw: '台', applySm: '投影仪' }
  await clerk.ok(path('update'), changed)
  // is_allow_edit depends on who asks: it is 1 for the applicant here and was null for the admin
  // above.
  expect(await application(applyId, clerk)).toMatchObject({ employeeName: '老王', notdbMoneyJldw: '美元', applySl: 2.5, is_allow_edit: 1 })
  // Being the admin doesn't help; an application is changed by its applicant.
  expect(await admin.refused(path('update'), changed)).toBe('403 只能修改自己的用款申请单')
  expect(await clerk.refused(path('submit-to-cnfk'), { applyId, actionType: 'to' })).toBe('403 您没有这项操作的权限')
  await clerk.ok(path('remove'), { applyId })
  expect(await clerk.refused(path('get-by-id'), { applyId })).toBe('400 该用款申请单不存在，请刷新后再试')
  // The unit is still suggested although the application that introduced it has been removed.
  expect(await ok(path('get-config'))).toMatchObject({ applySljldw: expect.arrayContaining(['台']) })
})

it('is paid by entries, and says what they say', async () => {
  const { ok, refused, cash, bank, dollars, spent, earned, inDollars, book, entry, applicationToPay, application, forApplication } = company
  const { dmProjectId } = await ok('/api/project/create', { projectName: '新店' })
  const { dmProjectId: other } = await ok('/api/project/create', { projectName: '旧店' })
  const applyId = await applicationToPay({ ...inDollars, applyJe: '100', dmProjectId })
  const left = () => ok<number>(path('cnfk-read-left-apply-je'), { applyId })
  // Counts the cashier's list by state: -1 finds what is unpaid, 1 what is paid off.
  const inState = async (cnSfStatus: number) => (await ok<{ data: ApplyRecord[] }>(path('cnfk-query'), { cnSfStatus })).data.length
  const payment = {
    applyId,
    accountId: cash,
    dmBalanceKmId: spent.dmBalanceKmId,
    balanceRq: '2026-03-05',
    balanceZy: '付一半',
    balanceJe: '50',
  }
  // The amount left is given in the currency of the application, here dollars.
  expect([await left(), await inState(-1)]).toEqual([100, 1])
  const older = (beginRq: string) => ok(path('cnfk-query-older'), { beginRq, cnSfStatus: '' })
  // The list of older ones sums in yuan: 100 dollars are 715. Asked from 03-01 on, nothing lies
  // before the period.
  expect([await older('2026-04-01'), await older('2026-03-01')]).toEqual([[{ count: 1, ye: 715 }], []])
  expect(await refused(booking, { ...payment, balanceJe: '0' })).toBe('400 付款金额必须大于0')

  // Its applicant had taken it back, and asks for less now.
  const cashier = await server.newMember(company.admin.companyId, ['502103'])
  // paidBefore is correct at this point, so the refusal comes from lastupdateTime alone.
  const stale = { ...payment, paidBefore: 0, lastupdateTime: '2026-01-01 08:00:00' }
  expect(await cashier.refused(booking, stale)).toBe('409 该记录已有新的修改，请刷新后再试')

  const twice = { ...payment, requestKey: 'one' }
  // The same payment twice at once must book one entry. The 357.50 below is 50 dollars; booked
  // twice it would be 715.
  await Promise.all([ok(booking, twice), ok(booking, twice)])
  const first = await application(applyId)
  // Half is open, so nobody is recorded as having finished the payment, although an amount and an
  // entry are shown.
  expect(first).toMatchObject({ cnShifuJe: 357.5, cnShifuSm: '付一半', openJe: 50, cnShifuUserid: null, cnShifuRq: 0 })
  expect((await entry(first.cnShifuBalanceId)).accountBalance).toMatchObject({ accountId: cash, balanceJe: 357.5, dmProjectId })
  expect([await left(), await inState(1), await older('2026-04-01')]).toEqual([50, 0, [{ count: 1, ye: 357.5 }]])
  // Nobody has been paid with nothing, whether it was so from the start or put right later.
  await ok('/api/accountBalance/update', { ...spent, balanceId: first.cnShifuBalanceId, balanceJe: '0' })
  // With its entry at 0 the application counts as unpaid again, and the full 100 is open.
  expect([await left(), await inState(1), await inState(-1)]).toEqual([100, 0, 1])
  expect(await refused(byEntry, forApplication(applyId, await book({ balanceJe: '0' })))).toBe('400 没有可核销的金额')
  await ok('/api/accountBalance/update', { ...spent, balanceId: first.cnShifuBalanceId, balanceJe: '357.5', dmProjectId })
  // Another cashier still sees it unpaid.
  expect(await refused(booking, { ...payment, paidBefore: 0 })).toBe('400 该申请单的付款刚有变动，请返回后重新打开')
  // Linking an entry is guarded like booking one: paidBefore says 0, but 357.50 has been paid by
  // now.
  expect(await refused(byEntry, { ...forApplication(applyId, await book()), paidBefore: 0 })).toMatch(/付款刚有变动/)
  expect(await refused(path('submit-to-cnfk'), { applyId, actionType: 'back' })).toBe('400 该用款申请单已关联日记账或预付，请先移出')

  // Splits an entry of 200 between two projects, 143 of it for the project of the application.
  const shares = JSON.stringify([
    { dmProjectId, balanceProjectJe: '143' },
    { dmProjectId: other, balanceProjectJe: '57' },
  ])
  const shared = await book({ accountId: bank, balanceJe: '200', balanceZy: '两店合付', multiProjectJson: shares })
  const back = await book({ ...earned, accountId: dollars, balanceJe: '5' })
  await ok(byEntry, forApplication(applyId, shared))
  // Just the share of its own project counts: 357.50 + 143 = 500.50.
  expect(await application(applyId)).toMatchObject({ cnShifuJe: 500.5, cnShifuBalanceId: shared, cnShifuSm: '两店合付' })
  await ok(byEntry, forApplication(applyId, back))
  // Money that came back lowers what was paid: 5 dollars are 35.75, which leaves 464.75 paid and
  // 100 - 50 - 20 + 5 = 35 dollars open.
  expect([(await application(applyId)).cnShifuJe, await left()]).toEqual([464.75, 35])
  const balances = await ok<ApplyBalance[]>(path('cnfk-balance-list'), { applyId })
  expect(balances.map(({ balanceProjectJe, balanceType }) => [balanceProjectJe, balanceType])).toEqual([
    [undefined, '实付'],
    [143, '实付'],
    [undefined, '实付'],
  ])

  // The summary of a payment is made of its reason, and may stay as long as it is.
  const longest = '退款'.repeat(80)
  await ok('/api/accountBalance/update', { ...earned, accountId: dollars, balanceId: back, balanceJe: '10', balanceZy: longest })
  // 500.50 less 71.50, as the refund is 10 dollars now.
  expect((await application(applyId)).cnShifuJe).toBe(429)

  // What was paid stays paid, whatever dollars are worth later.
  const inYuan = await applicationToPay({ applyJe: '1000.03' })
  await ok(booking, { ...payment, applyId: inYuan, accountId: dollars, balanceJe: '1000.03' })
  const corrected = await applicationToPay({ applyJe: '1000' })
  await ok(booking, { ...payment, applyId: corrected, accountId: dollars, balanceJe: '1000' })
  await ok('/api/money-rate/update', { ...inDollars, lastMoneyRate: 7 })
  const { cnShifuBalanceId: slip } = await application(corrected)
  // Corrections after the rate fell to 7 still count at 7.15: 69.93 dollars are 500.00 yuan, and
  // 139.86 are 1000.00. At 7 the second would leave 20.98 open.
  for (const [balanceJe, openJe] of [['69.93', 500] as const, ['139.86', 0] as const]) {
    await ok('/api/accountBalance/update', { ...spent, accountId: dollars, balanceId: slip, balanceJe })
    expect(await application(corrected)).toMatchObject({ openJe })
  }
  const { cnShifuBalanceId: paidBy } = await application(inYuan)
  // These edits leave the amount of the entry alone, so they must not cause the paid amount to be
  // worked out anew.
  await ok('/api/accountBalance/update-only-to-multiDetail', { balanceId: paidBy })
  await ok('/api/accountBalance/update-item', { balanceId: paidBy, dmProjectId: other })
  await ok('/api/accountBalance/update', { ...earned, accountId: dollars, balanceId: back, balanceJe: '10', balanceZy: '退款' })
  // 50 + 20 - 10 dollars are paid, so 40 is open; the refund was saved again at the new rate
  // without moving the 429.
  expect([await application(applyId), await application(inYuan)]).toMatchObject([
    { cnShifuJe: 429, openJe: 40 },
    { cnShifuJe: 1000.03, openJe: 0 },
  ])
  // Takes out all three entries, after which no trace of a payment may remain on the application.
  for (const balanceId of [first.cnShifuBalanceId, shared, back]) await ok(withoutEntry, forApplication(applyId, balanceId))
  expect(await application(applyId)).toMatchObject({
    cnShifuJe: null,
    cnShifuRq: 0,
    cnShifuUserid: null,
    cnShifuBalanceId: 0,
    cnShifuSm: '',
  })
  // Possible now that no entry is linked; the same request was refused earlier. Once sent back,
  // the application can't be paid.
  await ok(path('submit-to-cnfk'), { applyId, actionType: 'back' })
  expect(await refused(byEntry, forApplication(applyId, back))).toBe('400 该用款申请单不在出纳处，请刷新后再试')
})

it('stays among the unpaid until nothing is open, or the cashier has said that this ends it', async () => {
  const { ok, cash, spent, book, applicationToPay, application, forApplication } = company
  const applyId = await applicationToPay({ applyJe: '6000' })
  // Gives the open amount, and whether a person and a date are recorded for the end of the
  // payment. The last two must change together.
  const shown = async () => {
    const { openJe, cnShifuUserid, cnShifuRq } = await application(applyId)
    return [openJe, cnShifuUserid !== null, cnShifuRq !== 0]
  }
  const correct = (balanceId: number, balanceJe: string) => ok('/api/accountBalance/update', { ...spent, balanceId, balanceJe })
  const payment = { applyId, accountId: cash, dmBalanceKmId: spent.dmBalanceKmId, balanceRq: '2026-03-05', balanceJe: '1000' }
  const first = await book({ balanceJe: '2000' })
  await ok(byEntry, forApplication(applyId, first))
  expect(await shown()).toEqual([4000, false, false])
  // isEnd closes the application with 3000 still open, because the cashier says no more will
  // follow.
  await ok(booking, { ...payment, isEnd: 1 })
  expect(await shown()).toEqual([3000, true, true])
  await correct(first, '2500')
  // 6000 - 2500 - 1000: less is open than when the cashier ended it, so the end stands.
  expect(await shown()).toEqual([2500, true, true])
  await correct(first, '200')
  // 6000 - 200 - 1000 leaves 4800 open, more than the 3000 the cashier had accepted, and the
  // application returns to the unpaid ones.
  expect(await shown()).toEqual([4800, false, false])
  // Pays exactly the rest, which ends it without isEnd.
  await ok(booking, { ...payment, balanceJe: '4800' })
  expect(await shown()).toEqual([0, true, true])
})
