ALTER TABLE "stuff_inout_detail" ALTER COLUMN "stuff_dj" SET DATA TYPE numeric(18, 4);--> statement-breakpoint
ALTER TABLE "stuff_order_detail" ALTER COLUMN "stuff_dj" SET DATA TYPE numeric(18, 4);