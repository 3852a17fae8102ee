import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { useUserStore } from '@/store/session/user'
import { forRights } from './forRights'

test('a screen opens for who holds a right for it, as often as it is visited; others are told so', async () => {
  const pinia = createPinia()
  setActivePinia(pinia)
  const screen = forRights('UserManageMain', async () => ({ default: { render: () => '成员' } }))
  const home = { path: '/', component: { render: () => '首页' } }
  const router = createRouter({ history: createMemoryHistory(), routes: [home, { path: '/members', component: screen }] })
  const page = mount(RouterView, { global: { plugins: [pinia, router] } })
  for (const [permissions, shown] of [
    [['9011'], '成员'],
    [[], '您没有使用“账号”的权限，请联系公司管理员'],
    [['9011'], '成员'],
  ] as const) {
    useUserStore().currentCompany = { companyId: 1, permissions: [...permissions] }
    await router.push('/members')
    await flushPromises()
    expect(page.text()).toContain(shown)
    await router.push('/')
  }
})
