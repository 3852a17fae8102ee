/*
 * Mounts the list view in the document and checks from outside what it draws, which events it
 * emits and what its sheets show. `listView` does the mounting: its listeners write the name of
 * each event into `heard`, so order counts, and its helpers search the whole document, not just
 * the wrapper. For that reason wrappers are unmounted after each test, or the rows and sheets of
 * one would turn up in the next. Each test starts with a fresh Pinia, too.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { h, reactive } from 'vue'
import { routerKey } from 'vue-router'
import type { DetailField, ItemField } from './listConfig'
import MyListView from './MyListView.vue'

interface Row {
  id: number
  name: string
  sum?: number
  isAvalible?: number
  isChecked?: boolean
  disabled?: boolean
}

beforeEach(() => setActivePinia(createPinia()))
enableAutoUnmount(afterEach)

/**
 * Ids start at 0 and begin there again with each call: `rows(2)` has the ids 0 and 1.
 */
const rows = (count = 1) => reactive(Array.from({ length: count }, (_, id): Row => ({ id, name: `第${id}行` })))

function listView(props: object, slots = {}) {
  const heard: string[] = []
  const names = ['itemClick', 'titleClick', 'titleRightClick', 'queryConfirm', 'update:queryFormModel', 'queryCancel']
  // Vue looks for a listener under `on` and the event's name with its first letter raised, so
  // `update:queryFormModel` becomes `onUpdate:queryFormModel`.
  const listeners = Object.fromEntries(names.map((name) => [`on${name[0].toUpperCase()}${name.slice(1)}`, () => heard.push(name)]))
  // The router provided here is an empty object: injecting it works, but calling one of its
  // methods would throw.
  const wrapper = mount(MyListView, {
    props: { titleField: 'name', ...props, ...listeners } as never,
    slots,
    attachTo: document.body,
    global: { provide: { [routerKey as symbol]: {} } },
  })
  // Hidden is what has an inline `display: none` on itself or on an element around it, as `v-show`
  // sets it. Hiding by a class isn't noticed.
  const shown = (selector: string) =>
    [...document.querySelectorAll<HTMLElement>(selector)].filter((element) => !element.closest('[style*="display: none"]'))
  const texts = (selector: string) => shown(selector).map(({ textContent }) => textContent!.replace(/\s+/g, ' ').trim())
  return { wrapper, heard, shown, texts }
}

test('a sheet comes with its first opening, and closed again stays as it was left', async () => {
  const { wrapper, shown } = listView({ data: rows(), detailData: rows()[0], detailLoading: false })
  const sheets = () => document.querySelectorAll('.titled-sheet').length
  expect(wrapper.findAllComponents({ name: 'van-popup' })).toHaveLength(0)
  await wrapper.get('h3').trigger('click')
  expect([sheets(), shown('.titled-sheet').length]).toEqual([1, 1])
  wrapper.vm.handleDetailPopupClose()
  await flushPromises()
  // Still one sheet in the document, but none in sight: closing hides it and doesn't remove it.
  expect([sheets(), shown('.titled-sheet').length]).toEqual([1, 0])
})

// Each case has the element that is tapped, the props that differ, and what is to be heard.
test.each([
  ['h3', {}, ['titleClick', 'itemClick', 'sheet']],
  ['dt', {}, ['itemClick', 'sheet']],
  ['dt', { customItemClick: true }, ['itemClick']],
  ['h3', { showArrow: false }, ['titleClick']],
  ['.right', {}, ['titleRightClick']],
  ['.value', {}, ['value']],
  ['.icon', { showArrow: false }, ['icon']],
  ['h3', { isSelectMode: true }, ['titleClick', 'checked']],
  ['.tick', { isSelectMode: true }, ['checked']],
  ['.value', { isSelectMode: true }, ['value']],
  ['.tick', { isSelectMode: true, disabledField: 'id' }, []],
])('a tap on %s with %o does %j', async (target, props, done) => {
  // Leaves the row with id 1. The last case takes `id` as the flag that disables a row, and 0
  // would count as not disabled.
  const data = rows(2).slice(1)
  const { wrapper, heard, shown } = listView({
    data,
    titleRight: '查看',
    fieldsConfig: [
      {
        label: '金额',
        value: 'id',
        valueClass: 'value',
        onValueClick: () => heard.push('value'),
        rightIcon: 'edit',
        onRightIconClick: () => heard.push('icon'),
      },
    ] satisfies ItemField<Row>[],
    ...props,
  })
  await wrapper.get(`.my-list-item ${target}`).trigger('click')
  await flushPromises()
  // The sheet and the tick are looked up after the tap, so they stand last in `heard` whenever
  // they happened.
  if (shown('.titled-sheet').length) heard.push('sheet')
  if (data[0].isChecked) heard.push('checked')
  expect(heard).toEqual(done)
})

test('a longer list draws only what is new', async () => {
  const data = rows(60)
  const itemClass = vi.fn(() => 'wide')
  const { wrapper } = listView({ data, itemClass }, { titleRight: () => h('b') })
  await wrapper.setProps({ dataLoading: true } as never)
  // 60 rows fill blocks of five exactly, so the two new ones need no place in a block that is
  // already drawn.
  data.push(...rows(2))
  await wrapper.setProps({ dataLoading: false } as never)
  expect(wrapper.findAll('.my-list-item')).toHaveLength(62)
  // One call for each row drawn: 60 at first and 2 more. A higher count would mean that earlier
  // rows were drawn again when the loading flag changed or the list grew.
  expect(itemClass).toHaveBeenCalledTimes(62)
})

test('what a long list shrinks to is drawn, also where it was out of sight', async () => {
  const { wrapper, texts } = listView({ data: rows(45) })
  // Tells the block that it is out of sight, after which `RowBlock` keeps its old drawing. No
  // event follows for the shrinking to one row, so the block has to notice that by itself.
  wrapper.get('.row-block').element.dispatchEvent(Object.assign(new Event('contentvisibilityautostatechange'), { skipped: true }))
  await wrapper.setProps({ data: [{ id: 46, name: '合并的' }] })
  // The number in front is the place in the list, not the id, which is 46.
  expect(texts('h3')).toEqual(['1、合并的'])
})

test('the sheet shows what there is of the record, as text', async () => {
  const removed = vi.fn()
  const fields: DetailField<Row>[] = [
    { label: '名称', value: ({ name }) => `${name}<br>` },
    { label: '合计', value: 'sum', notSure: true },
    { label: '停用', value: 'isAvalible', show: ({ isAvalible }) => isAvalible },
    {
      label: '项目',
      value: () => [
        { _label: '甲', _value: 1 },
        { _show: '乙', _value: 2.5 },
      ],
    },
    { label: '票据', value: () => '{"pics":[]}', type: 'file' },
  ]
  const operations = { left: [{ label: '删除', onClick: removed, disabled: ({ id }: Row) => id === 7 }], right: [] }
  const detailData = reactive<Partial<Row>>({})
  const { wrapper, texts, shown } = listView({ data: rows(), detailData, detailFieldsConfig: fields, detailOperOptions: operations })
  await wrapper.get('.my-list-item').trigger('click')
  // While the record is still empty no operation is offered, though one is configured.
  expect(texts('.titled-sheet .bar button')).toEqual([])

  Object.assign(detailData, { id: 7, name: '<i>甲', sum: 0, isAvalible: 0 })
  await flushPromises()
  // Two of five fields are left: the sum is 0 and marked `notSure`, `show` yields 0 for the third,
  // and the last has no pictures. Markup in names and values comes out as plain text.
  expect(texts('.titled-sheet .cells > div')).toEqual(['名称: <i>甲<br>', '项目: 甲1乙2.5'])
  shown('.titled-sheet .bar button')[0].click()
  expect(removed).not.toHaveBeenCalled()

  // Only the id changes, from 7 to 8, so `disabled` must be worked out anew for the button to act.
  detailData.id = 8
  await flushPromises()
  shown('.titled-sheet .bar button')[0].click()
  expect(removed).toHaveBeenCalledWith(detailData)
})

test('a query counts only when it is confirmed and its rules are kept', async () => {
  const model = { word: 'a', kind: undefined as object | undefined }
  const { wrapper, heard, shown, texts } = listView({
    data: rows(),
    queryFormModel: model,
    queryConfig: [
      {
        type: 'input',
        name: 'word',
        label: { name: 'kind', columns: [{ text: '摘要' }, { text: '编号' }] },
        props: { rules: [{ pattern: /^\w*$/, message: '不合规' }] },
      },
      { type: 'switch', name: 'all', label: '全部', show: ({ word }: typeof model) => word === 'b' },
    ],
  })
  const view = wrapper.vm as unknown as { handleQueryPopupShow(): void }
  const open = () => (view.handleQueryPopupShow(), flushPromises())
  const type = (text: string) => {
    const input = shown('.condition input')[0] as HTMLInputElement
    input.value = text
    input.dispatchEvent(new Event('input'))
    return flushPromises()
  }
  const search = () => (shown('.query-form')[0].dispatchEvent(new Event('submit')), flushPromises())

  await open()
  await type('?')
  await search()
  // The question mark breaks the pattern: the message appears and no event goes out.
  expect([heard, texts('.van-field__error-message')]).toEqual([[], ['不合规']])
  await open()
  await open()
  // What was typed and refused is gone; the input again holds what the model has.
  expect((shown('.condition input')[0] as HTMLInputElement).value).toBe('a')

  expect(texts('.caption')).toEqual(['摘要'])
  shown('.condition [aria-haspopup]')[0].click()
  await flushPromises()
  shown('.van-popover__action')[1].click()
  await type('b')
  // The switch appears as soon as the word is `b`, before anything is confirmed, so `show` is
  // asked about the draft.
  expect(texts('.caption')).toEqual(['编号', '全部'])
  await search()
  expect(heard).toEqual(['queryConfirm', 'update:queryFormModel'])
  expect(wrapper.emitted('queryConfirm')).toEqual([[{ word: 'b', kind: { text: '编号' } }]])
  // The listeners only note names and nobody writes the update back, so the model stays as it was.
  // The sheet has edited a draft of its own and sent that.
  expect(model).toEqual({ word: 'a', kind: undefined })
})
