/*
 * Tests how invoices are linked to journal entries and debts, and what the record then says about
 * its invoiced and open amounts. Most tests start from `entryAndInvoice`, which books an entry,
 * registers an invoice and gives helpers that send every request for that same entry. The last one
 * works with a company that has debts and an account in dollars. The server is shared by all
 * tests, while the records are set up anew in each.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { InvoiceLinkSummary, InvoiceRecord, InvoiceRelate } from '@/api/invoices'
import type { PagedResult } from '@/api/kit'
import { startTestServer, type TestServer } from '../../testing'
import { debtCompany } from '../../testing/debtCompany'
import { journalCompany } from '../../testing/journalCompany'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

/** A journal entry of 500 yuan and an invoice of 1130, and short ways to what links them. */
async function entryAndInvoice() {
  const { admin, ok, refused, book } = await journalCompany(server)
  const register = async (invoiceTotal: string) =>
    (
      await ok('/api/invoice/create', {
        invoiceType: 2,
        invoiceDate: '2026-03-15',
        invoiceRate: 0.13,
        invoiceAmounts: '1000',
        invoiceRateAmounts: '130',
        invoiceTotal,
      })
    ).invoiceId
  const [ywId, invoiceId] = [await book({ balanceJe: '500' }), await register('1130')]
  const record = { ywType: 'BALANCE', ywId }
  // The check code is taken from the saved invoice, since a request with one that doesn't fit is
  // refused.
  const { idCheckCode } = await ok<InvoiceRecord>('/api/invoice/get-by-id', { invoiceId })
  return {
    admin,
    ok,
    refused,
    book,
    record,
    register,
    invoice: { invoiceId, invoiceIdCheckCode: idCheckCode },
    ask: (action: string, fields: object = {}) => ok<InvoiceLinkSummary>(`/api/invoice-relate/${action}`, { ...record, ...fields }),
    // Gives the status and the message as one text, such as `400 已关联当前记录`. A request that succeeds
    // gives `200 ` with nothing after the space.
    refusal: (action: string, fields: object = {}) => refused(`/api/invoice-relate/${action}`, { ...record, ...fields }),
    linked: async () => {
      const { invoiceRelate, invoiceMap } = await ok<InvoiceRelate>('/api/invoice-relate/query-invoice-by-yw', record)
      // A simple invoice has the id 0 and no place in `invoiceMap`, so `invoices` tells only of
      // registered ones.
      return { entries: invoiceRelate?.notdb_list_datas, invoices: Object.keys(invoiceMap).map(Number) }
    },
  }
}

it('counts a linked invoice with its total or with a part of it, beside simple ones', async () => {
  const { ok, ask, refusal, linked, invoice, record } = await entryAndInvoice()
  const { invoiceId } = invoice
  // The invoice counts with its whole 1130, and 500 - 1130 leaves -630 open: an invoice may be
  // larger than the entry. What needs an invoice stays at 500.
  expect(await ask('create-by-yw', invoice)).toEqual({
    invoiceCount: 1,
    invoiceTotalJe: 1130,
    notdbInvoiceYe: -630,
    invoiceLastRq: '2026-03-15',
    invoiceNeedJe: 500,
    notdbInvoiceNeedJe: 500,
  })
  expect(await refusal('create-by-yw', invoice)).toBe('400 已关联当前记录')
  // An invoice id of 0 means that no registered invoice is chosen, so the date, amount and note of
  // the request make a simple one.
  await ask('create-by-yw', { invoiceId: 0, invoiceIdCheckCode: 0, rq: '2026-03-20', je: '20.5', bz: '停车票' })
  // A `je` of 0 on the linked invoice stands for its whole total, whereas the simple one has an
  // amount of its own.
  expect(await linked()).toEqual({
    entries: [
      { idx: 1, id: invoiceId, je: 0, rq: '2026-03-15', bz: '' },
      { idx: 2, id: 0, je: 20.5, rq: '2026-03-20', bz: '停车票' },
    ],
    invoices: [invoiceId],
  })
  expect(await ok('/api/invoice-relate/query-invoice-ids-by-yw', record)).toEqual([invoiceId])

  // The date sent for a linked invoice is passed over: 2020-01-01 is not kept, and the register's
  // 2026-03-15 stays. The amount is kept, so the sum becomes 400 + 20.5 = 420.5.
  const part = { ...invoice, idx: 1, rq: '2020-01-01', je: 400, bz: '首付' }
  expect(await ask('update-by-yw', part)).toMatchObject({ invoiceTotalJe: 420.5, invoiceLastRq: '2026-03-20' })
  expect((await linked()).entries?.[0]).toEqual({ idx: 1, id: invoiceId, je: 400, rq: '2026-03-15', bz: '首付' })
  // With 0 the whole total counts again, on which the 620.5 further down relies. A simple invoice
  // has no total to fall back on, so 0 is refused for it.
  await ask('update-by-yw', { ...part, je: 0 })
  expect(await refusal('update-by-yw', { idx: 2, rq: '2026-03-20', je: '0.00', bz: '' })).toBe('400 发票金额不能为空')
  expect(await refusal('create-by-yw', { rq: '2026-03-20', je: '0.00' })).toBe('400 发票金额不能为空')

  expect(await ok('/api/invoice/get-by-id', { invoiceId })).toMatchObject({ linkedTo: [{ title: expect.any(String), je: 0 }] })

  // The record follows the register.
  const changed = { invoiceId, invoiceDate: '2026-04-01', invoiceTotal: '600' }
  await ok('/api/invoice/update', changed)
  // The linked invoice now counts with its new total, 600 + 20.5 = 620.5, and its new date is
  // later than the 2026-03-20 of the simple one.
  expect(await ask('refresh-by-yw')).toMatchObject({ invoiceTotalJe: 620.5, invoiceLastRq: '2026-04-01' })
})

it('lets go of an invoice by its number or by itself, and only then of the invoice and the record', async () => {
  const { ok, refused, ask, refusal, linked, invoice, record, register } = await entryAndInvoice()
  const { invoiceId } = invoice
  const stillLinked = '400 该记录已被关联，请先取消关联。'
  await ask('create-by-yw', invoice)
  // This link gets the number 2, by which it is removed further down.
  await ask('create-by-yw', { invoiceId: await register('5') })
  expect(await refused('/api/invoice/remove', { invoiceId })).toBe(stillLinked)
  expect(await refused('/api/accountBalance/remove', { balanceId: record.ywId })).toBe(stillLinked)
  // Named by the invoice alone, without a number: the 1130 goes and the 5 stays.
  expect(await ask('remove-by-yw', invoice)).toMatchObject({ invoiceCount: 1, invoiceTotalJe: 5 })
  await ok('/api/invoice/remove', { invoiceId })
  expect(await refusal('create-by-yw', { invoiceId })).toBe('400 该发票不存在，请刷新后再试')
  // With neither a number nor an invoice nothing is removed, although one link is still there.
  expect(await refusal('remove-by-yw')).toBe('400 该发票已不在关联列表中，请刷新后再试')
  // The number 2 still means the second invoice after the first is gone, so a removal doesn't
  // renumber what remains.
  expect(await ask('remove-by-yw', { idx: 2 })).toMatchObject({
    invoiceCount: 0,
    invoiceTotalJe: 0,
    notdbInvoiceYe: 500,
    invoiceLastRq: '',
  })
  expect(await linked()).toEqual({ entries: undefined, invoices: [] })
  await ok('/api/accountBalance/remove', { balanceId: record.ywId })
})

it('links an invoice once when two users choose it at the same moment, and never one that is being removed', async () => {
  const { admin, ask, record, invoice, linked } = await entryAndInvoice()
  const clerk = await server.newMember(admin.companyId, ['8511'])
  const link = (member: typeof admin) => member.refused('/api/invoice-relate/create-by-yw', { ...record, ...invoice })
  // Which of the three comes first is left open, so the answers are sorted: one links the invoice
  // and the two others find it linked already.
  expect((await Promise.all([link(admin), link(clerk), link(admin)])).sort()).toEqual(['200 ', '400 已关联当前记录', '400 已关联当前记录'])

  // Saying that the entry needs no invoice also drops its link. If the link stayed, both requests
  // of the race below would be refused.
  await ask('set-need-or-not-invoice-relate', { isNotNeed: 1 })
  const [removal, chosen] = await Promise.all([admin.refused('/api/invoice/remove', invoice), link(clerk)])
  // Either request may win. This check says that at least one succeeds, and the last one that they
  // never both do, so no link can point to a removed invoice.
  expect([removal, chosen]).toContain('200 ')
  expect((await linked()).invoices).toHaveLength(chosen === '200 ' ? 1 : 0)
  expect(removal === '200 ').toBe(chosen !== '200 ')
})

it('leaves the invoices of an entry to who may change it or has the right to invoices', async () => {
  const { admin, record, invoice, refusal } = await entryAndInvoice()
  const link = async (...rights: string[]) =>
    (await server.newMember(admin.companyId, rights)).refused('/api/invoice-relate/create-by-yw', { ...record, ...invoice })
  // From here on an entry can be changed only by who added it or by the same group, and the
  // members that `link` makes did not add this one.
  await admin.configure('companyConfig_code_accountBalance_jsons', { edit_self: '1' })
  // 8531 doesn't open the address at all. 301112 does, but the entry then refuses a member who may
  // not change it. 8512 is a right to invoices, for which being allowed to change the entry isn't
  // needed.
  expect(await link('8531')).toBe('403 您没有这项操作的权限')
  expect(await link('301112')).toBe('403 只能修改自己或同组成员添加的记录')
  expect(await link('8512')).toBe('200 ')
  expect(await refusal('create-by-yw', { ...invoice, invoiceIdCheckCode: 'guessed' })).toMatch(/^400 校验码/)
})

it('leaves a record in dollars invoiced in full, whatever these are worth later', async () => {
  const { ok, inDollars, dollars, owe, book, receivable } = await debtCompany(server)
  const rate = (lastMoneyRate: number) => ok('/api/money-rate/update', { ...inDollars, lastMoneyRate })
  // At 7.15 the debt of 1000.01 dollars is worth 7150.07 yuan and the entry of 10 dollars 71.50,
  // which is what the links below add up to.
  await rate(7.15)
  const [debt, entry] = [await owe({ ...inDollars, shouldJe: '1000.01' }), await book({ accountId: dollars, balanceJe: '10' })]
  const openOf = ({ notdbInvoiceYe }: InvoiceLinkSummary) => notdbInvoiceYe
  const link = (ywType: string, ywId: number, je: string) =>
    ok<InvoiceLinkSummary>('/api/invoice-relate/create-by-yw', { ywType, ywId, rq: '2026-03-20', je })
  expect(await link('SHOULDINCPAY', debt, '7000')).toMatchObject({ notdbInvoiceYe: 150.07 })
  await link('SHOULDINCPAY', debt, '150.07')
  await link('BALANCE', entry, '71.50')
  // Gives the open amounts of the debts that the filter finds. Here 1 finds the debt while
  // something is left to invoice, and -3 once nothing is.
  const debts = async (notdbInvoiceYeType4Query: number) =>
    (await ok<PagedResult<InvoiceLinkSummary>>('/api/should-inc-pay/inc-query', { notdbInvoiceYeType4Query })).data.map(openOf)
  const entries = async () => (await ok<PagedResult<InvoiceLinkSummary>>('/api/accountBalance/query')).data.map(openOf)
  // The debt would be worth about 7200 yuan at 7.2 and about 6500 at 6.5. Neither may open an
  // amount again or show too much as invoiced.
  for (const now of [7.2, 6.5]) {
    await rate(now)
    expect([await debts(1), await debts(-3), await entries()]).toEqual([[], [0], [0]])
  }
  await ok('/api/should-inc-pay/update', { ...receivable, ...inDollars, shouldIncPayId: debt, shouldJe: '1001.01' })
  // The debt grew by one dollar, and at 6.5 only about that much is open. Taking the invoiced
  // 7150.07 from the whole debt at today's rate would give a negative amount instead.
  expect(await debts(1)).toEqual([6.51])
  // It was owed in yuan.
  await ok('/api/should-inc-pay/update', { ...receivable, dmMoneyRateId: 1, shouldIncPayId: debt, shouldJe: '7150.07' })
  // The links of 7000 and 150.07 add up to the 7150.07 now owed, so nothing is open.
  expect([await debts(1), await debts(-3)]).toEqual([[], [0]])
})
