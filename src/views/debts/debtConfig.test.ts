/*
 * Mounts the settings page with the real debt table, answers its requests from a mock and checks
 * the JSON that a save sends. `open` has to come before `save`: it installs the answers, and
 * `save` reads the last call of the same mock. One test starts from a nearly empty document, the
 * other from one with settings for both sides.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { request, type Answer, type RequestRecord } from '@/api/request'
import ConfigPage from '@/components/config/ConfigPage.vue'
import { useUserStore } from '@/store/session/user'
import { debtConfig } from './debtConfig'
import { sides } from './sides'

vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: {} }] })

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3 }
})

async function open(shouldIncPay: 1 | -1, stored: object) {
  // Only the read of the settings gets the stored document, as JSON text inside the answer; other
  // requests, the save among them, get an empty object.
  vi.mocked(request).mockImplementation(
    async ({ url }: RequestRecord) =>
      ({ code: 200, msg: '', data: url.endsWith('get-company-config') ? { configValue: JSON.stringify(stored) } : {} }) as Answer<never>,
  )
  const page = mount(ConfigPage, { props: { table: debtConfig(sides[shouldIncPay]) }, global: { plugins: [router] } })
  await flushPromises()
  return page
}

async function save(page: Awaited<ReturnType<typeof open>>) {
  await page.get('.page-buttons button').trigger('click')
  await flushPromises()
  // The save has to be the last request made. Its `configValue` is JSON text within the body,
  // hence the parsing.
  return JSON.parse((vi.mocked(request).mock.lastCall![0].data as { configValue: string }).configValue)
}

test('a document without settings gets those that were shown, for both sides', async () => {
  // Switches of both sides come out as the numbers of the page that saves: `valid_pay_partner` is
  // 1, not '1'.
  expect(await save(await open(1, { inc_cancel_fullje: 1 }))).toMatchObject({
    inc_cancel_fullje: 1,
    list_def_inc_should_ye: '1',
    list_def_inc_count: '10',
    orderby_inc_1: '',
    valid_inc_partner: 1,
    valid_pay_partner: 1,
    valid_inc_dept: 0,
    inc_dmcols: '',
    notice_pay_days: '7',
    pay_edit_self: 0,
  })
})

test('a change of one side leaves the other as it was', async () => {
  const pay = { pay_dmcols: 'partner;dept', valid_pay_dept: '1', orderby_pay_2: 't_should_inc_pay.should_rq', ascdesc_pay_2: 'desc' }
  const page = await open(1, { ...pay, inc_dmcols: 'partner;dept', valid_inc_dept: '1', isnotnull_inc_dept: '1' })
  // Switching the department off also takes it out of the chosen columns, so `partner;dept`
  // becomes `partner`, and ends its being required.
  await page.get('[aria-label="归属部门启用"]').trigger('click')
  expect(await save(page)).toMatchObject({
    ...pay,
    valid_pay_dept: 1,
    inc_dmcols: 'partner',
    valid_inc_dept: 0,
    isnotnull_inc_dept: '0',
  })
})
