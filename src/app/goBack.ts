import { useRouter, type LocationQueryRaw, type Router } from 'vue-router'
import { routeTable, type RouteName } from './routeTable'

/** One step back; from the screen that the app was opened with, home. */
export const goBack = (router: Router) => (router.options.history.state.back ? router.back() : router.push('/'))

/**
 * Forms lead to the list of what they make, and the list doesn't lead back into them. Whoever came from one of the `others` goes
 * back there.
 */
export function useWayTo(list: RouteName, query?: LocationQueryRaw, others: readonly RouteName[] = []) {
  const router = useRouter()
  const origins: string[] = [list, ...others].map((name) => routeTable[name].path)
  return () => {
    const [cameFrom] = String(router.options.history.state.back ?? '').split('?')
    return origins.includes(cameFrom) ? router.back() : router.replace({ name: list, query })
  }
}
