ALTER TABLE "company" ADD COLUMN "has_pay" boolean DEFAULT false NOT NULL;--> statement-breakpoint
UPDATE "company" SET "has_pay" = true WHERE "company_id" IN (SELECT "company_id" FROM "sms_credit");--> statement-breakpoint
DROP TABLE "sms_credit" CASCADE;--> statement-breakpoint
-- What was sent until now counts for no month.
ALTER TABLE "salary_sms" ADD COLUMN "create_time" timestamp with time zone DEFAULT 'epoch' NOT NULL;--> statement-breakpoint
ALTER TABLE "salary_sms" ALTER COLUMN "create_time" SET DEFAULT now();
