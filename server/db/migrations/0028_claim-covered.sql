ALTER TABLE "ysyfyj_cancel" ADD COLUMN "claim_je" numeric(18, 2);--> statement-breakpoint
update "ysyfyj_cancel" set "claim_je" = round("cancel_je" * "last_money_rate", 2)
  from "money_rate" where "money_rate"."dm_money_rate_id" = "ysyfyj_cancel"."dm_money_rate_id" and "yw_type" = 'BAOXIAO';
