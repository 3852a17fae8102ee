/*
 * Plants 100,000 advances in one company and times the server's list of them beside the same page
 * fetched by hand. The rows have to be in and vacuumed before the comparisons start. Each
 * comparison pairs a query with a request, and the two must ask for the same rows, or the ratio
 * means nothing.
 */
import { sql } from 'drizzle-orm'
import { author, by, openBooks, plantCompany } from './books'

/** The list of advances of a company with very many, all but a tenth of them used up. */
export async function measureAdvances() {
  const { db, compare, stop } = await openBooks()
  const size = 100_000
  const { companyId, partner, project } = await plantCompany(db, `${size} 笔预收预付`)
  // The dates cover ten years up to today: i = 100000 gives 0 days back, i = 1 gives 99999 * 3650
  // / 100000 = 3649. A tenth of the rows keep 50 open.
  await db.execute(sql`
    insert into ysyfyj (company_id, balance_inc_pay, init_ysyfyj, ywjy_rq, ysyfyj_code, ysyfyj_je, ysyfyj_ye, ysyfyj_zy, search_text,
      dm_money_rate_id, dm_partner_id, dm_project_id, ${author})
    select ${companyId}::int, case when i % 3 = 0 then -1 else 1 end, 1, current_date - ((${size}::bigint - i) * 3650 / ${size}::bigint)::int, i::text,
      100 + i % 1000, case when i % 10 = 0 then 50 else 0 end, '第' || i || '笔定金', '第' || i || '笔定金', 1, ${partner},
      ${project}, ${by}
    from generate_series(1, ${size}::int) i`)
  await db.execute(sql`vacuum analyze`)

  // The limit is applied before the joins, so names are looked up for eleven rows only. The order
  // is repeated outside because a join need not keep it.
  const bare = (condition = sql``) => sql`
    with found as materialized (
      select * from ysyfyj where company_id = ${companyId} ${condition} order by ywjy_rq desc, ysyfyj_id desc limit 11
    )
    select found.*, money_jldw, last_money_rate, partner_name, project_name, dept_name, employee_name
    from found join money_rate using (dm_money_rate_id)
      left join partner on partner.dm_partner_id = found.dm_partner_id
      left join project on project.dm_project_id = found.dm_project_id
      left join dept on dept.dm_dept_id = found.dm_dept_id
      left join employee on employee.employee_id = found.employee_id
    order by ywjy_rq desc, ysyfyj_id desc`
  const path = '/api/ysyfyj/query'
  await compare(companyId, `${size} advances: first page`, 300, bare(), path, {}, 2)
  const opening = { queryYsyfyjYeType: 1, beginYwjyRq: '2020-01-01' }
  const open = bare(sql`and ysyfyj_ye > 0 and ywjy_rq >= '2020-01-01'`)
  await compare(companyId, `${size} advances: open ones`, 300, open, path, opening, 2)
  await stop()
}
