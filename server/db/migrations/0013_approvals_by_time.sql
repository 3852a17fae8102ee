DROP INDEX "shenpi_company_id_index";--> statement-breakpoint
CREATE INDEX "shenpi_company_id_pre_oper_time_shenpi_id_index" ON "shenpi" USING btree ("company_id","pre_oper_time","shenpi_id");