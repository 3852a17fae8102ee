/*
 * Checks how a configuration document changes the field tables and the list settings. Most cases
 * merge a document into a table and compare the fields in use by their texts, which also pins
 * their order. The rest split a table by how its fields must be filled, run the format functions
 * on a record, or parse the list settings of one side.
 */
import { expect, test } from 'vitest'
import {
  journalFieldTable,
  mergeFieldConfigs,
  parseShouldIncPayConfig,
  shouldIncFieldTable,
  shouldPayFieldTable,
  splitFieldConfigs,
  type ConfigDocument,
  type FieldTable,
} from './optionTables'

const texts = (table: FieldTable) => table.map(({ text }) => text)
/**
 * Reads receivables under their own key prefixes. Here the shown fields come as one list,
 * 'partner;dept', so showFn answers for every field and the dmcol_inc flags are not reached.
 */
const mergeInc = (document: ConfigDocument) =>
  mergeFieldConfigs(shouldIncFieldTable, document, {
    showField: 'dmcol_inc',
    enableField: 'valid_inc',
    isnotnullField: 'isnotnull_inc',
    showFn: ({ inc_dmcols }, { prop }) =>
      String(inc_dmcols ?? '')
        .split(';')
        .includes(prop),
  })

test('without a configuration only the fields that are always in use remain, all hidden', () => {
  const fields = mergeInc({})
  const inUse = ['对方单位', '科目', '摘要', '经办人', '账期', '应收日期', '应收编号']
  expect(texts(fields.filter(({ enable }) => enable))).toEqual(inUse)
  expect(fields.filter(({ show }) => show)).toEqual([])
  // The nine empty places are rows without an isnotnull of their own, which the merge turns into
  // an empty text.
  expect(fields.map(({ isnotnull }) => isnotnull).join()).toBe('0,0,0,,,,,,,,,,0,0')
  // The merge works on copies, so the shared table must still have everything in use.
  expect(shouldIncFieldTable.every(({ enable }) => enable)).toBe(true)
})

test('a configuration switches fields by number or text', () => {
  // The partner's number 0 counts as no setting and leaves that field in use, while the employee's
  // text '0' is a setting and takes it out.
  const fields = mergeInc({
    valid_inc_dept: '1',
    valid_inc_hw: 1,
    valid_inc_sl: 0,
    valid_inc_partner: 0,
    valid_inc_employee: '0',
    isnotnull_inc_dept: 1,
    inc_dmcols: 'partner;dept',
  })
  const inUse = ['对方单位', '科目', '摘要', '归属部门', '货物', '账期', '应收日期', '应收编号']
  expect(texts(fields.filter(({ enable }) => enable))).toEqual(inUse)
  expect(texts(fields.filter(({ show }) => show))).toEqual(['对方单位', '归属部门'])
  expect(Object.keys(splitFieldConfigs(fields).required)).toEqual(['dmDeptId'])
})

test('the journal reads its own keys, and functions decide before them', () => {
  // Both flags are on, but enableFn answers false for hw, and that stands. For project it answers
  // undefined, so valid_project decides.
  const document = { valid_project: 1, dmcol_project: '1', valid_hw: 1 }
  const [project, hw] = mergeFieldConfigs(journalFieldTable, document, {
    enableFn: (_, { prop }) => (prop === 'hw' ? false : undefined),
  }).filter(({ prop }) => ['project', 'hw'].includes(prop))
  expect(project).toMatchObject({ enable: true, show: true, isnotnull: '0' })
  expect(hw).toMatchObject({ enable: false, show: false })
})

test('fields in use are found by the member that holds them', () => {
  const { enable, required, tip } = splitFieldConfigs(journalFieldTable)
  expect(Object.keys(enable).join()).toBe(
    'accountId,dmBalanceKmId,balanceZy,dmPartnerId,dmProjectId,dmDeptId,employeeId,reportYearMonth,balanceCode',
  )
  expect({ ...required, ...tip }).toEqual({})
})

test('only fields in use that may be required or asked about are', () => {
  // Odd rows get '1' and even rows '2'. The first two rows have showNotNull off and the goods rows
  // are not in use, so none of them may turn up in either result.
  const fields = journalFieldTable.map((field, index) => ({ ...field, isnotnull: index % 2 ? '1' : '2' }))
  const { required, tip } = splitFieldConfigs(fields)
  expect(Object.keys(required)).toEqual(['dmPartnerId', 'dmDeptId'])
  expect(Object.keys(tip)).toEqual(['balanceZy', 'dmProjectId', 'employeeId'])
})

test('lists show amounts, currencies and dates as people write them', () => {
  // The two prices differ on purpose: payables read balanceDj and show 3.00, the journal reads
  // notdbBalanceDj and keeps its four decimals.
  const record = { subendJe: 1200, notdbMoneyJldw: '美元', balanceDj: 3, notdbBalanceDj: 0.0035, shouldRq: '2024-02-01 00:00:00' }
  const shown = (table: FieldTable) => table.flatMap(({ format }) => (typeof format === 'function' ? format(record) : []))
  expect(shown(shouldPayFieldTable)).toEqual(['1,200.00美元', '3.00', '2024-02-01'])
  expect(shown(journalFieldTable)).toEqual(['0.0035'])
})

test('an empty list configuration has everything off', () => {
  const conf = parseShouldIncPayConfig({})
  expect(conf.customField).toEqual(Array(5).fill({ name: undefined, enable: false, showList: false, isSelect: false, options: [] }))
  expect(conf).toMatchObject({ useInvoice: false, permissionEdit: false, permissionQuery: false })
})

test('each side has its own list configuration', () => {
  const document = {
    list_def_pay_count: '20',
    list_def_pay_months: 3,
    list_def_pay_should_ye: '-1',
    first_col_pay_ywjy_rq: 'should_rq',
    pay_invoice_relate: '1',
    pay_edit_self: 1,
    pay_t_lb_2: '合同',
    pay_v_lb_2: 1,
    pay_l_lb_2: '1',
    pay_t_lb_3: '备注',
  }
  // The second item's firstSpell equals its name, so its _search must hold the name just once.
  const lbArr = [
    { dmId: 7, dmName: '采购', firstSpell: 'cg' },
    { dmId: 8, dmName: 'A1', firstSpell: 'A1' },
  ]
  const conf = parseShouldIncPayConfig(document, 'pay', { 2: { lbArr }, 3: { lbArr } })
  expect(conf).toMatchObject({
    listPageSize: '20',
    listQueryLastMonth: 3,
    listQueryShouldYe: '-1',
    listFirstShowField: 'should_rq',
    useInvoice: true,
    permissionEdit: true,
    permissionQuery: false,
  })
  expect(conf.customField[1]).toEqual({
    name: '合同',
    enable: true,
    showList: false,
    isSelect: true,
    options: [
      { ...lbArr[0], _search: 'cg,采购', _text: '采购', _value: 7 },
      { ...lbArr[1], _search: 'A1', _text: 'A1', _value: 8 },
    ],
  })
  // Category 3 has items too, but without pay_l_lb_3 it is no select and gets none of them.
  expect(conf.customField[2]).toMatchObject({ name: '备注', options: [] })
  // Without a side the receivables' keys are read, and this document has only those for payables.
  expect(parseShouldIncPayConfig(document).listPageSize).toBeUndefined()
})
