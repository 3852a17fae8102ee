ALTER TABLE "apply" ADD COLUMN "is_paid" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "baoxiao" ADD COLUMN "is_paid" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "balance_link" ADD COLUMN "wanted" numeric(18, 2);--> statement-breakpoint
-- What has counted as paid until now stays so, also where only a part was.
update "apply" set "is_paid" = true where "cn_shifu_userid" is not null and "cn_shifu_je" > 0;--> statement-breakpoint
update "baoxiao" set "is_paid" = true
  where "cn_shifu_userid" is not null and ("cn_shifu_je" <> 0 or "cn_yujie_je" >= "baoxiao_je");
