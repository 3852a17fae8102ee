ALTER TABLE "salary_sms" ADD COLUMN "salary_detail_id" integer;--> statement-breakpoint
ALTER TABLE "salary_sms" ADD COLUMN "change_time" timestamp with time zone DEFAULT now() NOT NULL;