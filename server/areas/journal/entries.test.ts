/*
 * Checks what the journal accepts, changes and shows, entry by entry, through the HTTP interface.
 * Each test works in a new company from beforeEach on one shared server, starting from the
 * ready-made spending entry of that company and laying a few fields over it. The helper ok expects
 * success, while refused gives status and message as one text to compare. Later tests link entries
 * to other records and invoices, then create members with chosen rights to see what they may do.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import type { DmAccount, DmCommon } from '@/api/masterData'
import type { CheckBankEntries } from '@/api/reconciliation'
import { followers } from '../../books/followers'
import { followEntries, link, unlink } from '../../books/ledger'
import { startTestServer, type TestServer } from '../../testing'
import { journalCompany, type JournalCompany } from '../../testing/journalCompany'

let server: TestServer
let company: JournalCompany
beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  company = await journalCompany(server)
})
afterAll(() => server.stop())

/**
 * Lines and shares travel as an object keyed by position, so two rows become {"0":…,"1":…} and not
 * an array.
 */
const rowsJson = (...rows: object[]) => JSON.stringify(Object.fromEntries(rows.entries()))
/**
 * An empty mxh marks a line that has no number yet. At 60 it needs another of 40 to reach the 100
 * of the usual entry.
 */
const line = {
  dmBalanceKmId: '5500004',
  balanceJe: '60',
  mxh: '',
  reportYearMonth: '',
  balanceSl: '',
  balanceDj: '',
  balanceZy: '',
  isChecked: true,
}

it('refuses what can be no entry, and keeps nothing of it', async () => {
  const { ok, refused, spent, entries, bank } = company
  // This account exists, but in another company, and must be refused like one that doesn't exist
  // at all.
  const foreign = (await journalCompany(server)).cash
  // A valid id of the wrong kind: used as goods further down, it shows that the kind is checked
  // and not just the number.
  const [{ dmId: projectType }] = await ok<DmCommon[]>('/api/project/pm-get-project-types')
  // Each case is laid over a valid entry, so its message comes from the fields named here. The
  // last has lines of 60 + 40.01 = 100.01 against an amount of 100.
  const cases: [fields: object, msg: string][] = [
    [{ balanceJe: '1.005' }, '交易金额最多2位小数'],
    [{ balanceJe: '' }, '交易金额不能为空'],
    [{ balanceJe: '-5' }, '金额不能小于0'],
    [{ balanceRq: '2026-02-30' }, '交易日期不正确'],
    [{ accountId: foreign }, '所选的账户不存在，请重新选择'],
    [{ dmPartnerId: 1 }, '所选的对方单位不存在，请重新选择'],
    [{ balanceHwId: projectType }, '所选的货物不存在，请重新选择'],
    [{ balanceZy: '长'.repeat(5000) }, '摘要不能超过500个字'],
    [{ dmBalanceKmId: '' }, '请选择收支科目'],
    [{ dmBalanceKmId: 5100003 }, '“销售收入”不是支出科目'],
    [{ balancePicsJson: '[1' }, '票据不正确'],
    [{ multiProjectJson: rowsJson({ balanceProjectJe: '5' }) }, '归属项目不正确'],
    [{ isMultiDetail: 1 }, '请填写明细'],
    [{ isMultiDetail: 1, multiDetailJson: rowsJson(line, { ...line, balanceJe: '40.01' }) }, '明细合计金额 100.01 不等于交易金额'],
  ]
  for (const [fields, msg] of cases)
    expect(await refused('/api/accountBalance/create', { ...spent, accountId: bank, ...fields })).toBe(`400 ${msg}`)
  // Refused requests must leave no entry behind, not even those whose lines or shares are refused.
  expect(await entries()).toEqual([])
})

it('keeps the values of a field readable that begins or ceases to be chosen from a list, and the options that entries have', async () => {
  const { admin, ok, refused, book, entries } = company
  // l_lb_2 decides whether the field is free text (0) or chosen from a list (1); v_lb_2 keeps it
  // switched on in both cases.
  const isList = (l_lb_2: 0 | 1) => admin.configure('companyConfig_code_accountBalance_jsons', { v_lb_2: 1, l_lb_2 })
  const { dmId } = await ok('/api/setting/dm-commons-create', { dmType: 'BALANCEUSERFIELD2', dmName: '网店' })
  // A call that succeeds reads '200 ' through refused, with nothing after the blank, which lets
  // one helper show both outcomes.
  const remove = () => refused('/api/setting/dm-commons-remove', { dmId })
  const values = async () => (await entries()).map(({ userField2 }) => userField2)
  await isList(0)
  // The first value equals the name of the option, the second has no option.
  for (const userField2 of ['网店', '展会']) await book({ userField2 })
  await isList(1)
  // On the change to a list, text equal to an option's name becomes that option's id, and other
  // text stays as it is. The values are read before the removal is tried, and the option is now in
  // use.
  expect([await values(), await remove()]).toEqual([[String(dmId), '展会'], '400 该代码已被使用，不能删除，可以停用'])
  await isList(0)
  // Back to free text, the id becomes the name again. No entry refers to the option any longer, so
  // it can be removed.
  expect([await values(), await remove()]).toEqual([['网店', '展会'], '200 '])
})

describe('changing an entry', () => {
  it('clears what the full form leaves out, but for fields that are switched off', async () => {
    const { admin, ok, book, entry, spent } = company
    const { dmDeptId } = await ok('/api/dept/create', { deptName: '销售部' })
    const fields = { userField1: '旧值', userField2: '合同号' }
    await admin.configure('companyConfig_code_accountBalance_jsons', { v_lb_1: 1, v_lb_2: 1 })
    const balanceId = await book({
      ...fields,
      dmDeptId,
      balanceSl: '2.5',
      balancePicsJson: '{"pics":[{"code":"a","name":"a.jpg","remark":"发票"}]}',
    })
    // Leaving v_lb_2 out of the settings switches the second field off, while the first stays on.
    await admin.configure('companyConfig_code_accountBalance_jsons', { v_lb_1: 1 })
    // checkBankId and invoiceCount are sent along to show that a client can't set them; both are
    // still 0 afterwards.
    expect(await ok('/api/accountBalance/update', { ...spent, balanceId, checkBankId: 5, invoiceCount: 3 })).toBeUndefined()
    // What "empty" is depends on the field: 0 for the department, null for the quantity, an empty
    // text for the rest. The second user field keeps its value, since a form can't send what it
    // doesn't show.
    expect((await entry(balanceId)).accountBalance).toMatchObject({
      dmDeptId: 0,
      balanceSl: null,
      balancePics: '',
      userField1: '',
      userField2: '合同号',
      checkBankId: 0,
      invoiceCount: 0,
      balanceCode: '1',
    })
  })

  it("by the simple form takes the direction from the subject and keeps what that form doesn't show", async () => {
    const { ok, refused, book, entry, spent } = company
    const [first, second] = [
      (await ok('/api/project/create', { projectName: '甲' })).dmProjectId,
      (await ok('/api/project/create', { projectName: '乙' })).dmProjectId,
    ]
    // The shares come to 90 and may stay below the amount of 100, but not exceed it.
    const shares = rowsJson({ dmProjectId: first, balanceProjectJe: '70', orderby: 101 }, { dmProjectId: second, balanceProjectJe: '20' })
    const balanceId = await book({
      multiProjectJson: shares,
      isMultiProject: 1,
      balanceSl: '3',
      reportYearMonth: '2026-01',
      reportYearMonthShow: 1,
    })
    // Without the detail flag and the direction, this is what the simple form sends. In the next
    // call the income subject 5100003 then turns the spending into income.
    const { isMultiDetail: _, balanceIncPay: __, ...simple } = spent
    await ok('/api/accountBalance/update', { ...simple, balanceId, balanceCode: '7', dmBalanceKmId: 5100003, balanceRq: '2026-04-01' })
    expect(await entry(balanceId)).toMatchObject({
      accountBalance: {
        balanceIncPay: 1,
        balanceJf: 100,
        balanceSl: 3,
        reportYearMonth: '2026-01',
        balanceCode: '7',
        projectNameOnlyShow: '甲、乙',
      },
      projects: [{ balanceProjectJe: 70 }, { balanceProjectJe: 20 }],
    })
    // Its projects would have more than there is.
    const less = { ...simple, balanceId, balanceJe: '80' }
    expect(await refused('/api/accountBalance/update', less)).toBe('400 归属金额合计（90）超过收支金额（80）了')
    // Naming a single project replaces the shares, so the sum of 90 no longer stands in the way.
    await ok('/api/accountBalance/update', { ...simple, balanceId, dmProjectId: second })
    expect(await entry(balanceId)).toMatchObject({ accountBalance: { dmProjectId: second, isMultiProject: 0 }, projects: null })
  })

  it("doesn't take back what has been corrected while the form was open, in another window either", async () => {
    const { refused, book, spent, admin, entry } = company
    const other = await server.newMember(admin.companyId, ['3011'])
    // A time that can't be that of the entry just booked, as if the form had been loaded before a
    // change.
    const stale = { ...spent, balanceId: await book(), lastupdateTime: '2026-01-01 08:00:00' }
    // The member who booked the entry is refused as well: what counts is the time in the form, not
    // who made the change.
    for (const ask of [other.refused, refused])
      for (const action of ['update', 'remove'])
        expect(await ask(`/api/accountBalance/${action}`, stale)).toBe('409 该记录已有新的修改，请刷新后再试')
    const { lastupdateTime } = (await entry(stale.balanceId)).accountBalance
    // With the current time the very same request goes through, so the time alone was the reason
    // for the 409.
    expect(await refused('/api/accountBalance/update', { ...stale, lastupdateTime })).toBe('200 ')
  })

  it('lets a month that nobody chose follow the date, in lines too', async () => {
    const { ok, book, entry, spent } = company
    const multiDetailJson = rowsJson({ ...line, reportYearMonth: '2025-12' }, { ...line, balanceJe: '40' })
    const balanceId = await book({ isMultiDetail: 1, reportYearMonthShow: 0, multiDetailJson })
    // With reportYearMonthShow at 0 no month counts as chosen, so the 2025-12 of the first line
    // gives way to the month of the entry's date.
    expect((await entry(balanceId)).list_abdetail.map(({ reportYearMonth }) => reportYearMonth)).toEqual(['2026-03', '2026-03'])
    // Now months count as chosen, and the date moves to May.
    await ok('/api/accountBalance/update', {
      ...spent,
      balanceId,
      isMultiDetail: 1,
      balanceRq: '2026-05-02',
      reportYearMonth: '2026-03',
      reportYearMonthShow: 1,
      multiDetailJson,
    })
    // The first line keeps its own 2025-12, while the second, which has none, follows the new date
    // to 2026-05. The 2026-03 sent for the entry itself doesn't reach the lines.
    expect((await entry(balanceId)).accountBalance.reportYearmonthOnlyShow).toBe('2025-12、2026-05')
  })

  it('keeps lines by their numbers and drops those that no longer come', async () => {
    const { ok, book, entry, spent } = company
    const balanceId = await book({ isMultiDetail: 1, multiDetailJson: rowsJson(line, { ...line, balanceJe: '40', balanceZy: '第二' }) })
    // The first line comes without a number and so counts as new, the second names its number 2.
    // Their sum is still 5 + 95 = 100.
    const changed = rowsJson({ ...line, balanceJe: '5' }, { ...line, mxh: 2, balanceJe: '95.00', balanceZy: '第二' })
    await ok('/api/accountBalance/update', { ...spent, balanceId, isMultiDetail: 1, multiDetailJson: changed })
    // The new line gets 3, although 1 has just become free, so a number isn't given to another
    // line later. The order is that of the request, not of the numbers.
    expect((await entry(balanceId)).list_abdetail).toMatchObject([
      { mxh: 3, balanceJe: 5 },
      { mxh: 2, balanceJe: 95, balanceZy: '第二' },
    ])
    // A save without lines would lose the two that are there, so it is refused with a request to
    // open the entry again.
    expect(await company.refused('/api/accountBalance/update', { ...spent, balanceId })).toBe('400 该记录已改为含明细的记录，请重新打开')
  })

  it('gives one new value at a time, to all lines', async () => {
    const { ok, refused, book, entry } = company
    const { dmProjectId } = await ok('/api/project/create', { projectName: '甲' })
    const single = await book({ balanceSl: '2', balanceDj: '50' })
    await ok('/api/accountBalance/update-only-to-multiDetail', { balanceId: single })
    // Quantity and price move into the single line and are empty on the entry itself, while the
    // amount and the subject are carried over to the line.
    expect(await entry(single)).toMatchObject({
      accountBalance: { isMultiDetail: 1, balanceSl: null, balanceZy: '文具' },
      list_abdetail: [{ mxh: 1, balanceJe: 100, balanceSl: 2, balanceDj: 50, dmBalanceKmId: 5500004 }],
    })
    // The project is set on the line too, and the entry's display name follows from it.
    await ok('/api/accountBalance/update-item', { balanceId: single, dmProjectId })
    expect(await entry(single)).toMatchObject({ accountBalance: { projectNameOnlyShow: '甲' }, list_abdetail: [{ dmProjectId }] })
    // Exactly one value has to come: nothing, an empty value and two at once get the same refusal.
    for (const fields of [{}, { dmDeptId: '' }, { dmProjectId, dmBalanceKmId: 5500005 }]) {
      expect(await refused('/api/accountBalance/update-item', { balanceId: single, ...fields })).toBe('400 请选择要修改的内容')
    }
    expect(await refused('/api/accountBalance/update-only-to-multiDetail', { balanceId: single })).toBe('400 该记录已经是含明细的记录')
  })

  it('leaves a reconciled one its date, amount, direction and account', async () => {
    const { ok, refused, book, spent, cash, bank, entry } = company
    const balanceId = await book()
    // The bank balance of −100 matches the one entry of 100 spent, which is reconciled by this.
    await ok('/api/account-check-bank/save', { accountId: cash, checkBankBalanceRq: '2026-03-31', checkBankYe: '-100' })
    const msg = '400 该记录已对账，不能修改日期、金额、收支方向和账户'
    // The change of direction brings an income subject along, so that the refusal is about the
    // reconciliation and not about a subject that doesn't fit.
    for (const fields of [{ balanceJe: '99' }, { balanceRq: '2026-03-11' }, { balanceIncPay: 1, dmBalanceKmId: 5100003 }]) {
      expect(await refused('/api/accountBalance/update', { ...spent, ...fields, balanceId })).toBe(msg)
    }
    expect(await refused('/api/accountBalance/update-only-account', { balanceId, newAccountId: bank })).toBe(msg)
    expect(await refused('/api/accountBalance/remove', { balanceId })).toBe('400 该记录已对账，不能删除')
    // The protected fields may be sent as long as their values are the old ones; the text can
    // still change.
    await ok('/api/accountBalance/update', { ...spent, balanceId, balanceJe: '100.00', balanceZy: '换了摘要' })
    expect((await entry(balanceId)).accountBalance).toMatchObject({ balanceZy: '换了摘要', checkBankId: expect.any(Number) })
  })
})

it('books nothing new on a stopped account, and still changes what is there', async () => {
  const { ok, refused, book, entry, spent, cash, bank } = company
  // Both entries must exist before the account is stopped, as nothing can be booked on it
  // afterwards.
  const [onBank, onCash] = [await book({ accountId: bank }), await book()]
  await ok('/api/account/update', { accountId: bank, isAvailable: 0 })
  const transfer = { fromAccountId: cash, toAccountId: bank, balanceJe: '1', balanceRq: '2026-03-01' }
  // The three ways in which an entry can newly arrive on an account. Comparing path and answer as
  // a pair names the path when one fails.
  for (const [path, fields] of [
    ['create', { ...spent, accountId: bank }],
    ['create-account-to-account', transfer],
    ['update-only-account', { balanceId: onCash, newAccountId: bank }],
  ] as const)
    expect([path, await refused(`/api/accountBalance/${path}`, fields)]).toEqual([path, '400 账户“基本户”已停用，不能记账'])
  await ok('/api/accountBalance/update', { ...spent, balanceId: onBank, balanceJe: '12' })
  expect((await entry(onBank)).accountBalance).toMatchObject({ accountId: bank, balanceJe: 12 })
  // Moving an entry away from the stopped account is allowed; just the way onto it is closed.
  await ok('/api/accountBalance/update-only-account', { balanceId: onBank, newAccountId: cash })
})

it('keeps an entry that belongs to a business record, and tells that record of changes', async () => {
  const { ok, refused, admin, book, spent } = company
  const balanceId = await book()
  // link and unlink are called directly, not over HTTP, so they need a member to act as.
  const member = await server.memberOf(admin)
  const told: number[] = []
  // Puts a follower that collects ids in the place of the one for APPLY_M and keeps the others.
  followEntries({ ...followers, APPLY_M: async (_, applyId) => told.push(applyId) })
  const application = { ywType: 'APPLY_M', ywId: 77 } as const
  await link(member, balanceId, application)
  await expect(link(member, balanceId, application)).rejects.toThrow(expect.objectContaining({ msg: '已关联当前记录' }))
  await ok('/api/accountBalance/update', { ...spent, balanceId, balanceJe: '80' })
  // One call in all: the update tells the record, linking doesn't.
  expect(told).toEqual([77])
  expect(await refused('/api/accountBalance/remove', { balanceId })).toBe('400 该记录已被关联，请先取消关联。')
  // Once the link is gone, the same removal that was refused goes through.
  await unlink(member, balanceId, application)
  await ok('/api/accountBalance/remove', { balanceId })
})

it('adds up the invoices of an entry in yuan', async () => {
  const { ok, refused, book, dollars, entry } = company
  const balanceId = await book({ accountId: dollars })
  // Kind and id say which record the invoices belong to. The check code comes from the entry
  // itself, and a made-up one is refused further down.
  const record = { ywType: 'BALANCE', ywId: balanceId, ywIdCheckCode: (await entry(balanceId)).accountBalance.checkcode }
  const invoice = { ...record, rq: '2026-03-09', je: '300.5', bz: '定额发票' }
  // −1 says that no invoices are asked for, which keeps 0 free to mean an actual amount.
  expect((await entry(balanceId)).accountBalance).toMatchObject({
    invoiceNeedJe: -1,
    notdbInvoiceNeedJe: -1,
    invoiceCount: 0,
    notdbInvoiceYe: 0,
  })
  // The entry is 100 dollars, and at 7.15 that makes 715 yuan to be covered by invoices.
  expect(await ok('/api/invoice-relate/set-need-or-not-invoice-relate', { ...record, isNotNeed: 0 })).toMatchObject({
    invoiceNeedJe: 715,
    notdbInvoiceYe: 715,
  })
  await ok('/api/invoice-relate/create-by-yw', invoice)
  // Adding one and removing it again uses up idx 1, so the next gets 2; a number doesn't come
  // back.
  await ok('/api/invoice-relate/remove-by-yw', { ...record, idx: 1 })
  // Still to be covered: 715 − 300.5 = 414.5.
  const summary = {
    invoiceCount: 1,
    invoiceTotalJe: 300.5,
    notdbInvoiceYe: 414.5,
    invoiceLastRq: '2026-03-09',
    invoiceNeedJe: 715,
    notdbInvoiceNeedJe: 715,
  }
  expect(await ok('/api/invoice-relate/create-by-yw', invoice)).toEqual(summary)
  expect(await ok('/api/invoice-relate/query-invoice-by-yw', record)).toMatchObject({
    invoiceRelate: { notdb_list_datas: [{ idx: 2, id: 0, je: 300.5, bz: '定额发票' }] },
  })
  expect((await entry(balanceId)).accountBalance).toMatchObject(summary)
  expect(await refused('/api/accountBalance/remove', { balanceId })).toBe('400 该记录已被关联，请先取消关联。')
  expect(await refused('/api/invoice-relate/refresh-by-yw', { ...record, ywIdCheckCode: 'guessed' })).toMatch(/^400 校验码/)
  // Declaring invoices unnecessary also clears those already there: the count falls from 1 to 0.
  expect(await ok('/api/invoice-relate/set-need-or-not-invoice-relate', { ...record, isNotNeed: 1 })).toMatchObject({
    invoiceCount: 0,
    invoiceNeedJe: -1,
  })
})

describe('members', () => {
  it('do only what their rights allow', async () => {
    const { admin, spent, book } = company
    const balanceId = await book()
    // Each row names one right that is enough for its path. The removal stands last, because rows
    // before it need the entry.
    const requests: [path: string, fields: object, rights: string][] = [
      ['create', spent, '301111'],
      ['update', { ...spent, balanceId }, '301112'],
      ['update-item', { balanceId, dmBalanceKmId: 5500005 }, '3011'],
      ['query', {}, '3012'],
      ['query-from-external', {}, '8561'],
      ['remove', { balanceId }, '301113'],
    ]
    // This member has rights, but none that opens any of these paths.
    const none = await server.newMember(admin.companyId, ['8531', '9901'])
    for (const [path, fields, right] of requests) {
      expect(await none.refused(`/api/accountBalance/${path}`, fields)).toBe('403 您没有这项操作的权限')
      // Every row gets a new member with that single right, so nothing else can be what lets the
      // request through.
      expect([path, await (await server.newMember(admin.companyId, [right])).refused(`/api/accountBalance/${path}`, fields)]).toEqual([
        path,
        '200 ',
      ])
    }
    // Belonging to the company is checked as well as rights, and has its own message.
    expect(await none.refused('/api/accountBalance/query', { companyId: 1 })).toBe('403 您不是这家公司的成员')
  })

  it('change only entries of their group where the company says so', async () => {
    const { admin, ok, book, entry, spent } = company
    await admin.configure('companyConfig_code_accountBalance_jsons', { edit_self: 1 })
    // Both may edit entries, but 9901 exempts the chief from the limit to the group.
    const [clerk, chief] = [await server.newMember(admin.companyId, ['3011']), await server.newMember(admin.companyId, ['3011', '9901'])]
    const [foreign, own] = [await book(), await book({}, clerk)]
    const msg = '403 只能修改自己或同组成员添加的记录'
    expect(await clerk.refused('/api/accountBalance/remove', { balanceId: foreign })).toBe(msg)
    // Deciding whether invoices are needed changes the entry too, so the same limit holds over
    // this path.
    expect(
      await clerk.refused('/api/invoice-relate/set-need-or-not-invoice-relate', { ywType: 'BALANCE', ywId: foreign, isNotNeed: 1 }),
    ).toBe(msg)
    // allowUpdate gives the same verdict in advance, before a change is tried.
    expect([(await entry(foreign, clerk)).allowUpdate, (await entry(own, clerk)).allowUpdate]).toEqual([false, true])
    await chief.ok('/api/accountBalance/update', { ...spent, balanceId: foreign })
    await ok('/api/accountBalance/remove', { balanceId: own })
  })

  it('see only entries of their group where the company says so, in lists and one by one', async () => {
    const { admin, ok, book, cash, bank, entries, spent } = company
    // Unlike edit_self, this setting limits what is seen at all, and with it what can be changed.
    await admin.configure('companyConfig_code_accountBalance_jsons', { query_self: '1' })
    const rights = ['3011', '3013', '8512']
    const [clerk, chief] = [await server.newMember(admin.companyId, rights), await server.newMember(admin.companyId, [...rights, '9901'])]
    const [foreign, own] = [await book(), await book({}, clerk)]
    const invoiced = { ywType: 'BALANCE', ywId: foreign }
    // Gives the entry an invoice, so that the invoice paths below would have something to show.
    await ok('/api/invoice-relate/create-by-yw', { ...invoiced, rq: '2026-03-09', je: '77', bz: '' })
    expect((await entries({}, clerk)).map(({ balanceId }) => balanceId)).toEqual([own])
    expect(await entries({}, chief)).toHaveLength(2)

    // What the list leaves out must not be reachable by its id either. The message is the same for
    // an entry that doesn't exist, so the answer doesn't tell the two apart.
    const requests: [path: string, fields: object][] = [
      ['accountBalance/get-by-id', { balanceId: foreign }],
      ['accountBalance/update', { ...spent, balanceId: foreign }],
      ['accountBalance/update-only-account', { balanceId: foreign, newAccountId: bank }],
      ['accountBalance/remove', { balanceId: foreign }],
      ['invoice-relate/query-invoice-by-yw', invoiced],
      ['invoice-relate/query-invoice-ids-by-yw', invoiced],
      ['invoice-relate/refresh-by-yw', invoiced],
      ['invoice-relate/set-need-or-not-invoice-relate', { ...invoiced, isNotNeed: 1 }],
    ]
    for (const [path, fields] of requests) {
      expect([path, await clerk.refused(`/api/${path}`, fields)]).toEqual([path, '400 该日记账记录不存在，或者您不能查看'])
    }
    await chief.ok('/api/accountBalance/get-by-id', { balanceId: foreign })
    // Reconciliation shows the whole account in spite of the setting, since a bank balance can
    // only be compared with the sum of all its entries.
    const { data } = await clerk.ok<CheckBankEntries>('/api/accountBalance/query-from-check-bank', { accountId: cash })
    expect(data.map(({ balanceId }) => balanceId)).toEqual([foreign, own])
  })

  it('book only on accounts that they manage where accounts have managers', async () => {
    const { admin, ok, cash, bank, book, spent, entry } = company
    await admin.configure('companyConfig_code_accountBalance_jsons', { right_by_account: '1' })
    const clerk = await server.newMember(admin.companyId, ['3011'])
    // Setting managers takes the check code of the account, which the list of balances carries.
    const accountIdCheckCode = (await ok<{ accountId: number; checkcode: string }[]>('/api/account/list-account-ye')).find(
      ({ accountId }) => accountId === cash,
    )!.checkcode
    await ok('/api/account/set-master-users', { accountId: cash, accountIdCheckCode, rightUserIds: String(clerk.userId) })
    // The accounts marked as barred for a member, asked as the admin unless another is given.
    const barred = async (member = admin) =>
      (await member.ok<DmAccount[]>('/app/dm/getAccountsByCompanyId')).filter(({ isBarred }) => isBarred).map(({ accountId }) => accountId)
    // The admin is barred from none. The clerk is barred from the bank account too, though nobody
    // was named for it: having no managers doesn't open an account to everyone.
    expect([await barred(), (await barred(clerk)).includes(bank), (await barred(clerk)).includes(cash)]).toEqual([[], true, false])
    const msg = '403 只有账户管理人和管理员可以操作该账户'
    const [own, other] = [await book({}, clerk), await book({ accountId: bank })]
    expect(await clerk.refused('/api/accountBalance/create', { ...spent, accountId: bank })).toBe(msg)
    expect(await clerk.refused('/api/accountBalance/update-only-account', { balanceId: own, newAccountId: bank })).toBe(msg)
    // Managing the paying account isn't enough for a transfer; the receiving one counts as well.
    expect(
      await clerk.refused('/api/accountBalance/create-account-to-account', {
        fromAccountId: cash,
        toAccountId: bank,
        balanceJe: '1',
        balanceRq: '2026-03-01',
      }),
    ).toBe(msg)
    // The clerk may change entries on the account in their charge, but not those on the other.
    expect([(await entry(own, clerk)).allowUpdate, (await entry(other, clerk)).allowUpdate]).toEqual([true, false])
  })
})
