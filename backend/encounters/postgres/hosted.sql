-- In the hosted project, the role that owns the tables and their policies isn't a superuser.

create role postgres login createdb createrole bypassrls;
grant anon, authenticated, authenticator, service_role to postgres with admin option;
alter publication supabase_realtime owner to postgres;

do $$
declare brought record;
begin
  execute format('alter database %I owner to postgres', current_database());
  for brought in select nspname as name from pg_namespace where nspname in ('auth', 'storage', 'platform', 'payments', 'extensions') loop
    execute format('alter schema %I owner to postgres', brought.name);
  end loop;
  for brought in
    select oid::regclass as name from pg_class
    where relkind in ('r', 'v') and relnamespace::regnamespace::text in ('auth', 'storage', 'platform', 'payments')
  loop
    execute format('alter table %s owner to postgres', brought.name);
  end loop;
end $$;
