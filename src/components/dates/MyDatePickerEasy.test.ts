/*
 * Drives the date field through its quick buttons, its wheels and its delete button, with today
 * held at 15 March 2024. `field` plays the parent: each update goes back in as the prop, so a
 * later tap starts from the value that the earlier one left. Its helpers search the whole document
 * by visible text, and `turnTo` needs the wheels to have been opened first.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { monthFormat } from '@/utils/dateUtil'
import MyDatePickerEasy from './MyDatePickerEasy.vue'

enableAutoUnmount(afterEach)
beforeEach(() => vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-03-15T12:00') }))
afterEach(() => {
  vi.useRealTimers()
  // The last test sets the root's font size, which outlives the unmounted field.
  document.documentElement.style.fontSize = ''
})

function field(props: object = {}) {
  const wrapper = mount(MyDatePickerEasy, {
    props: { modelValue: null, 'onUpdate:modelValue': (modelValue: string | null) => wrapper.setProps({ modelValue }), ...props },
    attachTo: document.body,
  })
  const tap = async (text: string) => {
    const buttons = [...document.querySelectorAll<HTMLElement>('button')]
    // Icon buttons have no text to go by, so the `aria-label` counts too. The first match in the
    // document is clicked.
    buttons.find((button) => [button.textContent?.trim(), button.getAttribute('aria-label')].includes(text))!.click()
    await flushPromises()
  }
  const turnTo = async (text: string) => {
    const items = [...document.querySelectorAll<HTMLElement>('.van-picker-column__item')]
    items.find(({ textContent }) => textContent === text)!.click()
    await flushPromises()
  }
  return { wrapper, tap, turnTo, open: () => wrapper.get('.van-field').trigger('click'), value: () => wrapper.props('modelValue') }
}

test('the quick buttons give days, also in a field of months', async () => {
  // The formatter applies to the wheels, not to these buttons: 今天 gives "2024-03-15", not
  // "2024-03".
  const { tap, value } = field({ formatter: monthFormat, type: 'year-month' })
  const values: unknown[] = []
  for (const name of ['前天', '昨天', '今天', '清除']) {
    await tap(name)
    values.push(value())
  }
  expect(values).toEqual(['2024-03-13', '2024-03-14', '2024-03-15', null])
  expect(document.querySelector('.van-picker')).toBeNull()
})

test('an abandoned choice is forgotten', async () => {
  const { open, turnTo, tap, value } = field({ modelValue: '2024-03-05' })
  await open()
  await turnTo('20日')
  await tap('取消')
  // Opened again, the wheels are back at the 5th from the value; the 20th was turned to but not
  // confirmed.
  await open()
  await tap('确认')
  expect(value()).toBe('2024-03-05')
})

test('the last day of a month stays the last in a shorter one', async () => {
  const { open, turnTo, tap, value } = field({ modelValue: '2024-01-31' })
  await open()
  // February has no 31st, so the day falls back to its last one, the 29th in 2024.
  await turnTo('2月')
  await tap('确认')
  expect(value()).toBe('2024-02-29')
})

// An empty field opens at the current month, so 3月 is confirmed without a real turn. With no
// formatter a month is kept as its first day.
test.each([
  [{ type: 'year-month' }, '3月', '2024-03-01'],
  [{ type: 'year-month' }, '2月', '2024-02-01'],
  [{ type: 'year-month', formatter: monthFormat }, '2月', '2024-02'],
])('a month is kept as its formatter writes it: %j, %s', async (props, turned, month) => {
  const { open, turnTo, tap, value } = field(props)
  await open()
  await turnTo(turned)
  await tap('确认')
  expect(value()).toBe(month)
})

test('the query buttons count from the month in the field', async () => {
  const { tap, value } = field({ readonly: true, showQueryQuickBtn: true, queryQuickBtn: ['上月', '本季'] })
  // The empty field counts from today: the first tap gives February, the second January.
  // `readonly` doesn't stop these buttons.
  await tap('上月')
  await tap('上月')
  expect(value()).toBe('2024-01-01')
  await tap('本季')
  expect(value()).toBe('2024-01-01')
})

test('deleting is asked for first', async () => {
  const { wrapper, tap } = field({ label: '日期', deletable: true })
  await tap('删除')
  expect(document.querySelector('.van-dialog')?.textContent).toContain('确认删除日期吗？')
  await tap('取消')
  // Cancelling the dialog must emit nothing; the event comes once the second dialog is confirmed.
  expect(wrapper.emitted('deleteClick')).toBeUndefined()
  await tap('删除')
  await tap('确认')
  expect(wrapper.emitted('deleteClick')).toHaveLength(1)
})

test('large type leaves room for one character', () => {
  document.documentElement.style.fontSize = '18px'
  expect(
    field()
      .wrapper.findAll('.day')
      .map((day) => day.text()),
  ).toEqual(['前', '昨', '今'])
})
