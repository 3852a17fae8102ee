import type { SalaryDetail, SalarySheet } from '@/api/salary'
import { decimalAdd } from '@/utils/commonUtil'
import { columnsOf, isSet } from '@/utils/salaryColumns'

/** A row with what stood in it before its last change, under the fields that differ. */
export type SheetRow = SalaryDetail & { before: Partial<SalaryDetail> }

const same = (one: unknown, other: unknown) => String(one ?? '') === String(other ?? '')

/** Of rows with one id the first stays. What differs in those after it is what was there before. */
function merged(rows: readonly SalaryDetail[]) {
  const byId = new Map<number, SheetRow>()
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

/** `compared`: its rows come with those that they are compared with. */
export function sheetOf({ salaryMain, salaryTemplate, salaryDetailList }: SalarySheet, compared: boolean) {
  const columns = columnsOf(salaryTemplate)
  const rows = merged(salaryDetailList)
  return {
    salaryMain,
    salaryTemplate,
    columns,
    rows,
    compared,
    /** The sheet's own rows, whatever it is compared with. */
    byEmployee: new Map(rows.filter(({ salaryMainId }) => salaryMainId === salaryMain.salaryMainId).map((row) => [row.employeeName, row])),
  }
}

export type Sheet = ReturnType<typeof sheetOf>

/** What the columns of numbers add up to. */
export const columnTotals = ({ columns, rows }: Pick<Sheet, 'columns' | 'rows'>) =>
  Object.fromEntries(
    columns.filter(({ n }) => isSet(n)).map(({ colname }) => [colname, decimalAdd(...rows.map((row) => Number(row[colname]) || 0))]),
  )
