ALTER TABLE "ysyfyj_cancel" ADD COLUMN "counted_je" numeric(18, 2);--> statement-breakpoint
ALTER TABLE "should_inc_pay_cancel" ADD COLUMN "counted_je" numeric(18, 2);--> statement-breakpoint
ALTER TABLE "should_inc_pay_cancel" ADD COLUMN "advance_je" numeric(18, 2);--> statement-breakpoint
ALTER TABLE "balance_link" ADD COLUMN "record_je" numeric(18, 2);--> statement-breakpoint
-- What is there keeps what it counts today.
update "ysyfyj_cancel" set "counted_je" = round("cancel_je" * "own"."last_money_rate" / "other"."last_money_rate", 2)
  from "money_rate" as "own", "ysyfyj" join "money_rate" as "other" using ("dm_money_rate_id")
  where "own"."dm_money_rate_id" = "ysyfyj_cancel"."dm_money_rate_id" and "ysyfyj"."ysyfyj_id" = "ysyfyj_cancel"."ysyfyj_id";--> statement-breakpoint
update "should_inc_pay_cancel" set "counted_je" = round("cancel_je" * "own"."last_money_rate" / "other"."last_money_rate", 2)
  from "money_rate" as "own", "should_inc_pay" join "money_rate" as "other" using ("dm_money_rate_id")
  where "own"."dm_money_rate_id" = "should_inc_pay_cancel"."dm_money_rate_id"
    and "should_inc_pay"."should_inc_pay_id" = "should_inc_pay_cancel"."should_inc_pay_id";--> statement-breakpoint
update "should_inc_pay_cancel" set "advance_je" = round("cancel_je" * "own"."last_money_rate" / "other"."last_money_rate", 2)
  from "money_rate" as "own", "ysyfyj" join "money_rate" as "other" using ("dm_money_rate_id")
  where "own"."dm_money_rate_id" = "should_inc_pay_cancel"."dm_money_rate_id" and "yw_type" = 'YSYFYJ' and "ysyfyj_id" = "yw_id";--> statement-breakpoint
update "balance_link" set "je" = round("part" * "own_rate", 2), "record_je" = round("part" * "own_rate" / "other_rate", 2)
  from (
    select "link"."balance_id", "link"."yw_type", "link"."yw_id", "own"."last_money_rate" as "own_rate", "other"."last_money_rate" as "other_rate",
      coalesce(
        (select sum("balance_project_je") from "account_balance_project" as "share"
          where "share"."balance_id" = "entry"."balance_id" and "share"."dm_project_id" = "record"."dm_project_id"),
        (select sum("line"."balance_je") from "account_balance_detail" as "line"
          where "line"."balance_id" = "entry"."balance_id" and "line"."dm_project_id" = "record"."dm_project_id"),
        "entry"."balance_je") as "part"
    from "balance_link" as "link"
    join "account_balance" as "entry" using ("balance_id")
    join "account" using ("account_id")
    join "money_rate" as "own" on "own"."dm_money_rate_id" = "account"."dm_money_rate_id"
    join (
      select 'APPLY_M' as "yw_type", "apply_id" as "yw_id", "dm_project_id", "dm_money_rate_id" from "apply"
      union all select 'YSYFYJ', "ysyfyj_id", null, "dm_money_rate_id" from "ysyfyj"
    ) as "record" on "record"."yw_type" = "link"."yw_type" and "record"."yw_id" = "link"."yw_id"
    join "money_rate" as "other" on "other"."dm_money_rate_id" = "record"."dm_money_rate_id"
  ) as "worth"
  where "balance_link"."balance_id" = "worth"."balance_id" and "balance_link"."yw_type" = "worth"."yw_type" and "balance_link"."yw_id" = "worth"."yw_id";
