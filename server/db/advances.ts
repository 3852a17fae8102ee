import { date, index, integer, pgTable, smallint, text } from 'drizzle-orm/pg-core'
import type { WrittenOffBy } from '@/api/advances'
import type { IncPay } from '@/api/journal'
import { authorship, money, numberIn, ownId, words } from './columns'
import { dmCommon } from './masterData'
import { companyId, dmDeptId, dmMoneyRateId, dmPartnerId, dmProjectId, employeeId, whereSet } from './references'
import { deductionColumns, writeOffColumns } from './writeOffs'

/** These tables are written by `books/advances` alone: an advance, what it was written off against and its balance change together. */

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
    ...deductionColumns(),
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
    /** In small letters, what a keyword is looked for in: the summary and the remarks of the pictures. */
    searchText: words(),
    ...authorship(),
  },
  (t) => [
    index().on(t.companyId, t.ywjyRq, t.ysyfyjId),
    index('ysyfyj_code_index').on(t.companyId, t.balanceIncPay, t.codeNumber),
    ...[t.ysyfyjTypeId, t.dmPartnerId, t.dmProjectId, t.dmDeptId, t.employeeId].map(whereSet),
  ],
)

/** What an advance was written off against. */
export const ysyfyjCancel = pgTable(
  'ysyfyj_cancel',
  {
    ...writeOffColumns(),
    ysyfyjId: integer()
      .notNull()
      .references(() => ysyfyj.ysyfyjId),
    ywType: text().$type<WrittenOffBy>().notNull(),
    /** What it covers of a claim, in yuan: a new rate doesn't change it. */
    claimJe: money(),
  },
  (t) => [index().on(t.ysyfyjId), index().on(t.ywType, t.ywId)],
)
