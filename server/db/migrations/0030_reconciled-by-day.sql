ALTER TABLE "account_balance" DROP CONSTRAINT "account_balance_check_bank_id_account_check_bank_check_bank_id_fk";
--> statement-breakpoint
DROP INDEX "account_balance_open_index";--> statement-breakpoint
DROP INDEX "account_balance_check_bank_id_index";--> statement-breakpoint
ALTER TABLE "account_balance" ADD COLUMN "after_check_bank_id" integer DEFAULT 0 NOT NULL;--> statement-breakpoint
CREATE INDEX "account_check_bank_account_id_check_bank_balance_rq_index" ON "account_check_bank" USING btree ("account_id","check_bank_balance_rq");--> statement-breakpoint
-- Each entry stays covered, or open, as it is: most of them need nothing for that.
update "account_balance" as "entry" set "after_check_bank_id" = coalesce("entry"."check_bank_id" - 1, (
    select max("check_bank_id") from "account_check_bank" as "made"
    where "made"."account_id" = "entry"."account_id" and "check_bank_balance_rq" >= "balance_rq"))
  where "entry"."check_bank_id" is distinct from (
    select min("check_bank_id") from "account_check_bank" as "made"
    where "made"."account_id" = "entry"."account_id" and "check_bank_balance_rq" >= "balance_rq");--> statement-breakpoint
CREATE INDEX "account_balance_late_index" ON "account_balance" USING btree ("account_id","balance_rq") WHERE "account_balance"."after_check_bank_id" > 0;--> statement-breakpoint
ALTER TABLE "account_balance" DROP COLUMN "check_bank_id";