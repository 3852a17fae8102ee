/*
 * Builds the table of the settings page for one side of the debts while carrying the settings of
 * both. The sections of the other side are hidden, not left out, so that their values still go
 * into the document that is saved whole. Most rows stand for one key of that document; the field
 * list is gathered from many flat keys by `read` and spread over them again by `write`.
 */
import { shouldIncPayConfigGet, shouldIncPayConfigSet } from '@/api/debts'
import {
  counted,
  dataScope,
  inUse,
  option,
  picker,
  radio,
  sort,
  userField,
  type ConfigFields,
  type ConfigSection,
  type ConfigTable,
  type ConfigValues,
} from '@/components/config/configTable'
import { debtFields } from '@/store/debts/config'
import { useShouldIncPayStore } from '@/store/debts/shouldIncPay'
import { sides, type Side } from './sides'

/** Each page has always written its switches in its own way. Readers take both. */
const flags = { inc: [0, 1], pay: ['0', '1'] } as const

/** `on` and `off` are those of the page, whichever side the fields belong to. */
const fields = ({ kind }: Side, [off, on]: (typeof flags)[keyof typeof flags]): ConfigFields => ({
  read: (stored) => debtFields(stored, kind),
  // A field `dept` of the side `inc` becomes `valid_inc_dept` and `isnotnull_inc_dept`, and the
  // shown ones are joined in their present order, as in `partner;dept`. An `isnotnull` of '0' is a
  // non-empty string and is kept; an empty one becomes undefined, which JSON text leaves out.
  write: (fields) => ({
    ...fields.reduce<ConfigValues>(
      (values, { prop, enable, isnotnull }) => ({
        ...values,
        [`valid_${kind}_${prop}`]: enable ? on : off,
        [`isnotnull_${kind}_${prop}`]: isnotnull || undefined,
      }),
      {},
    ),
    [`${kind}_dmcols`]: fields
      .filter(({ show }) => show)
      .map(({ prop }) => prop)
      .join(';'),
  }),
})

/**
 * `side` gives the keys and the words, while `page` decides only how switches are written.
 */
function sections(side: Side, page: Side): ConfigSection[] {
  const { kind, should } = side
  // Documents hold these values as they stand, for example under `orderby_pay_2`; a changed value
  // would no longer match what companies have saved.
  const dates = [
    option('业务日期', 't_should_inc_pay.ywjy_rq'),
    option(`${should}日期`, 't_should_inc_pay.should_rq'),
    option('登记日期', 't_should_inc_pay.create_time'),
  ]
  return [
    {
      rows: [
        picker(
          `list_def_${kind}_should_ye`,
          '列表默认显示',
          [option('余额大于0', '1'), option('余额不为零', '-1'), option('全部', '0')],
          '1',
        ),
        picker(`list_def_${kind}_months`, '默认时间范围', counted('近*月', 1, 2, 3, 6, 9, 12, 24, 36, 60), '1'),
        picker(`list_def_${kind}_count`, '默认显示数量', counted('每页*条', 10, 15, 20, 30, 40, 50), '10'),
        sort(`${kind}_1`, '列表排序1', dates),
        sort(`${kind}_2`, '列表排序2', dates),
        picker(
          `first_col_${kind}_ywjy_rq`,
          '列表第一项',
          [option('显示业务日期', 'ywjy_rq'), option(`显示${should}日期`, 'should_rq')],
          'ywjy_rq',
        ),
        picker(`notice_${kind}_days`, kind === 'inc' ? '收账微信提醒' : '付账微信提醒', counted('前*日', 7, 5, 3, 1), '7'),
        radio(`${kind}_invoice_relate`, '启用关联发票', inUse, '0'),
      ],
    },
    { title: '列表中可选显示项', fields: fields(side, flags[page.kind]) },
    { rows: [1, 2, 3, 4, 5].map((number) => userField(number, { prefix: `${kind}_` })) },
    dataScope(`${kind}_`),
  ]
}

/** Both sides are kept in one document, which is saved whole. */
export const debtConfig = (side: Side): ConfigTable => ({
  title: `${side.should}配置`,
  leaving: '退出应收应付配置页面',
  sections: Object.values(sides).flatMap((each) =>
    sections(each, side).map((section) => (each === side ? section : { ...section, show: () => false })),
  ),
  // The settings arrive as JSON text, and text that can't be parsed makes the read fail.
  read: async (companyId) => JSON.parse((await shouldIncPayConfigGet(companyId)).data.configValue),
  save: (companyId, document) => shouldIncPayConfigSet(companyId, document, '应收应付配置jsons'),
  // Empties the settings that the debts store holds, which would otherwise still be those from
  // before the save.
  saved: () => (useShouldIncPayStore().shouldConfig = {}),
})
