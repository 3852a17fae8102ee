/*
 * Mounts the picker and two popups and works them through the document as a user would, comparing
 * the reported events and their order. For the picker, `field` plays the parent: it logs events
 * and hands each update back as the new value, so that one test can make several choices in a row.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, test } from 'vitest'
import MyPicker from './MyPicker.vue'
import MyFieldPopup from './MyFieldPopup.vue'
import MySearchPopup from './MySearchPopup.vue'

const options = [
  { _label: '收入', _key: '1' },
  { _label: '支出', _key: '-1' },
]
const columns = [
  { values: [{ _label: '日期' }, { _label: '金额' }], defaultIndex: 1 },
  { values: [{ _label: '升序' }, { _label: '降序' }] },
]

// The tests search the whole document, where a popup left by an earlier test would be found first.
enableAutoUnmount(afterEach)

/** A field that keeps what it is given, and the events it reports. */
function field(props: object) {
  const events: [string, unknown][] = []
  const listen = (name: string) => (value: unknown) => {
    events.push([name, value])
    // Without this the picker would go on comparing with its old value. `wrapper` is assigned
    // further down, which works because the listener reads it only when an event arrives.
    if (name === 'update') void wrapper.setProps({ modelValue: value } as never)
  }
  const wrapper = mount(MyPicker, {
    props: {
      columns: options,
      ...props,
      'onUpdate:modelValue': listen('update'),
      onChange: listen('change'),
      onClearClick: listen('clearClick'),
    } as never,
    attachTo: document.body,
  })
  const shown = () => wrapper.get('input').element.value

  /** Turns the wheels to these texts and confirms. */
  async function choose(...texts: string[]) {
    await wrapper.get('.van-field').trigger('click')
    for (const text of texts) {
      const items = [...document.querySelectorAll<HTMLElement>('.van-picker-column__item')]
      // The first item with the text wins, in whichever column it stands; a text that isn't
      // offered makes the test throw here.
      items.find(({ textContent }) => textContent === text)!.click()
    }
    await flushPromises()
    document.querySelector<HTMLElement>('.van-picker__confirm')!.click()
    await flushPromises()
  }
  return { wrapper, events, shown, choose }
}

test('an option is handed on as it is, and only when it is another', async () => {
  // A copy of the option, so the picker can't recognise it by identity.
  const { events, shown, choose } = field({ modelValue: { ...options[0] } })
  // Without texts, the wheels stay where they opened and are just confirmed.
  await choose()
  expect(events).toEqual([])
  await choose('支出')
  expect(events).toEqual([
    ['update', options[1]],
    ['change', options[1]],
  ])
  expect(shown()).toBe('支出')
})

test('of two options with one text the chosen one stays chosen', async () => {
  const twins = [
    { _label: '美元', _id: 1 },
    { _label: '美元', _id: 2 },
  ]
  // Finding the row by its text would land on the first twin and report `_id` 1 as a change.
  const { events, choose } = field({ columns: twins, modelValue: { ...twins[1] } })
  await choose()
  expect(events).toEqual([])
})

test('全部 gives null, the clear icon an empty record', async () => {
  const { wrapper, events, shown, choose } = field({ modelValue: options[1], showAll: true })
  await choose('全部')
  // `splice(0)` returns the events and empties the log at once, so that a later check sees only
  // new ones.
  expect([events.splice(0), shown()]).toEqual([
    [
      ['update', null],
      ['change', null],
    ],
    '',
  ])
  await choose('收入')
  events.length = 0
  await wrapper.setProps({ readonly: true } as never)
  // Clearing works on a readonly field too, and reports `clearClick` where a choice reports
  // `change`.
  await wrapper.get('[aria-label="清除"]').trigger('click')
  expect([events, shown()]).toEqual([
    [
      ['update', {}],
      ['clearClick', {}],
    ],
    '',
  ])
  expect(document.querySelector('.van-picker')).toBeNull()
})

test('several columns start on their own rows and give one option each', async () => {
  const { events, shown, choose } = field({ columns, isMultiColumn: true, showAll: true })
  // `defaultIndex: 1` starts the first column on 金额; the second has none and starts on its first
  // row, 升序.
  const value = { values: [columns[0].values[1], columns[1].values[0]] }
  await choose()
  expect([events.splice(0), shown()]).toEqual([
    [
      ['update', value],
      ['change', value],
    ],
    '金额,升序',
  ])
  // The same rows are now the value, so confirming them again reports nothing.
  await choose()
  expect(events).toEqual([])
})

test('clearing the search is told after the keyword is empty', async () => {
  const events: unknown[] = []
  mount(MyFieldPopup, {
    props: {
      show: true,
      modelValue: '办公',
      'onUpdate:modelValue': (text: string) => events.push(text),
      // The doubled prefix is right: Vue puts `on` before the event's name, which is itself
      // `onSearchChange`.
      onOnSearchChange: () => events.push('search'),
      onCancelClick: () => events.push('cancel'),
    },
  })
  await flushPromises()
  document.querySelector('.van-field__clear')!.dispatchEvent(new Event('touchstart'))
  document.querySelector<HTMLElement>('.van-overlay')!.click()
  expect(events).toEqual(['', 'search', 'cancel'])
})

test('a tap beside the search popup only asks to close it', async () => {
  const wrapper = mount(MySearchPopup, { props: { show: true, showLeft: false, showRight: true } })
  await flushPromises()
  const sheet = document.querySelector<HTMLElement>('.van-popup')!
  document.querySelector<HTMLElement>('.van-overlay')!.click()
  await flushPromises()
  // The popup asks once with false, but its display stays unset: `show` belongs to the parent, and
  // nobody has changed it here.
  expect([wrapper.emitted('update:show'), sheet.style.display]).toEqual([[[false]], ''])
  expect([...sheet.querySelectorAll('button')].map(({ textContent }) => textContent)).toEqual(['搜索'])
})
