-- Last of all, whatever the files before have added: who hasn't signed in reads nothing and calls nothing.

revoke all on all tables in schema public from anon;
revoke execute on all functions in schema public from public, anon;

-- But these few: each asks for a secret that only the right person has.
grant execute on function public.release_push_token to anon;

-- An administrator who looks at the app as somebody else has a token that says so: nothing is changed in that person's name.
create function caller.refuse_onlooker() returns trigger language plpgsql set search_path = '' as $$
begin
  raise exception 'You see the app as somebody else: nothing is changed in their name.' using errcode = '42501';
end $$;
do $$ declare writable regclass; begin
  for writable in
    select oid from pg_class where relkind = 'r' and relnamespace in ('public'::regnamespace, 'staff'::regnamespace)
  loop
    execute format($sql$
      create trigger refuse_onlooker before insert or update or delete on %s
        for each statement when (auth.jwt() ? 'act') execute function caller.refuse_onlooker()
    $sql$, writable);
  end loop;
end $$;
