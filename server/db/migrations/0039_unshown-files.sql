CREATE TABLE "unshown_file" (
	"file_name" text PRIMARY KEY NOT NULL,
	"company_id" integer NOT NULL,
	"since" timestamp with time zone DEFAULT now() NOT NULL
);
--> statement-breakpoint
ALTER TABLE "unshown_file" ADD CONSTRAINT "unshown_file_company_id_company_company_id_fk" FOREIGN KEY ("company_id") REFERENCES "public"."company"("company_id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "unshown_file_company_id_index" ON "unshown_file" USING btree ("company_id");