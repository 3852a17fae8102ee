/*
 * Tests the trees and pickers for subjects on seven records in the groups 支出 and 收入: folding,
 * searching, ticking, and the text of a closed field. Before each test the records are put
 * straight into the company store, from which the components or `subjectTrees` take them. `show`
 * hands each emitted value back as a prop, so several taps in a row work as they do in a form. The
 * helpers read rows from `document`, since popups may stand outside the wrapper.
 */
import { enableAutoUnmount, flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Component } from 'vue'
import type { DmBalanceKm } from '@/api/masterData'
import { useCompanyStore } from '@/store/masterData/company'
import { subjects } from '@/store/masterData/options'
import { useUserStore } from '@/store/session/user'
import MyBalanceKmTreePicker from './MyBalanceKmTreePicker.vue'
import MyGroupTreeList from './MyGroupTreeList.vue'
import MyGroupTreeTab from './MyGroupTreeTab.vue'
import MyGroupTreeTabField from './MyGroupTreeTabField.vue'
import { subjectTrees } from './tree'

/**
 * Number 9 alone is stopped. Names below a parent get 上级/ in front in the full form, so a test can
 * see whether a field shows the full name or the short one.
 */
const subject = (dmBalanceKmId: number, parentDmBalanceKmId: number, kmLb: string, balanceKmName: string, hasChild = false) => ({
  dmBalanceKmId,
  parentDmBalanceKmId,
  kmLb,
  balanceKmName,
  hasChild,
  firstSpell: '',
  fullKmName4show: parentDmBalanceKmId ? `上级/${balanceKmName}` : balanceKmName,
  isAvalible: dmBalanceKmId === 9 ? 0 : 1,
  orderby: 0,
})

/**
 * 其他 occurs twice, as 3 below 办公费 and as 4 at the top, so that a mix-up by name shows.
 */
const records = [
  subject(1, 0, '支出', '办公费', true),
  subject(2, 1, '支出', '打印纸'),
  subject(3, 1, '支出', '其他'),
  subject(4, 0, '支出', '其他'),
  // All below it are stopped.
  subject(5, 0, '支出', '旧项目', true),
  subject(9, 5, '支出', '停用的'),
  subject(6, 0, '收入', '服务费'),
] as DmBalanceKm[]

enableAutoUnmount(afterEach)

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3 }
  // The records are keyed by their position, 0 to 6, and not by their id. `dmBalanceKm`, which the
  // tests also read, comes without the stopped 9.
  useCompanyStore().dmBalanceAllKm = subjects(Object.fromEntries(records.entries()))
})

const rows = () => [...document.querySelectorAll<HTMLElement>('.tree-row')]
const shown = () => rows().map(({ textContent }) => textContent)
const ticked = () => rows().flatMap((row) => (row.querySelector('.tick') ? [row.textContent] : []))

/**
 * Takes the first row with this text: of two named 其他, the upper one. With `part` the tap goes to
 * an element inside the row.
 */
async function tap(text: string, part = '') {
  const row = rows().find(({ textContent }) => textContent === text)!
  ;(part ? row.querySelector<HTMLElement>(part)! : row).click()
  await flushPromises()
}

async function search(text: string) {
  const input = document.querySelector<HTMLInputElement>('.van-search input')!
  input.value = text
  input.dispatchEvent(new Event('input'))
  await flushPromises()
}

/** Keeps what it is given, as a form does. */
function show(component: Component, props: object) {
  // The listener reads `wrapper` when an event comes, after `mount` has returned; an event during
  // mounting would find it uninitialised.
  const wrapper: VueWrapper = mount(component, {
    props: { ...props, 'onUpdate:modelValue': (modelValue: unknown) => wrapper.setProps({ modelValue } as never) } as never,
    attachTo: document.body,
  })
  // Keeps the first argument of each event, and gives an empty list where there was none.
  const emitted = (name: string) => (wrapper.emitted(name) ?? []).map(([value]) => value)
  return { wrapper, emitted }
}

test('a subject above others folds at a tap, any other is reported', async () => {
  const { emitted, wrapper } = show(MyGroupTreeTab, { groupTreeData: subjectTrees(useCompanyStore().dmBalanceKm) })
  expect(shown()).toEqual(['办公费', '其他', '旧项目'])
  // Its one child is stopped and isn't in this tree, but `hasChild` still makes it a parent: the
  // tap neither unfolds nor reports it.
  await tap('旧项目')
  await tap('办公费')
  expect([emitted('itemClick'), shown()]).toEqual([[], ['办公费', '打印纸', '其他', '其他', '旧项目']])
  await tap('打印纸')
  // From here on a tap on the row of a parent reports it, and its arrow alone folds it. That is
  // why the count stays at 2 below.
  await wrapper.setProps({ allowToSelectParent: true } as never)
  await tap('办公费')
  expect(emitted('itemClick')).toMatchObject([{ _key: '2' }, { _key: '1' }])
  await tap('办公费', '[aria-label="收起"]')
  expect([shown(), emitted('itemClick').length]).toEqual([['办公费', '其他', '旧项目'], 2])
})

// Without a hint the tree starts with 支出. The group comes from the value's `kmLb` or, without
// tabs, from `keyName`; a name that no group has gives an empty tree, not another group.
test.each([
  [{}, ['办公费', '其他', '旧项目']],
  [{ modelValue: { kmLb: '收入' } }, ['服务费']],
  [{ useTabs: false, keyName: '收入' }, ['服务费']],
  [{ useTabs: false, keyName: '应收' }, []],
])('the tree begins with the group that fits: %o', (props, expected) => {
  show(MyGroupTreeTab, { ...props, groupTreeData: subjectTrees(useCompanyStore().dmBalanceKm) })
  expect(shown()).toEqual(expected)
})

test('a search shows the matches of all tabs below their parents; a choice ends it', async () => {
  const { wrapper, emitted } = show(MyGroupTreeTabField, { groupTreeData: 'dmBalanceKm', clearable: true })
  await wrapper.get('.van-field').trigger('click')
  // 服务费 belongs to 收入, while the tree starts with 支出: the search goes beyond the open tab.
  await search('服务')
  expect(shown()).toEqual(['6 - 服务费'])
  await search('打印')
  expect(shown()).toEqual(['1 - 办公费', '2 - 打印纸'])
  await tap('1 - 办公费')
  expect(emitted('update:modelValue')).toEqual([])
  await tap('2 - 打印纸')
  expect(emitted('update:modelValue')).toMatchObject([{ dmBalanceKmId: 2 }])
  expect(wrapper.get('input').element.value).toBe('打印纸')
  // The choice has emptied the search: the top rows are back, and 办公费 is folded.
  expect(shown()).toEqual(['1 - 办公费', '4 - 其他', '5 - 旧项目'])
  await wrapper.get('[aria-label="清除"]').trigger('click')
  // Clearing reports null, not undefined.
  expect(emitted('update:modelValue').at(-1)).toBeNull()
})

test('subjects of one name are told apart, and no more are taken than allowed', async () => {
  const groupTreeData = subjectTrees(useCompanyStore().dmBalanceAllKm)
  const { emitted, wrapper } = show(MyGroupTreeList, { groupTreeData, label: 'balanceKmName', isMultiSelect: true, maxLength: 2 })
  await flushPromises()
  expect(wrapper.findAll('.van-tab').map((tab) => tab.text())).toEqual(['收入', '支出'])
  expect(shown()).toEqual(['办公费', '打印纸', '其他', '其他', '旧项目', '停用的 (已停用)'])
  // The upper 其他 is number 3. One tick, not two, shows that rows are compared by key.
  await tap('其他')
  expect(ticked()).toEqual(['其他'])
  await tap('打印纸', '.title')
  // Would be the third of two allowed, so it is refused with the toast.
  await tap('停用的 (已停用)')
  expect(document.querySelector('.van-toast')?.textContent).toBe('最多只能选择2项')
  await tap('其他')
  // After 其他 is given up 打印纸 alone remains: the tap on its title had ticked it, and the refused
  // row was not kept.
  expect(emitted('update:modelValue').at(-1)).toMatchObject([{ _key: '2' }])
  const onTitleClick = vi.fn()
  await wrapper.setProps({ onTitleClick } as never)
  await tap('办公费', '.title')
  // With a listener for titles such a tap goes there instead, and the six rows stay as they are.
  expect([onTitleClick.mock.calls, shown().length]).toMatchObject([[[{ _key: '1' }]], 6])
})

test('a search for a parent keeps what is below it, and the parent is none to book on', async () => {
  const { wrapper, emitted } = show(MyBalanceKmTreePicker, { selectParent: false, singleField: '支出' })
  await wrapper.get('.van-field').trigger('click')
  await search('办公')
  // The word fits the parent alone, yet both subjects below it stay, or there would be nothing to
  // book on.
  expect(shown()).toEqual(['办公费', '打印纸', '其他'])
  await tap('办公费')
  expect(emitted('update:modelValue')).toEqual([])
  await search('')
  await tap('办公费')
  await tap('打印纸')
  await wrapper.get('.van-field').trigger('click')
  // Tapping the chosen subject again takes the choice back.
  await tap('打印纸')
  expect(emitted('update:modelValue')).toEqual(['2', ''])
})

test('several subjects count once they are confirmed', async () => {
  const { wrapper, emitted } = show(MyBalanceKmTreePicker, { multiple: true, modelValue: ['4'] })
  // Finds a button by its text or by the label of something inside it, as 关闭 is an icon and 确定 a
  // word.
  const button = (text: string) =>
    [...document.querySelectorAll('button')].find((one) => one.textContent === text || one.querySelector(`[aria-label="${text}"]`))!
  // The first round ticks two more and closes: nothing is emitted, and the second round starts
  // again with 其他 alone. The confirmed one reports once, in the order of ticking: 4, 5, 1.
  for (const end of ['关闭', '确定']) {
    await wrapper.get('.van-field').trigger('click')
    expect(ticked()).toEqual(['其他'])
    await tap('旧项目')
    await tap('办公费')
    button(end).click()
    await flushPromises()
  }
  expect(emitted('update:modelValue')).toEqual([['4', '5', '1']])
})

// A stopped subject is still named, and `mapping` names the key 77, which the store doesn't hold.
// Several are joined by their full names. With `count` a single one gets its short name, and from
// two on the number is shown.
test.each([
  [{ modelValue: '9' }, '停用的'],
  [{ modelValue: '' }, ''],
  [{ modelValue: '77', mapping: { 77: '别处的' } }, '别处的'],
  [{ multiple: true, modelValue: ['2', '9', '77'], mapping: { 77: '别处的' } }, '上级/打印纸,上级/停用的,别处的'],
  [{ multiple: true, count: true, modelValue: ['2'] }, '打印纸'],
  [{ multiple: true, count: true, modelValue: ['2', '4'] }, '已选择 2 项'],
])('the field names what is chosen: %o', async (props, text) => {
  const { wrapper } = show(MyBalanceKmTreePicker, props)
  expect(wrapper.get('input').element.value).toBe(text)
})

test('thousands of rows on a page are drawn as they come into sight, and can be tapped', async () => {
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      /**
       * This observer never calls back, so no row is reported as coming into sight, and what is
       * drawn stays at the first few.
       */
      observe() {}
      unobserve() {}
      disconnect() {}
    },
  )
  const partners = Array.from({ length: 5000 }, (_, _key) => ({ _key, name: `客户${_key}`, isAvalible: true }))
  const { emitted } = show(MyGroupTreeList, { groupTreeData: new Map([['应收', partners]]), keyName: '应收', label: 'name' })
  await flushPromises()
  expect(shown().length).toBeLessThan(20)
  await tap('客户7')
  // Without `isMultiSelect` the value is the row itself, not a list of one.
  expect(emitted('update:modelValue')).toEqual([partners[7]])
  vi.unstubAllGlobals()
})
