/*
 * Mounts the invoice panel, the choice screen and the list of a record, with only the request
 * function replaced. `beforeEach` sets up the stores and the `server` answers; `open` mounts a
 * screen under a router, and `tap` and `type` act on the page as a user would. What counts is then
 * read from the visible texts, the current route and the data that `sent` collects. Dialogs are
 * looked up in the whole document, not in the wrapper.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import type { Component } from 'vue'
import type { InvoicedType } from '@/api/invoices'
import { request, type Answer, type RequestRecord } from '@/api/request'
import { routeTable, type RouteName } from '@/app/routeTable'
import { useShouldIncPayStore } from '@/store/debts/shouldIncPay'
import { useInvoiceStore } from '@/store/invoices'
import { useUserStore } from '@/store/session/user'
import { last3MonthsRange, today } from '@/utils/dateUtil'
import InvoiceSelect from './InvoiceSelect.vue'
import type { InvoicedData } from './kinds'
import MyRelatedInvoice from './MyRelatedInvoice.vue'
import RelatedInvoiceIndex from './RelatedInvoiceIndex.vue'

// The rest of the module stays real, so the api functions still build the urls and data that are
// checked here.
vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

// Screens are attached to the document's body; one left over would be found by the next test's
// selectors.
enableAutoUnmount(afterEach)

const summary = { invoiceCount: 1, invoiceTotalJe: 200, notdbInvoiceYe: 300, invoiceLastRq: '2026-05-04', invoiceNeedJe: 500 }
const partner = { dmPartnerId: 4, partnerName: '大成贸易', isAvalible: 1 }
const invoice = {
  invoiceId: 11,
  idCheckCode: 'i11',
  isOutput: true,
  invoiceType: 1,
  invoiceDate: '2026-05-02',
  dmPartnerId: 4,
  invoiceTotal: 1130,
  invoiceNumber: '20260011',
  remark: '房租',
}

let server: Record<string, unknown>
/**
 * The data of each request whose url ends with `action`, in the order of sending.
 */
const sent = (action: string) =>
  vi
    .mocked(request)
    .mock.calls.filter(([{ url }]) => url.endsWith(action))
    .map(([{ data }]) => data as Record<string, unknown>)

beforeEach(() => {
  // Comes first, since the stores used next belong to the active pinia. A new one keeps filters
  // and rights from leaking between tests.
  setActivePinia(createPinia())
  Object.assign(useUserStore(), { currentCompany: { companyId: 3, isAdmin: false, permissions: ['8511'] }, powerMenu: [{}] })
  // Keys are the ends of urls. A test may add or replace an answer before it opens its screen.
  server = {
    getPartnersByCompanyId: [partner],
    'query-invoice-ids-by-yw': [11],
    'invoice/query': { data: [invoice, { ...invoice, invoiceId: 12, idCheckCode: 'i12' }], hasMore: false, nextIndex: 2 },
  }
  vi.mocked(request)
    .mockReset()
    .mockImplementation(async ({ url }: RequestRecord) => {
      // An action without an answer of its own gets the summary if its url has `invoice-relate` in
      // it, else an empty list.
      const data = Object.entries(server).find(([end]) => url.endsWith(end))?.[1] ?? (url.includes('invoice-relate') ? summary : [])
      return { code: 200, msg: '', data } as Answer<never>
    })
})

async function open(screen: Component, { at = 'InvoiceIndex' as RouteName, query = {}, props = {} }) {
  // Real names and paths with empty components: addresses can be checked without loading the
  // screens behind them.
  const routes = Object.entries(routeTable).map(([name, { path }]) => ({ path, name, component: { render: () => null } }))
  const router = createRouter({ history: createMemoryHistory(), routes })
  // Gives the history an entry to return to; the choice screen is expected back here once an
  // invoice is linked.
  await router.push('/my')
  await router.push({ name: at, query })
  const wrapper = mount(screen, { props, global: { plugins: [router] }, attachTo: document.body })
  await flushPromises()
  return { wrapper, router }
}

/** Closed dialogs stay in the page. */
const all = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].filter((element) => !element.closest('[style*="display: none"]'))
const texts = (selector: string) => all(selector).map(({ textContent }) => textContent)

async function tap(selector: string, text?: string) {
  // Looks among visible elements for the exact text, or takes the first one when no text is given.
  // If nothing matches, the click throws and the test fails there.
  all(selector)
    .find(({ textContent }) => text === undefined || textContent === text)!
    .click()
  await flushPromises()
}

async function type(placeholder: string, text: string) {
  const input = document.querySelector<HTMLInputElement>(`input[placeholder="${placeholder}"]`)!
  input.value = text
  // Setting `value` from code fires no event, so the field would not notice the text without this
  // one.
  input.dispatchEvent(new Event('input'))
  await flushPromises()
}

const project = (data: InvoicedData = {}) => ({
  data: { checkcode: 'p7', dmPartnerId: 4, ...data },
  config: { ywType: 'PROJECT' as InvoicedType, ywIdKey: 'dmProjectId', ywIdValue: 7, incPay: '1' },
})
/**
 * Differs from `project` by its kind alone, which puts the choice of needing invoices first
 * instead of last.
 */
const entry = (data: InvoicedData) => ({ data, config: { ...project().config, ywType: 'BALANCE' as InvoicedType } })

const common = ['选取发票关联', '录入并关联简易发票', '刷新关联发票信息']
// An `invoiceNeedJe` of -1 stands for a record set to need no invoice, so the opposite is offered.
// With invoices linked, the list takes the place of that choice.
test.each([
  [project({ invoiceCount: 0, invoiceNeedJe: -1 }), [...common, '设置为需要发票']],
  [project({ invoiceCount: 0 }), [...common, '设置为不需要发票']],
  [project(), ['查看关联发票列表', ...common]],
  [entry({ invoiceCount: 0, invoiceNeedJe: -1 }), ['设置为需要发票', ...common]],
  [entry({ invoiceCount: 2 }), ['查看关联发票列表', ...common]],
])('what can be done depends on what the record has and needs', async (props, actions) => {
  await open(MyRelatedInvoice, { props })
  await tap('.field-icon')
  expect(texts('.van-action-sheet__item')).toEqual(actions)
})

test('without the right to invoices there are the figures alone', async () => {
  // Replaces the right given in `beforeEach`, before the panel is mounted.
  useUserStore().currentCompany = { companyId: 3, isAdmin: false, permissions: ['8531'] }
  const { wrapper } = await open(MyRelatedInvoice, { props: project({ invoiceCount: 3, notdbInvoiceYe: 1234.5 }) })
  // The sum that the data leaves out is shown as 0.00. A thin space parts each label from its
  // figure.
  expect(wrapper.findAll('p span').map((figure) => figure.text())).toEqual([
    '发票张数:\u20093',
    '发票金额:\u20090.00',
    '发票余额:\u20091,234.50',
  ])
  expect(wrapper.find('.field-icon').exists()).toBe(false)
})

test('a record has its invoices chosen on a screen that is told all about it', async () => {
  const { router } = await open(MyRelatedInvoice, { props: project({ invoiceCount: 0 }) })
  await tap('.field-icon')
  await tap('.van-action-sheet__item', '选取发票关联')
  // `ywjyRq` is undefined and drops out of the address, whereas `beginRq` defaults to an empty
  // text and stays.
  expect(router.currentRoute.value.fullPath).toBe(
    '/invoice/related/select?companyId=3&dmProjectId=7&ywType=PROJECT&ywIdType=dmProjectId&incPay=1&checkCode=p7&dmPartnerId=4&beginRq=',
  )
})

test('a simple invoice that was given up is there again, one that was added is not', async () => {
  const { wrapper } = await open(MyRelatedInvoice, { props: project({ invoiceCount: 0 }) })
  const openDialog = async () => {
    await tap('.field-icon')
    await tap('.van-action-sheet__item', '录入并关联简易发票')
  }
  const amount = () => document.querySelector<HTMLInputElement>('input[placeholder="请输入发票金额"]')!.value
  await openDialog()
  await type('请输入发票金额', '200')
  await tap('.van-dialog__confirm')
  // Only the date is missing, as the amount has been typed. Nothing may be sent yet: the check on
  // `create-by-yw` below allows a single request in all.
  expect(texts('.van-field__error-message')).toEqual(['发票日期不能为空'])
  await tap('.van-dialog__cancel')
  await openDialog()
  expect(amount()).toBe('200')

  await tap('.row-button', '今天')
  await tap('.van-dialog__confirm')
  expect(sent('create-by-yw')).toMatchObject([
    { companyId: 3, ywType: 'PROJECT', ywId: 7, ywIdCheckCode: 'p7', rq: today(), je: '200', bz: '' },
  ])
  // The panel passes the summary on to the record's screen, which holds the figures.
  expect(wrapper.emitted('refresh')).toEqual([[summary]])
  await openDialog()
  expect(amount()).toBe('')
})

const { startDate } = last3MonthsRange()
/**
 * Filters left in the store from an earlier search. They hold wherever the address says nothing
 * else.
 */
const held = { isOutput: '1', dmPartnerId: '9', remark: '纸' }
// Each row: route, its address, the record to be linked, the filter to be asked for. The first has
// no `incPay`, so the held '1' stays. In the second, partner 5 isn't among the company's partners
// and the filter is emptied, while an empty `beginRq` falls back to three months. In the third,
// '-1' asks for both directions, and an empty partner leaves the held '9'. In the last,
// `stuffOrderSymbol` '1' means received invoices, and the symbol is sent along because the address
// has a `ywId`.
test.each([
  [
    'RelatedInvoiceSelect',
    { ywType: 'PROJECT', ywIdType: 'dmProjectId', dmProjectId: '7', beginRq: '2026-01-01', dmPartnerId: '4' },
    { ywType: 'PROJECT', ywId: '7' },
    { invoiceDateBegin: '2026-01-01', isOutput: '1', dmPartnerId: '4', remark: '纸' },
  ],
  [
    'RelatedInvoiceSelect',
    { ywType: 'PROJECT', ywIdType: 'dmProjectId', dmProjectId: '7', incPay: '0', beginRq: '', dmPartnerId: '5' },
    { ywType: 'PROJECT', ywId: '7' },
    { invoiceDateBegin: startDate, isOutput: '0', dmPartnerId: '' },
  ],
  [
    'ShouldInvoiceSelect',
    { shouldIncPayId: '8', shouldIncPay: '-1', checkCode: 'c8', dmPartnerId: '' },
    { ywType: 'SHOULDINCPAY', ywId: '8', ywIdCheckCode: 'c8' },
    { invoiceDateBegin: startDate, isOutput: '', dmPartnerId: '9' },
  ],
  [
    'StuffInvoiceSelect',
    { ywType: 'STUFF_ORDER', ywId: '9', ywIdCheckCode: 'o9', stuffOrderSymbol: '1' },
    { ywType: 'STUFF_ORDER', ywId: '9', ywIdCheckCode: 'o9', stuffOrderSymbol: '1' },
    { isOutput: '0' },
  ],
] as const)('%s asks for what its address says and links one that the record has not', async (at, query, record, asked) => {
  Object.assign(useInvoiceStore().queryParams, held)
  // Spied on before mounting, on the very store instance that the screen will use.
  const outdate = vi.spyOn(useShouldIncPayStore(), 'outdate')
  const { router } = await open(InvoiceSelect, { at, query: { companyId: '3', ...query } })
  expect(sent('invoice/query')).toMatchObject([asked])
  // Invoice 11 is among the ids the server names as linked, 12 isn't. The first button in the list
  // therefore belongs to 12.
  expect(texts('.my-list-item .right')).toEqual(['已选', '选取'])

  await tap('.my-list-item button')
  await tap('.van-dialog__confirm')
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/my'))
  expect(sent('create-by-yw')).toMatchObject([{ companyId: 3, ...record, invoiceId: 12, invoiceIdCheckCode: 'i12' }])
  // Only a SHOULDINCPAY record has an area that must read it anew: once for that row, not at all
  // for the others.
  expect(outdate).toHaveBeenCalledTimes(Number(record.ywType === 'SHOULDINCPAY'))
})

const linked = { idx: 1, id: 11, je: 500, rq: '2026-05-02', bz: '一半' }
const simple = { idx: 3, id: 0, je: 200, rq: '2026-05-04', bz: '' }

test('each invoice counts what the record takes of it, which can be changed', async () => {
  // A share of 500, one of 0 and a simple 200. The 0 counts as the invoice's whole 1130, hence the
  // sum of 1,830.00 below.
  const notdb_list_datas = [linked, { ...linked, idx: 2, je: 0, bz: '' }, simple]
  // There is no key 0, so the simple entry stays without an invoice.
  server['query-invoice-by-yw'] = { invoiceRelate: { notdb_list_datas }, invoiceMap: { 11: invoice } }
  const query = { companyId: '3', ywType: 'PROJECT', ywIdType: 'dmProjectId', dmProjectId: '7', checkCode: 'p7' }
  const { wrapper } = await open(RelatedInvoiceIndex, { at: 'RelatedInvoiceIndex', query })
  expect(texts('.my-list-item h3')).toEqual(['1、销项（2026-05-02）', '2、销项（2026-05-02）', '3、简易（2026-05-04）'])
  expect(texts('.my-list-item')[0]).toMatch(/500\.00（1,130\.00）.*一半，房租/)
  expect(wrapper.get('.my-total-bar').text()).toBe('合计：1,830.00元')

  // `place` counts from 0, unlike the `idx` of an entry.
  const change = async (place: number) => {
    all('.my-list-item')[place].click()
    await flushPromises()
    await tap('.bar button', '修改')
  }
  await change(0)
  // A typed zero is refused. Taking the whole invoice is said with the checkbox instead, which
  // sends `je` as the number 0.
  await type('请输入发票总金额', '0.00')
  await tap('.van-dialog__confirm')
  expect(texts('.van-field__error-message')).toEqual(['发票金额不能为空'])
  await tap('.van-checkbox')
  await tap('.van-dialog__confirm')
  await change(2)
  await type('请输入发票总金额', '150')
  await tap('.van-dialog__confirm')
  // `ywId` is a text here because it comes from the address; the panel sends the number from its
  // config.
  const record = { companyId: 3, ywType: 'PROJECT', ywId: '7', ywIdCheckCode: 'p7' }
  // Exactly two requests, so the refused zero sent none. The simple invoice goes without
  // `invoiceId` and check code, and its typed amount stays a text.
  expect(sent('update-by-yw')).toEqual([
    { ...record, idx: 1, invoiceId: 11, invoiceIdCheckCode: 'i11', rq: '2026-05-02', je: 0, bz: '一半' },
    { ...record, idx: 3, rq: '2026-05-04', je: '150', bz: '' },
  ])
})
