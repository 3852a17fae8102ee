import { useRouter, type LocationQueryRaw } from 'vue-router'
import { routeTable, type RouteName } from './routeTable'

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
