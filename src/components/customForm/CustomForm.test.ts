/*
 * Mounts `CustomForm` with a model and a few entries, works the drawn rows as a user would, and
 * checks what lands in the model. `form` makes the model reactive and hands the same object back,
 * so a test can read what a row wrote and also change it from outside. The picker's sheet is
 * sought in the document, not in the wrapper, by `sheet`, `isOpen`, `shown` and `tap`. They need a
 * mounted form with a picker, and its sheet must be opened by a tap on the field first.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import CustomField from './CustomField.vue'
import CustomForm from './CustomForm.vue'
import type { FieldEntry, Model } from './sharedProps'

// Forms are attached to the body, so one left mounted would leave its sheet there for `sheet` to
// find in the next test.
enableAutoUnmount(afterEach)
afterEach(() => void vi.useRealTimers())

/**
 * 广州 has no `search` text, and its value is "gd".
 */
const cities = [
  { text: '北京', value: 'bj', search: 'Beijing' },
  { text: '上海', value: 'sh', search: 'Shanghai' },
  { text: '广州', value: 'gd' },
]

async function form(model: Model, ...field: FieldEntry[]) {
  const mode = reactive(model)
  const wrapper = mount(CustomForm, { props: { mode, field }, attachTo: document.body })
  // A component that is imported on demand must have arrived before its row can be found; the
  // flush after it lets the pending rendering finish.
  await vi.dynamicImportSettled()
  await flushPromises()
  return { mode, wrapper }
}

const sheet = () => document.querySelector<HTMLElement>('.van-popup--bottom')!
/**
 * Throws if the document holds no sheet; a closed one is still there, but with display "none".
 */
const isOpen = () => sheet().style.display !== 'none'
const shown = () => [...sheet().querySelectorAll('.tree-row')].map(({ textContent }) => textContent)

/**
 * The whole text must match. Rows and buttons are both searched, so 确定 is tapped in the same way
 * as a city.
 */
async function tap(text: string) {
  const found = [...sheet().querySelectorAll<HTMLElement>('.tree-row, button')].find(({ textContent }) => textContent === text)
  found!.click()
  await flushPromises()
}

test('every row edits its member of the model, and an entry without a component draws none', async () => {
  const heard: unknown[] = []
  const { mode, wrapper } = await form(
    { age: 18, sex: '男', hobby: ['篮球'], on: false },
    { comp: 'CustomField', attrs: { prop: 'age' } },
    { slot: 'more', attrs: { prop: 'age' } },
    { comp: 'CustomGone' as never, attrs: { prop: 'age' } },
    {
      comp: 'CustomRadio',
      attrs: { prop: 'sex', options: [{ text: '女士', value: '女' }] },
      events: { change: (value) => heard.push(value) },
    },
    {
      comp: 'CustomCheckbox',
      attrs: { prop: 'hobby', options: [{ text: '跑步', value: '跑步' }] },
      events: { onChange: (value) => heard.push(value) },
    },
    { comp: 'CustomSwitch', attrs: { prop: 'on' } },
  )
  // Six entries give four rows: the one with a slot and the one with an unknown component are left
  // out.
  expect(wrapper.findAll('.van-field')).toHaveLength(4)
  // The text "18" says the same as the number 18, so `useModelValue` doesn't write and the number
  // stays. "19" differs and is stored as the text that was typed.
  await wrapper.get('input').setValue('18')
  expect(mode.age).toBe(18)
  await wrapper.get('input').setValue('19')
  for (const control of ['.van-radio', '.van-checkbox', '.van-switch']) await wrapper.get(control).trigger('click')
  expect(mode).toEqual({ age: '19', sex: '女', hobby: ['篮球', '跑步'], on: true })
  // A listener is heard under the name `change` as well as `onChange`. Typing in the age field
  // adds nothing here, as that entry has no events.
  expect(heard).toEqual(['女', ['篮球', '跑步']])
})

test('a field needs a form around it', () => {
  // Vue warns on the console when setup throws, which would clutter the output of a test that
  // expects just that.
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  expect(() => mount(CustomField, { props: { prop: 'name' } })).toThrow('useSharedProps must be used within a provider component')
})

test('the chosen option of a single picker is taken back by a tap, another one closes the sheet', async () => {
  const { mode, wrapper } = await form({ city: 'sh' }, { comp: 'CustomPicker', attrs: { prop: 'city', options: cities } })
  const field = wrapper.get('input').element
  expect(field.value).toBe('上海')
  await wrapper.get('.van-field').trigger('click')
  await tap('上海')
  // Taking the choice back writes '' and leaves the sheet open, so another city can be tapped
  // straight away.
  expect([mode.city, field.value, isOpen()]).toEqual(['', '', true])
  await tap('北京')
  expect([mode.city, field.value]).toEqual(['bj', '北京'])
  await vi.waitFor(() => expect(isOpen()).toBe(false))
  // A value that none of the options has is shown as it is, and a change from outside reaches the
  // row.
  mode.city = '香港'
  await flushPromises()
  expect(field.value).toBe('香港')
})

test('a multiple picker stays open until it is confirmed, which a required one refuses while it is empty', async () => {
  // `as const` keeps `comp` a literal; as a plain string it wouldn't fit `FieldEntry`.
  const entry = { comp: 'CustomPicker', attrs: { prop: 'cities', options: cities, multiple: true, required: true } } as const
  const { mode, wrapper } = await form({ cities: ['bj', 'sh'] }, entry)
  expect(wrapper.get('input').element.value).toBe('北京,上海')
  await wrapper.get('.van-field').trigger('click')
  // Both cities are ticked at first, so these taps untick them. The refused 确定 leaves the model at
  // [] and the sheet open.
  await tap('北京')
  await tap('上海')
  await tap('确定')
  expect([mode.cities, isOpen(), document.querySelector('.van-toast')?.textContent]).toEqual([[], true, '至少选择一项'])
  await tap('广州')
  await tap('确定')
  expect(mode.cities).toEqual(['gd'])
  await vi.waitFor(() => expect(isOpen()).toBe(false))
})

test('options are found by their search text, whatever the case of its letters', async () => {
  const { wrapper } = await form(
    {},
    { comp: 'CustomPicker', attrs: { prop: 'city', options: cities, replaceFields: { search: 'search' } } },
  )
  await wrapper.get('.van-field').trigger('click')
  // Faked only once the sheet is open. The rows are read after 300 ms of this clock, so the filter
  // may lag behind the typing by that much.
  vi.useFakeTimers()
  const keyword = sheet().querySelector('input')!
  async function search(text: string) {
    keyword.value = text
    keyword.dispatchEvent(new Event('input'))
    await vi.advanceTimersByTimeAsync(300)
    return shown()
  }
  expect(await search('SHANG')).toEqual(['上海'])
  expect(await search(' shang ')).toEqual(['上海'])
  // Blanks alone count as no search, which also brings back 广州 without its search text.
  expect(await search('  ')).toEqual(['北京', '上海', '广州'])
})

test('a date is picked at once, or on the wheels', async () => {
  // Only `Date` is faked, so real timers still run. In a leap year the day after 28 February is
  // the 29th, which the third button gives without opening the wheels.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-02-28T23:30') })
  const { mode, wrapper } = await form({ day: '2023-01-01' }, { comp: 'CustomDateTime', attrs: { prop: 'day', type: 'datetime' } })
  await wrapper.findAll('button')[2].trigger('click')
  expect([mode.day, document.querySelector('.van-picker')]).toEqual(['2024-02-29', null])
  await wrapper.get('.van-field').trigger('click')
  document.querySelector<HTMLElement>('.van-picker__confirm')!.click()
  await flushPromises()
  // No wheel was turned: confirming gives the faked today, although the model held the 29th.
  expect(mode.day).toBe('2024-02-28')
})

test('a failed rule is told on its row, and validating ends all the same', async () => {
  const rules = [{ required: true, message: '请输入姓名' }]
  const { wrapper } = await form({ name: '' }, { comp: 'CustomField', attrs: { prop: 'name', rules } })
  // A rejected promise would end the test here, so the failed rule has to be told on the row
  // alone.
  await wrapper.vm.validate()
  await flushPromises()
  expect(wrapper.get('.van-field__error-message').text()).toBe('请输入姓名')
})
