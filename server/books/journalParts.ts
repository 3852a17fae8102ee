/*
 * Loads the project shares and detail lines of a set of entries, with their names already joined
 * in, and hands back a function that gives the parts of one entry by its id. The database is read
 * only while partsOfEntries runs. After that the function filters the rows held in memory, so it
 * can be called for each entry without waiting.
 */
import { asc, eq, inArray, sql } from 'drizzle-orm'
import { alias, type AnyPgColumn } from 'drizzle-orm/pg-core'
import type { AccountBalance, BalanceDetail, ProjectShare } from '@/api/journal'
import { accountBalanceDetail, accountBalanceProject } from '../db/journal'
import { balanceKm, dept, dmCommon, employee, project } from '../db/masterData'
import type { Db } from '../db/open'

/**
 * A second alias of balance_km, so that one query can join a subject and the subject above it.
 */
const parentKm = alias(balanceKm, 'parent_km')

/**
 * Turns a missing id into 0.
 */
const orNone = (column: AnyPgColumn) => sql<number>`coalesce(${column}, 0)`
/**
 * The type argument only tells TypeScript what to expect. It is the cast that makes Postgres
 * return a floating-point number.
 */
const number = (column: AnyPgColumn) => sql<number>`${column}::float8`
/**
 * The same cast, but typed for columns that may be empty: no quantity stays null and doesn't
 * become 0.
 */
const orNull = (column: AnyPgColumn) => sql<number | null>`${column}::float8`

/**
 * A name is null where the line has no such record, except kmName, which is then an empty text.
 */
export type NamedLine = BalanceDetail & Record<'kmName' | 'projectName' | 'deptName' | 'salermanName' | 'hwName', string | null>

type Of<Row> = Row & { balanceId: number }

/**
 * The inner join lets through only shares whose project exists, so projectName comes from a real
 * row.
 */
const shares = (tx: Db, balanceIds: number[]): Promise<Of<ProjectShare>[]> =>
  tx
    .select({
      balanceId: accountBalanceProject.balanceId,
      dmProjectId: accountBalanceProject.dmProjectId,
      projectName: project.projectName,
      balanceProjectJe: number(accountBalanceProject.balanceProjectJe),
      orderby: accountBalanceProject.orderby,
    })
    .from(accountBalanceProject)
    .innerJoin(project, eq(project.dmProjectId, accountBalanceProject.dmProjectId))
    .where(inArray(accountBalanceProject.balanceId, balanceIds))
    .orderBy(asc(accountBalanceProject.orderby))

/**
 * Left joins throughout, as a line may lack any of these records and must still be listed.
 * concat_ws skips nulls: a subject "Fares" under "Travel" reads "Travel/Fares", and "Travel" with
 * nothing above it stays "Travel".
 */
const lines = (tx: Db, balanceIds: number[]): Promise<Of<NamedLine>[]> => {
  const line = accountBalanceDetail
  return tx
    .select({
      balanceId: line.balanceId,
      mxh: line.mxh,
      reportYearMonth: line.reportYearMonth,
      dmBalanceKmId: orNone(line.dmBalanceKmId),
      parentDmBalanceKmId: orNone(balanceKm.parentDmBalanceKmId),
      balanceJe: number(line.balanceJe),
      balanceSl: orNull(line.balanceSl),
      balanceDj: orNull(line.balanceDj),
      balanceZy: line.balanceZy,
      dmProjectId: orNone(line.dmProjectId),
      dmDeptId: orNone(line.dmDeptId),
      dmSalermanId: orNone(line.dmSalermanId),
      balanceHwId: orNone(line.balanceHwId),
      kmName: sql<string>`concat_ws('/', ${parentKm.balanceKmName}, ${balanceKm.balanceKmName})`,
      projectName: project.projectName,
      deptName: dept.deptName,
      salermanName: employee.employeeName,
      hwName: dmCommon.dmName,
    })
    .from(line)
    .leftJoin(balanceKm, eq(balanceKm.dmBalanceKmId, line.dmBalanceKmId))
    .leftJoin(parentKm, eq(parentKm.dmBalanceKmId, balanceKm.parentDmBalanceKmId))
    .leftJoin(project, eq(project.dmProjectId, line.dmProjectId))
    .leftJoin(dept, eq(dept.dmDeptId, line.dmDeptId))
    .leftJoin(employee, eq(employee.employeeId, line.dmSalermanId))
    .leftJoin(dmCommon, eq(dmCommon.dmId, line.balanceHwId))
    .where(inArray(line.balanceId, balanceIds))
    .orderBy(asc(line.orderby))
}

type Entry = Pick<AccountBalance, 'balanceId' | 'isMultiProject' | 'isMultiDetail'>

/** The project shares and lines of these entries, in their order. Most have neither and cost nothing. */
export async function partsOfEntries(tx: Db, entries: Entry[]) {
  const idsWhere = (has: 'isMultiProject' | 'isMultiDetail') => entries.filter((entry) => entry[has]).map(({ balanceId }) => balanceId)
  const [split, detailed] = [idsWhere('isMultiProject'), idsWhere('isMultiDetail')]
  // Without ids there is no query, only an empty list.
  const allShares = split.length ? await shares(tx, split) : []
  const allLines = detailed.length ? await lines(tx, detailed) : []
  // Keeps the order of the query and removes balanceId, which the caller already knows.
  const of = <Row>(rows: Of<Row>[], id: number) => rows.filter((row) => row.balanceId === id).map(({ balanceId: _, ...row }) => row)
  return (id: number) => ({ shares: of(allShares, id), lines: of(allLines, id) })
}
