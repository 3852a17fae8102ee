ALTER TABLE "refresh_token" ADD COLUMN "session_hash" text;--> statement-breakpoint
CREATE INDEX "refresh_token_session_hash_index" ON "refresh_token" USING btree ("session_hash");