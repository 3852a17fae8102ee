/*
 * Mounts the checkbox alone and as a group, and checks what it shows and what a tap emits.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import MyCheckbox from './MyCheckbox.vue'

// The answer keeps the type of the bound value: number, string or boolean. Any text here but '1'
// counts as unticked, while the number 2 is ticked and goes to 0.
test.each([
  [0, false, 1],
  [2, true, 0],
  ['0', false, '1'],
  ['', false, '1'],
  ['x', false, '1'],
  ['1', true, '0'],
  [true, true, false],
])('%j is ticked: %s, and a tap makes it %j', async (modelValue, ticked, after) => {
  const wrapper = mount(MyCheckbox, { props: { modelValue } })
  const box = wrapper.get('[role=checkbox]')
  expect(box.attributes('aria-checked')).toBe(String(ticked))
  await box.trigger('click')
  expect(wrapper.emitted('update:modelValue')).toEqual([[after]])
})

test('a group lists the boxes that are ticked, and keeps some from it', async () => {
  const options = [
    { name: 'a', text: '甲' },
    { name: 'b', text: '乙' },
    { name: 'c', text: '丙', disabled: 1 },
  ]
  const wrapper = mount(MyCheckbox, { props: { modelValue: ['a'], options } })
  // Taps 乙 and 丙; the disabled 丙 must emit nothing, so one event remains.
  for (const box of wrapper.findAll('[role=checkbox]').slice(1)) await box.trigger('click')
  expect(wrapper.emitted('update:modelValue')).toEqual([[['a', 'b']]])
})
