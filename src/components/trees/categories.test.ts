/*
 * Tests choosing, searching and adding goods categories in the pickers, and the generic tree that
 * works on rows of its owner. The pickers get their categories through the mocked `request`, so
 * each of their tests sets its answer before mounting. Their popups are looked up in `document`
 * rather than in the wrapper. The last test needs no request: it hands its own list to
 * `DynamicTree` and runs on fake timers.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { h, ref } from 'vue'
import { useUserStore } from '@/store/session/user'
import { request, type Answer } from '@/api/request'
import GoodsCategoryField from '../goods/GoodsCategoryField.vue'
import DynamicTree from './DynamicTree.vue'
import type { DynamicRow } from './DynamicTreeNode.vue'
import MyTreeListSearchPicker from './MyTreeListSearchPicker.vue'

// Has no answer of its own. Nothing resets it between tests either, so its calls and its answer
// last until a test replaces them.
vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

// Popups live in `document`; one left over from an earlier test would be found by the queries of
// the next.
enableAutoUnmount(afterEach)
// A new store holds no categories yet, so they are requested again in each test.
beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3 }
})
afterEach(() => void vi.useRealTimers())

/**
 * A parent of 0 puts a category at the top. `hasChild` is false even for 纸品, which has 信封 below
 * it, so in this data the parent ids alone tell of the branch.
 */
const category = (goodsType: number, parentGoodsType: number, goodsTypeName: string, isAvalible = 1) => ({
  goodsType,
  parentGoodsType,
  goodsTypeName,
  isAvalible,
  firstSpell: '',
  hasChild: false,
})

async function picker() {
  const goodsType = { 1: category(1, 0, '纸品'), 2: category(2, 1, '信封'), 3: category(3, 0, '旧货', 0) }
  vi.mocked(request).mockResolvedValue({ code: 200, msg: '', data: { goodsType } } as Answer<never>)
  const wrapper = mount(MyTreeListSearchPicker, {
    props: { groupTreeData: 'dmGoodsType', groupTreeParams: 7, modelValue: undefined as object | undefined },
    attachTo: document.body,
  })
  await flushPromises()
  await wrapper.get('.van-field').trigger('click')
  const rows = () => [...document.querySelectorAll<HTMLElement>('.tree-row')]
  // Takes the exact text of a row or, if no row has it, a CSS selector for something else, such as
  // a button.
  async function tap(target: string) {
    const element = rows().find(({ textContent }) => textContent === target) ?? document.querySelector<HTMLElement>(target)!
    element.click()
    await flushPromises()
  }
  return { wrapper, tap, rows: () => rows().map(({ textContent }) => textContent) }
}

test('a category without others below it is chosen, and told only when it is another', async () => {
  const { wrapper, tap, rows } = await picker()
  // 纸品 has a category below it, so this tap unfolds it and chooses nothing: the first value
  // emitted further down is category 3.
  await tap('1 - 纸品')
  expect(rows()).toEqual(['1 - 纸品', '2 - 信封', '3 - 旧货(已停用)'])
  await tap('3 - 旧货(已停用)')
  const [[chosen]] = wrapper.emitted<[object]>('update:modelValue')!
  expect([chosen, wrapper.emitted('change')]).toMatchObject([{ goodsType: 3 }, [[chosen]]])
  // The wrapper doesn't take over what it emits; the test plays the owner and hands the value
  // back. Without this the next tap couldn't count as a repeated choice.
  await wrapper.setProps({ modelValue: chosen })
  await tap('3 - 旧货(已停用)')
  await tap('2 - 信封')
  expect(wrapper.emitted('change')).toMatchObject([[{ goodsType: 3 }], [{ goodsType: 2 }]])
})

test('a word that finds nothing reads the categories of the same menu anew', async () => {
  // Each menu has a category of its own, so a request for menu 0 in place of 2 would show 纸品
  // instead of 扳手.
  const ofMenu = { 0: category(1, 0, '纸品'), 2: category(2, 0, '扳手') }
  vi.mocked(request).mockImplementation(async ({ data }) => {
    const { goodsMenu } = data as { goodsMenu: keyof typeof ofMenu }
    return { code: 200, msg: '', data: { goodsType: { 1: ofMenu[goodsMenu] } } } as Answer<never>
  })
  const wrapper = mount(GoodsCategoryField, { props: { menu: 2, modelValue: 2 }, attachTo: document.body })
  await flushPromises()
  await wrapper.get('.van-field').trigger('click')
  const keyword = document.querySelector<HTMLInputElement>('.van-search input')!
  const rows = async (word: string) => {
    keyword.value = word
    keyword.dispatchEvent(new Event('input'))
    await flushPromises()
    return [...document.querySelectorAll('.tree-row')].map(({ textContent }) => textContent)
  }
  // Forgets the calls made while mounting but keeps the answer, so that just the rereading is
  // counted.
  vi.mocked(request).mockClear()
  // Run one after the other: 锤 finds nothing and causes the one request, and emptying the field
  // shows the row without a second.
  expect([await rows('锤'), await rows('')]).toEqual([[], ['2 - 扳手']])
  expect(request).toHaveBeenCalledOnce()
})

test('the name of a new category is checked before the owner gets it', async () => {
  const { wrapper, tap } = await picker()
  const name = () => [...document.querySelectorAll<HTMLInputElement>('.van-dialog input')].at(-1)!
  const title = () => document.querySelector('.van-dialog__header')!.textContent
  // Answers with the error below the field, or undefined when the name has passed.
  async function confirm(text: string) {
    name().value = text
    name().dispatchEvent(new Event('input'))
    await flushPromises()
    document.querySelector<HTMLElement>('.van-dialog__confirm')!.click()
    await flushPromises()
    return document.querySelector('.van-field__error-message')?.textContent
  }
  // The selector takes the first such button, the one at 纸品, which is why 信纸 is reported with the
  // parent key '1'.
  await tap('[aria-label="添加子类别"]')
  expect([title(), await confirm(''), await confirm('大 信封')]).toEqual(['添加子类别', '类别名称不能为空', '输入值不合法'])
  await confirm('信纸')
  await tap('[aria-label="添加一级类别"]')
  // The dialog is used again under another title and must not keep 信纸 from before.
  expect([title(), name().value]).toEqual(['添加一级类别', ''])
  await confirm('耗材')
  expect(wrapper.emitted('addTypeSubmit')).toEqual([
    ['信纸', '1'],
    ['耗材', ''],
  ])
  // Adding a category doesn't choose it.
  expect(wrapper.emitted('update:modelValue')).toBeUndefined()
})

interface Kind {
  _key: number
  _label: string
  _open?: boolean
  _children?: Kind[]
}

test('a tree of the owner draws its rows, keeps its flags and finds by name', async () => {
  vi.useFakeTimers()
  const list = ref<Kind[]>([
    {
      _key: 1,
      _label: '服装',
      _children: [
        {
          _key: 2,
          _label: '上衣',
          _open: true,
          _children: [
            { _key: 3, _label: '衬衫' },
            { _key: 4, _label: '毛衣' },
          ],
        },
      ],
    },
    { _key: 5, _label: '鞋帽', _children: [{ _key: 6, _label: '凉鞋' }] },
  ])
  // The slot writes label, level and the parent's label in one row: 上衣 on level 1 below 服装 reads
  // 上衣1服装. `fieldNames` tells the tree which members of `Kind` to use.
  const wrapper = mount(DynamicTree<Kind>, {
    props: { list: list.value, fieldNames: { id: '_key', expanded: '_open', children: '_children', label: '_label' } },
    slots: { label: ({ node, parent, level }: DynamicRow<Kind>) => h('b', [node._label, level, parent?._label]) },
  })
  const rows = () => wrapper.findAll('b').map((row) => row.text())
  const arrows = () => wrapper.findAll('.dynamic-row button')

  await arrows()[1].trigger('click')
  vi.advanceTimersByTime(100)
  await arrows()[0].trigger('click')
  await vi.advanceTimersByTimeAsync(300)
  // Two taps 100 ms apart leave just 服装 open: 鞋帽 shows no 凉鞋, and its `_open` is still undefined
  // below. 上衣 is open from the start by its own flag.
  expect(rows()).toEqual(['服装0', '上衣1服装', '衬衫1服装', '毛衣1服装', '鞋帽0'])
  // With 服装 open the second arrow is that of 上衣. Folding it is written into the owner's list.
  await arrows()[1].trigger('click')
  expect([list.value[0]._open, list.value[0]._children![0]._open, list.value[1]._open]).toEqual([true, false, undefined])

  wrapper.vm.setSearch('毛')
  await vi.advanceTimersByTimeAsync(0)
  // The way to 毛衣 is shown, but 上衣 was folded a moment ago and still hides it.
  expect(rows()).toEqual(['服装0', '上衣1服装'])
  await arrows()[1].trigger('click')
  // Unfolding during a search shows the match and leaves the owner's flag at false.
  expect([rows(), list.value[0]._children![0]._open]).toEqual([['服装0', '上衣1服装', '毛衣1服装'], false])
})
