/*
 * Exercises the bridge to WeChat with a fake SDK whose `answer` calls the listener that the plugin
 * registered on installing. Requests and answers are separate there, so the tests send them in
 * varying order to see which callback gets which.
 */
import { expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import type { WeChatAnswer, WeChatSdk } from './shell'
import { useWeChat, weChatPlugin } from './weChat'

const toast = vi.hoisted(() => vi.fn())
vi.mock('vant', () => ({ showFailToast: toast, showToast: vi.fn() }))

function install(weChat?: WeChatSdk) {
  window.phoneShell = { on: vi.fn(), weChat }
  return createApp({}).use(weChatPlugin).config.globalProperties.$weChat
}

function fakeSdk() {
  let listener: (answer: WeChatAnswer) => void = () => {}
  return {
    onAnswer: (given: typeof listener) => void (listener = given),
    sendAuthRequest: vi.fn<WeChatSdk['sendAuthRequest']>(),
    openMiniProgram: vi.fn(),
    answer: (errCode: number, pluginType = 'Auth') => listener({ pluginType, errCode, code: 'c1' }),
  }
}

test('without WeChat its buttons say that they need the phone', () => {
  expect(install()).toBeUndefined()
  const refused = vi.fn()
  // Outside a component there is no current instance, so `useWeChat` returns `noWeChat`.
  useWeChat().auth(vi.fn(), refused)
  expect(refused).toHaveBeenCalledExactlyOnceWith('请在手机上的簿朗通App中使用微信功能')
})

test('an answer reaches the callback it belongs to, once', () => {
  const sdk = fakeSdk()
  const weChat = install(sdk)
  const [early, granted, refused] = [vi.fn(), vi.fn(), vi.fn()]
  weChat?.auth(early, early)
  // The second request replaces both callbacks of the first.
  weChat?.auth(granted, refused)
  expect(sdk.sendAuthRequest.mock.lastCall?.[0]).toEqual({ scope: 'snsapi_userinfo', state: expect.stringMatching(/^\d{13}$/) })

  sdk.answer(0, 'Share')
  // -1 is not among the known refusals: it calls nothing and leaves both callbacks waiting.
  sdk.answer(-1)
  expect(granted).not.toHaveBeenCalled()
  sdk.answer(0)
  sdk.answer(0)
  expect(granted).toHaveBeenCalledExactlyOnceWith({ pluginType: 'Auth', errCode: 0, code: 'c1' })
  // Success cleared only its own callback, so -4 still finds `refused` and uses it up; -6 then
  // finds none.
  sdk.answer(-4)
  sdk.answer(-6)
  expect(refused).toHaveBeenCalledExactlyOnceWith('用户取消登录')
  weChat?.auth(granted, refused)
  sdk.answer(-6)
  expect(refused).toHaveBeenLastCalledWith('AppId签名错误')
  expect(early).not.toHaveBeenCalled()
})

test.each([
  [{ msg: '未安装微信' }, '未安装微信'],
  [undefined, '登录失败'],
])('a request that WeChat rejects with %j says so', (error, message) => {
  const sdk = fakeSdk()
  // An error of the request itself goes to a toast, not to `onFailure`.
  sdk.sendAuthRequest.mockImplementation((_, onError) => onError(error))
  install(sdk)?.auth(vi.fn(), vi.fn())
  expect(toast).toHaveBeenLastCalledWith(message)
})
