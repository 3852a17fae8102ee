/*
 * Makes the rows of the forms for receivables and payables as plain descriptions, each named after
 * a field of `DebtModel`. The `Side` gives the words and the direction of the subjects, and the
 * company's `DebtSettings` give the added and the optional fields. A form puts its rows together
 * from these and changes single ones through the partial rows that it passes. Currencies and the
 * next number are fetched inside callbacks, so they are those of the moment when the form asks.
 */
import { getMaxShouldIncPayCode } from '@/api/debts'
import { analysisRow, peopleOfDept, type AnalysisField } from '@/components/forms/analysisRows'
import { configured, userFieldRows } from '@/components/forms/configured'
import { nextNumber, type FormRow, type RowPick } from '@/components/forms/formTable'
import { amountRule, noteRule, required } from '@/components/records/fieldRules'
import type { DebtSettings } from '@/store/debts/config'
import { entryRules } from '@/store/kit/entryRules'
import { useCompanyStore } from '@/store/masterData/company'
import { monthEnd, nextMonthEnd } from '@/utils/dateUtil'
import { splitFieldConfigs } from '@/utils/optionTables'
import { validateUtil } from '@/utils/validateUtil'
import type { Side } from '../sides'
import type { DebtModel } from './debtModel'

/** What the forms of receivables and payables have in common; each adds what it has of its own. */
type Row = FormRow<DebtModel>

const monthEnds: RowPick[] = [
  { text: '月末', value: monthEnd },
  { text: '下月末', value: nextMonthEnd },
]

/**
 * Rules that a form passes are put before `amountRule` and never replace it. Everything else in
 * `more` is spread last and wins over what stands here.
 */
export const amountRow = ({ should }: Side, { rules = [], ...more }: Partial<Row> = {}) =>
  ({
    name: 'shouldJe',
    label: `${should}金额`,
    type: 'amount',
    above: true,
    placeholder: '请输入金额',
    unit: { name: 'dmMoneyRateId', options: () => [...useCompanyStore().dmMoneyRates.values()], key: 'dmMoneyRateId' },
    rules: [...rules, amountRule],
    ...more,
  }) as Row

/**
 * `partner` changes the partner's row alone; both dates and the subject stay required whatever a
 * form passes.
 */
export const mainRows = ({ should, kmClass }: Side, partner?: Partial<Row>): Row[] => [
  { name: 'ywjyRq', label: '业务日期', type: 'date', clearable: false, rules: [required('业务日期不能为空')] },
  { name: 'shouldRq', label: `${should}日期`, type: 'date', picks: monthEnds, rules: [required(`${should}日期不能为空`)] },
  analysisRow('dmPartnerId', partner),
  {
    name: 'dmBalanceKmId',
    label: `${should}科目`,
    type: 'subject',
    direction: kmClass,
    clearable: false,
    rules: [required(`${should}科目不能为空`)],
  },
]

/**
 * The note may stay empty here. `optionalRows` spreads this row and replaces its rules with
 * stricter ones.
 */
export const noteRow: Row = { name: 'shouldZy', label: '摘要', type: 'note', placeholder: '请输入摘要（选填）', rules: [noteRule] }

/** The fields that the company has added. */
export const addedRows = ({ userFields }: DebtSettings) => userFieldRows<DebtModel>(userFields, { key: 'dmName' })

/**
 * The company is read when the number is asked for, not when the row is made, and the side goes
 * along with it.
 */
export const codeRow = ({ should, side }: Side, more?: Partial<Row>) =>
  ({
    name: 'shouldCode',
    label: `${should}编号`,
    locked: true,
    placeholder: '请输入编号',
    picks: [nextNumber(() => getMaxShouldIncPayCode({ companyId: useCompanyStore().currentCompanyId, shouldIncPay: side }))],
    ...more,
  }) as Row

/**
 * `codeRow` has no rules of its own: these take effect only where a form passes them in `more`.
 */
export const codeRules = [required('编号不能为空'), { pattern: validateUtil.title, message: '输入的内容有不合规字符。' }]

/** What the company may have switched off, require or want to be asked about. */
export function optionalRows({ fields }: DebtSettings) {
  // Rules by field name, made from the fields that the company requires; the rows below look up
  // their own.
  const rules = entryRules(splitFieldConfigs(fields).required)
  // `more` comes after the rules, so a row that brings its own would replace the company's.
  const optional = (name: AnalysisField, more?: Partial<Row>) =>
    analysisRow<DebtModel>(name, { optional: true, rules: rules[name], ...more })
  // The company's settings go in together with every row that could be asked for. The note doesn't
  // look up `rules` but is required by a rule of its own, and the month has no rule at all.
  return configured<DebtModel>(fields, [
    optional('dmProjectId'),
    optional('dmDeptId'),
    { name: 'reportYearMonth', type: 'month', placeholder: '请选择账期', clearable: false, optional: true },
    optional('employeeId', peopleOfDept),
    optional('dmSalermanId'),
    optional('balanceHwId'),
    optional('balanceSl'),
    optional('balanceDj'),
    {
      ...noteRow,
      placeholder: '请输入摘要',
      optional: true,
      rules: [required('摘要不能为空'), { pattern: validateUtil.safeText, message: '请输入正确的摘要。' }],
    },
  ])
}

/** As their buttons stand. */
export const optionalNames = [
  'dmProjectId',
  'dmDeptId',
  'employeeId',
  'dmSalermanId',
  'balanceHwId',
  'balanceSl',
  'balanceDj',
  'shouldZy',
  'reportYearMonth',
  'pics',
] as const
