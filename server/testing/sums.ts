/*
 * Recounts stored totals from their detail rows in a single query and yields a row for each total
 * that differs. Each entry of `sums` selects an id, an array of stored values and an array of
 * recounted ones; the outer select names these by position, so their order and the order within
 * both arrays must match. The arrays are compared before the cast to text, and `is distinct from`
 * also reports a null on just one side.
 */
import { sql, type SQL } from 'drizzle-orm'
import { rows, type Db } from '../db/db'

/** Sums that the tables of a company keep, held against the records that they are the sums of. */

const deducted = sql`(subend_je_mdlt + subend_je_ksxf + subend_je_qtfy)`

/** For each kind its records: the id, what is kept, and the same counted anew. */
const sums: Record<string, (companyId: number) => SQL> = {
  // The full join also reports a month that has entries but no stored row, or the reverse. Stored
  // months with 0 entries are skipped, as no records stand against them. Receipts of 100 and a
  // payment of 30 give {100,30,2}.
  month: (companyId) => sql`select account_id, kept, counted
    from (select account_id, month, array[incomes, expenses, entries] as kept from account_month join account using (account_id)
      where company_id = ${companyId} and entries > 0) as months
    full join (select account_id, date_trunc('month', balance_rq::timestamp)::date as month,
        array[sum(case balance_inc_pay when 1 then balance_je else 0 end), sum(case balance_inc_pay when -1 then balance_je else 0 end), count(*)] as counted
      from account_balance where company_id = ${companyId} group by 1, 2) as entries using (account_id, month)`,
  // 1000 due, less 50 deducted, 300 settled, 100 settled by the parent and 200 by children, leaves
  // 350. Without `coalesce` a debt with no children would come out as null.
  debt: (
    companyId,
  ) => sql`select should_inc_pay_id, array[settled_je, should_ye], array[settled, should_je - ${deducted} - settled - settled_by_parent_je
      - coalesce((select sum(settled_je) from should_inc_pay as child where child.parent_id = debt.should_inc_pay_id), 0)]
    from should_inc_pay as debt, lateral (
      select coalesce(sum(counted_je), 0) as settled from should_inc_pay_cancel as cancel where cancel.should_inc_pay_id = debt.should_inc_pay_id) as own
    where company_id = ${companyId}`,
  // An opening advance has its stored amount taken as given. Otherwise linked entries in its own
  // direction add and opposite ones subtract: for a paid advance, 500 out and 100 back make 400.
  advance: (companyId) => sql`select ysyfyj_id, array[ysyfyj_je, ysyfyj_ye], array[je, je - ${deducted}
      - coalesce((select sum(counted_je) from ysyfyj_cancel as cancel where cancel.ysyfyj_id = advance.ysyfyj_id), 0)
      - coalesce((select sum(advance_je) from should_inc_pay_cancel where yw_type = 'YSYFYJ' and yw_id = ysyfyj_id), 0)]
    from ysyfyj as advance, lateral (select case init_ysyfyj when 1 then ysyfyj_je else coalesce((
        select sum(advance.balance_inc_pay * entry.balance_inc_pay * record_je) from balance_link join account_balance as entry using (balance_id)
        where yw_type = 'YSYFYJ' and yw_id = ysyfyj_id), 0) end as je) as entered
    where company_id = ${companyId}`,
  // More paid back than lent counts as 0, not as a negative loan.
  claim: (companyId) => sql`select baoxiao_id, array[baoxiao_je, linked_shifu_je, linked_yujie_je],
      array[claimed, coalesce(paid, 0), greatest(coalesce(lent, 0) + coalesce(covered, 0), 0)]
    from baoxiao, lateral (select sum(fee_je) as claimed from baoxiao_fee as fee where fee.baoxiao_id = baoxiao.baoxiao_id) as fees,
      lateral (select sum(-balance_inc_pay * je) filter (where purpose = '实付') as paid, sum(-balance_inc_pay * je) filter (where purpose = '预借') as lent
        from balance_link join account_balance using (balance_id) where yw_type = 'BAOXIAO' and yw_id = baoxiao_id) as linked,
      lateral (select sum(claim_je) as covered from ysyfyj_cancel where yw_type = 'BAOXIAO' and yw_id = baoxiao_id) as advances
    where company_id = ${companyId}`,
  // Without linked entries the sum stays null, so the stored value must be null too, not 0.
  application: (companyId) => sql`select apply_id, array[cn_shifu_je], array[sum(-balance_inc_pay * je)]
    from apply left join balance_link on yw_type = 'APPLY_M' and yw_id = apply_id left join account_balance using (balance_id)
    where apply.company_id = ${companyId} group by 1`,
  // Each line counts at most its ordered quantity, in either sign: 12 moved of 10 gives 10, -8 of
  // -5 gives -5.
  order: (companyId) => sql`select stuff_order_id, array[paper.sl, inout_total_sl],
      array[sum(stuff_sl), sum(greatest(least(stuff_sl, 0), least(greatest(stuff_sl, 0), stuff_sl_inout)))]
    from stuff_order as paper join stuff_order_detail using (stuff_order_id) where paper.company_id = ${companyId} group by 1`,
  // Checks the moved quantity that `order` relies on.
  ordered: (companyId) => sql`select line.stuff_order_detail_id, array[stuff_sl_inout], array[coalesce(sum(moved.stuff_sl), 0)]
    from stuff_order_detail as line left join stuff_inout_detail as moved using (stuff_order_detail_id) where line.company_id = ${companyId} group by 1`,
  // Only movements with `sp_status` 1 count. A plain `=` would never match rows whose
  // `assist_combine_id` is null.
  stock: (companyId) => sql`select store_ye_id, array[stuff_slye], array[coalesce(init_stuff_slye, 0) + coalesce((
        select sum(symbol * moved.stuff_sl) from stuff_inout_detail as moved join stuff_inout using (stuff_inout_id)
        where sp_status = 1 and (moved.stuff_id, moved.store_id, moved.stuff_jldw) = (place.stuff_id, place.store_id, place.stuff_jldw)
          and moved.assist_combine_id is not distinct from place.assist_combine_id), 0)]
    from stuff_store_ye as place where company_id = ${companyId}`,
  // Counts from zero, with no opening quantity as in `stock`.
  goods: (companyId) => sql`select goods_id, array[item.goods_slye], array[coalesce(sum(in_or_out * inout_sl), 0)]
    from goods_item as item left join goods_inout_detail using (goods_id) where company_id = ${companyId} group by 1`,
}

/** Those that don't agree with their records. */
export const wrongSums = (tx: Db, companyId: number) =>
  rows<{ what: string; id: number; kept: string; counted: string }>(
    tx,
    sql.join(
      Object.entries(sums).map(
        ([what, records]) => sql`select ${what}::text as what, id, kept::text, counted::text
          from (${records(companyId)}) as sums (id, kept, counted) where kept is distinct from counted`,
      ),
      sql` union all `,
    ),
  )
