-- What the hosted service brings before any table of ours: roles, the caller's identity, accounts, stored files and
-- the feed of changed rows.

create role anon nologin noinherit;
create role authenticated nologin noinherit;
create role service_role nologin noinherit bypassrls;

create schema extensions;
create extension pgcrypto schema extensions;
create extension pg_trgm schema extensions;
grant usage on schema extensions to anon, authenticated, service_role;
do $$ begin execute format('alter database %I set search_path to "$user", public, extensions', current_database()); end $$;
set search_path to "$user", public, extensions;

grant usage on schema public to anon, authenticated, service_role;
alter default privileges in schema public grant all on tables to anon, authenticated, service_role;
alter default privileges in schema public grant all on sequences to anon, authenticated, service_role;
alter default privileges in schema public grant all on functions to anon, authenticated, service_role;

create publication supabase_realtime;

-- The caller -------------------------------------------------------------------------------------------------------

create schema auth;
grant usage on schema auth to anon, authenticated, service_role;

create function auth.jwt() returns jsonb language sql stable as $$
  select coalesce(nullif(current_setting('request.jwt.claims', true), ''), '{}')::jsonb
$$;
create function auth.uid() returns uuid language sql stable as $$ select nullif(auth.jwt() ->> 'sub', '')::uuid $$;
create function auth.role() returns text language sql stable as $$ select auth.jwt() ->> 'role' $$;
create function auth.email() returns text language sql stable as $$ select auth.jwt() ->> 'email' $$;

-- Accounts ---------------------------------------------------------------------------------------------------------

create table auth.users (
  id uuid primary key default gen_random_uuid(),
  email text not null unique check (email = lower(email)),
  encrypted_password text,
  email_confirmed_at timestamptz default now(),
  last_sign_in_at timestamptz,
  raw_user_meta_data jsonb not null default '{}',
  raw_app_meta_data jsonb not null default '{"provider": "email", "providers": ["email"]}',
  banned_until timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);

-- Rows that changed ------------------------------------------------------------------------------------------------

create schema realtime;

create table realtime.changes (
  id bigint generated always as identity primary key,
  schema text not null,
  "table" text not null,
  type text not null,
  record jsonb,
  old_record jsonb
);

create function realtime.note_change() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  insert into realtime.changes (schema, "table", type, record, old_record) values (
    tg_table_schema, tg_table_name, tg_op,
    case when tg_op <> 'DELETE' then to_jsonb(new) end,
    case when tg_op <> 'INSERT' then to_jsonb(old) end
  );
  return null;
end $$;

create function realtime.watch_all_tables() returns void language plpgsql as $$
declare watched regclass;
begin
  for watched in
    select c.oid from pg_class c join pg_namespace n on n.oid = c.relnamespace
    where n.nspname = 'public' and c.relkind in ('r', 'p') and not c.relispartition
  loop
    execute format('create trigger zz_note_change after insert or update or delete on %s
      for each row execute function realtime.note_change()', watched);
  end loop;
end $$;

-- Hands out what the running transaction has changed, so that it is told after the commit and never after a rollback.
create function realtime.take_changes()
returns table (schema text, "table" text, type text, record jsonb, old_record jsonb, commit_timestamp text)
language sql as $$
  with taken as (delete from realtime.changes returning *)
  select schema, "table", type, record, old_record, to_char(now() at time zone 'utc', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"')
  from taken order by id
$$;

-- The demo firm ----------------------------------------------------------------------------------------------------

create schema platform;

create table platform.demo_days (begun_at timestamptz primary key default now());
