import type { ShouldIncPayConfigAnswer } from '@/api/debts'
import {
  mergeFieldConfigs,
  parseShouldIncPayConfig,
  shouldIncFieldTable,
  shouldPayFieldTable,
  type ConfigDocument,
} from '@/utils/optionTables'
import { withOptions, type UserFields } from '../kit/userFields'

/** Receivables or payables, as the keys of the configuration call them. */
type DebtKind = 'inc' | 'pay'

export interface DebtConfig extends ShouldIncPayConfigAnswer {
  incUserFieldMap: UserFields
  payUserFieldMap: UserFields
}

export const withFieldOptions = (config: ShouldIncPayConfigAnswer): DebtConfig => ({
  ...config,
  incUserFieldMap: withOptions(config.incUserFieldMap),
  payUserFieldMap: withOptions(config.payUserFieldMap),
})

/** The fields of a record, in their fixed order, as the company uses them. */
export function debtFields(document: ConfigDocument, kind: DebtKind) {
  const shown = String(document[`${kind}_dmcols`] ?? '').split(';')
  return mergeFieldConfigs(kind === 'inc' ? shouldIncFieldTable : shouldPayFieldTable, document, {
    enableField: `valid_${kind}`,
    isnotnullField: `isnotnull_${kind}`,
    enableFn: (_, { disabled }) => disabled || undefined,
    showFn: (_, { prop }) => shown.includes(prop),
  })
}

/** How the company keeps its receivables or its payables. Before the configuration is there: as a new company does. */
export function debtSettings(config: Partial<DebtConfig>, kind: DebtKind) {
  const document: ConfigDocument = config.companyConfig?.jsonDatas ?? {}
  const userFields = config[`${kind}UserFieldMap`] ?? {}
  const parsed = parseShouldIncPayConfig(document, kind, userFields)
  const fields = debtFields(document, kind)
  const find = (name: string) => fields.find(({ field }) => field === name)
  return {
    ...parsed,
    listPageSize: Number(parsed.listPageSize || 10),
    listQueryLastMonth: Number(parsed.listQueryLastMonth || 1),
    listQueryShouldYe: String(parsed.listQueryShouldYe || 1),
    /** Cards and rows begin with the due date, not with the business date. */
    dueFirst: parsed.listFirstShowField === 'should_rq',
    fields,
    /** By number, only those in use. */
    userFields,
    /** Whether a field is in use, named by the member of the record that holds it. */
    enableItem: (name: string) => find(name)?.enable ?? false,
  }
}

export type DebtSettings = ReturnType<typeof debtSettings>
