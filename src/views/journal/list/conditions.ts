import { amounts, choice, days, keyword, months, record, records, subjects, type Condition } from '@/components/lists/conditions'
import type { Entries } from '@/components/lists/listConfig'
import type { JournalAsked } from '@/store/journal/query'
import { useCompanyStore } from '@/store/masterData/company'
import type { MasterMapName } from '@/store/masterData/maps'
import { rjzDateTypeOptions, type DateTypeOption, type OptionItem } from '@/utils/optionTables'

const [expense, income, both]: OptionItem[] = [
  { _key: '-1', _label: '支出' },
  { _key: '1', _label: '收入' },
  { _key: '', _label: '全部' },
]
/** Where entries are listed, where they are picked for other records, and where those of a project or department are listed. */
export const directions = [expense, income, both]
export const pickedDirections = [income, expense, both]
export const ownedDirections = [both, income, expense]

/** Some screens call the first date otherwise. */
export const businessDateKinds = rjzDateTypeOptions.map((kind) => (kind._key ? kind : { ...kind, text: '业务日期' }))

interface Options {
  /** One record of each kind can be chosen, not several. */
  single?: boolean
  /** Months of account are asked for where several records can be chosen; here where one can, too. */
  withMonths?: boolean
  /** Only incomes, or only expenses, are listed: there is no direction to choose. */
  only?: '1' | '-1' | ''
  ways?: OptionItem[]
  dateKinds?: DateTypeOption[]
  /** Whether a field, named by the member of the entry that holds it, is in use. */
  asks?: (field: string) => boolean
  /** Salesmen, 货物, prices and quantities. */
  hw?: boolean
  bookedBy?: boolean
  /** The sum is asked for at the end, not before the account. */
  sumLast?: boolean
  /** What happens to a keyword with signs that no summary has. */
  badKeyword?: 'refused' | 'marked' | 'free'
  /** How the sum and the subject are called. */
  names?: { sum?: string; subject?: string }
  placeholders?: { zy?: string; account?: string; direction?: string; sum?: string; subject?: string }
}

type Of = Condition<JournalAsked>

/** One subject. While only incomes or expenses are asked for, only theirs are offered. */
const subject = (label = '收支科目', placeholder?: string): Of => ({
  ...record('dmBalanceKmId', label, 'dmBalanceKm'),
  field: {
    type: 'treePicker',
    name: 'dmBalanceKmId',
    label,
    props: ({ balanceIncPay }) => ({
      placeholder,
      groupTreeData: 'dmBalanceAllKm',
      allowToSelectParent: true,
      useTabs: !balanceIncPay,
      keyName: directions.find(({ _key }) => _key && _key === balanceIncPay)?._label ?? '',
    }),
    read: ({ dmBalanceKmId }) => ({ ...useCompanyStore().dmBalanceAllKm.get(Number(dmBalanceKmId)) }),
    write: (value) => ({ dmBalanceKmId: (value as { _key?: string } | null)?._key ?? '' }),
  },
})

/** What lists of entries can be asked for. */
export function entryConditions({
  single,
  withMonths = !single,
  only,
  ways = directions,
  dateKinds = rjzDateTypeOptions,
  asks = () => true,
  hw,
  bookedBy,
  sumLast,
  badKeyword,
  names = {},
  placeholders = {},
}: Options): Entries<Of> {
  const named = (key: keyof JournalAsked, label: string, columns: MasterMapName, placeholder?: string): Of | false =>
    asks(key) && (single ? record(key, label, columns, placeholder) : records(key, label, columns, placeholder))
  const sum: Of = amounts(['beginBalanceJe', 'endBalanceJe'], names.sum ?? '交易金额区间', [
    placeholders.sum ?? '最低金额',
    placeholders.sum ?? '最高金额',
  ])

  return [
    days(['beginBalanceRq', 'endBalanceRq'], { name: 'balanceRqOrCreateRq', columns: dateKinds }),
    withMonths && months(['beginReportYearMonth', 'endReportYearMonth'], '账期'),
    keyword('balanceZy', placeholders.zy ?? '请输入摘要或关键字', '关键字', badKeyword),
    !sumLast && sum,
    named('accountId', '交易账户', 'dmAccounts', placeholders.account),
    !only && choice('balanceIncPay', '收支方向', ways, { placeholder: placeholders.direction }),
    asks('dmBalanceKmId') && (single ? subject(names.subject, placeholders.subject) : subjects('dmBalanceKmId')),
    named('dmPartnerId', '对方单位', 'dmPartners'),
    named('dmProjectId', '归属项目', 'dmProjects'),
    named('dmDeptId', '归属部门', 'dmDepts'),
    named('employeeId', '经办人', 'dmEmployees'),
    hw && named('dmSalermanId', '业务员', 'dmSalermans'),
    hw && named('balanceHwId', '货物', 'dmBalanceHws'),
    hw && asks('balanceDj') && amounts(['beginBalanceDj', 'endBalanceDj'], '单价', ['单价起', '单价止']),
    hw && asks('balanceSl') && amounts(['beginBalanceSl', 'endBalanceSl'], '数量', ['数量起', '数量止']),
    bookedBy && record('createUserId', '记账人', 'dmUsers'),
    sumLast && sum,
  ]
}
