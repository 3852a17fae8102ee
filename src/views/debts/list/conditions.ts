import { amounts, choice, days, keyword, months, records, subjects, toggle, type Condition } from '@/components/lists/conditions'
import type { Entries } from '@/components/lists/listConfig'
import type { DebtSettings } from '@/store/debts/config'
import type { DebtAsked } from '@/store/debts/query'
import type { MasterMapName } from '@/store/masterData/maps'
import { lastMonthsRange } from '@/utils/dateUtil'
import { invoiceNeedOptions, shouldDateTypeOptions, shouldYeFilterOptions, type DateTypeOption } from '@/utils/optionTables'
import type { Side } from '../sides'

const businessDate = { _key: '-1', text: '业务日期' }

/** A list of its own, a tab beside other records, or a page with the conditions alone. */
export type Place = 'list' | 'tab' | 'page'

/** The dates that a range can be about. Reports ask lists by the business date, too; on a page it can be chosen. */
export function dateKinds({ should }: Side, { dueFirst }: DebtSettings, place: Place, asked = ''): DateTypeOption[] {
  const [due, ...others] = shouldDateTypeOptions.map((kind) => (kind.conf ? { ...kind, text: `${should}日期` } : kind))
  if (place !== 'page') return [due, ...others, ...(asked === businessDate._key ? [businessDate] : [])]
  return [...(dueFirst ? [due, businessDate] : [businessDate, due]), ...others]
}

/** What receivables or payables can be asked for, and what they are asked for already: by a report, for example. */
export function debtConditions(
  side: Side,
  settings: DebtSettings,
  place: Place,
  asked: Partial<DebtAsked> = {},
): Entries<Condition<DebtAsked>> {
  const [inTab, onPage] = [place === 'tab', place === 'page']
  const tap = onPage ? '点击选择' : undefined
  const named = (key: keyof DebtAsked, label: string, columns: MasterMapName) =>
    (settings.enableItem(key) || String(asked[key] ?? '') !== '') && records(key, label, columns, tap)

  return [
    days(['beginShouldRq', 'endShouldRq'], {
      name: 'shouldRqOrCreateRq',
      columns: dateKinds(side, settings, place, asked.shouldRqOrCreateRq),
    }),
    !onPage && days(['beginYwjyRq', 'endYwjyRq'], '业务日期'),
    !onPage && months(['beginReportYearMonth', 'endReportYearMonth'], '账期'),
    toggle('hasChildRecord', '仅查明细', '0', '1'),
    keyword(
      'shouldZy',
      side.kind === 'pay' && place === 'list' ? '请输入摘要或票据关键字' : '请输入摘要或关键字',
      '关键字',
      ({ list: 'refused', tab: 'marked', page: 'markedOnPage' } as const)[place],
    ),
    choice('queryShouldYeType', onPage ? '余额' : '余额类型', shouldYeFilterOptions, { placeholder: tap ?? '请选择余额', all: '0' }),
    settings.useInvoice && choice('notdbInvoiceYeType4Query', '发票余额', invoiceNeedOptions, { placeholder: tap ?? '点击发票余额类型' }),
    settings.enableItem('dmBalanceKmId') &&
      subjects('dmBalanceKmId', onPage ? `${side.kmClass}科目` : '收支科目', {
        singleField: side.kmClass,
        selectParent: inTab,
        placeholder: tap,
      }),
    named('accountId', '交易账户', 'dmAccounts'),
    named('dmPartnerId', '对方单位', 'dmPartners'),
    named('dmProjectId', '归属项目', 'dmProjects'),
    named('dmDeptId', '归属部门', 'dmDepts'),
    named('employeeId', '经办人', 'dmEmployees'),
    inTab && named('dmSalermanId', '业务员', 'dmSalermans'),
    inTab && named('balanceHwId', '货物', 'dmBalanceHws'),
    inTab && settings.enableItem('balanceDj') && amounts(['beginBalanceDj', 'endBalanceDj'], '单价', ['单价起', '单价止']),
    inTab && settings.enableItem('balanceSl') && amounts(['beginBalanceSl', 'endBalanceSl'], '数量', ['数量起', '数量止']),
  ]
}

/** From when on records are listed, as the company has set it. */
export const usualStart = ({ listQueryLastMonth }: DebtSettings) => lastMonthsRange(listQueryLastMonth).startDate
