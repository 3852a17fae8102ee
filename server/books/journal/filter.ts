import { and, eq, gte, inArray, lte, or, sql, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import { accountBalance, accountBalanceDetail, accountBalanceProject } from '../../db/journal'
import { balanceKm } from '../../db/masterData'
import { timeZone } from '../../time'

/** What a list of entries is asked for. An empty list and what is left out filter nothing. */
export interface JournalFilter {
  /** What the dates mean: "" the entry's own, "1" when it was made, "2" when it was changed last. */
  balanceRqOrCreateRq?: string
  beginBalanceRq?: string
  endBalanceRq?: string
  beginReportYearMonth?: string
  endReportYearMonth?: string
  accountId?: number[]
  /** A subject stands for those below it, too. */
  dmBalanceKmId?: number[]
  dmPartnerId?: number[]
  dmProjectId?: number[]
  dmDeptId?: number[]
  employeeId?: number[]
  dmSalermanId?: number[]
  balanceHwId?: number[]
  createUserId?: number[]
  /** Looked for as it stands in summaries, notes of lines and remarks of pictures. */
  balanceZy?: string
  balanceIncPay?: number
  beginBalanceJe?: string
  endBalanceJe?: string
  beginBalanceSl?: string
  endBalanceSl?: string
  beginBalanceDj?: string
  endBalanceDj?: string
  ysyfBj?: number
}

const among = (column: AnyPgColumn, ids: number[] = []) => (ids.length ? inArray(column, ids) : undefined)

/** Bounds may come in either order. */
function within(column: AnyPgColumn, begin?: string, end?: string) {
  const [low, high] = begin && end && Number(begin) > Number(end) ? [end, begin] : [begin, end]
  return and(low ? gte(column, low) : undefined, high ? lte(column, high) : undefined)
}

function onDays(column: AnyPgColumn, begin?: string, end?: string) {
  const startOf = (day: SQL) => sql`(${day})::timestamp at time zone ${timeZone}`
  return and(
    begin ? sql`${column} >= ${startOf(sql`${begin}::date`)}` : undefined,
    end ? sql`${column} < ${startOf(sql`${end}::date + 1`)}` : undefined,
  )
}

const datesOf = ({ balanceRqOrCreateRq: kind, beginBalanceRq: begin, endBalanceRq: end }: JournalFilter) => {
  if (kind === '1') return onDays(accountBalance.createTime, begin, end)
  if (kind === '2') return onDays(accountBalance.lastupdateTime, begin, end)
  return and(begin ? gte(accountBalance.balanceRq, begin) : undefined, end ? lte(accountBalance.balanceRq, end) : undefined)
}

function subjects(column: AnyPgColumn, ids: number[] = []) {
  if (ids.length === 0) return undefined
  const { dmBalanceKmId, parentDmBalanceKmId } = balanceKm
  return sql`${column} in (select ${dmBalanceKmId} from ${balanceKm} where ${or(inArray(dmBalanceKmId, ids), inArray(parentDmBalanceKmId, ids))})`
}

/** What an entry has as a whole, or each of its lines for itself. */
const ofPart = (part: typeof accountBalance | typeof accountBalanceDetail, filter: JournalFilter) =>
  and(
    subjects(part.dmBalanceKmId, filter.dmBalanceKmId),
    among(part.dmDeptId, filter.dmDeptId),
    among(part.dmSalermanId, filter.dmSalermanId),
    among(part.balanceHwId, filter.balanceHwId),
    within(part.balanceSl, filter.beginBalanceSl, filter.endBalanceSl),
    within(part.balanceDj, filter.beginBalanceDj, filter.endBalanceDj),
    filter.beginReportYearMonth ? gte(part.reportYearMonth, filter.beginReportYearMonth) : undefined,
    filter.endReportYearMonth ? lte(part.reportYearMonth, filter.endReportYearMonth) : undefined,
  )

const partOfEntry = (part: typeof accountBalanceDetail | typeof accountBalanceProject, condition?: SQL) =>
  sql`exists (select 1 from ${part} where ${and(eq(part.balanceId, accountBalance.balanceId), condition)})`

function partsOf(filter: JournalFilter) {
  const { dmProjectId: projects = [] } = filter
  const whole = ofPart(accountBalance, filter)
  if (!whole && !projects.length) return undefined
  const ofProject = projects.length
    ? or(
        among(accountBalance.dmProjectId, projects),
        and(eq(accountBalance.isMultiProject, 1), partOfEntry(accountBalanceProject, among(accountBalanceProject.dmProjectId, projects))),
      )
    : undefined
  const aLine = partOfEntry(
    accountBalanceDetail,
    and(ofPart(accountBalanceDetail, filter), among(accountBalanceDetail.dmProjectId, projects)),
  )
  return or(and(eq(accountBalance.isMultiDetail, 0), whole, ofProject), and(eq(accountBalance.isMultiDetail, 1), aLine))
}

/** The condition on `account_balance`. */
export const matching = (companyId: number, filter: JournalFilter) =>
  and(
    eq(accountBalance.companyId, companyId),
    datesOf(filter),
    among(accountBalance.accountId, filter.accountId),
    among(accountBalance.dmPartnerId, filter.dmPartnerId),
    among(accountBalance.employeeId, filter.employeeId),
    among(accountBalance.createUserId, filter.createUserId),
    filter.balanceIncPay ? sql`${accountBalance.balanceIncPay} = ${filter.balanceIncPay}` : undefined,
    filter.ysyfBj === undefined ? undefined : eq(accountBalance.ysyfBj, filter.ysyfBj),
    within(accountBalance.balanceJe, filter.beginBalanceJe, filter.endBalanceJe),
    filter.balanceZy ? sql`position(${filter.balanceZy.toLowerCase()} in ${accountBalance.searchText}) > 0` : undefined,
    partsOf(filter),
  )!
