/*
 * Checks three helpers of the pay sheet: ticking many rows, the summary and sum of one entry that
 * pays several people, and the way an open form follows a changed template.
 */
import { expect, test } from 'vitest'
import type { SalaryColumn } from '@/api/salary'
import type { Sheet, SheetRow } from '@/store/salary/sheet'
import { columnNamed } from '@/utils/salaryColumns'
import { mergedSum, mergedSummary } from './booking'
import { followTemplate } from './rowForm'
import { tickings, tickRange } from './ticking'

/**
 * Built anew for each case, because ticking writes `isChecked` into the rows themselves. Row 3 is
 * the one already paid; rows 1 and 4 have been sent.
 */
const rows = () =>
  [
    { number: 1, isChecked: true, smsTime: '2026-05-01', balanceId: 0 },
    { number: 2, isChecked: false, smsTime: '', balanceId: 0 },
    { number: 3, isChecked: true, smsTime: '', balanceId: 9 },
    { number: 4, isChecked: false, smsTime: '2026-05-01', balanceId: 0 },
  ] as SheetRow[]

// 只选未发 adds row 2, which was not sent, keeps 1 and 3, and leaves out 4. The range from 2 drops row
// 3 for its `balanceId`.
test.each<[string, (rows: SheetRow[]) => void, number[]]>([
  ['全选', tickings.全选, [1, 2, 3, 4]],
  ['反选', tickings.反选, [2, 4]],
  ['只选未发 keeps what is ticked', tickings.只选未发, [1, 2, 3]],
  ['from 2, without what is paid', (all) => tickRange(all, { begin: '2', end: '' }), [2, 4]],
  ['up to 1', (all) => tickRange(all, { begin: '', end: '1' }), [1]],
  ['from 3 to 2: none', (all) => tickRange(all, { begin: '3', end: '2' }), []],
])('%s', (_, tick, ticked) => {
  const all = rows()
  tick(all)
  expect(all.filter(({ isChecked }) => isChecked).map(({ number }) => number)).toEqual(ticked)
})

const may = { salaryYyyyMm: '2024-05', salaryMc: '五月工资' } as Sheet['salaryMain']
const paid = (employeeName: string, sfgzJe: number) => ({ employeeName, sfgzJe }) as SheetRow

test('one entry for several rows names them as far as there is room', () => {
  const two = [paid('张三', 1000.5), paid('李四', 2000)]
  expect([mergedSummary(two, may), mergedSum(two)]).toEqual(['工资: 张三,李四共2位人员 2024-05, 五月工资', '3000.50'])
  // Sixty names of four characters with their commas would take 299 characters, so the summary
  // must be cut. The lower bound below catches one that is cut too short.
  const many = Array.from({ length: 60 }, (_, at) => paid(`员工${at + 10}`, 0.1))
  const summary = mergedSummary(many, may)
  expect(summary).toMatch(/^工资: 员工10,.*员工\d\d等共60位人员 2024-05, 五月工资$/)
  expect(summary.length).toBeGreaterThan(120)
  expect(summary.length).toBeLessThanOrEqual(126)
  expect(mergedSum(many)).toBe('6.00')
})

test('a form that is open when the template changes follows it, but for what was typed over a result, and pays nothing that was stopped', () => {
  const sheet = (insurance: string, bonus: 0 | 1, ...more: SalaryColumn[]) => {
    const formulas = { c03: 'c01*0.03', c04: insurance, c05: 'c01-c03-c04' }
    const columns = [
      columnNamed('c01', ''),
      { ...columnNamed('c02', '奖金'), y: bonus },
      ...Object.entries(formulas).map(([code, f]) => ({ ...columnNamed(code as 'c03', ''), f })),
      ...more,
    ]
    return { columns, salaryMain: {} } as Sheet
  }
  // By the old formulas 5000 gives c03 150, c04 400 and c05 4450. The 99 in c03 differs and so
  // counts as typed. Afterwards c04 is 5000 × 0.105 = 525, and c05 is 5000 - 99 - 525 = 4376.
  const model = { deptName: '', employeeName: '张三', smsMobile: '', c01: '5000', c02: '500', c03: '99', c04: '400.00', c05: '4450.00' }
  followTemplate(model, sheet('c01*0.08', 1), sheet('c01*0.105', 0, { ...columnNamed('c06', '餐补'), def: '300' }), true)
  expect(model).toMatchObject({ employeeName: '张三', c02: '', c03: '99', c04: '525.00', c05: '4376.00', c06: '300' })
})
