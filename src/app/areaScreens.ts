import type { RouteName } from './routeTable'
import type { Screens } from './areaTable'
import { whenIdle } from './whenIdle'

/** All but those of the session: some of these come with the app itself. */
const areas = import.meta.glob<Record<string, Screens>>(['../views/*/routes.ts', '!../views/session/routes.ts'], { eager: true })

export const areaScreens: Screens = Object.assign({}, ...Object.values(areas).flatMap((area) => Object.values(area)))

/** The code of a screen, on its way before the screen is asked for. Should it fail, the navigation tells. */
export function fetchScreen(name: RouteName) {
  const load = areaScreens[name] as (() => Promise<unknown>) | object | undefined
  if (typeof load === 'function') load().catch(() => {})
}

/** While the user reads, the code of the screens that are likely to follow comes. */
export const fetchNext = (...names: RouteName[]) => whenIdle(() => names.forEach(fetchScreen))
