CREATE TABLE "attempts" (
	"of" text PRIMARY KEY NOT NULL,
	"count" integer NOT NULL,
	"end_time" timestamp with time zone NOT NULL
);
--> statement-breakpoint
CREATE INDEX "attempts_end_time_index" ON "attempts" USING btree ("end_time");