import { computed, toRaw } from 'vue'
import type { ColumnCode, SalaryColumn } from '@/api/salary'
import { option } from '@/components/config/configTable'
import { choice, keyword, months, type Condition } from '@/components/lists/conditions'
import type { ItemField } from '@/components/lists/listConfig'
import type { QuickLabel } from '@/components/dates/quickRanges'
import type { TotalRow } from '@/components/MyTotalBar.vue'
import { useSalaryStore } from '@/store/salary/salary'
import { decimalAdd } from '@/utils/decimals'
import { numberFormat } from '@/utils/formatUtil'
import { columnsOf, isBlank, isSet } from '@/utils/salaryColumns'
import { validateUtil } from '@/utils/validateUtil'
import { templateOptions } from '../templateOptions'

/** What both tabs of the statistics have in common: rows with what was earned and paid out, or with the columns of a template. */

type Figures = Record<'yfgzJe' | 'sfgzJe', number> & Partial<Record<ColumnCode, number | string>>

interface Asked {
  beginYyyyMm: string
  endYyyyMm: string
  tplId: string | number
  deptName: string
  employeeName: string
}

const words = (key: 'deptName' | 'employeeName', label: string) =>
  keyword<Asked>(key, '可录入多个关键字，用逗号间隔', label, 'refused', validateUtil.title)

/** `own`: what one tab alone asks for. */
export const payConditions = <Query extends Asked>(own: Condition<Query>, quick: QuickLabel[]) =>
  [
    months<Asked>(['beginYyyyMm', 'endYyyyMm'], '查询日期', quick),
    choice<Asked>('tplId', '模板', templateOptions(useSalaryStore().templateList, true), { placeholder: '点击选择' }),
    own,
    words('deptName', '部门名称关键字'),
    words('employeeName', '员工姓名关键字'),
  ] as unknown as Condition<Query>[]

export const grouping = [
  option('按员工统计且显示部门', 'group_by_dept_employee'),
  option('按员工统计且不显示部门', 'group_by_employee'),
  option('按部门统计', 'group_by_dept'),
]

/** Of the chosen template; `numbers`: those alone that can be added up. */
export function useColumns(tplId: () => string | number, numbers = false) {
  const salary = useSalaryStore()
  return computed(() => {
    const template = salary.templateList.find((one) => String(one.tplId) === String(tplId()))
    return columnsOf(template).filter(({ y, n }) => isSet(y) && (!numbers || isSet(n)))
  })
}

const shown = (column: SalaryColumn, value: number | string | undefined) => (isSet(column.n) ? numberFormat(Number(value) || 0) : value)

/** `sparse`: a column that holds nothing is left out. */
export function payLines<Row extends Figures>(columns: readonly SalaryColumn[], sparse = false): ItemField<Row>[] {
  if (!columns.length)
    return [
      { label: '应发工资', value: ({ yfgzJe }) => numberFormat(yfgzJe), valueClass: 'amount' },
      { label: '实发工资', value: ({ sfgzJe }) => numberFormat(sfgzJe), valueClass: 'amount' },
    ]
  return columns.map((column) => ({
    label: column.t,
    value: (row) => shown(column, row[column.colname]),
    valueClass: isSet(column.n) ? 'amount' : '',
    show: (row) => !sparse || !isBlank(column, row[column.colname]),
  }))
}

export function payTotals(columns: readonly SalaryColumn[], rows: readonly Figures[]): TotalRow[] {
  if (!rows.length) return []
  // Forty columns of hundreds of rows: observed ones would take ten times as long.
  const plain = toRaw(rows)
  const sum = (key: keyof Figures) => `${numberFormat(decimalAdd(...plain.map((row) => Number(row[key]) || 0)))}元`
  if (!columns.length)
    return [
      { key: '应发工资：', value: sum('yfgzJe') },
      { key: '实发工资：', value: sum('sfgzJe') },
    ]
  return columns.filter(({ n }) => isSet(n)).map(({ colname, t }) => ({ key: `${t}：`, value: sum(colname) }))
}
