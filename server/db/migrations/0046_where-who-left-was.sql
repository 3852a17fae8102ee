ALTER TABLE "company_member" ADD COLUMN "dm_dept_id" integer;--> statement-breakpoint
update "company_member" set "dm_dept_id" = "employee"."dm_dept_id" from "employee"
  where "employee"."company_id" = "company_member"."company_id" and "employee"."user_id" = "company_member"."user_id" and "company_member"."state" <> 'active';
