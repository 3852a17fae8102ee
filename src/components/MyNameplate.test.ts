/*
 * Mounts the card with and without a detail slot to check its folding strip. `showMoreDetail`
 * gives the starting state only; from then on the button decides.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import MyNameplate from './MyNameplate.vue'

test('the strip unfolds and folds the detail, and what the screen sets later changes nothing', async () => {
  const card = mount(MyNameplate, { props: { showMoreDetail: true }, slots: { content: '报销单', detail: '申请人' } })
  expect(card.text()).toBe('报销单申请人')
  expect(card.find('.van-icon-arrow-up').exists()).toBe(true)

  await card.get('button').trigger('click')
  expect(card.text()).toBe('报销单')
  expect(card.find('.van-icon-arrow-down').exists()).toBe(true)
  expect(card.emitted('detailShowClick')).toHaveLength(1)

  // The prop goes to false and back, as setting true again at once would be no change.
  await card.setProps({ showMoreDetail: false })
  await card.setProps({ showMoreDetail: true })
  expect(card.text()).toBe('报销单')
})

test('a card without a detail has no strip', () => {
  expect(
    mount(MyNameplate, { slots: { content: '报销单' } })
      .find('button')
      .exists(),
  ).toBe(false)
})
