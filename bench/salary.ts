/*
 * Plants pay sheets with a line for each employee, then measures the list of sheets with its
 * totals against a bare query, and the reading of one whole sheet on its own.
 */
import { sql } from 'drizzle-orm'
import type { Db } from '../server/db/db'
import { author, by, openBooks, plantCompany, type Company } from './books'
import { median, report } from './kit'

/** A pay list for each of the last months. */
export async function plantSheets(db: Db, { companyId }: Company, months: number, people: number) {
  // The newest sheet is of last month, as the series starts at 1; the current month gets none.
  await db.execute(sql`
    insert into salary_main (company_id, tpl_id, salary_yyyy_mm, salary_mc, ${author})
    select ${companyId}::int, (select min(tpl_id) from salary_template where company_id = ${companyId}),
      to_char(current_date - make_interval(months => i), 'YYYY-MM'), '工资表', ${by}
    from generate_series(1, ${months}::int) i`)
  // Pairs every sheet of the company with every employee, 200 times 500 making 100,000 lines, so
  // the sheets must be there first and a second call would add lines to the old ones too. The
  // amounts agree: 5000 less 400 is 4600.
  await db.execute(sql`
    insert into salary_detail (salary_main_id, orderby, employee_name, dept_name, columns, yfgz_je, sfgz_je, ${author})
    select salary_main_id, i, '员工' || i, '部门' || i % 10, '{"c01":"5000.00","c03":"5000.00","c04":"400.00","c06":"4600.00"}', 5000, 4600, ${by}
    from salary_main, generate_series(1, ${people}::int) i where company_id = ${companyId}`)
}

/** The pay lists of a company with 500 employees, over many years. */
export async function measureSalary() {
  const { db, ask, compare, stop } = await openBooks()
  const [months, people] = [200, 500]
  const company = await plantCompany(db, `${months} 张工资表`)
  const { companyId } = company
  await plantSheets(db, company, months, people)
  await db.execute(sql`vacuum analyze`)

  // Only the lines of 16 sheets are added up. `count(balance_id)` passes over the nulls of the
  // left join and so counts linked lines only.
  const bare = sql`
    with found as materialized (
      select * from salary_main where company_id = ${companyId} order by salary_yyyy_mm desc, salary_main_id desc limit 16
    )
    select found.*, counted.* from found, lateral (
      select count(*), sum(sfgz_je), count(balance_id) from salary_detail
      left join balance_link on yw_type = 'SALARY' and yw_id = salary_detail_id where salary_detail.salary_main_id = found.salary_main_id
    ) as counted
    order by salary_yyyy_mm desc, salary_main_id desc`
  // Asked beforehand for the id of a sheet that `read` can open.
  const { data } = await ask<{ data: { salaryMainId: number }[] }>(companyId, '/api/salary/query')
  await compare(companyId, `${months * people} rows of pay: first page of sheets`, 100, bare, '/api/salary/query', {}, 2)
  const read = () => ask(companyId, '/api/salary/detail-query', { salaryMainId: data[0].salaryMainId })
  report(`a sheet of ${people} employees`, await median(20, read), 'ms', 1000)
  await stop()
}
