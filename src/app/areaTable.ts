import type { RouteRecordRaw } from 'vue-router'
import type { RouteName } from './routeTable'

/** What an area's `routes.ts` exports: the components of its screens, loaded when they are first shown. */
export type Screens = Partial<Record<RouteName, NonNullable<RouteRecordRaw['component']>>>
