-- In the hosted project, the owner of our tables can't read what only the stand-in has.

do $$ declare own record; begin
  for own in
    select format('%I.%I', relnamespace::regnamespace, relname) as name, relkind from pg_class
    where relkind in ('r', 'v') and (relnamespace::regnamespace::text in ('platform', 'payments')
      or oid in ('auth.one_time_links'::regclass, 'auth.one_time_tokens'::regclass))
  loop
    execute format('alter table %s owner to platform', own.name);
  end loop;
end $$;
alter schema platform owner to platform;
alter schema payments owner to platform;
grant select, delete on auth.one_time_tokens to postgres;
