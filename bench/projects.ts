/*
 * Measures projects in two companies. The first has few projects but many entries, spread
 * unevenly, which shows whether the cost of opening one project grows with its entries. The second
 * has many projects and no entries planted here, which tests finding and sorting a page of the
 * list.
 */
import { sql } from 'drizzle-orm'
import type { PagedResult } from '@/api/kit'
import type { PmProject } from '@/api/projects'
import { author, by, openBooks, plantCompany } from './books'
import { plantEntries } from './journal'
import type { Db } from '../server/db/db'
import { medians, report } from './kit'

type Books = Awaited<ReturnType<typeof openBooks>>

/** A company with a thousand projects, one of which has a fifth of all entries and another one only twenty. */
export async function measureProjects() {
  const { db, ask, compare, stop } = await openBooks()
  const companyId = await plantEntries(db, 100_000)
  // 项目1 and 项目2, which are looked up below, are not among these: `plantEntries` must have made
  // them.
  await db.execute(sql`
    insert into project (company_id, project_name, ${author})
    select ${companyId}::int, '项目' || i, ${by} from generate_series(21, 1000) i`)
  // Entry 10 goes to the first project, 5001 to the second, and 7 to the one nine places after the
  // first. The offsets run from 0 to 999, so the ids of the thousand projects must follow one
  // another without a gap.
  await db.execute(sql`
    update account_balance set dm_project_id = (select min(dm_project_id) from project where company_id = ${companyId})
      + case when balance_id % 5 = 0 then 0 when balance_id % 5000 = 1 then 1 else 2 + balance_id % 998 end
    where company_id = ${companyId}`)
  await db.execute(sql`vacuum analyze`)

  // Adds up both directions in one pass over the rows. A direction without rows gives null, not 0.
  const sums = (je: string, side: string) =>
    sql.raw(`sum(${je} * last_money_rate) filter (where ${side} = 1), sum(${je} * last_money_rate) filter (where ${side} = -1)`)
  // Entries and debts are each grouped to one row per project before they are joined. Joined row
  // by row, three entries and two debts would count every entry twice and every debt three times.
  const bare = sql`
    with page as materialized (select * from project where company_id = ${companyId} order by project_name limit 11)
    select * from page left join (
      select dm_project_id, max(balance_rq), ${sums('balance_je', 'balance_inc_pay')}
      from account_balance join account using (account_id) join money_rate using (dm_money_rate_id)
      where dm_project_id in (select dm_project_id from page) group by dm_project_id
    ) as entries using (dm_project_id) left join (
      select dm_project_id, ${sums('should_je', 'should_inc_pay')}, ${sums('should_ye', 'should_inc_pay')}
      from should_inc_pay join money_rate using (dm_money_rate_id)
      where dm_project_id in (select dm_project_id from page) group by dm_project_id
    ) as debts using (dm_project_id) order by project_name`
  await compare(companyId, '1000 projects: first page', 100, bare, '/api/project/pm-query', {}, 2)

  const { data } = await ask<PagedResult<PmProject>>(companyId, '/api/project/pm-query', { countLimit: 500 })
  // Searches only the answer above, and fails if the project is not in it.
  const named = (name: string) => {
    const { dmProjectId, checkcode } = data.find(({ projectName }) => projectName === name)!
    return { dmProjectId, dmProjectIdCheckCode: checkcode }
  }
  const [many, few] = [named('项目1'), named('项目2')]
  for (const [what, path] of [
    ['journal', 'pm-balance-query'],
    ['figures', 'pm-detail-get'],
  ]) {
    const [large, small] = await medians(
      100,
      [many, few].map((owner) => () => ask(companyId, `/api/project/${path}`, owner)),
    )
    report(`${what} of a project with 20000 entries`, large, 'ms')
    // If the large project takes 12 ms and the small one 4 ms, this reports 3, which is within the
    // limit of 4.
    report(`${what} of a project with 20000 entries: with 20 (${small.toFixed(1)} ms) = 1`, large / small, 'times', 4)
  }
  await measureList(db, compare)
  await stop()
}

/** The list of a company with very many projects, of which a page is figured out. */
async function measureList(db: Db, compare: Books['compare']) {
  const size = 100_000
  const { companyId } = await plantCompany(db, `${size} 个项目`)
  await db.execute(sql`
    insert into project (company_id, project_name, first_spell, begin_rq, ${author})
    select ${companyId}::int, '项目' || i, 'xm' || i, current_date - i % 700, ${by} from generate_series(1, ${size}::int) i`)
  await db.execute(sql`vacuum analyze`)
  // `first_spell` is sorted as text, so xm1 is followed by xm10 and xm100, not by xm2.
  const bare = sql`
    select * from project where company_id = ${companyId} and is_avalible = 1 and not is_finished
    order by first_spell nulls last, project_name nulls last, begin_rq nulls last, dm_project_id desc limit 11`
  await compare(companyId, `${size} projects: first page`, 60, bare, '/api/project/pm-query', {}, 2)
}
