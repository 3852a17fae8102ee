import type { ColumnCode, ColumnTexts, SalaryColumn } from '@/api/salary'

/** Pay has no more. */
export const mostColumns = 40

/** The columns of a template in their order; empty places are none. */
export const columnsOf = (template: ColumnTexts = {}): SalaryColumn[] =>
  Object.entries(template).flatMap(([key, text]) => (key.startsWith('config') && text ? [JSON.parse(text)] : []))

/** Flags come as numbers and as texts. */
export const isSet = (flag: SalaryColumn['y']) => Number(flag) === 1

/** Whether a row has nothing in it. In a column of texts a 0 says something. */
export const isBlank = ({ n }: SalaryColumn, value: number | string = '') => value === '' || (isSet(n) && Number(value) === 0)

/** A column of typed numbers, as it is when nothing else is said of it. */
export const columnNamed = (colname: ColumnCode, t: string): SalaryColumn => ({
  colname,
  t,
  y: 1,
  v: 1,
  r: 0,
  n: 1,
  inline: 0,
  f: '',
  m: 0,
  def: '',
})
