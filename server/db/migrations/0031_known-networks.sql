CREATE TABLE "known_network" (
	"user_id" integer NOT NULL,
	"network" text NOT NULL,
	"used_time" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "known_network_user_id_network_pk" PRIMARY KEY("user_id","network")
);
--> statement-breakpoint
DELETE FROM "session" WHERE "user_id" IS NULL;--> statement-breakpoint
DELETE FROM "sms_code";--> statement-breakpoint
ALTER TABLE "sms_code" DROP CONSTRAINT "sms_code_purpose_mobile_pk";--> statement-breakpoint
ALTER TABLE "sms_code" ADD COLUMN "session_hash" text NOT NULL;--> statement-breakpoint
ALTER TABLE "sms_code" ADD CONSTRAINT "sms_code_session_hash_purpose_mobile_pk" PRIMARY KEY("session_hash","purpose","mobile");--> statement-breakpoint
ALTER TABLE "known_network" ADD CONSTRAINT "known_network_user_id_app_user_user_id_fk" FOREIGN KEY ("user_id") REFERENCES "public"."app_user"("user_id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "known_network_used_time_index" ON "known_network" USING btree ("used_time");