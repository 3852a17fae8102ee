/*
 * Tests through the HTTP endpoints how account entries marked as advances become advances and stay
 * tied to them: reading, correcting, settling, moving in and out, and reading at the same moment.
 * The server is shared by the whole file, while each test gets a company of its own, so that codes
 * and counts start afresh. The company's helpers book entries, build request bodies and fetch the
 * resulting advances.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../../testing'
import { advanceCompany, type AdvanceCompany } from '../../testing/advanceCompany'

let server: TestServer
let company: AdvanceCompany

beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  company = await advanceCompany(server)
})
afterAll(() => server.stop())

const path = (name: string) => `/api/ysyfyj/${name}`
const reading = path('ysyfyj-balance-read-create')

describe('entries marked as advances', () => {
  it('become advances that follow them', async () => {
    const { ok, refused, admin, book, earned, spent, dollars, read, advances, advance, entriesOf } = company
    const { dmPartnerId } = await ok('/api/partner/create', { partnerName: '文具厂' })
    const marked = { ysyfBj: 1, dmPartnerId }
    const [received, paid] = [
      await book({ ...earned, ...marked, accountId: dollars, balanceJe: '30', balanceZy: '订金' }),
      await book({ ...spent, ...marked }),
    ]
    // This entry carries no mark, so the count below stays at two.
    await book()
    expect(await ok(path('ysyfyj-balance-count'))).toBe(2)
    expect(await ok(path('ysyfyj-balance-read'))).toMatchObject([{ balanceId: paid }, { balanceId: received }])
    await ok(reading, read(received, paid))
    // Once read, an entry no longer counts as unread, and a second read of it is refused instead
    // of making another advance.
    expect([await ok(path('ysyfyj-balance-count')), await refused(reading, read(paid))]).toEqual([
      0,
      expect.stringMatching(/^400 2026-03-10（编号：.*）已读取或不再挂账，请刷新后再试$/),
    ])

    // The list puts the newest first. Both advances have the code 1, because money received and
    // money paid are numbered separately.
    const [second, first] = await advances()
    const common = { ysyfyjCode: '1', initYsyfyj: 0, ywjyRq: '2026-03-10', dmPartnerId, partnerName: '文具厂', createUserid: admin.userId }
    expect(first).toMatchObject({ ...common, balanceIncPay: 1, ysyfyjJe: 30, ysyfyjYe: 30, notdbMoneyJldw: '美元', ysyfyjZy: '订金' })
    expect(second).toMatchObject({ ...common, balanceIncPay: -1, ysyfyjJe: 100, ysyfyjYe: 100, notdbMoneyJldw: '元' })

    // Correcting the entry carries over to its advance, here from 30 to 45.5 in amount and
    // balance.
    await ok('/api/accountBalance/update', { ...earned, ...marked, accountId: dollars, balanceId: received, balanceJe: '45.5' })
    expect(await advance(first.ysyfyjId)).toMatchObject({ ysyfyjJe: 45.5, ysyfyjYe: 45.5 })
    expect(await entriesOf(first.ysyfyjId)).toMatchObject([{ balanceId: received, ysyfyjId: first.ysyfyjId, ysyfyjCancelId: 0 }])
    // An entry that belongs to an advance can't be removed before it is detached.
    expect(await refused('/api/accountBalance/remove', { balanceId: received })).toBe('400 该记录已用于预收1，请先取消关联。')
  })

  it('can be corrected as a whole until something was settled with them', async () => {
    const { ok, refused, book, earned, spent, cash, owe, byAdvance, advanceBy, advance, entriesOf } = company
    // Takes code 1 on the paying side, so that the advance turned to that side below has to become
    // number 2.
    await advanceBy(spent)
    const ysyfyjId = await advanceBy({ accountId: cash })
    const [{ balanceId }] = await entriesOf(ysyfyjId)
    const change = (fields: object) => ({ balanceId, ...fields })
    // The entry is the advance's only one, so turning it from received to paid turns the advance
    // as well: its direction becomes -1 and it takes the next code of that side.
    await ok('/api/accountBalance/update', change({ ...spent, ysyfBj: 1 }))
    expect(await advance(ysyfyjId)).toMatchObject({ balanceIncPay: -1, ysyfyjCode: '2', ysyfyjJe: 100, ysyfyjYe: 100 })
    await ok('/api/accountBalance/update', change({ ...earned, ysyfBj: 1 }))
    // The entry is turned back first, then 60 of the 100 are settled. From here on neither its
    // direction nor its mark can be changed, as the two refusals show.
    await ok('/api/should-inc-pay/cancel-by-selected-yw', byAdvance(await owe({ shouldJe: '60' }), ysyfyjId))
    expect(await refused('/api/accountBalance/update', change({ ...spent, ysyfBj: 1 }))).toBe(
      '400 这笔款项所在的预收预付已用于核销，金额不能低于已核销的部分',
    )
    expect(await refused('/api/accountBalance/update', change(earned))).toBe('400 这笔款项已用于核销，请先移除核销记录')

    const other = await advanceBy()
    const [entry] = await entriesOf(other)
    const picked = await book(earned)
    await ok(path('ysyfyj-balance-selected-save'), company.moved(other, picked))
    // Neither of these updates carries the mark. The entry that was moved in by hand never had one
    // and stays; the one that the advance was made of loses its mark and leaves, so 100 of 200
    // remain.
    await ok('/api/accountBalance/update', { ...earned, balanceId: picked })
    await ok('/api/accountBalance/update', { ...earned, balanceId: entry.balanceId })
    expect([await advance(other), ...(await entriesOf(other))]).toMatchObject([{ ysyfyjYe: 100 }, { balanceId: picked }])
  })

  it('that have paid something become advances of what is left', async () => {
    const { ok, book, earned, owe, choice, read, advances, settlements } = company
    const balanceId = await book({ ...earned, ysyfBj: 1, balanceJe: '1000' })
    const debt = await owe({ shouldJe: '600' })
    // The debt is settled with the entry itself, before any advance exists, so reading it later
    // makes an advance of 1000 - 600 = 400.
    await ok('/api/should-inc-pay/cancel-by-selected-yw', choice(debt, balanceId))
    const sums = async () => [await ok(path('ysyfyj-balance-count')), (await advances()).map(({ ysyfyjJe }) => ysyfyjJe)]
    const correct = (balanceJe: string) => ok('/api/accountBalance/update', { ...earned, ysyfBj: 1, balanceId, balanceJe })
    expect(await sums()).toEqual([1, []])
    await ok(reading, read(balanceId))
    expect(await sums()).toEqual([0, [400]])
    // Raising the entry to 1100 leaves the advance at 400 and makes the entry count as unread
    // again; the next read brings the advance to 1100 - 600 = 500.
    await correct('1100')
    expect(await sums()).toEqual([1, [400]])
    await ok(reading, read(balanceId))
    expect(await sums()).toEqual([0, [500]])
    // With the settlement gone, the whole entry belongs to the advance after one more read. The
    // correction to 900 then shows at once and leaves nothing unread, unlike the one to 1100
    // above.
    await ok('/api/should-inc-pay/cancel-remove', { cancelId: (await settlements(debt))[0].cancelId })
    await ok(reading, read(balanceId))
    await correct('900')
    expect(await sums()).toEqual([0, [900]])
  })

  it('tell what is on the account only to those who may know it', async () => {
    const { admin, advanceBy, entriesOf } = company
    const ysyfyjId = await advanceBy()
    const [{ balanceYe }] = await entriesOf(ysyfyjId)
    // With a balance of zero, the hidden value of the first member below couldn't be told from the
    // real one.
    expect(balanceYe).toBeGreaterThan(0)
    for (const [more, shown] of [
      [[], 0],
      [['3012'], balanceYe],
    ] as const) {
      // Both members see the entry's amount; without 3012 the account balance comes as 0 rather
      // than as a refusal.
      const member = await server.newMember(admin.companyId, ['6011', ...more])
      expect(await member.ok(path('ysyfyj-balance-list'), { ysyfyjId })).toMatchObject([{ balanceJe: 100, balanceYe: shown }])
    }
  })

  it('are moved in and out, whatever their currency and direction', async () => {
    const { ok, refused, book, earned, spent, dollars, advanceBy, advance, moved } = company
    const [one, other] = [await advanceBy(), await advanceBy()]
    const [more, back] = [await book({ ...earned, accountId: dollars, balanceJe: '10' }), await book({ ...spent, balanceJe: '30.01' })]
    await ok(path('ysyfyj-balance-selected-save'), moved(one, more))
    await ok(path('ysyfyj-balance-selected-save'), moved(one, back))
    // The 10 dollars count as 71.50 in the advance's own currency: 100 + 71.50 - 30.01 = 141.49.
    expect(await advance(one)).toMatchObject({ ysyfyjJe: 141.49, ysyfyjYe: 141.49 })
    // An entry belongs to one advance at a time, so it has to be moved out of the first before
    // another can take it.
    expect(await refused(path('ysyfyj-balance-selected-save'), moved(other, more))).toBe('400 该记录已被关联，请先取消关联。')
    await ok(path('ysyfyj-balance-selected-remove'), moved(one, more))
    expect(await advance(one)).toMatchObject({ ysyfyjJe: 69.99, ysyfyjYe: 69.99 })
    // Removing the entry succeeds now that no advance holds it.
    await ok('/api/accountBalance/remove', { balanceId: more })

    // One cent more than the 69.99 that are left: moving it in would take the balance to -0.01.
    const tooMuch = await book({ ...spent, balanceJe: '70' })
    expect(await refused(path('ysyfyj-balance-selected-save'), moved(one, tooMuch))).toBe('400 该预收预付没有这么多余额，请先移除核销记录')
  })

  it('make one advance each, however many read them at once', async () => {
    const { ok, admin, book, earned, spent, read, advances, entriesOf } = company
    const ids = await Promise.all([earned, spent, earned, spent, earned].map((fields) => book({ ...fields, ysyfBj: 1 })))
    const clerk = await server.newMember(admin.companyId, ['6011'])
    // The four selections overlap on purpose, so that the requests compete for the same entries.
    const answers = await Promise.all([
      admin.refused(reading, read(...ids.slice(0, 3))),
      clerk.refused(reading, read(...ids.slice(1, 4))),
      admin.refused(reading, read(...ids.slice(2))),
      clerk.refused(reading, read(ids[0], ids[4])),
    ])
    // The helper gives '200 ' for a request that went through, so at least one of the four must
    // have succeeded.
    expect(answers).toContain('200 ')
    // Which requests win depends on timing, and entries of the losing ones may still be unread.
    // Reading the rest gives the same end state in every run.
    const left = (await ok<{ balanceId: number }[]>(path('ysyfyj-balance-read'))).map(({ balanceId }) => balanceId)
    if (left.length) await ok(reading, read(...left))
    const made = await advances()
    const entries = (await Promise.all(made.map(({ ysyfyjId }) => entriesOf(ysyfyjId)))).flat()
    // Equal sorted lists mean that no entry was lost and none ended up in two advances.
    expect(entries.map(({ balanceId }) => balanceId).sort((a, b) => a - b)).toEqual(ids.sort((a, b) => a - b))
    // Two paid and three received entries: each side is numbered from 1 without gaps or repeats,
    // even under competing requests.
    expect(made.map(({ balanceIncPay, ysyfyjCode }) => `${balanceIncPay} ${ysyfyjCode}`).sort()).toEqual([
      '-1 1',
      '-1 2',
      '1 1',
      '1 2',
      '1 3',
    ])
  })
})
