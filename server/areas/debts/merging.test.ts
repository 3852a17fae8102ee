/*
 * Drives the merging of receivables through the API and compares the records with sums worked out
 * by hand or by the database. Merging puts a new record above its parts: the parts carry the
 * amounts, and settlements or deductions made on the whole are spread over them. Each test begins
 * with a fresh company on one shared server, so amounts don't mix. wrongRecords looks at the whole
 * table, whichever test filled it, and several tests end by expecting it to be empty.
 */
import { sql } from 'drizzle-orm'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { ShouldIncPayDetail, ShouldIncPayRecord } from '@/api/debts'
import type { InvoiceRecord, InvoiceRelate } from '@/api/invoices'
import type { PagedResult } from '@/api/kit'
import { rows } from '../../db/db'
import { startTestServer, type TestServer } from '../../testing'
import { debtCompany, type DebtCompany } from '../../testing/debtCompany'
import { random } from '../../testing/random'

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

/** Records that aren't what their parts and settlements come to. */
const wrongRecords = () =>
  rows(
    server.db,
    sql`
      select own.* from should_inc_pay own
      join money_rate rate using (dm_money_rate_id)
      left join lateral (
        select count(*) as count, sum(should_je) as je, sum(subend_je_mdlt) as mdlt, sum(subend_je_ksxf) as ksxf, sum(subend_je_qtfy) as qtfy,
          sum(should_ye) as ye, sum(settled_by_parent_je) as settled, count(*) filter (where has_child_record = 1) as deeper
        from should_inc_pay child where child.parent_id = own.should_inc_pay_id
      ) parts on true
      cross join lateral (
        select coalesce(sum(round(cancel_je * paid.last_money_rate / rate.last_money_rate, 2)), 0) as je
        from should_inc_pay_cancel join money_rate paid using (dm_money_rate_id) where should_inc_pay_id = own.should_inc_pay_id
      ) settled
      where own.settled_je <> settled.je
        or (has_child_record = 0 and should_ye <> should_je - subend_je_mdlt - subend_je_ksxf - subend_je_qtfy - settled_je - settled_by_parent_je)
        or (has_child_record = 0 and parent_id is null and settled_by_parent_je <> 0)
        or has_child_record <> (parts.count > 0)::int
        or (has_child_record = 1 and (parts.deeper > 0 or parent_id is not null
          or (should_je, subend_je_mdlt, subend_je_ksxf, subend_je_qtfy, should_ye, settled_je)
            <> (parts.je, parts.mdlt, parts.ksxf, parts.qtfy, parts.ye, parts.settled)))`,
  )

it('adds records up under a new one, over which settlements and deductions are spread', async () => {
  const { ok, owe, letOff, debt, named, settlements, inDollars } = company
  const merge = async (...ids: number[]) => (await ok(path('merge'), { shouldIncPay: 1, shouldIncPayIds: ids.join() })).shouldIncPayId
  const settle = (id: number, cancelJe: string) =>
    ok(path('cancel-other-create'), { ...named(id), cancelJe, ywTitle: '抵账', cancelRq: '2026-03-01' })
  const first = await owe({ shouldJe: '100', ywjyRq: '2026-01-05', shouldZy: '第一批' })
  await letOff(first, '1', '零头')
  const [second, third] = [await owe({ shouldJe: '200' }), await owe({ shouldJe: '50' })]
  await settle(second, '101')

  const merged = await merge(first, second)
  const described = { ywjyRq: '2026-01-05', shouldZy: '第一批', subendQtsm: '零头', hasChildRecord: 1, shouldCode: '4' }
  // 300 is 100 + 200; the 1 let off and the 101 settled before the merge come along, which leaves
  // 300 - 1 - 101 = 198.
  expect(await debt(merged)).toMatchObject({ ...described, shouldJe: 300, subendJeMdlt: 1, shouldedJe: 101, shouldYe: 198 })
  expect(await ok<ShouldIncPayDetail>(path('get-all-by-id'), { shouldIncPayId: first })).toMatchObject({
    parent: { shouldIncPayId: merged },
  })
  await settle(merged, '99')
  await ok(path('update-sub-end'), { shouldIncPayId: merged, mdlt: '', ksxf: '5', qtfy: 0, qtsm: '银行扣' })
  // update-sub-end replaces the deductions instead of adding to them: the empty mdlt clears the 1,
  // and 300 - 5 - 101 - 99 = 95 stays open.
  expect(await debt(merged)).toMatchObject({ shouldJe: 300, subendJeMdlt: 0, subendJeKsxf: 5, shouldYe: 95, subendQtsm: '银行扣' })
  // The figures fit shares by what the parts have open without the settlement and deductions of
  // the whole, 100 and 99: 5 × 100 / 199 rounds to 2.51, and the second part takes the remaining
  // 2.49.
  expect([(await debt(first)).subendJeKsxf, (await debt(second)).subendJeKsxf]).toEqual([2.51, 2.49])

  // What is let off in two ways overdraws none of them.
  const cents = [await owe({ shouldJe: '0.01' }), await owe({ shouldJe: '0.01' })]
  await ok(path('update-sub-end'), { shouldIncPayId: await merge(...cents), mdlt: '0.01', ksxf: '0.01', qtfy: '' })
  // The two cents let off must land on different parts. On the same one they would leave it at
  // -0.01 and the other at 0.01.
  expect([(await debt(cents[0])).shouldYe, (await debt(cents[1])).shouldYe]).toEqual([0, 0])

  // A merged record among them dissolves, and what settled it goes on.
  await ok('/api/invoice-relate/create-by-yw', { ywType: 'SHOULDINCPAY', ywId: merged, rq: '2026-03-01', je: '30' })
  const larger = await merge(merged, third)
  // The parts are first, second and third, not the dissolved record: 300 + 50 = 350, and 95 + 50 =
  // 145 is open.
  expect(await debt(larger)).toMatchObject({ shouldJe: 350, shouldYe: 145, invoiceTotalJe: 30, childList: { length: 3 } })
  expect((await settlements(larger)).map(({ cancelJe }) => cancelJe)).toEqual([101, 99])
  const update = { shouldIncPayId: larger, shouldIncPay: 1, ywjyRq: '2026-02-01', shouldJe: '1' }
  await ok(path('update'), update)
  expect(await debt(larger)).toMatchObject({ ywjyRq: '2026-02-01', shouldJe: 350 })
  expect(await company.refused(path('update'), { ...update, ...inDollars })).toBe('400 已合并的记录不能修改货币单位')

  // What two merged records were invoiced by is passed on once.
  const amounts = { invoiceRate: 0.13, invoiceAmounts: '100', invoiceRateAmounts: '13', invoiceTotal: '113' }
  const { invoiceId } = await ok('/api/invoice/create', { invoiceType: 2, invoiceDate: '2026-03-15', ...amounts })
  const { idCheckCode: invoiceIdCheckCode } = await ok<InvoiceRecord>('/api/invoice/get-by-id', { invoiceId })
  const both = [await merge(await owe(), await owe()), await merge(await owe(), await owe())]
  const linked = { ywType: 'SHOULDINCPAY', invoiceId, invoiceIdCheckCode }
  for (const ywId of both) await ok('/api/invoice-relate/create-by-yw', { ...linked, ywId })
  await ok('/api/invoice-relate/update-by-yw', { ...linked, ywId: both[0], je: '60' })
  await ok('/api/invoice-relate/update-by-yw', { ...linked, ywId: both[1], je: '70' })
  // The shares of 60 and 70 would make 130, more than the invoice has, so its whole 113 counts, as
  // one invoice.
  expect(await debt(await merge(...both))).toMatchObject({ invoiceCount: 1, invoiceTotalJe: 113 })
  // No row breaks the sums: a single record's balance is its amount less deductions and
  // settlements, its own and those spread from above; a merged one equals its parts in amounts,
  // deductions and balance, and its settlements equal what they were credited with from it. A
  // merged record may not be a part itself.
  expect(await wrongRecords()).toEqual([])
})

it('keeps what there was, whatever is merged with what and taken apart again', async () => {
  const { ok, owe, debt, letOff, receivable, named } = company
  const merge = async (...ids: number[]) => (await ok(path('merge'), { shouldIncPay: 1, shouldIncPayIds: ids.join() })).shouldIncPayId
  const pictures = (name: string, count = 1) =>
    JSON.stringify({ pics: Array.from({ length: count }, (_, index) => ({ code: `${name}${index}`, name, remark: `${name}票` })) })
  const codes = (shouldPics: string) =>
    (shouldPics ? (JSON.parse(shouldPics) as { pics: { code: string }[] }).pics : []).map(({ code }) => code)

  const first = await owe({ shouldJe: '50', shouldRq: '2027-03-31', shouldZy: '三月货款' })
  const second = await owe({ shouldJe: '300', shouldRq: '2026-11-30', shouldPics: pictures('part', 199) })
  const paid = await owe({ shouldRq: '2026-01-31' })
  await letOff(paid, '100')
  const merged = await merge(first, second, paid)
  // 2026-11-30 is the earliest date among the parts with something open; the one due in January
  // has been let off entirely and doesn't count.
  expect(await debt(merged)).toMatchObject({ shouldRq: '2026-11-30', shouldZy: '三月货款' })
  const changed = { ...receivable, shouldIncPayId: merged, shouldZy: '年底结清', shouldPics: pictures('own', 3) }
  await ok(path('update'), changed)

  const whole = await merge(await owe({ shouldZy: '四月' }), merged)
  const shown = await debt(whole)
  // The merged record has dissolved, yet its own summary stands in for those of its parts, so 三月货款
  // is gone from the joined text.
  expect(shown.shouldZy).toBe('四月、年底结清')
  // 3 own pictures and 199 of a part make 202; the whole shows 200 of them, the own ones first.
  expect([codes(shown.shouldPics).slice(0, 4), codes(shown.shouldPics).length]).toEqual([['own0', 'own1', 'own2', 'part0'], 200])
  await ok(path('un-merge'), { shouldIncPayId: whole })
  const parts = await Promise.all([first, second, paid].map((id) => debt(id)))
  // After taking it apart all 202 are back among the parts, so the limit of 200 applies to what is
  // shown and loses nothing.
  expect(parts.flatMap(({ shouldPics }) => codes(shouldPics)).sort()).toEqual(
    ['own0', 'own1', 'own2', ...codes(pictures('part', 199))].sort(),
  )
  expect(parts.filter(({ shouldZy }) => shouldZy.includes('年底结清'))).toHaveLength(1)

  // Those that needed no invoice need none, and the others do.
  const noInvoice = (ywId: number, isNotNeed: 0 | 1) =>
    ok('/api/invoice-relate/set-need-or-not-invoice-relate', {
      ywType: 'SHOULDINCPAY',
      ywId,
      ywIdCheckCode: named(ywId).shouldIncPayIdCheckCode,
      isNotNeed,
    })
  // By the expectations below, 1 finds records that still lack invoices and -1 those that need
  // none.
  const lacking = async (notdbInvoiceYeType4Query: number) =>
    (await ok<PagedResult<ShouldIncPayRecord>>(path('inc-query'), { notdbInvoiceYeType4Query })).data.map((row) => row.shouldIncPayId)
  const [free, other, billed] = [await owe(), await owe({ shouldJe: '50' }), await owe({ shouldJe: '70' })]
  for (const id of [free, other]) await noInvoice(id, 1)
  const needless = await merge(free, other)
  expect([await debt(needless), await lacking(1), await lacking(-1)]).toMatchObject([
    { invoiceNeedJe: -1, notdbInvoiceYe: 0 },
    expect.not.arrayContaining([needless]),
    [needless],
  ])
  const mixed = await merge(needless, billed)
  // Only the 70 of billed need an invoice; the 150 that need none stay out.
  expect([await debt(mixed), await lacking(1)]).toMatchObject([{ invoiceNeedJe: 70, notdbInvoiceYe: 70 }, expect.arrayContaining([mixed])])
  await noInvoice(mixed, 1)
  await ok(path('un-merge'), { shouldIncPayId: mixed })
  // Marking the whole reached its parts, and the mark stays with them after it is gone.
  expect(await debt(billed)).toMatchObject({ invoiceNeedJe: -1 })
  expect(await wrongRecords()).toEqual([])
})

it('lists all of its parts, however large they are', async () => {
  const { ok, owe, debt } = company
  // 80 records with 200 pictures each, 60 characters of code and 60 of name, hold some 1.9 million
  // characters, which reading the parts has to cope with.
  const pics = Array.from({ length: 200 }, (_, index) => ({ code: `${index}`.padStart(60, '0'), name: '送货单'.repeat(20), remark: '' }))
  const ids: number[] = []
  while (ids.length < 80) ids.push(await owe({ shouldPics: JSON.stringify({ pics }) }))
  const { shouldIncPayId } = await ok(path('merge'), { shouldIncPay: 1, shouldIncPayIds: ids.join() })
  expect((await debt(shouldIncPayId)).childList).toHaveLength(80)
})

it('writes only those of many parts anew that a settlement changes, for all of them count as stored', async () => {
  const { ok, owe, named } = company
  const ids = [await owe(), await owe(), await owe()]
  const { shouldIncPayId } = await ok(path('merge'), { shouldIncPay: 1, shouldIncPayIds: ids.join() })
  // PostgreSQL keeps in xmin the transaction that wrote a row version, so an unchanged value shows
  // that the row wasn't updated. The fixed order lets the two readings be compared by index.
  const written = () =>
    rows(server.db, sql`select xmin::text from should_inc_pay where parent_id = ${shouldIncPayId} order by should_inc_pay_id`)
  const before = await written()
  await ok(path('cancel-other-create'), { ...named(shouldIncPayId), cancelJe: '0.01', ywTitle: '抵账', cancelRq: '2026-03-01' })
  const after = await written()
  // One cent can't be divided among three parts of 100: it falls to the last, and the other two
  // rows must not be written.
  expect(after.map((row, index) => row.xmin === before[index].xmin)).toEqual([true, true, false])
})

it('is settled by what has paid a part, as far as something is left of that', async () => {
  const { ok, refused, book, earned, owe, choice, debt } = company
  const [part, other] = [await owe(), await owe({ shouldJe: '70' })]
  const entry = await book({ ...earned, balanceJe: '150' })
  await ok(path('cancel-by-selected-yw'), choice(part, entry))
  const { shouldIncPayId } = await ok(path('merge'), { shouldIncPay: 1, shouldIncPayIds: [part, other].join() })
  const rest = { ...choice(shouldIncPayId, entry), isForce: 1, usedJe: '100' }
  await ok(path('cancel-by-selected-yw'), rest)
  // The entry had 150, of which the part used 100. Of the 100 now asked for only the remaining 50
  // are taken, so 70 - 50 = 20 is open.
  expect((await debt(shouldIncPayId)).shouldYe).toBe(20)
  expect(await refused(path('cancel-by-selected-yw'), { ...rest, usedJe: '150' })).toBe('400 已关联当前记录')
})

it('has the invoices of its parts and its own, each once', async () => {
  const { ok, owe, debt, named } = company
  const register = async (invoiceTotal: string) => {
    const amounts = { invoiceRate: 0, invoiceAmounts: invoiceTotal, invoiceRateAmounts: '0', invoiceTotal }
    const { invoiceId } = await ok('/api/invoice/create', { invoiceType: 2, invoiceDate: '2026-03-15', ...amounts })
    return { invoiceId, invoiceIdCheckCode: server.services.checkCodes.of('invoice', invoiceId) }
  }
  const of = (ywId: number) => ({ ywType: 'SHOULDINCPAY', ywId, ywIdCheckCode: named(ywId).shouldIncPayIdCheckCode })
  const link = (ywId: number, invoice: object) => ok('/api/invoice-relate/create-by-yw', { ...of(ywId), ...invoice })

  const [first, second] = [await owe(), await owe({ shouldJe: '50' })]
  await link(first, { rq: '2026-03-02', je: '70', bz: '首批' })
  const { shouldIncPayId } = await ok(path('merge'), { shouldIncPay: 1, shouldIncPayIds: [first, second].join() })
  expect(await debt(shouldIncPayId)).toMatchObject({ invoiceCount: 1, invoiceTotalJe: 70, notdbInvoiceYe: 80, invoiceLastRq: '2026-03-02' })

  // One that both parts and the whole have, of each a part.
  const shared = await register('60')
  for (const ywId of [first, second, shouldIncPayId]) await link(ywId, shared)
  await ok('/api/invoice-relate/update-by-yw', { ...of(first), ...shared, je: '30' })
  // The shared invoice is linked three times but counts once, with its full 60: 70 + 60 = 130, and
  // 150 - 130 = 20.
  expect(await debt(shouldIncPayId)).toMatchObject({ invoiceCount: 2, invoiceTotalJe: 130, notdbInvoiceYe: 20 })
  const ids = async (notdbInvoiceYeType4Query: number) =>
    (await ok<PagedResult<ShouldIncPayRecord>>(path('inc-query'), { notdbInvoiceYeType4Query })).data.map((row) => row.shouldIncPayId)
  expect([await ids(1), await ids(2), await ids(-3)]).toEqual([[shouldIncPayId], [shouldIncPayId], []])
  await link(shouldIncPayId, { rq: '2026-03-20', je: '20' })
  expect([await ids(1), await ids(-3)]).toEqual([[], [shouldIncPayId]])

  const { invoiceRelate } = await ok<InvoiceRelate>('/api/invoice-relate/query-invoice-by-yw', of(shouldIncPayId))
  // The links of the whole come first, those only a part has follow with isOfPart. The shared
  // invoice has no such mark because the whole is linked to it too. Links without an invoice have
  // id 0.
  expect(invoiceRelate?.notdb_list_datas).toEqual([
    { idx: 1, id: shared.invoiceId, je: 60, rq: '2026-03-15', bz: '' },
    { idx: 2, id: 0, je: 20, rq: '2026-03-20', bz: '' },
    { idx: 3, id: 0, je: 70, rq: '2026-03-02', bz: '首批', isOfPart: true },
  ])
})

it('takes records out again, while nothing hangs on the merged one', async () => {
  const { ok, refused, owe, debt, named, settlements, payable, inDollars } = company
  const [first, second, third] = [await owe(), await owe(), await owe()]
  const merge = { shouldIncPay: 1, shouldIncPayIds: [first, second, third].join() }
  const { dmPartnerId } = await ok('/api/partner/create', { partnerName: '文具厂' })
  // The same id given twice counts as one record. A payable among receivables and another
  // company's record get the same answer, which doesn't tell whether the record exists.
  const cases: [ids: number[], msg: string][] = [
    [[], '请至少选择两条记录'],
    [[first, first], '请至少选择两条记录'],
    [[first, await owe(payable)], '该应收应付账不存在，或者您不能查看'],
    [[first, await owe({}, await server.newCompany())], '该应收应付账不存在，或者您不能查看'],
    [[first, await owe({ dmPartnerId })], '只能合并同一对方单位的记录'],
    [[first, await owe(inDollars)], '只能合并同一货币单位的记录'],
  ]
  for (const [ids, msg] of cases) expect(await refused(path('merge'), { ...merge, shouldIncPayIds: ids.join() })).toBe(`400 ${msg}`)

  const { shouldIncPayId } = await ok(path('merge'), merge)
  expect(await refused(path('merge'), merge)).toBe('400 所选记录中有已合并到其他记录的，请先移出')
  expect(await refused(path('remove'), { shouldIncPayId: first })).toMatch(/^400 该记录已由.+合并到其他记录中，请先移出$/)
  expect(await refused(path('remove'), { shouldIncPayId })).toBe('400 该记录由多条记录合并而成，请先取消合并')
  expect(await refused(path('un-merge'), { shouldIncPayId: first })).toBe('400 该记录不是合并记录')
  await ok(path('cancel-other-create'), { ...named(shouldIncPayId), cancelJe: '30', ywTitle: '抵账', cancelRq: '2026-03-01' })
  const out = { parentShouldIncPayId: shouldIncPayId, shouldIncPayIds: first }
  for (const [name, fields] of [
    ['un-merge', { shouldIncPayId }],
    ['remove-merge-item', out],
  ] as const)
    expect(await refused(path(name), fields)).toBe('400 该记录已有核销，请先移除核销记录')
  // 30 over three equal parts is 10 each: 100 - 10 = 90, untouched by the refused attempts.
  expect((await debt(first)).shouldYe).toBe(90)
  await ok(path('cancel-remove'), { cancelId: (await settlements(shouldIncPayId))[0].cancelId })

  await ok(path('remove-merge-item'), out)
  expect(await refused(path('remove-merge-item'), out)).toBe('400 所选记录已不在该合并记录中，请刷新后再试')
  // With the settlement gone the part is back at its full 100, and the whole keeps 2 × 100.
  expect([await debt(first), await debt(shouldIncPayId)]).toMatchObject([{ shouldYe: 100 }, { shouldYe: 200, childList: { length: 2 } }])
  await ok(path('remove-merge-item'), { ...out, shouldIncPayIds: [second, third].join() })
  // Taking out the last two parts removes the merged record itself, so it can't be found any more.
  expect(await refused(path('refresh-je'), { shouldIncPayId })).toBe('400 该应收应付账不存在，或者您不能查看')
  await ok(path('remove'), { shouldIncPayId: first })
  expect(await wrongRecords()).toEqual([])
})

it('leaves every record the sum of its parts, whoever changes what at once', async () => {
  const { admin, ok, owe, named, inDollars } = company
  const all: number[] = []
  // Twelve amounts from 0.30 (turn 0) to 1331.31 (turn 11), far apart and with cents, so that
  // shares need rounding.
  for (let turn = 0; turn < 12; turn++) all.push(await owe({ shouldJe: `${turn * turn * 11}.3${turn % 10}` }))
  const answers: string[] = []
  /** Of each merge the new record and one of those in it. */
  const merges = [{ parentShouldIncPayId: 1, shouldIncPayIds: 1 }]

  async function client(seed: number) {
    // The seed fixes a client's draws, but the lists it draws from grow with the answers to all
    // clients, so two runs can differ.
    const below = random(seed)
    const one = <T>(list: readonly T[]) => list[below(list.length)]
    for (let step = 0; step < 8; step++) {
      const id = one(all)
      const je = `${below(300)}.${10 + below(90)}`
      // Nine entries but eight names, for merge is there twice, with three records and with two.
      // The ids drawn may repeat, be merged already or be removed, so refusals are expected.
      const [name, fields] = one([
        ['merge', { shouldIncPay: 1, shouldIncPayIds: [id, one(all), one(all)].join() }],
        ['merge', { shouldIncPay: 1, shouldIncPayIds: [id, one(all)].join() }],
        ['un-merge', { shouldIncPayId: one(merges).parentShouldIncPayId }],
        ['remove-merge-item', one(merges)],
        ['update', { shouldIncPayId: id, shouldIncPay: 1, ywjyRq: '2026-03-01', shouldJe: je }],
        ['update-sub-end', { shouldIncPayId: id, mdlt: `0.0${below(9)}`, ksxf: one(['', '1.11']), qtfy: '' }],
        ['cancel-other-create', { ...named(id), cancelJe: je, ywTitle: '抵账', cancelRq: '2026-03-01', ...one([{}, inDollars]) }],
        ['remove', { shouldIncPayId: id }],
        ['create', { shouldIncPay: 1, ywjyRq: '2026-03-01', shouldJe: je }],
      ])
      const { status, data } = await admin.post(path(name), { companyId: admin.companyId, ...fields })
      answers.push(`${name} ${status}`)
      if (data) all.push(data.shouldIncPayId)
      if (data && name === 'merge') merges.push({ parentShouldIncPayId: data.shouldIncPayId, shouldIncPayIds: id })
    }
  }
  // Counts the different names answered with 200; 8 means that each kind of request succeeded at
  // least once. Another crowd gets new seeds, 21 to 40 after 1 to 20, and five crowds are the
  // limit.
  const accepted = () => new Set(answers.filter((answer) => answer.endsWith('200'))).size
  // Which changes come too late is chance: another crowd follows until each kind was made.
  for (let crowd = 0; crowd < 5 && accepted() < 8; crowd++)
    await Promise.all(Array.from({ length: 20 }, (_, turn) => client(20 * crowd + turn + 1)))

  // Status 200 or 400 is fine; anything else, such as a 500 after a deadlock, fails the test.
  expect(answers.filter((answer) => !/ (200|400)$/.test(answer))).toEqual([])
  expect(accepted()).toBe(8)
  expect(await wrongRecords()).toEqual([])
  const records = () => rows(server.db, sql`select * from should_inc_pay where company_id = ${admin.companyId} order by 1`)
  const before = await records()
  for (const { should_inc_pay_id: shouldIncPayId } of before) await ok(path('refresh-je'), { shouldIncPayId })
  // If refresh-je changed one column of one record, the stored figures would not have been what it
  // works out. Equality shows that the changes made at the same time left nothing to correct.
  expect(await records()).toEqual(before)
})
