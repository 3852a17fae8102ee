/*
 * Builds the rows of an entry's form as data for the form table. Rules and settings come from the
 * journal store and the lock on date and code from the entry, so the store needs its configuration
 * before these functions are called.
 */
import { getMaxAccountBalanceCode } from '@/api/journal'
import { analysisRow, type AnalysisField } from '@/components/forms/analysisRows'
import { configured, userFieldRows } from '@/components/forms/configured'
import { nextNumber, type FormRow } from '@/components/forms/formTable'
import { useCompanyStore } from '@/store/masterData/company'
import { useRjzStore } from '@/store/journal/rjz'
import type { Entry } from './entry'
import type { EntryModel } from './entryModel'

type Row = FormRow<EntryModel>

/**
 * `isReconciled` is read here as a plain boolean, so the row has to be built again to follow a
 * change of it.
 */
export const dateRow = ({ isReconciled }: Entry): Row => ({
  name: 'balanceRq',
  label: '交易日期',
  type: 'date',
  placeholder: '点击选择',
  readonly: isReconciled.value,
  rules: useRjzStore().formRules.balanceRq,
})

/**
 * The company is looked up inside the callback, so the number asked for is that of the company
 * current at that moment.
 */
export const codeRow = ({ isReconciled }: Entry): Row => ({
  name: 'balanceCode',
  label: '记账编号',
  locked: true,
  readonly: isReconciled.value,
  placeholder: '请输入记账编号',
  picks: [nextNumber(() => getMaxAccountBalanceCode({ companyId: useCompanyStore().currentCompanyId }))],
})

/** The fields that the company has added to its journal. */
export function addedRows() {
  // One set of rules, `custom`, serves all added fields.
  const { rjzConfig, formRules } = useRjzStore()
  return userFieldRows<EntryModel>(rjzConfig.userFieldMap, { rules: formRules.custom })
}

/** What an entry may say beside its amount, account and subject, from top to bottom. `changes`: what a row has of its own. */
export function optionalRows(changes: Partial<Record<AnalysisField, Partial<Row>>>) {
  const { formRules, listConf } = useRjzStore()
  const names = ['dmProjectId', 'dmPartnerId', 'dmDeptId', 'dmSalermanId', 'balanceHwId', 'balanceSl', 'balanceDj', 'employeeId'] as const
  // `changes` is spread last and so wins over the defaults: `{ balanceSl: { optional: false } }`
  // makes the quantity a fixed row. The month and the files don't look at it.
  return configured<EntryModel>(listConf, [
    ...names.map((name) => analysisRow(name, { optional: true, rules: formRules[name], ...changes[name] })),
    { name: 'reportYearMonth', type: 'month', placeholder: '点击选择账期', clearable: false, optional: true },
    { name: 'pics', label: '附加票据', type: 'files', optional: true },
  ])
}

/** As their buttons stand. */
export const optionalNames = [
  'dmSalermanId',
  'balanceHwId',
  'balanceSl',
  'balanceDj',
  'dmProjectId',
  'dmPartnerId',
  'dmDeptId',
  'employeeId',
  'pics',
  'reportYearMonth',
] as const
