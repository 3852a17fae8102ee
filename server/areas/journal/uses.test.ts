/*
 * Checks over HTTP that a journal entry can't quietly be used twice for debts, claims, orders,
 * wages, applications or advances. The tests share one server, but each sets up its own company
 * through paymentCompany, whose helpers make records and build request bodies. The central
 * exchange is a first request with isForce 0, a question that states what the entry is already
 * used for, and a second request with isForce 1 that repeats the stated sum. Later tests correct
 * amounts and watch the settlements follow. The last one lets random requests compete and looks
 * for wrong sums directly in the database.
 */
import { sql } from 'drizzle-orm'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { BookedEntry } from '@/api/debts'
import type { ExternalBalance } from '@/api/journal'
import type { Agreed } from '@/api/kit'
import type { StuffOrderCancel } from '@/api/orders'
import type { SalarySheet, SalaryTemplate } from '@/api/salary'
import { sumUsed, usedElsewhere } from '@/components/candidates/candidates'
import { rows } from '../../db/db'
import { stuffOrder } from '../../db/orders'
import { startTestServer, type TestServer } from '../../testing'
import { paymentCompany } from '../../testing/paymentCompany'
import { random } from '../../testing/random'
import { wrongSums } from '../../testing/sums'

/**
 * Filled by beforeAll, so it can be used inside tests and helpers but not while the module loads.
 */
let server: TestServer

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

/** Orders of 300, and a pay list with rows of 120. */
async function toPay({ admin, ok }: Awaited<ReturnType<typeof paymentCompany>>) {
  const { companyId, userId } = admin
  // Orders are inserted straight into the table, so the company and user columns have to be given
  // by hand.
  const made = { companyId, createUserId: userId, lastupdateUserId: userId }
  const orderOf = async (code: string) => {
    const paper = { type: 'GH', symbol: 1, code, rq: '2026-03-01', receiveRq: '2026-03-01', sl: '1', je: '300', spStatus: 1 } as const
    return (
      await server.db
        .insert(stuffOrder)
        .values({ ...made, ...paper })
        .returning()
    )[0].stuffOrderId
  }
  const [{ tplId }] = await ok<SalaryTemplate[]>('/api/salary/template-list')
  await ok('/api/salary/create', { tplId, copyLast: '0', yyyyMM: '2026-03', name: '三月工资' })
  // Takes the first list of the answer, which holds as long as toPay runs once for a new company.
  const [{ salaryMainId }] = (await ok<{ data: { salaryMainId: number }[] }>('/api/salary/query')).data
  // Ids of the rows already handed out. The rows all carry the same name and amounts, so a new one
  // can be told only by its id not being in here: the first call finds one row, the second finds
  // two and skips the first.
  const given = new Set<number>()
  const payRow = async () => {
    await ok('/api/salary/detail-create', { salaryMainId, employeeId: '0', employeeName: '张三', c01: '120', c03: '120', c06: '120' })
    const { salaryDetailList } = await ok<SalarySheet>('/api/salary/detail-query', { salaryMainId })
    const { salaryDetailId } = salaryDetailList.find((row) => !given.has(row.salaryDetailId))!
    given.add(salaryDetailId)
    return salaryDetailId
  }
  return { orderOf, salaryMainId, payRow }
}

/** What the question says that an entry is used for. */
const usedIn = (msg: string) => sumUsed(usedElsewhere({ response: { data: { msg: msg.replace(/^\d+ /, '') } } })!)

// Runs each kind of use against each other kind on a fresh entry, then turns to advances, which
// can pay as well as be paid. The order of a pair matters, because the question has to name the
// use that came first.
it('asks whoever picks an entry that pays something already, whichever came first', async () => {
  const company = await paymentCompany(server)
  const { refused, book, spent, owe, payable, choice, claimToPay, byMoney, moved, advanceBy, byEntry } = company
  const { applicationToPay, forApplication, lend, byLoan } = company
  const { orderOf, salaryMainId, payRow } = await toPay(company)
  const { checkCodes } = server.services
  /** By what each asks to use an entry: a request that hasn't been sent. */
  const ways: Record<string, (balanceId: number) => Promise<[path: string, fields: object]>> = {
    // Like the other ways, this makes a new record before it returns its request. Two requests
    // from the same way therefore have just the entry in common, and whatever goes wrong between
    // them comes from the entry.
    应付: async (id) => ['/api/should-inc-pay/cancel-by-selected-yw', choice(await owe({ ...payable, shouldJe: '40' }), id)],
    报销单: async (id) => ['/api/baoxiao/cnfk-selected-from-balance', byMoney(await claimToPay(), id)],
    购货订单: async (balanceId) => [
      '/api/stuff/cancel-stuff-order-by-balance',
      { stuffOrderId: await orderOf(`GH${balanceId}`), balanceId },
    ],
    // The pay list wants a check code beside the id of the entry, so one is made by the server's
    // own service.
    工资表: async (balanceId) => {
      const entry = { balanceId, balanceIdCheckCode: checkCodes.of('balance', balanceId) }
      return ['/api/salary/balance-selected-save', { salaryMainId, salaryDetailIds: await payRow(), ...entry }]
    },
    用款申请单: async (id) => ['/api/apply/cnfk-selected-from-balance', forApplication(await applicationToPay(), id)],
    预收: async (id) => ['/api/ysyfyj-cancel/cancel-by-selected-yw', byEntry(await advanceBy(), id)],
  }
  // The agreement is spread last and so wins over an isForce among the fields. The answer is the
  // status, a space and the message, which makes a plain success '200 '.
  const send = ([path, fields]: [string, object], agreed: Agreed = { isForce: 0 }) => refused(path, { ...fields, ...agreed })
  // A matcher, not a text: it stands for the answer to somebody whose agreement rests on a sum
  // that no longer holds.
  const news = expect.stringContaining('(-1){"message":"所选记录的核销刚刚有变动')

  // Six kinds make 36 pairs, of which 35 are run.
  for (const first of Object.keys(ways)) {
    for (const [second, way] of Object.entries(ways)) {
      // An entry can write off a single advance, so there is no second one to agree to.
      if (first === '预收' && second === '预收') continue
      const balanceId = await book({ ...spent, balanceJe: '1000' })
      // The kind stands in the compared array just so that a failure says which pair broke; the
      // later checks do the same.
      expect([first, await send(await ways[first](balanceId))]).toEqual([first, '200 '])
      // Both requests are prepared before the question is asked, so that the two can be sent at
      // the same moment later on.
      const uses = [await way(balanceId), await way(balanceId)]
      const question = await send(uses[0])
      // What was applied for is paid by the same entry.
      if (first === '用款申请单' && second !== first) {
        // Nothing was asked, so there is nothing to agree to and the rest of the round is left
        // out. An application after another application doesn't come here and is asked about like
        // the others.
        expect([second, question]).toEqual([second, '200 '])
        continue
      }
      expect([first, second, question]).toEqual([first, second, expect.stringContaining(`(-1){"message":"所选记录已用于核销"`)])
      // The title has to be that of the earlier use, which shows that the question tells what the
      // entry pays and not what is being asked for.
      expect(question).toContain(`"nodbIncPayTitle":"${first}"`)
      // Two have read it, and the first of them changes it.
      const agreed = { isForce: 1, usedJe: usedIn(question) } as const
      const answers = await Promise.all(uses.map((use) => send(use, agreed)))
      // Of advances an entry writes off one alone.
      const isOnly = second === '预收'
      // Sorting puts '200 ' before '400 …', so it doesn't matter which of the two requests wins.
      expect([first, second, answers.sort()]).toEqual([first, second, ['200 ', isOnly ? '400 该记录已被关联，请先取消关联。' : news]])
      // Without usedJe there is no sum to compare, so insisting alone gets through even after the
      // change above.
      if (!isOnly) expect([first, second, await send(await way(balanceId), { isForce: 1 })]).toEqual([first, second, '200 '])
    }
  }

  // An advance pays by what it has: its entries pay nothing that it could pay itself, and the other way round.
  const advance = await advanceBy({ ...spent })
  // The entry that belongs to the advance, to be offered below as if it were a free one.
  const [{ balanceId: inAdvance }] = await company.entriesOf(advance)
  // Insisting doesn't help with these three kinds. The check accepts whatever answer isn't a
  // success, since the wording differs between them.
  for (const kind of ['应付', '报销单', '预收'])
    expect([kind, await send(await ways[kind](inAdvance), { isForce: 1 })]).not.toEqual([kind, '200 '])
  // Orders and wages can't be paid by an advance itself, so its entry brings up the usual
  // question, with the advance as the earlier use.
  for (const kind of ['购货订单', '工资表']) expect(await send(await ways[kind](inAdvance))).toContain('"nodbIncPayTitle":"预付"')
  const ofOrder = await book(spent)
  await send(await ways.购货订单(ofOrder))
  // The other way round: an entry that already pays an order is moved into the advance. The same
  // request is sent twice, first to be asked and then with the agreed 100.
  const moveIn = ['/api/ysyfyj/ysyfyj-balance-selected-save', moved(advance, ofOrder)] as [string, object]
  expect(await send(moveIn)).toContain('"nodbIncPayTitle":"购货订单"')
  expect(await send(moveIn, { isForce: 1, usedJe: 100 })).toBe('200 ')

  // An advance that has settled something is asked about, too.
  const loan = await lend('200')
  // choice builds the request for a journal entry; the two fields after the spread turn it into
  // one for the advance. Each call makes another debt of 40.
  const settle = async (): Promise<[string, object]> => [
    '/api/should-inc-pay/cancel-by-selected-yw',
    { ...choice(await owe({ ...payable, shouldJe: '40' }), loan), ywType: 'YSYFYJ', ywIdCheckCode: checkCodes.of('ysyfyj', loan) },
  ]
  expect(await send(await settle())).toBe('200 ')
  // By now 40 of the advance's 200 are used. A debt and a claim are both prepared against that
  // state.
  const uses: [string, object][] = [await settle(), ['/api/baoxiao/cnfk-selected-from-ysyfyj', byLoan(await claimToPay(), loan)]]
  // Asking changes nothing, so the second question still states 40.
  for (const use of uses) expect(usedIn(await send(use))).toBe(40)
  expect(await send(uses[0], { isForce: 1, usedJe: 40 })).toBe('200 ')
  // The debt before it brought the used sum from 40 to 80, so an agreement to 40 is turned down,
  // though it comes from a claim and not from a debt.
  expect(await send(uses[1], { isForce: 1, usedJe: 40 })).toEqual(news)
})

// Two debts share the code 8, so a list of uses that was keyed by code would lose one of them.
it('tells uses of one entry apart that have the same number', async () => {
  const { ok, refused, book, spent, owe, payable, choice } = await paymentCompany(server)
  const balanceId = await book({ ...spent, balanceJe: '300' })
  // The first debt finds the entry unused and needs no agreement; the second has to insist.
  for (const isForce of [0, 1]) {
    const debt = await owe({ ...payable, shouldJe: '150', shouldCode: '8' })
    await ok('/api/should-inc-pay/cancel-by-selected-yw', { ...choice(debt, balanceId), isForce })
  }
  // Two settlements of 150 take up the whole 300, so lowering the entry to 200 is refused. The
  // message has to list 应付8 twice.
  expect(await refused('/api/accountBalance/update', { ...spent, balanceId, balanceJe: '200' })).toBe(
    '400 这笔款项已用于应付8、应付8，金额不能低于已核销的部分',
  )
})

it('gives back to what an entry pays what that lost by a slip', async () => {
  const company = await paymentCompany(server)
  const { ok, refused, book, spent, earned, owe, payable, choice, named, debt, settlements } = company
  const { orderOf, salaryMainId, payRow } = await toPay(company)
  // A slip is a correction down to 20 followed by one to the right amount. The first cuts what the
  // entry pays, and the second has to bring it back.
  const slip = async (fields: object, balanceId: number, balanceJe: string) => {
    for (const je of ['20', balanceJe]) await ok('/api/accountBalance/update', { ...fields, balanceId, balanceJe: je })
  }
  const settle = '/api/should-inc-pay/cancel-by-selected-yw'

  // Entry and debt are both 1000, but the settlement is then set to 600 by hand. After the slip
  // 1000 - 600 = 400 must be open again: the settlement gets back its 600 and doesn't grow to fill
  // the entry.
  const received = await book({ ...earned, balanceJe: '1000' })
  const shouldIncPayId = await owe({ shouldJe: '1000' })
  await ok(settle, choice(shouldIncPayId, received))
  const [{ cancelId }] = await settlements(shouldIncPayId)
  await ok('/api/should-inc-pay/cancel-update', { ...named(shouldIncPayId), cancelId, cancelJe: '600', cancelRq: '2026-03-01' })
  await slip(earned, received, '1000')
  expect((await debt(shouldIncPayId)).shouldYe).toBe(400)

  // Two wages and an order, of 300, are paid by one transfer.
  const transfer = await book({ ...spent, balanceJe: '240' })
  // join puts a comma between the ids, so both rows go in one field.
  const salaryDetailIds = [await payRow(), await payRow()].join()
  const entry = { balanceId: transfer, balanceIdCheckCode: server.services.checkCodes.of('balance', transfer) }
  await ok('/api/salary/balance-selected-save', { salaryMainId, salaryDetailIds, ...entry })
  await slip(spent, transfer, '540')
  // The question states what the wages got back after the cut to 20: their 240 and no part of the
  // other 300.
  expect(usedIn(await refused(settle, choice(await owe({ ...payable, shouldJe: '40' }), transfer)))).toBe(240)
  const gaps = async () =>
    (await ok<SalarySheet>('/api/salary/detail-query', { salaryMainId })).salaryDetailList.map(({ balanceGap }) => balanceGap)
  // Both rows show the gap of their common entry, 540 - 240 = 300, and not a share of it.
  expect(await gaps()).toEqual([300, 300])
  // The wages already use the transfer, so the order has to insist. It takes the remaining 300 and
  // closes the gap on both rows.
  await ok('/api/stuff/cancel-stuff-order-by-balance', { stuffOrderId: await orderOf('GH1'), balanceId: transfer, isForce: 1 })
  expect(await gaps()).toEqual([0, 0])
})

it('corrects an entry with the settlement that it was booked for, and tells what comes of a correction before it is stored', async () => {
  const { admin, ok, refused, cash, bank, dollars, earned, book, owe, choice, named, debt, settlements, entry } =
    await paymentCompany(server)
  // typed gets a settlement that is booked together with its entry, picked gets one from an entry
  // that existed before. Only the first may carry its entry along when corrected.
  const [typed, picked] = [await owe({ shouldJe: '8000', dmBalanceKmId: earned.dmBalanceKmId }), await owe({ shouldJe: '100' })]
  const receipt = { accountId: cash, balanceRq: '2026-03-01', balanceJe: '5000' }
  await ok('/api/should-inc-pay/cancel-balance-create', { ...receipt, shouldIncPayId: typed })
  await ok('/api/should-inc-pay/cancel-by-selected-yw', choice(picked, await book({ ...earned, balanceJe: '100' })))
  // For this settlement ywId is the id of the journal entry, which is why it is passed to entry
  // and to the trial correction further down.
  const [{ cancelId, ywId }] = await settlements(typed)
  const [other] = await settlements(picked)
  const bookedFor = async (cancelId: number) =>
    (await ok<{ booked?: BookedEntry }>('/api/should-inc-pay/cancel-get-by-id', { cancelId })).booked
  // Both settlements have an entry behind them, but just the one booked together with it reports
  // booked.
  expect([await bookedFor(cancelId), await bookedFor(other.cancelId)]).toEqual([
    { mayFollow: true, isReconciled: false, je: 5000, moneyJldw: '元' },
    undefined,
  ])
  // What is open on the debt and what the entry comes to, read together because withEntry decides
  // whether the second moves.
  const sums = async () => [(await debt(typed)).shouldYe, (await entry(ywId)).accountBalance.balanceJe]
  const settle = (cancelJe: string, withEntry: number) =>
    refused('/api/should-inc-pay/cancel-update', { ...named(typed), cancelId, cancelJe, cancelRq: '2026-03-01', withEntry })
  // The cases build on each other. With the entry, 500 leaves 8000 - 500 = 7500 open and 6000
  // leaves 2000, and the entry takes the same amount. Without it, 600 leaves 7400 open while the
  // entry stays at 6000.
  for (const [cancelJe, withEntry, after] of [
    ['500', 1, [7500, 500]],
    ['6000', 1, [2000, 6000]],
    ['600', 0, [7400, 6000]],
  ] as const)
    expect([await settle(cancelJe, withEntry), await sums()]).toEqual(['200 ', after])
  // The debt of 8000 would bear 6001; it is the entry of 6000 that sets the limit when it isn't to
  // follow.
  expect(await settle('6001', 0)).toBe('400 核销金额不能大于所选记录可核销的6000.00，请先在日记账中修改金额')
  // Once the account is checked against the bank, the same refusal has to name the step that comes
  // first, undoing the check.
  await ok('/api/account-check-bank/save', { accountId: cash, checkBankBalanceRq: '2026-03-01', checkBankYe: '6000' })
  expect(await settle('6001', 0)).toBe('400 核销金额不能大于所选记录可核销的6000.00，该笔日记账已对账，请先撤销对账，再修改金额')
  // Undone again, so that the corrections below meet an entry that isn't reconciled.
  await ok('/api/account-check-bank/cancel-last', { accountId: cash })
  // 97.90 dollars are a cent less than that.
  const abroad = await owe({ shouldJe: '715', dmBalanceKmId: earned.dmBalanceKmId })
  await ok('/api/should-inc-pay/cancel-balance-create', { ...receipt, accountId: dollars, balanceJe: '715', shouldIncPayId: abroad })
  const [{ cancelId: inDollars }] = await settlements(abroad)
  const corrected = { cancelId: inDollars, cancelJe: '700.01', cancelRq: '2026-03-01', withEntry: 1 }
  await ok('/api/should-inc-pay/cancel-update', { ...named(abroad), ...corrected })
  // 715 - 700.01 = 14.99: the debt keeps the typed amount to the cent, though the entry in dollars
  // can't match it exactly.
  expect((await debt(abroad)).shouldYe).toBe(14.99)

  // With isTrial the update answers what would come of it. An entry of 60 would leave 8000 - 60 =
  // 7940 open on the debt.
  const correction = { ...earned, accountId: cash, balanceId: ywId, balanceJe: '60', isTrial: 1 }
  const { shouldCode: code } = await debt(typed)
  expect(await ok('/api/accountBalance/update', correction)).toEqual({ uses: [{ title: '应收', code, open: 7940, moneyJldw: '元' }] })
  // A member with this one right learns which debt is touched, but not what is open on it.
  const clerk = await server.newMember(admin.companyId, ['301112'])
  expect(await clerk.ok('/api/accountBalance/update', correction)).toEqual({ uses: [{ title: '应收', code }] })
  // Neither trial has stored anything: the sums are those of the last settlement above.
  expect(await sums()).toEqual([7400, 6000])
  const between = { fromAccountId: cash, toAccountId: bank, balanceRq: '2026-03-01', balanceJe: '5000' }
  const { toBalanceId: balanceId } = await ok('/api/accountBalance/create-account-to-account', between)
  // The update sends the entry as a whole, so the category that the transfer was given is read
  // back and sent unchanged.
  const { dmBalanceKmId } = (await entry(balanceId)).accountBalance
  // The trial touches one half of a transfer. The answer tells that the half on the cash account
  // would stay at 5000.
  expect(
    await ok('/api/accountBalance/update', { ...earned, accountId: bank, balanceId, dmBalanceKmId, balanceJe: '500', isTrial: 1 }),
  ).toEqual({
    uses: [],
    otherHalf: { accountName: '现金', je: 5000, moneyJldw: '元' },
  })
})

// Plays the same course for a claim and for an order: pay in full, link a refund, turn the refund
// into a payment and back, then pay the refunded part again.
it('counts money that came back as a whole, until it is corrected into a payment or others have paid it again', async () => {
  const company = await paymentCompany(server)
  const { ok, refused, book, spent, earned, claimToPay, byMoney, entriesOfClaim } = company
  const { orderOf } = await toPay(company)
  const [claim, order] = [await claimToPay(), await orderOf('GH1')]
  // Each case brings its own way to link, unlink and list entries, and the amount that pays it in
  // full. The last member is where the two differ: the claim refuses to let the refund go, the
  // order allows it.
  const linked: [
    link: (balanceId: number) => Promise<unknown>,
    unlink: (balanceId: number) => Promise<string>,
    entries: () => Promise<ExternalBalance[]>,
    whole: string,
    unlinked: RegExp,
  ][] = [
    [
      (balanceId) => ok('/api/baoxiao/cnfk-selected-from-balance', byMoney(claim, balanceId)),
      (balanceId) => refused('/api/baoxiao/cnfk-remove-from-balance', byMoney(claim, balanceId)),
      async () => (await entriesOfClaim(claim)).balanceList,
      '550.35',
      /会多付20.00元，请先移出其他付款记录$/,
    ],
    [
      (balanceId) => ok('/api/stuff/cancel-stuff-order-by-balance', { stuffOrderId: order, balanceId }),
      (balanceId) => refused('/api/stuff/remove-stuff-order-cancel', { stuffOrderId: order, balanceId }),
      async () => Object.values((await ok<StuffOrderCancel>('/api/stuff/list-stuff-order-cancel', { stuffOrderId: order })).balanceMap),
      '300',
      // It says that it is overpaid.
      /^200 $/,
    ],
  ]
  for (const [link, unlink, entries, whole, unlinked] of linked) {
    // The refund is an entry of income, so linking it lowers what has been paid instead of adding
    // to it.
    const [payment, refund] = [await book({ ...spent, balanceJe: whole }), await book({ ...earned, balanceJe: '20' })]
    await link(payment)
    await link(refund)
    // Keyed by entry, so the order in which the entries are listed plays no part.
    const counted = async () => Object.fromEntries((await entries()).map(({ balanceId, linkedJe }) => [balanceId, linkedJe]))
    expect(await counted()).toEqual({ [payment]: Number(whole), [refund]: 20 })
    const correct = (fields: object) => refused('/api/accountBalance/update', { ...fields, balanceId: refund })
    // As a payment the former refund finds nothing left to pay, since the first payment covers the
    // whole. It stays linked but counts 0.
    expect(await correct({ ...spent, balanceJe: '20' })).toBe('200 ')
    expect(await counted()).toEqual({ [payment]: Number(whole), [refund]: 0 })
    // Turned back into income, it has to count its full 20 again, so the link must have outlived
    // the time when it counted nothing.
    expect(await correct({ ...earned, balanceJe: '20' })).toBe('200 ')
    expect(await counted()).toEqual({ [payment]: Number(whole), [refund]: 20 })

    // Once it has been paid again, it can't just go.
    await link(await book({ ...spent, balanceJe: '20' }))
    // 20 has been paid again against the refund. With a refund of 5 that is 20 - 5 = 15 too much.
    expect(await correct({ ...earned, balanceJe: '5' })).toMatch(/会多付15.00元，请先移出其他付款记录$/)
    // A payment takes nothing off, whether it is of 20 or of 0, so the whole 20 would be overpaid.
    for (const balanceJe of ['20', '0']) expect(await correct({ ...spent, balanceJe })).toMatch(/会多付20.00元，请先移出其他付款记录$/)
    expect(await unlink(refund)).toMatch(unlinked)
  }
})

// Four clients at a time send random requests against a small stock of shared records, so that
// they often meet on the same one. After each round the database is searched for amounts that
// can't be right.
it('lets no entry pay more than it comes to, nor cover anything twice, while many work with them', async () => {
  const company = await paymentCompany(server)
  const {
    admin,
    book,
    spent,
    dollars,
    bank,
    owe,
    payable,
    choice,
    named,
    claimToPay,
    payment,
    byMoney,
    byLoan,
    lend,
    writeOffs,
    settlements,
    earned,
    inDollars,
    moved,
    applicationToPay,
    forApplication,
  } = company
  const { orderOf, salaryMainId, payRow } = await toPay(company)
  const rowIds = [await payRow(), await payRow()]
  const { companyId } = admin
  const entries = await Promise.all(['300', '41.3', '900', '120.55'].map((balanceJe) => book({ ...spent, accountId: bank, balanceJe })))
  // One entry in dollars, so that conversion is part of the contest too.
  entries.push(await book({ ...spent, accountId: dollars, balanceJe: '99.99' }))
  const debts = await Promise.all(['100', '250.5', '60'].map((shouldJe) => owe({ ...payable, shouldJe })))
  const claims = [await claimToPay(), await claimToPay()]
  const orders = [await orderOf('GH1'), await orderOf('GH2')]
  const loans = [await lend('200'), await lend('500.5'), await lend('80', { accountId: dollars })]
  const applications = [await applicationToPay({ applyJe: '500' }), await applicationToPay({ ...inDollars, applyJe: '60' })]
  /** Entries that somebody used once more although he had read what for, debts of which he typed what was paid, orders that lost a refund. */
  const insisted = new Set<string>()
  // Paths that have succeeded at least once, counted at the end.
  const kinds = new Set<string>()

  async function step(seed: number) {
    // The choices follow from the seed, so a step picks from its lists in a repeatable way; how
    // the four clients interleave does not.
    const below = random(seed)
    const one = <T>(list: readonly T[]) => list[below(list.length)]
    const [entry, debt, claim, order, loan] = [one(entries), one(debts), one(claims), one(orders), one(loans)]
    const application = one(applications)
    // A debt without settlements gives undefined here, and the requests below then fall back on id
    // 1.
    const cancelled = one(await settlements(debt))
    const offset = one(await writeOffs(loan))
    const day = { cancelRq: '2026-03-01', ywTitle: '1', dmMoneyRateId: 1, cancelJe: `${1 + below(300)}` }
    const money = { accountId: one([bank, dollars]), balanceRq: '2026-03-01', balanceJe: one(['300', '100']) }
    // The whole list is built each time and one request is drawn from it. A third member is given
    // where the server may ask about an entry that is in use; without it the step ends after one
    // request.
    const [path, fields, usedAgain] = one<[path: string, fields: object, balanceId?: number]>([
      ['/api/should-inc-pay/cancel-by-selected-yw', choice(debt, entry), entry],
      [
        '/api/should-inc-pay/cancel-by-selected-yw',
        { ...choice(debt, loan), ywType: 'YSYFYJ', ywIdCheckCode: codeOf('ysyfyj', loan), isForce: 1 },
      ],
      ['/api/should-inc-pay/cancel-update', { ...named(debt), ...day, cancelId: cancelled?.cancelId ?? 1 }],
      ['/api/should-inc-pay/cancel-remove', { cancelId: cancelled?.cancelId ?? 1 }],
      ['/api/baoxiao/cnfk-selected-from-balance', byMoney(claim, entry, one(['实付', '预借'])), entry],
      ['/api/baoxiao/cnfk-remove-from-balance', byMoney(claim, entry)],
      ['/api/baoxiao/cnfk-selected-from-ysyfyj', { ...byLoan(claim, loan), isForce: 1 }],
      [
        '/api/ysyfyj-cancel/cancel-other-create-or-update',
        { ...day, ysyfyjId: loan, ywType: 'BAOXIAO', ywId: 1, cancelId: offset?.cancelId ?? 1 },
      ],
      ['/api/stuff/cancel-stuff-order-by-balance', { stuffOrderId: order, balanceId: entry }, entry],
      ['/api/stuff/remove-stuff-order-cancel', { stuffOrderId: order, balanceId: entry }],
      ['/api/stuff/create-stuff-order-cancel', { ...money, stuffOrderId: order, seenNeedJe: money.balanceJe }],
      ['/api/baoxiao/cnfk-record-save', { baoxiaoId: claim, ...payment({ cnShifuJe: `${below(300)}` }) }],
      ['/api/apply/cnfk-selected-from-balance', forApplication(application, entry), entry],
      ['/api/apply/cnfk-remove-from-balance', forApplication(application, entry)],
      ['/api/apply/cnfk-balance-create', { ...money, applyId: application, dmBalanceKmId: spent.dmBalanceKmId }],
      ['/api/ysyfyj/ysyfyj-balance-selected-save', moved(loan, entry), entry],
      ['/api/ysyfyj/ysyfyj-balance-selected-remove', moved(loan, entry)],
      [
        '/api/salary/balance-selected-save',
        { salaryMainId, salaryDetailIds: one(rowIds), balanceId: entry, balanceIdCheckCode: codeOf('balance', entry) },
        entry,
      ],
      ['/api/stuff/audit-stuff-order', { stuffOrderIds: order, spStatus: one([0, 1, 1]) }],
      ['/api/accountBalance/update', { ...earned, balanceId: entry, balanceJe: below(8) * 25.5 }],
      ['/api/accountBalance/update', { ...spent, balanceId: entry, balanceJe: below(8) * 70.5 }],
      ['/api/accountBalance/update-only-account', { balanceId: entry, ...moveTo(one([bank, bank, dollars])) }],
    ])
    const { status, msg } = await admin.post(path, { companyId, ...fields })
    // A refusal is a fair answer, but any status other than 200 and 400 fails the test, with the
    // path to show where.
    expect([path, status, [200, 400].includes(status)]).toEqual([path, status, true])
    if (status === 200) kinds.add(path)
    // Noted whatever the answer was: the amount is typed by hand and may exceed the debt.
    if (path.endsWith('cancel-update')) insisted.add(`debt ${debt}`)
    const isReleased = path.endsWith('remove-stuff-order-cancel') && status === 200
    // Taking a refund off an order can leave it overpaid, which the order permits. The entry is
    // read after the removal to see whether it is income.
    if (isReleased && (await company.entry(entry)).accountBalance.balanceIncPay === 1) insisted.add(`order ${order}`)
    // below(6) is 0 about once in six times, so most questions are left unanswered and few entries
    // end up exempt.
    if (!usedAgain || !msg.startsWith('(-1)') || below(6)) return
    // The message comes without a status in front here, and usedIn reads it just as well.
    const agreed = await admin.post(path, { companyId, ...fields, isForce: 1, usedJe: usedIn(msg) })
    if (agreed.status === 200) insisted.add(`entry ${usedAgain}`)
  }
  // This and codeOf are constants declared after step, which works because step isn't called
  // before the rounds below.
  const moveTo = (newAccountId: number) => ({ newAccountId, newAccountIdCheckCode: codeOf('account', newAccountId) })
  const codeOf = (kind: 'balance' | 'account' | 'ysyfyj', id: number) => server.services.checkCodes.of(kind, id)

  /** What is used for more than it comes to, or counts as something else than it is worth. */
  const overused = () =>
    rows<{ record: string; whole: string; counted: string }>(
      server.db,
      sql`with entry as (select balance_id, balance_je, -balance_inc_pay as way, dm_money_rate_id = 1 as is_yuan from account_balance
            join account using (account_id) where account_balance.company_id = ${companyId})
        select 'entry ' || balance_id as record, balance_je as whole, sum(taken) as counted
          from balance_link join entry using (balance_id) group by 1, 2 having sum(taken) > balance_je
        union all select 'entry ' || balance_id, je, part from balance_link join entry using (balance_id), lateral (select coalesce(taken, balance_je) as part) as taking
          where yw_type <> 'SALARY' and je not between part * case when is_yuan then 1 else 7 end - 0.1 and part * case when is_yuan then 1 else 8 end + 0.1
        union all select 'order ' || stuff_order_id, stuff_order.je, sum(way * balance_link.je) from stuff_order
          join balance_link on yw_type = 'STUFF_ORDER' and yw_id = stuff_order_id join entry using (balance_id)
          where company_id = ${companyId} group by 1, 2 having sum(way * balance_link.je) > stuff_order.je
        union all select 'settlement ' || cancel_id, cancel_je, je from should_inc_pay_cancel
          join balance_link on balance_link.yw_type = 'SHOULDINCPAY' and balance_link.yw_id = cancel_id
          where company_id = ${companyId} and cancel_je <> je
        union all select 'debt ' || should_inc_pay_id, should_je, should_je - should_ye from should_inc_pay where company_id = ${companyId} and should_ye < 0
        union all select 'claim ' || baoxiao_id, baoxiao_je, linked_yujie_je + linked_shifu_je from baoxiao
          where company_id = ${companyId} and linked_yujie_je + linked_shifu_je > baoxiao_je
        union all select 'advance ' || ysyfyj_id, ysyfyj_je, ysyfyj_je - ysyfyj_ye from ysyfyj where company_id = ${companyId} and ysyfyj_ye < 0`,
    )
  // The amounts that a new exchange rate must leave alone. Ids of different tables can coincide,
  // so the rows are sorted by all three columns to make two readings comparable.
  const balances = () =>
    rows(
      server.db,
      sql`select should_inc_pay_id as id, should_ye as open, 0 as paid from should_inc_pay where company_id = ${companyId}
        union all select ysyfyj_id, ysyfyj_ye, ysyfyj_je from ysyfyj where company_id = ${companyId}
        union all select baoxiao_id, linked_yujie_je, linked_shifu_je from baoxiao where company_id = ${companyId}
        union all select apply_id, cn_shifu_je, 1 from apply where company_id = ${companyId} order by 1, 2, 3`,
    )

  const below = random(1)
  for (let round = 0; round < 80; round++) {
    // Seeds don't repeat: round 0 uses 1 to 4, round 1 uses 5 to 8, and round 79 ends with 320.
    // All four requests are over before anything is checked.
    await Promise.all([1, 2, 3, 4].map((client) => step(round * 4 + client)))
    // Names such as 'debt 12' have to be spelled alike in the query and in insisted. Settlements,
    // claims and advances are never put in there, so for them nothing is excused.
    const wrong = (await overused()).filter(({ record }) => !insisted.has(record))
    expect([round, wrong, await wrongSums(server.db, companyId)]).toEqual([round, [], []])
    // The rate changes in every tenth round, starting with round 0.
    if (round % 10) continue
    const before = await balances()
    // The new rate lies between 7.00 and 7.99. It has to stay within 7 and 8, the bounds by which
    // overused judges entries that aren't in yuan.
    await company.ok('/api/money-rate/update', { ...inDollars, lastMoneyRate: 7 + below(100) / 100 })
    expect(await balances()).toEqual(before)
  }
  // A run in which nearly everything was refused would find no wrong sums either, so at least 15
  // different paths must have succeeded.
  expect(kinds.size).toBeGreaterThan(14)
  await company.checkBalances()
})
