/*
 * Feeds small templates and rows to the formulas of salary columns and compares the texts that
 * come out. Two tables try single formulas over one shared row; the tests after them build
 * templates of several columns, for the order of work, circles, faults, columns that are switched
 * off and the values of new rows.
 */
import { expect, it, test } from 'vitest'
import type { ColumnValues, SalaryColumn } from '@/api/salary'
import { columnNamed } from './salaryColumns'
import { firstValues, formulaFaults, hiddenSteps, withFormulas } from './salaryFormula'

const column = (colname: SalaryColumn['colname'], f = '', n: 0 | 1 = 1, more: Partial<SalaryColumn> = {}): SalaryColumn => ({
  ...columnNamed(colname, colname),
  f,
  n,
  ...more,
})
const off = { y: 0 } as const

/**
 * The row has no `c40` of its own, so a formula that fails leaves it undefined instead of an old
 * value.
 */
const evaluated = (formula: string) => withFormulas([column('c40', formula)])<ColumnValues>(values).c40

const values = { c01: '800', c02: '-5', c03: '', c04: '1000.05', c05: 'Infinity', c06: '食宿', c07: '100', c08: 'NaN' }

// Halves are rounded away from zero: 1000.05 * 0.1 is 100.005 and gives 100.01. An empty column
// counts as 0, and a branch that isn't taken is never read, so `c99` does no harm in `c03?c99:7`.
// 9999999999999.995 rounds up to 1e13, which no column holds, hence Infinity.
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

// Some fail when they are parsed, others only when the row is read: `c1` and `c41` are not in it,
// and `c06` holds words. The two long ones must end at the limit of depth, since an overflowing
// stack would be thrown on.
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
  // `c09` is not in the row, so work ends at `c04`; `c05` keeps its 9 although its own formula is
  // sound.
  const broken = [column('c03', 'c01+1'), column('c04', 'c09'), column('c05', 'c01')]
  expect(withFormulas(broken)({ c01: '1', c03: '7', c04: '8', c05: '9' })).toEqual({ c01: '1', c03: '2.00', c04: '8', c05: '9' })
})

// In the first case `c08` (12 * 20 = 240) must come before `c03` (4000 + 240), and the old 1s must
// not be counted. In the circle `c04` comes first, being outside it; then `c02` takes the 5 that
// `c03` had, and `c03` becomes 6 + 20. In the last, `c04` can't be worked out and must not stop
// `c03` before it is reached.
it.each<[string, SalaryColumn[], ColumnValues, ColumnValues]>([
  [
    'columns that were added last',
    [column('c01'), column('c03', 'c01+c08'), column('c06', 'c03-c09'), column('c07'), column('c09', 'c03*0.1'), column('c08', 'c07*20')],
    { c01: '4000', c03: '1', c06: '1', c07: '12', c08: '1', c09: '1' },
    { c03: '4240.00', c06: '3816.00', c08: '240.00', c09: '424.00' },
  ],
  [
    'a circle as it stands',
    [column('c01'), column('c02', 'c03+1'), column('c03', 'c02+c04'), column('c04', 'c01*2')],
    { c01: '10', c02: '0', c03: '5', c04: '0' },
    { c02: '6.00', c03: '26.00', c04: '20.00' },
  ],
  [
    'what somebody types where the formula can’t be worked out',
    [column('c01'), column('c03', 'c01-c04'), column('c04', 'c1*2')],
    { c01: '10', c03: '', c04: '3' },
    { c03: '7.00', c04: '3' },
  ],
])('counts with values of now: %s', (_, columns, row, results) => {
  expect(withFormulas(columns)(row)).toEqual({ ...row, ...results })
})

it('names formulas that can’t be worked out, but for those that never are', () => {
  const columns = [
    column('c01'),
    column('c02', 'c1*0.08', 1, { t: '社保' }),
    column('c03', '(c01+c06'),
    column('c04', 'c01+'),
    column('c05', 'c1', 0),
    column('c06', 'c99', 1, off),
    column('c07', 'c99', 1, off),
  ]
  // `c05` is a column of texts and `c07` is off with nobody naming it, so neither is reported.
  // `c06` is off too, but `c03` names it, even though that formula can't be read.
  expect([...formulaFaults(columns).values()]).toEqual([
    'c02 社保：公式中的c1不存在',
    'c03：公式中的括号不成对',
    'c04：公式不正确',
    'c06：公式中的c99不存在',
  ])
})

it('begins a row without what is switched off, and with nobody else’s results', () => {
  const columns = [
    column('c01', '', 1, { def: '4000' }),
    column('c02', '', 1, { def: '300', ...off }),
    column('c03', 'c01+c02', 1, off),
    column('c04', '', 0, { def: '全勤' }),
    column('c05', 'c1', 1),
    column('c06', 'c03-100'),
    column('c07', 'c01*2', 1, off),
  ]
  // `c05` can't be worked out, so `c06` after it stays empty. The default of `c04` is not
  // proposed, as only numbers are.
  const begun = { c01: '4000', c02: '', c03: '4000.00', c04: '', c05: '', c06: '', c07: '' }
  expect(firstValues(columns, {})).toEqual(begun)
  const sound = columns.filter(({ colname }) => colname !== 'c05')
  const copied = { c01: '5', c02: '500', c03: '9', c04: '病假', c05: '9', c06: '9', c07: '9' }
  const { c05: _, ...rest } = { ...begun, c01: '5', c03: '5.00', c04: '病假', c06: '-95.00' }
  expect(firstValues(sound, {}, copied)).toEqual(rest)
  // `c07` is off, but a list that pays by it needs it worked out: 5 * 2.
  expect(firstValues(sound, { sfgzColname: 'c07' }, copied)).toEqual({ ...rest, c07: '10.00' })
  expect([...hiddenSteps(columns).values()]).toEqual(['c03已取消启用，但仍计入c06的公式'])
})

// `c02` is 9 to the power of 125, far beyond the limit, and goes on as Infinity. The columns after
// it then multiply infinities instead of ever larger numbers.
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
