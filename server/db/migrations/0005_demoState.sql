CREATE TABLE "demo_state" (
	"id" integer PRIMARY KEY NOT NULL,
	"used_time" timestamp with time zone DEFAULT now() NOT NULL,
	"restored_time" timestamp with time zone DEFAULT now() NOT NULL,
	"tried_time" timestamp with time zone DEFAULT now() NOT NULL
);
--> statement-breakpoint
ALTER TABLE "invoice_need" ADD COLUMN "company_id" integer;--> statement-breakpoint
ALTER TABLE "invoice_relate" ADD COLUMN "company_id" integer;--> statement-breakpoint
ALTER TABLE "invoice_need" ADD CONSTRAINT "invoice_need_company_id_company_company_id_fk" FOREIGN KEY ("company_id") REFERENCES "public"."company"("company_id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "invoice_relate" ADD CONSTRAINT "invoice_relate_company_id_company_company_id_fk" FOREIGN KEY ("company_id") REFERENCES "public"."company"("company_id") ON DELETE no action ON UPDATE no action;