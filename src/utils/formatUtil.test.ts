/*
 * Pins the texts that amounts and user names are shown as, with the inputs that have no reading.
 * Each table row is one case, its last column the expected text.
 */
import { expect, test } from 'vitest'
import { amountToChinese, numberFormat, userDisplayName } from './formatUtil'

// 0.125 is exact in binary and goes up to 0.13, while 2.675 is stored slightly lower and gives
// 2.67. The sign is taken before rounding, hence -0.00.
test.each([
  [0, 2, '0.00'],
  [999, 2, '999.00'],
  [1000, 2, '1,000.00'],
  [1000000.5, 2, '1,000,000.50'],
  [-1234.5, 2, '-1,234.50'],
  [-123456, 2, '-123,456.00'],
  [12.34567, 4, '12.3457'],
  [1234.5, 0, '1,235'],
  [0.125, 2, '0.13'],
  [2.675, 2, '2.67'],
  [-0.001, 2, '-0.00'],
  [' 12.5元', 2, '12.50'],
  ['1,234', 2, '1.00'],
  ['abc', 2, ''],
  ['', 2, ''],
  [undefined, 2, ''],
  [null, 2, ''],
])('numberFormat writes %j with %i decimals as %j', (value, decimals, text) => {
  expect(numberFormat(value, decimals)).toBe(text)
})

// Text that is no number comes back unchanged; numbers out of range give an empty text.
test.each([
  [1000, '1仟元'],
  [1001, '1仟零1元'],
  [10000, '1万元'],
  [10010, '1万零1拾元'],
  [101000, '1拾万1仟元'],
  [20500000, '2仟零5拾万元'],
  [100000001, '1亿零1元'],
  ['9876543212345678', '9仟8佰7拾6万亿5仟4佰3拾2亿1仟2佰3拾4万5仟6佰7拾8元'],
  [1234.56, '1仟2佰3拾4元5角6分'],
  ['1234.50', '1仟2佰3拾4元5角'],
  ['1234.05', '1仟2佰3拾4元零5分'],
  ['1000.00', '1仟元'],
  [999, ''],
  ['0999', ''],
  [-1234, ''],
  ['', ''],
  [undefined, ''],
  ['abc', 'abc'],
])('amountToChinese reads %j as %j', (value, text) => {
  expect(amountToChinese(value)).toBe(text)
})

test.each([
  [{ userName: '王芳', userAlias: '出纳', userName4Show: '芳' }, '王芳(出纳)'],
  [{ userName: '王芳', userAlias: '', userName4Show: '芳' }, '芳'],
  [{ userName: '王芳' }, '王芳'],
  [{ userAlias: '出纳' }, '出纳'],
  [{}, ''],
  [undefined, ''],
])('userDisplayName of %j is %j', (user, name) => {
  expect(userDisplayName(user)).toBe(name)
})
