/*
 * Builds the search conditions for the debts listed under one project or department. The side
 * supplies the subject wording and the date choices, the settings decide whether the invoice
 * balance can be asked for, and the owner's kind decides the rest. A condition that doesn't apply
 * stands in the array as `false`, so whoever reads the entries has to drop those first, as
 * `others` in owner.ts does with `present`. For kind 'dept' with id 7 the department condition
 * also gets `everything: { dmDeptId: '7' }` and a project condition follows it; for a project the
 * spread of `false` adds nothing.
 */
import { choice, days, keyword, months, record, records, subjects, toggle, type Condition } from '@/components/lists/conditions'
import type { Entries } from '@/components/lists/listConfig'
import type { DebtSettings } from '@/store/debts/config'
import type { DebtAsked } from '@/store/debts/query'
import type { MasterMapName } from '@/store/masterData/maps'
import { invoiceNeedOptions, type OptionItem } from '@/utils/optionTables'
import { dateKinds } from '../debts/list/conditions'
import type { Side } from '../debts/sides'
import type { OwnerKind } from './owner'

/** These ask for whole amounts or more. */
const balances: OptionItem[] = [
  { _key: '0', _label: '全部' },
  { _key: '-1', _label: '余额不为0' },
  { _key: '1', _label: '余额大于0' },
  { _key: '1000', _label: '大于等于1千' },
  { _key: '5000', _label: '大于等于5千' },
  { _key: '10000', _label: '大于等于1万' },
  { _key: '-2', _label: '余额等于0' },
]

/**
 * The prompt of the conditions made by `named`, of the invoice balance and of `userId`. The
 * balance and subject conditions bring their own wording.
 */
const placeholder = '点击选择'
const named = (key: keyof DebtAsked, label: string, columns: MasterMapName) => records<DebtAsked>(key, label, columns, placeholder)

/** What the receivables or payables of a project or department can be asked for. A department's own is there from the start. */
export const ownedDebtConditions = (
  side: Side,
  settings: DebtSettings,
  { kind, id }: { kind: OwnerKind; id: number },
): Entries<Condition<DebtAsked>> => [
  days(['beginShouldRq', 'endShouldRq'], { name: 'shouldRqOrCreateRq', columns: dateKinds(side, settings, 'list') }),
  days(['beginYwjyRq', 'endYwjyRq'], '业务日期'),
  months(['beginReportYearMonth', 'endReportYearMonth'], '账期'),
  toggle('hasChildRecord', '仅查明细', '0', '1'),
  keyword('shouldZy', '请输入关键字'),
  named('dmPartnerId', '对方单位', 'dmPartners'),
  { ...named('dmDeptId', '归属部门', 'dmDepts'), ...(kind === 'dept' && { everything: { dmDeptId: String(id) } }) },
  kind === 'dept' && named('dmProjectId', '归属项目', 'dmProjects'),
  named('employeeId', '经办人', 'dmEmployees'),
  choice('queryShouldYeType', '余额', balances, { placeholder: '请选择收支方向', all: '0', clearable: false }),
  subjects('dmBalanceKmId', `${side.kmClass}科目`, { singleField: side.kmClass, placeholder: `请选择${side.kmClass}科目` }),
  settings.useInvoice && choice('notdbInvoiceYeType4Query', '发票余额', invoiceNeedOptions, { placeholder }),
  record('userId', '记账人', 'dmUsers', placeholder),
]
