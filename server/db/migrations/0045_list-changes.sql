CREATE TABLE "company_lists" (
	"of_company" integer PRIMARY KEY NOT NULL,
	"changes" jsonb NOT NULL
);
--> statement-breakpoint
-- Counts once for each transaction, and at its end: whoever changes many rows, or several lists, keeps nobody waiting until then.
-- The first argument is the list's letter, the others are columns that it doesn't show.
CREATE FUNCTION count_list_change() RETURNS trigger LANGUAGE plpgsql AS $$
DECLARE
	unshown text[] := tg_argv || '{lastupdate_time,lastupdate_user_id,lastupdate_userid}';
	changed jsonb;
	owner integer;
	owners integer[];
	mark text;
	marked text := coalesce(current_setting('books.counted', true), '');
BEGIN
	IF tg_op = 'UPDATE' AND to_jsonb(old) - unshown = to_jsonb(new) - unshown THEN
		RETURN NULL;
	END IF;
	changed := CASE tg_op WHEN 'DELETE' THEN to_jsonb(old) ELSE to_jsonb(new) END;
	IF tg_table_name = 'app_user' THEN
		owners := array(SELECT company_id FROM company_member WHERE user_id = (changed ->> 'user_id')::integer);
	ELSE
		owner := CASE tg_table_name
			WHEN 'account_manager' THEN (SELECT company_id FROM account WHERE account_id = (changed ->> 'account_id')::integer)
			WHEN 'role_right' THEN (SELECT company_id FROM role WHERE role_id = (changed ->> 'role_id')::integer)
			ELSE (changed ->> 'company_id')::integer
		END;
		-- What belongs to company 0 is in the lists of all.
		owners := CASE owner WHEN 0 THEN array(SELECT company_id FROM company) ELSE array[owner] END;
	END IF;
	mark := format('%s%s ', tg_argv[0], owners);
	IF strpos(marked, mark) = 0 THEN
		PERFORM set_config('books.counted', marked || mark, true);
		INSERT INTO company_lists (of_company, changes)
		SELECT company_id, jsonb_build_object(tg_argv[0], 1) FROM company WHERE company_id = ANY (owners) ORDER BY company_id
		ON CONFLICT (of_company) DO UPDATE SET
			changes = company_lists.changes || jsonb_build_object(tg_argv[0], coalesce((company_lists.changes ->> tg_argv[0])::integer, 0) + 1);
	END IF;
	RETURN NULL;
END
$$;
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "partner" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('p', 'last_contact_date', 'last_salestatus_name', 'last_salestatus_date', 'partner_lb1', 'partner_lb2', 'partner_lb3', 'partner_lb4', 'partner_lb5', 'partner_lb6', 'partner_lb7', 'partner_lb8', 'partner_lb9');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "project" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('j', 'sale_buy_self', 'project_type_id', 'dm_partner_id', 'begin_rq', 'end_rq', 'project_je', 'je_type', 'project_should_type', 'project_pics', 'is_finished');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "dept" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('d');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "employee" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('e');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "money_rate" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('r');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "account" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('a');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "account_manager" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('a');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "balance_km" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('k');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "company_km_state" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('k');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "dm_common" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('c');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "company_member" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('u', 'allow_wxmsg', 'agree_wxmsg', 'join_time', 'exit_time', 'return_end');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "role" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('u', 'role_sm');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "role_right" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('u');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "goods_type" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('g');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "stuff_type" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('s');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "warehouse" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('s');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "jldw" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('s');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "jldw_combine" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('s');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "stuff_assist" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('s');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE OR DELETE ON "fee_type" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('s');
--> statement-breakpoint
CREATE CONSTRAINT TRIGGER count_change AFTER UPDATE OF user_name, mobile ON "app_user" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION count_list_change('u');
--> statement-breakpoint
-- Whether accounts are kept to their managers.
CREATE CONSTRAINT TRIGGER count_change AFTER INSERT OR UPDATE ON "company_config" DEFERRABLE INITIALLY DEFERRED FOR EACH ROW WHEN (new.config_code = 'companyConfig_code_accountBalance_jsons') EXECUTE FUNCTION count_list_change('a');
