/*
 * Checks which lines a card shows for an entry, and who may work on an entry. The card cases go
 * through `shown`, which turns the visible lines into text, so that order, captions and hiding are
 * compared at once. The cases on rights fill the user and company stores first and then ask
 * `useEntryRights`. A last test fixes the boundary of the time limit.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import type { AccountBalance } from '@/api/journal'
import { isShown, per, read } from '@/components/lists/listConfig'
import { journalFields } from '@/store/journal/config'
import { useCompanyStore } from '@/store/masterData/company'
import { useUserStore } from '@/store/session/user'
import { cardLines, type CardTable } from './cardLines'
import { useEntryRights } from './entryRights'

// Fresh stores for each test, so that no user or barred account carries over to the next.
beforeEach(() => setActivePinia(createPinia()))

/**
 * All 13 fields are marked as shown, but not all are in use: `balanceSl` isn't switched on, which
 * the case of fields in use relies on.
 */
const all = journalFields({ valid_dj: '1', valid_project: '1' }, '1'.repeat(13))

/**
 * An expense without a project and with a value only for the first user-defined field. Cases
 * override single members; the cast covers those that no case reads.
 */
const entry = (more: Partial<AccountBalance> = {}) =>
  ({
    balanceIncPay: -1,
    isMultiDetail: 0,
    balanceZy: '打印纸',
    notdbBalanceDj: 3.5,
    projectNameOnlyShow: '',
    notdbInvoiceNeedJe: 100,
    notdbInvoiceYe: 40,
    userField1: '5',
    ...more,
  }) as AccountBalance

function shown(table: Partial<CardTable>, row = entry()) {
  const lines = cardLines({ fields: all, order: [], userFields: [], ...table })
  // Hidden lines are dropped before labels and values are read, since either may be a function of
  // the entry.
  return lines.filter(({ show }) => isShown(show, row)).map(({ label, value }) => `${per(label, row)}：${read(value, row)}`)
}

// The summary has 3 characters: a `maxlen` of 3 keeps it, because only longer ones are hidden,
// while 2 replaces it. An empty `filledOnly` differs from none at all: with it empty fields
// vanish, without it they show a dash. The second user-defined field has no stored value and so
// gives no line.
test.each<[string, Partial<CardTable>, Partial<AccountBalance>, string[]]>([
  ['fields in the order of the list', { order: ['balanceDj', 'balanceZy'] }, {}, ['单价：3.50', '摘要：打印纸']],
  ['captions of its own', { order: ['balanceZy'], captions: { balanceZy: '说明' } }, {}, ['说明：打印纸']],
  ['only fields in use', { order: ['balanceSl', 'balanceZy'] }, {}, ['摘要：打印纸']],
  ['a dash for what is empty', { order: ['dmProjectId'] }, {}, ['归属项目：-']],
  ['nothing for what is empty', { order: ['dmProjectId', 'balanceZy'], filledOnly: [] }, {}, ['摘要：打印纸']],
  ['nothing but for some', { order: ['dmProjectId'], filledOnly: ['dmProjectId'] }, {}, ['归属项目：-']],
  ['a summary as long as allowed', { order: ['balanceZy'], maxlen: 3 }, {}, ['摘要：打印纸']],
  ['no longer one', { order: ['balanceZy'], maxlen: 2 }, {}, ['摘要：已设置超出隐藏']],
  ['no price beside lines', { order: ['balanceDj', 'balanceZy'], ofLines: ['balanceDj'] }, { isMultiDetail: 1 }, ['摘要：打印纸']],
  ['what needs an invoice', { order: ['invoice'], invoices: () => true }, {}, ['发票余额：40.00元']],
  ['that none is needed', { order: ['invoice'], invoices: () => true }, { notdbInvoiceNeedJe: -1 }, ['发票余额：不需发票']],
  ['no invoices where they are not used', { order: ['invoice'], invoices: ({ balanceIncPay }) => balanceIncPay === 1 }, {}, []],
  [
    'the name of an option',
    {
      userFields: [
        { id: 1, text: '类别', nameOf: () => '甲' },
        { id: 2, text: '备注' },
      ],
    },
    {},
    ['类别：甲'],
  ],
])('a card shows %s', (_, table, more, lines) => {
  expect(shown(table, entry(more))).toEqual(lines)
})

/**
 * Only `own` is put into the user's group below; `foreign` stands for anybody outside it.
 */
const [own, foreign] = [8, 9]

// The right to delete counts only while `checkBankId` is 0, so with 3 the same user is turned
// away, whereas the right to modify still holds. The barred account 2 is refused before any right
// is looked at.
test.each([
  { who: 'an administrator', company: { isAdmin: 1 }, row: { createUserid: foreign, checkBankId: 3 }, ownOnly: true, may: true },
  { who: 'a holder of all data', company: { permissions: ['9901'] }, row: { createUserid: foreign }, ownOnly: true, may: true },
  { who: 'who may modify', company: { permissions: ['301112'] }, row: { createUserid: own, checkBankId: 3 }, ownOnly: true, may: true },
  {
    who: 'who may modify, of another group',
    company: { permissions: ['301112'] },
    row: { createUserid: foreign },
    ownOnly: true,
    may: false,
  },
  {
    who: 'who may modify, where groups do not count',
    company: { permissions: ['301112'] },
    row: { createUserid: foreign },
    ownOnly: false,
    may: true,
  },
  { who: 'who may only delete', company: { permissions: ['301113'] }, row: { createUserid: own }, ownOnly: false, may: true },
  {
    who: 'who may only delete, after a reconciliation',
    company: { permissions: ['301113'] },
    row: { createUserid: own, checkBankId: 3 },
    ownOnly: false,
    may: false,
  },
  {
    who: 'who may not book on its account',
    company: { permissions: ['3011'] },
    row: { accountId: 2, createUserid: own },
    ownOnly: false,
    may: false,
  },
  { who: 'who may only read', company: { permissions: ['3012'] }, row: { createUserid: own }, ownOnly: false, may: false },
])('$who works on the entry: $may', ({ company, row, ownOnly, may }) => {
  // The case is spread last and can override the defaults. Without a group of its own here, every
  // case with `ownOnly` would fail for ordinary users.
  useUserStore().currentCompany = { companyId: 1, groupUserIds: [own], ...company } as never
  // Account 1, the default below, is not in the map and therefore counts as not barred.
  useCompanyStore().dmAccounts = new Map([[2, { isBarred: true }]]) as never
  expect(useEntryRights(() => ({ ownOnly })).isOperable({ accountId: 1, checkBankId: 0, ...row })).toBe(may)
})

test('an entry changed at the limit can still be changed, one before it not', () => {
  // Times are compared as text, which follows the order of time only while both have this same
  // format of fixed width.
  const { isRecent } = useEntryRights(() => ({ dateLimit: '2026-12-01 10:00:00', ownOnly: false }))
  // The limit itself is still allowed; one second earlier is not.
  expect(['2026-12-01 10:00:00', '2026-12-01 09:59:59'].map((lastupdateTime) => isRecent({ lastupdateTime }))).toEqual([true, false])
})
