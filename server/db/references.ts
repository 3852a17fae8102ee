/*
 * Makes the columns with which other tables name a company and its master records, and the index
 * for those that may be empty. They are functions, since each column of a table needs a builder of
 * its own, as where one table names two employees.
 */
import { sql } from 'drizzle-orm'
import { index, integer, type AnyPgColumn } from 'drizzle-orm/pg-core'
import { company } from './companies'
import { account, balanceKm, dept, dmCommon, employee, moneyRate, partner, project } from './masterData'

/** Columns that name a company and its master records. */

export const companyId = () =>
  integer()
    .notNull()
    .references(() => company.companyId)
export const accountId = () =>
  integer()
    .notNull()
    .references(() => account.accountId)
export const dmMoneyRateId = () =>
  integer()
    .notNull()
    .references(() => moneyRate.dmMoneyRateId)
/**
 * From here on a row may leave the column empty; the ones above must be filled.
 */
export const dmBalanceKmId = () => integer().references(() => balanceKm.dmBalanceKmId)
export const dmPartnerId = () => integer().references(() => partner.dmPartnerId)
export const dmProjectId = () => integer().references(() => project.dmProjectId)
export const dmDeptId = () => integer().references(() => dept.dmDeptId)
export const employeeId = () => integer().references(() => employee.employeeId)
export const balanceHwId = () => integer().references(() => dmCommon.dmId)

/** For finding what names a record, where most rows leave the column empty. */
export const whereSet = (column: AnyPgColumn) =>
  index()
    .on(column)
    .where(sql`${column} is not null`)
