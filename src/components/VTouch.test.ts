/*
 * Sends pointer events to a mounted touch area and compares the tap and pan events it emits.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import VTouch from './VTouch.vue'

test('tells a tap from a pan that has travelled far enough', async () => {
  const area = mount(VTouch, { props: { threshold: 20 }, attachTo: document.body })
  const finger = (type: string, clientX: number) =>
    area.element.dispatchEvent(
      new PointerEvent(type, { clientX, clientY: 5, pointerId: 1, isPrimary: true, buttons: type === 'pointerup' ? 0 : 1, bubbles: true }),
    )

  finger('pointerdown', 10)
  finger('pointerup', 10)
  expect(area.emitted('tap')).toEqual([[{ x: 10, y: 5 }]])

  finger('pointerdown', 10)
  // From 10 to 25 is 15, short of the threshold of 20. At 35 the finger has travelled 25, so the
  // pan starts there, not at 10.
  finger('pointermove', 25)
  expect(area.emitted('panStart')).toBeUndefined()
  finger('pointermove', 35)
  finger('pointermove', 40)
  finger('pointerup', 40)
  expect(area.emitted('panStart')).toEqual([[{ x: 35, y: 5 }]])
  expect(area.emitted('panMove')).toEqual([[{ x: 40, y: 5 }]])
  // Still the tap from before: letting go after a pan adds none.
  expect(area.emitted('tap')).toHaveLength(1)
})
