/*
 * Runs both layouts under a router in memory and checks what survives a change of route: the
 * layout stays, while the screen within it is made anew. The second test follows the tab bar
 * through a change of style and a tap.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { useUserStore } from '@/store/session/user'
import BasicLayout from './BasicLayout.vue'
import BlankLayout from './BlankLayout.vue'

/**
 * Hoisted because `vi.mock` is moved above the imports, where an ordinary constant would not exist
 * yet.
 */
const checkAppVersion = vi.hoisted(() => vi.fn())
vi.mock('./versionCheck', () => ({ useAppVersionCheck: () => ({ checkAppVersion }) }))

const created = vi.fn()
/**
 * One object serves all routes, so Vue would keep its instance between two of them unless the
 * layout tells them apart.
 */
const screen = { created, render: () => null }

async function open(path: string) {
  setActivePinia(createPinia())
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      {
        path: '/',
        component: BlankLayout,
        children: [
          { path: 'inc', name: 'ShouldIncList', component: screen },
          { path: 'pay', name: 'ShouldPayList', component: screen },
        ],
      },
      {
        path: '/',
        component: BasicLayout,
        children: [
          { path: 'dashboard', name: 'Dashboard', component: screen },
          { path: 'my', name: 'MyAccount', component: screen },
        ],
      },
    ],
  })
  await router.push(path)
  const app = mount(RouterView, { global: { plugins: [router] } })
  await flushPromises()
  return { router, app }
}

test('two routes with one component get a screen each', async () => {
  const { router } = await open('/inc')
  expect(checkAppVersion).toHaveBeenCalledOnce()
  // Forgets the creation for `/inc`, so the count below is that of `/pay` alone.
  created.mockClear()
  await router.push('/pay')
  await flushPromises()
  expect(created).toHaveBeenCalledOnce()
  // Still once after two screens: the layout was not set up again.
  expect(checkAppVersion).toHaveBeenCalledOnce()
})

test('the tabs lead home and to the account, and in a style of its own home opens the menu', async () => {
  const { router, app } = await open('/my')
  const tabs = () => app.findAll('.tab').map((tab) => tab.text() + (tab.classes('active') ? '*' : ''))
  vi.spyOn(useUserStore(), 'powerMenuLoad').mockResolvedValue([])
  useUserStore().userInfo = { json_configJsonSelf: { appStyleId: 'simple' } }
  await flushPromises()
  expect(tabs()).toEqual(['首页', '', '我的*'])

  // The tap must replace the entry in the history, not add one.
  const replace = vi.spyOn(router, 'replace')
  await app.get('.tab').trigger('click')
  await flushPromises()
  expect(replace).toHaveBeenCalledOnce()
  expect(router.currentRoute.value.name).toBe('Dashboard')
  expect(tabs()).toEqual(['菜单*', '', '我的'])

  // Without a style the first tab has its usual name again, without a new visit.
  useUserStore().userInfo = {}
  await flushPromises()
  expect(tabs()).toEqual(['首页*', '', '我的'])
})
