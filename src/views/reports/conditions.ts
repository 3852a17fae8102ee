/*
 * Builds the lists of conditions that the report pages offer: a month or a range of months, often
 * followed by whose figures are wanted. scope() makes one choice of the way and one list field per
 * way, tied together by `itemType` in the query. The exported lists differ in their wording, their
 * kind of date and the ways they allow.
 */
import type { QuickLabel } from '@/components/dates/quickRanges'
import { choice, months, records, subjects, type Condition } from '@/components/lists/conditions'
import { wholeCompany, type CompareAsked, type MonthAsked, type MonthsAsked, type Scope, type ScopeKind } from '@/store/reports'
import { monthFormat } from '@/utils/dateUtil'

/**
 * Ties each value of `itemType` to its wordings, the query key that holds the picked ids, and the
 * columns its list is read with.
 */
const ways = {
  ACCOUNT: { by: '按账户', label: '交易账户', list: 'accountIds', columns: 'dmAccounts' },
  PROJECT: { by: '按项目', label: '归属项目', list: 'projectIds', columns: 'dmProjects' },
  DEPT: { by: '按部门', label: '归属部门', list: 'deptIds', columns: 'dmDepts' },
} as const

type Way = keyof typeof ways

/** What a range of months is often set to. */
export const rangeButtons: QuickLabel[] = ['上月', '本月', '上年', '本年']

interface Wording {
  label?: string
  placeholder?: string
  /** The ways are called what their lists are, and these are asked for by name: "请选择" or "点击选择". */
  verb?: string
}

/** Whose figures are shown. The accounts, projects or departments are a field of their own, once it is clear which of them. */
function scope<Query extends Scope>(
  { label = '统计方式', placeholder = '点击选择', verb }: Wording = {},
  kinds: readonly Way[] = ['ACCOUNT', 'PROJECT', 'DEPT'],
): Condition<Query>[] {
  // A `verb` switches the options from 按账户 to 交易账户, in line with the placeholder of the list, such
  // as 请选择交易账户.
  const options = [{ _key: 'ALL', _label: '全部' }, ...kinds.map((kind) => ({ _key: kind, _label: ways[kind][verb ? 'label' : 'by'] }))]
  const way = choice<Query>('itemType', label, options, { placeholder, all: 'ALL', clearable: false })
  const lists = kinds.map((kind) => {
    const { list, label, columns } = ways[kind]
    const condition = records<Query>(list, label, columns, verb ? `${verb}${label}` : '点击选择')
    return { kind, condition, rules: [{ required: true, message: `请选择${label}` }] }
  })
  return [
    {
      ...way,
      keys: ['itemType', ...kinds.map((kind) => ways[kind].list)],
      field: {
        ...way.field,
        // Starts again from wholeCompany() instead of changing `itemType` alone, so that the
        // choice is written together with a whole scope. `itemType` stands after the spread, or
        // the one chosen could be overwritten.
        write: (value: unknown): object => ({ ...wholeCompany(), itemType: (value as { _key: ScopeKind })._key }),
      } as Condition<Query>['field'],
      // The way speaks for the list that belongs to it. With ALL no kind matches, and nothing is
      // said.
      says: (query) => lists.find(({ kind }) => kind === query.itemType)?.condition.says(query) ?? '',
    },
    ...lists.map(({ kind, condition, rules }) => ({
      ...condition,
      // The way says them.
      keys: [],
      field: {
        ...condition.field,
        props: { ...condition.field.props, rules },
        // At most one list shows at a time, and with ALL none does.
        show: ({ itemType }: Query) => itemType === kind,
      } as Condition<Query>['field'],
    })),
  ]
}

/**
 * Without `required` the field gets no rule at all, as spreading undefined adds nothing. The query
 * holds a single month, which is why both bounds of `days` name the same key.
 */
export const oneMonth = <Query extends { yyyyMM: string }>(
  required?: string,
  queryQuickBtn: (QuickLabel | '下月')[] = ['上月', '下月', '本月'],
): Condition<Query> => ({
  keys: ['yyyyMM'],
  field: {
    type: 'datePicker',
    name: 'yyyyMM',
    label: '查询月份',
    props: {
      ...(required && { rules: [{ required: true, message: required }] }),
      type: 'year-month',
      formatter: (date: string) => monthFormat(date),
      clearable: false,
      showQuickBtn: false,
      showQueryQuickBtn: true,
      queryQuickBtn,
    },
  },
  says: ({ yyyyMM }) => yyyyMM,
  days: { bounds: ['yyyyMM', 'yyyyMM'] },
})

/**
 * The two keys are those of MonthsAsked, begin first. The comparison page asks with other keys and
 * so calls months() itself.
 */
const range = (label: string) => months<MonthsAsked>(['begin_yyyy_MM', 'end_yyyy_MM'], label, rangeButtons)

export const monthConditions = [oneMonth<MonthAsked>(), ...scope<MonthAsked>()]
export const monthTabConditions = [oneMonth<MonthAsked>(), ...scope<MonthAsked>({ placeholder: '请选择类别', verb: '请选择' })]
export const monthsConditions = [range('查询月份'), ...scope<MonthsAsked>()]
export const listConditions = [
  range('报表月份'),
  ...scope<MonthsAsked>({ label: '类别', placeholder: '点击选择类型', verb: '点击选择' }, ['ACCOUNT', 'DEPT']),
]
export const buildConditions = [range('报表月份')]

/** Each subject can be changed for another one. */
export function compareConditions(max?: number) {
  // Keeps the keys and wording of the usual subject condition and swaps its field. `props` is
  // replaced as a whole, not merged, so whatever subjects() put there is gone and `max` is all
  // that is handed over.
  const chosen = subjects<CompareAsked>('balanceKmIds')
  const field = { ...chosen.field, type: 'subjectFields', props: { max } } as Condition<CompareAsked>['field']
  return [months<CompareAsked>(['beginRq', 'endRq'], '查询月份'), { ...chosen, field }]
}
