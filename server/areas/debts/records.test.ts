/*
 * Checks over HTTP how single receivables and payables are created, changed, merged and removed,
 * and who may do so. The first group follows a record through its life: its code, its refusals,
 * what an update keeps or clears, and what blocks its removal. The second group sets members with
 * different rights or group settings against the same records. The server is shared, while a new
 * company is made before each test, so codes and settings start afresh.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import type { ShouldIncPayDetail } from '@/api/debts'
import type { RightCode } from '@/utils/rights'
import { startTestServer, type TestServer } from '../../testing'
import { debtCompany, type DebtCompany } from '../../testing/debtCompany'

let server: TestServer
let company: DebtCompany
beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  company = await debtCompany(server)
})
afterAll(() => server.stop())

const path = (name: string) => `/api/should-inc-pay/${name}`
const pictures = JSON.stringify({ pics: [{ code: 'a', name: 'a.jpg', remark: '签收单' }] })

describe('a receivable or payable', () => {
  it('is numbered by its side and described whole', async () => {
    const { ok, owe, letOff, debt, payable, inDollars } = company
    const { dmPartnerId } = await ok('/api/partner/create', { partnerName: '文具厂' })
    // Codes are counted for each side: after a receivable with code 41 the next one is 42, while
    // the payables, having none yet, begin at 1.
    await owe({ shouldCode: '41' })
    expect([await ok(path('get-max-code'), { shouldIncPay: 1 }), await ok(path('get-max-code'), { shouldIncPay: -1 })]).toEqual(['42', '1'])
    // At 7.15 yuan to the dollar 100.01 comes to 715.0715, shown as 715.07. Letting off 0.01
    // leaves 100 dollars or 715 yuan, but the amount to be invoiced stays at 715.07.
    const id = await owe({ ...payable, ...inDollars, dmPartnerId, shouldJe: '100.01', shouldPics: pictures })
    await letOff(id, '0.01')
    expect(await debt(id)).toMatchObject({
      shouldCode: '1',
      shouldIncPay: -1,
      balanceIncPay: -1,
      nodbIncPayTitle: '应付',
      shouldJe: 100.01,
      shouldYe: 100,
      shouldedJe: 0,
      subendJeMdlt: 0.01,
      subendJeKsxf: 0,
      notdbShouldJe: 715.07,
      notdbShouldYe: 715,
      notdbMoneyJldw: '美元',
      partnerNameOnlyShow: '文具厂',
      balanceKmNameOnlyShow: expect.stringContaining('/'),
      shouldPics: pictures,
      shouldRq: '',
      balanceSl: null,
      reportYearMonth: null,
      reportYearMonthShow: 0,
      lastBalanceRq: null,
      accountId: 0,
      invoiceCount: 0,
      invoiceNeedJe: 715.07,
      hasChildRecord: 0,
      childList: [],
    })
  })

  it('is refused in words', async () => {
    const { refused, receivable } = company
    // Each case spoils one field of an otherwise valid receivable, so the message can be put down
    // to that field.
    const cases: [fields: object, msg: string][] = [
      [{ shouldJe: '' }, '金额不能为空'],
      [{ shouldJe: '12.345' }, '金额最多2位小数'],
      [{ shouldJe: '-' }, '金额不正确'],
      [{ ywjyRq: '' }, '业务日期不正确'],
      [{ shouldIncPay: 0 }, '请选择应收或应付'],
      [{ dmBalanceKmId: 5500004 }, '“文具耗材”不是收入科目'],
      [{ dmPartnerId: 1 }, '所选的对方单位不存在，请重新选择'],
      [{ createUserId: 1 }, '所选的人员已不是公司成员，请重新选择'],
    ]
    for (const [fields, msg] of cases) expect(await refused(path('create'), { ...receivable, ...fields })).toBe(`400 ${msg}`)
  })

  it('loses what a form leaves out, but for what that form does not show, and what was let off meanwhile', async () => {
    const { admin, ok, refused, owe, letOff, debt, receivable, inDollars } = company
    // Field 1 is free text, field 2 a list of options, and field 3 is shown for now so that it can
    // be filled before the form stops showing it.
    await admin.configure('ccc_should_inc_pay_jsons', { inc_v_lb_1: 1, inc_v_lb_2: 1, inc_l_lb_2: 1, inc_v_lb_3: 1 })
    const option = await ok('/api/setting/dm-commons-create', { dmType: 'SHOULDINCUSERFIELD2', dmName: '东区' })
    const detail = { balanceSl: '12.5', balanceDj: '8', reportYearMonth: '2026-02' }
    const shown = { balanceSl: 12.5, balanceDj: 8, reportYearMonth: '2026-02' }
    const whole = { ...receivable, ...detail, reportYearMonthShow: 1, userField1: '甲', userField2: '东区', userField3: '丙' }
    const shouldIncPayId = await owe({ ...whole, ...inDollars, shouldRq: '2026-04-01', shouldCode: 'A1' })
    // Field 3 is hidden from here on. An update can't send what its form doesn't show, so the
    // stored 丙 has to survive, while fields 1 and 2 are still shown and become empty when left
    // out.
    await admin.configure('ccc_should_inc_pay_jsons', { inc_v_lb_1: 1, inc_v_lb_2: 1, inc_l_lb_2: 1 })
    await ok('/api/setting/dm-commons-update', { dmId: option.dmId, dmType: 'SHOULDINCUSERFIELD2', dmName: '华东' })
    // The debt was saved when the option was still called 东区. It must count as a user of the
    // option under its new name as well, or the option could be removed beneath it.
    expect(await refused('/api/setting/dm-commons-remove', { dmId: option.dmId })).toBe('400 该代码已被使用，不能删除，可以停用')

    await letOff(shouldIncPayId, '10', '零头')
    // The zero and the empty text stand for a form opened before the 10 was let off. The update
    // must not undo that, so the balance stays at 100 - 10 = 90. With reportYearMonthShow left
    // out, quantity, price and report month are kept too.
    await ok(path('update'), { ...receivable, shouldIncPayId, shouldZy: '改', subendJeMdlt: 0, subendQtsm: '' })
    const kept = {
      subendJeMdlt: 10,
      subendQtsm: '零头',
      shouldYe: 90,
      ...inDollars,
      shouldCode: 'A1',
      userField3: '丙',
    }
    expect(await debt(shouldIncPayId)).toMatchObject({
      ...shown,
      ...kept,
      reportYearMonthShow: 1,
      userField1: '',
      userField2: '',
      shouldRq: '',
      shouldZy: '改',
    })
    // Sending reportYearMonthShow, even as 0, tells that the form does show the detail fields, so
    // those it leaves out are now cleared.
    await ok(path('update'), { ...receivable, shouldIncPayId, reportYearMonthShow: 0 })
    expect(await debt(shouldIncPayId)).toMatchObject({
      ...kept,
      balanceSl: null,
      balanceDj: null,
      reportYearMonth: null,
      reportYearMonthShow: 0,
    })
  })

  it('is removed once nothing hangs on it, and is made once however often it is sent', async () => {
    const { ok, refused, receivable, named, settlements } = company
    const sent = { ...receivable, requestKey: 'one' }
    // Both requests are under way at once with the same requestKey, and the second answer has to
    // carry the id of the one record made.
    const [{ shouldIncPayId }, again] = await Promise.all([ok(path('create'), sent), ok(path('create'), sent)])
    expect(again).toEqual({ shouldIncPayId })

    const record = { ywType: 'SHOULDINCPAY', ywId: shouldIncPayId }
    // A settlement and an invoice each block removal. The settlement is reported first, so it has
    // to go before the refusal about the invoice can be seen.
    await ok(path('cancel-other-create'), { ...named(shouldIncPayId), cancelJe: '1', ywTitle: '抵账', cancelRq: '2026-03-01' })
    await ok('/api/invoice-relate/create-by-yw', { ...record, rq: '2026-03-01', je: '60' })
    expect(await refused(path('remove'), { shouldIncPayId })).toBe('400 该记录已有核销，请先移除核销记录')
    await ok(path('cancel-remove'), { cancelId: (await settlements(shouldIncPayId))[0].cancelId })
    expect(await refused(path('remove'), { shouldIncPayId })).toBe('400 该记录已被关联，请先取消关联。')
    expect(await ok('/api/invoice-relate/remove-by-yw', { ...record, idx: 1 })).toMatchObject({ notdbInvoiceYe: 100 })
    await ok(path('remove'), { shouldIncPayId })
    expect(await refused(path('remove'), { shouldIncPayId })).toBe('400 该应收应付账不存在，或者您不能查看')
  })
})

describe('members', () => {
  it('change the side that their rights are for', async () => {
    const { admin, owe, payable, receivable } = company
    // The first right lets a member change that side. The others pair the change right of the
    // opposite side with a right on this side that is not enough for changing.
    const sides = [
      { fields: receivable, right: '4011', other: ['4021', '4013'] },
      { fields: payable, right: '4021', other: ['4011', '4023'] },
    ] as const satisfies { fields: object; right: RightCode; other: RightCode[] }[]
    for (const { fields, right, other } of sides) {
      const [first, second, third] = [await owe(fields), await owe(fields), await owe(fields)]
      const { shouldIncPay } = fields
      const merged = (await admin.ok(path('merge'), { shouldIncPay, shouldIncPayIds: [first, second].join() })).shouldIncPayId
      // The order matters, as each request works on what the earlier ones left. first is taken out
      // of the merged record, which is then dissolved, and only after that can both be merged
      // again. third is removed last because the requests for a single record need it.
      const requests = [
        ['get-max-code', { shouldIncPay }],
        ['create', fields],
        ['update', { ...fields, shouldIncPayId: third }],
        ['update-sub-end', { shouldIncPayId: third, mdlt: 1 }],
        ['refresh-je', { shouldIncPayId: third }],
        ['remove-merge-item', { parentShouldIncPayId: merged, shouldIncPayIds: first }],
        ['un-merge', { shouldIncPayId: merged }],
        ['merge', { shouldIncPay, shouldIncPayIds: [first, second].join() }],
        ['remove', { shouldIncPayId: third }],
      ] as const
      const [mine, foreign] = [await server.newMember(admin.companyId, [right]), await server.newMember(admin.companyId, [...other])]
      // The member without the right goes first, while the record is still in the state that the
      // request needs. A result of '200 ' means that the request went through without a message.
      for (const [name, sent] of requests) {
        expect([name, await foreign.refused(path(name), sent)]).toEqual([name, '403 您没有这项操作的权限'])
        expect([name, await mine.refused(path(name), sent)]).toEqual([name, '200 '])
      }
    }
  })

  it('see and change only records of their group where the company says so, by side', async () => {
    const { admin, receivable, payable, owe } = company
    const clerk = await server.newMember(admin.companyId, ['4011', '4021'])
    const [mine, others, debt] = [await owe({}, clerk), await owe(), await owe(payable)]
    const change = (shouldIncPayId: number, fields = receivable) => clerk.refused(path('update'), { ...fields, shouldIncPayId })

    // The setting is for receivables alone, so the clerk may still change a payable that somebody
    // else added.
    await admin.configure('ccc_should_inc_pay_jsons', { inc_edit_self: 1 })
    expect([await change(mine), await change(others), await change(debt, payable)]).toEqual([
      '200 ',
      '403 只能修改自己或同组成员添加的记录',
      '200 ',
    ])
    // From here on the clerk sees only receivables of the group. The merged one is made by the
    // administrator, so the clerk is shown no parent for the part that belongs to him.
    await admin.configure('ccc_should_inc_pay_jsons', { inc_query_self: '1' })
    const merged = (await admin.ok(path('merge'), { shouldIncPay: 1, shouldIncPayIds: [mine, others].join() })).shouldIncPayId
    const { parent } = await clerk.ok<ShouldIncPayDetail>(path('get-all-by-id'), { shouldIncPayId: mine })
    expect(parent).toBeNull()
    for (const shouldIncPayId of [others, merged])
      expect(await clerk.refused(path('get-all-by-id'), { shouldIncPayId })).toBe('400 该应收应付账不存在，或者您不能查看')
    // Normally a merged record stands in the list for its parts. The clerk can't see that record,
    // so his own part has to appear itself, or its 100 would be missing from his list and sums.
    const seen = async (name: string, fields: object = {}) =>
      (await clerk.ok<{ data: { shouldIncPayId: number }[] }>(path(name), fields)).data.map((row) => row.shouldIncPayId)
    // What another has merged stays in his list, his projects and his statistics.
    for (const fields of [{}, { hasChildRecord: 0 }])
      expect([await seen('inc-query', fields), await seen('pay-query', fields)]).toEqual([[mine], [debt]])
    const older = { beginShouldRq: '2026-04-01', endShouldRq: '2026-04-30' }
    expect(await clerk.ok(path('query-older'), { ...older, shouldIncPay: 1 })).toMatchObject([{ ye: 100 }])
    expect(await clerk.ok(path('report-main'))).toMatchObject({ sip_report_month_list_ys: [{ shouldJe: 100, shouldYe: 100 }] })
    expect(await clerk.ok(path('report-detail'), { shouldIncPay: 1 })).toMatchObject([{ shouldIncPayId: mine }])
    expect(await admin.ok(path('report-detail'), { shouldIncPay: 1 })).toMatchObject([{ shouldIncPayId: merged }])
  })

  it('put a record down to somebody else only when they see to all data', async () => {
    const { admin, owe, debt } = company
    const clerk = await server.newMember(admin.companyId, ['4011'])
    expect((await debt(await owe({ createUserId: clerk.userId }))).createUserid).toBe(clerk.userId)
    // The clerk's wish to name the administrator is not refused: the record is simply put down to
    // the clerk.
    expect((await debt(await owe({ createUserId: admin.userId }, clerk))).createUserid).toBe(clerk.userId)
  })
})
