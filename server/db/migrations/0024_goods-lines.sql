DROP INDEX "goods_inout_detail_goods_id_index";--> statement-breakpoint
ALTER TABLE "goods_inout_detail" ADD COLUMN "in_or_out" smallint NOT NULL;--> statement-breakpoint
ALTER TABLE "goods_inout_detail" ADD COLUMN "inout_rq" date NOT NULL;--> statement-breakpoint
CREATE INDEX "goods_inout_detail_goods_id_inout_rq_main_id_index" ON "goods_inout_detail" USING btree ("goods_id","inout_rq","main_id");