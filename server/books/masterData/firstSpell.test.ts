/*
 * Pins down the initials names are searched by, chiefly for 行, which gives h or x depending on the
 * characters around it.
 */
import { expect, it } from 'vitest'
import { firstSpell } from './firstSpell'

it.each([
  ['重庆银行', 'cqyh'],
  ['长沙', 'cs'],
  ['银行', 'yh'],
  ['春山茶行', 'csch'],
  ['老王车行（东店）', 'lwchdd'],
  ['大成米行有限公司', 'dcmhyxgs'],
  ['招行基本户', 'zhjbh'],
  ['云游旅行', 'yylx'],
  ['行远科技', 'xykj'],
  ['广州 ABC-12店（东）', 'gzabc12dd'],
  ['', ''],
])('finds %s by "%s"', async (name, initials) => {
  expect(await firstSpell(name)).toBe(initials)
})

it('reads surnames as such', async () => {
  expect(await firstSpell('单小明', { isPerson: true })).toBe('sxm')
  // The trade rule is skipped for people; it would turn this closing 行 into h.
  expect(await firstSpell('张知行', { isPerson: true })).toBe('zzx')
})
