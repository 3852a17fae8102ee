import { defineComponent, h, type Component } from 'vue'
import { useRoute, type LocationQuery } from 'vue-router'
import NoRight from '@/components/NoRight.vue'
import { useUserStore } from '@/store/session/user'
import { routeTable, type Place, type RouteName } from './routeTable'

/** Whether the user may use a screen. Without that, what leads there is grey or not shown. */
export function mayOpen(name: RouteName, query: Record<string, unknown> = {}) {
  const { needs = [] } = routeTable[name] as Place
  return useUserStore().hasPermissionAny(...(typeof needs === 'function' ? needs(query) : needs))
}

type Load = () => Promise<Component | { default: Component }>

/** The screen, or in its place that the member may not use it: some menus offer everything to everybody. */
export const forRights = (name: RouteName, load: Load) => async () => {
  const loaded = await load()
  const screen = 'default' in loaded ? loaded.default : loaded
  const { title, called = title } = routeTable[name] as Place
  return defineComponent(() => {
    const { query }: { query: LocationQuery } = useRoute()
    return () => (mayOpen(name, query) ? h(screen) : h(NoRight, { title: called }))
  })
}
