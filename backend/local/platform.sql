-- What the hosted service brings before any table of ours: roles, the caller's identity, accounts, stored files, the feed of
-- changed rows, and requests that the database sends. Payments and the demo firm's own tables are only here.

create role anon nologin noinherit;
create role authenticated nologin noinherit;
create role service_role nologin noinherit bypassrls;
-- Schemas for the hosted service name these roles, but nothing here runs with their rights.
create role authenticator nologin noinherit;
create role supabase_auth_admin nologin noinherit;

create schema extensions;
create extension pgcrypto schema extensions;
create extension pg_trgm schema extensions;
create extension "uuid-ossp" schema extensions;
grant usage on schema extensions to anon, authenticated, service_role;

grant usage on schema public to anon, authenticated, service_role;
alter default privileges in schema public grant all on tables to anon, authenticated, service_role;
alter default privileges in schema public grant all on sequences to anon, authenticated, service_role;
alter default privileges in schema public grant all on functions to anon, authenticated, service_role;

create publication supabase_realtime;
-- PostgreSQL 18 refuses to change a table that publishes whole old rows while one of its generated columns isn't published.
do $$ begin
  if current_setting('server_version_num')::int >= 180000 then
    alter publication supabase_realtime set (publish_generated_columns = stored);
  end if;
end $$;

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
  updated_at timestamptz not null default now(),
  -- The remaining columns are only there for SQL that is written for the hosted service.
  instance_id uuid,
  aud text default 'authenticated',
  role text default 'authenticated',
  phone text unique,
  phone_confirmed_at timestamptz,
  confirmed_at timestamptz generated always as (least(email_confirmed_at, phone_confirmed_at)) stored,
  invited_at timestamptz,
  confirmation_token text,
  confirmation_sent_at timestamptz,
  recovery_token text,
  recovery_sent_at timestamptz,
  email_change text,
  email_change_token_new text,
  email_change_token_current text,
  email_change_sent_at timestamptz,
  is_super_admin boolean,
  is_sso_user boolean not null default false,
  is_anonymous boolean not null default false
);
create table auth.identities (
  id uuid primary key default gen_random_uuid(),
  provider_id text not null,
  provider text not null,
  user_id uuid not null references auth.users (id) on delete cascade,
  identity_data jsonb not null,
  email text generated always as (lower(identity_data ->> 'email')) stored,
  last_sign_in_at timestamptz,
  created_at timestamptz,
  updated_at timestamptz,
  unique (provider_id, provider)
);

-- A session is one sign-in on one device. Its refresh tokens follow one another; only the last is unused.
create table auth.sessions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users (id) on delete cascade,
  created_at timestamptz not null default now()
);
create index on auth.sessions (user_id);

create table auth.refresh_tokens (
  token text primary key,
  session_id uuid not null references auth.sessions (id) on delete cascade,
  parent text,
  created_at timestamptz not null default now(),
  used_at timestamptz
);
create index on auth.refresh_tokens (session_id);

-- Links that were mailed to people. Opening a link with a code challenge gives a code that only the app that asked for it
-- can use.
create table auth.one_time_links (
  token text primary key,
  user_id uuid not null references auth.users (id) on delete cascade,
  type text not null,
  code_challenge text,
  code_challenge_method text,
  code uuid unique,
  opened_at timestamptz,
  created_at timestamptz not null default now()
);

-- The mailed links, under the name that they have in the hosted service.
create view auth.one_time_tokens as select token as token_hash, user_id from auth.one_time_links;

-- Stored files -----------------------------------------------------------------------------------------------------

create schema storage;
grant usage on schema storage to anon, authenticated, service_role;

create table storage.buckets (
  id text primary key,
  name text not null unique,
  owner uuid,
  public boolean not null default false,
  avif_autodetection boolean not null default false,
  file_size_limit bigint,
  allowed_mime_types text[],
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);

-- A file's bytes are in the data folder, under its `version`.
create table storage.objects (
  id uuid primary key default gen_random_uuid(),
  bucket_id text not null references storage.buckets (id),
  name text not null,
  owner uuid,
  owner_id text,
  version uuid not null unique default gen_random_uuid(),
  metadata jsonb not null default '{}',
  user_metadata jsonb not null default '{}',
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  last_accessed_at timestamptz not null default now(),
  unique (bucket_id, name)
);

-- Bytes of files whose row was deleted or got other bytes. They are removed after the commit.
create table storage.discarded_files (version uuid primary key);

create function storage.discard_file() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  insert into storage.discarded_files values (old.version);
  return null;
end $$;
create trigger discard_deleted after delete on storage.objects
  for each row execute function storage.discard_file();
create trigger discard_replaced after update on storage.objects
  for each row when (old.version <> new.version) execute function storage.discard_file();

alter table storage.buckets enable row level security;
alter table storage.objects enable row level security;
grant all on storage.buckets, storage.objects to anon, authenticated, service_role;

create function storage.foldername(name text) returns text[] language sql immutable as $$
  select (string_to_array(name, '/'))[:cardinality(string_to_array(name, '/')) - 1]
$$;
create function storage.filename(name text) returns text language sql immutable as $$
  select split_part(name, '/', -1)
$$;
create function storage.extension(name text) returns text language sql immutable as $$
  select split_part(storage.filename(name), '.', -1)
$$;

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

-- Clients hear of changes in the tables that the schema publishes. If it publishes none, they hear of changes in all tables.
create function realtime.watch_tables() returns void language plpgsql as $$
declare watched regclass;
begin
  for watched in
    with published as (
      select format('%I.%I', schemaname, tablename)::regclass as id
      from pg_publication_tables where pubname = 'supabase_realtime'
    )
    select c.oid from pg_class c join pg_namespace n on n.oid = c.relnamespace
    where n.nspname = 'public' and c.relkind in ('r', 'p') and not c.relispartition
      and (c.oid in (select id from published) or not exists (select from published))
  loop
    execute format('create trigger zz_note_change after insert or update or delete on %s
      for each row execute function realtime.note_change()', watched);
  end loop;
end $$;

-- Hands out the rows that the running transaction has changed, so that clients hear of them after the commit and never after
-- a rollback.
create function realtime.take_changes()
returns table (schema text, "table" text, type text, record jsonb, old_record jsonb, commit_timestamp text)
language sql as $$
  with taken as (delete from realtime.changes returning *)
  select schema, "table", type, record, old_record, to_char(now() at time zone 'utc', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"')
  from taken order by id
$$;

-- Requests that the database sends ---------------------------------------------------------------------------------

create schema net;
grant usage on schema net to anon, authenticated, service_role;

-- Requests are sent after the commit, like news of changed rows.
create function net.http_post(
  url text, body jsonb default '{}', params jsonb default '{}', headers jsonb default '{"Content-Type": "application/json"}',
  timeout_milliseconds integer default 5000
) returns bigint
language sql strict security definer set search_path = '' as $$
  insert into realtime.changes (schema, "table", type, record)
  values ('net', 'http_request_queue', 'INSERT', jsonb_build_object('url', url, 'body', body)) returning id
$$;

-- What the services outside have answered. Nothing is sent from here, so this stays empty.
create table net._http_response (
  id bigint,
  status_code integer,
  content text,
  created timestamptz not null default now()
);
grant all on net._http_response to anon, authenticated, service_role;

-- Payments ---------------------------------------------------------------------------------------------------------

-- The payments and refunds that a payment service would keep.
create schema payments;
create table payments.charges (
  intent text primary key,
  charge text not null unique,
  -- In cents.
  amount integer not null,
  -- Why the service refuses to refund this payment.
  refusal text,
  -- The firm's checkout that was paid, and what the buyer entered. Null for payments of the demo firm's first day.
  checkout uuid,
  shipping integer,
  address text,
  paid_at timestamptz not null default now()
);
create table payments.refunds (
  -- The id that the caller has given to the refund.
  id text primary key,
  intent text not null references payments.charges,
  amount integer not null
);

-- The demo firm ----------------------------------------------------------------------------------------------------

create schema platform;

create table platform.demo_days (begun_at timestamptz primary key default now());
create table platform.sown_files (seed text primary key);

create table platform.demo_people (
  number serial primary key,
  name text not null,
  email text not null unique,
  work text not null,
  -- Whether the account exists on the legacy side only, on the hosted side only, or on both.
  home text not null default 'both',
  role text not null,
  level text not null,
  state text not null,
  phone text not null,
  flags text[] not null,
  disabled boolean not null default false
);

-- What the search for addresses knows besides the venues: a few streets, and the towns where they lie.
create table platform.streets (
  name text not null,
  town text not null,
  state text not null,
  zip text not null,
  -- Where the street begins. Its houses lie east of there, in the order of their numbers.
  lat double precision not null,
  lng double precision not null
);

-- The legacy id of an event of the demo day that begins now.
create function platform.todays_event(number integer) returns text language sql stable set search_path = '' as $$
  select (extract(epoch from now()) * 1000)::bigint || 'x' || lpad(number::text, 18, '0')
$$;
