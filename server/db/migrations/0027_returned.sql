ALTER TABLE "apply" ADD COLUMN "returned_userid" integer;--> statement-breakpoint
ALTER TABLE "apply" ADD COLUMN "returned_time" timestamp with time zone;--> statement-breakpoint
ALTER TABLE "baoxiao" ADD COLUMN "returned_userid" integer;--> statement-breakpoint
ALTER TABLE "baoxiao" ADD COLUMN "returned_time" timestamp with time zone;