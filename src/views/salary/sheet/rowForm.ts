import { h } from 'vue'
import type { ColumnCode, ColumnValues, SalaryColumn } from '@/api/salary'
import type { FormCards, FormRow } from '@/components/forms/formTable'
import { mobileRule, noteRule, required, titleRule } from '@/components/records/fieldRules'
import { same, shownColumns, type Sheet, type SheetRow } from '@/store/salary/sheet'
import { isSet } from '@/utils/salaryColumns'
import { firstValues, formulaFaults, withFormulas, withoutStopped } from '@/utils/salaryFormula'
import { validateUtil } from '@/utils/validateUtil'

export type RowModel = ColumnValues & Record<'deptName' | 'employeeName' | 'smsMobile', string>

const message = '输入的内容有不合规的字符。'
export const columnRule = { pattern: validateUtil.decimal2, message }

/** Only this is typed; formulas give the rest. */
export const isTyped = ({ f, r }: SalaryColumn) => !f && !isSet(r)

const texts = {
  added: {
    deptName: [titleRule],
    employeeName: [required('姓名不能为空'), titleRule],
    smsMobile: [mobileRule],
    number: 'number',
  },
  changed: {
    deptName: [noteRule],
    employeeName: [required('名称不能为空')],
    smsMobile: [{ ...mobileRule, message }],
    number: 'text',
  },
} as const

/** Templates from before such formulas were refused. */
export function faultsOf({ columns, salaryMain }: Sheet) {
  const faults = [...formulaFaults(columns, salaryMain).values()]
  return faults.length ? `有公式算不出来，请在“设计结构”中修改。${faults.join('；')}` : ''
}

/** What is typed into a column of numbers works out the formulas at once. */
export function rowCards(kind: keyof typeof texts, sheet: Sheet, model: RowModel): FormCards<RowModel> {
  const { number, ...rules } = texts[kind]
  const computed = () => withFormulas(sheet.columns, sheet.salaryMain)(model)
  const compute = () => Object.assign(model, computed())
  const { yfgzColname, sfgzColname } = sheet.salaryMain

  const columnRow = (column: SalaryColumn): FormRow<RowModel> => {
    const { colname, t, f, n, r } = column
    const isPay = f && [yfgzColname, sfgzColname].includes(colname)
    // Nobody gets nothing because a formula gives nothing.
    const payRule = { validator: (text: string) => Boolean(text || computed()[colname]), message: `${t}算不出来，请先修改公式` }
    return {
      name: colname,
      label: t,
      placeholder: isSet(r) ? '' : `请输入${t}`,
      readonly: isSet(r),
      ...(isSet(n) && { rules: isPay ? [columnRule, payRule] : [columnRule] }),
      ...(isSet(n) && !f && { type: number, typing: compute }),
    }
  }

  const faults = faultsOf(sheet)
  return [
    {
      title: faults && h('p', { class: 'color-red' }, faults),
      rows: [
        { name: 'deptName', label: '部门名称', placeholder: '请输入部门名称', rules: rules.deptName },
        { name: 'employeeName', label: '姓名', placeholder: '请输入姓名', rules: rules.employeeName },
        ...shownColumns(sheet).map(columnRow),
        { name: 'smsMobile', label: '手机号', placeholder: '请输入手机号', rules: rules.smsMobile },
      ],
    },
  ]
}

/**
 * The template has been changed since the row was worked out, by the sheet of `before`: it follows the formulas of now. What somebody has
 * typed over a result stays.
 */
export function followTemplate(model: RowModel, before: Sheet, sheet: Sheet, isNew: boolean) {
  const given = withFormulas(before.columns, before.salaryMain)(model)
  const typedOver = new Set(before.columns.map(({ colname }) => colname).filter((code) => !same(given[code], model[code])))
  const stored = { ...firstValues(sheet.columns, sheet.salaryMain), ...model }
  const begun = isNew ? withoutStopped(sheet.columns, sheet.salaryMain)(stored) : stored
  Object.assign(
    model,
    withFormulas(sheet.columns, sheet.salaryMain)(begun, (code) => typedOver.has(code)),
  )
}

const isColumn = (key: string): key is ColumnCode => /^c\d\d$/.test(key)

/** All columns that the row has: formulas may name some that the template lacks. */
export const modelOf = (row: SheetRow): RowModel => ({
  deptName: row.deptName,
  employeeName: row.employeeName,
  smsMobile: row.smsMobile,
  ...Object.fromEntries(Object.entries(row).filter(([key]) => isColumn(key))),
})
