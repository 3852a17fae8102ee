/*
 * Times lists over 100,000 assets and 100,000 work logs of one company. Both tables are filled and
 * vacuumed first, so that the planner knows their real size. Each list is then compared with a
 * query by hand, while the next asset code is timed alone.
 */
import { sql } from 'drizzle-orm'
import { author, by, openBooks, plantCompany } from './books'
import { median, report } from './kit'

/** The register and the diary of a company that keeps everything. */
export async function measureAssets() {
  const { db, ask, compare, stop } = await openBooks()
  const size = 100_000
  const { companyId } = await plantCompany(db, `${size} 件固定资产`)
  // Every tenth asset has today as its bf_rq, which leaves 90,000 rows for the page that asks for
  // bf_rq is null.
  await db.execute(sql`
    insert into assets (company_id, assets_code, assets_name, assets_je, assets_rq, use_years, left_rate, bf_rq, search_text, ${author})
    select ${companyId}::int, 'ZC-' || i, '资产' || i, 100, current_date - (i % 3650), 5, 0.05, case when i % 10 = 0 then current_date end,
      '资产' || i || ' zc-' || i, ${by}
    from generate_series(1, ${size}::int) i`)
  // i / 30 is an integer division: i = 30 to 59 all begin yesterday. With so many equal dates the
  // list needs work_log_id as a second key to have a fixed order.
  await db.execute(sql`
    insert into work_log (company_id, begin_rq, end_rq, work_plan, is_open, ${author})
    select ${companyId}::int, current_date - i / 30, current_date - i / 30 + 6, '计划' || i, i % 2, ${by}
    from generate_series(1, ${size}::int) i`)
  await db.execute(sql`vacuum analyze`)

  const page = sql`select * from assets where company_id = ${companyId} and bf_rq is null order by assets_id desc limit 16`
  await compare(companyId, `${size} assets: first page`, 300, page, '/api/assets/query', { countLimit: 15, isScrapped: 0 }, 2)
  const codes = await median(20, () => ask(companyId, '/api/assets/get-max-code'))
  report(`${size} assets: the next code`, codes, 'ms', 1000)
  const logs = sql`select * from work_log where company_id = ${companyId} order by begin_rq desc, work_log_id desc limit 16`
  await compare(companyId, `${size} work logs: first page`, 300, logs, '/api/work-log/query', { countLimit: 15, isOpen: '0' }, 2)
  await stop()
}
