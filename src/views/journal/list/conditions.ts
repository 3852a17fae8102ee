import type { DmUser } from '@/api/masterData'
import type { Entries } from '@/components/lists/listConfig'
import type { QueryField } from '@/components/lists/queryConfig'
import type { DmOption } from '@/store/masterData/options'
import type { MasterMapName } from '@/store/masterData/maps'
import { monthFormat, type DateRange } from '@/utils/dateUtil'
import { rjzDateTypeOptions, type DateTypeOption, type OptionItem } from '@/utils/optionTables'
import { validateUtil } from '@/utils/validateUtil'

interface Range {
  begin?: string | number
  end?: string | number
}

/** What a journal list is asked for, while it is edited. */
export interface JournalFilters<Chosen extends object = object> {
  jyrqRange: Partial<DateRange>
  /** Which date the range is about. */
  balanceRqOrCreateRq: Partial<DateTypeOption>
  months?: Partial<DateRange>
  zy: string
  jeRange: Range
  balanceIncPay: Partial<OptionItem>
  /** The chosen record, or the keys of several; so are the next ones. */
  account: Chosen
  balanceKm: Chosen
  partner: Chosen
  project: Chosen
  dept: Chosen
  employee: Chosen
  salerman?: Chosen
  hw?: Chosen
  djRange?: Range
  slRange?: Range
  /** Who booked the entry. */
  user?: Partial<DmOption<DmUser>>
}

export const directions: OptionItem[] = [
  { _key: '-1', _label: '支出' },
  { _key: '1', _label: '收入' },
  { _key: '', _label: '全部' },
]

export const directionOf = (key: unknown) => directions.find(({ _key }) => _key === String(key))
export const dateKindOf = (key: unknown) => rjzDateTypeOptions.find(({ _key }) => _key === String(key ?? '')) ?? rjzDateTypeOptions[0]

/** Some screens call the first date otherwise. */
export const businessDateKinds = rjzDateTypeOptions.map((kind) => (kind._key ? kind : { ...kind, text: '业务日期' }))

const message = '输入的内容有不合规的字符。'

const keywordProps = {
  refused: { rules: [{ pattern: validateUtil.safeText, message, validateEmpty: false }] },
  marked: ({ zy }: JournalFilters) => ({ errorMessage: zy && !validateUtil.safeText.test(zy) ? message : '' }),
  free: {},
}

interface Options {
  /** Several of a kind can be chosen. */
  several?: boolean
  dateKinds?: DateTypeOption[]
  /** Whether a field, named by the member of the entry that holds it, is in use. */
  asks?: (field: string) => boolean
  months?: boolean
  /** Salesmen, goods, prices and quantities. */
  goods?: boolean
  bookedBy?: boolean
  /** The sum is asked for at the end, not before the account. */
  sumLast?: boolean
  /** What happens to a keyword with signs that no summary has. */
  badKeyword?: keyof typeof keywordProps
  placeholders?: { zy?: string; account?: string }
}

type Condition = QueryField<JournalFilters>

export function journalConditions<Chosen extends object>({
  several,
  dateKinds = rjzDateTypeOptions,
  asks = () => true,
  months,
  goods,
  bookedBy,
  sumLast,
  badKeyword = 'refused',
  placeholders = {},
}: Options): Entries<QueryField<JournalFilters<Chosen>>> {
  const record = (
    name: 'account' | 'partner' | 'project' | 'dept' | 'employee' | 'salerman' | 'hw',
    label: string,
    columns: MasterMapName,
  ): Condition =>
    several
      ? {
          type: 'searchField',
          name,
          label,
          props: { multiple: true, columns, placeholder: (name === 'account' && placeholders.account) || `请选择${label}` },
        }
      : { type: 'recordPicker', name, label, props: { columns } }

  const range = (name: 'jeRange' | 'djRange' | 'slRange', label: string, placeholder: string, endPlaceholder: string): Condition => ({
    type: 'inputRange',
    name,
    label,
    props: { type: 'number', placeholder, endPlaceholder },
  })

  const sum = range('jeRange', '交易金额区间', '最低金额', '最高金额')
  const keyword = keywordProps[badKeyword]
  const zy = { placeholder: placeholders.zy ?? '请输入摘要或关键字', clearable: true }

  const subject: Condition = several
    ? { type: 'subjectPicker', name: 'balanceKm', label: '收支科目', props: { multiple: true } }
    : {
        type: 'treePicker',
        name: 'balanceKm',
        label: '收支科目',
        props: ({ balanceIncPay: { _key, _label } }) => ({
          groupTreeData: 'dmBalanceKm',
          allowToSelectParent: true,
          useTabs: !_key,
          keyName: _key ? _label : '',
        }),
      }

  const conditions: Entries<Condition> = [
    {
      type: 'queryDateRange',
      name: 'jyrqRange',
      label: { name: 'balanceRqOrCreateRq', columns: dateKinds },
      props: { quickBtn: ['本日', '上月', '本月', '3日', '7日', '30日'] },
    },
    months && {
      type: 'queryDateRange',
      name: 'months',
      label: '账期',
      props: { type: 'year-month', formatter: (date: string) => monthFormat(date), quickBtn: ['本月', '上月', '本季', '本年', '上年'] },
    },
    {
      type: 'input',
      name: 'zy',
      label: '关键字',
      props: (model) => ({ ...zy, ...(typeof keyword === 'function' ? keyword(model) : keyword) }),
    },
    !sumLast && sum,
    asks('accountId') && record('account', '交易账户', 'dmAccounts'),
    { type: 'picker', name: 'balanceIncPay', label: '收支方向', props: { columns: directions } },
    asks('dmBalanceKmId') && subject,
    asks('dmPartnerId') && record('partner', '对方单位', 'dmPartners'),
    asks('dmProjectId') && record('project', '归属项目', 'dmProjects'),
    asks('dmDeptId') && record('dept', '归属部门', 'dmDepts'),
    asks('employeeId') && record('employee', '经办人', 'dmEmployees'),
    goods && asks('dmSalermanId') && record('salerman', '业务员', 'dmSalermans'),
    goods && asks('balanceHwId') && record('hw', '货物', 'dmBalanceHws'),
    goods && asks('balanceDj') && range('djRange', '单价', '单价起', '单价止'),
    goods && asks('balanceSl') && range('slRange', '数量', '数量起', '数量止'),
    bookedBy && { type: 'recordPicker', name: 'user', label: '记账人', props: { columns: 'dmUsers' } },
    sumLast && sum,
  ]
  // What is chosen is the pickers' business, which are told by their kind.
  return conditions as Entries<QueryField<JournalFilters<Chosen>>>
}
