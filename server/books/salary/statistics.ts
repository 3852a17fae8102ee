/*
 * Adds up pay over the sheets in force of the member's company, by department, by employee or by
 * both, and lists the rows behind such sums. Both ways build their condition in matching, and it
 * names columns of the sheet as well as of the row, so each query that uses it must join the two
 * tables. The grouping and adding are left to the database in sumsBy, which payDetails also calls
 * for its grand total.
 */
import { and, asc, desc, eq, inArray, sql, type SQL } from 'drizzle-orm'
import type { PgColumn } from 'drizzle-orm/pg-core'
import type { ColumnCode, SalaryStat, SalaryStatDetails } from '@/api/salary'
import { between, mentioningAny } from '../../db/filters'
import { rows } from '../../db/db'
import { salaryDetail, salaryMain } from '../../db/salary'
import type { Member } from '../../http/access'
import { pageOf, type Page } from '../../http/paging'
import { rowsWhere, shownRows } from './rows'

interface StatAsked {
  beginYyyyMm?: string
  endYyyyMm?: string
  tplId: number
  deptName: string
  employeeName: string
  /** Only rows that have none. */
  withoutDept?: boolean
  /**
   * A flag of its own, since an empty employeeName in an exact search sets no condition at all.
   */
  withoutName?: boolean
}

/** Any of the words between commas. A name may have commas in it. */
function withWords(column: PgColumn, text: string, isExact: boolean) {
  const words = text
    .split(/[,，]/)
    .map((word) => word.trim())
    .filter(Boolean)
  if (!isExact) return mentioningAny(column, words)
  // The whole text is tried beside its parts: "A,B" finds the names "A,B", "A" and "B".
  return text ? inArray(column, [text, ...words]) : undefined
}

/** Rows of sheets in force. */
const matching = ({ company }: Member, asked: StatAsked, isExact = false): SQL =>
  and(
    eq(salaryMain.companyId, company.companyId),
    eq(salaryMain.isAvalible, 1),
    between(salaryMain.salaryYyyyMm, asked.beginYyyyMm, asked.endYyyyMm),
    asked.tplId ? eq(salaryMain.tplId, asked.tplId) : undefined,
    withWords(salaryDetail.deptName, asked.deptName, isExact),
    withWords(salaryDetail.employeeName, asked.employeeName, isExact),
    asked.withoutDept ? eq(salaryDetail.deptName, '') : undefined,
    asked.withoutName ? eq(salaryDetail.employeeName, '') : undefined,
  )!

/**
 * Each of the last two switches one key off in payStatistics; a value added here would group by
 * both until it is handled there.
 */
export const groupings = ['group_by_dept_employee', 'group_by_employee', 'group_by_dept'] as const
type Grouping = (typeof groupings)[number]

/** What each has got in these months, in the order in which sheets list them. */
export const payStatistics = (member: Member, asked: StatAsked, grouping: Grouping) =>
  sumsBy(member, matching(member, asked), grouping !== 'group_by_employee', grouping !== 'group_by_dept')

async function sumsBy({ tx }: Member, where: SQL, byDept: boolean, byEmployee: boolean): Promise<SalaryStat[]> {
  // A key that is switched off becomes a constant, so with both off all rows fall into one group,
  // and no rows give no group.
  const dept = byDept ? sql`${salaryDetail.deptName}` : sql`''`
  const employee = byEmployee ? sql`${salaryDetail.employeeName}` : sql`''`
  type Found = Omit<SalaryStat, ColumnCode> & { sums: Partial<Record<ColumnCode, number>> | null }
  // Column values are text, so only plain numbers are cast and summed: "1200.50" counts, "" or a
  // word is passed over. The left join keeps groups without a single number.
  const found = await rows<Found & Record<string, unknown>>(
    tx,
    sql`with found as materialized (
          select ${dept} as dept, ${employee} as employee, salary_detail.*
          from ${salaryDetail} join ${salaryMain} using (salary_main_id) where ${where}
        ), sums as (
          select dept, employee, json_object_agg(code, total) as sums from (
            select dept, employee, key as code, sum(value::numeric) as total from found, jsonb_each_text(columns)
            where value ~ '^-?[0-9]+([.][0-9]+)?$' group by dept, employee, key
          ) as by_column group by dept, employee
        ), groups as (
          select dept, employee, count(*)::int as "salaryCount", max(salary_detail_id) as "salaryDetailId", min(orderby) as place,
            sum(yfgz_je)::float8 as "yfgzJe", sum(sfgz_je)::float8 as "sfgzJe"
          from found group by dept, employee
        )
        select dept as "deptName", employee as "employeeName", "salaryDetailId", "salaryCount", "yfgzJe", "sfgzJe", sums
        from groups left join sums using (dept, employee) order by place, dept, employee`,
  )
  // Spreading null adds nothing: such a group lacks the column codes instead of having zeros.
  return found.map(({ sums, ...group }) => ({ ...group, ...sums }))
}

/** The rows themselves, the newest months first; with the first ones comes what all of them add up to. */
export async function payDetails(member: Member, asked: StatAsked, isExact: boolean, page: Page): Promise<SalaryStatDetails> {
  const where = matching(member, asked, isExact)
  const query = rowsWhere(member.tx, where, [desc(salaryMain.salaryYyyyMm), asc(salaryMain.salaryMainId)])
  const { data, ...more } = await pageOf(query, page)
  // Taken over the whole condition, not the page; undefined on later pages and when nothing
  // matches.
  const [sums] = page.startLimit ? [] : await sumsBy(member, where, false, false)
  return { data: await shownRows(member, data), ...more, sums }
}
