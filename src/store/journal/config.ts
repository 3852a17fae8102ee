/*
 * Reads the journal configuration of a company, a loose document of settings, into forms that
 * screens can use. `journalDocument` takes the document out of the answer, `journalFields` merges
 * it with the fixed field table, and `parseJournalConfig` puts both together with the company's
 * own fields under the names of the tab. `withFieldOptions` works separately, on the user fields
 * of the whole configuration.
 */
import type { JournalUserField, RjzConfig } from '@/api/journal'
import { isEmptyValue } from '@/utils/commonUtil'
import { isOn, journalFieldTable, mergeFieldConfigs } from '@/utils/optionTables'
import { withOptions, type UserFields } from '../kit/userFields'

type Setting = string | number
type UserFieldNumber = 1 | 2 | 3 | 4 | 5

/**
 * Settings with a fixed name. Those that exist per journal field, such as `valid_dept`, are
 * covered by the pattern in `JournalDocument`.
 */
type Name =
  | 'list_def_order'
  | 'list_def_days'
  | 'list_def_count'
  | 'update_def_days'
  | 'check_bank_days'
  | 'input_ye_default_negative'
  | 'zy_maxlen'
  | 'unauto_analy_balancezy'
  | 'valid_multi_detail'
  | 'homepage_je_jldw'
  | 'right_by_account'
  | `${'inc' | 'pay'}_invoice_relate`
  | `${'v' | 's' | 'l' | 't'}_lb_${UserFieldNumber}`
  | `${'edit' | 'query'}_self`
  | 'dmcols'

/** How a company keeps its journal. Switches are on as 1 or "1": ask `isOn`. */
export type JournalDocument = Readonly<Partial<Record<Name, Setting>>> & {
  /**
   * Any ending is accepted after the prefix, so the compiler doesn't notice a misspelt field name.
   */
  readonly [field: `${'valid' | 'dmcol' | 'isnotnull'}_${string}`]: Setting | undefined
}

export interface JournalConfig extends RjzConfig {
  userFieldMap: UserFields
}

/**
 * An empty document when there is no configuration, so that callers can read settings without a
 * check.
 */
export const journalDocument = ({ companyConfig }: Partial<RjzConfig>): JournalDocument => companyConfig?.jsonDatas ?? {}

/** The option that a record's stored value names. */
export const userFieldOption = ({ map_lb }: JournalUserField, stored: string | number) =>
  Object.values(map_lb ?? {}).find(({ dmId }) => String(dmId) === String(stored))

export const withFieldOptions = (config: RjzConfig): JournalConfig => ({ ...config, userFieldMap: withOptions(config.userFieldMap) })

/** The fields as the company has configured them. A field is shown in lists by its own key, or by its character in `marks`. */
export const journalFields = (document: JournalDocument, marks = '') =>
  mergeFieldConfigs(journalFieldTable, document, {
    // `undefined` leaves the decision to the field's own `valid_` key; a field marked `disabled`
    // in the table stays on regardless of it.
    enableFn: (_, { disabled }) => disabled || undefined,
    // The place in `journalFieldTable` gives a character its meaning, so reordering that table
    // changes what stored strings show. Anything but "1" yields `undefined` and the `dmcol_` key
    // decides: a "0" here doesn't hide a field that its key shows.
    showFn: (_, field) => marks[journalFieldTable.indexOf(field)] === '1' || undefined,
  })

/**
 * `Number` makes NaN of a setting that is absent and 0 of an empty one. NaN passes through `??`,
 * so users of these numbers have to test for it.
 */
const settingsOf = (document: JournalDocument, userFields: JournalUserField[]) => ({
  listQueryOrder: document.list_def_order,
  listQueryLastday: Number(document.list_def_days),
  listPageSize: Number(document.list_def_count),
  updateDay: Number(document.update_def_days),
  maxlen: Number(document.zy_maxlen),
  jeJldw: document.homepage_je_jldw,
  checkBankDays: document.check_bank_days,
  alloNegativeNumber: isOn(document.input_ye_default_negative),
  accountPower: isOn(document.right_by_account),
  useDetails: isOn(document.valid_multi_detail),
  useIncInvoic: isOn(document.inc_invoice_relate),
  usePayInvoic: isOn(document.pay_invoice_relate),
  permissionEdit: isOn(document.edit_self),
  permissionQuery: isOn(document.query_self),
  fields: journalFields(document, String(document.dmcols ?? '')),
  customField: userFields.map((field) => ({
    id: field.id,
    text: field.tlb,
    enable: isOn(field.vlb),
    show: isOn(field.slb),
    isSelect: isOn(field.llb),
    type: field.name_dmType_for_map_lb,
    columns: Object.values(field.map_lb ?? {}).map((option) => ({
      ...option,
      _label: option.dmName,
      _value: option.dmId,
      _key: option.dmId,
    })),
  })),
})

export type JournalSettings = ReturnType<typeof settingsOf>

/** The configuration under the names that the journal tab and the entry form use; nothing while there is none. */
export function parseJournalConfig(config: Partial<RjzConfig>): Partial<JournalSettings> {
  const document = journalDocument(config)
  // An empty document gives an empty object even if there are user fields; otherwise the result
  // would be full of NaN and switches that are off, as if the company had chosen them.
  return isEmptyValue(document) ? {} : settingsOf(document, Object.values(config.userFieldMap ?? {}))
}
