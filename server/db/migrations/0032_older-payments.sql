-- Three things that earlier versions have stored. What somebody has changed since the update that filled them in stays as it is.

-- What an advance in another currency covers of a claim was filled in by the rate of that day, so that claims were open again which it
-- had covered, with what was paid out. It had if the rate has changed since that was saved, and something was left of the advance or no
-- more is missing than a rate may have moved.
with "covered" as (
  select distinct on ("baoxiao_id") "cancel_id", "baoxiao_id", "missing"
  from "ysyfyj_cancel" as "share"
  join "ysyfyj" using ("ysyfyj_id")
  join "baoxiao" on "baoxiao_id" = "yw_id"
  join "money_rate" as "rate" on "rate"."dm_money_rate_id" = "share"."dm_money_rate_id"
  join "schema_migration" on "name" = '0028_claim-covered.sql'
  cross join lateral (select "baoxiao_je" - "cn_yujie_je" - greatest("cn_shifu_je", "linked_shifu_je") as "missing") as "sum"
  where "yw_type" = 'BAOXIAO' and "share"."dm_money_rate_id" <> 1 and "cn_shifu_userid" is not null and "missing" > 0
    and greatest("share"."lastupdate_time", "baoxiao"."lastupdate_time") < least("applied_time", "rate"."lastupdate_time")
    and ("ysyfyj_ye" > 0 or "missing" <= "claim_je" / 5)
  order by "baoxiao_id", "cancel_id" desc
), "shares" as (
  update "ysyfyj_cancel" set "claim_je" = "claim_je" + "missing" from "covered" where "ysyfyj_cancel"."cancel_id" = "covered"."cancel_id"
)
update "baoxiao" set "linked_yujie_je" = "linked_yujie_je" + "missing", "cn_yujie_je" = "cn_yujie_je" + "missing"
  from "covered" where "baoxiao"."baoxiao_id" = "covered"."baoxiao_id";--> statement-breakpoint

-- More than was lent may have come back, which is no part of a claim. Until it is paid nobody has typed what was lent.
update "baoxiao" set "linked_yujie_je" = greatest("linked_yujie_je", 0),
    "cn_yujie_je" = case when "cn_shifu_userid" is null then nullif(greatest("linked_yujie_je", 0), 0) else "cn_yujie_je" end
  where "linked_yujie_je" < 0 or ("cn_shifu_userid" is null and "cn_yujie_je" is distinct from nullif("linked_yujie_je", 0));--> statement-breakpoint

-- Claims and orders that share an entry held all of it each. They keep what they come to.
with "record" as (
  select 'BAOXIAO' as "yw_type", "baoxiao_id" as "yw_id", "baoxiao_je" - "linked_yujie_je" as "owed", 1 as "symbol" from "baoxiao"
  union all select 'STUFF_ORDER', "stuff_order_id", "je", "symbol" from "stuff_order"
), "payment" as (
  select "link".*, "owed", sum(- "symbol" * "balance_inc_pay" * "link"."je") over "same" as "paid",
    "link"."je" > 0 and "balance_inc_pay" = - "symbol" and "link"."create_time" < "applied_time"
      and (select sum("use"."taken") from "balance_link" as "use" where "use"."balance_id" = "link"."balance_id") > "balance_je" as "is_shared"
  from "balance_link" as "link"
  join "account_balance" using ("balance_id")
  join "record" using ("yw_type", "yw_id")
  join "schema_migration" on "name" = '0025_what_entries_pay.sql'
  where "purpose" <> '预借'
  window "same" as (partition by "link"."yw_type", "link"."yw_id")
), "excess" as (
  select "balance_id", "yw_type", "yw_id", least("paid" - "owed", "je") as "more"
  from (select *, count(*) filter (where "is_shared") over (partition by "yw_type", "yw_id") as "shared" from "payment") as "payment"
  where "is_shared" and "shared" = 1 and "paid" > "owed"
), "claims" as (
  update "baoxiao" set "linked_shifu_je" = "linked_shifu_je" - "more" from "excess" where "yw_type" = 'BAOXIAO' and "yw_id" = "baoxiao_id"
)
update "balance_link" set "je" = "je" - "more", "taken" = round("taken" * ("je" - "more") / "je", 2)
  from "excess"
  where ("balance_link"."balance_id", "balance_link"."yw_type", "balance_link"."yw_id") = ("excess"."balance_id", "excess"."yw_type", "excess"."yw_id");
