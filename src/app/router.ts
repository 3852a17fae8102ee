import { showToast } from 'vant'
import { nextTick } from 'vue'
import { createRouter, createWebHistory, isNavigationFailure, NavigationFailureType, type RouteLocation, type Router } from 'vue-router'
import { getSubjectId, sendAfter, type RequestError } from '@/api/request'
import { useUserStore } from '@/store/session/user'
import { offerAgain } from '@/components/later'
import { watchArrivals } from './arrival'
import BlankLayout from './BlankLayout.vue'
import { installCovers } from './covers'
import { forRights } from './forRights'
import { redirects, routeTable, routeTo, type Place, type RouteName } from './routeTable'
import { screens } from './screens'
import { addAsNeeded } from './screensAsNeeded'
import { setStatusBarColor } from './shell'
import { installSlides } from './slides'

const names = Object.keys(routeTable) as RouteName[]
const placeOf = (name: RouteName): Place => routeTable[name]

/** A screen stands in a layout or, as its tab, in another screen. */
function addScreen(router: Router, name: RouteName) {
  const { path, title, layout = 'blank', within = layout, needs } = placeOf(name)
  const found = screens[name]
  const component = needs && typeof found === 'function' ? forRights(name, found as Parameters<typeof forRights>[1]) : found
  const screen = component ? { component } : { component: screens.ModuleNotInApp!, props: { module: title } }
  router.addRoute(within, { path, name, meta: { title }, ...screen })
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

let asked = 0

/** Whether anybody is signed in only the server knows: it is asked until it answers, or until somebody wants another screen. */
async function isSignedIn(): Promise<boolean> {
  const user = useUserStore()
  for (const turn = ++asked; turn === asked; await pause(3000)) {
    try {
      await user.loadUserInfo(false)
      return Boolean(user.userInfo.userId)
    } catch (error) {
      if ((error as Partial<RequestError>).response?.status === 401) return false
      // Who was signed in a moment ago still is when the network fails.
      if (user.userInfo.userId) return true
    }
    // The page says so itself as long as no screen covers it.
    const splash = document.getElementById('splash')
    if (splash) splash.classList.add('told')
    else showToast('连不上服务器，连上后会自动继续。')
  }
  return false
}

/** The code of a screen comes while the user information is on its way. Should it fail, the navigation tells. */
function preload({ matched }: RouteLocation) {
  for (const { components } of matched) {
    const load = components?.default as (() => Promise<unknown>) | object | undefined
    if (typeof load === 'function') load().catch(() => {})
  }
}

/** The style sheet shows it when it takes longer than a blink. */
const showWaiting = (waiting: boolean) => document.documentElement.classList.toggle('waiting-for-screen', waiting)

/** A page in the background draws none. */
const nextFrame = () =>
  new Promise<void>((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve))
    setTimeout(resolve, 200)
  })

export function createAppRouter(history = createWebHistory()) {
  const router = createRouter({
    history,
    routes: [
      // Before the other layout, which would answer to '/' itself: this one holds the screen `index`.
      { path: '/', name: 'blank', component: BlankLayout, children: [] },
      { path: '/', name: 'basic', component: () => import('./BasicLayout.vue'), children: [] },
      ...Object.entries(redirects).map(([path, redirect]) => ({ path, redirect })),
    ],
    // A screen begins at its top, and whoever comes back finds it where they left it. The tabs of one leave it in its place.
    // The first one stands there already: to scroll it would only make the browser lay it out once more.
    scrollBehavior: (to, from, saved) => to.matched[1] !== from.matched[1] && (saved ?? (from.matched.length > 0 && { top: 0 })),
  })

  const { back } = router
  // The screen that the app was opened with leads home.
  router.back = () => void (history.state.back ? back() : router.push('/'))

  installCovers(router)
  watchArrivals(router)
  installSlides(router)

  const prepare = addAsNeeded(router, (name) => addScreen(router, name))
  prepare(history.location)

  router.beforeEach(async (to) => {
    showWaiting(true)
    const { title, open, leadsTo } = placeOf(to.name as RouteName)
    if (title) document.title = title
    getSubjectId().catch(() => {})
    const mayEnter = open || /^\/demo\//i.test(to.path) || isSignedIn()
    preload(to)
    if (!(await mayEnter)) return prepare(routeTo('LoginLanding', { redirect: to.fullPath }))
    // Only now, so that `redirect` above is the address that was asked for.
    return leadsTo && prepare({ name: names.find((name) => placeOf(name).path === leadsTo), query: to.query })
  })

  router.afterEach(({ path, name }, from, failure) => {
    void sendAfter(nextFrame())
    // By which the style sheet knows the colour of the area.
    if (!failure) document.documentElement.dataset.path = path
    // Once the screen before is gone: what lay over it gives the colour back that it has found.
    if (!failure && name !== from.name) void nextTick(() => setStatusBarColor(placeOf(name as RouteName).statusBar ?? '#f8f8f8'))
    if (!isNavigationFailure(failure, NavigationFailureType.cancelled)) showWaiting(false)
  })

  router.onError((error, to, from) => {
    showWaiting(false)
    // Without a screen to stay on, the page itself tells it.
    if (!from.matched.length) dispatchEvent(new Event('unreached'))
    else void offerAgain('页面', error, () => router.push(to), to.fullPath)
  })

  return router
}
