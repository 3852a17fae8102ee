/*
 * Checks the invoice store against a mocked `request`: the totals of open tax over two pages, the
 * names added to rows, and what happens to the totals when a row changes or the list is cleared.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { request, type Answer, type RequestRecord } from '@/api/request'
import { useInvoiceStore } from './invoices'
import { useUserStore } from './session/user'

vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

/**
 * Answers to `query`, handed out in order and used up; a test fills it before it loads.
 */
let pages: unknown[]

beforeEach(() => {
  // The new Pinia comes first, as `useUserStore` takes the active one.
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3 }
  const lists: Record<string, unknown> = {
    getPartnersByCompanyId: [{ dmPartnerId: 5, partnerName: '江南纸业' }],
    getUsersByCompanyId: [{ userId: 8, userName: '王明', userAlias: '小王' }],
  }
  vi.mocked(request)
    .mockReset()
    .mockImplementation(async ({ url }: RequestRecord) => {
      // The last part of the URL picks the answer: a page for `query`, otherwise a list by that
      // name.
      const name = url.split('/').at(-1)!
      return { code: 200, msg: '', data: name === 'query' ? pages.shift() : lists[name] } as Answer<never>
    })
})

/**
 * Open for deduction unless `more` says otherwise: an input invoice of type 1, not yet deducted.
 */
const invoice = (more: object) => ({ isOutput: false, invoiceType: 1, invoiceAmounts: 0.1, isDeducted: false, isDutyPaid: false, ...more })

test('the totals count what is open, page by page, and stand when a row is changed', async () => {
  // Only the first row (0.1) is open for deduction and only the fifth (30) for duty. The others
  // are deducted, of another type, or paid.
  const first = [
    invoice({ dmPartnerId: 5, createUserId: 8 }),
    invoice({ isDeducted: true }),
    invoice({ invoiceType: 2 }),
    invoice({ invoiceType: 10 }),
    invoice({ isOutput: true, invoiceType: 10, invoiceAmounts: 30 }),
    invoice({ isOutput: true, isDutyPaid: true }),
  ]
  // The second page repeats a paid invoice, which adds to neither total, and brings 0.2 more to
  // deduct.
  pages = [
    { data: first, hasMore: true, nextIndex: 6 },
    { data: [first[5], invoice({ invoiceAmounts: 0.2, dmPartnerId: 6 })], hasMore: false, nextIndex: 0 },
  ]
  const store = useInvoiceStore()
  await store.queryDataLoad()
  expect([store.totalUnDeducted, store.totalUnDutyPaid, store.finished]).toEqual([0.1, 30, false])
  await store.queryDataLoad()
  expect([store.totalUnDeducted, store.totalUnDutyPaid, store.finished]).toEqual([0.3, 30, true])
  expect(store.queryData.data[0]).toMatchObject({ dmPartnerName: '江南纸业', createUserName: '王明  /  小王' })
  expect(store.queryData.data[6].dmPartnerName).toBe('')

  // `open` was set when the row was listed, so the changed flag doesn't reach the total.
  store.queryData.data[0].isDeducted = true
  expect(store.totalUnDeducted).toBe(0.3)
  store.queryData.clear()
  expect([store.totalUnDeducted, store.totalUnDutyPaid]).toEqual([0, 0])
})
