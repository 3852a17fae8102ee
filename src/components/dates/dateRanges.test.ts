/*
 * Checks the rows and the sheet that edit a start and an end date together, and how their quick
 * buttons light up. `row` mounts a range component, feeds each update back as its prop and records
 * `change` apart from it, since the two aren't reported alike. Single dates are picked by emitting
 * from the inner `MyDatePicker`, so no wheels are involved. The clock starts at 15 March 2024, and
 * a test calls `at` again to move it.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { monthFormat } from '@/utils/dateUtil'
import MyDatePicker from './MyDatePicker.vue'
import MyDateRangePicker from './MyDateRangePicker.vue'
import MyPickerGroup from './MyPickerGroup.vue'
import MyQueryDateRangePicker from './MyQueryDateRangePicker.vue'

/**
 * Fakes nothing but `Date`, so promises and timers go on as usual. The time has no zone and is
 * read as local.
 */
const at = (time: string) => vi.useFakeTimers({ toFake: ['Date'], now: new Date(time) })
enableAutoUnmount(afterEach)
beforeEach(() => void at('2024-03-15T12:00'))
afterEach(() => void vi.useRealTimers())

const range = (startDate: string, endDate: string) => ({ startDate, endDate })

function row(component: typeof MyDateRangePicker, props: object) {
  const change = vi.fn()
  // Without the new prop the component would go on from the old range, and the lit button couldn't
  // follow the choice.
  const onUpdate = vi.fn((modelValue: object) => wrapper.setProps({ modelValue } as never))
  const wrapper = mount(component, {
    props: { 'onUpdate:modelValue': onUpdate, onChange: change, showQuickSelect: true, ...props } as never,
  })
  // Relies on the start's picker being rendered before the end's.
  const [start, end] = wrapper.findAllComponents(MyDatePicker)
  return {
    wrapper,
    change,
    // Undefined as long as nothing has been updated.
    value: () => onUpdate.mock.lastCall?.[0],
    pick: (which: 'start' | 'end', date: string | null) => (which === 'start' ? start : end).vm.$emit('update:modelValue', date),
    tap: (label: string) =>
      wrapper
        .findAll('.quick-buttons button')
        .find((button) => button.text().trim() === label)!
        .trigger('click'),
    active: () => wrapper.findAll('.filled').map((button) => button.text().trim()),
  }
}

// A start after the end takes the end along: the 20th against the 10th gives the 20th twice. A
// cleared date becomes '' and leaves the other one alone.
test.each([
  ['a start before the end', 'start', '2024-03-02', range('2024-03-02', '2024-03-10')],
  ['a start after the end', 'start', '2024-03-20', range('2024-03-20', '2024-03-20')],
  ['no start', 'start', null, range('', '2024-03-10')],
  ['another end', 'end', '2024-03-31', range('2024-03-01', '2024-03-31')],
  ['no end', 'end', null, range('2024-03-01', '')],
] as const)('picking %s', (_, which, date, expected) => {
  const { pick, value, change } = row(MyDateRangePicker, { modelValue: range('2024-03-01', '2024-03-10') })
  pick(which, date)
  expect(value()).toEqual(expected)
  expect(change).toHaveBeenCalledExactlyOnceWith(expected)
})

test('a quick range updates the value and reports no change', async () => {
  const { tap, value, change, active } = row(MyDateRangePicker, {})
  await tap('上月')
  expect([value(), active()]).toEqual([range('2024-02-01', '2024-02-29'), ['上月']])
  // Picking a single date calls `change`; a quick button only updates the value.
  expect(change).not.toHaveBeenCalled()
})

test('on the next day its buttons stand for that one', async () => {
  const { tap, value } = row(MyDateRangePicker, {})
  at('2024-04-01T00:01')
  // The buttons were made on 15 March. The event stands for the screen being looked at again,
  // after which 本日 has to mean 1 April.
  document.dispatchEvent(new Event('visibilitychange'))
  await tap('本日')
  expect(value()).toEqual(range('2024-04-01', '2024-04-01'))
  await tap('本月')
  expect(value()).toEqual(range('2024-04-01', '2024-04-30'))
})

test.each([
  [MyDateRangePicker, ['上月']],
  [MyQueryDateRangePicker, []],
])('months: the button is remembered in lists, not in query forms', async (component, activeLabels) => {
  const { tap, value, active, pick } = row(component, { type: 'year-month', formatter: monthFormat })
  await tap('上月')
  // "2024-02" equals no range of days in `quickRanges`, so a comparison of the dates alone
  // wouldn't light 上月.
  expect([value(), active()]).toEqual([range('2024-02', '2024-02'), activeLabels])
  // Picking a date by hand puts the lit button out again.
  pick('end', '2024-03-01')
  await flushPromises()
  expect([value(), active()]).toEqual([range('2024-02', '2024-03'), []])
})

test('of two equal ranges the first button is active', async () => {
  // On 30 April the last 30 days are 1 to 30 April, the same as 本月. That label stands earlier in
  // `quickLabels`, and `labelOfRange` takes the first match.
  at('2024-04-30T12:00')
  const { tap, active } = row(MyQueryDateRangePicker, {})
  await tap('30日')
  expect(active()).toEqual(['本月'])
})

// A key is answered with a key and an item with an item, even an empty one. A key that no type
// has, such as "9", is shown as it is.
test.each([
  ['1', '记账日期', ''],
  [{ _key: '1', text: '记账日期' }, '记账日期', { _key: '', text: '交易日期' }],
  [{}, '查询方式', { _key: '', text: '交易日期' }],
  ['9', '9', ''],
])('the date type %j reads %s and is answered in kind', async (dateType, shown, answer) => {
  const types = [
    { _key: '', text: '交易日期' },
    { _key: '1', text: '记账日期' },
  ]
  const events: unknown[] = []
  const { wrapper } = row(MyDateRangePicker, {
    dateType,
    dateTypeArr: types,
    'onUpdate:dateType': (type: unknown) => events.push(type),
    onDateTypeChange: (item: unknown) => events.push(item),
  })
  const dropdown = wrapper.get('[aria-haspopup=menu]')
  expect(dropdown.text()).toBe(shown)
  await dropdown.trigger('click')
  document.querySelector<HTMLElement>('.van-popover__action')!.click()
  // The first action is 交易日期, whose key is ''. The update comes first, in the form of the prop,
  // then the change with the whole item.
  expect(events).toEqual([answer, types[0]])
})

test('the sheet of both dates goes on from the last choice', async () => {
  const update = vi.fn((modelValue: object) => void wrapper.setProps({ modelValue }))
  const wrapper = mount(MyPickerGroup, {
    props: { modelValue: range('2024-03-01', '2024-03-31'), 'onUpdate:modelValue': update },
    attachTo: document.body,
  })
  const click = async (selector: string, text: string) => {
    const elements = [...document.querySelectorAll<HTMLElement>(selector)]
    elements.find(({ textContent }) => textContent === text)!.click()
    await flushPromises()
  }
  const active = () => wrapper.findAll('.filled').map((button) => button.text())
  // The range given at mounting is that of 本月, and yet no button is lit.
  expect([wrapper.get('.range').text(), active()]).toEqual(['2024-03-01\u2009~\u20092024-03-31', []])

  await wrapper.get('.van-field').trigger('click')
  await click('.van-picker-column__item', '10日')
  await click('.van-picker__cancel', '取消')
  // Cancelling emits nothing but keeps the wheels where they were: the next confirmation gives the
  // 10th, with no further turn.
  expect(update).not.toHaveBeenCalled()
  await wrapper.get('.van-field').trigger('click')
  await click('.van-picker__confirm', '确定')
  expect(update).toHaveBeenLastCalledWith(range('2024-03-10', '2024-03-31'))

  await click('.quick-buttons span', '本月')
  expect([update.mock.lastCall, active()]).toEqual([[range('2024-03-01', '2024-03-31')], ['本月']])
  await wrapper.get('[aria-label="清除"]').trigger('click')
  // Clearing gives an object without dates, and the placeholder returns.
  expect([update.mock.lastCall, active(), wrapper.get('input').element.placeholder]).toEqual([[{}], [], '点击选择'])
  await wrapper.get('.van-field').trigger('click')
  await click('.van-picker__confirm', '确定')
  // The wheels still hold the range from before the clearing; confirming it now lights 本月.
  expect([update.mock.lastCall, active()]).toEqual([[range('2024-03-01', '2024-03-31')], ['本月']])
})
