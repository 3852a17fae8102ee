ALTER TABLE "invoice_relate" ADD COLUMN "dm_money_rate_id" integer;--> statement-breakpoint
ALTER TABLE "invoice_relate" ADD COLUMN "rate" numeric(14, 4);--> statement-breakpoint
ALTER TABLE "invoice_relate" ADD CONSTRAINT "invoice_relate_dm_money_rate_id_money_rate_dm_money_rate_id_fk" FOREIGN KEY ("dm_money_rate_id") REFERENCES "public"."money_rate"("dm_money_rate_id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
-- What is complete at today's rates stays so.
update "invoice_relate" as link set "dm_money_rate_id" = rated."dm_money_rate_id", "rate" = rated."last_money_rate"
  from (
    select 'SHOULDINCPAY' as "yw_type", "should_inc_pay_id" as "yw_id", "dm_money_rate_id", "last_money_rate"
    from "should_inc_pay" join "money_rate" using ("dm_money_rate_id")
    union all
    select 'BALANCE', "balance_id", "dm_money_rate_id", "last_money_rate"
    from "account_balance" join "account" using ("account_id") join "money_rate" using ("dm_money_rate_id")
  ) as rated
  where rated."yw_type" = link."yw_type" and rated."yw_id" = link."yw_id" and rated."dm_money_rate_id" <> 1;
