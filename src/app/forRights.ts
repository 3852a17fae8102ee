import { defineComponent, h, type Component } from 'vue'
import { useRoute, type LocationQueryRaw } from 'vue-router'
import NoRight from '@/components/NoRight.vue'
import { useUserStore } from '@/store/session/user'
import { rightsFor, routeTable, type Destination, type Place, type RouteName } from './routeTable'

/** Whether the user may use a screen. Without that, what leads there is grey or not shown. */
export const mayGo = (to: Destination) => useUserStore().hasPermissionAny(...rightsFor(to))
export const mayOpen = (name: RouteName, query?: LocationQueryRaw) => mayGo({ name, query })

/** An entry of a menu, or something else to tap. */
export interface Leading {
  /** The screen that it leads to. */
  to?: Destination
  /** Done in place of going there at once. */
  act?: (...told: never[]) => unknown
}

/** Without those that lead where the user may not go. */
export const offered = <Entry extends Leading>(entries: readonly Entry[]) => entries.filter(({ to }) => !to || mayGo(to))

type Load = () => Promise<Component | { default: Component }>

/** The screen, or in its place that the member may not use it: some menus offer everything to everybody. */
export const forRights = (name: RouteName, load: Load) => async () => {
  const loaded = await load()
  const screen = 'default' in loaded ? loaded.default : loaded
  const { title, called = title } = routeTable[name] as Place
  return defineComponent(() => {
    const { query } = useRoute()
    return () => (mayOpen(name, query) ? h(screen) : h(NoRight, { title: called }))
  })
}
