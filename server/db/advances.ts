import { date, index, integer, pgTable, primaryKey, smallint, text, unique } from 'drizzle-orm/pg-core'
import type { WrittenOffBy } from '@/api/advances'
import type { IncPay } from '@/api/journal'
import { authorship, money, numberIn, ownId, words } from './columns'
import { accountBalance } from './journal'
import { dmCommon, moneyRate } from './masterData'
import { companyId, dmDeptId, dmPartnerId, dmProjectId, employeeId, whereSet } from './references'

/** These tables are written by `books/advances` alone: an advance, what makes it up, what it settles and its balance change together. */

const noMoney = () => money().notNull().default('0')
const dmMoneyRateId = () =>
  integer()
    .notNull()
    .references(() => moneyRate.dmMoneyRateId)

/** Advances received (1) and paid (-1). */
export const ysyfyj = pgTable(
  'ysyfyj',
  {
    /** Far above the ids of journal entries: some lists hold both. */
    ysyfyjId: ownId(500_000_001),
    companyId: companyId(),
    balanceIncPay: smallint().$type<IncPay>().notNull(),
    initYsyfyj: smallint().notNull().default(0),
    ysyfyjCode: words(),
    codeNumber: numberIn('ysyfyj_code'),
    ywjyRq: date().notNull(),
    dmMoneyRateId: dmMoneyRateId(),
    /** Typed in an opening record, else the sum of its entries. */
    ysyfyjJe: money().notNull(),
    subendJeMdlt: noMoney(),
    subendJeKsxf: noMoney(),
    subendJeQtfy: noMoney(),
    subendQtsm: words(),
    subendBj: smallint().notNull().default(0),
    subendRq: date(),
    /** What is left: the amount less deductions, write-offs and what it settled of receivables and payables. */
    ysyfyjYe: money().notNull(),
    ysyfyjTypeId: integer().references(() => dmCommon.dmId),
    ysyfyjZy: words(),
    dmPartnerId: dmPartnerId(),
    dmProjectId: dmProjectId(),
    dmDeptId: dmDeptId(),
    employeeId: employeeId(),
    ysyfyjPics: words(),
    ...authorship(),
  },
  (t) => [
    index().on(t.companyId, t.ywjyRq, t.ysyfyjId),
    index('ysyfyj_code_index').on(t.companyId, t.balanceIncPay, t.codeNumber),
    ...[t.ysyfyjTypeId, t.dmPartnerId, t.dmProjectId, t.dmDeptId, t.employeeId].map(whereSet),
  ],
)

const ysyfyjId = () =>
  integer()
    .notNull()
    .references(() => ysyfyj.ysyfyjId)

/** The entries that make up an advance. One belongs to one advance at most. */
export const ysyfyjBalance = pgTable(
  'ysyfyj_balance',
  {
    ysyfyjId: ysyfyjId(),
    balanceId: integer()
      .notNull()
      .references(() => accountBalance.balanceId),
  },
  (t) => [primaryKey({ columns: [t.balanceId] }), index().on(t.ysyfyjId)],
)

/** What an advance was written off against. */
export const ysyfyjCancel = pgTable(
  'ysyfyj_cancel',
  {
    cancelId: ownId(),
    companyId: companyId(),
    ysyfyjId: ysyfyjId(),
    ywType: text().$type<WrittenOffBy>().notNull(),
    /** None with "OTHER". */
    ywId: integer(),
    ywTitle: words(),
    cancelRq: date().notNull(),
    /** In its own currency: a later change of the record behind it leaves it. */
    cancelJe: money().notNull(),
    dmMoneyRateId: dmMoneyRateId(),
    cancelBz: words(),
    cancelPics: words(),
    ...authorship(),
  },
  (t) => [index().on(t.ysyfyjId), unique().on(t.ywType, t.ywId)],
)
