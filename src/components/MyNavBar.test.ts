/*
 * Mounts the bar on a real browser history with the app's own route names, and checks its back
 * arrow, menus and icons. `mountBar` visits the screens before mounting, since the back arrow
 * depends on whether there is a way back. Menu entries are looked up in the whole document and may
 * take a moment to appear.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createRouter, createWebHistory } from 'vue-router'
import { routeTable } from '@/app/routeTable'
import { useUserStore } from '@/store/session/user'
import MyNavBar from './MyNavBar.vue'

const screen = { render: () => null }
// Bars left mounted could leave their menu entries in the document for the next test to find.
enableAutoUnmount(afterEach)

async function mountBar(props = {}, ...visited: string[]) {
  // The routers here share one `window.history`; with its state emptied, a new router treats its
  // first screen as having nothing before it.
  history.replaceState(null, '')
  const children = Object.entries(routeTable).map(([name, { path }]) => ({ name, path, component: screen }))
  const router = createRouter({ history: createWebHistory(), routes: [{ path: '/', component: screen, children }] })
  // The first address replaces the current entry and the others are pushed, so a single address
  // acts as a deep link.
  await router.replace(visited.shift() ?? '/assets/index')
  for (const path of visited) await router.push(path)
  const bar = mount(MyNavBar, { props, global: { plugins: [router] } })
  await flushPromises()
  return { router, bar }
}

/**
 * Throwing makes `waitFor` try again until the entry is there.
 */
const menuItem = (text: string) =>
  vi.waitFor(() => {
    const item = [...document.querySelectorAll<HTMLElement>('[role=menuitem]')].find(({ textContent }) => textContent === text)
    if (!item) throw new Error(`no ${text} in the menu`)
    return item
  })

beforeEach(() => {
  setActivePinia(createPinia())
  // The load fails throughout: the quick menu must still offer its 18 entries.
  vi.spyOn(useUserStore(), 'powerMenuLoad').mockRejectedValue(new Error('signed out'))
})

test('the back arrow has a meaning of its own only where there is a way back', async () => {
  const backClick = vi.fn()
  const deepLinked = await mountBar({ backClick }, '/assets/index')
  const back = vi.spyOn(deepLinked.router, 'back')
  // With no screen before this one, the bar calls `router.back` and leaves `backClick` alone.
  await deepLinked.bar.get('[aria-label=返回]').trigger('click')
  expect(back).toHaveBeenCalledOnce()
  expect(backClick).not.toHaveBeenCalled()

  const own = await mountBar({ backClick }, '/assets/index', '/assets/edit')
  await own.bar.get('[aria-label=返回]').trigger('click')
  expect(backClick).toHaveBeenCalledOnce()

  const plain = await mountBar({}, '/assets/index', '/assets/edit')
  await plain.bar.get('[aria-label=返回]').trigger('click')
  await vi.waitFor(() => expect(plain.router.currentRoute.value.path).toBe('/assets/index'))
})

test('the quick menu opens a module without the filters of the last one', async () => {
  const { router, bar } = await mountBar()
  const clear = vi.spyOn(useUserStore(), 'clearTemporaryStore')
  await bar.get('[aria-label=菜单]').trigger('click')
  expect(bar.emitted('moreClick')).toHaveLength(1)
  const cell = await menuItem('日记账')
  expect(document.querySelectorAll('[role=menuitem]')).toHaveLength(18)
  cell.click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('AccountBalanceIndex'))
  expect(clear).toHaveBeenCalledOnce()

  // Chosen again, the module shown stays as it is.
  ;(await menuItem('日记账')).click()
  expect(clear).toHaveBeenCalledOnce()
})

test('the add icon offers its entries, or only reports the tap', async () => {
  const { bar } = await mountBar({ showAdd: true })
  await bar.get('[aria-label=新增]').trigger('click')
  expect(bar.emitted('addClick')).toHaveLength(1)

  const plusMenus = [{ text: '手工录入' }, { text: '从订单生成' }]
  await bar.setProps({ plusMenus })
  await flushPromises()
  await bar.get('[aria-label=新增]').trigger('click')
  ;(await menuItem('从订单生成')).click()
  // The event carries the entry and its place, counted from 0; `addClick` comes with both taps,
  // with a menu or without.
  expect(bar.emitted('plusMenuClick')).toEqual([[plusMenus[1], 1]])
  expect(bar.emitted('addClick')).toHaveLength(2)
})

test('there are icons for what the screen offers only', async () => {
  const { bar } = await mountBar()
  const icons = () => bar.findAll('header button').map((icon) => icon.attributes('aria-label'))
  expect(icons()).toEqual(['返回', '菜单', '查询'])
  const menus = [{ text: '刷新' }]
  // `menus` adds an icon, and the two flags take away one each.
  await bar.setProps({ menus, showSearch: false, showMore: false })
  await flushPromises()
  expect(icons()).toEqual(['返回', '更多操作'])

  await bar.get('[aria-label=更多操作]').trigger('click')
  ;(await menuItem('刷新')).click()
  expect(bar.emitted('menuItemClick')).toEqual([[menus[0], 0]])
})
