import type { Answer } from '@/api/request'
import type { ConfigDocument, FieldConfig, OptionItem } from '@/utils/optionTables'

/** What the page holds under the document's own keys. A key without a value is not saved. */
export type ConfigValues = Record<string, string | number | undefined>

/** A setting. `otherwise` is what a document without it, or with something else in it, shows. */
export type ConfigRow = { key: string; label: string } & (
  | { type: 'picker' | 'radio'; options: readonly OptionItem[]; otherwise?: string }
  /** 1 or 0. */
  | { type: 'tick' }
)

/** The fields of a record, each with its switches. An area keeps them in its document in its own way. */
export interface ConfigFields {
  read: (stored: ConfigDocument) => FieldConfig[]
  write: (fields: readonly FieldConfig[]) => ConfigValues
}

/** A card of the page. `help` is what the question mark behind its title says. */
export type ConfigSection = { title?: string; help?: string } & (
  | { rows: readonly ConfigRow[] }
  | { fields: ConfigFields }
  /** Fields that the company names itself, by number. */
  | { userFields: readonly number[] }
)

export interface ConfigTable {
  title: string
  /** What leaving is reported as. */
  leaving: string
  sections: readonly ConfigSection[]
  read: (companyId: number) => Promise<ConfigDocument>
  save: (companyId: number, document: string) => Promise<Answer>
  /** What an accepted change has outdated. */
  saved?: () => unknown
}

/** Who may see and change whose records. */
export const dataScope: ConfigSection = {
  title: '启用数据管理范围',
  help: '管理员或具有全部数据管理权限除外',
  rows: [
    { type: 'tick', key: 'edit_self', label: '仅允许修改自己（或同组成员）添加的记录' },
    { type: 'tick', key: 'query_self', label: '仅允许查询自己（或同组成员）添加的记录' },
  ],
}

const toFlag = (value: ConfigDocument[string]) => (Number(value) ? 1 : 0)

function rowValue(row: ConfigRow, stored: ConfigDocument) {
  const value = stored[row.key]
  if (row.type === 'tick') return toFlag(value)
  if (row.type === 'radio') return value == null ? row.otherwise : String(value)
  return row.options.find(({ _key }) => _key === value)?._key ?? row.otherwise
}

/** The keys of a field that the company names: in use, shown in lists, chosen from a list, and its name. */
export const userFieldKeys = (number: number) => ({
  use: `v_lb_${number}`,
  show: `s_lb_${number}`,
  list: `l_lb_${number}`,
  name: `t_lb_${number}`,
})

function sectionValues(section: ConfigSection, stored: ConfigDocument): [string, string | number | undefined][] {
  if ('rows' in section) return section.rows.map((row) => [row.key, rowValue(row, stored)])
  if ('fields' in section) return []
  return section.userFields.flatMap((number) => {
    const { name, ...flags } = userFieldKeys(number)
    return [...Object.values(flags).map((key): [string, number] => [key, toFlag(stored[key])]), [name, String(stored[name] ?? '')]]
  })
}

export const readValues = (sections: readonly ConfigSection[], stored: ConfigDocument): ConfigValues =>
  Object.fromEntries(sections.flatMap((section) => sectionValues(section, stored)))

/** The document to be saved: the settings of the page and no others, each in the place that it had. */
export function writeDocument(stored: ConfigDocument, values: ConfigValues) {
  const places = new Set([...Object.keys(stored).filter((key) => key in values), ...Object.keys(values)])
  return JSON.stringify(Object.fromEntries(Array.from(places, (key) => [key, values[key]])))
}
