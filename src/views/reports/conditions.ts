import { choice, months, records, subjects, type Condition } from '@/components/lists/conditions'
import { wholeCompany, type CompareAsked, type MonthAsked, type MonthsAsked, type Scope, type ScopeKind } from '@/store/reports'
import { monthFormat } from '@/utils/dateUtil'

const ways = {
  ACCOUNT: { by: '按账户', label: '交易账户', list: 'accountIds', columns: 'dmAccounts' },
  PROJECT: { by: '按项目', label: '归属项目', list: 'projectIds', columns: 'dmProjects' },
  DEPT: { by: '按部门', label: '归属部门', list: 'deptIds', columns: 'dmDepts' },
} as const

type Way = keyof typeof ways

/** Whose figures are shown. The accounts, projects or departments are a field of their own, once it is clear which of them. */
export function scope<Query extends Scope>(label = '统计方式', kinds: readonly Way[] = ['ACCOUNT', 'PROJECT', 'DEPT']): Condition<Query>[] {
  const options = [{ _key: 'ALL', _label: '全部' }, ...kinds.map((kind) => ({ _key: kind, _label: ways[kind].by }))]
  const way = choice<Query>('itemType', label, options, { placeholder: '点击选择', all: 'ALL', clearable: false })
  const lists = kinds.map((kind) => {
    const { list, label, columns } = ways[kind]
    return { kind, condition: records<Query>(list, label, columns, '点击选择'), rules: [{ required: true, message: `请选择${label}` }] }
  })
  return [
    {
      ...way,
      keys: ['itemType', ...kinds.map((kind) => ways[kind].list)],
      field: {
        ...way.field,
        write: (value: unknown) => ({ ...wholeCompany(), itemType: (value as { _key: ScopeKind })._key }),
      } as Condition<Query>['field'],
      says: (query) => lists.find(({ kind }) => kind === query.itemType)?.condition.says(query) ?? '',
    },
    ...lists.map(({ kind, condition, rules }) => ({
      ...condition,
      // The way says them.
      keys: [],
      field: {
        ...condition.field,
        props: { ...condition.field.props, rules },
        show: ({ itemType }: Query) => itemType === kind,
      } as Condition<Query>['field'],
    })),
  ]
}

const month: Condition<MonthAsked> = {
  keys: ['yyyyMM'],
  field: {
    type: 'datePicker',
    name: 'yyyyMM',
    label: '查询月份',
    props: {
      type: 'year-month',
      formatter: (date: string) => monthFormat(date),
      clearable: false,
      showQuickBtn: false,
      showQueryQuickBtn: true,
      queryQuickBtn: ['上月', '下月', '本月'],
    },
  },
  says: ({ yyyyMM }) => yyyyMM,
  days: { bounds: ['yyyyMM', 'yyyyMM'] },
}

export const monthConditions = [month, ...scope<MonthAsked>()]
export const monthsConditions = [months<MonthsAsked>(['begin_yyyy_MM', 'end_yyyy_MM'], '查询月份'), ...scope<MonthsAsked>()]
export const listConditions = [
  months<MonthsAsked>(['begin_yyyy_MM', 'end_yyyy_MM'], '报表月份'),
  ...scope<MonthsAsked>('类别', ['ACCOUNT', 'DEPT']),
]
export const buildConditions = [months<MonthsAsked>(['begin_yyyy_MM', 'end_yyyy_MM'], '报表月份')]

/** Each subject can be changed for another one. */
export function compareConditions(max?: number) {
  const chosen = subjects<CompareAsked>('balanceKmIds')
  const field = { ...chosen.field, type: 'subjectFields', props: { max } } as Condition<CompareAsked>['field']
  return [months<CompareAsked>(['beginRq', 'endRq'], '查询月份'), { ...chosen, field }]
}
