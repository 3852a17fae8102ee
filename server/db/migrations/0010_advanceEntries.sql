ALTER TABLE "ysyfyj_balance" DISABLE ROW LEVEL SECURITY;--> statement-breakpoint
DROP TABLE "ysyfyj_balance" CASCADE;--> statement-breakpoint
ALTER TABLE "ysyfyj_cancel" DROP CONSTRAINT "ysyfyj_cancel_ywType_ywId_unique";--> statement-breakpoint
ALTER TABLE "ysyfyj_cancel" ALTER COLUMN "yw_id" SET NOT NULL;--> statement-breakpoint
ALTER TABLE "ysyfyj" ADD COLUMN "search_text" text DEFAULT '' NOT NULL;--> statement-breakpoint
CREATE INDEX "ysyfyj_cancel_yw_type_yw_id_index" ON "ysyfyj_cancel" USING btree ("yw_type","yw_id");--> statement-breakpoint
CREATE INDEX "account_balance_advance_index" ON "account_balance" USING btree ("company_id","balance_rq") WHERE "account_balance"."ysyf_bj" = 1;