/*
 * Drives the real router through addresses in a memory history and checks which screen, address,
 * title and side effects come out. Requests, dialogs and most screens are mocked, while the route
 * table, the guards and the user store are the real ones. What `request` answers decides who is
 * signed in. Before each test it answers 401, so a test for a signed-in user must set another
 * answer before its first navigation.
 */
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { showConfirmDialog, showToast } from 'vant'
import { beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory } from 'vue-router'
import { getSubjectId, request } from '@/api/request'
import { useUserStore } from '@/store/session/user'
import { CodeMissing } from './code'
import { createAppRouter } from './router'
import { redirects, routeTable, routeTo, type Place } from './routeTable'

// `getSubjectId` never settles here, so a guard that awaited it would hang every navigation in
// these tests.
vi.mock('@/api/request', async (original) => ({
  ...(await original<object>()),
  getSubjectId: vi.fn(() => new Promise(() => {})),
  fetchSubjectId: vi.fn(async () => 'a1'),
  request: vi.fn(),
}))

vi.mock('vant', async (original) => ({ ...(await original<object>()), showToast: vi.fn(), showConfirmDialog: vi.fn() }))

// A name that is absent here gets `ModuleNotInApp` from the router, which is enough where only
// names and addresses count.
vi.mock('./screens', () => {
  const screen = { render: () => null }
  return {
    screens: {
      Dashboard: screen,
      ModuleNotInApp: screen,
      RegisterByMobile: () => Promise.reject(new CodeMissing(true)),
    },
  }
})

/**
 * `isSignedIn` only looks for a truthy `userId` in the store, so 7 is enough and 0 would count as
 * signed out.
 */
const signedIn = { code: 200, msg: '', data: { user: { userId: 7 }, sysConfig: {}, currentCompany: {}, companyList: [] } }

/**
 * A failed navigation rejects `push`. That is swallowed, so that tests can look at where the
 * router stayed. Pass a router to navigate on from its current screen; otherwise each call starts
 * a fresh one.
 */
async function open(address: string, router = createAppRouter(createMemoryHistory())) {
  await router.push(address).catch(() => {})
  return router
}

beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  vi.mocked(getSubjectId).mockClear()
  // The reset drops the answer of the test before. A 401 ends `isSignedIn` at once, whereas an
  // error without a status would keep it asking every three seconds.
  vi.mocked(request)
    .mockReset()
    .mockRejectedValue({ response: { status: 401 } })
})

// Open screens keep the address as typed, with its capitals and trailing slash. `/demo/` needs
// something after `demo`, so `/demo` itself asks for a login. The `&` becomes `%26`, or else
// `assetsId` would be a key of the login page instead of a part of `redirect`.
test.each([
  ['/user/login', '/user/login'],
  ['/User/LoginMobile/', '/User/LoginMobile/'],
  ['/debug/index', '/debug/index'],
  ['/demo/whatever', '/demo/whatever'],
  ['/pages/login/license?from=login', '/user/license?from=login'],
  ['/', '/user/login?redirect=/dashboard'],
  ['/my', '/user/login?redirect=/my'],
  ['/demo', '/user/login?redirect=/demo'],
  ['/assets/edit?companyId=1&assetsId=2', '/user/login?redirect=/assets/edit?companyId=1%26assetsId=2'],
])('signed out, %s opens %s', async (address, shown) => {
  expect((await open(address)).currentRoute.value.fullPath).toBe(shown)
})

// Places that lead elsewhere, such as `/salary/report`, move on only after the sign-in check and
// take their query along.
test.each([
  ['/', 'Dashboard', '/dashboard'],
  ['/my', 'MyAccount', '/my/account'],
  ['/baoxiao', 'BaoxiaoMain', '/baoxiao/index'],
  ['/apply', 'ApplyIndex', '/apply/index'],
  ['/baoxiao/cnfk/', 'BaoxiaoCnfk', '/baoxiao/cnfk/'],
  ['/salary/report?companyId=1', 'SalaryReportStat', '/salary/report/stat?companyId=1'],
  ['/dept/detail?dmDeptId=1', 'DeptDetail', '/dept/detail?dmDeptId=1'],
  ['/no/such/screen', 'NotFoundPage', '/no/such/screen'],
])('signed in, %s opens %s', async (address, name, shown) => {
  vi.mocked(request).mockResolvedValue(signedIn)
  const { currentRoute } = await open(address)
  expect(currentRoute.value).toMatchObject({ name, fullPath: shown })
})

test('the user is asked for once, and again after a change that could not be read back', async () => {
  vi.mocked(request).mockResolvedValue(signedIn)
  const router = await open('/dashboard')
  // Counted after the first navigation, so the test holds however many requests one sign-in takes.
  const requests = vi.mocked(request).mock.calls.length
  await open('/assets/index', router)
  expect(request).toHaveBeenCalledTimes(requests)

  // The flag makes the store ask again. The request then fails without a status, but `userId` is
  // still 7, so the navigation goes through.
  useUserStore().outdated = true
  vi.mocked(request).mockRejectedValue(new Error('no network'))
  await open('/dashboard', router)
  expect(vi.mocked(request).mock.calls.length).toBeGreaterThan(requests)
  expect(router.currentRoute.value.name).toBe('Dashboard')
})

test('while the server doesn’t answer the screen waits, and then it opens by itself', async () => {
  vi.useFakeTimers()
  vi.mocked(request).mockRejectedValue(new Error('no network'))
  const opening = open('/assets/index')
  // Attempts come at 0, 3000 and 6000 ms and all fail. The next one is due at 9000, within the
  // further 3000 ms below, and finds the new answer.
  await vi.advanceTimersByTimeAsync(7000)
  expect(showToast).toHaveBeenLastCalledWith('连不上服务器，连上后会自动继续。')
  vi.mocked(request).mockResolvedValue(signedIn)
  await vi.advanceTimersByTimeAsync(3000)
  vi.useRealTimers()
  expect((await opening).currentRoute.value.fullPath).toBe('/assets/index')
})

test('a step back leads to a screen that was shown before the page was loaded anew; without one, home', async () => {
  vi.mocked(request).mockResolvedValue(signedIn)
  const history = createMemoryHistory()
  // Entries written before the router exists stand for those a reloaded page finds. The router's
  // first navigation replaces the current entry, so the assets screen stays one step back.
  history.push('/assets/index')
  history.push('/dashboard')
  const router = await open('/dashboard', createAppRouter(history))
  // `router.back` steps back only if this is set, and otherwise goes to `/`. The memory history
  // does not fill it in.
  history.state.back = '/assets/index'
  router.back()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('AssetsMain'))

  router.back()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('Dashboard'))
})

test('every navigation sets the title and sees to the subject id without waiting for it', async () => {
  await open('/user/forget-password')
  expect(document.title).toBe('忘记密码')
  // Once, because this address is not redirected: the guard runs anew for each redirect.
  expect(getSubjectId).toHaveBeenCalledOnce()
})

test('a screen that is gone from the server opens with the app loaded anew, when its reader wants it', async () => {
  const assign = vi.spyOn(location, 'assign').mockImplementation(() => {})
  vi.mocked(showConfirmDialog).mockRejectedValueOnce('cancel').mockResolvedValueOnce('confirm')
  // The login page is opened first, as the offer to load again is made only when there is a screen
  // to stay on.
  const router = await open('/user/register?mobile=1', await open('/user/login'))
  await flushPromises()
  expect(assign).not.toHaveBeenCalled()
  await open('/user/register?mobile=2', router)
  await flushPromises()
  // Only the second attempt, which was confirmed, loads the page, and with its full address. The
  // failed navigation leaves the login page current.
  expect(assign.mock.calls).toEqual([['/user/register?mobile=2']])
  expect(router.currentRoute.value.name).toBe('LoginLanding')
})

test('without any screen to stay on the page itself is told', async () => {
  const unreached = vi.fn()
  addEventListener('unreached', unreached)
  // A fresh router has no matched screen yet, so the same failure raises the event instead of a
  // dialog.
  await open('/user/register?from=login')
  expect(unreached).toHaveBeenCalledOnce()
})

test('screens stand in their layout, tabs in their screen, and a module without a screen is named', () => {
  const router = createAppRouter(createMemoryHistory())
  const frames = (path: string) => router.resolve(path).matched.map(({ path, name }) => name ?? path)
  expect(frames('/dashboard')).toEqual(['basic', 'Dashboard'])
  expect(frames('/dept/detail/rjz')).toEqual(['blank', 'DeptDetail', 'DeptDetailRjz'])
  // Both layouts have the path `/`, so the records themselves are compared.
  expect(router.resolve('/dashboard').matched[0]).not.toBe(router.resolve('/assets/index').matched[0])
  expect(router.resolve('/assets/index').matched[1].props).toEqual({ default: { module: '固定资产' } })
})

test('the status bar has the colour of the screen that is shown', async () => {
  const setStatusBarColor = vi.fn()
  vi.stubGlobal('phoneShell', { on() {}, setStatusBarColor })
  const router = createAppRouter(createMemoryHistory())
  for (const path of ['/user/login', '/user/license', '/user/license?from=login', '/user/login-by-wechat-bind-mobile'])
    await open(path, router)
  await flushPromises()
  // Four navigations give three colours: the second license address has the same route name as the
  // first, so nothing is set again.
  expect(setStatusBarColor.mock.calls).toEqual([['#020c99'], ['#f8f8f8'], ['#0787f5']])
})

test('no two screens share a path', () => {
  // Routes match without regard to case, so `/a` and `/A` would collide. Whatever is not at its
  // first index is a repeat, and the failure lists it.
  const paths = [...Object.values(routeTable).map(({ path }) => path), ...Object.keys(redirects)].map((path) => path.toLowerCase())
  expect(paths.filter((path, index) => paths.indexOf(path) !== index)).toEqual([])
})

test('a location has the keys that its screen needs', () => {
  const router = createAppRouter(createMemoryHistory())
  expect(router.resolve(routeTo('AssetsEdit', { companyId: 1, assetsId: 2 })).fullPath).toBe('/assets/edit?companyId=1&assetsId=2')
  // @ts-expect-error `assetsId` is missing
  routeTo('AssetsEdit', { companyId: 1 })
  // @ts-expect-error no screen has this name
  routeTo('AssetEdit')
})

test('every address has a screen of its own, or leads to one', async () => {
  // The real map is needed, since the mocked one lacks nearly every name. Looking up a key loads
  // no screen.
  const { screens } = await vi.importActual<typeof import('./screens')>('./screens')
  const places = Object.entries<Place>(routeTable)
  expect(places.filter(([name, { leadsTo }]) => !leadsTo && !(name in screens))).toEqual([])
})
