/*
 * Plays through how a cashier pays expense claims, against one test server and a new
 * `paymentCompany` for each test. A claim can be paid by saving a payment and booking it, by
 * linking entries of the journal, or by setting off an advance. Most tests change one of these and
 * read the claim again, because its paid and borrowed amounts, its state and what is left of the
 * entry or advance must keep agreeing. Claims made without a fee list of their own are over
 * 550.35, and a dollar starts at 7.15.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import type { BaoxiaoRecord, CnfkRecord } from '@/api/claims'
import { startTestServer, type TestServer } from '../../testing'
import { paymentCompany, type PaymentCompany } from '../../testing/paymentCompany'

let server: TestServer
let company: PaymentCompany

beforeAll(async () => {
  server = await startTestServer()
})
// Balances, codes and settings belong to a company, so a new one keeps the tests from seeing each
// other's money.
beforeEach(async () => {
  company = await paymentCompany(server)
})
afterAll(() => server.stop())

const path = (name: string) => `/api/baoxiao/cnfk-${name}`
const [save, booking] = [path('record-save'), path('record-balance-create')]
/**
 * Entries and advances each have one address for linking to a claim and one for letting go again.
 */
const [byEntry, withoutEntry] = [path('selected-from-balance'), path('remove-from-balance')]
const [byAdvance, withoutAdvance] = [path('selected-from-ysyfyj'), path('remove-from-ysyfyj')]
const pics = (code: string) => JSON.stringify({ pics: [{ code, name: `${code}.jpg`, remark: '' }] })

describe('the payment of a claim', () => {
  it('is saved, booked once and found by its state', async () => {
    const { ok, refused, cash, bank, spent, employeeId, claimToPay, payment, claim, entry, entriesOfClaim, checkBalances } = company
    const { dmPartnerId } = await ok('/api/partner/create', { partnerName: '酒店' })
    const baoxiaoId = await claimToPay({ dmPartnerId, baoxiaoPics: pics('a') })
    const entryOfIt = {
      baoxiaoId,
      accountId: cash,
      dmBalanceKmId: spent.dmBalanceKmId,
      balanceZy: '付报销款',
      balanceJe: 550.35,
      includePics: '01',
    }
    // The states as these tests meet them: -1 is unpaid, 2 is paid but without its entry, and 1 is
    // finished.
    const inState = async (cnShiFuStatus: number | '') =>
      (await ok<{ data: BaoxiaoRecord[] }>(path('query'), { cnShiFuStatus })).data.map((row) => row.baoxiaoId)

    // Booking relies on a saved payment, so it is refused before there is one.
    expect(await refused(booking, entryOfIt)).toBe('400 请先保存付款信息')
    expect([await inState(-1), await inState(1)]).toEqual([[baoxiaoId], []])
    const older = (beginRq: string, cnShiFuStatus: number | '' = '') => ok(path('query-older'), { beginRq, cnShiFuStatus })
    // The claim is older than 2026-03-02 but not older than 2026-03-01, so the given day itself is
    // left out. State 1 finds nothing, as the claim is still unpaid.
    expect(await older('2026-03-02')).toEqual([{ count: 1, ye: 550.35 }])
    expect([await older('2026-03-01'), await older('2026-03-02', 1)]).toEqual([[], []])
    await ok(save, { baoxiaoId, ...payment({ cnYujieJe: '', baoxiaoCode: '20', cnShifuPics: pics('b') }) })
    // An empty borrowed amount is saved as 0, and the cashier and the time are recorded. The entry
    // id stays 0 until booking.
    expect(await claim(baoxiaoId)).toMatchObject({
      baoxiaoJe: 550.35,
      cnShifuJe: 550.35,
      cnYujieJe: 0,
      cnShifuRq: '2026-03-05',
      baoxiaoCode: '20',
      dmPartnerId: 0,
      cnShifuBalanceId: 0,
      cnShifuTime: expect.stringMatching(/^2026-03-05 /),
      cnShifuUserid: company.admin.userId,
    })
    // Despite its name the answer is the code to use next: 20 was saved, so 21 comes back.
    expect(await ok(path('record-get-max-baoxiao-code'))).toBe('21')
    // Saved but not booked, the claim is still counted among the older ones, now marked
    // `isUnbooked`. Asked for as unpaid it no longer shows up.
    expect([await inState(2), await older('2026-03-02')]).toEqual([[baoxiaoId], [{ count: 1, ye: 550.35, isUnbooked: true }]])
    expect(await older('2026-03-02', -1)).toEqual([])
    expect(await refused('/api/baoxiao/cnfk', { baoxiaoId, actionType: 'rollback' })).toBe('400 该报销单已付款，不能撤回')

    // The entry must agree with the payment as saved, 550.35 on 2026-03-05. Another amount or
    // another day is taken as a sign that the page is out of date.
    for (const changed of [{ balanceJe: 80 }, { balanceRq: '2026-03-04' }])
      expect(await refused(booking, { ...entryOfIt, ...changed })).toBe('400 该报销单的付款刚有变动，请返回后重新打开')
    // The app asks again when no answer has come; another cashier asks, too.
    const twice = { ...entryOfIt, requestKey: 'one' }
    // Two requests share a key and the third has none. Which of them wins is open, so just one
    // success is asked for here; the balance further down proves that a single entry was made.
    const answers = await Promise.all([twice, twice, entryOfIt].map((sent) => refused(booking, sent)))
    expect(answers.filter((answer) => answer === '200 ').length).toBeGreaterThan(0)
    expect(await refused(booking, entryOfIt)).toBe('400 该报销单已登记实付日记账，不能重复登记')
    // Exactly one payment has left the cash account. Booking twice would show -1100.7.
    expect(await checkBalances()).toMatchObject({ [cash]: -550.35, [bank]: 0 })
    const { cnShifuBalanceId } = await claim(baoxiaoId)
    // Date and person aren't in the booking request and come from the saved payment and the claim.
    // With `includePics` at '01' the entry gets picture b of the payment and not picture a of the
    // claim.
    expect((await entry(cnShifuBalanceId)).accountBalance).toMatchObject({
      balanceRq: '2026-03-05',
      balanceZy: '付报销款',
      employeeId,
      balancePics: pics('b'),
    })
    expect((await entriesOfClaim(baoxiaoId)).balanceTypeMap).toEqual({ [cnShifuBalanceId]: '实付' })
    expect([await inState(2), await inState(1)]).toEqual([[], [baoxiaoId]])
  })

  it('needs a claim that is with the cashier', async () => {
    const { ok, refused, book, cash, spent, lend, claimToPay, payment, byMoney, byLoan } = company
    const baoxiaoId = await claimToPay()
    // Giving the claim back takes it away from the cashier, and each of the four ways to pay must
    // then be closed.
    await ok('/api/baoxiao/cnfk', { baoxiaoId, actionType: 'back' })
    const requests: [path: string, fields: object][] = [
      [save, { baoxiaoId, ...payment() }],
      [booking, { baoxiaoId, accountId: cash, dmBalanceKmId: spent.dmBalanceKmId, balanceZy: '付报销款' }],
      [byEntry, byMoney(baoxiaoId, await book())],
      [byAdvance, byLoan(baoxiaoId, await lend('100'))],
    ]
    // The address is part of the comparison, so that a failure shows which request it was.
    for (const [path, fields] of requests)
      expect([path, await refused(path, fields)]).toEqual([path, '400 该报销单不在出纳处，请刷新后再试'])
  })

  it('is neither paid nor given back by a cashier who knows it from before a colleague paid it', async () => {
    const { admin, ok, claimToPay, claim, payment } = company
    const colleague = await server.newMember(admin.companyId, ['8561'])
    const baoxiaoId = await claimToPay()
    const lastupdateTime = '2026-01-01 08:00:00'
    await ok(save, { baoxiaoId, ...payment() })
    const paid = await claim(baoxiaoId)
    // Both saving and giving back carry the old time of change, and both must get 409.
    for (const [path, fields] of [
      [save, payment()],
      ['/api/baoxiao/cnfk', { actionType: 'back' }],
    ] as const)
      expect(await colleague.refused(path, { baoxiaoId, ...fields, lastupdateTime })).toBe('409 该记录已有新的修改，请刷新后再试')
    // Compares the whole claim, so a refused request may not have altered even a part of it.
    expect(await claim(baoxiaoId)).toEqual(paid)
    // With the current time the same colleague gets through, so it was the stale time that stood
    // in the way and not his rights.
    await colleague.ok('/api/baoxiao/cnfk', { baoxiaoId, actionType: 'back', lastupdateTime: paid.lastupdateTime })
  })

  it('takes entries of the journal, and follows them', async () => {
    const { ok, refused, book, spent, dollars, inDollars, claimToPay, claim, payment, byMoney } = company
    const baoxiaoId = await claimToPay()
    const first = await book()
    const second = await book()
    const lent = await book({ accountId: dollars, balanceJe: '10' })
    await ok(byEntry, byMoney(baoxiaoId, first))
    expect(await refused(byEntry, byMoney(baoxiaoId, first))).toBe('400 已关联当前记录')
    await ok(byEntry, byMoney(baoxiaoId, second))
    await ok(byEntry, byMoney(baoxiaoId, lent, '预借'))
    // The claim points to the entry linked last among its payments. Ten dollars at 7.15 count as
    // 71.5 of borrowed money. Linking alone saves no payment, hence no cashier and no date.
    expect(await claim(baoxiaoId)).toMatchObject({ cnShifuBalanceId: second, cnYujieJe: 71.5, cnShifuUserid: null, cnShifuRq: 0 })
    // Doubling the entry to 20 dollars doubles the borrowed amount to 143 without touching the
    // claim.
    await ok('/api/accountBalance/update', { ...spent, accountId: dollars, balanceId: lent, balanceJe: '20' })
    expect(await claim(baoxiaoId)).toMatchObject({ cnYujieJe: 143 })
    // A new rate leaves what is already linked alone: at 7 the 20 dollars would be 140, but 143
    // stays.
    await ok('/api/money-rate/update', { ...inDollars, moneyJldw: '美元', lastMoneyRate: 7 })
    expect(await claim(baoxiaoId)).toMatchObject({ cnYujieJe: 143 })

    // What the cashier has typed beside it stays.
    await ok(save, { baoxiaoId, ...payment({ cnYujieJe: '153' }) })
    // Of the 153 that were saved, 143 came from this entry, so 10 are left once it goes. Letting
    // go of the second entry makes the claim point back to the first.
    await ok(withoutEntry, byMoney(baoxiaoId, lent, '预借'))
    await ok(withoutEntry, byMoney(baoxiaoId, second))
    expect(await claim(baoxiaoId)).toMatchObject({ cnShifuBalanceId: first, cnYujieJe: 10 })
    await ok(withoutEntry, byMoney(baoxiaoId, first))
    expect(await claim(baoxiaoId)).toMatchObject({ cnShifuBalanceId: 0 })
    // Letting go twice is refused instead of being passed over.
    expect(await refused(withoutEntry, byMoney(baoxiaoId, first))).toBe('400 该日记账已移出，请刷新后再试')
  })

  it('says what its entry says once that is changed, unless something else was typed', async () => {
    const { ok, cash, dollars, spent, claimToPay, claim, payment } = company
    // Saves a payment, and books it only if the claim has no entry yet, so a second call changes
    // just the saved amount. Returns the id of the entry.
    const paid = async (baoxiaoId: number, cnShifuJe: string, accountId: number) => {
      await ok(save, { baoxiaoId, ...payment({ cnShifuJe }) })
      if (!(await claim(baoxiaoId)).cnShifuBalanceId)
        await ok(booking, { baoxiaoId, accountId, dmBalanceKmId: spent.dmBalanceKmId, balanceZy: '付报销款' })
      return (await claim(baoxiaoId)).cnShifuBalanceId
    }
    const [one, foreign] = [await claimToPay(), await claimToPay()]
    const change = (balanceId: number, accountId: number, balanceJe: string) =>
      ok('/api/accountBalance/update', { ...spent, accountId, balanceId, balanceJe })
    const entry = await paid(one, '550.35', cash)
    await change(entry, cash, '500')
    // The entry is in dollars, so changing it to 10 makes the claim say 71.5 in its own currency.
    await change(await paid(foreign, '550.35', dollars), dollars, '10')
    expect([(await claim(one)).cnShifuJe, (await claim(foreign)).cnShifuJe]).toEqual([500, 71.5])
    // Now 250 is typed while the entry says 500. As the two no longer agree, raising the entry to
    // 600 must not overwrite the 250.
    await paid(one, '250', cash)
    await change(entry, cash, '600')
    expect((await claim(one)).cnShifuJe).toBe(250)
  })

  it('takes of a transfer what is open, and leaves the rest to others', async () => {
    const { ok, refused, book, spent, claimToPay, claim, entriesOfClaim, byMoney, payment } = company
    // Makes a claim with one fee of the given amount, using the first fee type the company has.
    const feeOf = async (feeJe: string) => {
      const [{ feeTypeDmId }] = Object.values(await ok<Record<string, { dmId: number }>>('/api/baoxiao/get-bx-fee-types')).map(
        ({ dmId }) => ({ feeTypeDmId: dmId }),
      )
      return claimToPay({ feeList: JSON.stringify([{ feeTypeDmId, feeJe }]) })
    }
    const [one, other, third] = [await feeOf('100'), await feeOf('200'), await feeOf('50')]
    const [offset, next] = [await feeOf('100'), await feeOf('60')]
    // Of this claim over 100, 60 are borrowed and 40 paid. An entry may therefore cover just the
    // 40, which leaves 60 of its 100 for the next claim.
    await ok(save, { baoxiaoId: offset, ...payment({ cnYujieJe: '60', cnShifuJe: '40' }) })
    const both = await book({ ...spent, balanceJe: '100' })
    for (const baoxiaoId of [offset, next]) await ok(byEntry, { ...byMoney(baoxiaoId, both), isForce: 1 })
    expect((await entriesOfClaim(offset)).balanceList[0].uses.map(({ je }) => je)).toEqual([40, 60])

    const transfer = await book({ ...spent, balanceJe: '300' })
    await ok(byEntry, byMoney(one, transfer))
    expect(await refused(byEntry, byMoney(one, transfer))).toBe('400 已关联当前记录')
    // The transfer already covers 100 for another claim, so the server answers with a question
    // that shows that use. Sending the same request with `isForce` says yes to it.
    const question = await refused(byEntry, byMoney(other, transfer))
    expect(question).toContain('"entity":[{"cancelJe":100,"mainShouldIncPay":{"nodbIncPayTitle":"报销单"')
    await ok(byEntry, { ...byMoney(other, transfer), isForce: 1 })
    const [{ uses }] = (await entriesOfClaim(one)).balanceList
    // The claims use 100 and 200, which is all of the 300.
    expect(uses.map(({ title, je }) => [title, je])).toEqual([
      ['报销单', 100],
      ['报销单', 200],
    ])
    // The entry can't fall below the 300 in use: 299 is refused and 301 goes through.
    expect(await refused('/api/accountBalance/update', { ...spent, balanceId: transfer, balanceJe: '299' })).toContain(
      '金额不能低于已核销的部分',
    )
    await ok('/api/accountBalance/update', { ...spent, balanceId: transfer, balanceJe: '301' })

    // Borrowed money covers no more of a claim than was claimed.
    const lent = await book({ ...spent, balanceJe: '120' })
    await ok(byEntry, byMoney(third, lent, '预借'))
    // Of the 120 just 50 count, because the claim is over 50. After that nothing is open, so a
    // further entry is refused.
    expect((await claim(third)).cnYujieJe).toBe(50)
    expect(await refused(byEntry, byMoney(third, await book(), '预借'))).toBe('400 没有可核销的金额')
  })

  it('takes what has settled something else only when told to', async () => {
    // The helper is renamed because `byAdvance` is already the address for linking an advance.
    const { admin, ok, refused, book, owe, payable, choice, byAdvance: settling, lend, claimToPay, claim, byMoney, byLoan } = company
    const baoxiaoId = await claimToPay()
    const [used, loan] = [await book(), await lend('300')]
    const settle = '/api/should-inc-pay/cancel-by-selected-yw'
    // Entry and advance each settle a payable of 100 first, so both have a history when the claim
    // asks for them.
    await ok(settle, choice(await owe(payable), used))
    await ok(settle, settling(await owe(payable), loan))
    for (const [path, fields] of [
      [byEntry, byMoney(baoxiaoId, used)],
      [byAdvance, byLoan(baoxiaoId, loan)],
    ] as const) {
      const { status, msg } = await admin.post(path, { companyId: admin.companyId, ...fields })
      // A question is told from a plain refusal by '(-1)' at the start of the message. What
      // follows these four characters is JSON, which lists the earlier use.
      expect([status, msg.slice(0, 4)]).toEqual([400, '(-1)'])
      expect(JSON.parse(msg.slice(4))).toMatchObject({ entity: [{ cancelJe: 100, mainShouldIncPay: { nodbIncPayTitle: '应付' } }] })
      await ok(path, { ...fields, isForce: 1 })
    }
    // Of the 300 lent, 100 went to the payable, so 200 remain for the claim.
    expect(await claim(baoxiaoId)).toMatchObject({ cnShifuBalanceId: used, cnYujieJe: 200 })
    expect(await refused(byEntry, byMoney(await claimToPay(), 1))).toBe('400 该日记账记录不存在，或者您不能查看')
  })
})

it('is unpaid again with what is open once less of it is paid, unless the cashier has said that this ends it', async () => {
  const { ok, refused, cash, spent, lend, claimToPay, claim, payment, byLoan, writeOffs, entriesOfClaim } = company
  // Tells whether the claim is listed as unpaid, how much of it is open and what was paid.
  const stateOf = async (baoxiaoId: number) => {
    const unpaid = await ok<{ data: BaoxiaoRecord[] }>(path('query'), { cnShiFuStatus: -1 })
    const { openJe, cnShifuJe } = await claim(baoxiaoId)
    return [unpaid.data.some((row) => row.baoxiaoId === baoxiaoId) ? 'open' : 'paid', openJe, cnShifuJe]
  }
  const bookIt = { accountId: cash, dmBalanceKmId: spent.dmBalanceKmId, balanceZy: '付报销款' }
  const pay = async (cnShifuJe: string) => {
    const baoxiaoId = await claimToPay()
    await ok(save, { baoxiaoId, ...payment({ cnShifuJe }) })
    await ok(booking, { ...bookIt, baoxiaoId })
    return baoxiaoId
  }
  // Changes the amount of the entry that the claim points to, as somebody working in the journal
  // would.
  const correct = async (baoxiaoId: number, balanceJe: string) =>
    ok('/api/accountBalance/update', { ...spent, balanceId: (await claim(baoxiaoId)).cnShifuBalanceId, balanceJe })

  // Saving 500 on 550.35 counts as paid although 50.35 is open, because the cashier chose that
  // amount himself. Paying 551 leaves nothing open, and not a negative amount.
  const [whole, less, more] = [await pay('550.35'), await pay('500'), await pay('551')]
  expect([await stateOf(whole), await stateOf(less), await stateOf(more)]).toEqual([
    ['paid', 0, 550.35],
    ['paid', 50.35, 500],
    ['paid', 0, 551],
  ])
  // Both entries turn out lower than what was saved, so the claims are open again: 550.35 - 55 is
  // 495.35, and 550.35 - 50 is 500.35.
  await correct(whole, '55')
  await correct(less, '50')
  expect([await stateOf(whole), await stateOf(less)]).toEqual([
    ['open', 495.35, 55],
    ['open', 500.35, 50],
  ])
  // The sum holds the open parts and not the full claims: 495.35 + 500.35 = 995.7.
  expect(await ok(path('query-older'), { beginRq: '2026-03-02', cnShiFuStatus: -1 })).toEqual([{ count: 2, ye: 995.7 }])
  expect(await refused('/api/baoxiao/cnfk', { baoxiaoId: whole, actionType: 'rollback' })).toBe('400 该报销单已付款，不能撤回')
  await correct(whole, '550.35')
  // The rest is paid, and gets an entry of its own.
  await ok(save, { baoxiaoId: less, ...payment() })
  // This claim has an entry already, but as it was open again a second one is allowed. It covers
  // the missing 500.35 beside the first 50.
  await ok(booking, { ...bookIt, baoxiaoId: less })
  expect([await stateOf(whole), await stateOf(less)]).toEqual([
    ['paid', 0, 550.35],
    ['paid', 0, 550.35],
  ])
  expect((await entriesOfClaim(less)).balanceList.map(({ balanceJe }) => balanceJe).sort()).toEqual([50, 500.35])

  const lent = await claimToPay()
  const loan = await lend('300')
  await ok(byAdvance, byLoan(lent, loan))
  // The loan of 300 and the payment of 250.35 cover the claim exactly.
  await ok(save, { baoxiaoId: lent, ...payment({ cnShifuJe: '250.35', cnYujieJe: '300' }) })
  const [writeOff] = await writeOffs(loan)
  // Lowering the write-off from 300 to 30 opens the claim again: 550.35 - 250.35 - 30 = 270.
  await ok('/api/ysyfyj-cancel/cancel-other-create-or-update', { ...writeOff, cancelJe: 30 })
  expect(await stateOf(lent)).toEqual(['open', 270, 250.35])
})

it('has what was typed beside a loan only as long as that loan is there', async () => {
  const { ok, lend, byLoan, claimToPay, claim, payment } = company
  const baoxiaoId = await claimToPay()
  const [first, next] = [byLoan(baoxiaoId, await lend('80')), byLoan(baoxiaoId, await lend('50'))]
  await ok(byAdvance, first)
  // The cashier lowers the 80 to 60 while the first loan is linked. The next loan adds its 50,
  // which makes 110.
  await ok(save, { baoxiaoId, ...payment({ cnShifuJe: '0', cnYujieJe: '60' }) })
  await ok(byAdvance, next)
  expect((await claim(baoxiaoId)).cnYujieJe).toBe(110)
  // The 60 belonged to the first loan and leaves with it, so the 50 of the second remain, and not
  // 110 - 80 = 30.
  await ok(withoutAdvance, first)
  expect((await claim(baoxiaoId)).cnYujieJe).toBe(50)
})

it('counts as paid with nothing only while borrowed money covers the claim, and can be taken back', async () => {
  const { ok, refused, book, earned, lend, claimToPay, claim, payment, byMoney, byLoan, advance } = company
  const [baoxiaoId, other] = [await claimToPay(), await claimToPay()]
  const inState = async (cnShiFuStatus: number) =>
    (await ok<{ data: BaoxiaoRecord[] }>(path('query'), { cnShiFuStatus })).data.map((row) => row.baoxiaoId)
  // A payment of 0, which makes sense only if something else covers the claim.
  const nothing = payment({ cnShifuJe: '0' })

  const loan = await lend('600')
  await ok(byAdvance, byLoan(baoxiaoId, loan))
  // Another cashier has the page open from before.
  expect(await refused(save, { baoxiaoId, ...payment(), seenYujieJe: '0' })).toBe('400 该报销单的预借刚有变动，请返回后重新打开')
  // `seenYujieJe` is the borrowed amount that the page showed. It matches the 550.35 taken from
  // the loan, so saving works, while the page that still showed 0 was refused above.
  await ok(save, { baoxiaoId, ...nothing, cnYujieJe: '550.35', seenYujieJe: '550.35' })
  const entryOfIt = { baoxiaoId, accountId: company.cash, dmBalanceKmId: company.spent.dmBalanceKmId, balanceZy: '付报销款' }
  // Nothing was paid out, so there is nothing to book. The claim goes straight to state 1 without
  // passing through 2.
  expect(await refused(booking, entryOfIt)).toBe('400 请先保存付款信息')
  expect([await inState(1), await inState(2)]).toEqual([[baoxiaoId], []])
  // Without the loan a payment of 0 covers nothing, so the saved payment is undone and the cashier
  // is cleared.
  await ok(withoutAdvance, byLoan(baoxiaoId, loan))
  expect([await inState(1), (await claim(baoxiaoId)).cnShifuUserid]).toEqual([[], null])

  // What was paid isn't set off against an advance as well, from either side.
  await ok(save, { baoxiaoId, ...payment() })
  // The same link as asked for from the side of the advance, which names the check code
  // differently.
  const { baoxiaoIdCheckCode: ywIdCheckCode, ...named } = byLoan(baoxiaoId, loan)
  const fromThere = { ...named, ywType: 'BAOXIAO', ywId: baoxiaoId, ywIdCheckCode }
  for (const [to, fields] of [
    [byAdvance, byLoan(baoxiaoId, loan)],
    ['/api/ysyfyj-cancel/cancel-by-selected-yw', fromThere],
  ] as const)
    expect([to, await refused(to, fields)]).toEqual([to, '400 没有可核销的金额'])
  // Both refusals must leave the advance whole.
  expect((await advance(loan)).ysyfyjYe).toBe(600)
  // Nor is what an entry has paid beyond the payment that was saved.
  await ok(save, { baoxiaoId, ...payment({ cnShifuJe: '300' }) })
  const transfer = await book({ balanceJe: '600' })
  await ok(byEntry, byMoney(baoxiaoId, transfer))
  // The saved payment of 300 would leave 250.35 open, but the linked entry over 600 already pays
  // more than the claim, so nothing is left for the loan.
  expect(await refused(byAdvance, byLoan(baoxiaoId, loan))).toBe('400 没有可核销的金额')
  await ok(withoutEntry, byMoney(baoxiaoId, transfer))
  // Works after the entry was taken out, and clears the payment along with the cashier.
  await ok('/api/baoxiao/cnfk', { baoxiaoId, actionType: 'back' })
  expect(await claim(baoxiaoId)).toMatchObject({ cnShifuUserid: null, cnShifuJe: null, cnYujieJe: null })

  // An income taken for money that was lent.
  const income = await book(earned)
  await ok(byEntry, byMoney(other, income, '预借'))
  await ok(withoutEntry, byMoney(other, income, '预借'))
  // Letting go of the income must not leave an amount behind, neither a positive nor a negative
  // one.
  expect((await claim(other)).cnYujieJe ?? 0).toBe(0)
})

it('tells the cashier of a loan in the name of the claimant, whether or not his account is bound to it', async () => {
  const { admin, ok, book, spent, lend, claimToPay } = company
  const clerk = await server.newMember(admin.companyId, ['8564'])
  // Returns whether there is a loan for the claimant, and the ids of the employees he may be.
  const told = async (baoxiaoId: number) => {
    const { hasYsyfyj, claimantIds } = await ok<CnfkRecord>(path('record-get'), { baoxiaoId })
    return [hasYsyfyj, claimantIds]
  }
  // This claim names no employee, so a loan can be matched by the claimant's name alone.
  const older = await claimToPay({ employeeId: '' }, clerk)
  await lend('500')
  // The loan just made belongs to somebody else and must not be reported.
  expect(await told(older)).toEqual([false, []])
  const { employeeId: known } = await ok('/api/employee/create', { employeeName: '小红' })
  await lend('500', { employeeId: known })
  expect(await told(older)).toEqual([true, [known]])
  const hasUnread = async () => (await ok<CnfkRecord>(path('record-get'), { baoxiaoId: older })).hasUnreadLoan
  expect(await hasUnread()).toBe(false)
  // An entry with `ysyfBj` set in the claimant's name is reported as an unread loan, beside the
  // advances.
  await book({ ...spent, employeeId: known, ysyfBj: 1 })
  expect(await hasUnread()).toBe(true)

  // Of those that another group has entered he is told, though he can't set them off.
  const cashier = await server.newMember(admin.companyId, ['8561'])
  // Pairs what exists with what this cashier may see, for advances and for journal entries.
  const seen = async () => {
    const { hasYsyfyj, seesYsyfyj, hasUnreadLoan, seesUnreadLoan } = await cashier.ok<CnfkRecord>(path('record-get'), { baoxiaoId: older })
    return [hasYsyfyj, seesYsyfyj, hasUnreadLoan, seesUnreadLoan]
  }
  expect(await seen()).toEqual([true, true, true, true])
  await admin.configure('ccc_ysyfyj_jsons', { query_self: '1' })
  await admin.configure('companyConfig_code_accountBalance_jsons', { query_self: '1' })
  // With both lists limited to own records he still learns that something exists, but no longer
  // sees it.
  expect(await seen()).toEqual([true, false, true, false])

  // Now there are two of the name, and what he claims names the other one.
  await ok('/api/employee/batch-make-employee-no-bind-user')
  const { employeeId: bound } = (await clerk.get('/app/userself/currentUserInfo')).data.companyList[0]
  // Both employees of that name count, whether the claim names none of them or the one bound to
  // the account.
  expect(await told(older)).toEqual([true, [known, bound]])
  expect(await told(await claimToPay({ employeeId: bound }, clerk))).toEqual([true, [known, bound]])
})

describe('an advance', () => {
  it('is taken for the borrowed money that was typed before it was picked', async () => {
    const { ok, book, spent, lend, claimToPay, claim, payment, byLoan, byMoney } = company
    const baoxiaoId = await claimToPay()
    const borrowed = async () => (await claim(baoxiaoId)).cnYujieJe
    const type = async (cnYujieJe: string) => ok(save, { baoxiaoId, ...payment({ cnShifuJe: '0', cnYujieJe }) })
    // Lends the amount, links it to the claim, and returns the link so that it can be taken out
    // later.
    const pick = async (je: string) => {
      const loan = byLoan(baoxiaoId, await lend(je))
      await ok(byAdvance, loan)
      return loan
    }
    await type('50')
    // The first loan of 50 stands for the 50 that were typed and the second adds 30, so the sum is
    // 80 and not 130.
    const [same, more] = [await pick('50'), await pick('30')]
    expect(await borrowed()).toBe(80)
    await ok(withoutAdvance, same)
    // The other loan covers 30 of the 50 that were typed, so the amount goes back to 50 and not to
    // 30.
    expect(await borrowed()).toBe(50)
    await ok(withoutAdvance, more)
    const entry = byMoney(baoxiaoId, await book({ ...spent, balanceJe: '80' }), '预借')
    await ok(byEntry, entry)
    // The entry over 80 takes in the 50 typed earlier.
    expect(await borrowed()).toBe(80)
    // Saved as the form shows it, nothing new was typed.
    await type('80')
    // Saving the 80 as shown didn't count as typing, so the 50 from the beginning come back.
    await ok(withoutEntry, entry)
    expect(await borrowed()).toBe(50)

    // What is typed beside a loan comes to it.
    const first = await pick('20')
    // With 20 linked, 60 means that 40 were typed beside the loan.
    await type('60')
    const next = await pick('15')
    // The loan of 15 is taken as part of these 40, so the sum stays at 60. Without the first loan
    // the 40 are left, of which 15 are covered.
    expect(await borrowed()).toBe(60)
    await ok(withoutAdvance, first)
    expect(await borrowed()).toBe(40)

    // Once the claim was given back, none of it is left.
    await ok(withoutAdvance, next)
    // A claim can't be given back while a loan is linked, so the last one was taken out first. Had
    // the 40 survived, the sum below would be 40 and not 10.
    for (const actionType of ['back', 'to']) await ok('/api/baoxiao/cnfk', { baoxiaoId, actionType })
    await pick('10')
    expect(await borrowed()).toBe(10)
  })

  it('is set off as far as the claim is open, from either side', async () => {
    const { ok, refused, dollars, inDollars, earned, lend, advance, claimToPay, claim, advancesOfClaim, byLoan, writeOffs } = company
    const baoxiaoId = await claimToPay()
    const fromAdvance = (ysyfyjId: number) => {
      const { baoxiaoIdCheckCode: ywIdCheckCode, ...named } = byLoan(baoxiaoId, ysyfyjId)
      return { ...named, ywType: 'BAOXIAO', ywId: baoxiaoId, ywIdCheckCode }
    }
    // Money received in advance is not a loan to an employee, so a claim can't settle it from
    // either side.
    const deposit = await lend('100', earned)
    expect(await refused(byAdvance, byLoan(baoxiaoId, deposit))).toBe('400 预收款不能用报销单核销')
    expect(await refused('/api/ysyfyj-cancel/cancel-by-selected-yw', fromAdvance(deposit))).toBe('400 预收款不能用报销单核销')

    const [small, foreign] = [await lend('200'), await lend('100', { accountId: dollars })]
    expect(await ok(path('record-get'), { baoxiaoId })).toMatchObject({ hasYsyfyj: true, defaultDmBalanceKmId: 0 })
    await ok(byAdvance, byLoan(baoxiaoId, small))
    expect(await refused(byAdvance, byLoan(baoxiaoId, small))).toBe('400 已关联当前记录')
    await ok(byAdvance, byLoan(baoxiaoId, foreign))
    // After the 200, 350.35 are open, which at 7.15 is exactly 49 dollars. So 51 of the 100
    // dollars are left.
    expect([(await advance(small)).ysyfyjYe, (await advance(foreign)).ysyfyjYe]).toEqual([0, 51])
    // The amount set off keeps its old rate. At 7 it would be 200 + 343 = 543.35.
    await ok('/api/money-rate/update', { ...inDollars, moneyJldw: '美元', lastMoneyRate: 7 })
    expect((await claim(baoxiaoId)).cnYujieJe).toBe(550.35)
    const { ysyfyjList, ysyfyjCancelMap } = await advancesOfClaim(baoxiaoId)
    // Write-offs are kept in the currency of the advance, hence 49 and not 350.35.
    expect([ysyfyjList.length, ysyfyjCancelMap]).toEqual([2, { [small]: { cancelJe: 200 }, [foreign]: { cancelJe: 49 } }])
    expect(await refused('/api/baoxiao/cnfk', { baoxiaoId, actionType: 'back' })).toBe('400 该报销单已关联日记账或预付，请先移出')

    await ok(withoutAdvance, byLoan(baoxiaoId, small))
    // With the first loan gone, the claim must point to the write-off of the one that remains.
    const [{ cancelId, ywTitle }] = await writeOffs(foreign)
    expect([ywTitle, (await claim(baoxiaoId)).ysyfyjCancelId]).toEqual(['1 出差', cancelId])
    // Removing the write-off from the side of the advance clears the claim as well, and both
    // advances have their full amounts again.
    await ok('/api/ysyfyj-cancel/cancel-remove', { cancelId })
    expect(await claim(baoxiaoId)).toMatchObject({ cnYujieJe: null, ysyfyjCancelId: 0 })
    expect([(await advance(small)).ysyfyjYe, (await advance(foreign)).ysyfyjYe]).toEqual([200, 100])

    await ok('/api/ysyfyj-cancel/cancel-by-selected-yw', fromAdvance(small))
    expect(await claim(baoxiaoId)).toMatchObject({ cnYujieJe: 200 })
    // A link made from the advance is seen by a second try from there, too.
    expect(await refused('/api/ysyfyj-cancel/cancel-by-selected-yw', fromAdvance(small))).toBe('400 该记录已被关联，请先取消关联。')
  })

  it('is neither shown nor taken out by a cashier who sees his own ones alone', async () => {
    const { admin, ok, lend, claimToPay, byLoan, advancesOfClaim } = company
    const [baoxiaoId, loan] = [await claimToPay(), await lend('200')]
    await ok(byAdvance, byLoan(baoxiaoId, loan))
    // The loan was entered by the admin, so this setting hides it from the cashier made next.
    await admin.configure('ccc_ysyfyj_jsons', { query_self: 1 })
    const cashier = await server.newMember(admin.companyId, ['8561', '6011'])
    expect(await cashier.ok(path('ysyfyj-list'), { baoxiaoId })).toEqual({ ysyfyjList: [], ysyfyjCancelMap: {} })
    expect(await cashier.refused(withoutAdvance, byLoan(baoxiaoId, loan))).toBe('400 该预收预付记录不存在，或者您不能查看')
    // Read by the admin, the link is still there, so the refusal took nothing out.
    expect((await advancesOfClaim(baoxiaoId)).ysyfyjCancelMap).toEqual({ [loan]: { cancelJe: 200 } })
  })

  it('never gives more than it has, however many claims want it at once', async () => {
    const { refused, lend, advance, claimToPay, claim, byLoan } = company
    const loan = await lend('800')
    const claims = [await claimToPay(), await claimToPay(), await claimToPay()]
    // All three ask at the same moment for 550.35 out of 800. The answers are sorted because the
    // order in which they are served is open.
    const answers = await Promise.all(claims.map((baoxiaoId) => refused(byAdvance, byLoan(baoxiaoId, loan))))
    expect(answers.sort()).toEqual(['200 ', '200 ', '400 没有可核销的金额'])
    const covered = await Promise.all(claims.map(async (baoxiaoId) => (await claim(baoxiaoId)).cnYujieJe ?? 0))
    // One claim is covered in full, the next gets the remaining 249.65 and the third nothing.
    // Together that is exactly 800, so the advance ends at 0 and not below it.
    expect([covered.sort((a, b) => a - b), (await advance(loan)).ysyfyjYe]).toEqual([[0, 249.65, 550.35], 0])
  })
})
