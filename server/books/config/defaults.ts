/*
 * Builds the default configuration documents as plain constants and gathers them by code in
 * `configDefaults`. Repetitive keys are generated by `each`, and settings common to several
 * documents are spread in from `dataScope`. The payables half of its document is derived from the
 * receivables half, so a default changed there changes for both.
 */
import { goodsSectionDefaults } from '@/api/goods'

/**
 * What a company's configuration documents hold until it saves its own. The app compares some values exactly,
 * so which are texts and which are numbers matters.
 */

type Value = string | number

/** One set of keys for several fields: `each(['hw', 'sl'], { valid: '1' })` is `{ valid_hw: '1', valid_sl: '1' }`. */
function each<const Field extends Value, Key extends string>(fields: readonly Field[], values: Record<Key, Value>) {
  // The key goes before the field, and every field gets every key with the same value. Where
  // defaults differ between fields, `each` is called once per group.
  const entries = fields.flatMap((field) => Object.entries(values).map(([key, value]) => [`${key}_${field}`, value]))
  // `Object.fromEntries` loses the exact key names; the cast restores them, so that the documents
  // can be typed by their keys.
  return Object.fromEntries(entries) as Record<`${Key}_${Field}`, Value>
}

/**
 * Used as suffixes: with the key `v_lb` they give `v_lb_1` to `v_lb_5`.
 */
const userFields = [1, 2, 3, 4, 5] as const

/**
 * Numbers here, although many neighbouring flags are the texts '0' and '1'. The department and
 * asset documents use this very object, so changing it in place would change both.
 */
const dataScope = { edit_self: 0, query_self: 0 }

/**
 * `dmcols` is written by hand and has to follow the groups above it: thirteen fields, of which the
 * first five have `dmcol` '1' and the other eight '0'. The fields without an `isnotnull` key are
 * `account`, `balancekm`, `reportYearMonth` and `balancecode`.
 */
const journal = {
  unauto_analy_balancezy: '0',
  valid_multi_detail: '0',
  inc_invoice_relate: '0',
  pay_invoice_relate: '0',
  zy_maxlen: '',
  ...each(['account', 'balancekm'], { valid: '1', dmcol: '1' }),
  ...each(['balancezy', 'partner', 'project'], { valid: '1', dmcol: '1', isnotnull: '0' }),
  ...each(['dept', 'employee'], { valid: '1', dmcol: '0', isnotnull: '0' }),
  ...each(['salerman', 'hw', 'sl', 'dj'], { valid: '0', dmcol: '0', isnotnull: '0' }),
  ...each(['reportYearMonth', 'balancecode'], { valid: '1', dmcol: '0' }),
  /** The `dmcol_` flags again, in the order of the fields. */
  dmcols: '1111100000000',
  list_def_order: 'desc',
  input_ye_default_negative: '1',
  right_by_account: '0',
  list_def_days: '30',
  list_def_count: '10',
  homepage_je_jldw: '1',
  update_def_days: '30',
  check_bank_days: '10',
  ...each(userFields, { v_lb: 0, s_lb: 0, l_lb: 0, t_lb: '' }),
  ...dataScope,
}

/**
 * Each key here contains `inc_`, and a new one must too. `payables` is made by replacing that
 * part, and both sets are merged into one document, where a key without it would exist only once
 * for both sides. The `valid_inc` flags are numbers, unlike the `valid` texts of the journal,
 * while `isnotnull_inc` stays a text.
 */
const receivables = {
  list_def_inc_should_ye: '1',
  list_def_inc_months: '1',
  list_def_inc_count: '10',
  orderby_inc_1: '',
  ascdesc_inc_1: '',
  orderby_inc_2: '',
  ascdesc_inc_2: '',
  first_col_inc_ywjy_rq: 'ywjy_rq',
  notice_inc_days: '7',
  inc_invoice_relate: '0',
  inc_edit_self: 0,
  inc_query_self: 0,
  inc_dmcols: 'partner;dmBalanceKmId;shouldzy',
  ...each(['partner', 'dmBalanceKmId'], { valid_inc: 1, isnotnull_inc: '0' }),
  ...each(['subend'], { valid_inc: 0, isnotnull_inc: '0' }),
  ...each(['shouldzy'], { valid_inc: 1, isnotnull_inc: '0' }),
  ...each(['dmProjectId', 'dept'], { valid_inc: 0, isnotnull_inc: '0' }),
  ...each(['employee'], { valid_inc: 1, isnotnull_inc: '0' }),
  ...each(['salerman', 'hw', 'sl', 'dj'], { valid_inc: 0, isnotnull_inc: '0' }),
  valid_inc_reportYearMonth: 1,
  ...each(['shouldrq', 'shouldcode'], { valid_inc: 1, isnotnull_inc: '0' }),
  ...each(userFields, { inc_v_lb: 0, inc_t_lb: '', inc_l_lb: 0, inc_s_lb: 0 }),
}

/**
 * Repeats for the compiler what `replace` does at run time: the first `inc_` becomes `pay_`, so
 * `valid_inc_partner` turns into `valid_pay_partner`. The two have to be changed together.
 */
type PayKey<Key> = Key extends `${infer Before}inc_${infer After}` ? `${Before}pay_${After}` : Key

/** The keys of receivables, named for payables. */
const payables = Object.fromEntries(Object.entries(receivables).map(([key, value]) => [key.replace('inc_', 'pay_'), value])) as {
  /**
   * Only the names change; each value keeps the type and content it has for receivables.
   */
  [Key in keyof typeof receivables as PayKey<Key>]: (typeof receivables)[Key]
}

/**
 * Decides how many goods sections there are: the keys of the `goods` document and their type both
 * follow from it.
 */
export const goodsMenus = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9] as const

/**
 * Only the first section starts switched on. Numbering begins at 0 but titles count from 1, so
 * section 0 is '物品', section 1 is '物品2' and section 9 is '物品10'. These values come after the
 * spread and so win over the shared defaults.
 */
const goodsMenu = (menu: number) => ({
  ...goodsSectionDefaults,
  is_avalible: menu === 0 ? 1 : 0,
  title: menu === 0 ? '物品' : `物品${menu + 1}`,
})

/**
 * Keys run from `menu_0` to `menu_9`; the cast gives them back the names that `Object.fromEntries`
 * drops.
 */
const goods = Object.fromEntries(goodsMenus.map((menu) => [`menu_${menu}`, goodsMenu(menu)])) as Record<
  `menu_${(typeof goodsMenus)[number]}`,
  ReturnType<typeof goodsMenu>
>

/**
 * Nine fields of the company's own, of which the first two start with a label and `v_lb` 1. The
 * rest exist with empty labels, so that the keys are there from the start.
 */
const partners = {
  list_def_count: '10',
  orderby_1: 't_dm_partner.last_contact_date',
  orderby_2: 't_dm_partner.first_spell',
  ascdesc_1: 'asc',
  ascdesc_2: 'asc',
  ...each([1], { v_lb: 1, s_lb: 1, t_lb: '客户类型' }),
  ...each([2], { v_lb: 1, s_lb: 0, t_lb: '客户等级' }),
  ...each([3, 4, 5, 6, 7, 8, 9], { v_lb: 0, s_lb: 0, t_lb: '' }),
  def_is_from_crm: '1',
  ...dataScope,
}

/**
 * The `inc` and `pay` keys are written out one by one here and don't pass through the renaming
 * used for payables. The sort values are column names with their table, kept as plain text.
 */
const projects = {
  list_def_count: '10',
  orderby_inc_1: 't_dm_project.project_name',
  ascdesc_inc_1: 'asc',
  orderby_inc_2: 't_dm_project.begin_rq',
  ascdesc_inc_2: 'asc',
  show_pay: '2',
  sum_inc: '1',
  show_inc: '2',
  sum_pay: '1',
  profit_type: '0',
  profit_show: 'SALE',
  def_is_from_crm: '1',
  def_should_type: '2',
  project_invoice_relate: '0',
  belongtouser: '0',
  ...dataScope,
}

/** "1" takes a module out of the menu. */
const modules = {
  assets_invalid: '0',
  apply_invalid: '0',
  baoxiao_invalid: '0',
  goods_invalid: '0',
  invoice_invalid: '0',
  mysp_invalid: '0',
  outreport_invalid: '0',
  partner_invalid: '0',
  project_invalid: '0',
  dept_invalid: '0',
  salary_invalid: '0',
  should_invalid: '0',
  worklog_invalid: '0',
  ysyfyj_invalid: '0',
}

/** Every document there is, by its code. */
export const configDefaults = {
  companyConfig_code_accountBalance_jsons: { configName: '日记账配置jsons', document: journal },
  ccc_should_inc_pay_jsons: { configName: '应收应付配置jsons', document: { ...receivables, ...payables } },
  ccc_ysyfyj_jsons: {
    configName: '预收预付配置jsons',
    document: { list_def_ysyfyj_ye: '1', list_def_months: '1', list_def_count: '10', ...dataScope, dmcols: 'dmProjectId;dmDeptId;subend' },
  },
  ccc_salary_jsons: {
    configName: '工资配置jsons',
    document: { need_check: 0, check_user_1: '', check_user_2: '', auto_re_check: 0, employee_auto_check_hours: 2, employee_need_pwd: '1' },
  },
  ccc_partner_jsons: { configName: '客户配置jsons', document: partners },
  ccc_project_jsons: { configName: '项目配置jsons', document: projects },
  ccc_dept_jsons: { configName: '部门管理基本配置jsons', document: dataScope },
  ccc_assets_jsons: { configName: '固定资产配置jsons', document: dataScope },
  ccc_goods_menu_jsons: { configName: '物品管理jsons', document: goods },
  ccc_menu_jsons: { configName: '系统菜单配置', document: modules },
  ccc_stuff_jsons: { configName: '进销存配置', document: { need_sp: '1', slScale: 4, djScale: 2, jeScale: 2 } },
  /** For how many days an approver may take a decision back. */
  ccc_shenpi_jsons: { configName: '审批配置', document: { date_allow_rollback: 7 } },
  ccc_apply_jsons: { configName: '用款申请配置', document: { applySljldw: ['个', '件', '套', '台', '箱', '次', '人', '天', '米', '吨'] } },
}
