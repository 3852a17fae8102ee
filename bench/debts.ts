/*
 * Plants receivables or payables with their settlements, and times the lists and sums that the
 * server makes of them. The planting can be used on its own for either side of a company, but
 * leaves vacuum analyze to its caller. The measuring plants one side, then compares two pages of
 * the list and two reports with queries by hand.
 */
import { sql } from 'drizzle-orm'
import type { Db } from '../server/db/db'
import { author, by, namesJoined, openBooks, plantCompany, shownNames, type Company } from './books'

/** Ten years of receivables, or payables, a third of them settled. */
export async function plantDebts(db: Db, size: number, { companyId, partner, project }: Company, side = 1) {
  // The amounts are scattered but the same on each run: i = 1 gives 7919 / 100 + 1 = 80.19, i = 3
  // gives 238.57. The added 1 keeps them above zero. Where i is divisible by 3 nothing is left
  // open, and should_je = settled_je + should_ye holds for all rows. The inner select passes i on
  // because the partner and project fragments read it.
  await db.execute(sql`
    insert into should_inc_pay (company_id, should_inc_pay, ywjy_rq, should_rq, should_code, should_je, settled_je, should_ye, should_zy,
      search_text, dm_money_rate_id, dm_balance_km_id, dm_partner_id, dm_project_id, ${author})
    select ${companyId}::int, ${side}::int, day, day + 30, i::text, je, je - ye, ye, note, note, 1, ${side === 1 ? 5100003 : 1100000}::int, ${partner}, ${project}, ${by}
    from (select i, je, case when i % 3 = 0 then 0 else je end as ye, current_date - ((${size}::bigint - i) * 3650 / ${size}::bigint)::int as day,
        '第' || i || '批货款' as note
      from generate_series(1, ${size}::int) i cross join lateral (select (i::bigint * 7919 % 100000) / 100.0 + 1 as je) amount) as debt`)
  // Each settled debt gets one settlement over its whole amount on its due date, 33,333 for
  // 100,000 debts. The side in the condition keeps a call for the other side from settling these a
  // second time.
  await db.execute(sql`
    insert into should_inc_pay_cancel (company_id, should_inc_pay_id, yw_type, yw_id, cancel_rq, cancel_je, counted_je, dm_money_rate_id, ${author})
    select company_id, should_inc_pay_id, 'OTHER', 0, should_rq, settled_je, settled_je, 1, ${by}
    from should_inc_pay where company_id = ${companyId} and should_inc_pay = ${side}::int and settled_je > 0`)
}

/** The list of receivables of a company with very many. */
export async function measureDebts() {
  const { db, compare, stop } = await openBooks()
  const size = 100_000
  const company = await plantCompany(db, `${size} 笔应收`)
  const { companyId } = company
  await plantDebts(db, size, company)
  await db.execute(sql`vacuum analyze`)

  const bare = (condition = sql``) => sql`
    with found as materialized (
      select * from should_inc_pay where company_id = ${companyId} and should_inc_pay = 1 and parent_id is null ${condition}
      order by ywjy_rq desc, should_inc_pay_id desc limit 11
    )
    select found.*, money_jldw, last_money_rate, ${shownNames} from found join money_rate using (dm_money_rate_id) ${namesJoined}
    order by ywjy_rq desc, should_inc_pay_id desc`
  const path = '/api/should-inc-pay/inc-query'
  await compare(companyId, `${size} receivables: first page`, 300, bare(), path, {}, 2)
  // These fields and the condition in the bare query say the same thing twice and have to be
  // changed together.
  const opening = { queryShouldYeType: '1', beginShouldRq: '2020-01-01' }
  await compare(
    companyId,
    `${size} receivables: open ones`,
    300,
    bare(sql`and should_ye > 0 and should_rq >= '2020-01-01'`),
    path,
    opening,
    2,
  )

  // Each amount is converted and rounded before it is added, so the sum can differ by some cents
  // from one that is rounded at the end.
  const sums = sql`
    select partner.dm_partner_id, partner_name, should_inc_pay, sum(round(should_je * last_money_rate, 2)) as owed,
      sum(round(should_ye * last_money_rate, 2)) as open
    from should_inc_pay join money_rate using (dm_money_rate_id) left join partner using (dm_partner_id)
    where should_inc_pay.company_id = ${companyId} and parent_id is null
    group by partner.dm_partner_id, partner_name, should_inc_pay order by owed desc`
  await compare(companyId, `${size} receivables: sums by partner`, 20, sums, '/api/should-inc-pay/report-main', {}, 2)
  // The rate is that of the settlement, while the side comes from the debt that it settles.
  const settled = sql`
    select partner.dm_partner_id, partner_name, should_inc_pay, sum(round(cancel_je * last_money_rate, 2)) as settled
    from should_inc_pay_cancel as cancel join should_inc_pay debt using (should_inc_pay_id)
      join money_rate on money_rate.dm_money_rate_id = cancel.dm_money_rate_id left join partner using (dm_partner_id)
    where cancel.company_id = ${companyId}
    group by partner.dm_partner_id, partner_name, should_inc_pay order by settled desc`
  await compare(companyId, `${size} receivables: settled by partner`, 20, settled, '/api/should-inc-pay/report-cancel-main', {}, 2)
  await stop()
}
