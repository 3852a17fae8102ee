/*
 * Mounts the host with four tabs that share one component. The component logs its making and its
 * searches, so the log's order shows which instance was kept, which was made anew and which one
 * the bar's search button reached.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, test } from 'vitest'
import { defineComponent, h, markRaw } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import TabHost from './TabHost.vue'

test('a tab is made when it is first shown and stays, unless it is to be renewed; the bar acts on the shown one', async () => {
  const log: string[] = []
  const component = markRaw(
    defineComponent({
      props: { of: String },
      // Runs once for each instance, so a second 'made' line for a title means that the first
      // instance was not reused.
      setup({ of }, { expose }) {
        log.push(`${of} made`)
        expose({ handleSearchClick: () => log.push(`${of} searched`) })
        return () => h('p', of)
      },
    }),
  )
  const tabs = ['应收', '应付', '物品'].map((title) => ({ name: title, title, component, props: { of: title }, renewed: title === '物品' }))
  const page = mount(TabHost, {
    props: {
      title: '项目',
      active: '应收',
      tabs: [...tabs, { name: 'account', title: '账户', component, noSearch: true }],
      'onUpdate:active': (active: string) => page.setProps({ active }),
    },
    global: { plugins: [createPinia(), createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: {} }] })] },
  })
  // Looked up anew at each call, and with `find`, since the account tab has `noSearch` and `get`
  // would throw there.
  const search = () => page.find('[aria-label="查询"]')
  for (const active of ['应收', '物品', '应收', '物品']) {
    await page.setProps({ active })
    await flushPromises()
    await search().trigger('click')
  }
  // 应收 is shown twice but made once; 物品 is `renewed` and made at both visits.
  expect(log).toEqual(['应收 made', '应收 searched', '物品 made', '物品 searched', '应收 searched', '物品 made', '物品 searched'])
  await page.setProps({ active: 'account' })
  expect(search().exists()).toBe(false)
})
