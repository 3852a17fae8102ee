import type { ColumnTexts, SalaryColumn } from '@/api/salary'

/** The columns of a template in their order; empty places are none. */
export const columnsOf = (template: ColumnTexts = {}): SalaryColumn[] =>
  Object.entries(template).flatMap(([key, text]) => (key.startsWith('config') && text ? [JSON.parse(text)] : []))

/** Flags come as numbers and as texts. */
export const isSet = (flag: SalaryColumn['y']) => Number(flag) === 1
