import { defineComponent, h, type Component } from 'vue'
import NoRight from '@/components/NoRight.vue'
import { useUserStore } from '@/store/session/user'
import type { RightCode } from '@/utils/rights'

/** A screen that menus offer to everybody, for members who hold any of these rights. The others are told so. */
export const forRights = (title: string, rights: readonly RightCode[], load: () => Promise<{ default: Component }>) => async () => {
  const { default: screen } = await load()
  const user = useUserStore()
  return defineComponent(() => () => (user.hasPermissionAny(...rights) ? h(screen) : h(NoRight, { title })))
}
