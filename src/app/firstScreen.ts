import { fetchScreen } from './areaScreens'
import { routeTable, type Place, type RouteName } from './routeTable'

/** Unknown where the address has variable parts. */
export function firstScreen(address: string) {
  const [asked] = address.split(/[?#]/)
  const places = Object.entries(routeTable) as [RouteName, Place][]
  return places.find(([, { path, within }]) => path === asked && !within)?.[0]
}

// Its code comes while the app's own is still being read.
const first = firstScreen(location.pathname)
if (first) fetchScreen(first)
