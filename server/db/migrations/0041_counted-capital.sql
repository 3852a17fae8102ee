ALTER TABLE "report_config_km" ADD COLUMN "counts" boolean DEFAULT false NOT NULL;--> statement-breakpoint
-- Whoever had chosen to let capital count goes on doing so. What was added since the first save had counted by itself.
insert into "report_config_km" ("company_id", "detail_type", "dm_balance_km_id", "counts")
  select config."company_id", 0, km."dm_balance_km_id", true
  from "report_config" as config join "balance_km" as km on km."company_id" in (0, config."company_id")
  where km."parent_dm_balance_km_id" in (1200000, 3200000) and (km."company_id" = 0 or km."create_time" <= config."create_time")
    and not exists (
      select from "report_config_km" as mark where mark."company_id" = config."company_id" and mark."detail_type" = 0
        and mark."dm_balance_km_id" in (km."dm_balance_km_id", km."parent_dm_balance_km_id")
    );--> statement-breakpoint
update "report_month" as built set "is_outdated" = true
  from "report_config" as config, "balance_km" as km
  where config."company_id" = built."company_id" and km."company_id" = config."company_id"
    and km."parent_dm_balance_km_id" in (1200000, 3200000) and km."create_time" > config."create_time"
    and not exists (
      select from "report_config_km" as mark where mark."company_id" = config."company_id" and mark."detail_type" = 0
        and mark."dm_balance_km_id" in (km."dm_balance_km_id", km."parent_dm_balance_km_id")
    )
    and (
      exists (select from "account_balance" as entry where entry."company_id" = built."company_id"
        and entry."report_year_month" = built."month" and entry."dm_balance_km_id" = km."dm_balance_km_id")
      or exists (select from "account_balance_detail" as line where line."company_id" = built."company_id"
        and line."report_year_month" = built."month" and line."dm_balance_km_id" = km."dm_balance_km_id")
      or (config."income_caculate_type" <> 'BALANCE' or config."payment_caculate_type" <> 'BALANCE')
        and exists (select from "should_inc_pay" as debt where debt."company_id" = built."company_id" and debt."dm_balance_km_id" = km."dm_balance_km_id")
    );
