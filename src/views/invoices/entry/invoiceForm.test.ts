/*
 * Mounts the real invoice form for editing, on a memory router and a fresh store, with just the
 * request function replaced. Answers come from `server`, which a test can alter before opening the
 * form, and the calls to update are read back from the mock. So the tests cover the whole way from
 * stored record through form and validation to the data sent.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { request, type Answer, type RequestRecord } from '@/api/request'
import { useUserStore } from '@/store/session/user'
import InvoiceForm from './InvoiceForm.vue'

// The rest of the module stays real; only `request` becomes a mock.
vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

// The forms are attached to the document's body, so without unmounting they would pile up from
// test to test.
enableAutoUnmount(afterEach)

const stored = {
  invoiceId: 7,
  isOutput: true,
  invoiceType: 1,
  invoiceDate: '2026-03-05',
  invoiceRate: 0.015,
  invoiceTotal: 101.5,
  invoiceAmounts: 100,
  invoiceRateAmounts: 1.5,
  // A colleague has added it since the partners were read.
  dmPartnerId: 99,
  invoiceCode: '3200',
  invoicePics: '{"pics":[{"code":"a1","name":"a1.jpg","remark":"正面"}]}',
  isDutyPaid: true,
}

/**
 * Keyed by the last part of the address. An `Error` as the entry makes that request fail; a name
 * without an entry, such as update, succeeds with undefined data.
 */
let server: Record<string, unknown>
const updates = () =>
  vi
    .mocked(request)
    .mock.calls.filter(([{ url }]) => url.endsWith('/update'))
    .map(([{ data }]) => data)

// Store, mock and answers are made anew, so recorded calls and an altered `server` don't reach the
// next test.
beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3, isAdmin: true, permissions: [] }
  server = { 'get-by-id': stored, getPartnersByCompanyId: [{ dmPartnerId: 5, partnerName: '江南纸业' }], getUsersByCompanyId: [] }
  vi.mocked(request)
    .mockReset()
    .mockImplementation(async ({ url }: RequestRecord) => {
      const name = url.split('/').at(-1)!
      if (server[name] instanceof Error) throw server[name]
      return { code: 200, msg: '', data: server[name] } as Answer<never>
    })
})

async function openEdit() {
  const component = { render: () => null }
  const routes = ['InvoiceIndex', 'InvoiceEdit'].map((name) => ({ path: `/${name}`, name, component }))
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push({ name: 'InvoiceEdit', query: { companyId: 3, invoiceId: 7 } })
  const wrapper = mount(InvoiceForm, { global: { plugins: [router] }, attachTo: document.body })
  // Lets the pending answers arrive, so that the form is filled before a test touches it.
  await flushPromises()
  return {
    field: (placeholder: string) => wrapper.find(`[placeholder="${placeholder}"]`),
    errors: () => wrapper.findAll('.van-field__error-message').map((message) => message.text()),
    async save() {
      await wrapper.find('header [aria-label="保存"]').trigger('click')
      await flushPromises()
    },
  }
}

test('what the user leaves alone is stored as it was, its tax no matter of the form', async () => {
  const { save, errors } = await openEdit()
  await save()
  expect(errors()).toEqual([])
  // Taken out of the expected data because the form sends '' for it and not the stored true.
  const { isDutyPaid: _, ...kept } = stored
  // Amounts and rate go out as texts, while the stored record has numbers.
  const amounts = { invoiceTotal: '101.5', invoiceAmounts: '100', invoiceRateAmounts: '1.5', invoiceRate: '0.015' }
  expect(updates()).toMatchObject([
    { ...kept, ...amounts, companyId: 3, isOutput: 1, invoiceType: '1', dmPartnerId: '99', isDeducted: '', isDutyPaid: '' },
  ])
})

test('a field that the user empties stays, and is asked for', async () => {
  const { save, errors, field } = await openEdit()
  await field('请输入发票代码').setValue('')
  // Three decimals break the rule of two. The rate's message comes first although the code was
  // emptied before it.
  await field('请输入发票税率').setValue('0.135')
  await save()
  expect(errors()).toEqual(['发票税率不能超过两位小数', '发票代码不能为空'])
  expect(updates()).toEqual([])
})

test('an invoice that could not be read is not written over', async () => {
  server['get-by-id'] = new Error('offline')
  const { save } = await openEdit()
  await save()
  // Looked up in the document because the dialog is rendered outside the form's wrapper.
  expect(document.querySelector('.van-dialog__header')?.textContent).toBe('获取失败')
  expect(updates()).toEqual([])
})
