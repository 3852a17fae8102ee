ALTER TABLE "report_month" ALTER COLUMN "build_time" DROP NOT NULL;--> statement-breakpoint
ALTER TABLE "report_month" ALTER COLUMN "is_outdated" SET DEFAULT true;