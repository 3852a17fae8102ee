import { sql } from 'drizzle-orm'
import { bigint, date, index, integer, numeric, pgTable, primaryKey, smallint, text, type AnyPgColumn } from 'drizzle-orm/pg-core'
import type { IncPay } from '@/api/journal'
import { accountCheckBank } from './reconciliation'
import { authorship, money, now, ownId } from './columns'
import { company } from './companies'
import { account, balanceKm, dept, dmCommon, employee, partner, project } from './masterData'

/** These tables are written by `books/ledger` alone: an entry, its parts and the sums of its month change together. */

const words = () => text().notNull().default('')
const no = () => smallint().notNull().default(0)
const quantity = () => numeric({ precision: 18, scale: 4 })
/** "2026-01" */
const month = () => text().notNull()

const companyId = () =>
  integer()
    .notNull()
    .references(() => company.companyId)
const dmBalanceKmId = () => integer().references(() => balanceKm.dmBalanceKmId)
const dmProjectId = () => integer().references(() => project.dmProjectId)
const dmDeptId = () => integer().references(() => dept.dmDeptId)
const dmSalermanId = () => integer().references(() => employee.employeeId)
const balanceHwId = () => integer().references(() => dmCommon.dmId)

const entryId = (onDelete?: 'cascade') =>
  integer()
    .notNull()
    .references(() => accountBalance.balanceId, { onDelete })

/** For finding what names a record; most entries leave these columns empty. */
const whereSet = (column: AnyPgColumn) =>
  index()
    .on(column)
    .where(sql`${column} is not null`)

export const accountBalance = pgTable(
  'account_balance',
  {
    balanceId: ownId(),
    companyId: companyId(),
    accountId: integer()
      .notNull()
      .references(() => account.accountId),
    balanceIncPay: smallint().$type<IncPay>().notNull(),
    balanceJe: money().notNull(),
    balanceRq: date().notNull(),
    balanceCode: words(),
    /** The code where it is a whole number: the next one is the highest and 1. */
    codeNumber: bigint({ mode: 'number' }).generatedAlwaysAs(sql`case when balance_code ~ '^[0-9]{1,15}$' then balance_code::bigint end`),
    balanceZy: words(),
    dmBalanceKmId: dmBalanceKmId(),
    dmPartnerId: integer().references(() => partner.dmPartnerId),
    dmProjectId: dmProjectId(),
    dmDeptId: dmDeptId(),
    employeeId: integer().references(() => employee.employeeId),
    dmSalermanId: dmSalermanId(),
    balanceHwId: balanceHwId(),
    balanceSl: quantity(),
    balanceDj: quantity(),
    reportYearMonth: month(),
    reportYearMonthShow: no(),
    ysyfBj: no(),
    /** The reconciliation with the bank that covers the entry. */
    checkBankId: integer().references(() => accountCheckBank.checkBankId),
    isMultiDetail: no(),
    isMultiProject: no(),
    balancePics: words(),
    userField1: words(),
    userField2: words(),
    userField3: words(),
    userField4: words(),
    userField5: words(),
    /** In small letters, what a keyword is looked for in: the summary, the notes of the lines, the remarks of the pictures. */
    searchText: words(),
    ...authorship(),
  },
  (t) => [
    index().on(t.companyId, t.balanceRq, t.balanceId),
    index().on(t.accountId, t.balanceRq, t.balanceId),
    index().on(t.companyId, t.codeNumber),
    index('account_balance_open_index')
      .on(t.accountId, t.balanceRq)
      .where(sql`${t.checkBankId} is null`),
    index().on(t.dmBalanceKmId, t.companyId),
    ...[t.dmPartnerId, t.dmProjectId, t.dmDeptId, t.employeeId, t.dmSalermanId, t.balanceHwId, t.checkBankId].map(whereSet),
  ],
)

/** What projects share an entry, where it is more than one. Their parts need not make up the whole. */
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
    dmSalermanId: dmSalermanId(),
    balanceHwId: balanceHwId(),
  },
  (t) => [
    primaryKey({ columns: [t.balanceId, t.mxh] }),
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
    createUserId: integer().notNull(),
    createTime: now(),
  },
  (t) => [primaryKey({ columns: [t.balanceId, t.ywType, t.ywId] }), index().on(t.ywType, t.ywId)],
)
