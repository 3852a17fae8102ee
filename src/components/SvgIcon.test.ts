import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { fontIcons, icons } from '@/icons/names'
import { drawing } from '@/icons/plugin'
import SvgIcon from './SvgIcon.vue'

test('shows its symbol of the sprite in its colour', async () => {
  const icon = mount(SvgIcon, { props: { name: 'goodsA' } })
  mount(SvgIcon, { props: { name: 'pdf' } })

  expect(icon.get('use').attributes('href')).toBe('#svg-icon-goodsA')
  expect(icon.attributes()).toMatchObject({ 'aria-hidden': 'true', fill: '#333', color: '#333' })
  await vi.waitFor(() => expect(document.querySelectorAll('symbol#svg-icon-goodsA')).toHaveLength(1))
  expect(document.querySelector('#svg-icon-goodsA')?.getAttribute('viewBox')).toBe('0 0 24 24')

  await icon.setProps({ prefix: 'own', color: 'red' })
  expect(icon.get('use').attributes('href')).toBe('#own-goodsA')
  expect(icon.attributes()).toMatchObject({ fill: 'red', color: 'red' })
})

test('every icon has a drawing, and a missing one is named', () => {
  for (const [name, file] of [...Object.entries(icons), ...Object.entries(fontIcons)]) {
    expect(drawing(name, file, 'g', ''), name).toMatch(/<(path|circle)/)
  }
  expect(() => drawing('goodsA', 'no-such-drawing', 'g', '')).toThrow('"goodsA": the icon set has no drawing "no-such-drawing"')
})
