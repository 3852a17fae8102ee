-- Times are shown and sent back in whole seconds: of two changes within one second, the later one takes the next.
create function take_next_second() returns trigger language plpgsql as $$
begin
  new.lastupdate_time = date_trunc('second', old.lastupdate_time) + interval '1 second';
  return new;
end $$;
--> statement-breakpoint
do $$
declare changed text;
begin
  for changed in select quote_ident(table_name) from information_schema.columns where table_schema = 'public' and column_name = 'lastupdate_time'
  loop
    execute 'create trigger changes_apart before update of lastupdate_time on ' || changed || ' for each row
      when (date_trunc(''second'', new.lastupdate_time) <= old.lastupdate_time and new.lastupdate_time > old.lastupdate_time - interval ''1 minute'')
      execute function take_next_second()';
  end loop;
end $$;
