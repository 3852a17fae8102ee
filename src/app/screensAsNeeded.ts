import type { RouteLocationNormalizedLoaded, RouteLocationRaw, Router } from 'vue-router'
import { firstScreen } from './firstScreen'
import { routeTable, type Place, type RouteName } from './routeTable'

const names = Object.keys(routeTable) as RouteName[]

/** Two hundred screens take a slow phone a while to add: the router learns of each when it is first asked for. */
export function addAsNeeded(router: Router, addScreen: (name: RouteName) => void) {
  const left = new Set(names)

  function add(name: RouteName) {
    if (!left.delete(name)) return
    const { within } = routeTable[name] as Place
    if (within) add(within as RouteName)
    addScreen(name)
  }

  /** An address with variable parts could be any screen's. */
  function prepare<Location extends RouteLocationRaw>(to: Location) {
    const known =
      typeof to === 'object' && 'name' in to ? (to.name as RouteName) : firstScreen(typeof to === 'string' ? to : (to.path ?? ''))
    if (known) add(known)
    else left.forEach(add)
    return to
  }

  const { push, replace, resolve } = router
  router.push = (to) => push(prepare(to))
  router.replace = (to) => replace(prepare(to))
  router.resolve = ((to: RouteLocationRaw, from?: RouteLocationNormalizedLoaded) => resolve(prepare(to), from)) as Router['resolve']
  // The router hears of a step back after this.
  router.options.history.listen(prepare)
  return prepare
}
