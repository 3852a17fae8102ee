/*
 * Checks, through the API of a test server, how a change to one record reaches those tied to it.
 * The tests follow one path: list-along is asked what a change would mean for the related records,
 * the keys it returns are sent as along with the update, and the records are read back.
 * Receivables, receipts, merged records, loans, claims and orders each take their turn. One server
 * serves them all, while each test starts with a company of its own.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import type { Along } from '@/api/journal'
import { startTestServer, type TestServer } from '../../testing'
import { orderCompany } from '../../testing/orderCompany'
import { paymentCompany, type PaymentCompany } from '../../testing/paymentCompany'

let server: TestServer
let company: PaymentCompany
let first: number, second: number

beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  // The company has to be there before the partners, which are created in it. partner is declared
  // further down, but the hook runs after the module has been read to its end.
  company = await paymentCompany(server)
  ;[first, second] = [await partner('甲'), await partner('乙')]
})
afterAll(() => server.stop())

const partner = async (partnerName: string) => (await company.ok('/api/partner/create', { partnerName })).dmPartnerId
const project = async (projectName: string) => (await company.ok('/api/project/create', { projectName })).dmProjectId
const employee = async (employeeName: string) => (await company.ok('/api/employee/create', { employeeName })).employeeId

/**
 * after holds the fields as they would be once changed. The default member is looked up at each
 * call, so it is the admin of the current test's company.
 */
const along = (ywType: string, ywId: number | number[], after: object, member = company.admin) =>
  member.ok<Along[]>('/api/accountBalance/list-along', { ywType, ywId: [ywId].flat().join(), ...after })

/** "+" is ticked, "?" isn't; "=" stays, "!" goes along anyway, "x" can't be changed by the member. */
const shown = (records: Along[]) =>
  records.map(
    ({ title, je, takes, isUsual, follows, keeps, barred, by }) =>
      `${by ? '  ' : ''}${follows.length ? '!' : takes.length ? (isUsual ? '+' : '?') : keeps.length ? '=' : barred.length ? 'x' : ''}${title}${je}`,
  )
const keys = (records: Along[]) => records.map(({ key }) => key).join()

/**
 * Books an entry and settles the debt in one call, whereas settle ties an entry that is booked
 * already. list-along tells them apart: the first kind comes ticked, the second doesn't.
 */
const receive = async (shouldIncPayId: number, balanceJe: string) =>
  company.ok('/api/should-inc-pay/cancel-balance-create', { shouldIncPayId, accountId: company.cash, balanceRq: '2026-03-20', balanceJe })
const settle = (shouldIncPayId: number, balanceId: number) =>
  company.ok('/api/should-inc-pay/cancel-by-selected-yw', company.choice(shouldIncPayId, balanceId))

describe('another customer', () => {
  // 40, 30, 5 and 25 settle the debt. The entry of 5 isn't offered, as it was booked for the
  // second partner already. The advance of 25 is offered unticked, with its own entry listed
  // beneath it.
  it('of a receivable is offered to what has settled it, if that was his', async () => {
    const { ok, book, earned, receivable, owe, advanceBy, byAdvance, entries } = company
    const shouldIncPayId = await owe({ dmPartnerId: first })
    await receive(shouldIncPayId, '40')
    await settle(shouldIncPayId, await book({ ...earned, balanceJe: '30', dmPartnerId: first }))
    await settle(shouldIncPayId, await book({ ...earned, balanceJe: '5', dmPartnerId: second }))
    const deposit = await advanceBy({ balanceJe: '25', dmPartnerId: first })
    await ok('/api/should-inc-pay/cancel-by-selected-yw', byAdvance(shouldIncPayId, deposit))

    const found = await along('SHOULDINCPAY', shouldIncPayId, { dmPartnerId: second })
    expect(shown(found)).toEqual(['?日记账30', '+日记账40', '?预收25', '  +日记账25'])
    await ok('/api/should-inc-pay/update', { ...receivable, shouldIncPayId, dmPartnerId: second, along: keys(found) })
    // Three entries have moved; the one of 5 had this partner before.
    expect((await entries()).map((entry) => entry.dmPartnerId)).toEqual([second, second, second, second])
    expect((await company.advance(deposit)).dmPartnerId).toBe(second)
  })

  it('of a receipt never reaches who owes, but a project does if that is wanted', async () => {
    const { ok, refused, admin, earned, owe, entries, debt } = company
    const shouldIncPayId = await owe({ dmPartnerId: first })
    await receive(shouldIncPayId, '40')
    const [{ balanceId }] = await entries()
    const dmProjectId = await project('一期')
    const found = await along('BALANCE', balanceId, { dmPartnerId: second, dmProjectId })
    // The partner of the receipt may differ from the debtor, so dmPartnerId is kept on the
    // receivable. The project could go along, but isn't ticked beforehand.
    expect(found).toMatchObject([{ title: '应收', code: '1', je: 40, keeps: ['dmPartnerId'], takes: ['dmProjectId'], isUsual: false }])
    const clerk = await server.newMember(admin.companyId, ['3011'])
    // The same question from a member with the right 3011 alone: the project moves from takes to
    // barred, since this member can't change the receivable.
    expect(await along('BALANCE', balanceId, { dmProjectId }, clerk)).toMatchObject([{ title: '应收', takes: [], barred: ['dmProjectId'] }])
    const stranger = await server.newCompany()
    expect(await stranger.refused('/api/accountBalance/list-along', { ywType: 'BALANCE', ywId: balanceId, dmProjectId })).toContain('400 ')

    const change = { ...earned, balanceId, balanceJe: '40', dmPartnerId: second, dmProjectId }
    // refused gives the status and the message, so "200 " means that the update went through.
    expect(await refused('/api/accountBalance/update', { ...change, along: keys(found) })).toBe('200 ')
    expect(await debt(shouldIncPayId)).toMatchObject({ dmPartnerId: first, dmProjectId })
    // Taken out again, it is taken out of both.
    const cleared = await along('BALANCE', balanceId, { dmProjectId: '' })
    expect(shown(cleared)).toEqual(['?应收40'])
    await ok('/api/accountBalance/update-item', { balanceId, dmPartnerId: first })
    await ok('/api/accountBalance/update', { ...change, dmPartnerId: first, dmProjectId: '', along: keys(cleared) })
    // The project sent as an empty string is read back as 0.
    expect(await debt(shouldIncPayId)).toMatchObject({ dmPartnerId: first, dmProjectId: 0 })
  })

  it('of a merged record or one of its parts is that of all, and what they share besides follows it', async () => {
    const { ok, admin, receivable, owe, debt } = company
    const [one, two] = [await project('一期'), await project('二期')]
    const parts = [await owe({ dmPartnerId: first }), await owe({ dmPartnerId: first, dmProjectId: two })]
    const { shouldIncPayId } = await ok('/api/should-inc-pay/merge', { shouldIncPay: 1, shouldIncPayIds: parts.join() })
    await receive(shouldIncPayId, '150')
    const all = () => Promise.all([shouldIncPayId, ...parts].map((id) => debt(id)))

    const change = { ...receivable, dmPartnerId: second }
    const found = await along('SHOULDINCPAY', parts[0], { dmPartnerId: second })
    // Asked for one part, the list begins with the merged record of 100 + 100 = 200. Its receipt
    // of 150 and the other part stand beneath it, and both receivables follow without a choice.
    expect(shown(found)).toEqual(['!应收200', '  +日记账150', '  !应收100'])
    await ok('/api/should-inc-pay/update', { ...change, shouldIncPayId: parts[0], along: keys(found) })
    expect(await all()).toMatchObject([{ dmPartnerId: second }, { dmPartnerId: second }, { dmPartnerId: second, dmProjectId: two }])

    const projects = await along('SHOULDINCPAY', shouldIncPayId, { dmProjectId: one })
    // The 100 offered is the part without a project. The part that has 二期 isn't listed and keeps
    // it.
    expect(shown(projects)).toEqual(['+日记账150', '+应收100'])
    await ok('/api/should-inc-pay/update', { ...change, shouldIncPayId, dmProjectId: one, along: keys(projects) })
    expect(await all()).toMatchObject([{ dmProjectId: one }, { dmProjectId: one }, { dmProjectId: two }])
    const ofProject = async (id: number) => (await ok('/api/should-inc-pay/query-from-external', { shouldIncPay: 1, dmProjectId: id })).data
    // A search by project finds the part that has it. The merged record has 一期 too, but must not
    // turn up beside its part.
    expect([await ofProject(one), await ofProject(two)]).toMatchObject(parts.map((id) => [{ shouldIncPayId: id }]))

    const clerk = await server.newMember(admin.companyId, ['4011'])
    const own = await owe({ dmPartnerId: second }, clerk)
    await ok('/api/should-inc-pay/merge', { shouldIncPay: 1, shouldIncPayIds: [shouldIncPayId, own].join() })
    // From here on the clerk may change just the receivables they made. Their own one is merged
    // with those of the admin, so a new partner would reach records closed to them: the question
    // and the update are both refused, with the same words.
    await admin.configure('ccc_should_inc_pay_jsons', { inc_edit_self: '1' })
    const other = { dmPartnerId: first }
    const why = '400 该记录与您不能修改的记录合并在一起，请先移出，再修改对方单位'
    expect(await clerk.refused('/api/accountBalance/list-along', { ywType: 'SHOULDINCPAY', ywId: own, ...other })).toBe(why)
    expect(await clerk.refused('/api/should-inc-pay/update', { ...receivable, ...other, shouldIncPayId: own })).toBe(why)
  })
})

it('a loan and its entry have one borrower, whose claim stays his own', async () => {
  const { ok, spent, lend, claimToPay, byLoan, entriesOf, advance, employeeId } = company
  const other = await employee('张三')
  const ysyfyjId = await lend('300')
  await ok('/api/baoxiao/cnfk-selected-from-ysyfyj', byLoan(await claimToPay(), ysyfyjId))
  const [{ balanceId }] = await entriesOf(ysyfyjId)
  const byEntry = await along('BALANCE', balanceId, { employeeId: other })
  // Asked from the entry, the claim stands beneath the loan that paid it; asked from the loan, it
  // stands beside the entry. Either way it keeps its employee.
  expect(shown(byEntry)).toEqual(['+预付300', '  =报销单300'])
  expect(shown(await along('YSYFYJ', ysyfyjId, { employeeId: other }))).toEqual(['+日记账300', '=报销单300'])

  const change = { ...spent, balanceId, balanceJe: '300', ysyfBj: 1 }
  await ok('/api/accountBalance/update', { ...change, employeeId: other, along: keys(byEntry) })
  expect(await advance(ysyfyjId)).toMatchObject({ employeeId: other, ywjyRq: '2026-03-10' })
  // Day and summary go along by themselves.
  await ok('/api/accountBalance/update', { ...change, employeeId, balanceRq: '2026-03-11', balanceZy: '备用金' })
  // The update before this sent no along, so the loan still has the other borrower although its
  // day and summary have changed.
  expect(await advance(ysyfyjId)).toMatchObject({ employeeId: other, ywjyRq: '2026-03-11', ysyfyjZy: '备用金' })
  // A key is the type followed by the id, so it can be written by hand. The update goes from the
  // loan to the entry this time.
  await ok('/api/ysyfyj/update', { ysyfyjId, ywjyRq: '2026-03-12', employeeId, along: `BALANCE${balanceId}` })
  expect(await entriesOf(ysyfyjId)).toMatchObject([{ balanceRq: '2026-03-12', employeeId }])

  await ok('/api/account-check-bank/save', { accountId: spent.accountId, checkBankBalanceRq: '2026-03-31', checkBankYe: '-300' })
  // With the account checked up to 31 March the day of the entry is barred, while its employee can
  // still be changed.
  expect(await along('YSYFYJ', ysyfyjId, { rq: '2026-03-13', employeeId: other })).toMatchObject([
    { title: '日记账', takes: ['employeeId'], barred: ['rq'] },
    { title: '报销单' },
  ])
})

it('the entry of a claim follows the project and the day of its payment, and the day of the payment that of the entry', async () => {
  const { ok, cash, spent, claimToPay, payment, claim, entriesOfClaim } = company
  const [one, two] = [await project('一期'), await project('二期')]
  const baoxiaoId = await claimToPay({ dmProjectId: one })
  // Fields given here override those of the payment, so a later save repeats the payment with just
  // these changed.
  const save = (fields: object) => ok('/api/baoxiao/cnfk-record-save', { baoxiaoId, ...payment({ dmProjectId: one }), ...fields })
  await save({})
  const booked = { baoxiaoId, accountId: cash, dmBalanceKmId: spent.dmBalanceKmId, balanceZy: '报销' }
  await ok('/api/baoxiao/cnfk-record-balance-create', booked)
  const change = { dmProjectId: two, cnShifuRq: '2026-04-05' }
  // list-along takes the day as rq, whatever the record calls it; the payment saves the same day
  // as cnShifuRq.
  const found = await along('BAOXIAO', baoxiaoId, { dmProjectId: two, rq: '2026-04-05' })
  expect(found).toMatchObject([{ title: '日记账', takes: ['dmProjectId', 'rq'], isUsual: true }])
  await save({ ...change, along: keys(found) })
  const entry = async () => (await entriesOfClaim(baoxiaoId)).balanceList[0]
  expect(await entry()).toMatchObject({ dmProjectId: two, balanceRq: '2026-04-05' })
  const { balanceId, balanceJe } = await entry()
  // No along is sent here: the day of the payment follows that of its entry by itself.
  await ok('/api/accountBalance/update', { ...spent, balanceId, balanceJe, dmProjectId: two, balanceRq: '2026-04-06' })
  expect(await claim(baoxiaoId)).toMatchObject({ cnShifuRq: '2026-04-06', dmProjectId: two })
})

it('an order that is open again offers its customer to what has paid it', async () => {
  const { ok, path, order, line, orderOf, cash, entries } = await orderCompany(server)
  const { dmPartnerId } = await ok('/api/partner/create', { partnerName: '甲' })
  const stuffOrderId = await orderOf([line()])
  await ok(path('create-stuff-order-cancel'), { stuffOrderId, accountId: cash, balanceRq: '2026-03-20', balanceJe: '40' })
  // The order is paid first and then set back to status 0, so its customer can change while an
  // entry of 40 is already tied to it.
  await ok(path('audit-stuff-order'), { stuffOrderIds: [stuffOrderId], spStatus: 0 })
  const found = await ok<Along[]>('/api/accountBalance/list-along', { ywType: 'STUFF_ORDER', ywId: stuffOrderId, dmPartnerId })
  expect(shown(found)).toEqual(['+日记账40'])
  await ok(path('update-stuff-order'), { ...order([line()]), stuffOrderId, dmPartnerId, along: keys(found) })
  expect(await entries()).toMatchObject([{ dmPartnerId }])
})
