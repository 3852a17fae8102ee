import type { FieldRule } from 'vant'
import type { FieldConfig } from '@/utils/optionTables'
import { present, type Entries, type Member } from '../lists/listConfig'
import type { FormRow } from './formTable'

const isRequired = ({ showNotNull, isnotnull }: FieldConfig) => !showNotNull || isnotnull === '1'

/**
 * The rows as a company has configured the fields of its records: what a row's rules ask for is asked for only where it is required,
 * and one that is required doesn't fold. A field that isn't in use has no row, an optional one keeps it for the value that it holds.
 */
export const configured = <Model>(fields: readonly FieldConfig[], rows: Entries<FormRow<Model>>): FormRow<Model>[] =>
  present(rows).flatMap((row) => {
    const config = fields.find(({ field }) => field === row.name)
    if (!config) return row
    if (!config.enable && !row.optional) return []
    const required = config.enable && isRequired(config)
    return {
      ...row,
      label: row.label ?? config.text,
      rules: required ? row.rules : row.rules?.filter((rule) => !rule.required),
      optional: row.optional && !(required && config.showNotNull),
      unused: !config.enable,
    }
  })

/** The texts of the fields that the company wants to be asked about and that were left empty. */
export const unfilled = <Model extends object>(fields: readonly FieldConfig[], model: Model, names?: readonly Member<Model>[]) =>
  fields
    .filter(({ enable, showNotNull, isnotnull }) => enable && showNotNull && isnotnull === '2')
    .filter(({ field }) => (names ? names.includes(field as Member<Model>) : true) && model[field as Member<Model>] === '')
    .map(({ text }) => text)

/** A field that a company has added to its records: a text, or with `llb` "1" an item of a list. */
interface UserField {
  id: number
  tlb: string
  llb: string
  lbArr?: readonly object[]
}

interface WithUserFields {
  userField1: string
  userField2: string
  userField3: string
  userField4: string
  userField5: string
}

/** `key`: the member of an item that the record holds. */
export const userFieldRows = <Model extends WithUserFields>(
  fields: Readonly<Record<string, UserField>> = {},
  { key = 'dmId', rules }: { key?: 'dmId' | 'dmName'; rules?: readonly FieldRule[] } = {},
): FormRow<Model>[] =>
  Object.values(fields).map(({ id, tlb, llb, lbArr = [] }) => {
    const name = `userField${id}` as Member<WithUserFields>
    return llb === '1'
      ? { name, label: tlb, type: 'choice', free: true, options: () => lbArr, key, text: 'dmName', clearable: true }
      : { name, label: tlb, type: 'note', placeholder: `请输入${tlb}`, rules }
  })
