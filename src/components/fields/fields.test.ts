/*
 * Mounts three small form fields and checks the updates that they emit. The tests don't feed
 * updates back as props, except where the dropdown is given its new value by hand. `tap` searches
 * the whole document, so what it clicks has to be open already.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import MyDatePickerField from './MyDatePickerField.vue'
import MyDropdown from './MyDropdown.vue'
import MyInputRange from './MyInputRange.vue'

enableAutoUnmount(afterEach)
afterEach(() => void vi.useRealTimers())

const tap = async (selector: string, text: string) => {
  const elements = [...document.querySelectorAll<HTMLElement>(selector)]
  elements.find(({ textContent }) => textContent === text)!.click()
  await flushPromises()
}

test('an end of a range is edited without the other', async () => {
  const wrapper = mount(MyInputRange, { props: { modelValue: { begin: '5', end: '100' } } })
  const [begin, end] = wrapper.findAll('input')
  await begin.setValue('')
  await end.setValue('20')
  // The prop still has "5" as its begin when the end is edited, but the second update keeps the
  // emptied begin.
  expect(wrapper.emitted('update:modelValue')).toEqual([[{ begin: '', end: '100' }], [{ begin: '', end: '20' }]])
})

test('where the digits of a phone have no minus sign, each end of a range has it while one types', async () => {
  // Answers yes to whatever the component asks of `CSS.supports`, which stands for the phone here.
  vi.stubGlobal('CSS', { supports: () => true })
  const wrapper = mount(MyInputRange, { props: { modelValue: { begin: '5', end: '100' }, type: 'number' }, attachTo: document.body })
  // The minus button comes with the focus. A tap on it turns "5" into "-5" and leaves the end at
  // "100".
  expect(wrapper.find('[aria-label=负数]').exists()).toBe(false)
  await wrapper.get('input').trigger('focus')
  await wrapper.get('[aria-label=负数]').trigger('click')
  expect(wrapper.emitted('update:modelValue')).toEqual([[{ begin: '-5', end: '100' }]])
  vi.unstubAllGlobals()
})

test('a date field offers the ends of months, as of today', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-01-31T23:59') })
  const wrapper = mount(MyDatePickerField, { props: { deletable: true }, attachTo: document.body })
  await wrapper.get('[aria-label="删除"]').trigger('click')
  // Deleting mustn't open the wheels as a tap on the field does.
  expect([wrapper.emitted('deleteClick'), document.querySelector('.van-picker')]).toEqual([[[true]], null])
  // Two minutes later it is February, so 下月末 is 31 March; reckoned from the day of mounting it
  // would be 29 February.
  vi.setSystemTime(new Date('2024-02-01T00:01'))
  await wrapper.get('.van-field').trigger('click')
  await tap('button', '下月末')
  expect(wrapper.emitted('update:modelValue')).toEqual([['2024-03-31']])
})

test('a dropdown gives the item and shows the member it is told to', async () => {
  const columns = [
    { text: '人民币(元)', name: '元' },
    { text: '美元(USD)', name: '美元' },
  ]
  // The list shows `text`, the button shows `name`. The value is the whole item, not one of its
  // members.
  const wrapper = mount(MyDropdown, { props: { columns, columnsConfig: { text: 'name' } }, attachTo: document.body })
  expect(wrapper.get('button').text()).toBe('')
  await wrapper.get('button').trigger('click')
  await tap('.van-popover__action', '美元(USD)')
  expect(wrapper.emitted('update:modelValue')).toEqual([[columns[1]]])
  await wrapper.setProps({ modelValue: columns[1] })
  expect(wrapper.get('button').text()).toBe('美元')
})
