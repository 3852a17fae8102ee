/*
 * Drives the settlement endpoints through a running test server and compares the stored debts,
 * settlements and account entries with amounts worked out by hand. One server serves the whole
 * file, while every test gets its own company, whose helpers create debts and entries and send
 * requests. `ok` hands back the reply for further use, and `refused` gives status and message as
 * one string, so an accepted request reads `200 `. The last group sends many requests at once and
 * then recomputes the balances from their parts.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import type { UsedElsewhere } from '@/api/debts'
import { startTestServer, type TestServer } from '../../testing'
import { debtCompany, type DebtCompany } from '../../testing/debtCompany'
import { random } from '../../testing/random'

let server: TestServer
let company: DebtCompany
beforeAll(async () => {
  server = await startTestServer()
})
// With a new company the codes start over, which is why tests can expect the first debt or entry
// to be called 1.
beforeEach(async () => {
  company = await debtCompany(server)
})
afterAll(() => server.stop())

const path = (name: string) => `/api/should-inc-pay/${name}`
/**
 * Spread first and overridden after it: a later `balanceJe` replaces the 40.
 */
const money = { balanceRq: '2026-03-20', balanceJe: '40' }

describe('settling with a chosen entry', () => {
  it('takes what both have left, and asks before an entry is used once more', async () => {
    const { ok, refused, book, earned, owe, debt, choice, settlements } = company
    const [first, second, third] = [await owe({ shouldJe: '60.5' }), await owe({ shouldJe: '100' }), await owe({ shouldJe: '30' })]
    const entry = await book({ ...earned, balanceJe: '100', balanceRq: '2026-03-11', balanceCode: 'A7' })
    // `choice` supplies the ids and the check code for debt and entry; `fields` comes last, so a
    // case can replace any of them.
    const choose = async (id: number, fields: object = {}) => refused(path('cancel-by-selected-yw'), { ...choice(id, entry), ...fields })

    // The debt of 60.5 is smaller than the entry of 100, so 60.5 is settled and 39.5 of the entry
    // remain.
    expect(await choose(first)).toBe('200 ')
    expect(await settlements(first)).toMatchObject([
      { ywType: 'BALANCE', ywId: entry, ywTitle: 'A7 货款', cancelRq: '2026-03-11', cancelJe: 60.5, notdbMoneyJldw: '元', shouldIncPay: 1 },
    ])
    // Insisting helps only with an entry used for other debts. The same entry can't settle the
    // same debt twice.
    expect(await choose(first, { isForce: 1 })).toBe('400 已关联当前记录')

    // The reply is a status, the code -1 and then JSON that names the earlier use. Splitting at
    // the code leaves the JSON whole, and `satisfies` holds its shape to the type the client
    // reads.
    const [status, question] = (await choose(second)).split(' (-1)')
    expect([status, JSON.parse(question)]).toEqual([
      '400',
      { message: '所选记录已用于核销', entity: [{ cancelJe: 60.5, mainShouldIncPay: { nodbIncPayTitle: '应收', shouldCode: '1' } }] },
    ] satisfies [string, UsedElsewhere])
    // Only the 39.5 left by the first debt are taken, so 100 - 39.5 = 60.5 stay open.
    expect(await choose(second, { isForce: 1 })).toBe('200 ')
    expect(await debt(second)).toMatchObject({ shouldYe: 60.5, shouldedJe: 39.5, lastBalanceRq: '2026-03-11' })
    // It is used up, so who insists means all of it again.
    expect(await choose(third, { isForce: 1 })).toBe('200 ')
    // All 30 are settled although 60.5 + 39.5 have already used up the 100.
    expect(await debt(third)).toMatchObject({ shouldYe: 0, shouldedJe: 30 })
    // The check code still belongs to the first entry, so another `ywId` beside it is refused.
    expect(await choose(third, { ywId: await book(earned) })).toBe('400 校验码不正确，请返回列表重新打开')
    // Here the code fits its entry, but the third debt has nothing left to settle.
    expect(await refused(path('cancel-by-selected-yw'), choice(third, await book(earned)))).toBe('400 没有可核销的金额')
    // The list is answered for the bare id, without the check code.
    await ok(path('cancel-list'), { shouldIncPayId: third })
  })

  it('counts by the two rates', async () => {
    const { ok, book, earned, dollars, inDollars, owe, debt, choice, settlements } = company
    // 100 dollars at 7.15 are worth 715 yuan. The yuan debt of 500 uses 500 / 7.15 = 69.93 dollars
    // of them, which leaves 30.07 for the dollar debt.
    const entry = await book({ ...earned, accountId: dollars, balanceJe: '100' })
    const [yuan, foreign] = [await owe({ shouldJe: '500' }), await owe({ ...inDollars, shouldJe: '80' })]
    await ok(path('cancel-by-selected-yw'), choice(yuan, entry))
    // The yuan debt has used this entry already, so the second use has to be insisted on.
    await ok(path('cancel-by-selected-yw'), { ...choice(foreign, entry), isForce: 1 })
    // Each settlement is kept in the currency of its debt: 500 at rate 1, and 30.07 at rate 7.15.
    expect(await settlements(yuan)).toMatchObject([{ cancelJe: 500, notdbMoneyRate: 1 }])
    expect(await settlements(foreign)).toMatchObject([{ cancelJe: 30.07, notdbMoneyRate: 7.15, notdbMoneyJldw: '美元' }])
    expect([(await debt(yuan)).shouldYe, (await debt(foreign)).shouldYe]).toEqual([0, 49.93])

    // 71.30 yuan leave 3 cents of 10 dollars, which is nothing.
    const small = await book({ ...earned, accountId: dollars, balanceJe: '10' })
    await ok(path('cancel-by-selected-yw'), choice(await owe({ shouldJe: '71.3' }), small))
    const next = await owe()
    await ok(path('cancel-by-selected-yw'), { ...choice(next, small), isForce: 1 })
    // The entry counts in full again: 10 × 7.15 = 71.5, and 100 - 71.5 = 28.5. Had the 3 cents
    // counted as a remainder, 99.79 would be open.
    expect((await debt(next)).shouldYe).toBe(28.5)
  })

  it('keeps the entry until the settlement is removed, and follows it', async () => {
    const { ok, refused, book, earned, owe, debt, choice, settlements } = company
    // `owe()` without fields makes a debt of 100, on which the balances below rest.
    const [id, entry] = [await owe(), await book({ ...earned, balanceJe: '70' })]
    await ok(path('cancel-by-selected-yw'), choice(id, entry))
    // Amount, day and title of the settlement are expected to change with the entry, without a
    // request to the settlement itself. The debt goes from 30 open to 90.
    await ok('/api/accountBalance/update', { ...earned, balanceId: entry, balanceJe: '10', balanceRq: '2026-04-02', balanceZy: '尾款' })
    const [{ cancelId, ...settlement }] = await settlements(id)
    expect(settlement).toMatchObject({ cancelJe: 10, cancelRq: '2026-04-02', ywTitle: '1 尾款' })
    expect(await debt(id)).toMatchObject({ shouldYe: 90 })
    // What the customer pays too much isn't his debt's.
    await ok('/api/accountBalance/update', { ...earned, balanceId: entry, balanceJe: '130', balanceRq: '2026-04-02', balanceZy: '尾款' })
    // The entry of 130 settles no more than the 100 owed, so the balance stops at 0 and doesn't
    // become -30.
    expect(await debt(id)).toMatchObject({ shouldYe: 0 })

    // A used entry may change its amount but not turn from income into spending, since its
    // settlement was made for the other direction.
    expect(await refused('/api/accountBalance/update', { ...earned, balanceId: entry, balanceIncPay: -1, dmBalanceKmId: 5500004 })).toBe(
      '400 这笔款项已用于应收1，不能改变收支方向，请先取消关联。',
    )
    expect(await refused('/api/accountBalance/remove', { balanceId: entry })).toBe('400 该记录已用于应收1，请先取消关联。')
    await ok(path('cancel-remove'), { cancelId })
    // Removing the only settlement takes back everything it brought, including the last day of
    // payment.
    expect(await debt(id)).toMatchObject({ shouldYe: 100, shouldedJe: 0, lastBalanceRq: null })
    expect(await refused(path('cancel-remove'), { cancelId })).toBe('400 该核销记录不存在，请刷新后再试')
    // The entry is free again, so this needs no `isForce`. The settlement gets a new id, which is
    // why it is read anew before the removal.
    await ok(path('cancel-by-selected-yw'), choice(id, entry))
    await ok(path('cancel-remove'), { cancelId: (await settlements(id))[0].cancelId })
    // The same request was refused above; it passes once no settlement refers to the entry.
    await ok('/api/accountBalance/remove', { balanceId: entry })
  })

  it('settles a credit note with the refund that was paid', async () => {
    const { ok, refused, book, spent, owe, debt, choice, named, settlements } = company
    // A credit note is a debt below 0. It is settled by an entry for spending, and the settlement
    // takes the sign of the note: -50 out of the 70 paid.
    const [id, refund] = [await owe({ shouldJe: '-50' }), await book({ ...spent, balanceJe: '70' })]
    await ok(path('cancel-by-selected-yw'), choice(id, refund))
    expect(await debt(id)).toMatchObject({ shouldYe: 0, shouldedJe: -50 })
    // 20 are left of the refund.
    const other = await owe({ shouldJe: '-30' })
    // The note is open by 30 but the refund has 20 left, so the settlement becomes -20.
    await ok(path('cancel-by-selected-yw'), { ...choice(other, refund), isForce: 1, usedJe: '50' })
    const [{ cancelId, cancelJe }] = await settlements(other)
    expect(cancelJe).toBe(-20)
    const changed = { ...named(other), cancelId, cancelRq: '2026-03-10', ywTitle: '退款' }
    // A settlement can't be raised beyond what its entry still has for it. The first note holds 50
    // of the 70, so 20 is the most and -21 is one too many.
    expect(await refused(path('cancel-update'), { ...changed, cancelJe: '-21' })).toBe(
      '400 核销金额不能大于所选记录可核销的20.00，请先在日记账中修改金额',
    )
    // Leaves the first note as the only user of the refund, so the changes below act on it alone.
    await ok(path('cancel-remove'), { cancelId })
    // With a refund of 30 the note is open by -20 again; with 90 it takes its full 50 and the
    // other 40 remain unused.
    for (const [balanceJe, shouldYe] of [
      ['30', -20],
      ['90', 0],
    ] as const) {
      await ok('/api/accountBalance/update', { ...spent, balanceId: refund, balanceJe })
      expect((await debt(id)).shouldYe).toBe(shouldYe)
    }
  })
})

describe('money received or paid', () => {
  it('makes an entry like the debt and settles it, with what is let off', async () => {
    const { admin, ok, bank, payable, owe, debt, settlements, entries, checkBalances } = company
    // Switches on the second and third user fields but not the first. The entry below therefore
    // has an empty first field, although the request fills it.
    await admin.configure('companyConfig_code_accountBalance_jsons', { v_lb_2: 1, v_lb_3: 1, l_lb_3: 1 })
    // The request names this item, and the entry is expected to keep its id instead of the name.
    const { dmId } = await ok('/api/setting/dm-commons-create', { dmType: 'BALANCEUSERFIELD3', dmName: '华东' })
    const { dmPartnerId } = await ok('/api/partner/create', { partnerName: '文具厂' })
    const id = await owe({ ...payable, dmPartnerId, shouldJe: '1000' })
    const paid = {
      shouldIncPayId: id,
      shouldIncPay: -1,
      accountId: bank,
      ...money,
      balanceJe: '900.00',
      endBj: 1,
      userField1: '无用',
      userField2: '转账',
      userField3: '华东',
    }
    // Pays 90 and lets 2 off. Summary and pictures are given here, so the entry takes these and
    // not those of the debt.
    await ok(path('cancel-balance-create'), {
      ...paid,
      balanceJe: '90.00',
      balanceZy: '定金',
      balancePics: '{"pics":[{"code":"a","name":"a.jpg"}]}',
      endMdlt: '2',
    })
    // Pays 900, lets 5 off and adds 3 in fees. Without a summary of its own the entry takes the
    // one of the debt, as it does with category and partner.
    await ok(path('cancel-balance-create'), { ...paid, endMdlt: '5', endKsxf: '3', endQtfy: '', endQtsm: '手续费我方承担' })

    expect(await entries()).toMatchObject([
      {
        balanceIncPay: -1,
        balanceJe: 90,
        balanceZy: '定金',
        userField1: '',
        userField2: '转账',
        userField3: String(dmId),
        balancePics: expect.stringContaining('a.jpg'),
      },
      { balanceIncPay: -1, balanceJe: 900, balanceZy: '三月货款', dmBalanceKmId: 5500004, dmPartnerId, accountId: bank, dmProjectId: 0 },
    ])
    expect(await settlements(id)).toMatchObject([{ cancelJe: 90 }, { cancelJe: 900, cancelRq: '2026-03-20', ywTitle: '2 三月货款' }])
    // 90 + 900 paid, 2 + 5 let off and 3 in fees make up the 1000. What is let off adds up over
    // several payments and isn't part of `shouldedJe`.
    const settled = { shouldYe: 0, shouldedJe: 990, subendJeMdlt: 7, subendJeKsxf: 3, subendQtsm: '手续费我方承担', accountId: bank }
    expect(await debt(id)).toMatchObject(settled)
    // Only the 990 really paid leave the account; what was let off never touches it.
    expect(await checkBalances()).toMatchObject({ [bank]: -990 })
  })

  it('is given back where the balance is below 0, whichever way the debt is settled', async () => {
    const { ok, refused, cash, book, spent, owe, letOff, named, choice, debt, settlements, entries, checkBalances } = company
    const given = { accountId: cash, balanceRq: '2026-03-21', dmBalanceKmId: 5500004 }
    const note = await owe({ shouldJe: '-50.5' })
    // Letting off brings the balance nearer to 0, so on a note it turns -50.5 into -50.2.
    await letOff(note, '0.3')
    expect((await debt(note)).shouldYe).toBe(-50.2)
    const back = { shouldIncPayId: note, ...given, balanceJe: '50' }
    // Giving money back needs a category for spending from the request itself, because the debt is
    // of the other direction.
    expect(await refused(path('cancel-balance-create'), { ...back, dmBalanceKmId: '' })).toBe('400 请选择支出科目')
    // Amounts are sent above 0 and stored with the sign of the note: 50 paid and 0.2 let off bring
    // -50.2 to 0, with -0.3 - 0.2 = -0.5 let off in all.
    await ok(path('cancel-balance-create'), { ...back, endMdlt: '0.2' })
    expect(await debt(note)).toMatchObject({ shouldYe: 0, shouldedJe: -50, subendJeMdlt: -0.5 })
    expect(await entries()).toMatchObject([{ balanceIncPay: -1, balanceJe: 50, dmBalanceKmId: 5500004 }])

    // 179.5 received on a debt of 100 leaves -79.5, which each of the three ways below has to
    // bring back to 0.
    const overpaid = async () => {
      const id = await owe()
      await ok(path('cancel-balance-create'), { shouldIncPayId: id, accountId: cash, ...money, balanceJe: '179.5' })
      return id
    }
    // The amount is above 0 when an entry is made, below 0 when only the settlement tells of it,
    // and worked out when an entry is chosen: 79.5 of its 90.
    const ways = [
      async (id: number) => ok(path('cancel-balance-create'), { shouldIncPayId: id, ...given, balanceJe: '79.5' }),
      async (id: number) => ok(path('cancel-other-create'), { ...named(id), cancelJe: '-79.5', ywTitle: '抵账', cancelRq: '2026-03-21' }),
      async (id: number) => ok(path('cancel-by-selected-yw'), choice(id, await book({ ...spent, balanceJe: '90' }))),
    ]
    for (const way of ways) {
      const id = await overpaid()
      await way(id)
      expect(await debt(id)).toMatchObject({ shouldYe: 0, shouldedJe: 100 })
      // Sorted from high to low, so that the receipt comes before the return whatever order the
      // list has.
      const [received, returned] = (await settlements(id)).sort((a, b) => b.cancelJe - a.cancelJe)
      expect([received.cancelJe, returned.cancelJe]).toEqual([179.5, -79.5])
      // Each keeps its own direction, whatever is open by then.
      const changed = { ...named(id), cancelRq: '2026-03-21', ywTitle: '改' }
      // Starts from a balance of 0 and leaves 100 - 179.5 + 70 = -9.5.
      await ok(path('cancel-update'), { ...changed, cancelId: returned.cancelId, cancelJe: '-70' })
      // The balance is below 0 now, yet the receipt is still changed with an amount above 0. 100 -
      // 160 + 70 leaves 10.
      await ok(path('cancel-update'), { ...changed, cancelId: received.cancelId, cancelJe: '160' })
      expect((await debt(id)).shouldYe).toBe(10)
    }
    await checkBalances()
  })

  it('takes amount and project shares in the currency of the debt', async () => {
    const { ok, cash, inDollars, owe, debt, entry, settlements } = company
    const projects = await Promise.all(['甲', '乙', '丙'].map((projectName) => ok('/api/project/create', { projectName })))
    // Three shares of 0.1 dollars are worth 0.715 yuan each, which can't all be rounded alike and
    // still give the total.
    const shares = projects.map(({ dmProjectId }) => ({ dmProjectId, balanceProjectJe: 0.1 }))
    const id = await owe({ ...inDollars, shouldJe: '10' })
    // Spreading the array into an object sends the shares under the keys 0, 1 and 2, which is the
    // form this field takes.
    await ok(path('cancel-balance-create'), {
      shouldIncPayId: id,
      accountId: cash,
      ...money,
      balanceJe: '0.30',
      isMultiProject: 1,
      multiProjectJson: JSON.stringify({ ...shares }),
    })
    const [{ ywId, cancelJe }] = await settlements(id)
    expect([cancelJe, (await debt(id)).shouldYe]).toEqual([0.3, 9.7])
    // 0.30 × 7.15 = 2.145 is booked as 2.15 yuan. The shares are 0.72, 0.72 and 0.71, so that
    // their sum is exactly the entry.
    expect(await entry(ywId)).toMatchObject({
      accountBalance: { balanceIncPay: 1, balanceJe: 2.15 },
      projects: [{ balanceProjectJe: 0.72 }, { balanceProjectJe: 0.72 }, { balanceProjectJe: 0.71 }],
    })

    const part = { shouldIncPayId: id, accountId: cash, ...money, balanceJe: '2', isMultiProject: 1 }
    // The single share of 1.5 covers only part of the 2 dollars. It becomes 10.73 of 14.30 yuan,
    // and the rest belongs to no project.
    await ok(path('cancel-balance-create'), { ...part, multiProjectJson: JSON.stringify({ 0: { ...shares[0], balanceProjectJe: 1.5 } }) })
    expect(await entry((await settlements(id))[1].ywId)).toMatchObject({
      accountBalance: { balanceJe: 14.3, dmProjectId: 0, isMultiProject: 1 },
      projects: [{ balanceProjectJe: 10.73 }],
    })
  })

  it('tells what is left for each project of merged debts, as earlier entries gave it to them', async () => {
    const { ok, cash, inDollars, earned, owe, named, choice, book, debt } = company
    const [one, two, three] = (await Promise.all(['甲', '乙', '丙'].map((projectName) => ok('/api/project/create', { projectName })))).map(
      ({ dmProjectId }) => dmProjectId,
    )
    const parts = [
      await owe({ ...inDollars, shouldJe: '60', dmProjectId: three }),
      await owe({ ...inDollars, shouldJe: '100', dmProjectId: two }),
      await owe({ ...inDollars, shouldJe: '100', dmProjectId: one }),
      await owe({ ...inDollars, shouldJe: '50' }),
    ]
    // 71.5 yuan are 10 dollars, so the debt of the third project goes into the merger with 50 open
    // and not 60.
    await ok(path('cancel-other-create'), { ...named(parts[0]), cancelJe: '71.5', ywTitle: '抵账', cancelRq: '2026-03-15' })
    const { shouldIncPayId } = await ok(path('merge'), { shouldIncPay: 1, shouldIncPayIds: parts.join() })
    // Pairs of project and open amount. The 50 owed without a project don't appear among them.
    const projects = async () => (await debt(shouldIncPayId)).projects.map(({ dmProjectId, je }) => [dmProjectId, je])
    expect(await projects()).toEqual([
      [one, 100],
      [two, 100],
      [three, 50],
    ])

    const paid = { shouldIncPayId, accountId: cash, ...money, balanceJe: '130', isMultiProject: 1 }
    const shares = [
      { dmProjectId: one, balanceProjectJe: 100 },
      { dmProjectId: two, balanceProjectJe: 30 },
    ]
    // The shares say which projects the 130 dollars are for: the first is paid in full and the
    // second goes from 100 to 70.
    await ok(path('cancel-balance-create'), { ...paid, multiProjectJson: JSON.stringify({ ...shares }) })
    // A chosen entry counts for its own project: 71.5 yuan take 10 dollars off the third, from 50
    // to 40.
    await ok(path('cancel-by-selected-yw'), choice(shouldIncPayId, await book({ ...earned, balanceJe: '71.5', dmProjectId: three })))
    expect(await projects()).toEqual([
      [one, 0],
      [two, 70],
      [three, 40],
    ])
  })

  it('is refused when the balance is no longer what the user saw, and booked once however often it is sent', async () => {
    const { ok, refused, cash, receivable, owe, named, debt, settlements, entries } = company
    const id = await owe()
    // `seenShouldYe` is the balance the user had in view. It travels with each request that
    // spreads `seen`.
    const seen = { ...named(id), seenShouldYe: '100' }
    const received = { ...seen, accountId: cash, ...money }
    expect(await refused(path('cancel-balance-create'), { ...received, balanceJe: '-5' })).toBe('400 金额必须大于0')
    const unsorted = await owe({ dmBalanceKmId: '' })
    // The entry would take its category from the debt, so a debt without one can't be paid this
    // way.
    expect(await refused(path('cancel-balance-create'), { ...received, shouldIncPayId: unsorted })).toBe(
      '400 该记录没有收支科目，请先修改并选择科目',
    )
    const sent = { ...received, requestKey: 'one' }
    // All three are answered as successes, but with one request key between them just one entry of
    // 40 is made. The balance is 60 afterwards, not -20.
    await Promise.all([1, 2, 3].map(() => ok(path('cancel-balance-create'), sent)))
    const other = { ...seen, cancelJe: '5', ywTitle: '抵账', cancelRq: '2026-03-15' }
    const [{ cancelId }] = await settlements(id)
    // Five requests still claim a balance of 100 where 60 is left. The payment has a new key, so
    // it doesn't pass as a repeat of the first.
    for (const [name, fields] of [
      ['cancel-balance-create', { ...received, requestKey: 'two' }],
      ['cancel-other-create', other],
      ['cancel-update', { ...other, cancelId }],
      ['update-sub-end', { ...seen, mdlt: '70' }],
      ['update', { ...receivable, ...seen, shouldJe: '30' }],
    ] as const)
      expect([name, await refused(path(name), fields)]).toEqual([name, '400 该记录的余额刚刚有变动，现为60.00，请核对后再提交'])
    // The old balance doesn't matter while the amount of the debt stays as it is; with `shouldJe`
    // 30 the same request was refused above.
    await ok(path('update'), { ...receivable, ...seen, shouldZy: '改' })
    // Paying more than is open is allowed once the balance seen is right: 60 - 61 = -1. The two
    // entries are this one and the one that was sent three times.
    await ok(path('cancel-balance-create'), { ...received, seenShouldYe: '60.00', balanceJe: '61' })
    expect([(await debt(id)).shouldYe, (await entries()).length]).toEqual([-1, 2])
  })
})

describe('what only the settlement tells of', () => {
  it('is entered, changed and removed; of others the day and title stay', async () => {
    const { ok, refused, cash, inDollars, receivable, owe, named, debt, settlements } = company
    const id = await owe()
    const shouldIncPayIdCheckCode = (await debt(id)).checkcode
    const other = {
      shouldIncPayId: id,
      shouldIncPayIdCheckCode,
      shouldIncPay: 1,
      ywType: 'OTHER',
      cancelJe: '25',
      dmMoneyRateId: 0,
      ywTitle: '以货抵债',
      cancelRq: '2026-03-15',
      cancelBz: '',
      cancelPics: '{"pics":[{"code":"a","name":"a.jpg"}]}',
    }
    // Each case is laid over `other`, so it differs from a valid request by just the field that
    // its message is about.
    const cases: [fields: object, msg: string][] = [
      [{ cancelJe: undefined }, '核销金额不能为空'],
      [{ cancelJe: '0.00' }, '核销金额不能为空'],
      [{ ywTitle: '' }, '业务标题不能为空'],
      [{ dmMoneyRateId: 99 }, '所选的货币单位不存在，请重新选择'],
      [{ shouldIncPayIdCheckCode: 'x' }, '校验码不正确，请返回列表重新打开'],
    ]
    // `named` has to come after `other` to put in id and check code of the debt below 0. The
    // amount stays at 25, which has the wrong sign for it.
    const below = { ...other, ...named(await owe({ shouldJe: '-30' })) }
    cases.push([{ cancelJe: '-25' }, '核销金额必须大于0，与该记录的余额一致'], [below, '核销金额必须小于0，与该记录的余额一致'])
    for (const [fields, msg] of cases) expect(await refused(path('cancel-other-create'), { ...other, ...fields })).toBe(`400 ${msg}`)
    // The same request with the right sign passes: -30 + 25 = -5.
    await ok(path('cancel-other-create'), { ...below, cancelJe: '-25' })
    expect((await debt(below.shouldIncPayId)).shouldYe).toBe(-5)

    await ok(path('cancel-other-create'), other)
    await ok(path('cancel-balance-create'), { shouldIncPayId: id, accountId: cash, ...money })
    // Relies on the list giving the settlements in the order they were made, the one without an
    // entry first.
    const [{ cancelId }, received] = await settlements(id)
    expect(await ok(path('cancel-get-by-id'), { cancelId })).toMatchObject({
      ywId: 0,
      ywTitle: '以货抵债',
      cancelJe: 25,
      notdbMoneyRate: 1,
    })

    const changed = { ...other, ...inDollars, cancelJe: '10', ywTitle: '抵货款', cancelRq: '2026-03-16', cancelPics: undefined }
    // When a settlement is changed, the sign is measured by its former amount and not by what the
    // debt has open.
    expect(await refused(path('cancel-update'), { ...changed, cancelId, cancelJe: '-10' })).toBe('400 核销金额必须大于0，与原来的金额一致')
    expect(await refused(path('cancel-update'), { ...changed, cancelId: received.cancelId, cancelJe: '-10' })).toBe(
      '400 核销金额必须大于0，与原来的金额一致',
    )
    await ok(path('cancel-update'), { ...changed, cancelId })
    // Sends a new day and title too, but these belong to the entry. Only the amount changes, as
    // the list below shows.
    await ok(path('cancel-update'), { ...changed, cancelId: received.cancelId, cancelJe: '5.5', dmMoneyRateId: 1 })
    expect(await settlements(id)).toMatchObject([
      { cancelJe: 10, ywTitle: '抵货款', cancelRq: '2026-03-16', cancelPics: '', notdbMoneyJldw: '美元' },
      { cancelJe: 5.5, ywTitle: '1 三月货款', cancelRq: '2026-03-20' },
    ])
    // 10 dollars are 71.5 yuan now, so 100 - 71.5 - 5.5 = 23.
    expect((await debt(id)).shouldYe).toBe(23)
    await ok(path('cancel-remove'), { cancelId })
    expect((await debt(id)).shouldYe).toBe(94.5)
    // The debt becomes 100 dollars. The 5.5 yuan settled count as 5.5 / 7.15 = 0.77, which leaves
    // 99.23.
    await ok(path('update'), { ...receivable, ...inDollars, shouldIncPayId: id })
    expect((await debt(id)).shouldYe).toBe(99.23)
  })
})

describe('members', () => {
  it('settle by their rights for the side', async () => {
    const { admin, cash, book, earned, payable, owe, named, choice, settlements } = company
    const [receivable, debt] = [await owe({ shouldJe: '900' }), await owe({ ...payable, shouldJe: '900' })]
    const other = { cancelJe: '1', ywTitle: '抵账', cancelRq: '2026-03-01' }
    const requests = async (id: number): Promise<[path: string, fields: object, right: 'manage' | 'settle'][]> => {
      const [first, second] = [await book(earned), await book(earned)]
      // Settled by the admin beforehand, so that there is a settlement to change and remove. The
      // second entry stays unused for the member who chooses one.
      await admin.ok(path('cancel-by-selected-yw'), choice(id, first))
      const [{ cancelId }] = await settlements(id)
      return [
        ['cancel-balance-create', { shouldIncPayId: id, accountId: cash, ...money }, 'manage'],
        ['cancel-by-selected-yw', choice(id, second), 'settle'],
        ['cancel-other-create', { ...named(id), ...other }, 'settle'],
        ['cancel-update', { ...named(id), ...other, cancelId }, 'settle'],
        ['cancel-remove', { cancelId }, 'settle'],
      ]
    }
    const rights = { [receivable]: { manage: '4011', settle: '4013' }, [debt]: { manage: '4021', settle: '4023' } }
    for (const id of [receivable, debt]) {
      // Holds both rights, but for the other side. The refusals are the same as for a debt that
      // doesn't exist, so they don't tell that there is one.
      const foreign = await server.newMember(admin.companyId, Object.values(rights[id === debt ? receivable : debt]))
      // The order matters: the removal comes last because the change before it needs the same
      // settlement.
      for (const [name, fields, right] of await requests(id)) {
        // A new member for each request with a single right, which shows that this right alone is
        // enough.
        const member = await server.newMember(admin.companyId, [rights[id][right]])
        expect([name, await foreign.refused(path(name), fields)]).toEqual([name, '400 该应收应付账不存在，或者您不能查看'])
        expect([name, await member.refused(path(name), fields)]).toEqual([name, '200 '])
      }
    }
  })

  it('settle and see only debts of their group where the company says so', async () => {
    const { admin, cash, owe, named, settlements } = company
    const clerk = await server.newMember(admin.companyId, ['4011', '4013'])
    const id = await owe()
    await admin.ok(path('cancel-balance-create'), { shouldIncPayId: id, accountId: cash, ...money })
    const [{ cancelId }] = await settlements(id)
    // Limits changes to records of the own group. The clerk may still see the debt, so the refusal
    // names the reason with a 403.
    await admin.configure('ccc_should_inc_pay_jsons', { inc_edit_self: 1 })
    expect(await clerk.refused(path('cancel-remove'), { cancelId })).toBe('403 只能修改自己或同组成员添加的记录')
    // Now the debt itself is hidden from the clerk, and removing, reading and listing all answer
    // as if it didn't exist.
    await admin.configure('ccc_should_inc_pay_jsons', { inc_query_self: 1 })
    for (const [name, fields] of [
      ['cancel-remove', { cancelId }],
      ['cancel-get-by-id', { cancelId }],
      ['cancel-list', named(id)],
    ] as const)
      expect([name, await clerk.refused(path(name), fields)]).toEqual([name, '400 该应收应付账不存在，或者您不能查看'])
  })
})

describe('many at once', () => {
  it('leave every balance the sum of its parts, and settle nothing with an entry that is used', async () => {
    const { admin, ok, bank, dollars, inDollars, book, earned, payable, owe, named, choice, debt, settlements, entries, checkBalances } =
      company
    const single = [
      await owe({ shouldJe: '5000' }),
      await owe({ ...inDollars, shouldJe: '700.07' }),
      await owe({ ...payable, shouldJe: '900' }),
    ]
    const children = [await owe({ shouldJe: '333.33' }), await owe({ shouldJe: '100' }), await owe({ shouldJe: '0.01' })]
    // The merged debt starts at 333.33 + 100 + 0.01 = 433.34. Its children stay among the targets
    // of the clients.
    const merged = (await ok(path('merge'), { shouldIncPay: 1, shouldIncPayIds: children.join() })).shouldIncPayId
    const balanceIds = await Promise.all(
      [bank, dollars, bank, dollars].map((accountId) => book({ ...earned, accountId, balanceJe: '50.5' })),
    )
    // Shared by all clients, so that one may change or remove what another has just settled.
    const cancelIds: number[] = []
    const answers: string[] = []

    // The seed fixes what a client draws from its lists, but how the requests of 50 clients
    // interleave differs from run to run.
    async function client(seed: number) {
      const below = random(seed)
      const one = <T>(list: readonly T[]) => list[below(list.length)]
      for (let step = 0; step < 6; step++) {
        const id = one([...single, ...children, merged])
        // Draws an amount from 1.10 to 90.99, in yuan or in dollars whatever the currency of the
        // debt.
        const other = {
          ...named(id),
          cancelJe: `${1 + below(90)}.${10 + below(90)}`,
          ywTitle: '抵账',
          cancelRq: '2026-03-01',
          ...one([{}, inDollars]),
        }
        const received = {
          shouldIncPayId: id,
          accountId: one([bank, dollars]),
          ...money,
          balanceJe: other.cancelJe,
          endMdlt: one(['', '0.35']),
        }
        // An empty list yields undefined, so until a first settlement is known the id 1 is tried.
        // None of these requests insists with `isForce`, which the check for entries used twice
        // depends on.
        const [to, fields] = one([
          [path('cancel-balance-create'), { ...received, requestKey: `${seed} ${step}` }],
          [path('cancel-by-selected-yw'), choice(id, one(balanceIds))],
          [path('cancel-other-create'), other],
          [path('cancel-update'), { ...other, cancelId: one(cancelIds) ?? 1 }],
          [path('cancel-remove'), { cancelId: one(cancelIds) ?? 1 }],
          [path('refresh-je'), { shouldIncPayId: id }],
          ['/api/accountBalance/update', { ...earned, balanceId: one(balanceIds), balanceJe: '50.5', balanceRq: `2026-03-1${below(9)}` }],
        ])
        // Every other client loses its patience and sends the same again.
        const replies = await Promise.all([admin.post(to, fields), ...('requestKey' in fields && seed % 2 ? [admin.post(to, fields)] : [])])
        // Records one answer even where the request went out twice, so that the payments can be
        // counted against the entries.
        answers.push(`${to} ${replies[0].status}`)
        cancelIds.push(...(await settlements(id)).map(({ cancelId }) => cancelId))
      }
    }
    await Promise.all(Array.from({ length: 50 }, (_, turn) => client(turn + 1)))

    // A refusal is a proper outcome here, but any other status, such as a server error, fails the
    // test.
    expect(answers.filter((answer) => !/ (200|400)$/.test(answer))).toEqual([])
    // Path and status together give seven different strings, so each kind of request has succeeded
    // at least once and the sums below aren't about refusals only.
    expect(new Set(answers.filter((answer) => answer.endsWith('200'))).size).toBe(7)
    const used: number[] = []
    for (const id of [...single, merged]) {
      const { shouldJe, shouldYe, subendJeMdlt, notdbMoneyRate, childList } = await debt(id)
      const found = await settlements(id)
      // Counts in cents of the debt, rounding each settlement by itself: 10 dollars on a yuan debt
      // are 10 × 100 × 7.15 = 7150. The tiny addend keeps a half cent from being rounded down when
      // floating point puts it just below.
      const settled = found.reduce(
        (sum, { cancelJe, notdbMoneyRate: rate }) => sum + Math.round((cancelJe * 100 * rate) / notdbMoneyRate + 1e-6),
        0,
      )
      // What is owed, less what was let off, less what was settled. The id stands on both sides so
      // that a failure tells which debt it is.
      expect([id, Math.round(shouldYe * 100)]).toEqual([id, Math.round((shouldJe - subendJeMdlt) * 100) - settled])
      if (id === merged) expect(childList.reduce((sum, child) => sum + child.shouldYe, 0)).toBeCloseTo(shouldYe, 6)
      // Drops the `ywId` 0 of settlements that have no entry.
      used.push(...found.map(({ ywId }) => ywId).filter(Boolean))
    }
    // A repeated id would mean that two requests took the same entry at the same moment without
    // asking.
    expect(new Set(used).size).toBe(used.length)
    const payments = answers.filter((answer) => answer === `${path('cancel-balance-create')} 200`)
    // The four entries made at the start and one for each successful payment. A payment sent twice
    // adds just one.
    expect(await entries()).toHaveLength(balanceIds.length + payments.length)
    await checkBalances()
  })

  it('who have seen the same balance: one of them pays it', async () => {
    const { admin, cash, owe, debt, entries } = company
    const id = await owe()
    const paid = { shouldIncPayId: id, accountId: cash, ...money, balanceJe: '100', seenShouldYe: '100.00' }
    // Without a request key these are eight separate payments, and only the balance seen tells
    // them apart: the first to be booked leaves 0, which no longer matches the 100 of the others.
    const answers = await Promise.all(Array.from({ length: 8 }, () => admin.refused(path('cancel-balance-create'), paid)))
    // Any of the eight may win, so the answers are sorted, which puts the 200 first.
    expect(answers.sort()).toEqual(['200 ', ...Array<string>(7).fill('400 该记录的余额刚刚有变动，现为0.00，请核对后再提交')])
    expect([(await debt(id)).shouldYe, (await entries()).length]).toEqual([0, 1])
  })
})
