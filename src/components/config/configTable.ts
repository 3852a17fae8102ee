import type { FieldRule } from 'vant'
import type { Answer } from '@/api/request'
import type { ConfigDocument, FieldConfig, OptionItem } from '@/utils/optionTables'

/** What the page holds, and saves, under the document's own keys. A key without a value is not saved. */
export type ConfigValues = Record<string, string | number | undefined>

type Control =
  | { type: 'picker' | 'radio'; options: readonly OptionItem[] }
  /** 1 or 0. */
  | { type: 'tick' }
  | { type: 'switch'; on: string | number; off: string | number }
  /** Several boxes, kept as one text. */
  | { type: 'ticks'; options: readonly OptionItem[]; read: (text: string) => string[]; write: (ticked: string[]) => string }
  /** By what a list is sorted, and under another key in which direction. */
  | { type: 'sort'; columns: readonly OptionItem[]; directionKey: string; clearable: boolean }
  /** `switchKey` is the 1 or 0 of a switch at its end. */
  | { type: 'text'; placeholder?: string; rules?: FieldRule[]; switchKey?: string }
  /** A field that the company names itself. It has its name and its ticks while it is in use. */
  | { type: 'userField'; useKey: string; ticks: Readonly<Record<string, string>> }

/** A setting: how it is edited, and what it is in a document. */
export type ConfigRow = Control & { key: string; label: string; of: (stored: ConfigDocument) => ConfigValues }

/** The fields of a record, each with its switches. An area keeps them in its document in its own way. */
export interface ConfigFields {
  read: (stored: ConfigDocument) => FieldConfig[]
  write: (fields: readonly FieldConfig[]) => ConfigValues
}

/** A card of the page. `help` is what the question mark behind its title says. What isn't shown is saved all the same. */
export type ConfigSection = { title?: string; help?: string; show?: (values: ConfigValues) => boolean } & (
  { rows: readonly ConfigRow[] } | { fields: ConfigFields }
)

export interface ConfigTable {
  title: string
  red?: boolean
  /** What leaving is reported as. */
  leaving?: string
  sections: readonly ConfigSection[]
  read: (companyId: number) => Promise<ConfigDocument>
  save: (companyId: number, document: string) => Promise<Answer>
  /** The document is this page's alone: other keys go with the next change. Without it they are somebody else's, and stay. */
  ownsDocument?: boolean
  /** What is wrong with these values, if anything. */
  check?: (values: ConfigValues) => { title: string; message: string } | false | undefined
  /** What an accepted change has outdated. */
  saved?: () => unknown
}

export const option = (_label: string, _key: string): OptionItem => ({ _label, _key })

/** `counted('近*天', 3, 7)`: 近3天 "3", 近7天 "7". */
export const counted = (label: string, ...numbers: number[]) =>
  numbers.map((number) => option(label.replace('*', String(number)), String(number)))

export const inUse = [option('启用', '1'), option('不启用', '0')]
export const sortDirections = [option('升序', 'asc'), option('降序', 'desc')]

const has = (options: readonly OptionItem[], key: unknown) => options.some(({ _key }) => _key === key)
const toFlag = (value: ConfigDocument[string]) => (Number(value) ? 1 : 0)

/** `otherwise` is what a document shows that has nothing there, or nothing that is offered. */
export const picker = (key: string, label: string, options: readonly OptionItem[], otherwise?: string): ConfigRow => ({
  type: 'picker',
  key,
  label,
  options,
  of: ({ [key]: stored }) => ({ [key]: has(options, stored) ? (stored as string) : otherwise }),
})

export const radio = (key: string, label: string, options: readonly OptionItem[], otherwise?: string): ConfigRow => ({
  type: 'radio',
  key,
  label,
  options,
  of: ({ [key]: stored }) => ({ [key]: stored == null || stored === '' ? otherwise : String(stored) }),
})

const tick = (key: string, label: string): ConfigRow => ({
  type: 'tick',
  key,
  label,
  of: ({ [key]: stored }) => ({ [key]: toFlag(stored) }),
})

/** `toggle('need_sp', '启动审批', '1', '0')`: "1" is on, and is what a document without it has. */
export const toggle = <Value extends string | number>(key: string, label: string, on: Value, off: Value, otherwise = on): ConfigRow => ({
  type: 'switch',
  key,
  label,
  on,
  off,
  of: ({ [key]: stored }) => ({ [key]: [on, off].find((value) => String(value) === String(stored)) ?? otherwise }),
})

/** Kept as the keys of the ticked options, in the order in which they were ticked. */
export const keyList = (key: string, label: string, options: readonly OptionItem[]): ConfigRow => ({
  type: 'ticks',
  key,
  label,
  options,
  read: (text) => text.split(';').filter(Boolean),
  write: (ticked) => ticked.join(';'),
  of: ({ [key]: stored }) => ({ [key]: String(stored ?? '') }),
})

/** Kept as one character for each option, "1" for those that are ticked. */
export const markList = (key: string, label: string, options: readonly OptionItem[], otherwise = ''): ConfigRow => ({
  type: 'ticks',
  key,
  label,
  options,
  read: (text) => options.filter((_, index) => text[index] === '1').map(({ _key }) => _key),
  write: (ticked) => options.map(({ _key }) => Number(ticked.includes(_key))).join(''),
  of: ({ [key]: stored }) => ({ [key]: String(stored || otherwise) }),
})

/** `sort('1', …)` is kept under `orderby_1` and `ascdesc_1`. Without `otherwise` a list may be unsorted. */
export function sort(
  name: string,
  label: string,
  columns: readonly OptionItem[],
  { otherwise = ['', ''], clearable = true }: { otherwise?: [column: string, direction: string]; clearable?: boolean } = {},
): ConfigRow {
  const [key, directionKey] = [`orderby_${name}`, `ascdesc_${name}`]
  return {
    type: 'sort',
    key,
    directionKey,
    label,
    columns,
    clearable,
    of: ({ [key]: column, [directionKey]: direction }) => {
      const known = has(columns, column) && has(sortDirections, direction)
      const [by, way] = known ? [String(column), String(direction)] : otherwise
      return { [key]: by, [directionKey]: way }
    },
  }
}

export const text = (
  key: string,
  label: string,
  otherwise: string,
  more: { placeholder?: string; rules?: FieldRule[]; switchKey?: string } = {},
): ConfigRow => ({
  type: 'text',
  key,
  label,
  ...more,
  of: (stored) => ({
    [key]: String(stored[key] ?? otherwise),
    ...(more.switchKey && { [more.switchKey]: toFlag(stored[more.switchKey]) }),
  }),
})

/** Some documents hold the fields of several records: a prefix tells them apart. */
export function userField(number: number, { prefix = '', label = `自定义选项${number}：`, hasOptions = true } = {}): ConfigRow {
  const [name, use, options, show] = ['t', 'v', 'l', 's'].map((letter) => `${prefix}${letter}_lb_${number}`)
  const ticks = { ...(hasOptions && { [options]: '下拉选择' }), [show]: '列表显示' }
  return {
    type: 'userField',
    key: name,
    useKey: use,
    label,
    ticks,
    of: (stored) => ({
      ...Object.fromEntries([use, ...Object.keys(ticks)].map((key) => [key, toFlag(stored[key])])),
      [name]: String(stored[name] ?? ''),
    }),
  }
}

/** Who may see and change whose records. */
export const dataScope = (prefix = ''): ConfigSection => ({
  title: '启用数据管理范围',
  help: '管理员或具有全部数据管理权限除外',
  rows: [
    tick(`${prefix}edit_self`, '仅允许修改自己（或同组成员）添加的记录'),
    tick(`${prefix}query_self`, '仅允许查询自己（或同组成员）添加的记录'),
  ],
})

export const readValues = (sections: readonly ConfigSection[], stored: ConfigDocument): ConfigValues =>
  Object.assign({}, ...sections.flatMap((section) => ('rows' in section ? section.rows.map((row) => row.of(stored)) : [])))

/** The document to be saved. Every key has the place that it had. */
export function writeDocument(stored: ConfigDocument, values: ConfigValues, ownsDocument = false) {
  const keys = Object.entries({ ...stored, ...values }).filter(([key]) => !ownsDocument || key in values)
  return JSON.stringify(Object.fromEntries(keys))
}
