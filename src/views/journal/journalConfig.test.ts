/*
 * Mounts the real configuration page with `journalConfig`, presses its save button and checks the
 * document that would be sent. `open` answers requests with a given stored document, and `save`
 * returns what the page then sent, or null if nothing was. The two meet in `saved` and `refusal`,
 * which are reset before each test; a refusal has to be set before saving.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { request, type Answer, type RequestRecord } from '@/api/request'
import ConfigPage from '@/components/config/ConfigPage.vue'
import { useRjzStore } from '@/store/journal/rjz'
import { useTabsRjzStore } from '@/store/journal/tabsRjz'
import { useUserStore } from '@/store/session/user'
import { journalConfig } from './journalConfig'

// Only `request` is replaced, so the API functions and the conversion of the document run for
// real. Vitest hoists this call above the imports.
vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: {} }] })
/**
 * The router and this spy live as long as the file, so the calls counted here must be cleared
 * before each test.
 */
const back = vi.spyOn(router, 'back')

let saved: string | undefined
let refusal: object | undefined

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3 }
  saved = refusal = undefined
  back.mockClear()
})

async function open(jsonDatas: object) {
  vi.mocked(request).mockImplementation(async ({ url, data }: RequestRecord) => {
    if (url.endsWith('set-company-config')) {
      // Thrown before `saved` is set, so a refused document is never taken for a stored one.
      if (refusal) throw refusal
      saved = (data as { configValue: string }).configValue
    }
    return { code: 200, msg: '', data: { companyConfig: { jsonDatas } } } as Answer<never>
  })
  const page = mount(ConfigPage, { props: { table: journalConfig }, global: { plugins: [router] } })
  // Lets the mocked read resolve and the page render; before that there may be no fields to work
  // on.
  await flushPromises()
  return page
}

const save = async (page: Awaited<ReturnType<typeof open>>) => {
  await page.get('.page-buttons button').trigger('click')
  await flushPromises()
  return JSON.parse(saved ?? 'null')
}

// Each row holds a name, the stored document and the keys expected after saving. In
// `0100000000001` the characters at positions 1 and 12, counted from 0, are set, so `balancekm`
// and `balancecode` come out as shown and `account` doesn't.
test.each([
  [
    'a choice that is offered no more',
    { check_bank_days: '15', homepage_je_jldw: '5' },
    { check_bank_days: '10', homepage_je_jldw: '1000' },
  ],
  ['choices that were never made', {}, { zy_maxlen: undefined, list_def_order: undefined, right_by_account: '0' }],
  ['an empty text that is a choice', { zy_maxlen: '' }, { zy_maxlen: '' }],
  ['a number in place of a text', { list_def_count: 20 }, { list_def_count: undefined }],
  [
    'flags as text, and a name that is not in use',
    { edit_self: '1', v_lb_2: '0', t_lb_2: '批次' },
    { edit_self: 1, query_self: 0, v_lb_2: 0, t_lb_2: '批次' },
  ],
  [
    'shown fields by character only',
    { dmcols: '0100000000001' },
    { dmcol_account: '0', dmcol_balancekm: '1', dmcol_balancecode: '1', dmcols: '0100000000001' },
  ],
  ['a requirement that was never set', { valid_account: '0' }, { valid_account: '1', valid_dept: '0', isnotnull_partner: undefined }],
])('saved again without a change: %s', async (_, stored, expected) => {
  const document = await save(await open(stored))
  // Compares only the keys that a case names. A key missing from the JSON reads as undefined,
  // which is how dropped values are expected.
  expect(Object.fromEntries(Object.keys(expected).map((key) => [key, document[key]]))).toEqual(expected)
})

test('a field that is switched off is neither shown nor asked for; the next reader asks for the new document', async () => {
  const rjz = useRjzStore()
  const tab = useTabsRjzStore()
  // Both stores start with a filled configuration, so that the empty objects below prove that
  // saving has cleared them.
  rjz.rjzConfig = tab.config = { userFieldMap: {} }
  const page = await open({ list_def_order: 'desc', valid_project: '1', dmcol_project: '1', isnotnull_project: '1' })
  await page.get('[aria-label="归属项目启用"]').trigger('click')
  const document = await save(page)
  expect(document).toMatchObject({ valid_project: '0', dmcol_project: '0', isnotnull_project: '0', dmcols: '0000000000000' })
  expect([Object.keys(document)[0], rjz.rjzConfig, tab.config]).toEqual(['list_def_order', {}, {}])
  expect(back).toHaveBeenCalledTimes(1)
})

test('a refused change leaves the page as it is', async () => {
  refusal = { isRequestError: true, response: { status: 403, data: { msg: '没有权限' } } }
  const page = await open({})
  await save(page)
  // `document` is the page's DOM here, not a saved configuration as in the tests above.
  expect([back.mock.calls.length, document.querySelector('.van-dialog')?.textContent]).toEqual([
    0,
    expect.stringContaining('保存失败没有权限'),
  ])
})
