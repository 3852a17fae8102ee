/*
 * Fills a company with orders and stock documents straight through SQL, then sets the app's lists
 * of them against bare queries. The planting goes from commodities to document heads, then lines,
 * then stock balances, because each step selects from the rows of the one before. The lists are
 * measured only after all of it has been written and analysed.
 */
import { sql } from 'drizzle-orm'
import type { Db } from '../server/db/db'
import { author, by, openBooks, plantCompany, type Company } from './books'

/** So many orders and so many stock documents over ten years, each of one commodity. */
export async function plantPapers(db: Db, size: number, { companyId, partner }: Company, commodities = 500) {
  // The next statement reads this unit by a subquery that may give one row only, so the company
  // must have no other.
  await db.execute(sql`insert into jldw (company_id, jldw_name, ${author}) values (${companyId}, '个', ${by})`)
  // Number 21 becomes 不锈钢螺母 M1 with the spelling bxglm1: 21 % 4 picks the second material, 21 / 4
  // % 4 the second kind, and 21 / 16 is the size. Sixteen pairs for each size keep the names
  // distinct.
  await db.execute(sql`
    insert into stuff (company_id, stuff_code, stuff_name, first_spell, stuff_jldw1, search_text, ${author})
    select ${companyId}::int, i, name, spell, (select dm_jldw_id from jldw where company_id = ${companyId}), lower(i || E'\\n' || name), ${by}
    from generate_series(1, ${commodities}::int) i, lateral (
      select (array['镀锌', '不锈钢', '黄铜', '尼龙'])[1 + i % 4] || (array['螺丝', '螺母', '垫圈', '合页'])[1 + i / 4 % 4] || ' M' || i / 16 as name,
        (array['dx', 'bxg', 'ht', 'nl'])[1 + i % 4] || (array['ls', 'lm', 'dq', 'hy'])[1 + i / 4 % 4] || 'm' || i / 16 as spell
    ) as called`)
  // Builds the insert for one kind of head and runs nothing yet. Even numbers become GH with
  // symbol 1, odd ones XH with -1. The last document is of today; of 100,000, the first is 3649
  // days old. The product is a bigint because an int would overflow beyond some 588,000 documents.
  // `more` and `values` must name columns and values in the same order.
  const plant = (table: string, more: ReturnType<typeof sql>, values: ReturnType<typeof sql>) => {
    const [head, lines, id] = [sql.identifier(table), sql.identifier(`${table}_detail`), sql.identifier(`${table}_id`)]
    return [
      sql`insert into ${head} (company_id, type, symbol, code, rq, sl, je, search_text, dm_partner_id, sp_status, ${author}, ${more})
        select ${companyId}::int, case when i % 2 = 0 then 'GH' else 'XH' end, case when i % 2 = 0 then 1 else -1 end, 'GH20260101' || i,
          current_date - ((${size}::bigint - i) * 3650 / ${size}::bigint)::int, 10, 100, '商品' || i % 500, ${partner}, 1, ${by}, ${values}
        from generate_series(1, ${size}::int) i`,
      { head, lines, id },
    ] as const
  }
  // Every tenth order has moved nothing. Those numbers are even, so they all fall on GH, one in
  // five of them.
  const [orders, order] = plant('stuff_order', sql`receive_rq, inout_total_sl`, sql`current_date, case when i % 10 = 0 then 0 else 10 end`)
  const [inouts, inout] = plant('stuff_inout', sql`store_id`, sql`1`)
  await db.execute(orders)
  await db.execute(inouts)
  // Must keep the order of the values in `lineOf`, which puts the document's id in front.
  const line = sql`company_id, orderby, stuff_id, stuff_name, stuff_jldw, stuff_dj, stuff_sl, stuff_je`
  const lineOf = ({ id }: typeof order) => sql`select ${id}, company_id, 0, stuff_id, stuff_name, stuff_jldw1, 10, 10, 100`
  // The remainder gives a code from 1 to `commodities`, so each document finds exactly one
  // commodity: with 500, id 1234 takes code 235.
  const joined = ({ head, id }: typeof order) =>
    sql`from ${head} join stuff using (company_id) where company_id = ${companyId} and stuff_code = 1 + ${id} % ${commodities}::int`
  await db.execute(sql`insert into ${order.lines} (${order.id}, ${line}, stuff_sl_inout) ${lineOf(order)}, inout_total_sl ${joined(order)}`)
  await db.execute(sql`insert into ${inout.lines} (${inout.id}, ${line}, store_id) ${lineOf(inout)}, 1 ${joined(inout)}`)
  // The left joins keep commodities that never moved, with a balance of 0. One with 200 documents
  // of symbol -1 gets -2000.
  await db.execute(sql`
    insert into stuff_store_ye (company_id, stuff_id, store_id, stuff_jldw, stuff_slye, ${author})
    select ${companyId}::int, stuff_id, 1, stuff_jldw1, coalesce(sum(symbol * stuff_sl), 0), ${by}
    from stuff left join stuff_inout_detail using (stuff_id) left join stuff_inout using (stuff_inout_id)
    where stuff.company_id = ${companyId} group by stuff_id`)
}

/** The lists of a company that has ordered and moved very much. */
export async function measureOrders() {
  const { db, compare, stop } = await openBooks()
  const size = 100_000
  const company = await plantCompany(db, `${size} 张订单`)
  const { companyId } = company
  await plantPapers(db, size, company)
  await db.execute(sql`vacuum analyze`)

  // About 27 documents share a day, so the id settles their order.
  const page = (table: string, condition = sql``) => {
    const id = sql.identifier(`${table}_id`)
    return sql`select * from ${sql.identifier(table)} where company_id = ${companyId} ${condition} order by rq desc, ${id} desc limit 31`
  }
  // Materialized, the page is cut to 31 orders before the three subqueries run, once for each of
  // them. The order is repeated at the end because the join need not keep it.
  const linked = sql`
    with found as materialized (${page('stuff_order', sql`and symbol = 1 and type = 'GH'`)})
    select found.*, partner_name,
      (select string_agg(distinct i.code, '、') from stuff_order_detail d join stuff_inout_detail m using (stuff_order_detail_id)
        join stuff_inout i using (stuff_inout_id) where d.stuff_order_id = found.stuff_order_id) as documents,
      (select sum(balance_je) from balance_link join account_balance using (balance_id) where yw_type = 'STUFF_ORDER' and yw_id = stuff_order_id) as paid,
      (select sum(je) from invoice_relate where yw_type = 'STUFF_ORDER' and yw_id = stuff_order_id) as invoiced
    from found left join partner using (dm_partner_id) order by rq desc, stuff_order_id desc`
  await compare(companyId, `${size} orders: first page`, 200, linked, '/api/stuff/query-stuff-order', { stuffOrderType: 'GH' }, 2)
  // The bare query stays the unfiltered page, so the cost of filtering shows in the request alone.
  const waiting = { stuffOrderType: 'GH', orderStatus: 3, spStatus: 1 }
  await compare(companyId, `${size} orders: those still to come`, 200, linked, '/api/stuff/query-stuff-order', waiting, 2)
  const incoming = page('stuff_inout', sql`and symbol = 1`)
  await compare(
    companyId,
    `${size} stock documents: first page`,
    200,
    incoming,
    '/api/stuff/query-stuff-inout',
    { stuffInoutType: 'RK' },
    2,
  )
  const flow = sql`
    select * from stuff_inout_detail join stuff_inout using (stuff_inout_id) join stuff using (stuff_id)
    where stuff_inout.company_id = ${companyId} and sp_status = 1 order by rq desc, stuff_inout_id desc limit 31`
  await compare(companyId, `${size} movements: first page`, 400, flow, '/api/stuff/query-stuff-inout-flow', {}, 2)
  await stop()
}
