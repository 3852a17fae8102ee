ALTER TABLE "balance_link" ADD COLUMN "taken" numeric(18, 2);--> statement-breakpoint
ALTER TABLE "balance_link" ADD COLUMN "je" numeric(18, 2);--> statement-breakpoint
-- Links that are there keep what they count: claims and orders the whole entry, others what was written off or is paid.
update balance_link set taken = least(round(worth.je / worth.rate, 2), worth.balance_je), je = round(worth.je, 2)
from (
  select link.balance_id, link.yw_type, link.yw_id, balance_je, last_money_rate as rate, case link.yw_type
      when 'SALARY' then (select greatest(sfgz_je, 0) from salary_detail where salary_detail_id = link.yw_id)
      when 'SHOULDINCPAY' then (select cancel_je * last_money_rate from should_inc_pay_cancel join money_rate using (dm_money_rate_id) where cancel_id = link.yw_id)
      when 'YSYFYJ_CANCEL' then (select cancel_je * last_money_rate from ysyfyj_cancel join money_rate using (dm_money_rate_id) where cancel_id = link.yw_id)
      else balance_je * last_money_rate end as je
  from balance_link as link join account_balance using (balance_id) join account using (account_id) join money_rate using (dm_money_rate_id)
  where link.yw_type not in ('YSYFYJ', 'APPLY_M')
) as worth
where balance_link.balance_id = worth.balance_id and balance_link.yw_type = worth.yw_type and balance_link.yw_id = worth.yw_id;
