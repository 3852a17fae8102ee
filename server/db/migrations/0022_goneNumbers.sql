CREATE TABLE "gone_number" (
	"company_id" integer NOT NULL,
	"kind" text NOT NULL,
	"highest" integer NOT NULL,
	CONSTRAINT "gone_number_company_id_kind_pk" PRIMARY KEY("company_id","kind")
);
--> statement-breakpoint
ALTER TABLE "gone_number" ADD CONSTRAINT "gone_number_company_id_company_company_id_fk" FOREIGN KEY ("company_id") REFERENCES "public"."company"("company_id") ON DELETE no action ON UPDATE no action;