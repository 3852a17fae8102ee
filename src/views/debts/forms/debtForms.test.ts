/*
 * Drives the debt forms as a user would, against a mocked `request` that answers from the `server`
 * table, and checks what is shown and what is sent. Before each test the stores, the current
 * company and the answers are made anew; a test that needs other answers changes `server` before
 * it calls `open`, which mounts a page on a router of its own. `sent` then gives the bodies that
 * went to one endpoint.
 */
import { enableAutoUnmount, flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Component } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { request, type Answer, type RequestRecord } from '@/api/request'
import { useShouldIncPayStore } from '@/store/debts/shouldIncPay'
import { useUserStore } from '@/store/session/user'
import DebtEdit from './DebtEdit.vue'
import QuickDebt from './QuickDebt.vue'

vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

// Pages are attached to the document, where one left mounted would be found by the queries of the
// next test.
enableAutoUnmount(afterEach)

const subject = { dmBalanceKmId: 5, parentDmBalanceKmId: 0, fullKmName4show: '房租', kmLb: '支出', isAvalible: 1, orderby: 0 }
/**
 * A payable whose balance is its amount less what was let off: 1234.5 − 10 = 1224.5. Its
 * department 99 is in no list that the server gives, and its `userField1` is not among the choices
 * of that field, so a form that kept only known values would lose both.
 */
const stored = {
  shouldIncPayId: 7,
  companyId: 3,
  shouldIncPay: -1,
  dmMoneyRateId: 1,
  notdbMoneyJldw: '元',
  ywjyRq: '2026-03-10',
  shouldRq: '2026-03-31',
  shouldJe: 1234.5,
  shouldYe: 1224.5,
  settledByParentJe: 0,
  notdbMoneyRate: 1,
  shouldCode: '12',
  shouldZy: '三月',
  dmBalanceKmId: 5,
  dmPartnerId: 4,
  /** Nobody knows it any more. */
  dmDeptId: 99,
  dmProjectId: 0,
  balanceSl: 3,
  balanceDj: null,
  reportYearMonth: '2026-02',
  reportYearMonthShow: 1,
  subendBj: 1,
  subendJeMdlt: 10,
  subendJeKsxf: 0,
  subendJeQtfy: 0,
  subendQtsm: '',
  userField1: '老规矩',
  userField2: 'A12',
  shouldPics: '',
  createUserid: 8,
}
/**
 * Field 1 comes with a list of choices, field 2 without one.
 */
const userFields = {
  1: { id: 1, tlb: '方式', llb: '1', map_lb: { i1: { dmId: 1, dmName: '月结' } } },
  2: { id: 2, tlb: '合同', llb: '0' },
}

/**
 * Answers by the last part of a request's URL. An `Error` in place of the data makes that request
 * fail.
 */
let server: Record<string, unknown>
/**
 * The bodies of all requests whose URL ends in `action`, in the order they were made; an empty
 * list means that none was sent.
 */
const sent = (action: string) =>
  vi
    .mocked(request)
    .mock.calls.filter(([{ url }]) => url.endsWith(action))
    .map(([{ data }]) => data as Record<string, unknown>)

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3, isAdmin: true, permissions: [] }
  server = {
    'get-config': {
      companyConfig: { jsonDatas: { valid_pay_sl: 1, valid_pay_dept: 1 } },
      incUserFieldMap: {},
      payUserFieldMap: userFields,
    },
    getBalanceKmByCompanyId: { 5: subject },
    getPartnersByCompanyId: { 4: { dmPartnerId: 4, partnerName: '顺达物流', isAvalible: 1 } },
    getMoneyRateByCompanyId: [
      { dmMoneyRateId: 1, moneyJldw: '元', lastMoneyRate: 1 },
      { dmMoneyRateId: 2, moneyJldw: '美元', lastMoneyRate: 7.5 },
    ],
    'get-all-by-id': { record: stored, parent: null, childList: [] },
  }
  // The reset also forgets the calls of the test before, which `sent` would otherwise still find.
  vi.mocked(request)
    .mockReset()
    .mockImplementation(async ({ url }: RequestRecord) => {
      // An endpoint without an entry, such as the update, is answered with code 200 and undefined
      // data.
      const data = server[url.split('/').at(-1)!]
      if (data instanceof Error) throw data
      return { code: 200, msg: '', data } as Answer<never>
    })
})

/**
 * The only route bears the name that the test passes, so the page finds itself under that name,
 * with the query that belongs to it.
 */
async function open(page: Component, name: string, query: Record<string, string | number> = {}) {
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', name, component: page }] })
  await router.push({ name, query })
  const wrapper = mount(RouterView, { global: { plugins: [router] }, attachTo: document.body })
  await flushPromises()
  return {
    wrapper,
    type: (placeholder: string, text: string) => wrapper.find(`[placeholder=${placeholder}]`).setValue(text),
    errors: () => wrapper.findAll('.van-field__error-message').map((message) => message.text()),
    // Icon buttons have no text, so the `aria-label` counts too. The first match is clicked, and a
    // label that no button bears makes the test fail here.
    async tap(label: string) {
      await wrapper
        .findAll('button')
        .find((button) => [button.text(), button.attributes('aria-label')].includes(label))!
        .trigger('click')
      await flushPromises()
    },
  }
}

test('a change sends back what the user has left alone, even if it has no name any more', async () => {
  const { wrapper, type, tap } = await open(DebtEdit, 'ShouldPayEdit', { type: 'editor', companyId: 3, shouldIncPayId: 7 })
  await type('请输入金额', '1000')
  // The new balance takes off the 10 that were let off before: 1000 − 10 = 990.
  expect(wrapper.text()).toContain('应付余额: 1,224.50 → 990.00')
  await tap('保存')
  const [{ balanceDj, ...body }] = sent('/update')
  expect(body).toMatchObject({
    shouldIncPayId: 7,
    shouldIncPay: -1,
    shouldJe: '1000',
    dmDeptId: '99',
    balanceSl: '3',
    reportYearMonth: '2026-02',
    reportYearMonthShow: 1,
    createUserId: '8',
    userField1: '老规矩',
    userField2: 'A12',
    shouldPics: '{"pics":[]}',
  })
  // `toMatchObject` passes over keys that it isn't told of, so this one is checked by itself: null
  // in the record, it must not be sent with a value.
  expect(balanceDj).toBeUndefined()
})

async function chooseCurrency(wrapper: VueWrapper, place: number) {
  await wrapper.get('[aria-haspopup]').trigger('click')
  await flushPromises()
  // The popover isn't looked up in the wrapper but in the whole document. `place` counts from 0 in
  // the order of the server's currencies: 0 is yuan, 1 is dollars.
  document.querySelectorAll<HTMLElement>('.van-popover__action')[place].click()
  await flushPromises()
}

test('in another currency nothing is added to what the record holds in its own', async () => {
  server['get-all-by-id'] = { record: { ...stored, subendJeTotal: 10 }, parent: null, childList: [] }
  const { wrapper, type } = await open(DebtEdit, 'ShouldPayEdit', { type: 'editor', companyId: 3, shouldIncPayId: 7 })
  await type('请输入金额', '1000')
  expect(wrapper.text()).toMatch(/→ 990\.00元.*抹零扣费/)
  await chooseCurrency(wrapper, 1)
  expect(wrapper.text()).toContain('美元')
  // 1000 dollars less 10 yuan is no figure, so both the new balance and the deductions have to
  // disappear.
  expect(wrapper.text()).not.toMatch(/→|抹零扣费/)
})

test('a record inside a merged one keeps what its form does not show', async () => {
  // The parent copies everything from the record but its id and its amount, so the 5,000.00 on the
  // nameplate can only be the parent's.
  server['get-all-by-id'] = { record: stored, parent: { ...stored, shouldIncPayId: 9, shouldJe: 5000 }, childList: [] }
  const { wrapper, tap } = await open(DebtEdit, 'ShouldPayEditChild', { companyId: 3, shouldIncPayId: 7, parentShouldIncPayId: 9 })
  expect(wrapper.find('.my-nameplate').text()).toContain('应付账（12）')
  expect(wrapper.find('.my-nameplate').text()).toContain('5,000.00')
  await tap('保存')
  const [body] = sent('/update')
  // The record has values for all three, yet the keys themselves must be missing: one sent with an
  // empty value would still be listed here.
  expect(Object.keys(body).filter((key) => ['balanceSl', 'reportYearMonth', 'reportYearMonthShow'].includes(key))).toEqual([])
})

test('nothing is stored before its record is there, nor anything of another one', async () => {
  const debts = useShouldIncPayStore()
  // Record 7 is put into the store first, so that the page of record 8 has another record's note,
  // 三月, that it could wrongly show.
  await debts.detailDataLoad(7, -1)
  server['get-all-by-id'] = new Error('no answer')
  const { wrapper, tap } = await open(DebtEdit, 'ShouldPayEdit', { type: 'editor', companyId: 3, shouldIncPayId: 8 })
  expect(wrapper.text()).not.toContain('三月')
  await tap('保存')
  // With no record read, a tap on the save button ends in this dialog instead of an update.
  expect(document.querySelector('.van-dialog__header')?.textContent).toBe('获取失败')
  expect(sent('/update')).toEqual([])
})

test('a new record begins as another screen has begun it, and with nothing else', async () => {
  const debts = useShouldIncPayStore()
  debts.formModel = { shouldZy: '入库', ywjyRq: '2026-03-01', shouldJe: 60 }
  const { wrapper, type, tap, errors } = await open(QuickDebt, 'ShouldPayAdd')
  const amount = () => wrapper.get<HTMLInputElement>('[placeholder=请输入金额]').element.value
  expect(amount()).toBe('60')
  // It was in yuan. What is typed is meant as it stands.
  await chooseCurrency(wrapper, 1)
  // At 7.5 yuan to the dollar, 60 / 7.5 = 8.00.
  expect(amount()).toBe('8.00')
  await type('请输入金额', '60.555')
  await chooseCurrency(wrapper, 0)
  // Converted back to yuan it would have been about 454.16.
  expect(amount()).toBe('60.555')
  await tap('保存')
  // 60.555 has three decimals. The business date isn't complained of, because it was handed over
  // with the start.
  expect(errors()).toEqual(['请输入不超过2个小数位的金额。', '应付日期不能为空', '应付科目不能为空'])
  // The start is used up once a form has taken it; otherwise the next new record would begin with
  // it again.
  expect(debts.formModel).toEqual({})
})
