/*
 * Tests the list of invoices that were entered with journal entries: which of them count as one,
 * how the list is filtered and ordered, and what a member with fewer rights sees.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { InvoiceRecord } from '@/api/invoices'
import type { PagedResult } from '@/api/kit'
import { startTestServer, type TestServer } from '../testing'
import { journalCompany } from '../testing/journalCompany'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

it('lists the invoices that were entered with the journal, each once, to those who may list the entries', async () => {
  const { admin, ok, book } = await journalCompany(server)
  const { dmPartnerId } = await ok('/api/partner/create', { partnerName: '宏远印刷' })
  const clerk = await server.newMember(admin.companyId, ['3011'])
  const invoice = (ywId: number, rq: string, je: string, member = admin) =>
    member.ok('/api/invoice-relate/create-by-yw', { ywType: 'BALANCE', ywId, rq, je, bz: '' })
  const listed = async (fields: object = {}, member = admin) =>
    (await member.ok<PagedResult<InvoiceRecord>>('/api/invoice/query', fields)).data.map(({ invoiceTotal }) => invoiceTotal)

  const [first, second, own] = [await book({ dmPartnerId }), await book({ dmPartnerId }), await book({}, clerk)]
  await invoice(first, '2026-03-01', '1200')
  await invoice(second, '2026-03-01', '1200.00')
  await invoice(own, '2026-03-09', '35.5')
  const other = await journalCompany(server)
  await invoice(await other.book(), '2026-03-05', '77', other.admin)

  // The entries `first` and `second` carry the same date, partner and amount, 1200 being equal to
  // 1200.00, and so count as one invoice. The latest date stands first, and the 77 of the other
  // company is absent.
  expect(await listed()).toEqual([35.5, 1200])
  expect(await listed({ dmPartnerId })).toEqual([1200])
  expect(await listed({ invoiceDateBegin: '2026-01-01', invoiceDateEnd: '2026-03-08' })).toEqual([1200])
  await admin.configure('companyConfig_code_accountBalance_jsons', { query_self: '1' })
  // With `query_self` set, the clerk sees the 35.5 on the entry that the clerk booked, but not the
  // 1200 on those of the admin.
  expect(await listed({}, clerk)).toEqual([35.5])
})
