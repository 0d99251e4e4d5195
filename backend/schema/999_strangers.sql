-- People who haven't signed in read nothing and call nothing. This file comes last, to include all that the files before
-- have added. Run it again after each new table or procedure.

revoke all on all tables in schema public from anon;
revoke execute on all functions in schema public from public, anon;

-- The one exception asks for a secret that only the right person has.
grant execute on function public.release_push_token to anon;

-- An administrator who looks at the app as somebody else has a token that says so: nothing is changed in that person's name.
create or replace function caller.refuse_onlooker() returns trigger language plpgsql set search_path = '' as $$
begin
  raise exception 'You are viewing as somebody else, so you can''t change anything.' using errcode = '42501';
end $$;
do $$ declare writable regclass; begin
  for writable in
    select oid from pg_class
    where relkind = 'r' and relnamespace::regnamespace::text in ('public', 'staff', 'uniforms', 'chat', 'market', 'legacy')
      -- Tables that have this trigger already are left alone. They may be in use, and locking them all would make somebody's
      -- request fail.
      and not exists (select from pg_trigger where tgrelid = pg_class.oid and tgname = 'refuse_onlooker')
  loop
    execute format($sql$
      create trigger refuse_onlooker before insert or update or delete on %s
        for each statement when (auth.jwt() ? 'act') execute function caller.refuse_onlooker()
    $sql$, writable);
  end loop;
end $$;
-- Onlookers can't change files either. This takes policies, as we can't add triggers to the tables of the storage.
drop policy if exists "onlookers add no files" on storage.objects;
create policy "onlookers add no files" on storage.objects as restrictive for insert to authenticated
  with check (not (select auth.jwt()) ? 'act');
drop policy if exists "onlookers replace no files" on storage.objects;
create policy "onlookers replace no files" on storage.objects as restrictive for update to authenticated
  using (not (select auth.jwt()) ? 'act');
drop policy if exists "onlookers remove no files" on storage.objects;
create policy "onlookers remove no files" on storage.objects as restrictive for delete to authenticated
  using (not (select auth.jwt()) ? 'act');
