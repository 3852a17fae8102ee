import type { RouteRecordRaw } from 'vue-router'
import type { RouteName } from './routeTable'

/** What an area's `routes.ts` exports: the components of its screens, loaded when they are first shown. */
export type Screens = Partial<Record<RouteName, NonNullable<RouteRecordRaw['component']>>>

const areas = import.meta.glob<Record<string, Screens>>('../views/*/routes.ts', { eager: true })

export const screens: Screens = Object.assign({}, ...Object.values(areas).flatMap((area) => Object.values(area)))
