/*
 * Checks how a sheet is built from the server's rows, how a changed row is put back into it, and
 * which columns are shown and added up. The helpers below make a small sheet with the id 7.
 */
import { expect, test } from 'vitest'
import type { SalaryColumn, SalaryDetail, SalarySheet } from '@/api/salary'
import { columnTotals, replaceRow, sheetOf, shownColumns, type SheetRow } from './sheet'

/**
 * Columns come as JSON text in the template. Here c01 is a column of numbers and c02 is not, so
 * the totals have c01 alone.
 */
const column = (colname: string, n: 0 | 1 | '1') => JSON.stringify({ colname, t: colname, n, y: 1 })
const row = (salaryDetailId: number, employeeName: string, c01: string, salaryMainId = 7) =>
  ({ salaryDetailId, salaryMainId, employeeName, c01, c02: '12' }) as SalaryDetail

const sheet = (...salaryDetailList: SalaryDetail[]) =>
  ({
    salaryMain: { salaryMainId: 7 },
    salaryTemplate: { tplMc: '月工资表', configC01: column('c01', '1'), configC02: column('c02', 0), configC03: '' },
    salaryDetailList,
    hasMore: false,
  }) as unknown as SalarySheet

test('a changed row stands beside what it was', () => {
  const { rows } = sheetOf(sheet(row(1, '张三', '120'), row(1, '张三', '130'), row(2, '李四', '5')), 'changes')
  expect(rows).toMatchObject([
    { c01: '120', before: { c01: '130' }, number: 1 },
    { before: {}, number: 2 },
  ])
  // Both rows with id 1 have '12' in c02, and only fields that differ are kept.
  expect(rows[0].before).not.toHaveProperty('c02')
})

test('the months of an employee have one number, and are compared with the sheet that is shown', () => {
  const compared = sheetOf(sheet(row(1, '张三', '1'), row(8, '张三', '2', 6), row(9, '王五', '3', 6)), 'months')
  // 张三 has a row in sheet 7 and one in sheet 6, and both get 1. 王五 has a row in sheet 6 only, so
  // `byEmployee` lacks him.
  expect(compared.rows.map(({ number }) => number)).toEqual([1, 1, 2])
  expect([...compared.byEmployee.keys()]).toEqual(['张三'])
})

test('a row that was changed takes its place, and the totals follow', () => {
  const shown = sheetOf(sheet(row(1, '张三', '0.1'), row(2, '李四', '')), '')
  shown.rows[1].isChecked = true
  expect(columnTotals(shown)).toEqual({ c01: 0.1 })
  replaceRow(shown, row(2, '李思', '0.2'))
  // Exactly 0.3: plain addition of 0.1 and 0.2 would give 0.30000000000000004. The empty value
  // before counted as 0.
  expect(columnTotals(shown)).toEqual({ c01: 0.3 })
  expect(shown.rows[1]).toMatchObject({ employeeName: '李思', number: 2, isChecked: true })
  expect([...shown.byEmployee.keys()]).toEqual(['张三', '李思'])
})

test('a column that is neither in use nor visible is shown for what rows have in it', () => {
  const columns = [
    { colname: 'c01', y: 0, v: 1 },
    { colname: 'c02', y: '0', v: 0 },
    { colname: 'c03', y: 0, v: 0, n: 1 },
  ] as SalaryColumn[]
  const shown = (...rows: Partial<SalaryDetail>[]) => shownColumns({ columns, rows: rows as SheetRow[] }).map(({ colname }) => colname)
  // '0.00' is blank in c03, a column of numbers, while the '0' below shows c02, which is not one.
  expect(shown({ c01: '', c02: '', c03: '0.00' })).toEqual(['c01'])
  expect(shown({ c03: '' }, { c02: '0', c03: '5' })).toEqual(['c01', 'c02', 'c03'])
})
