/*
 * Checks the rules for stored settings: what the defaults contain, which sort texts are accepted,
 * and what saving keeps, hands back or refuses. The first groups need no database and compare the
 * defaults with the option tables. The last one opens a test database once, and its cases share
 * the demo company's rows, which nothing resets between them.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { journalFieldTable, shouldIncFieldTable, shouldPayFieldTable } from '@/utils/optionTables'
import { company } from '../../db/companies'
import type { Db } from '../../db/db'
import { startTestDatabase } from '../../testing'
import { configDefaults } from './defaults'
import { defaultDocument, isOn, partnerSorts, readConfig, readDocument, saveDocument, sortOf, type ConfigCode } from './documents'
import { demoCompanyId, demoUserId } from '../people/users'

const defaultOf = (configCode: ConfigCode) => JSON.parse(defaultDocument(configCode))

describe('default documents', () => {
  it('know every field of the journal, and show in lists what their flags say', () => {
    const document = defaultOf('companyConfig_code_accountBalance_jsons')
    for (const { prop, enable, showNotNull } of journalFieldTable) {
      // The prop stands on both sides so that a failure names the field. For isnotnull only the
      // presence of the key counts, not its value.
      expect([prop, isOn(document[`valid_${prop}`]), `isnotnull_${prop}` in document]).toEqual([prop, enable, showNotNull])
    }
    // Joined with nothing between, so each dmcol text has to bring its own separator, and the
    // order of the table matters.
    expect(document.dmcols).toBe(journalFieldTable.map(({ prop }) => document[`dmcol_${prop}`]).join(''))
  })

  it.each([
    ['inc', shouldIncFieldTable],
    ['pay', shouldPayFieldTable],
  ] as const)('know every field of the side %s, and show only those in use', (side, table) => {
    const document = defaultOf('ccc_should_inc_pay_jsons')
    for (const { prop, disabled } of table) {
      // Stricter than isOn: a text "1" or a missing switch fails here, as the comparison is with
      // numbers.
      expect([0, 1]).toContain(document[`valid_${side}_${prop}`])
      if (disabled) expect(document[`valid_${side}_${prop}`]).toBe(1)
    }
    // An empty piece, as from a trailing semicolon, would be looked up too, as valid_inc_.
    for (const prop of document[`${side}_dmcols`].split(';')) expect(document[`valid_${side}_${prop}`]).toBe(1)
    expect(document[`${side}_t_lb_5`]).toBe('')
  })

  it('hold ten goods menus with titles of their own, the first in use', () => {
    const menus = Object.entries<{ title: string; is_avalible: number }>(defaultOf('ccc_goods_menu_jsons'))
    // Entries come in the order in which the document was written, so the order of the menus is
    // checked as well.
    expect(menus.map(([key]) => key)).toEqual(Array.from({ length: 10 }, (_, menu) => `menu_${menu}`))
    expect(new Set(menus.map(([, { title }]) => title)).size).toBe(10)
    expect(menus.filter(([, menu]) => menu.is_avalible).map(([key]) => key)).toEqual(['menu_0'])
  })
})

// A sort needs both texts to be known. The second row fails by its direction, the third by a field
// that only projectSorts has, the last by both.
it.each([
  ['t_dm_partner.first_spell', 'desc', { field: 'firstSpell', direction: 'desc' }],
  ['t_dm_partner.first_spell', 'desc; drop table company', undefined],
  ['t_dm_project.begin_rq', 'asc', undefined],
  ['', '', undefined],
])('sorts partners by "%s" "%s"', (orderby, ascdesc, sort) => {
  expect(sortOf(partnerSorts, orderby, ascdesc)).toEqual(sort)
})

describe('saved documents', () => {
  let db: Db
  let close: () => Promise<void>
  const otherCompanyId = 1001

  beforeAll(async () => {
    ;({ db, close } = await startTestDatabase())
    // This company saves no document, so reading one for it has to give the default, whatever the
    // demo company has saved.
    await db.insert(company).values({
      companyId: otherCompanyId,
      companyName: '小店',
      inviteCode: 'other',
      createUserId: demoUserId,
      lastupdateUserId: demoUserId,
    })
  })
  // Wrapped in a function because close has no value until beforeAll has run.
  afterAll(() => close())

  const save = (configCode: string, configValue: string) => saveDocument(db, demoCompanyId, demoUserId, configCode, configValue)

  // The goods menus are merged into what is stored, yet come back as the same text, since
  // spreading keeps the order of the keys.
  it.each(Object.keys(configDefaults) as ConfigCode[])('%s can be saved as it is by default', async (configCode) => {
    await save(configCode, defaultDocument(configCode))
    expect((await readDocument(db, demoCompanyId, configCode)).configValue).toBe(defaultDocument(configCode))
  })

  it('come back to the letter, for their own company only', async () => {
    await save('ccc_dept_jsons', '{}')
    // The second save replaces the first row. Parsing and writing it again would lose the spaces
    // and turn 1.0 into 1.
    await save('ccc_dept_jsons', '{ "query_self":"1", "later": [1.0] }')
    expect(await readDocument(db, demoCompanyId, 'ccc_dept_jsons')).toEqual({
      companyId: demoCompanyId,
      configCode: 'ccc_dept_jsons',
      configName: '部门管理基本配置jsons',
      configValue: '{ "query_self":"1", "later": [1.0] }',
    })
    const { query_self, edit_self } = await readConfig(db, demoCompanyId, 'ccc_dept_jsons')
    expect([isOn(query_self), isOn(edit_self)]).toEqual([true, false])
    expect((await readDocument(db, otherCompanyId, 'ccc_dept_jsons')).configValue).toBe('{"edit_self":0,"query_self":0}')
  })

  // An inherited name such as constructor must not pass for a code. A key that the defaults lack
  // may hold anything as far as fits is concerned, so the cases with "later" depend on the
  // jsonObject check that runs before it.
  it.each([
    ['ccc_unknown_jsons', '{}'],
    ['constructor', '{}'],
    ['ccc_menu_jsons', ''],
    ['ccc_menu_jsons', '{"mysp_invalid":'],
    ['ccc_menu_jsons', '["1"]'],
    ['ccc_menu_jsons', 'null'],
    ['ccc_menu_jsons', '{"mysp_invalid":{}}'],
    ['ccc_menu_jsons', '{"later":{"toString":1}}'],
    ['ccc_menu_jsons', '{"later":"\\ud800"}'],
    ['ccc_menu_jsons', `{"later":${'['.repeat(20_000)}${']'.repeat(20_000)}}`],
    ['ccc_goods_menu_jsons', '{"menu_0":"1"}'],
    ['ccc_goods_menu_jsons', '{"menu_0":{"sl_point_len":"99"}}'],
    ['ccc_stuff_jsons', '{"slScale":2.5}'],
    ['ccc_apply_jsons', '{"applySljldw":{"0":"个"}}'],
  ])('refuse %s with %s', async (configCode, configValue) => {
    await expect(save(configCode, configValue)).rejects.toMatchObject({ status: 400, msg: expect.stringMatching(/没有|不正确/) })
  })
})
