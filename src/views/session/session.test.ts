/*
 * Mounts session screens and the rename dialog against a mocked `request`, then checks what they
 * show and what they send. The mock looks up each URL in `answers`, which is filled anew before
 * each test, so a test puts its own answers there before it opens a screen. `sent` reads the
 * payloads back from the mock's recorded calls.
 */
import { DOMWrapper, flushPromises, mount } from '@vue/test-utils'
import { showDialog, showToast } from 'vant'
import { beforeEach, expect, test, vi } from 'vitest'
import type { Component } from 'vue'
import { createMemoryHistory } from 'vue-router'
import { request, type RequestRecord } from '@/api/request'
import { createAppRouter } from '@/app/router'
import { pinia } from '@/store/kit/registry'
import { useUserStore } from '@/store/session/user'
import { validateUtil } from '@/utils/validateUtil'
import RenameDialog from './account/RenameDialog.vue'
import ContactUs from './ContactUs.vue'
import ModuleNotInApp from './ModuleNotInApp.vue'
import PrivacySetting from './PrivacySetting.vue'

// Spreading the original keeps the module's other exports real; just these three are replaced.
vi.mock('@/api/request', async (original) => ({
  ...(await original<object>()),
  fetchSubjectId: vi.fn(async () => 'a1'),
  getSubjectId: vi.fn(async () => 'a1'),
  request: vi.fn(),
}))
vi.mock('vant', async (original) => ({ ...(await original<object>()), showDialog: vi.fn(async () => {}), showToast: vi.fn() }))

/**
 * A real Error, because the request mock throws only what passes its `instanceof Error` check; the
 * added fields give it the shape of a failed request.
 */
const refusal = (msg: string) => Object.assign(new Error(), { isRequestError: true, response: { status: 400, data: { code: 400, msg } } })

/**
 * The switches travel as JSON text, all of them off unless given: `notices({ balance: '1' })`
 * turns on the balance alone.
 */
const notices = (on: Partial<Record<string, string>>) => JSON.stringify({ balance: '0', shouldInc: '0', shouldPay: '0', ...on })
const signedIn = (company = {}) => ({
  user: { userId: 7, userName: '陈晓' },
  sysConfig: {},
  currentCompany: { companyId: 3, permissions: [] },
  companyList: [{ companyId: 3, isAllowReceiveWxmsg: notices({}), isAgreeReceiveWxmsg: notices({}), ...company }],
})

let answers: Record<string, unknown>
/**
 * Payloads sent to one URL, in the order of the calls.
 */
const sent = (url: string) =>
  vi
    .mocked(request)
    .mock.calls.map(([record]) => record)
    .filter((record) => record.url === url)
    .map(({ data }) => data)

beforeEach(() => {
  localStorage.clear()
  useUserStore(pinia).$reset()
  answers = { '/app/userself/currentUserInfo': signedIn() }
  vi.mocked(request)
    .mockReset()
    .mockImplementation(async ({ url }: RequestRecord) => {
      // Awaiting lets an answer be a promise, which keeps the request open until the test settles
      // it. A URL without an answer succeeds with undefined data.
      const data = await answers[url]
      if (data instanceof Error) throw data
      return { code: 200, msg: '', data }
    })
  vi.mocked(showDialog).mockClear()
  vi.mocked(showToast).mockClear()
})

async function open(screen: Component, path = '/') {
  const router = createAppRouter(createMemoryHistory())
  // A plain path can't carry `state`, so it is resolved to a location first.
  await router.push({ ...router.resolve(path), state: { back: '/' } })
  // With teleport stubbed, its content is rendered in place, where the wrapper can find it.
  const wrapper = mount(screen, { global: { plugins: [pinia, router], stubs: { teleport: true } } })
  await flushPromises()
  return wrapper
}

// `toString` is found on any plain object through its prototype. It must be treated like an
// unknown module: called 其他, with no entry reported.
test.each([
  ['?from=gzgl', '工资管理', [{ action: '进入工资管理模块', from: '首页-工资管理' }]],
  ['?from=toString', '其他', []],
  ['', '其他', []],
])('the module of "%s" is called %s', async (query, name, entered) => {
  const page = await open(ModuleNotInApp, '/guide/moduleNotInApp' + query)
  expect(page.find('h2').text()).toBe(name + '模块')
  expect(sent('/api/user-self/event-report')).toEqual(entered)
  await page.find('[aria-label=返回]').trigger('click')
  // The last report is the one for leaving. `toEqual` takes an undefined `from` and a missing one
  // as the same.
  expect(sent('/api/user-self/event-report').at(-1)).toEqual({ action: `退出${name}模块`, from: undefined })
})

test('the contact page fills up what the server does not tell', async () => {
  // Only the telephone number is answered, so the office hours expected below have to come from
  // the screen itself.
  answers['/api/public/get-info-map'] = { customerservice_400_tel: '400-123-4567' }
  const text = (await open(ContactUs)).text()
  expect(text).toContain('客服电话：400-123-4567')
  expect(text).toContain('（工作日9:00至18:00）')
})

test('only the notices that the company offers can be switched', async () => {
  answers['/app/userself/currentUserInfo'] = signedIn({ isAllowReceiveWxmsg: notices({ shouldInc: '1' }) })
  const page = await open(PrivacySetting)
  expect(page.findAll('.van-switch').map((row) => row.attributes('aria-label'))).toEqual(['同意接收应收账到账通知'])

  // This text parses to null instead of an object; the page must then leave out the whole WeChat
  // section.
  answers['/app/userself/currentUserInfo'] = signedIn({ isAllowReceiveWxmsg: 'null' })
  expect((await open(PrivacySetting)).text()).not.toContain('微信通知')
})

test('a refused switch goes back, and meanwhile none takes a tap', async () => {
  answers['/app/userself/currentUserInfo'] = signedIn({ isAllowReceiveWxmsg: notices({ balance: '1', shouldPay: '1' }) })
  const url = '/api/user-self/update-is-agree-receive-wx-msg'
  let refuse = () => {}
  // Stays pending until `refuse` is called. It then resolves to an Error, which the request mock
  // throws, so the second switch can be tapped while the first request is under way.
  answers[url] = new Promise((resolve) => (refuse = () => resolve(refusal('公司已停用'))))
  const page = await open(PrivacySetting)
  const [balance, shouldPay] = page.findAll('.van-switch')

  await balance.trigger('click')
  expect(balance.attributes('aria-checked')).toBe('true')
  await shouldPay.trigger('click')
  // Two taps, one request. It carries all three settings, with just the balance changed from 0 to
  // 1.
  expect(sent(url)).toEqual([{ companyId: 3, balance: '1', shouldInc: '0', shouldPay: '0' }])

  refuse()
  await flushPromises()
  // The switch had already turned on before the answer came, so the refusal has to turn it back.
  expect(balance.attributes('aria-checked')).toBe('false')
  expect(showDialog).toHaveBeenCalledWith({ title: '设置失败', message: '公司已停用' })
})

// The third case types 17 characters and expects the first 16 to be saved, as `maxLength` is 16.
// 陈晓 is already the user's name, so the dialog closes without a request. A refused name is sent,
// but the dialog stays open.
test.each([
  { typed: '', error: '不能为空' },
  { typed: '王.小明', error: '输入值不合法' },
  { typed: '一二三四五六七八九十一二三四五六七', saved: '一二三四五六七八九十一二三四五六', closes: true },
  { typed: '陈晓', closes: true },
  { typed: '王小明', saved: '王小明', refused: refusal('请稍后再试') },
])('renaming to "$typed"', async ({ typed, error, saved, closes = false, refused }) => {
  const url = '/app/userself/ajax/update/info/save'
  answers[url] = refused
  // Puts 陈晓 into the store as the present name, which the case of an unchanged name depends on.
  await useUserStore(pinia).loadUserInfo()
  const dialog = mount(RenameDialog, {
    props: { show: false, label: '姓名', pattern: validateUtil.title, maxLength: 16 },
    global: { plugins: [pinia] },
  })
  await dialog.setProps({ show: true })
  // The dialog is rendered outside the wrapper, so its parts are sought in the document, afresh on
  // each call because the error message appears later.
  const part = (selector: string) => new DOMWrapper(document.querySelector(`[aria-labelledby=修改姓名] ${selector}`))
  await part('input').setValue(typed)
  await part('.van-dialog__confirm').trigger('click')
  await flushPromises()

  // Gives false when there is no message, which matches `error ?? false`.
  expect(part('.van-field__error-message').exists() && part('.van-field__error-message').text()).toBe(error ?? false)
  expect(sent(url)).toEqual(saved ? [{ userName: saved }] : [])
  expect(dialog.emitted('update:show') ?? []).toEqual(closes ? [[false]] : [])
  // Takes the dialog out of the document; otherwise the next case's selector could find this one.
  dialog.unmount()
})
