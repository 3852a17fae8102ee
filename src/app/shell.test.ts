/*
 * Plays the native side of the phone by hand: a fake `phoneShell` stores the listeners that the
 * shell code registers, and the tests call them. Order matters: the fake must be on `window`
 * before anything is installed, and `ready` has to fire before `resume` or `backButton` has a
 * listener. Real routers on a memory history show where an event leads.
 */
import { mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp, defineComponent, effectScope } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { fetchSubjectId } from '@/api/request'
import { useCover } from './covers'
import { deepLinkPath, installBackButton, shellPlugin, useStatusBarColor, type PhoneShell } from './shell'

// The rejection checks that the `resume` listener swallows a failure: left uncaught, it would fail
// the run.
vi.mock('@/api/request', () => ({ fetchSubjectId: vi.fn(() => Promise.reject(new Error('no network'))) }))

const toast = vi.hoisted(() => vi.fn())
vi.mock('vant', () => ({ showToast: toast }))

const screen = { render: () => null }
/**
 * `/before` goes in first, so that a step back has somewhere to land.
 */
const routerAt = async (path: string) => {
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/:path(.*)*', component: screen }] })
  await router.push('/before')
  await router.push(path)
  return router
}

const listeners = new Map<string, (event?: Event) => void>()
const phone = {
  on: (event, listener) => void listeners.set(event, listener),
  exitApp: vi.fn(),
  setStatusBarColor: vi.fn(),
} satisfies PhoneShell
const press = () => listeners.get('backButton')?.(new Event('backButton', { cancelable: true }))

beforeEach(() => {
  vi.clearAllMocks()
  listeners.clear()
  window.phoneShell = phone
})

test.each([
  ['bolangt://', '/dashboard'],
  ['bolangt://a', '/dashboard'],
  ['/', '/dashboard'],
  ['', '/dashboard'],
  [undefined, '/dashboard'],
  ['bolangt://user/login', '/user/login'],
  ['bolangt:///user/login ', '/user/login'],
  ['bolangt://my', '/my'],
  ['dashboard', '/dashboard'],
])('the address %s opens %s', (address, path) => {
  expect(deepLinkPath(address)).toBe(path)
})

test('the phone opens a screen by its address, after its own call has returned', async () => {
  const router = await routerAt('/dashboard')
  createApp(screen).use(shellPlugin, router)
  window.handleOpenURL?.('bolangt://assets/index')
  // `handleOpenURL` navigates from a timer, so nothing has moved yet.
  expect(router.currentRoute.value.path).toBe('/dashboard')
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/assets/index'))
})

test('coming back to the app renews the session, and a failure is nobody’s business', async () => {
  createApp(screen).use(shellPlugin, await routerAt('/dashboard'))
  expect(listeners.has('resume')).toBe(false)
  listeners.get('ready')?.()
  listeners.get('resume')?.()
  expect(fetchSubjectId).toHaveBeenCalledOnce()
})

test('on a first screen the back button leaves the app when it is pressed twice within a second', async () => {
  // Only the clock is faked, and it stands still until it is set.
  vi.useFakeTimers({ toFake: ['Date'] })
  installBackButton(await routerAt('/dashboard'))
  listeners.get('ready')?.()

  press()
  expect(toast).toHaveBeenCalledExactlyOnceWith('再按一次退出~')
  // Exactly 1000 ms is not below 1000, so this press counts as a first one again; the next, 999 ms
  // after it, leaves the app.
  vi.setSystemTime(Date.now() + 1000)
  press()
  expect(toast).toHaveBeenCalledTimes(2)
  expect(phone.exitApp).not.toHaveBeenCalled()
  vi.setSystemTime(Date.now() + 999)
  press()
  expect(phone.exitApp).toHaveBeenCalledOnce()
  vi.useRealTimers()
})

test('the back button takes away what covers the screen before it does anything else', async () => {
  installBackButton(await routerAt('/dashboard'))
  listeners.get('ready')?.()
  const close = vi.fn()
  const sheet = effectScope()
  // The cover lasts as long as the scope it was made in; once that stops, a press reaches the
  // toast.
  sheet.run(() => useCover(() => true, close))
  press()
  expect([close.mock.calls.length, toast.mock.calls.length]).toEqual([1, 0])
  sheet.stop()
  press()
  expect([close.mock.calls.length, toast.mock.calls.length]).toEqual([1, 1])
})

test('elsewhere the back button goes back, and the phone does nothing of its own', async () => {
  const router = await routerAt('/my')
  installBackButton(router)
  listeners.get('ready')?.()
  // Made here rather than by `press` so that it can be read afterwards; without `cancelable`,
  // `defaultPrevented` would stay false.
  const event = new Event('backButton', { cancelable: true })
  listeners.get('backButton')?.(event)
  expect(event.defaultPrevented).toBe(true)
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/before'))
  expect(toast).not.toHaveBeenCalled()
})

test('the status bar follows the bar on top, and a browser has none', async () => {
  let colours = {} as ReturnType<typeof useStatusBarColor>
  const List = defineComponent({ setup: () => ((colours = useStatusBarColor()), () => null) })
  const plugins = [[shellPlugin, await routerAt('/')]] as [typeof shellPlugin, ...unknown[]][]
  mount(List, { global: { plugins } })
  colours.handleVanNavBarMounted()
  colours.handleVanNavBarUnMounted()
  // Setup sets the default colour, the light bar's arrival the second, its departure the default
  // again.
  expect(phone.setStatusBarColor.mock.calls).toEqual([['#0787f5'], ['#f8f8f8'], ['#0787f5']])

  delete window.phoneShell
  // Without the plugin `inject` falls back to the module's own function, which does without a
  // phone.
  expect(() => mount(List)).not.toThrow()
})
