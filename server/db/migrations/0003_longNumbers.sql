DROP INDEX "account_balance_company_id_code_number_index";--> statement-breakpoint
ALTER TABLE "account_balance" ALTER COLUMN "code_number" SET DATA TYPE numeric;--> statement-breakpoint
ALTER TABLE "account_balance" drop column "code_number";--> statement-breakpoint
ALTER TABLE "account_balance" ADD COLUMN "code_number" numeric GENERATED ALWAYS AS (case when balance_code ~ '^[0-9]+$' then balance_code::numeric end) STORED;--> statement-breakpoint
CREATE INDEX "account_balance_code_index" ON "account_balance" USING btree ("company_id","code_number");