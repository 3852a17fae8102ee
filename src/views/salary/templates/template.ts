import type { ColumnCode, SalaryColumn, SalaryTemplate, TemplateFields } from '@/api/salary'
import { columnNamed, columnsOf, isSet, mostColumns } from '@/utils/salaryColumns'

/** A template as it is edited. */
export const blankTemplate = () => ({
  tplMc: '月工资表',
  tplBzu: '',
  isAvalible: 1,
  yfgzColname: '' as string,
  sfgzColname: '' as string,
  lastupdateTime: '',
  dept: { y: 0, v: 0 },
  colItems: [1, 2, 3, 4, 5].map((number) => columnNamed(codeOf(number), `标题${codeOf(number)}`)),
})
export type TemplateModel = ReturnType<typeof blankTemplate>

const codeOf = (number: number) => `c${String(number).padStart(2, '0')}` as ColumnCode

/** Called by how many there are then or, if that is taken, by the lowest free number. */
export function nextColumn(columns: readonly SalaryColumn[]) {
  const taken = new Set(columns.map(({ colname }) => colname))
  const numbers = [columns.length + 1, ...Array.from({ length: mostColumns }, (_, index) => index + 1)]
  const code = numbers.map(codeOf).find((code) => !taken.has(code))!
  return columnNamed(code, code)
}

/** `fresh`: a new one begins with it, and with those of its columns that are in use. */
export function modelOf(template: SalaryTemplate, fresh = false): TemplateModel {
  const { tplMc, tplBzu, isAvalible, yfgzColname, sfgzColname, yvDept, lastupdateTime } = template
  const [y, v] = [...yvDept].map(Number)
  const colItems = columnsOf(template).filter((column) => !fresh || isSet(column.y))
  return { tplMc, tplBzu, isAvalible: fresh ? 1 : isAvalible, yfgzColname, sfgzColname, lastupdateTime, dept: { y, v }, colItems }
}

export const sentTemplate = ({ tplMc, tplBzu, dept, yfgzColname, sfgzColname, colItems }: TemplateModel): TemplateFields => ({
  tplMc,
  tplBzu,
  yvDept: `${dept.y}${dept.v}`,
  yfgzColName: yfgzColname,
  sfgzColName: sfgzColname,
  colItems: colItems.map((column) => ({ ...column, colName: column.colname })),
})
