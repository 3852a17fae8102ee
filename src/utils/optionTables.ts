/*
 * Holds the fixed choices and field tables for the journal, receivables and payables, and turns a
 * company's configuration document into settings for them. documentOf parses the JSON text,
 * mergeFieldConfigs lays the document's flags over a table, and splitFieldConfigs sorts the result
 * into fields in use, required and asked about. parseShouldIncPayConfig reads the list settings of
 * one side from such a document. Nothing is kept between calls: a merge returns new objects and
 * leaves the shared tables as they are.
 */
import { dateFormat, numberFormat, priceFormat } from './formatUtil'

/** Of what is spent, in charts. */
export const themeRed = '#da4e4d'

export interface OptionItem {
  _key: string
  _label: string
}

/** `conf`: the lists open with this date when the company's configuration names it. */
export interface DateTypeOption {
  _key: string
  text: string
  conf?: string
}

/**
 * '1' means more than 0, not more than 1; from '1000' on the key is the limit itself.
 */
export const shouldYeFilterOptions: OptionItem[] = [
  { _key: '0', _label: '全部' },
  { _key: '-1', _label: '余额不为0' },
  { _key: '1', _label: '余额大于0' },
  { _key: '1000', _label: '余额大于1千' },
  { _key: '5000', _label: '余额大于5千' },
  { _key: '10000', _label: '余额大于1万' },
]

/**
 * The keys are separate from those of shouldYeFilterOptions: '-1' there asks for an open balance,
 * here for no invoice needed.
 */
export const invoiceNeedOptions: OptionItem[] = [
  { _key: '-1', _label: '无需发票' },
  { _key: '-2', _label: '无需发票或余额为0' },
  { _key: '-3', _label: '需要发票且余额为0' },
  { _key: '1', _label: '需要发票且余额大于0' },
  { _key: '2', _label: '需要发票且金额、余额均大于0' },
]

export const shouldDateTypeOptions: DateTypeOption[] = [
  { _key: '0', text: '应收日期', conf: 'should_rq' },
  { _key: '1', text: '记账日期' },
  { _key: '2', text: '更新日期' },
]

export const rjzDateTypeOptions: DateTypeOption[] = [
  { _key: '', text: '交易日期' },
  { _key: '1', text: '记账日期' },
  { _key: '2', text: '更新日期' },
]

/**
 * The values are those of isnotnull: splitFieldConfigs sorts '1' into required, '2' into tip and
 * '0' into neither.
 */
export const notNullModeOptions = [
  { value: '1', text: '必填' },
  { value: '2', text: '提示' },
  { value: '0', text: '无' },
]

/**
 * Each entry repeats its name as _label and text to fit both option shapes, so the two have to
 * change together.
 */
export const cancelDateTypeOptions: (OptionItem & DateTypeOption)[] = [
  { _key: 'cancelRq', _label: '核销日期', text: '核销日期' },
  { _key: 'createRq', _label: '操作日期', text: '操作日期' },
]

export const incPayTypeOptions: OptionItem[] = [
  { _key: '1', _label: '应收' },
  { _key: '-1', _label: '应付' },
]

/** What receivables and payables are settled by. */
export type SettledBy = 'BALANCE' | 'YSYFYJ' | 'OTHER'

/**
 * The Record type demands a name here for every kind added to SettledBy. cancelSourceOptions is
 * built from this object and follows its order.
 */
export const settledByNames: Record<SettledBy, string> = { BALANCE: '日记账', YSYFYJ: '预收预付', OTHER: '其他' }

export const cancelSourceOptions: OptionItem[] = Object.entries(settledByNames).map(([_key, _label]) => ({ _key, _label }))

/**
 * The keys are the same as in expenseCalcModeOptions; only the labels differ.
 */
export const incomeCalcModeOptions: OptionItem[] = [
  { _key: 'BALANCE', _label: '全部从日记账收入计算' },
  { _key: 'BALANCE_ADD_SHOULD_SUB_CANCEL', _label: '日记账收入+应收账-应收账核销金额(通过日记账核销)' },
  { _key: 'BALANCE_ADD_SHOULD', _label: '日记账收入+应收账' },
  { _key: 'SHOULD', _label: '全部从应收帐计算' },
]

export const expenseCalcModeOptions: OptionItem[] = [
  { _key: 'BALANCE', _label: '全部从日记账支出计算' },
  { _key: 'BALANCE_ADD_SHOULD_SUB_CANCEL', _label: '日记账支出+应付账-应付账核销金额(通过日记账核销)' },
  { _key: 'BALANCE_ADD_SHOULD', _label: '日记账支出+应付账' },
  { _key: 'SHOULD', _label: '全部从应付帐计算' },
]

type Amount = number | string | null

/** What the functions of the field tables read of a record. */
interface ShownFields {
  /**
   * The journal's price column reads this member, that of receivables and payables reads
   * balanceDj.
   */
  notdbBalanceDj?: Amount
  balanceDj?: Amount
  subendJe?: Amount
  notdbMoneyJldw?: string | null
  shouldRq?: string | null
}

export interface FieldConfig {
  text: string
  /** The field's name in the keys of the configuration document. */
  prop: string
  /** Shown in lists. */
  show: boolean
  /** In use: forms offer it, lists may show it. */
  enable: boolean
  /** Always in use: the configuration cannot switch it off. */
  disabled: boolean
  /** The configuration may make it required ("1") or have the form ask about it when empty ("2"): `isnotnull`. */
  showNotNull: boolean
  /**
   * Compared as text with ===, so a number 1 would not count; the merge makes a text of whatever
   * the document holds.
   */
  isnotnull?: string
  /** What lists show: a member of the record, or a text made from it. */
  format?: string | ((record: ShownFields) => string)
  /** The member that holds the value. */
  field: string
}

export type FieldTable = readonly Readonly<FieldConfig>[]

/**
 * These parts are spread into the rows below. With disabled on, a field stays in use when the
 * document has no flag for it; an optional field without a flag is switched off by the merge,
 * although it is on here.
 */
const always = { enable: true, disabled: true }
const optional = { enable: true, disabled: false }
/**
 * Out of use until the document switches it on: valid_hw of 1 brings the goods into the journal.
 */
const unused = { enable: false, disabled: false }
const journal = { show: false, showNotNull: true, isnotnull: '0' }
/**
 * With showNotNull off a field gets into neither required nor tip, whatever isnotnull the document
 * sets.
 */
const journalFixed = { ...journal, showNotNull: false }

/** The journal configuration keeps one flag a field in this order: it must not change. */
export const journalFieldTable: FieldTable = [
  { text: '交易账户', prop: 'account', field: 'accountId', format: 'accountName', ...always, ...journalFixed },
  { text: '收支科目', prop: 'balancekm', field: 'dmBalanceKmId', format: 'balanceKmNameOnlyShow', ...always, ...journalFixed },
  { text: '摘要', prop: 'balancezy', field: 'balanceZy', format: 'balanceZy', ...always, ...journal },
  { text: '对方单位', prop: 'partner', field: 'dmPartnerId', format: 'partnerNameOnlyShow', ...always, ...journal },
  { text: '归属项目', prop: 'project', field: 'dmProjectId', format: 'projectNameOnlyShow', ...optional, ...journal },
  { text: '归属部门', prop: 'dept', field: 'dmDeptId', format: 'deptNameOnlyShow', ...optional, ...journal },
  { text: '经办人', prop: 'employee', field: 'employeeId', format: 'employeeNameOnlyShow', ...always, ...journal },
  { text: '业务员', prop: 'salerman', field: 'dmSalermanId', format: 'salermanNameOnlyShow', ...unused, ...journal },
  { text: '货物', prop: 'hw', field: 'balanceHwId', format: 'balanceHwNameOnlyShow', ...unused, ...journal },
  { text: '数量', prop: 'sl', field: 'balanceSl', format: 'balanceSl', ...unused, ...journal },
  { text: '单价', prop: 'dj', field: 'balanceDj', format: (record) => priceFormat(record.notdbBalanceDj), ...unused, ...journal },
  { text: '账期', prop: 'reportYearMonth', field: 'reportYearMonth', format: 'reportYearmonthOnlyShow', ...always, ...journalFixed },
  { text: '记账编号', prop: 'balancecode', field: 'balanceCode', format: 'balanceCode', ...always, ...journalFixed },
]

/**
 * There is no isnotnull here, so the merge gives an empty text unless the document has one. The
 * show of a row holds only for the bare table: the merge sets it anew, and without a flag or
 * showFn the field is hidden.
 */
const should = { show: true, showNotNull: true }
const shouldFixed = { show: true, showNotNull: false, isnotnull: '0' }
const subend = ({ subendJe, notdbMoneyJldw }: ShownFields) => numberFormat(subendJe) + (notdbMoneyJldw ?? '')

/**
 * Both sides have the same props and differ in just two labels. Which side a flag is for must
 * therefore come from the prefixes given to mergeFieldConfigs, such as valid_inc.
 */
const shouldFieldTable = (side: '应收' | '应付'): FieldTable => [
  { text: '对方单位', prop: 'partner', field: 'dmPartnerId', format: 'partnerNameOnlyShow', ...always, ...shouldFixed },
  { text: '科目', prop: 'dmBalanceKmId', field: 'dmBalanceKmId', format: 'balanceKmNameOnlyShow', ...always, ...shouldFixed },
  { text: '抹零扣费', prop: 'subend', field: 'subendJeTotal', format: subend, ...optional, ...shouldFixed },
  { text: '摘要', prop: 'shouldzy', field: 'shouldZy', format: 'shouldZy', ...always, ...should },
  { text: '归属项目', prop: 'dmProjectId', field: 'dmProjectId', format: 'projectNameOnlyShow', ...optional, ...should },
  { text: '归属部门', prop: 'dept', field: 'dmDeptId', format: 'deptNameOnlyShow', ...optional, ...should },
  { text: '经办人', prop: 'employee', field: 'employeeId', format: 'employeeNameOnlyShow', ...always, ...should },
  { text: '业务员', prop: 'salerman', field: 'dmSalermanId', format: 'salermanNameOnlyShow', ...optional, ...should },
  { text: '货物', prop: 'hw', field: 'balanceHwId', format: 'balanceHwNameOnlyShow', ...optional, ...should },
  { text: '数量', prop: 'sl', field: 'balanceSl', format: 'balanceSl', ...optional, ...should },
  { text: '单价', prop: 'dj', field: 'balanceDj', format: (record) => priceFormat(record.balanceDj), ...optional, ...should },
  { text: '账期', prop: 'reportYearMonth', field: 'reportYearMonth', ...always, show: false, showNotNull: false },
  { text: `${side}日期`, prop: 'shouldrq', field: 'shouldRq', format: (record) => dateFormat(record.shouldRq), ...always, ...shouldFixed },
  { text: `${side}编号`, prop: 'shouldcode', field: 'shouldCode', format: 'shouldCode', ...always, ...shouldFixed },
]

export const shouldIncFieldTable = shouldFieldTable('应收')
export const shouldPayFieldTable = shouldFieldTable('应付')

/** A company's configuration of an area. Screens write its switches as 1 or "1". */
export type ConfigDocument = Readonly<Record<string, string | number | null | undefined>>

/** A document that can't be read sets nothing. */
export function documentOf(text?: string | null): ConfigDocument {
  try {
    // Missing or empty text is read as an empty object, and so is a JSON null, so that callers can
    // look up keys without a check.
    return JSON.parse(text || '{}') ?? {}
  } catch {
    return {}
  }
}

/**
 * Comparing as text accepts 1 and "1" alike; 0, "0", null, a missing key and even a JSON true are
 * off.
 */
export const isOn = (value: ConfigDocument[string]) => String(value) === '1'

/**
 * undefined passes the decision on to the document's flag. false is an answer of its own and is
 * not overruled.
 */
type Decide = (document: ConfigDocument, field: FieldConfig) => boolean | undefined

interface MergeOptions {
  /**
   * These three are prefixes, not whole keys: the merge adds an underscore and the field's prop,
   * so valid_inc and dept read valid_inc_dept.
   */
  showField?: string
  enableField?: string
  isnotnullField?: string
  showFn?: Decide
  enableFn?: Decide
}

/** The fields as a company has configured them. */
export function mergeFieldConfigs(table: FieldTable, document: ConfigDocument, options: MergeOptions = {}): FieldConfig[] {
  const { showField = 'dmcol', enableField = 'valid', isnotnullField = 'isnotnull', showFn, enableFn } = options
  return table.map((field) => {
    const enable = document[`${enableField}_${field.prop}`]
    // The document goes before the table. A 0 in it counts as set, since ?? passes over null and
    // undefined only.
    const isnotnull = document[`${isnotnullField}_${field.prop}`] ?? field.isnotnull ?? ''
    // For a field with disabled on, a flag that is missing, empty or the number 0 keeps the
    // table's enable, and enableFn isn't asked. The text "0" is truthy and goes on to enableFn and
    // isOn, which can switch the field off.
    return {
      ...field,
      enable: field.disabled && !enable ? field.enable : (enableFn?.(document, field) ?? isOn(enable)),
      show: showFn?.(document, field) ?? isOn(document[`${showField}_${field.prop}`]),
      isnotnull: String(isnotnull),
    }
  })
}

/** The fields in use by the record member that holds them, and which of them must be filled or are asked about. */
export function splitFieldConfigs(table: FieldTable) {
  // Takes a merged table or a bare one; for a company's own settings the merge must come first.
  // Fields out of use are dropped here, so a required field that is switched off can't block a
  // form.
  const inUse = table.filter(({ enable }) => enable)
  // The keys keep the table's order, and of two rows with the same key the later one stays. The
  // entries are copies, so changing one doesn't reach the table.
  const pick = (fields: FieldTable): Record<string, FieldConfig> =>
    Object.fromEntries(fields.map((field) => [field.field || field.prop, { ...field }]))
  const asked = (mode: string) => pick(inUse.filter(({ showNotNull, isnotnull }) => showNotNull && isnotnull === mode))
  return { required: asked('1'), tip: asked('2'), enable: pick(inUse) }
}

interface CategoryItem {
  dmId: number | string
  dmName: string
  firstSpell?: string | null
}

/** The items of the custom categories, by category number. */
type CategoryData = Readonly<Record<string, { lbArr?: CategoryItem[] } | undefined>>

/**
 * _search joins firstSpell and name so that either can be matched: cg and 采购 give 'cg,采购'. If
 * firstSpell is missing or the same as the name, the name stands alone. Other members of the item
 * are kept.
 */
export const categoryOption = <Item extends CategoryItem>(item: Item) => ({
  ...item,
  _search: item.firstSpell && item.firstSpell !== item.dmName ? `${item.firstSpell},${item.dmName}` : item.dmName,
  _text: item.dmName,
  _value: item.dmId,
})

/** How a company lists its receivables ("inc") or payables ("pay"). */
export function parseShouldIncPayConfig(document: ConfigDocument, side: 'inc' | 'pay' = 'inc', categories?: CategoryData) {
  // The numbers are part of the keys: side pay and number 2 read pay_t_lb_2. The result counts
  // from 0, so category 2 is customField[1].
  const customField = [1, 2, 3, 4, 5].map((number) => {
    // Items are offered only when this flag is on and the category data has a list for the number;
    // otherwise options is an empty array, never undefined.
    const isSelect = isOn(document[`${side}_l_lb_${number}`])
    return {
      name: document[`${side}_t_lb_${number}`],
      enable: isOn(document[`${side}_v_lb_${number}`]),
      showList: isOn(document[`${side}_s_lb_${number}`]),
      isSelect,
      options: ((isSelect && categories?.[number]?.lbArr) || []).map(categoryOption),
    }
  })
  // Only the switches become booleans. The other settings pass through as the document holds them,
  // a count of '20' as text and 3 as a number, or undefined when missing, so the defaults are up
  // to the caller.
  return {
    listPageSize: document[`list_def_${side}_count`],
    listQueryLastMonth: document[`list_def_${side}_months`],
    listQueryShouldYe: document[`list_def_${side}_should_ye`],
    listQueryOrderBy1: document[`orderby_${side}_1`],
    listQueryOrderSort1: document[`ascdesc_${side}_1`],
    listQueryOrderBy2: document[`orderby_${side}_2`],
    listQueryOrderSort2: document[`ascdesc_${side}_2`],
    listFirstShowField: document[`first_col_${side}_ywjy_rq`],
    useInvoice: isOn(document[`${side}_invoice_relate`]),
    wxRemind: document[`notice_${side}_days`],
    customField,
    permissionEdit: isOn(document[`${side}_edit_self`]),
    permissionQuery: isOn(document[`${side}_query_self`]),
  }
}
