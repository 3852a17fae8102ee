/*
 * Describes the configuration page of the journal as data: its rows, its table of fields and how
 * the document is read and saved. Values pass from the stored document through `read` into the
 * page, and back through `write` and `save`. After saving, the configurations cached in two stores
 * are emptied and the account balances are loaded again.
 */
import { accountBalanceConfigGet, accountBalanceConfigSet } from '@/api/journal'
import {
  counted,
  dataScope,
  sortDirections,
  inUse,
  option,
  picker,
  radio,
  userField,
  type ConfigFields,
  type ConfigTable,
  type ConfigValues,
} from '@/components/config/configTable'
import { useDashboardStore } from '@/store/dashboard'
import { journalDocument } from '@/store/journal/config'
import { useRjzStore } from '@/store/journal/rjz'
import { useTabsRjzStore } from '@/store/journal/tabsRjz'
import { journalFieldTable, mergeFieldConfigs } from '@/utils/optionTables'

/**
 * The first argument is the key in the stored document. A last argument such as '10' replaces a
 * value that is missing or no longer offered: a stored '15' for `check_bank_days` becomes '10'.
 * Rows without one stay undefined. The empty text of `zy_maxlen` is a choice of its own and must
 * not be treated as missing.
 */
const rows = [
  radio('list_def_order', '交易日期列表排序', sortDirections),
  picker('list_def_days', '列表默认天数', counted('近*天', 3, 7, 10, 20, 30, 40, 60, 90, 180)),
  picker('list_def_count', '列表默认条数', counted('*条', 10, 15, 20, 30, 40, 50)),
  picker('update_def_days', '可修改天数', counted('近*天', 2, 5, 7, 10, 20, 30, 40, 60, 90, 120, 180, 270, 360, 720, 1080)),
  radio('input_ye_default_negative', '允许余额为负', [option('不允许', '0'), option('允许', '1')]),
  picker('check_bank_days', '对账提醒天数', counted('超*天', 10, 20, 30, 40, 60, 90), '10'),
  picker('zy_maxlen', '摘要默认不显示在列表', [...counted('超*字数', 20, 30, 40, 60, 90, 120), option('始终显示', '')]),
  radio('unauto_analy_balancezy', '智能识别摘要', [option('启用', '0'), option('不启用', '1')]),
  radio('valid_multi_detail', '启用记一笔（含明细）', [option('启动', '1'), option('不启用', '0')]),
  picker(
    'homepage_je_jldw',
    '账面总览及报表图表',
    [option('金额单位: 万元', '10000'), option('金额单位: 千元', '1000'), option('金额单位: 元', '1')],
    '1000',
  ),
  radio('right_by_account', '按交易账户管理人匹配权限', [option('是', '1'), option('否', '0')], '0'),
]

const toFlag = (on: boolean) => (on ? '1' : '0')

/** The shown fields are kept twice: a key for each, and one character for each in `dmcols`. */
const fields: ConfigFields = {
  read: (stored) =>
    mergeFieldConfigs(journalFieldTable, stored, {
      // Fields marked `disabled` in the table are always in use, even where the document stores
      // '0'; undefined leaves the others to their stored value.
      enableFn: (_, { disabled }) => disabled || undefined,
      // A field's own key wins; only without it does the character at the field's place in the
      // table count. With no `dmcols` either, the field is not shown.
      showFn: (_, field) =>
        `dmcol_${field.prop}` in stored ? undefined : String(stored.dmcols ?? '')[journalFieldTable.indexOf(field)] === '1',
    }).map((field) => ({ ...field, isnotnull: String(stored[`isnotnull_${field.prop}`] ?? '') })),
  // Characters are joined in the order of the fields, and `read` finds them by their index in
  // `journalFieldTable`, so both orders must agree. An empty requirement becomes undefined and
  // thus drops out of the JSON.
  write: (fields) => ({
    ...fields.reduce<ConfigValues>(
      (values, { prop, enable, show, isnotnull }) => ({
        ...values,
        [`valid_${prop}`]: toFlag(enable),
        [`dmcol_${prop}`]: toFlag(show),
        [`isnotnull_${prop}`]: isnotnull || undefined,
      }),
      {},
    ),
    dmcols: fields.map(({ show }) => toFlag(show)).join(''),
  }),
}

export const journalConfig: ConfigTable = {
  title: '日记账配置',
  leaving: '退出日记账配置页面',
  sections: [
    { rows },
    { title: '启用关联发票管理', rows: [radio('inc_invoice_relate', '收入', inUse), radio('pay_invoice_relate', '支出', inUse)] },
    { title: '列表中可选显示项', fields },
    dataScope(),
    { rows: [1, 2, 3, 4, 5].map((number) => userField(number)) },
  ],
  read: async (companyId) => journalDocument((await accountBalanceConfigGet(companyId)).data),
  save: (companyId, document) => accountBalanceConfigSet(companyId, document, '日记账配置jsons'),
  saved() {
    useRjzStore().rjzConfig = {}
    useTabsRjzStore().config = {}
    // Not awaited, and a failure is swallowed: the configuration is already saved, whatever
    // becomes of the balances.
    useDashboardStore()
      .accountTypeYeLoad()
      .catch(() => {})
  },
}
