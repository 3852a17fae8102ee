/*
 * Checks how a company's stored journal document becomes field flags, tab settings and custom
 * fields. The tables compare `journalFields` alone, which knows the keys only, with
 * `parseJournalConfig`, which also passes on the characters of `dmcols`.
 */
import { expect, test } from 'vitest'
import type { JournalUserField, RjzConfig } from '@/api/journal'
import { journalFields, parseJournalConfig, withFieldOptions, type JournalDocument } from './config'

const answer = (jsonDatas: object, userFieldMap: object = {}) => ({ companyConfig: { jsonDatas }, userFieldMap }) as RjzConfig

const propsWhere = (flag: 'enable' | 'show', fields = journalFields({})) => fields.filter((field) => field[flag]).map(({ prop }) => prop)
/**
 * On whatever the document says: `valid_account` "0" doesn't switch the account off.
 */
const always = ['account', 'balancekm', 'balancezy', 'partner', 'employee', 'reportYearMonth', 'balancecode']

test.each<[string, JournalDocument, string[]]>([
  ['an empty document', {}, always],
  ['a fixed field that is said to be off', { valid_account: '0' }, always],
  ['optional fields, as number or text', { valid_dept: 1, valid_sl: '1', valid_hw: '0' }, [...always, 'dept', 'sl']],
])('the fields in use with %s', (_, document, props) => {
  // Both sides are sorted, since only membership matters here; the spread keeps `sort` from
  // reordering the shared `always`.
  expect(propsWhere('enable', journalFields(document)).sort()).toEqual([...props].sort())
})

// In "1010000000000" places 0 and 2 are set, which are `account` and `balancezy`. A string may be
// shorter than the table: "01" sets `balancekm` and leaves the rest to their keys.
test.each<[string, JournalDocument, string[], string[]]>([
  ['by key', { dmcol_partner: 1, dmcol_dept: '0' }, ['partner'], ['partner']],
  ['by character', { dmcols: '1010000000000' }, [], ['account', 'balancezy']],
  ['by either', { dmcols: '01', dmcol_dept: '1' }, ['dept'], ['balancekm', 'dept']],
])('the fields shown in lists %s: in the journal, and in its tab', (_, document, journal, tab) => {
  expect([propsWhere('show', journalFields(document)), propsWhere('show', parseJournalConfig(answer(document)).fields)]).toEqual([
    journal,
    tab,
  ])
})

test('the settings of the tab', () => {
  // `list_def_count` is left out and `zy_maxlen` is empty on purpose: the first becomes NaN, the
  // second 0. The switches come once as a number and once as text.
  const document = {
    list_def_days: '30',
    list_def_order: 'asc',
    zy_maxlen: '',
    inc_invoice_relate: 1,
    pay_invoice_relate: '0',
    isnotnull_dept: '2',
  }
  const settings = parseJournalConfig(answer(document))
  expect(settings).toMatchObject({
    listQueryOrder: 'asc',
    listQueryLastday: 30,
    listPageSize: NaN,
    maxlen: 0,
    useIncInvoic: true,
    usePayInvoic: false,
    alloNegativeNumber: false,
    customField: [],
  })
  // One character for each field in table order. The 2 of `dept` is kept as it is and not reduced
  // to a yes or no.
  expect(settings.fields?.map(({ isnotnull }) => isnotnull).join('')).toBe('0000020000000')
  expect([parseJournalConfig({}), parseJournalConfig(answer({}))]).toEqual([{}, {}])
})

test('a list of options has stopped ones in it, too', () => {
  const options = {
    i5: { dmId: 5, dmName: '甲', firstSpell: 'j', isAvalible: 1 },
    i6: { dmId: 6, dmName: 'B', firstSpell: 'B', isAvalible: 1 },
    i7: { dmId: 7, dmName: '丙', isAvalible: 0 },
  }
  const field = { id: 2, tlb: '类别', vlb: '1', slb: '0', llb: '1', map_lb: options } as unknown as JournalUserField
  // The document needs some setting: with an empty one `parseJournalConfig` returns nothing, and
  // there would be no `customField` to look at.
  const config = answer({ list_def_days: '7' }, { 2: field })
  // The search text joins spelling and name. It holds the name once where the two are equal, and
  // alone where there is no spelling.
  expect(withFieldOptions(config).userFieldMap[2].lbArr?.map(({ _search }) => _search)).toEqual(['j,甲', 'B', '丙'])
  const [{ columns, ...custom }] = parseJournalConfig(config).customField!
  expect(custom).toMatchObject({ id: 2, text: '类别', enable: true, show: false, isSelect: true })
  expect(columns.map(({ _key, _value, _label }) => [_key, _value, _label])).toEqual([
    [5, 5, '甲'],
    [6, 6, 'B'],
    [7, 7, '丙'],
  ])
})
