ALTER TABLE "baoxiao" ADD COLUMN "typed_yujie_je" numeric(18, 2) DEFAULT '0' NOT NULL;--> statement-breakpoint
ALTER TABLE "baoxiao" ADD COLUMN "typed_yujie_time" timestamp with time zone;--> statement-breakpoint
-- Older claims keep what was typed beside everything that is linked to them.
update "baoxiao" set "typed_yujie_je" = coalesce("cn_yujie_je", 0) - "linked_yujie_je", "typed_yujie_time" = now()
  where coalesce("cn_yujie_je", 0) <> "linked_yujie_je";
