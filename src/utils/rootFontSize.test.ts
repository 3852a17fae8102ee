/*
 * Sets a font size on the root element and expects it back as number and unit.
 */
import { afterEach, expect, test } from 'vitest'
import { getRootFontSize } from './rootFontSize'

afterEach(() => document.documentElement.removeAttribute('style'))

test('the root font size as number and unit', () => {
  document.documentElement.style.fontSize = '18.5px'
  expect(getRootFontSize()).toEqual({ size: 18.5, unit: 'px' })
})
