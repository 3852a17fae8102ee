/*
 * Opens the module menu against a real router and user store, and checks which choices navigate
 * and clear the temporary store. The steps build on each other: the first load fails, the company
 * is set afterwards, and the menu is opened anew for each choice.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { useUserStore } from '@/store/session/user'
import MenusPopover from './MenusPopover.vue'

vi.spyOn(window, 'scrollTo').mockImplementation(() => {})

/**
 * Vant puts the popover outside the component's element, so the whole document is searched.
 */
const cells = () => [...document.querySelectorAll<HTMLElement>('[role=menuitem]')]

test('the modules open from any screen; that of the home screen only closes the menu there', async () => {
  setActivePinia(createPinia())
  const user = useUserStore()
  const load = vi.spyOn(user, 'loadUserInfo').mockRejectedValueOnce(new Error('no network'))
  const clear = vi.spyOn(user, 'clearTemporaryStore')
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/:path(.*)*', component: { render: () => null } }] })
  await router.push('/dashboard')
  const menu = mount(MenusPopover, { global: { plugins: [router] }, slots: { menusIcon: '菜单' } })
  await flushPromises()
  const choose = async (text: string) => {
    await menu.get('.van-popover__wrapper').trigger('click')
    await flushPromises()
    cells()
      .find(({ textContent }) => textContent === text)
      ?.click()
    await flushPromises()
  }

  // The first load has failed; opening the menu is another try.
  load.mockResolvedValue({})
  const companyMenuConfig = { configCode: '', configName: '', configValue: '{"baoxiao_invalid":1}' }
  user.currentCompany = { companyId: 1, permissions: ['3011', '9011'], companyMenuConfig }
  // Both choices close the menu without clearing anything; the closed popover stays in the
  // document, so its cells can still be read below.
  for (const text of ['首页', '进销存']) {
    await choose(text)
    expect(clear).not.toHaveBeenCalled()
    expect(document.querySelector<HTMLElement>('.van-popover')?.style.display).toBe('none')
  }
  expect(cells().map(({ textContent }) => textContent)).toEqual(['首页', '进销存', '日记账', '账号角色'])

  await choose('日记账')
  expect(clear).toHaveBeenCalledOnce()
  expect(router.currentRoute.value.path).toBe('/accountBalance/index')
})
