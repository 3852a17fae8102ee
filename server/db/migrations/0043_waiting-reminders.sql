CREATE TABLE "debt_reminder" (
	"company_id" integer NOT NULL,
	"user_id" integer NOT NULL,
	"should_inc_pay" smallint NOT NULL,
	"should_inc_pay_id" integer NOT NULL,
	CONSTRAINT "debt_reminder_user_id_should_inc_pay_id_pk" PRIMARY KEY("user_id","should_inc_pay_id")
);
--> statement-breakpoint
ALTER TABLE "debt_reminder" ADD CONSTRAINT "debt_reminder_company_id_company_company_id_fk" FOREIGN KEY ("company_id") REFERENCES "public"."company"("company_id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "debt_reminder" ADD CONSTRAINT "debt_reminder_should_inc_pay_id_should_inc_pay_should_inc_pay_id_fk" FOREIGN KEY ("should_inc_pay_id") REFERENCES "public"."should_inc_pay"("should_inc_pay_id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "debt_reminder_should_inc_pay_id_index" ON "debt_reminder" USING btree ("should_inc_pay_id");