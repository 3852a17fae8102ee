import type { Deductions } from '@/api/debts'
import { deductionsTotal } from '@/store/debts/totals'
import { numberFormat } from '@/utils/formatUtil'

/** As they are stored, or as they are typed. */
export type TypedDeductions = { [K in keyof Deductions]: string | number }

export const deductionKinds = [
  ['subendJeMdlt', '抹掉零头'],
  ['subendJeKsxf', '扣手续费'],
  ['subendJeQtfy', '其他费用'],
] as const

export { deductionsTotal }

/** "10.00 抹掉零头：8.00 扣手续费：2.00，说明" */
export function deductionsText(deductions: TypedDeductions, unit = '', colon = '：') {
  const parts = deductionKinds
    .filter(([kind]) => Number(deductions[kind]))
    .map(([kind, name]) => `${name}${colon}${numberFormat(deductions[kind])}${unit}`)
  const note = deductions.subendQtsm ? `，${deductions.subendQtsm}` : ''
  return [numberFormat(deductionsTotal(deductions)) + unit, ...parts].join(' ') + note
}

/** What was let off, in the row of a form, which is narrower. */
export const deductionsInRow = (deductions: TypedDeductions, unit = '') => deductionsText(deductions, unit, ':\u2009')

/** As they are sent when they are stored by themselves. */
export const sentDeductions = ({ subendJeMdlt: mdlt, subendJeKsxf: ksxf, subendJeQtfy: qtfy, subendQtsm }: TypedDeductions) => ({
  mdlt,
  ksxf,
  qtfy,
  qtsm: String(subendQtsm),
})
