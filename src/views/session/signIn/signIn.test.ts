/*
 * Walks through signing in, registering and binding a mobile number with the real router and user
 * store, while `request`, the vant dialogs and the target screens are mocked. Requests are
 * answered from `answers` by URL at the moment of the call, so a test can change an answer between
 * two presses. `open` mounts a screen at a path, `fill` and `press` act on it, and `sent` tells
 * what reached the server. The clock is faked, so countdowns move only when a test advances them.
 */
import { flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { showConfirmDialog, showDialog, showToast } from 'vant'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Component } from 'vue'
import { createMemoryHistory } from 'vue-router'
import { request, type RequestRecord } from '@/api/request'
import { createAppRouter } from '@/app/router'
import type { WeChatAnswer } from '@/app/shell'
import { pinia } from '@/store/kit/registry'
import { useUserStore } from '@/store/session/user'
import LoginByWeChatBindMobile from '../LoginByWeChatBindMobile.vue'
import LoginLanding from '../LoginLanding.vue'
import RegisterByMobile from '../RegisterByMobile.vue'
import { showSignInFailure } from './enterApp'

// The rest of the module stays real, including what the failure handling needs from it.
vi.mock('@/api/request', async (original) => ({
  ...(await original<object>()),
  fetchSubjectId: vi.fn(async () => 'a1'),
  getSubjectId: vi.fn(async () => 'a1'),
  request: vi.fn(),
}))
// Any screen name yields an empty component, so the router can go to `/dashboard` without loading
// the real screen.
vi.mock('@/app/screens', () => ({ screens: new Proxy({}, { get: () => ({ render: () => null }) }) }))
// `showConfirmDialog` has no answer of its own; a test that reaches it says for each press whether
// the user agrees.
vi.mock('vant', async (original) => ({
  ...(await original<object>()),
  showConfirmDialog: vi.fn(),
  showDialog: vi.fn(async () => {}),
  showToast: vi.fn(),
}))

const register = '/app/index/ajax/register/save'
const registerSms = '/app/index/ajax/random/mobile/register'
const anySms = '/app/index/ajax/random/mobile/auto'
const bind = '/app/userself/auto-bind-mobile-or-merge-user'

let answers: Record<string, unknown>
/**
 * Payloads sent to one URL, oldest first.
 */
const sent = (url: string) =>
  vi
    .mocked(request)
    .mock.calls.map(([record]) => record)
    .filter((record) => record.url === url)
    .map(({ data }) => data)

beforeEach(() => {
  // Only the interval functions and Date are faked, which is what the countdown uses. The other
  // timers stay real so that `flushPromises` can still settle.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] })
  localStorage.setItem('_ACCEPT_LICENSE', 'true')
  answers = { '/app/userself/currentUserInfo': { user: { userId: 7 }, sysConfig: {}, currentCompany: {}, companyList: [] } }
  vi.mocked(request)
    .mockReset()
    .mockImplementation(async ({ url }: RequestRecord) => {
      // An Error stands for a refused request; a URL without an answer succeeds with undefined
      // data.
      if (answers[url] instanceof Error) throw answers[url]
      return { code: 200, msg: '', data: answers[url] }
    })
  vi.mocked(showDialog).mockClear()
  vi.mocked(showToast).mockClear()
  vi.mocked(showConfirmDialog).mockReset()
})

afterEach(() => {
  vi.useRealTimers()
  // The WeChat test puts a shell on `window`; left there, it would be seen by the tests after it.
  delete window.phoneShell
  localStorage.clear()
})

async function open(screen: Component, path: string) {
  const router = createAppRouter(createMemoryHistory())
  await router.push(path)
  // Attached to the document because a click on a submit button submits its form only while the
  // form is connected.
  const page = mount(screen, { global: { plugins: [pinia, router] }, attachTo: document.body })
  await flushPromises()
  return { page, router }
}

/**
 * Fields are found by name. One that isn't on the page makes `setValue` throw, so filling also
 * proves that the field is there.
 */
const fill = (page: VueWrapper, values: Record<string, string>) =>
  Promise.all(Object.entries(values).map(([name, value]) => page.find(`input[name="${name}"]`).setValue(value)))

/**
 * Presses the first button whose text contains the words. If there is none, nothing happens, and
 * only the expectations that follow can show it.
 */
async function press(page: VueWrapper, text: string) {
  await page
    .findAll('button')
    .find((button) => button.text().includes(text))
    ?.trigger('click')
  await flushPromises()
}

const secrets = { password: 'lvcha27', password1: 'lvcha27' }

// Time stands still between the steps here, so the second number's countdown starts at the same
// instant as the first one's.
test('a number gets one code a minute, another number its own at once', async () => {
  const { page } = await open(LoginByWeChatBindMobile, '/user/login-by-wechat-bind-mobile?type=3&mobile=13800000001')
  await fill(page, { randomImgCode: '1234' })
  await press(page, '下一步')
  expect(page.text()).toContain('60 秒后可重发')
  await fill(page, { smsCode: '999999' })

  // Going back and on with the same number must empty the typed code, yet send no second SMS while
  // the wait lasts.
  await press(page, '返回上一步')
  await press(page, '下一步')
  expect(page.find<HTMLInputElement>('input[name="smsCode"]').element.value).toBe('')
  expect(sent(registerSms)).toHaveLength(1)

  await press(page, '返回上一步')
  // The running wait belongs to the first number, so this one is sent its code at once.
  await fill(page, { mobile: '13800000002' })
  await press(page, '下一步')
  expect(sent(registerSms)).toMatchObject([{ mobile: '13800000001' }, { mobile: '13800000002' }])

  // 60 seconds less 51 leaves 9, shown with two digits as 09. Another 9 seconds bring it to zero,
  // and the resend makes the third request.
  vi.advanceTimersByTime(51_000)
  await flushPromises()
  expect(page.text()).toContain('09 秒后可重发')
  vi.advanceTimersByTime(9_000)
  await flushPromises()
  await press(page, '重发验证码')
  expect(sent(registerSms)).toHaveLength(3)
})

// The step for the SMS code may open only once a code was sent; until then the number stays open
// to correction.
test('a refused code leaves the number to be corrected', async () => {
  answers[registerSms] = new Error('该手机号已经注册')
  const { page } = await open(LoginByWeChatBindMobile, '/user/login-by-wechat-bind-mobile?type=3&mobile=13800000001')
  await fill(page, { randomImgCode: '1234' })
  await press(page, '下一步')
  expect(showDialog).toHaveBeenCalledWith({ title: '', message: '该手机号已经注册' })
  expect(page.find('input[name="smsCode"]').exists()).toBe(false)

  // Lifts the refusal. The picture code is not filled in again, so it must have been kept, and no
  // wait may block the second press.
  answers[registerSms] = undefined
  await press(page, '下一步')
  expect(page.find('input[name="smsCode"]').exists()).toBe(true)
})

// For an existing user the form asks for no name, and the WeChat name 晓晓 from the query is sent. A
// new user types 陈晓, which takes its place.
test.each([
  { userExists: true, fields: secrets, userName: '晓晓' },
  { userExists: false, fields: { ...secrets, userName: '陈晓' }, userName: '陈晓' },
])('a WeChat account joins a number whose user exists: $userExists', async ({ userExists, fields, userName }) => {
  // The answer to the SMS request is what tells the page whether the number has a user, and so
  // whether to ask for a name.
  answers[anySms] = { userExists }
  const { page, router } = await open(LoginByWeChatBindMobile, '/user/login-by-wechat-bind-mobile?unionId=u1&unionName=晓晓')
  await fill(page, { mobile: '13800000001', randomImgCode: '1234' })
  await press(page, '下一步')
  await fill(page, { smsCode: '999999' })
  await press(page, '下一步')
  expect(page.find('input[name="userName"]').exists()).toBe(!userExists)
  await fill(page, fields)
  await press(page, '确定注册')
  expect(sent('/api/user-login/auto-register-login-by-wx-unionId-and-mobile')).toEqual([
    { unionId: 'u1', mobile: '13800000001', mobileCode: '999999', userName, password: 'lvcha27', fromMsg: 'APP-bln' },
  ])
  // The navigation may end later than the flush after the press, so the path is polled.
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/dashboard'))
})

test('a user without a number is merged with its owner only when they say so', async () => {
  answers[anySms] = { userExists: true }
  const { page, router } = await open(LoginByWeChatBindMobile, '/user/login-by-wechat-bind-mobile?type=2')
  await fill(page, { mobile: '13800000001', randomImgCode: '1234' })
  await press(page, '下一步')
  await fill(page, { smsCode: '999999' })

  // Vant rejects the dialog's promise when the user cancels; nothing may be sent then.
  vi.mocked(showConfirmDialog).mockRejectedValueOnce('cancel')
  await press(page, '下一步')
  expect(sent(bind)).toEqual([])

  vi.mocked(showConfirmDialog).mockResolvedValueOnce('confirm')
  // The same step can be confirmed again without asking for another code.
  await press(page, '下一步')
  // No password is asked for in a merge; `toEqual` accepts the key as undefined or missing.
  expect(sent(bind)).toEqual([{ mobile: '13800000001', mobileCode: '999999', password: undefined }])
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/dashboard'))
})

test('where a new user comes from is told with the registration', async () => {
  const { page } = await open(RegisterByMobile, '/user/register')
  const choose = (channel: string) => press(page, channel)
  const confirm = () => page.find('.van-dialog__confirm').trigger('click').then(flushPromises)
  const submit = () => page.find('form').trigger('submit').then(flushPromises)
  await fill(page, { mobile: '13800000001', randomImgCode: '1234', smsCode: '999999', ...secrets })
  // The refusal stays in place for all three submissions, which keeps the page open so that the
  // same form can be sent again.
  answers[register] = new Error('请稍后再试')
  await submit()

  await choose('百度搜索')
  // The space makes this invalid, so confirming shows the hint and leaves the dialog open for the
  // corrected words.
  await page.find('.van-dialog input').setValue('记账 软件')
  await confirm()
  expect(page.find('.van-dialog').text()).toContain('允许30个以内的中英文字符')
  await page.find('.van-dialog input').setValue('记账软件')
  await confirm()
  await submit()

  // The words typed for the first channel stay and are joined to the second: 知乎-记账软件.
  await choose('知乎')
  await fill(page, { inviteCode: 'B7' })
  await submit()
  expect(sent(register)).toMatchObject([
    { fromMsg: 'APP', inviteCode: undefined },
    { fromMsg: '百度搜索-记账软件', inviteCode: undefined },
    { fromMsg: '知乎-记账软件', inviteCode: 'B7' },
  ])
})

// Each case ends either in a dialog or in the error's own process, not in both. The first has its
// code as the text '400', which must count like the number. Without a response there is no code to
// go by, and the general message is shown.
test.each([
  { what: 'a refusal', response: { status: 400, data: { code: '400', msg: '密码不正确' } }, told: { title: '', message: '密码不正确' } },
  { what: 'an ended session', response: { status: 401, data: { code: 401, msg: '未登录' } }, reported: true },
  { what: 'a broken server', response: { status: 500, data: { code: 500, msg: '' } }, reported: true },
  { what: 'no answer', response: undefined, told: { title: '', message: '没有收到服务器的答复，请核对后再试。' } },
])('signing in meets $what', ({ response, told, reported = false }) => {
  const globalErrorProcess = vi.fn(async () => {})
  showSignInFailure({ isRequestError: true, response, globalErrorProcess })
  // One call with one argument when something is told, otherwise no call at all.
  expect(vi.mocked(showDialog).mock.calls).toEqual(told ? [[told]] : [])
  expect(globalErrorProcess).toHaveBeenCalledTimes(reported ? 1 : 0)
})

// The first answer has a `unionId` and no user id, so the account must go on to bind a number. The
// second has a user, who enters the app and is counted; null is what `getItem` gives for a key
// never set.
test.each([
  {
    data: { unionId: 'u1', userInfo: { nickname: '晓晓' } },
    shown: '/user/login-by-wechat-bind-mobile?type=1&unionId=u1&unionName=晓晓',
    count: null,
  },
  { data: { userInfo: { userId: 7 } }, shown: '/dashboard', count: '1' },
])('WeChat signs in to $shown', async ({ data, shown, count }) => {
  // Replaced by the page's own listener when it registers, so calling `answer` plays the part of
  // WeChat.
  let answer: (given: WeChatAnswer) => void = () => {}
  const onAnswer = vi.fn((listener: typeof answer) => (answer = listener))
  window.phoneShell = { on: vi.fn(), weChat: { onAnswer, sendAuthRequest: vi.fn(), openMiniProgram: vi.fn() } }
  answers['/api/user-login/login-by-wx-code'] = data
  const { page, router } = await open(LoginLanding, '/user/login')
  // Opening the page alone must not register a listener; that waits for the button.
  expect(onAnswer).not.toHaveBeenCalled()

  await page.find('input[type="checkbox"]').setValue(true)
  await press(page, '微信登录')
  // A cancelled attempt shows a toast and must leave the button usable. It also sends nothing, as
  // the single request with `c1` below proves.
  answer({ pluginType: 'Auth', errCode: -4 })
  expect(showToast).toHaveBeenCalledWith('用户取消登录')

  await press(page, '微信登录')
  answer({ pluginType: 'Auth', errCode: 0, code: 'c1' })
  await flushPromises()
  expect(sent('/api/user-login/login-by-wx-code')).toEqual([{ code: 'c1', fromApp: 'bln' }])
  // The route holds 晓晓 percent-encoded, so it is decoded before comparing.
  await vi.waitFor(() => expect(decodeURI(router.currentRoute.value.fullPath)).toBe(shown))
  expect(localStorage.getItem('WX_LOGIN_COUNT_7')).toBe(count)
  expect(useUserStore().userInfo.userId).toBe(count ? 7 : undefined)
})
