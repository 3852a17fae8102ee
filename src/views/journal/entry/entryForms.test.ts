/*
 * Mounts the entry forms with a router in memory and a mocked request function, then checks what
 * they ask the user and what they send. `server` holds the answers by the last part of the URL. A
 * test replaces some of them before it calls `open`, because the forms read them while they are
 * being mounted. `save` presses the button and `answer` settles the question that may follow;
 * `sent` then gives the bodies that reached an action.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import type { Component } from 'vue'
import { request, type Answer, type RequestRecord } from '@/api/request'
import RecordField from '@/components/fields/RecordField.vue'
import { useFormStore } from '@/store/journal/form'
import { useRjzStore } from '@/store/journal/rjz'
import { useUserStore } from '@/store/session/user'
import { today } from '@/utils/dateUtil'
import RjzDetailEdit from './RjzDetailEdit.vue'
import RjzEdit from './RjzEdit.vue'
import SimpleEntry from './SimpleEntry.vue'

vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

// Forms are attached to document.body, so one left mounted would still be on the page in the next
// test.
enableAutoUnmount(afterEach)

const subject = (dmBalanceKmId: number, isAvalible = 1) => ({
  dmBalanceKmId,
  parentDmBalanceKmId: 0,
  fullKmName4show: '运费',
  kmLb: '支出',
  isAvalible,
  orderby: 0,
})
const cash = {
  accountId: 1,
  accountName: '现金',
  accountTypeName: '现金',
  moneyJldw: '元',
  lastMoneyRate: 1,
  dmDeptId: 0,
  isAvalible: 1,
  accountYe: 1000,
  nodbAccountYe: 1000,
}
/**
 * Partner 99 is in no list that `server` holds, and user field 2 isn't in the configured map, so
 * the form has no name for either.
 */
const stored = {
  balanceId: 7,
  accountId: 1,
  balanceIncPay: -1,
  balanceRq: today(),
  balanceJe: 60,
  balanceCode: '12',
  balanceZy: '运费',
  dmBalanceKmId: 5,
  dmPartnerId: 99,
  dmProjectId: 0,
  dmDeptId: 0,
  userField2: '8',
  checkBankId: 0,
  reportYearMonthShow: 0,
  balancePics: '',
}

let server: Record<string, unknown>
/**
 * Bodies in the order of the calls. The slash in '/update' matters: without it a URL that ends in
 * '-update' would be counted as well.
 */
const sent = (action: string) =>
  vi
    .mocked(request)
    .mock.calls.filter(([{ url }]) => url.endsWith(action))
    .map(([{ data }]) => data as Record<string, unknown>)

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3, isAdmin: true, permissions: [] }
  // A missing quantity or partner, both set to '2' here, leads to a question that can be
  // confirmed, not to a refusal.
  server = {
    'get-config': {
      companyConfig: { jsonDatas: { valid_project: '1', valid_sl: '1', valid_dj: '1', isnotnull_partner: '2', isnotnull_sl: '2' } },
      userFieldMap: {},
    },
    getAccountsByCompanyId: [cash],
    getBalanceKmByCompanyId: { 5: subject(5), 6: subject(6), 9: subject(9, 0) },
    'get-by-id': { accountBalance: stored, projects: null, list_abdetail: [] },
    'list-along': [],
    create: { balanceId: 8 },
  }
  // The reset drops the calls of the test before, which `sent` would otherwise still find.
  // `server` is looked up at each request, so a test can change it after this point; an action
  // without an entry gets undefined as its data.
  vi.mocked(request)
    .mockReset()
    .mockImplementation(async ({ url }: RequestRecord) => ({ code: 200, msg: '', data: server[url.split('/').at(-1)!] }) as Answer<never>)
})

/**
 * `query` tells the form whether it changes a stored entry: `type: 'editor'` with both ids does,
 * and anything else begins a new one in `useEntry`. The promises are flushed after mounting so
 * that the loaded values are in the fields before a test touches them.
 */
async function open(page: Component, query: Record<string, string | number> = {}, name = 'AccountBalanceRjzEdit') {
  const routes = [
    { path: '/accountBalance/index', name: 'AccountBalanceIndex' },
    { path: '/entry', name },
  ].map((route) => ({ ...route, component: { render: () => null } }))
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push({ path: '/entry', query })
  const wrapper = mount(page, { global: { plugins: [router] }, attachTo: document.body })
  await flushPromises()
  const button = (text: string) => wrapper.findAll('button').find((found) => found.text() === text)!
  return {
    wrapper,
    errors: () => wrapper.findAll('.van-field__error-message').map((message) => message.text()),
    // Returns when the form is either through or waiting for an answer. Where a question is
    // expected, nothing has been sent yet.
    async save() {
      await button('保存').trigger('click')
      await flushPromises()
    },
  }
}

/**
 * Dialogs are looked up in the whole document, not in the wrapper; undefined means that none was
 * shown.
 */
const dialogText = () => document.querySelector('.van-dialog__message')?.textContent
async function answer(choice: 'confirm' | 'cancel') {
  document.querySelector<HTMLElement>(`.van-dialog__${choice}`)!.click()
  await flushPromises()
}

test('what the form cannot name is stored as it was, unless the user chooses anew', async () => {
  const { save } = await open(RjzEdit, { type: 'editor', accountId: 1, balanceId: 7 })
  await save()
  expect(dialogText()).toBe('数量未填写是否继续保存？')
  await answer('confirm')
  // Matching against an array of one also proves that there was a single update. The form holds
  // ids and amounts as text, so the stored 99 and 60 go back as '99' and '60'. As 60 is unchanged,
  // `agreesToCorrection` passes without a trial update.
  expect(sent('/update')).toMatchObject([{ balanceId: 7, dmPartnerId: '99', userField2: '8', balanceJe: '60', isMultiDetail: 0 }])
})

test('an entry keeps its subject that was stopped since', async () => {
  // Subject 9 is the one with `isAvalible` 0.
  server['get-by-id'] = { accountBalance: { ...stored, dmBalanceKmId: 9 }, projects: null }
  const { save } = await open(RjzEdit, { type: 'editor', accountId: 1, balanceId: 7 })
  await save()
  await answer('confirm')
  expect(sent('/update')).toMatchObject([{ balanceId: 7, dmBalanceKmId: '9' }])
})

test('nothing can be saved over an entry that was not read', async () => {
  vi.mocked(request).mockImplementation(
    async ({ url }) =>
      (url.endsWith('get-by-id') ? Promise.reject(new Error()) : { code: 200, msg: '', data: server[url.split('/').at(-1)!] }) as never,
  )
  const { wrapper } = await open(RjzEdit, { type: 'editor', accountId: 1, balanceId: 7 })
  // What counts is that no button reads 保存.
  expect(wrapper.findAll('button').map((button) => button.text())).toEqual(['', '重新加载'])
})

/**
 * Quantity 3 times price 0.1 is 0.3, not the line's 0.1, so `isPricedOtherwise` holds for it.
 */
const line = {
  mxh: 1,
  dmBalanceKmId: 5,
  balanceJe: 0.1,
  balanceSl: 3,
  balanceDj: 0.1,
  balanceZy: '',
  dmProjectId: 98,
  reportYearMonth: '2026-03',
}

test('lines are asked about one by one and stored in their order', async () => {
  server['get-by-id'] = {
    accountBalance: { ...stored, balanceJe: 0.3, dmPartnerId: 0, isMultiDetail: 1 },
    list_abdetail: [line, { ...line, mxh: 2, balanceJe: 0.2, balanceSl: null, dmProjectId: 0 }],
  }
  const { save } = await open(RjzDetailEdit, { type: 'editor', accountId: 1, balanceId: 7 })
  await save()
  expect(dialogText()).toBe('表单：对方单位第1行：单价*数量≠金额第2行：数量，确定保存？')
  // Refusing sends nothing and leaves the form usable, so the same question can be answered again.
  await answer('cancel')
  expect(sent('/update')).toEqual([])
  await save()
  await answer('confirm')
  const [{ multiDetailJson, ...entry }] = sent('/update')
  expect(entry).toMatchObject({ isMultiDetail: 1, dmBalanceKmId: '5', balanceJe: '0.3' })
  const lines = JSON.parse(String(multiDetailJson))
  expect(lines).toMatchObject({ 0: { mxh: '1', balanceJe: '0.1', dmProjectId: '98' }, 1: { mxh: '2', balanceSl: '' } })
  // A line without a project, stored as 0, leaves the property out instead of sending it empty.
  expect(lines[1]).not.toHaveProperty('dmProjectId')
})

// Account 2 is not available, so `assume` finds a single account in use and fills it in. With
// nothing on it and no last date, the form asks about an opening amount first.
test('the only account is chosen, and begins with what is on it already', async () => {
  server.getAccountsByCompanyId = [
    { ...cash, accountYe: 0, nodbAccountYe: 0, lastBalanceRq: '' },
    { ...cash, accountId: 2, isAvalible: 0 },
  ]
  server.getBalanceKmByCompanyId = { 3100000: { ...subject(3100000), kmLb: '收入', fullKmName4show: '初始收入' } }
  const { wrapper, save } = await open(RjzEdit, { type: 'create' })
  expect(dialogText()).toContain('当前账户尚未开始记账')
  // What was typed meanwhile is another entry.
  const amount = wrapper.get<HTMLInputElement>('input[type=text][inputmode=decimal]')
  // Typed while the question is still open. Confirming it has to empty both fields, or 电费 and 120
  // would end up in the opening entry.
  await wrapper.get('textarea').setValue('电费')
  await amount.setValue('120')
  await answer('confirm')
  expect([wrapper.get('textarea').element.value, amount.element.value]).toEqual(['', ''])
  await amount.setValue('500')
  await save()
  await answer('confirm')
  expect(sent('/create')).toMatchObject([
    { accountId: '1', balanceIncPay: 1, dmBalanceKmId: '3100000', balanceJe: '500', balanceRq: today() },
  ])
})

test('the simple form changes the loaded entry, with what was chosen for it elsewhere', async () => {
  // No query names the entry here. The form finds it in the journal store and the chosen partner
  // in the form store, so both must be filled before it is mounted.
  await useRjzStore().detailDataLoad(1, 7)
  useFormStore().partner = { _key: '4', dmPartnerId: 4 }
  const { save } = await open(SimpleEntry, {}, 'AccountBalanceRjzModify')
  await save()
  const [entry] = sent('/update')
  expect(entry).toMatchObject({ balanceId: 7, balanceCode: '12', balanceJe: '60', dmBalanceKmId: '5', dmPartnerId: '4' })
  // With it the server would take these fields for the whole entry.
  expect(entry).not.toHaveProperty('isMultiDetail')
})

// 60 yuan at a rate of 7.5 make 8.00 in account 2. Once 9 has been typed, going back to account 1
// must not convert it.
test('an amount that another screen has filled in is in yuan, whatever the account holds; a typed one stays', async () => {
  server.getAccountsByCompanyId = [cash, { ...cash, accountId: 2, accountName: '美元户', moneyJldw: '美元', lastMoneyRate: 7.5 }]
  useRjzStore().formModel = { balanceZy: '入库1,小计60元', balanceRq: today(), balanceJe: '60' }
  const { wrapper } = await open(SimpleEntry, {}, 'AccountBalanceRjzAdd')
  const amount = wrapper.get<HTMLInputElement>('input[name=balanceJe]')
  const choose = async (account: string) => {
    // Stands for a choice in the first record field, which is the account, without opening its
    // list.
    wrapper.findComponent(RecordField).vm.$emit('update:modelValue', account)
    await flushPromises()
    return amount.element.value
  }
  expect(await choose('2')).toBe('8.00')
  await amount.setValue('9')
  expect(await choose('1')).toBe('9')
})
