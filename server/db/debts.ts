import { date, index, integer, pgTable, primaryKey, smallint, text, type AnyPgColumn } from 'drizzle-orm/pg-core'
import type { SettledBy } from '@/api/debts'
import type { IncPay } from '@/api/journal'
import { authorship, money, numberIn, ownId, quantity, userFields, words } from './columns'
import {
  balanceHwId,
  companyId,
  dmBalanceKmId,
  dmDeptId,
  dmMoneyRateId,
  dmPartnerId,
  dmProjectId,
  employeeId,
  whereSet,
} from './references'
import { deductionColumns, writeOffColumns } from './writeOffs'

/** These tables are written by `books/debts` alone: a record, its settlements and its balance change together. */

const noMoney = () => money().notNull().default('0')

/** Receivables (1) and payables (-1). */
export const shouldIncPay = pgTable(
  'should_inc_pay',
  {
    shouldIncPayId: ownId(),
    companyId: companyId(),
    shouldIncPay: smallint().$type<IncPay>().notNull(),
    /** The record that this one was merged into. There is one level. */
    parentId: integer().references((): AnyPgColumn => shouldIncPay.shouldIncPayId),
    hasChildRecord: smallint().notNull().default(0),
    shouldCode: words(),
    codeNumber: numberIn('should_code'),
    ywjyRq: date().notNull(),
    shouldRq: date(),
    dmMoneyRateId: dmMoneyRateId(),
    shouldJe: money().notNull(),
    ...deductionColumns(),
    /** What its own settlements come to, in its currency. */
    settledJe: noMoney(),
    /** Its share of what settles the record that it was merged into. */
    settledByParentJe: noMoney(),
    /** What is open: the amount less deductions and settlements. */
    shouldYe: money().notNull(),
    shouldZy: words(),
    dmBalanceKmId: dmBalanceKmId(),
    dmPartnerId: dmPartnerId(),
    dmProjectId: dmProjectId(),
    dmDeptId: dmDeptId(),
    employeeId: employeeId(),
    dmSalermanId: employeeId(),
    balanceHwId: balanceHwId(),
    balanceSl: quantity(),
    balanceDj: quantity(),
    /** "2026-01" */
    reportYearMonth: text(),
    reportYearMonthShow: smallint().notNull().default(0),
    /** The due date of which members have been reminded. */
    remindedRq: date(),
    shouldPics: words(),
    /** In small letters, what a keyword is looked for in: the summary and the remarks of the pictures. */
    searchText: words(),
    ...userFields(),
    ...authorship(),
  },
  (t) => [
    index().on(t.companyId, t.shouldIncPay, t.shouldRq, t.shouldIncPayId),
    index().on(t.companyId, t.shouldIncPay, t.ywjyRq, t.shouldIncPayId),
    index('should_code_index').on(t.companyId, t.shouldIncPay, t.codeNumber),
    ...[t.parentId, t.dmPartnerId, t.dmProjectId, t.dmDeptId, t.dmBalanceKmId, t.employeeId, t.dmSalermanId, t.balanceHwId].map(whereSet),
  ],
)

/** Who is still to be told that a record is due soon. */
export const debtReminder = pgTable(
  'debt_reminder',
  {
    companyId: companyId(),
    userId: integer().notNull(),
    shouldIncPay: smallint().$type<IncPay>().notNull(),
    shouldIncPayId: integer()
      .notNull()
      .references(() => shouldIncPay.shouldIncPayId, { onDelete: 'cascade' }),
  },
  (t) => [primaryKey({ columns: [t.userId, t.shouldIncPayId] }), index().on(t.shouldIncPayId)],
)

/** What settles a receivable or payable. */
export const shouldIncPayCancel = pgTable(
  'should_inc_pay_cancel',
  {
    ...writeOffColumns(),
    shouldIncPayId: integer()
      .notNull()
      .references(() => shouldIncPay.shouldIncPayId),
    ywType: text().$type<SettledBy>().notNull(),
    /** What it takes of the advance that it was made with, in that one's currency: a new rate doesn't change it. */
    advanceJe: money(),
  },
  (t) => [index().on(t.shouldIncPayId), index().on(t.ywType, t.ywId), index().on(t.companyId, t.cancelRq)],
)
