import { expect, it, test } from 'vitest'
import type { ColumnValues, SalaryColumn } from '@/api/salary'
import { withFormulas } from './salaryFormula'

const column = (colname: SalaryColumn['colname'], f = '', n: 0 | 1 = 1): SalaryColumn => ({
  colname,
  f,
  n,
  t: colname,
  y: 1,
  v: 1,
  r: 0,
  inline: 0,
  def: '',
  m: 0,
})

const evaluated = (formula: string) => withFormulas([column('c40', formula)])<ColumnValues>(values).c40

const values = { c01: '800', c02: '-5', c03: '', c04: '1000.05', c05: 'Infinity', c06: '食宿', c07: '100', c08: 'NaN' }

test.each([
  ['c01+c02-c03', '795.00'],
  ['c07-c02', '105.00'],
  ['-c07*2', '-200.00'],
  ['--c07', '100.00'],
  ['c04*0.1', '100.01'],
  ['-c04*.1', '-100.01'],
  ['c01>500?(c01-500)*0.1:0', '30.00'],
  ['c07>500?(c07-500)*0.1:0', '0.00'],
  ['c01>c07', '1.00'],
  ['3>2>1', '0.00'],
  ['0?1:0?2:3', '3.00'],
  ['(0?1:2)?4:5', '4.00'],
  ['2-3-4', '-5.00'],
  ['12/3/2', '2.00'],
  ['1.+.5', '1.50'],
  ['0.01/3', '0.00'],
  ['-0.01/3', '0.00'],
  ['c07/c03', 'Infinity'],
  ['c02/c03', '-Infinity'],
  ['c03/c03', 'NaN'],
  ['c05+1', 'Infinity'],
  ['c08>1?1:2', '2.00'],
  ['c08?1:2', '2.00'],
  ['c03?c99:7', '7.00'],
  ['9999999999999.994', '9999999999999.99'],
  ['9999999999999.995', 'Infinity'],
  ['-c01*1000000000000', '-Infinity'],
])('%s is %s', (formula, result) => expect(evaluated(formula)).toBe(result))

test.each([
  '',
  'c01c02',
  'c01+',
  '(c01',
  'c01)',
  'c1',
  'c41',
  'c06*2',
  '1..2',
  '1.2.3',
  '.',
  'c',
  '1?2',
  'alert(1)',
  '('.repeat(5000) + '1',
  '1?'.repeat(5000),
])('%j is no formula', (formula) => expect(evaluated(formula)).toBeUndefined())

it('works columns out in their order, up to the first that can’t be', () => {
  const columns = [column('c01'), column('c02'), column('c03', 'c01+c02'), column('c04', 'c03*2'), column('c05', 'c03', 0)]
  expect(withFormulas(columns)({ c01: '100', c02: '', c03: '', c04: '', c05: 'x' })).toEqual({
    c01: '100',
    c02: '',
    c03: '100.00',
    c04: '200.00',
    c05: 'x',
  })
  const broken = [column('c03', 'c01+1'), column('c04', 'c09'), column('c05', 'c01')]
  expect(withFormulas(broken)({ c01: '1', c03: '7', c04: '8', c05: '9' })).toEqual({ c01: '1', c03: '2.00', c04: '8', c05: '9' })
})

it('gives a column no more than it can hold, however often formulas multiply', () => {
  const powers = (['c02', 'c03', 'c04', 'c05', 'c06'] as const).map((code, at) =>
    column(
      code,
      Array(125)
        .fill(`c0${at + 1}`)
        .join('*'),
    ),
  )
  const endless = { c02: 'Infinity', c03: 'Infinity', c04: 'Infinity', c05: 'Infinity', c06: 'Infinity' }
  expect(withFormulas(powers)<ColumnValues>({ c01: '9' })).toEqual({ c01: '9', ...endless })
})
