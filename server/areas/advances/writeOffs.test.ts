/*
 * Writes advances off through the HTTP endpoints of a running server and checks the balances that
 * result. A write-off takes money from an advance either with a booked entry or otherwise, with an
 * amount typed in; an advance can also settle receivables and payables, and each way must leave
 * the same sum right. The helpers of the test company book entries, make advances and debts, and
 * read them back. A dollar counts 7.15 yuan until a test changes the rate, and advances and debts
 * are 100 yuan unless a test says otherwise. The last test lets many clients do all of this at
 * once and adds the parts up again.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../../testing'
import { advanceCompany, type AdvanceCompany } from '../../testing/advanceCompany'
import { random } from '../../testing/random'
import { today } from '../../time'

let server: TestServer
let company: AdvanceCompany

beforeAll(async () => {
  server = await startTestServer()
})
// A new company for each test, because titles such as "1 订金" and "3 文具" hold running numbers:
// records left by an earlier test would shift them, and would add to the lists that are counted.
beforeEach(async () => {
  company = await advanceCompany(server)
})
afterAll(() => server.stop())

const path = (name: string) => `/api/ysyfyj-cancel/${name}`
const selected = path('cancel-by-selected-yw')
const otherwise = path('cancel-other-create-or-update')
const settling = '/api/should-inc-pay/cancel-by-selected-yw'

/**
 * The fields of a write-off without an entry: 25 in yuan. Tests spread inDollars or their own
 * fields after it, so the order of spreading decides which currency and amount are sent.
 */
const other = { ywType: 'OTHER', ywId: 0, ywTitle: '退回', cancelRq: '2026-03-15', cancelJe: '25', dmMoneyRateId: 1, cancelBz: '' }

describe('an advance is written off', () => {
  it('with an entry, as far as that has something left', async () => {
    const { ok, refused, book, spent, earned, dollars, owe, choice, advanceBy, advance, writeOffs, byEntry, moved } = company
    const [one, foreign] = [await advanceBy(), await advanceBy({ accountId: dollars, balanceJe: '50' })]
    // Both entries are booked after the two that stand behind the advances, which is why the
    // refund is number 3 in the title below.
    const [refund, receipt] = [await book({ ...spent, balanceJe: '30' }), await book({ ...earned, balanceJe: '100' })]
    // Uses 28.50 of the receipt's 100 yuan beforehand, so that 71.50 is left of it, which is 10
    // dollars at 7.15.
    await ok(settling, choice(await owe({ shouldJe: '28.5' }), receipt))

    await ok(selected, byEntry(one, refund))
    // The receipt has already settled a receivable, so isForce confirms that its rest may be used
    // as well. That rest of 10 dollars takes the foreign advance from 50 to 40.
    await ok(selected, { ...byEntry(foreign, receipt), isForce: 1 })
    expect(await advance(one)).toMatchObject({ ysyfyjJe: 100, ysyfyjYe: 70 })
    expect(await advance(foreign)).toMatchObject({ ysyfyjYe: 40 })
    // Takes cancelId out of the record because it is needed later, to find the advance by its
    // write-off and to remove the write-off.
    const [{ cancelId, ...writeOff }] = await writeOffs(one)
    expect(writeOff).toMatchObject({ ywTitle: '3 文具', cancelRq: '2026-03-10', cancelJe: 30, ywId: refund, cancelPics: '' })

    // The refund went into a write-off in full. Offering it for a payable is refused, and the
    // answer names the use it already has, 预收.
    const paid = await owe({ shouldIncPay: -1, dmBalanceKmId: spent.dmBalanceKmId })
    expect(await refused(settling, choice(paid, refund))).toContain('"nodbIncPayTitle":"预收"')

    const taken = '400 该记录已被关联，请先取消关联。'
    // The same entry can't be tied to a second advance, neither as a write-off nor, in the next
    // check, as money that makes the advance up.
    expect(await refused(selected, byEntry(foreign, refund))).toBe(taken)
    expect(await refused('/api/ysyfyj/ysyfyj-balance-selected-save', moved(foreign, refund))).toBe(taken)
    // Neither end of the link can be removed while it stands: not the entry, and not the advance.
    expect(await refused('/api/accountBalance/remove', { balanceId: refund })).toBe('400 该记录已用于预收1，请先取消关联。')
    expect(await refused('/api/ysyfyj/remove', { ysyfyjId: one })).toBe('400 该记录已有核销，请先移除核销记录')

    // A write-off with an entry follows that entry. Corrected from 30 to 7, it changes the title,
    // date and amount of the write-off, and the advance has 100 - 7 = 93 left.
    await ok('/api/accountBalance/update', { ...spent, balanceId: refund, balanceJe: '7', balanceRq: '2026-03-12', balanceZy: '退订金' })
    expect(await writeOffs(one)).toMatchObject([{ ywTitle: '3 退订金', cancelRq: '2026-03-12', cancelJe: 7 }])
    expect(await advance(one)).toMatchObject({ ysyfyjYe: 93 })
    expect(await ok(path('ysysyf-get-by-cancel-id'), { cancelId })).toMatchObject({ ysyfyjId: one })
    // Has to come before the entry is removed: the same removal was refused above while the
    // write-off existed.
    await ok(path('cancel-remove'), { cancelId })
    expect(await advance(one)).toMatchObject({ ysyfyjYe: 100 })
    await ok('/api/accountBalance/remove', { balanceId: refund })

    const used = await book({ ...earned, balanceJe: '10' })
    // The receivable is 100, so it uses up the whole entry of 10. Nothing remains for the advance,
    // and the refusal names 应收 as the use.
    await ok(settling, choice(await owe(), used))
    expect(await refused(selected, byEntry(one, used))).toContain('"nodbIncPayTitle":"应收"')
  })

  it('otherwise, by no more than is open', async () => {
    const { ok, refused, book, spent, inDollars, advanceBy, advance, writeOffs, byEntry } = company
    const ysyfyjId = await advanceBy()
    // Each case overrides one part of a valid request. 100.01 is a cent above the balance, and 14
    // dollars are 100.10 yuan, so the limit must be checked after conversion: the bare number 14
    // would pass.
    const cases: [fields: object, msg: string][] = [
      [{ cancelJe: '' }, '核销金额不能为空'],
      [{ cancelJe: '-1' }, '核销金额必须大于0'],
      [{ cancelJe: '100.01' }, '核销金额不能大于预收预付的余额'],
      [{ cancelJe: '14', ...inDollars }, '核销金额不能大于预收预付的余额'],
      [{ ywTitle: '' }, '核销标题不能为空'],
      [{ dmMoneyRateId: 99 }, '所选的货币单位不存在，请重新选择'],
    ]
    // The fields stand beside the answer in the comparison, so that a failure shows which case it
    // was.
    for (const [fields, msg] of cases)
      expect([fields, await refused(otherwise, { ...other, ysyfyjId, ...fields })]).toEqual([fields, `400 ${msg}`])

    const sent = { ...other, ysyfyjId, cancelPics: '{"pics":[{"code":"a","name":"a.jpg"}]}', requestKey: 'one' }
    // Two equal requests with one requestKey, sent at the same moment, must make one write-off.
    // The list of exactly two further down, this one and the one with an entry, would show a
    // third.
    await Promise.all([ok(otherwise, sent), ok(otherwise, sent)])
    await ok(selected, byEntry(ysyfyjId, await book({ ...spent, balanceJe: '5' })))
    // The list runs from the latest date to the earliest: 03-15 comes before the entry's 03-10.
    // Once the first is moved to 03-01 below, the order turns round.
    const [own, byMoney] = await writeOffs(ysyfyjId)
    expect([own.cancelPics, byMoney.cancelJe]).toEqual([expect.stringContaining('a.jpg'), 5])

    const changed = { ysyfyjId, ywTitle: '转作押金', cancelRq: '2026-03-01', cancelBz: '已核对', cancelJe: '10', ...inDollars }
    await ok(otherwise, { ...other, ...changed, cancelId: own.cancelId })
    // The title and date sent here are ignored, since a write-off with an entry keeps those of its
    // entry; amount and remark are taken. dmMoneyRateId stands after the spread to undo inDollars,
    // or 4 dollars would be asked for.
    await ok(otherwise, { ...other, ...changed, cancelId: byMoney.cancelId, cancelJe: '4', dmMoneyRateId: 1 })
    // The write-off that was typed in takes all that was sent, and loses its picture because
    // cancelPics is sent empty.
    expect(await writeOffs(ysyfyjId)).toMatchObject([
      { cancelId: byMoney.cancelId, ywTitle: '2 文具', cancelRq: '2026-03-10', cancelJe: 4, cancelBz: '已核对' },
      { ywTitle: '转作押金', cancelRq: '2026-03-01', cancelJe: 10, notdbMoneyJldw: '美元', cancelPics: '', cancelBz: '已核对' },
    ])
    // 100 - 4 - 71.50 = 24.50, the 10 dollars being counted in yuan.
    expect(await advance(ysyfyjId)).toMatchObject({ ysyfyjYe: 24.5 })
    // The advance would have enough for 5.01, but the entry is worth 5.00, and a write-off can't
    // exceed its entry.
    expect(await refused(otherwise, { ...other, ysyfyjId, cancelId: byMoney.cancelId, cancelJe: '5.01' })).toBe(
      '400 核销金额不能大于所选记录可核销的5.00，请先在日记账中修改金额',
    )
  })

  it('and changed by who knows its balance', async () => {
    const { ok, refused, inDollars, advance } = company
    // An opening advance has no entry behind it, so its amount and currency can be changed
    // directly, as the requests below try to do.
    const { ysyfyjId } = await ok('/api/ysyfyj/create-init', { balanceIncPay: 1, ywjyRq: '2026-01-01', ysyfyjJe: '100' })
    // seenYsyfyjYe is the balance the user had on the screen. It is right for the first write-off
    // of 25 and out of date afterwards, when 75 is left.
    const seen = { ysyfyjId, seenYsyfyjYe: '100', ywjyRq: '2026-01-01', ysyfyjJe: '100' }
    await ok(otherwise, { ...other, ...seen })
    // Four requests that would change the balance, all sent with the old 100: another write-off, a
    // deduction, another amount and another currency. Each must be refused, for the user decided
    // on a figure that no longer holds.
    for (const [to, fields] of [
      [otherwise, { ...other, ...seen }],
      ['/api/ysyfyj/update-sub-end', { ...seen, mdlt: '80' }],
      ['/api/ysyfyj/update', { ...seen, ysyfyjJe: '20' }],
      ['/api/ysyfyj/update', { ...seen, ...inDollars }],
    ] as const)
      expect([to, await refused(to, fields)]).toEqual([to, '400 该记录的余额刚刚有变动，现为75.00，请核对后再提交'])
    // Accepted although it still carries the old balance, because amount and currency stay as they
    // are and a new summary can't do harm to the balance.
    await ok('/api/ysyfyj/update', { ...seen, ysyfyjZy: '改' })
    expect(await advance(ysyfyjId)).toMatchObject({ ysyfyjYe: 75, ysyfyjZy: '改' })
    // Only a correction takes it below 0.
    await ok('/api/ysyfyj/update', { ...seen, seenYsyfyjYe: '75', ysyfyjJe: '20' })
    // The amount is now 20 with 25 written off, which leaves -5. With nothing open, even a
    // write-off of 1 is too much.
    expect(await refused(otherwise, { ...other, ysyfyjId, cancelJe: '1' })).toBe('400 核销金额不能大于预收预付的余额')
  })
})

it('settles receivables and payables with an advance, which never gives more than it has', async () => {
  const { ok, refused, spent, inDollars, owe, debt, settlements, advanceBy, advance, byAdvance, named } = company
  // Holds 100 yuan. The dollar debt takes 71.50 of it and the debt of 500 the remaining 28.50,
  // which is the path followed below.
  const ysyfyjId = await advanceBy({ balanceZy: '订金' })
  const [foreign, large] = [await owe({ ...inDollars, shouldJe: '10' }), await owe({ shouldJe: '500' })]
  await ok(settling, byAdvance(foreign, ysyfyjId))
  expect([(await debt(foreign)).shouldYe, (await advance(ysyfyjId)).ysyfyjYe]).toEqual([0, 28.5])
  // The settlement is kept in the currency of the debt, 10 dollars, while the advance was reduced
  // in yuan.
  expect(await settlements(foreign)).toMatchObject([
    { ywType: 'YSYFYJ', ywId: ysyfyjId, ywTitle: '1 订金', cancelRq: today(), cancelJe: 10 },
  ])
  // An advance that has settled something isn't used again without a confirmation; the same
  // request with isForce goes through and gives the 28.50 that is left.
  expect(await refused(settling, byAdvance(large, ysyfyjId))).toContain('"message":"所选记录已用于核销"')
  await ok(settling, { ...byAdvance(large, ysyfyjId), isForce: 1 })
  expect((await debt(large)).shouldYe).toBe(471.5)
  expect(await advance(ysyfyjId)).toMatchObject({ ysyfyjYe: 0, settledJe: 100 })
  // isForce confirms a further use but creates no money: an empty advance is refused all the same.
  expect(await refused(settling, { ...byAdvance(await owe(), ysyfyjId), isForce: 1 })).toBe('400 没有可核销的金额')

  // The settlement's title is made from the advance, so a new summary there must show up in the
  // list of the debt.
  await ok('/api/ysyfyj/update', { ysyfyjId, ywjyRq: '2026-03-10', ysyfyjZy: '定金' })
  const [{ cancelId, ywTitle: title }] = await settlements(large)
  expect(title).toBe('1 定金')
  const change = { ...named(large), cancelId, cancelRq: '2026-03-01', ywTitle: '1' }
  // What this settlement holds counts as open while it is being changed. That makes 28.50 the
  // limit, and 29 is refused.
  expect(await refused('/api/should-inc-pay/cancel-update', { ...change, cancelJe: '29' })).toBe('400 核销金额不能大于预收预付的余额')
  // Lowering it from 28.50 to 8 returns 20.50 to the advance. Removing it afterwards returns the
  // other 8.
  await ok('/api/should-inc-pay/cancel-update', { ...change, cancelJe: '8' })
  expect((await advance(ysyfyjId)).ysyfyjYe).toBe(20.5)
  expect(await refused('/api/ysyfyj/remove', { ysyfyjId })).toBe('400 该记录已用于核销应收应付，请先移除核销记录')
  await ok('/api/should-inc-pay/cancel-remove', { cancelId })
  expect((await advance(ysyfyjId)).ysyfyjYe).toBe(28.5)

  // 28.50 yuan are 3.9860 dollars: no odd cent is left.
  await ok(settling, { ...byAdvance(await owe({ ...inDollars, shouldJe: '10' }), ysyfyjId), isForce: 1 })
  // In cents, 3.98 dollars would leave 0.04 yuan and 3.99 would take 0.03 too much. The balance
  // must be exactly 0 nonetheless.
  expect((await advance(ysyfyjId)).ysyfyjYe).toBe(0)

  // What a customer is owed is taken off what he was paid ahead.
  const paidAhead = await advanceBy({ ...spent, balanceJe: '80' })
  // A receivable below 0 is settled by an advance that was paid, not received: 80 - 50 leaves 30,
  // and the debt comes to 0.
  const creditNote = await owe({ shouldJe: '-50' })
  await ok(settling, byAdvance(creditNote, paidAhead))
  expect([(await debt(creditNote)).shouldYe, (await advance(paidAhead)).ysyfyjYe]).toEqual([0, 30])
})

it('lets money settle once: as an advance or by its entry', async () => {
  const { ok, refused, book, earned, owe, choice, advance, advanceBy, byAdvance, entriesOf, moved, read } = company
  const ysyfyjId = await advanceBy()
  const [{ balanceId }] = await entriesOf(ysyfyjId)
  // Not even isForce lets the entry settle directly, since its money already counts in the balance
  // of the advance and would be spent twice.
  expect(await refused(settling, { ...choice(await owe(), balanceId), isForce: 1 })).toBe('400 这笔款项已计入预收预付，请通过预收预付核销')

  // The reverse case: an entry marked with ysyfBj has settled a receivable before becoming an
  // advance. It then drops out of the count of entries waiting, and can neither make an advance
  // nor be added to one.
  const settled = await book({ ...earned, ysyfBj: 1 })
  await ok(settling, choice(await owe(), settled))
  expect(await ok('/api/ysyfyj/ysyfyj-balance-count')).toBe(0)
  expect(await refused('/api/ysyfyj/ysyfyj-balance-read-create', read(settled))).toContain('请刷新后再试')
  expect(await refused('/api/ysyfyj/ysyfyj-balance-selected-save', moved(ysyfyjId, settled))).toBe('400 该记录已被关联，请先取消关联。')
  // The refused request must not have added the amount: the advance still has its 100.
  expect(await advance(ysyfyjId)).toMatchObject({ ysyfyjJe: 100, ysyfyjYe: 100 })

  const [moveIn, moveOut] = ['/api/ysyfyj/ysyfyj-balance-selected-save', '/api/ysyfyj/ysyfyj-balance-selected-remove']
  await ok(settling, byAdvance(await owe({ shouldJe: '60' }), ysyfyjId))
  // The advance of 100 has given 60. Without its one entry it would stand at -60, so the entry has
  // to stay.
  expect(await refused(moveOut, moved(ysyfyjId, balanceId))).toBe('400 这笔款项已用于核销，请先移除核销记录')
  // With another 60 moved in, the total is 160, and the entry of 100 may go: 60 remains, all of it
  // used. The order matters, as the move out was refused before.
  await ok(moveIn, moved(ysyfyjId, await book({ ...earned, balanceJe: '60' })))
  await ok(moveOut, moved(ysyfyjId, balanceId))
  expect(await advance(ysyfyjId)).toMatchObject({ ysyfyjJe: 60, ysyfyjYe: 0 })
})

describe('several advances', () => {
  it('are merged into the first, with all that they have', async () => {
    const {
      ok,
      refused,
      admin,
      book,
      spent,
      dollars,
      inDollars,
      owe,
      settlements,
      entriesOf,
      advanceBy,
      advance,
      advances,
      writeOffs,
      byEntry,
      byAdvance,
    } = company
    // Goes through refused for successes too. It gives back status and message, so a merge that
    // works reads "200 " with an empty message.
    const merge = (...ids: number[]) => refused('/api/ysyfyj/merge', { ysyfyjIds: ids.join() })
    const { dmPartnerId } = await ok('/api/partner/create', { partnerName: '文具厂' })
    const { employeeId } = await ok('/api/employee/create', { employeeName: '小李' })
    // The last four differ from the first in one respect each, namely currency, partner, employee
    // and direction, so that each refusal has a single cause.
    const [first, second, inTheirs, ofPartner, ofEmployee, paid] = [
      await advanceBy({ balanceRq: '2026-03-20' }),
      await advanceBy({ balanceJe: '50' }),
      await advanceBy({ accountId: dollars }),
      await advanceBy({ dmPartnerId }),
      await advanceBy({ employeeId }),
      await advanceBy(spent),
    ]
    const { ysyfyjId: opening } = await ok('/api/ysyfyj/create-init', { balanceIncPay: 1, ywjyRq: '2026-01-01', ...inDollars })
    const stranger = await server.newCompany()
    const foreign = await stranger.ok('/api/ysyfyj/create-init', { balanceIncPay: 1, ywjyRq: '2026-01-01' })
    // An id given twice counts as one record. The opening advance is in dollars as well, yet is
    // refused for being an opening one, so that check comes before the one on currency.
    const cases: [ids: number[], msg: string][] = [
      [[first, first], '请至少选择两条记录'],
      [[first, foreign.ysyfyjId], '该预收预付记录不存在，或者您不能查看'],
      [[first, opening], '初始记录不能合并'],
      [[first, paid], '预收与预付不能合并'],
      [[first, inTheirs], '只能合并同一货币单位的记录'],
      [[first, ofPartner], '只能合并同一对方单位的记录'],
      [[first, ofEmployee], '没有对方单位时，只能合并同一经办人的记录'],
    ]
    for (const [ids, msg] of cases) expect(await merge(...ids)).toBe(`400 ${msg}`)

    const deduct = (ysyfyjId: number, mdlt: string, qtsm: string) => ok('/api/ysyfyj/update-sub-end', { ysyfyjId, mdlt, qtsm })
    // Texts of 100 and 120 characters, long enough to show that a merge doesn't cut the joined
    // note.
    const notes = ['抹零'.repeat(50), '手续费'.repeat(40)]
    await deduct(first, '1', notes[0])
    await deduct(second, '0.5', notes[1])
    await ok(selected, byEntry(second, await book({ ...spent, balanceJe: '20' })))
    const receivable = await owe({ shouldJe: '10' })
    await ok(settling, byAdvance(receivable, second))
    const { dmProjectId } = await ok('/api/project/create', { projectName: '春季展会' })
    const pic = (code: string) => ({ code, name: `${code}.jpg`, remark: `收据${code}` })
    const described = (ysyfyjId: number, code: string, fields: object) =>
      ok('/api/ysyfyj/update', { ysyfyjId, ywjyRq: '2026-03-10', ysyfyjPics: JSON.stringify({ pics: [pic(code)] }), ...fields })
    await described(first, '甲', { ysyfyjZy: '订金' })
    await described(second, '乙', { ysyfyjZy: '尾款', dmProjectId })
    expect(await merge(first, second)).toBe('200 ')
    // 150 less 1.50 deducted, 20 written off and 10 settled is 118.50. The first keeps its own
    // summary, and takes the project of the second because it has none itself.
    const merged = { ysyfyjJe: 150, ysyfyjYe: 118.5, subendJeMdlt: 1.5, subendQtsm: notes.join('、'), ysyfyjZy: '订金', dmProjectId }
    expect(await advance(first)).toMatchObject({ ...merged, ysyfyjPics: JSON.stringify({ pics: [pic('甲'), pic('乙')] }) })
    // The second's picture is found under the first, by its remark: the search for a summary also
    // covers the remarks of pictures.
    expect(await advances({ ysyfyjZy: '收据乙' })).toMatchObject([{ ysyfyjId: first }])
    // Saves the joined note of 221 characters again unchanged. If the field allowed less than a
    // merge produces, the merged record could no longer be edited.
    await deduct(first, '1.5', notes.join('、'))
    // Both entries and the write-off have moved over. Seven advances were made in this company,
    // the opening one included, and one has gone.
    expect([(await entriesOf(first)).length, (await writeOffs(first)).length, (await advances()).length]).toEqual([2, 1, 6])
    // The receivable was settled by the second and must now point to the first, or it would refer
    // to a record that doesn't exist.
    expect(await settlements(receivable)).toMatchObject([{ ywId: first }])
    expect(await admin.refused('/api/ysyfyj/get-by-id', { ysyfyjId: second })).toBe('400 该预收预付记录不存在，或者您不能查看')
  })

  it('stay with the member who sees but his own when they are merged, and show him none of another', async () => {
    const { admin, book, earned, read, advances, advanceBy } = company
    const rights = ['6011']
    const madeBy = async (member: typeof admin) => {
      await member.ok('/api/ysyfyj/ysyfyj-balance-read-create', read(await book({ ...earned, ysyfBj: 1 })))
      // The newest advance has the highest id. This holds because the members are waited for one
      // after the other below; started together, they could pick up each other's record.
      return Math.max(...(await advances()).map(({ ysyfyjId }) => ysyfyjId))
    }
    const clerk = await server.newMember(admin.companyId, rights)
    const colleague = await server.newMember(admin.companyId, rights)
    const [ofAdmin, ofClerk, ofColleague] = [await advanceBy(), await madeBy(clerk), await madeBy(colleague)]
    // From here on members see their own advances and no others, which makes it matter whose name
    // a merged record carries.
    await admin.configure('ccc_ysyfyj_jsons', { query_self: 1 })
    const merge = (...ids: number[]) => admin.refused('/api/ysyfyj/merge', { ysyfyjIds: ids.join() })
    // Merged, the record could belong to one of the two, and the other would lose sight of his
    // money.
    expect(await merge(ofClerk, ofColleague)).toBe('400 所选记录由几位成员添加，而他们仅能查询自己的记录，不能合并')
    expect(await merge(ofAdmin, ofClerk)).toBe('200 ')
    // The record that stays was the admin's, but now shows up for the clerk: it passes to the
    // member who could otherwise no longer see his 100.
    expect(await advances({}, clerk)).toMatchObject([{ ysyfyjId: ofAdmin, ysyfyjJe: 200 }])
    expect(await advances({}, colleague)).toMatchObject([{ ysyfyjId: ofColleague }])
  })

  it('are removed at once, but for those that settled something; entries are unread again', async () => {
    const { ok, refused, advanceBy, advances } = company
    const ids = [await advanceBy(), await advanceBy(), await advanceBy()]
    await ok(otherwise, { ...other, ysyfyjId: ids[1] })
    // Sent at the same time, as when several rows are chosen. The middle one has a write-off and
    // must be refused without stopping its neighbours.
    const answers = await Promise.all(ids.map((ysyfyjId) => refused('/api/ysyfyj/remove', { ysyfyjId })))
    expect(answers).toEqual(['200 ', '400 该记录已有核销，请先移除核销记录', '200 '])
    // The entries of the two removed advances wait to be read again, and the third advance
    // remains.
    expect([await ok('/api/ysyfyj/ysyfyj-balance-count'), (await advances()).length]).toEqual([2, 1])
  })
})

it('keeps what it counts whatever a currency is worth later, but for an account that gets another one; so do receivables and payables', async () => {
  const { ok, owe, debt, named, dollars, inDollars, book, earned, advanceBy, advance, byAdvance, choice, moved } = company
  const foreign = { ...earned, accountId: dollars, balanceJe: '10' }
  // One advance for each way a rate can enter: dollars that settle yuan, yuan with a dollar entry
  // added, yuan with a dollar write-off, and dollars left alone.
  const [spentOn, mixed, returned, untouched] = [await advanceBy(foreign), await advanceBy(), await advanceBy(), await advanceBy(foreign)]
  const shouldIncPayId = await owe()
  await ok(settling, byAdvance(await owe({ shouldJe: '40' }), spentOn))
  await ok('/api/ysyfyj/ysyfyj-balance-selected-save', moved(mixed, await book(foreign)))
  await ok(otherwise, { ...other, ...inDollars, ysyfyjId: returned, cancelJe: '10' })
  await ok('/api/should-inc-pay/cancel-other-create', { ...other, ...inDollars, ...named(shouldIncPayId), cancelJe: '10' })
  // 139.86 dollars are 999.999 yuan, which rounds to 1000.00. Both sides must end at 0, and stay
  // there when the rate changes.
  const [thousand, wholly] = [await owe({ shouldJe: '1000' }), await advanceBy({ ...foreign, balanceJe: '139.86' })]
  await ok(settling, byAdvance(thousand, wholly))
  const [inTheirs, received] = [await owe({ ...inDollars, shouldJe: '10' }), await book(foreign)]
  await ok(settling, choice(inTheirs, received))
  const left = async () => [
    ...(await Promise.all([spentOn, mixed, returned, untouched].map(async (id) => (await advance(id)).ysyfyjYe))),
    (await debt(shouldIncPayId)).shouldYe,
  ]
  // 40 yuan take 5.59 of 10 dollars and leave 4.41; 100 + 71.50 is 171.50; 100 - 71.50 is 28.50,
  // for the advance and for the receivable.
  expect(await left()).toEqual([4.41, 171.5, 28.5, 10, 28.5])

  await ok('/api/money-rate/update', { ...inDollars, lastMoneyRate: 8 })
  // Nothing moves at a rate of 8, because what was counted keeps the rate it was counted with.
  // Recalculated, the second would be 180.
  expect(await left()).toEqual([4.41, 171.5, 28.5, 10, 28.5])
  expect([(await advance(wholly)).ysyfyjYe, (await debt(thousand)).shouldYe]).toEqual([0, 0])
  // Correcting the entry after the change of rate still counts dollar for dollar: 9 leaves 1 open,
  // and 10 closes the debt again.
  for (const [balanceJe, shouldYe] of [['9', 1] as const, ['10', 0] as const]) {
    await ok('/api/accountBalance/update', { ...foreign, balanceId: received, balanceJe })
    expect(await debt(inTheirs)).toMatchObject({ shouldYe })
  }
  await ok('/api/account/update', { accountId: dollars, dmMoneyRateId: 1 })
  // The account is in yuan now, so its entry of 10 is worth 1.25 dollars at 8. That gives 1.25 -
  // 5.59 = -4.34, 100 + 10 = 110 and 1.25. The two amounts of 28.50 don't depend on the account.
  expect(await left()).toEqual([-4.34, 110, 28.5, 1.25, 28.5])
  // What was settled keeps its amount until it is taken out and picked again.
  expect(await ok('/api/account/get-by-id', { accountId: dollars })).toMatchObject({ writtenOff: [{ title: '应收' }] })
  expect(await debt(inTheirs)).toMatchObject({ shouldYe: 0 })
  await ok('/api/should-inc-pay/cancel-remove', { cancelId: (await company.settlements(inTheirs))[0].cancelId })
  await ok(settling, choice(inTheirs, received))
  // Picked again, the entry counts as 10 yuan, which is 1.25 dollars, and 8.75 of the 10 stays
  // open.
  expect(await debt(inTheirs)).toMatchObject({ shouldYe: 8.75 })
  await ok('/api/account/update', { accountId: dollars, ...inDollars })
  // Back in dollars, the entries take the rate of today: the second advance is 100 + 80 = 180, not
  // the 171.50 it had at 7.15.
  expect(await left()).toEqual([4.41, 180, 28.5, 10, 28.5])
})

it('keeps every balance the sum of its parts while many settle from both sides', async () => {
  const { admin, bank, dollars, inDollars, book, earned, payable, owe, named, debt, settlements, advanceBy, advance, advances } = company
  const { writeOffs, entriesOf, byEntry, byAdvance, moved, checkBalances } = company
  // One advance in yuan and one in dollars, so that amounts are converted in both directions.
  const shared = await advanceBy({ balanceJe: '3000' })
  const foreign = await advanceBy({ accountId: dollars, balanceJe: '300.3' })
  const debts = [
    await owe({ shouldJe: '2000' }),
    await owe({ ...inDollars, shouldJe: '150.5' }),
    await owe({ ...payable, shouldJe: '900' }),
  ]
  const entries = await Promise.all(
    [bank, dollars, bank, dollars, bank].map((accountId) => book({ ...earned, accountId, balanceJe: '40.4' })),
  )
  // Shared by the clients, which add the ids they come across. Some of these are removed by others
  // in the meantime, so requests for records that have gone occur as well.
  const cancelIds: number[] = []
  const settlementIds: number[] = []
  const answers: string[] = []

  async function client(seed: number) {
    // Each client draws from its own seed, so its choices can be repeated, though the order in
    // which the server meets them can't.
    const below = random(seed)
    const one = <T>(list: readonly T[]) => list[below(list.length)]
    for (let step = 0; step < 5; step++) {
      // The yuan advance is listed twice to be picked more often, which makes more clients compete
      // for the same record.
      const [ysyfyjId, debtId, balanceId] = [one([shared, shared, foreign]), one(debts), one(entries)]
      // Adding 10 keeps two digits after the point.
      const fields = { ...other, cancelJe: `${1 + below(60)}.${10 + below(90)}`, ...one([{}, inDollars]) }
      const requests: [path: string, fields: object][] = [
        [settling, { ...byAdvance(debtId, ysyfyjId), isForce: 1 }],
        [selected, byEntry(ysyfyjId, balanceId)],
        [otherwise, { ...fields, ysyfyjId }],
        [otherwise, { ...fields, ysyfyjId, cancelId: one(cancelIds) ?? 1 }],
        [path('cancel-remove'), { cancelId: one(cancelIds) ?? 1 }],
        ['/api/should-inc-pay/cancel-update', { ...named(debtId), ...fields, cancelId: one(settlementIds) ?? 1 }],
        ['/api/should-inc-pay/cancel-remove', { cancelId: one(settlementIds) ?? 1 }],
        ['/api/ysyfyj/ysyfyj-balance-selected-save', moved(ysyfyjId, balanceId)],
        ['/api/ysyfyj/ysyfyj-balance-selected-remove', moved(ysyfyjId, balanceId)],
        ['/api/accountBalance/update', { ...earned, balanceId, balanceJe: `${30 + below(20)}.5` }],
        ['/api/ysyfyj/refresh-ye', { ysyfyjId }],
      ]
      const [to, sent] = one(requests)
      // Keeps the path and the status. A refusal is a valid outcome here, since another client may
      // have used the money up.
      answers.push(`${to} ${(await admin.refused(to, sent)).slice(0, 3)}`)
      cancelIds.push(...(await writeOffs(ysyfyjId)).map(({ cancelId }) => cancelId))
      settlementIds.push(...(await settlements(debtId)).map(({ cancelId }) => cancelId))
    }
  }
  await Promise.all(Array.from({ length: 50 }, (_, turn) => client(turn + 1)))

  // Any other status, for instance a 500 from a deadlock, fails the test.
  expect(answers.filter((answer) => !/ (200|400)$/.test(answer))).toEqual([])
  // Guards against a run in which nearly everything was refused and the sums hold trivially: at
  // least 8 of the 10 different paths must have succeeded once.
  expect(new Set(answers.filter((answer) => answer.endsWith('200'))).size).toBeGreaterThan(7)
  const uses = (await Promise.all(debts.map((id) => settlements(id)))).flat()
  expect(await advances()).toHaveLength(2)
  for (const ysyfyjId of [shared, foreign]) {
    const { ysyfyjJe, ysyfyjYe, notdbMoneyRate: rate } = await advance(ysyfyjId)
    // Converts an amount into cents of the advance's currency. The small addition lifts a half
    // cent that floating point left slightly too low: 10.10 dollars are 7221.5 cents of yuan and
    // must become 7222.
    const cents = (je: number, from: number) => Math.round((je * 100 * from) / rate + 1e-6)
    // Rounds entry by entry before adding, since rounding the total instead could differ by a
    // cent.
    const entered = (await entriesOf(ysyfyjId)).reduce((sum, entry) => sum + cents(entry.balanceJe, entry.notdbMoneyRate), 0)
    // An advance is reduced from two sides, by its own write-offs and by the debts it settled, and
    // both belong in the sum.
    const settled = [...(await writeOffs(ysyfyjId)), ...uses.filter(({ ywId }) => ywId === ysyfyjId)]
    const written = settled.reduce((sum, { cancelJe, notdbMoneyRate }) => sum + cents(cancelJe, notdbMoneyRate), 0)
    expect(Math.round(ysyfyjJe * 100)).toBe(entered)
    // Nobody leaves the odd cent of another currency.
    expect(Math.abs(Math.round(ysyfyjYe * 100) - entered + written)).toBeLessThanOrEqual(settled.length)
  }
  for (const id of debts) {
    const { shouldJe, shouldYe, notdbMoneyRate: rate } = await debt(id)
    const settled = (await settlements(id)).reduce(
      (sum, use) => sum + Math.round((use.cancelJe * 100 * use.notdbMoneyRate) / rate + 1e-6),
      0,
    )
    // On the side of the debt no tolerance is needed: amount less converted settlements must equal
    // the open balance to the cent.
    expect(Math.round(shouldYe * 100)).toBe(Math.round(shouldJe * 100) - settled)
  }
  await checkBalances()
})
