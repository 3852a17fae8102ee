import { nextTick } from 'vue'
import type { RouteLocation, Router } from 'vue-router'
import { leadsBack } from './arrival'
import { routeTable, type Place, type RouteName } from './routeTable'

const hasTabBar = ({ name }: RouteLocation) => (routeTable[name as RouteName] as Place).layout === 'basic'

/**
 * A screen slides in over the one before it, and off it again on the way back. The browser moves pictures of the two:
 * their scroll positions and fixed bars stay as they are. One that can't do so shows the next screen at once.
 */
export function installSlides(router: Router) {
  if (!('startViewTransition' in document) || !('hasUAVisualTransition' in PopStateEvent.prototype)) return

  /** A swipe from the edge has moved the screens already. */
  let swiped = false
  window.addEventListener('popstate', ({ hasUAVisualTransition }) => (swiped = hasUAVisualTransition))

  let shown = () => {}
  router.beforeResolve((to, from) => {
    const isNewScreen = from.matched.length > 0 && to.matched[1] !== from.matched[1]
    if (!isNewScreen || (hasTabBar(to) && hasTabBar(from)) || swiped || matchMedia('(prefers-reduced-motion)').matches) return
    document.documentElement.dataset.slide = leadsBack(router) ? 'off' : 'on'
    return new Promise<void>((go) => {
      const { ready } = document.startViewTransition(() => {
        go()
        return new Promise<void>((done) => (shown = done))
      })
      // The next navigation may come before the end of this one.
      ready.catch(() => {})
    })
  })
  router.afterEach(() => {
    swiped = false
    // The router scrolls as soon as the screen is there.
    void nextTick(() => setTimeout(shown))
  })
  router.onError(() => shown())
}
