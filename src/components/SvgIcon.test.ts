/*
 * Mounts an icon and checks that it points to a symbol the sprite contains, then that each name in
 * both icon tables has a drawing.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { fontIcons, icons } from '@/icons/names'
import { drawing, sprite } from '@/icons/plugin'
import SvgIcon from './SvgIcon.vue'

test('shows its symbol of the sprite in its colour', async () => {
  const icon = mount(SvgIcon, { props: { name: 'goodsA' } })

  expect(icon.get('use').attributes('href')).toBe('#svg-icon-goodsA')
  expect(icon.attributes()).toMatchObject({ 'aria-hidden': 'true', fill: '#333', color: '#333' })
  expect(sprite()).toMatch(/<symbol id="svg-icon-goodsA" viewBox="0 0 24 24"/)

  // The name stays `goodsA`, so a new href can come from the prefix alone.
  await icon.setProps({ prefix: 'own', color: 'red' })
  expect(icon.get('use').attributes('href')).toBe('#own-goodsA')
  expect(icon.attributes()).toMatchObject({ fill: 'red', color: 'red' })
})

test('every icon has a drawing, and a missing one is named', () => {
  for (const [name, file] of [...Object.entries(icons), ...Object.entries(fontIcons)]) {
    // The second argument of `expect` is the failure message: it tells which icon of the loop has
    // no drawing.
    expect(drawing(name, file, 'g', ''), name).toMatch(/<(path|circle)/)
  }
  expect(() => drawing('goodsA', 'no-such-drawing', 'g', '')).toThrow('"goodsA": the icon set has no drawing "no-such-drawing"')
})
