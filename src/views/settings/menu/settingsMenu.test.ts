/*
 * Checks which settings entries a single right opens, and how titles of user-defined fields become
 * menu entries. Both functions get plain arguments, so no store or signed-in user is needed.
 */
import { expect, test } from 'vitest'
import type { RightCode } from '@/utils/rights'
import { fieldEntries, permittedGroups, settingsGroups } from './settingsMenu'

/**
 * Plays a user who holds exactly one right: an entry passes if that right is among the codes it
 * asks about. Each group comes back as its title followed by its entry texts.
 */
const entriesFor = (right: RightCode) =>
  permittedGroups((...codes) => codes.includes(right)).map(({ title, entries }) => [title, ...entries.map(({ text }) => text)])

test('the right to one kind of records opens that entry alone', () => {
  expect((['9023', '9025', '9027', '9029', '9011'] as const).map(entriesFor)).toEqual([
    [['常规代码', '对方单位']],
    [['常规代码', '项目信息']],
    [['常规代码', '部门信息']],
    [['常规代码', '人员信息']],
    [],
  ])
  // This one right opens every entry, so nothing is filtered out and the groups equal the full
  // table.
  expect(permittedGroups((...codes) => codes.includes('9021'))).toEqual(settingsGroups)
})

// The input is out of order on purpose. Digit 1 comes before digit 2, receivables before payables
// within a digit, and the empty title is dropped.
test('user-defined fields stand by their digit, and each leads to the items of its own area', () => {
  const entries = fieldEntries({
    SHOULDPAYUSERFIELD1: '应付账-批次',
    BALANCEUSERFIELD2: '日记账-车牌',
    SHOULDINCUSERFIELD1: '应收账-地区',
    BALANCEUSERFIELD3: '',
  })
  expect(entries.map(({ text, to }) => [text, to?.name, to?.query?.type, to?.query?.path])).toEqual([
    ['应收账-地区', 'SettingCustomShouldIncTypeMain', 'SHOULDINCUSERFIELD1', '/shouldIncPay/inc'],
    ['应付账-批次', 'SettingCustomShouldPayTypeMain', 'SHOULDPAYUSERFIELD1', '/shouldIncPay/pay'],
    ['日记账-车牌', 'SettingCustomBalanceTypeMain', 'BALANCEUSERFIELD2', '/accountBalance'],
  ])
})
