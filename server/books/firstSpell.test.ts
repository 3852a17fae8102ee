/*
 * Pins down the initials for characters with several readings, mixed text, an empty name and
 * surnames.
 */
import { expect, it } from 'vitest'
import { firstSpell } from './firstSpell'

it.each([
  ['重庆银行', 'cqyh'],
  ['长沙', 'cs'],
  ['银行', 'yh'],
  ['广州 ABC-12店（东）', 'gzabc12dd'],
  ['', ''],
])('finds %s by "%s"', async (name, initials) => {
  expect(await firstSpell(name)).toBe(initials)
})

// As a surname 单 is read shan, otherwise dan.
it('reads surnames as such', async () => {
  expect(await firstSpell('单小明', { isPerson: true })).toBe('sxm')
})
