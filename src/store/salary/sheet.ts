import { toRaw } from 'vue'
import type { SalaryDetail, SalarySheet } from '@/api/salary'
import { decimalAdd } from '@/utils/decimals'
import { columnsOf, isBlank, isSet } from '@/utils/salaryColumns'

/**
 * A row with what stood in it when the sheet last passed its audit, under the fields that differ, and the number by which it is known: its
 * place or, where the months of an employee stand together, the place of the employee.
 */
export type SheetRow = SalaryDetail & { before: Partial<SalaryDetail>; number: number; isChecked?: boolean }

/** What the rows stand beside: nothing, themselves as they last passed, or those of other months. */
type Compared = '' | 'changes' | 'months'

export const same = (one: unknown, other: unknown) => String(one ?? '') === String(other ?? '')

/** Of rows with one id the first stays. What differs in those after it is what was there before. */
function merged(rows: readonly SalaryDetail[]) {
  const byId = new Map<number, Omit<SheetRow, 'number'>>()
  for (const row of rows) {
    const first = byId.get(row.salaryDetailId)
    if (!first) byId.set(row.salaryDetailId, { ...row, before: {} })
    else
      Object.assign(
        first.before,
        Object.fromEntries(Object.entries(row).filter(([key, value]) => key in first && !same(first[key as keyof SalaryDetail], value))),
      )
  }
  return [...byId.values()]
}

function numbered(rows: readonly Omit<SheetRow, 'number'>[], compared: Compared): SheetRow[] {
  const names = new Map<string, number>()
  return rows.map((row, index) => {
    if (!names.has(row.employeeName)) names.set(row.employeeName, names.size + 1)
    return { ...row, number: compared === 'months' ? names.get(row.employeeName)! : index + 1 }
  })
}

export function sheetOf({ salaryMain, salaryTemplate, salaryDetailList }: SalarySheet, compared: Compared) {
  const own = salaryDetailList.filter(({ salaryMainId }) => salaryMainId === salaryMain.salaryMainId)
  return {
    salaryMain,
    salaryTemplate,
    columns: columnsOf(salaryTemplate),
    rows: numbered(merged(salaryDetailList), compared),
    compared,
    /** What the rows of an employee in other months are compared with. Of several of the sheet's own the last counts. */
    byEmployee: new Map(own.map((row) => [row.employeeName, row])),
  }
}

export type Sheet = ReturnType<typeof sheetOf>

/** Of what is neither in use nor visible only the columns in which a row has something. */
export const shownColumns = ({ columns, rows }: Pick<Sheet, 'columns' | 'rows'>) =>
  columns.filter((column) => isSet(column.y) || isSet(column.v) || rows.some((row) => !isBlank(column, row[column.colname])))

/** A changed row takes its place. */
export function replaceRow({ rows, byEmployee }: Sheet, row: SalaryDetail) {
  const at = rows.findIndex(({ salaryDetailId }) => salaryDetailId === row.salaryDetailId)
  if (at < 0) return
  const { number, isChecked, employeeName } = rows[at]
  rows[at] = { ...row, before: {}, number, isChecked }
  for (const other of rows) if (row.balanceId && other.balanceId === row.balanceId) other.balanceGap = row.balanceGap
  if (byEmployee.get(employeeName)?.salaryDetailId !== row.salaryDetailId) return
  byEmployee.delete(employeeName)
  byEmployee.set(row.employeeName, row)
}

/** What the columns of numbers add up to. */
export function columnTotals({ columns, rows }: Pick<Sheet, 'columns' | 'rows'>) {
  // Ten thousand values: observed ones would take ten times as long.
  const plain = rows.map((row) => toRaw(row))
  return Object.fromEntries(
    columns.filter(({ n }) => isSet(n)).map(({ colname }) => [colname, decimalAdd(...plain.map((row) => Number(row[colname]) || 0))]),
  )
}
