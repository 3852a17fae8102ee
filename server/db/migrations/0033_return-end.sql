ALTER TABLE "company_member" ADD COLUMN "return_end" timestamp with time zone;--> statement-breakpoint
UPDATE "company_member" SET "return_end" = "exit_time" + interval '1 day' WHERE "state" = 'left';