import { boolean, index, integer, pgTable, primaryKey, smallint, text, unique } from 'drizzle-orm/pg-core'
import type { CaculateType, ExcludedFrom } from '@/api/reports'
import { at, authorship, money, ownId, words } from './columns'
import { balanceKm } from './masterData'
import { companyId } from './references'

const mode = () => text().$type<CaculateType>().notNull().default('BALANCE')
const sum = () => money().notNull().default('0')

/** How a company's balance reports are reckoned. A company without a row does so as a new one. */
export const reportConfig = pgTable(
  'report_config',
  {
    configId: ownId(),
    companyId: companyId(),
    configTitle: words(),
    incomeCaculateType: mode(),
    paymentCaculateType: mode(),
    startMonth: smallint().notNull().default(1),
    showAllKm: smallint().$type<0 | 1>().notNull().default(0),
    isShowSl: words(),
    slCaculateType: words(),
    ...authorship(),
  },
  (t) => [unique().on(t.companyId)],
)

/**
 * Subjects that are left out of the totals (-1) or of the profit (0), where one with children stands for them, too. Or that count:
 * capital, which makes no profit by itself.
 */
export const reportConfigKm = pgTable(
  'report_config_km',
  {
    companyId: companyId(),
    detailType: smallint().$type<ExcludedFrom>().notNull(),
    dmBalanceKmId: integer()
      .notNull()
      .references(() => balanceKm.dmBalanceKmId, { onDelete: 'cascade' }),
    counts: boolean().notNull().default(false),
  },
  (t) => [primaryKey({ columns: [t.companyId, t.detailType, t.dmBalanceKmId] }), index().on(t.dmBalanceKmId)],
)

/** A company's months with records, and what those that were built came to then. */
export const reportMonth = pgTable(
  'report_month',
  {
    reportId: ownId(),
    companyId: companyId(),
    /** "2026-01" */
    month: text().notNull(),
    /** None: it was never built. */
    buildTime: at(),
    /** Something has changed since. */
    isOutdated: boolean().notNull().default(true),
    reportAllIncome: sum(),
    reportAllPayment: sum(),
    reportIncome: sum(),
    reportPayment: sum(),
    reportIncome4profit: sum(),
    reportPayment4profit: sum(),
  },
  (t) => [unique().on(t.companyId, t.month)],
)
