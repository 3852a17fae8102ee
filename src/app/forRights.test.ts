/*
 * Mounts a small router with a lazily loaded screen wrapped by `forRights`, and compares the
 * page's text with the permissions that the user store holds at the moment. Reading the user's
 * information is mocked, so the test alone decides when rights arrive.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { useUserStore } from '@/store/session/user'
import { forRights } from './forRights'

test('a screen opens for who holds a right for it, as often as it is visited, or was given it meanwhile; others are told so', async () => {
  const pinia = createPinia()
  setActivePinia(pinia)
  const user = useUserStore()
  const read = vi.spyOn(user, 'loadUserInfo').mockResolvedValue({})
  const screen = forRights('UserManageMain', async () => ({ default: { render: () => '成员' } }))
  const home = { path: '/', component: { render: () => '首页' } }
  const router = createRouter({ history: createMemoryHistory(), routes: [home, { path: '/members', component: screen }] })
  const page = mount(RouterView, { global: { plugins: [pinia, router] } })
  for (const [permissions, shown] of [
    [['9011'], '成员'],
    [[], '您没有使用“账号”的权限，请联系公司管理员'],
    [['9011'], '成员'],
  ] as const) {
    // The permissions change before each visit, and going home in between unmounts the screen, so
    // each visit asks for the right afresh.
    user.currentCompany = { companyId: 1, permissions: [...permissions] }
    await router.push('/members')
    await flushPromises()
    expect(page.text()).toContain(shown)
    await router.push('/')
  }

  // The visit starts without the right, which comes only once `loadUserInfo` is called. The render
  // function asks `mayOpen` again when the store changes, so the screen takes the place of the
  // refusal.
  user.currentCompany = { companyId: 1, permissions: [] }
  read.mockImplementation(async () => {
    user.currentCompany = { companyId: 1, permissions: ['9011'] }
    return {}
  })
  await router.push('/members')
  await flushPromises()
  expect(page.text()).toBe('成员')
})
