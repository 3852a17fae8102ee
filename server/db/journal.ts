import { sql } from 'drizzle-orm'
import { date, index, integer, pgTable, primaryKey, smallint, text } from 'drizzle-orm/pg-core'
import type { IncPay } from '@/api/journal'
import { authorship, money, now, numberIn, ownId, quantity, userFields, words } from './columns'
import { account } from './masterData'
import { accountId, balanceHwId, companyId, dmBalanceKmId, dmDeptId, dmPartnerId, dmProjectId, employeeId, whereSet } from './references'

/** These tables are written by `books/ledger` alone: an entry, its parts and the sums of its month change together. */

const no = () => smallint().notNull().default(0)
/** "2026-01" */
const month = () => text().notNull()

const entryId = (onDelete?: 'cascade') =>
  integer()
    .notNull()
    .references(() => accountBalance.balanceId, { onDelete })

export const accountBalance = pgTable(
  'account_balance',
  {
    balanceId: ownId(),
    companyId: companyId(),
    accountId: accountId(),
    balanceIncPay: smallint().$type<IncPay>().notNull(),
    balanceJe: money().notNull(),
    balanceRq: date().notNull(),
    balanceCode: words(),
    codeNumber: numberIn('balance_code'),
    balanceZy: words(),
    dmBalanceKmId: dmBalanceKmId(),
    dmPartnerId: dmPartnerId(),
    dmProjectId: dmProjectId(),
    dmDeptId: dmDeptId(),
    employeeId: employeeId(),
    dmSalermanId: employeeId(),
    balanceHwId: balanceHwId(),
    balanceSl: quantity(),
    balanceDj: quantity(),
    reportYearMonth: month(),
    reportYearMonthShow: no(),
    ysyfBj: no(),
    /** Reconciliations with the bank up to this one don't cover it: they had done its day when it was booked. */
    afterCheckBankId: integer().notNull().default(0),
    isMultiDetail: no(),
    isMultiProject: no(),
    balancePics: words(),
    ...userFields(),
    /** In small letters, what a keyword is looked for in: the summary, the notes of the lines, the remarks of the pictures. */
    searchText: words(),
    ...authorship(),
  },
  (t) => [
    index().on(t.companyId, t.balanceRq, t.balanceId),
    index().on(t.accountId, t.balanceRq, t.balanceId),
    index().on(t.companyId, t.reportYearMonth),
    index('account_balance_code_index').on(t.companyId, t.codeNumber),
    index('account_balance_late_index')
      .on(t.accountId, t.balanceRq)
      .where(sql`${t.afterCheckBankId} > 0`),
    index('account_balance_advance_index')
      .on(t.companyId, t.balanceRq)
      .where(sql`${t.ysyfBj} = 1`),
    index().on(t.dmBalanceKmId, t.companyId),
    ...[t.dmPartnerId, t.dmProjectId, t.dmDeptId, t.employeeId, t.dmSalermanId, t.balanceHwId].map(whereSet),
  ],
)

/** What projects share an entry, where none has all of it. Their parts need not make up the whole. */
export const accountBalanceProject = pgTable(
  'account_balance_project',
  {
    balanceId: entryId('cascade'),
    orderby: integer().notNull(),
    dmProjectId: dmProjectId().notNull(),
    balanceProjectJe: money().notNull(),
  },
  (t) => [primaryKey({ columns: [t.balanceId, t.orderby] }), index().on(t.dmProjectId)],
)

/** The lines of an entry that has several; their amounts make up the whole. */
export const accountBalanceDetail = pgTable(
  'account_balance_detail',
  {
    balanceId: entryId('cascade'),
    companyId: companyId(),
    /** Stays with the line, wherever it is moved. */
    mxh: integer().notNull(),
    orderby: integer().notNull(),
    dmBalanceKmId: dmBalanceKmId(),
    balanceJe: money().notNull(),
    balanceSl: quantity(),
    balanceDj: quantity(),
    balanceZy: words(),
    reportYearMonth: month(),
    dmProjectId: dmProjectId(),
    dmDeptId: dmDeptId(),
    dmSalermanId: employeeId(),
    balanceHwId: balanceHwId(),
  },
  (t) => [
    primaryKey({ columns: [t.balanceId, t.mxh] }),
    index().on(t.companyId, t.reportYearMonth),
    ...[t.dmBalanceKmId, t.dmProjectId, t.dmDeptId, t.dmSalermanId, t.balanceHwId].map(whereSet),
  ],
)

/** What came in and went out in a month, so that no balance needs the entries of the years before. */
export const accountMonth = pgTable(
  'account_month',
  {
    accountId: integer()
      .notNull()
      .references(() => account.accountId, { onDelete: 'cascade' }),
    /** Its first day. */
    month: date().notNull(),
    incomes: money().notNull(),
    expenses: money().notNull(),
    entries: integer().notNull(),
    /** When an entry of the month was made, changed or removed last. */
    changeTime: now(),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.month] })],
)

/** Kinds of records that entries settle, pay or make up. */
export type LinkedType = 'SHOULDINCPAY' | 'YSYFYJ' | 'YSYFYJ_CANCEL' | 'BAOXIAO' | 'APPLY_M' | 'STUFF_ORDER' | 'SALARY'

/** Which business records an entry belongs to. While there is one, the entry is not removed. */
export const balanceLink = pgTable(
  'balance_link',
  {
    balanceId: entryId(),
    ywType: text().$type<LinkedType>().notNull(),
    ywId: integer().notNull(),
    /** Where a record has several kinds of entries: what this one is to it. */
    purpose: words(),
    /** How much of the entry it takes, in the entry's currency. Empty: all or nothing, as `books/ledger/taken` says of its kind. */
    taken: money(),
    /** What it took before the entry was corrected to less, and takes again once the entry has so much. */
    wanted: money(),
    /** What that counts for the record, in yuan: a new rate doesn't change it. */
    je: money(),
    /** What it counts for an advance or an application, in the currency of that. Empty: not counted yet. */
    recordJe: money(),
    createUserId: integer().notNull(),
    createTime: now(),
  },
  (t) => [primaryKey({ columns: [t.balanceId, t.ywType, t.ywId] }), index().on(t.ywType, t.ywId)],
)
