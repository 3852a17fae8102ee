ALTER TABLE "salary_detail" ADD COLUMN "is_added" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "salary_main" ADD COLUMN "yfgz_colname" text;--> statement-breakpoint
ALTER TABLE "salary_main" ADD COLUMN "sfgz_colname" text;--> statement-breakpoint
update "salary_main" set "yfgz_colname" = "salary_template"."yfgz_colname", "sfgz_colname" = "salary_template"."sfgz_colname"
  from "salary_template" where "salary_template"."tpl_id" = "salary_main"."tpl_id";--> statement-breakpoint
-- Some were locked when their template named other columns: they pay by those that hold their amounts.
with "other" as (
  select distinct "salary_main_id" from "salary_detail" join "salary_main" using ("salary_main_id")
  where ("yfgz_je", "sfgz_je") is distinct from (
    case when "columns" ->> "yfgz_colname" ~ '^-?[0-9]+([.][0-9]+)?$' then ("columns" ->> "yfgz_colname")::numeric else 0 end,
    case when "columns" ->> "sfgz_colname" ~ '^-?[0-9]+([.][0-9]+)?$' then ("columns" ->> "sfgz_colname")::numeric else 0 end)
), "held" as (
  select "salary_main_id", "colname", "column"."orderby" as "place", "yfgz_je", "sfgz_je",
    case when "columns" ->> "colname" ~ '^-?[0-9]+([.][0-9]+)?$' then ("columns" ->> "colname")::numeric else 0 end as "je"
  from "other" join "salary_detail" using ("salary_main_id") join "salary_main" using ("salary_main_id")
    join "salary_template_column" as "column" using ("tpl_id")
), "fitting" as (
  select "salary_main_id", "colname", "place", bool_and("yfgz_je" = "je") as "is_yfgz", bool_and("sfgz_je" = "je") as "is_sfgz"
  from "held" group by "salary_main_id", "colname", "place"
)
update "salary_main" as "main" set
  "yfgz_colname" = coalesce((select "colname" from "fitting" where "fitting"."salary_main_id" = "main"."salary_main_id" and "is_yfgz"
    order by "colname" = "main"."yfgz_colname" desc, "place" desc limit 1), "yfgz_colname"),
  "sfgz_colname" = coalesce((select "colname" from "fitting" where "fitting"."salary_main_id" = "main"."salary_main_id" and "is_sfgz"
    order by "colname" = "main"."sfgz_colname" desc, "place" desc limit 1), "sfgz_colname")
  where "salary_main_id" in (select "salary_main_id" from "other");--> statement-breakpoint
ALTER TABLE "salary_main" ALTER COLUMN "yfgz_colname" SET NOT NULL;--> statement-breakpoint
ALTER TABLE "salary_main" ALTER COLUMN "sfgz_colname" SET NOT NULL;--> statement-breakpoint
-- What was changed before a list passed has been seen.
delete from "salary_detail_previous" using "salary_detail", "salary_main" as "main"
  where "salary_detail"."salary_detail_id" = "salary_detail_previous"."salary_detail_id" and "main"."salary_main_id" = "salary_detail"."salary_main_id"
    and ("check_status" = 1 or "check_status" = 3 and "salary_detail"."lastupdate_time" <= "check_time"
      and 1 = case when "user2_check_id" is null then "user1_check_status" else "user2_check_status" end);--> statement-breakpoint
update "salary_detail" set "is_added" = true from "salary_main" as "main"
  where "main"."salary_main_id" = "salary_detail"."salary_main_id" and "check_status" = 3 and "salary_detail"."create_time" > "check_time"
    and 1 = case when "user2_check_id" is null then "user1_check_status" else "user2_check_status" end;
