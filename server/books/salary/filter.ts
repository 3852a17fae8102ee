import type { ColumnTexts, SalaryDetail } from '@/api/salary'
import { columnsOf } from '@/utils/salaryColumns'

/** Which rows of a sheet are asked for. What is empty asks for nothing. */
export interface RowsAsked {
  /** Words, any of which may stand in it. */
  deptNames: string
  employeeNames: string
  /** A word, or a range of amounts such as "0-20" and "-1-0", in one column or in all. */
  allKeys: string
  configItemColName: string
}

const wordsOf = (text: string) => text.split(/[\s,，]+/).filter(Boolean)
const range = /^(-?\d+(?:\.\d+)?)-(-?\d+(?:\.\d+)?)$/

export function matchingRows(rows: SalaryDetail[], asked: RowsAsked, template: ColumnTexts) {
  const hasAny = (text: string, words: string[]) => words.length === 0 || words.some((word) => text.includes(word))
  const [depts, employees] = [wordsOf(asked.deptNames), wordsOf(asked.employeeNames)]
  const codes = columnsOf(template)
    .map(({ colname }) => colname)
    .filter((code) => [code, ''].includes(asked.configItemColName))
  const [, ...ends] = range.exec(asked.allKeys) ?? []
  const [low, high] = ends.map(Number).sort((a, b) => a - b)
  const isFound = (value = '') =>
    ends.length ? value !== '' && Number(value) >= low && Number(value) <= high : value.includes(asked.allKeys)
  return rows.filter(
    (row) =>
      hasAny(row.deptName, depts) &&
      hasAny(row.employeeName, employees) &&
      (asked.allKeys === '' || codes.some((code) => isFound(row[code]))),
  )
}
