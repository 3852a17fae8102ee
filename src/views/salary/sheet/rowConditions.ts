/*
 * Gives the conditions for the rows of a pay list: departments, names, and values within one
 * column or all. The last joins two query keys in one field, with the column chosen in its label.
 */
import type { SalaryColumn } from '@/api/salary'
import { keyword, type Condition } from '@/components/lists/conditions'
import type { RowsAsked } from '@/store/salary/query'
import { validateUtil } from '@/utils/validateUtil'

const words = '空格分隔多个关键字'

/** What the rows of a pay list can be asked for. A value is looked for in one column, or in all. */
export function rowConditions(columns: readonly SalaryColumn[]): Condition<RowsAsked>[] {
  const options = [{ text: '全部', _key: '' }, ...columns.map(({ t, colname }) => ({ text: t, _key: colname }))]
  const label = { name: 'configItemColName', columns: options, keyed: true } as const
  const values = keyword<RowsAsked>('allKeys', '数值区间如0-20或-1-0', '', 'refused', validateUtil.title)
  return [
    keyword('deptNames', words, '部门'),
    keyword('employeeNames', words, '姓名'),
    {
      ...values,
      keys: ['allKeys', 'configItemColName'],
      // A column chosen without values narrows nothing, so it doesn't count.
      counts: (query) => query.allKeys !== '',
      field: { ...values.field, label } as typeof values.field,
      says: ({ allKeys, configItemColName }) => {
        // The entry 全部 has a falsy `_key` and is passed over, so the values stand alone; a column
        // 奖金 with 0-20 reads 奖金：0-20.
        const column = options.find(({ _key }) => _key && _key === configItemColName)
        return [column?.text, allKeys].filter(Boolean).join('：')
      },
    },
  ]
}
