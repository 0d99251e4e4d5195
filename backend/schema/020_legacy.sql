-- The older back end: its own accounts and sign-ins, and its records as views with that back end's column names.

create schema legacy;
grant usage on schema legacy to service_role;
alter default privileges in schema legacy grant all on tables to service_role;

-- Requests with a valid token of the older back end run as this role. The grants on each view decide what they may read and
-- write.
create role legacy_app nologin;
grant usage on schema legacy to legacy_app;

create function legacy.caller() returns text language sql stable as $$
  select nullif(current_setting('legacy.user_id', true), '')
$$;

-- An id in the older back end's form, for records that both back ends know.
create function legacy.new_id() returns text language sql volatile set search_path = '' as $$
  select (extract(epoch from clock_timestamp()) * 1000)::bigint || 'x' || lpad(floor(random() * 1e18)::bigint::text, 18, '0')
$$;

create table legacy.accounts (
  user_id text primary key,
  email text not null unique check (email = lower(email)),
  encrypted_password text not null
);

create table legacy.sessions (
  token_hash text primary key,
  user_id text not null references legacy.accounts on delete cascade,
  expires_at timestamptz not null
);

create table legacy.password_resets (
  code_hash text primary key,
  user_id text not null references legacy.accounts on delete cascade,
  expires_at timestamptz not null default now() + interval '1 hour'
);

-- Not everybody who signs in to the older back end is staff: deactivated people keep their sign-in, and clients of venues
-- have one.
create function legacy.is_staff() returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from staff.people p where bubble_user_id = legacy.caller() and not staff.is_gone(p))
$$;

create view legacy."user" with (security_barrier) as
select
  bubble_user_id as _id,
  first_name as "First Name",
  last_name as "Last Name",
  email as "Email",
  phone as "Phone",
  phone_e164,
  avatar_url as "Photo",
  bubble_created_date as "Created Date",
  bubble_modified_date as "Modified Date"
from staff.people
where bubble_user_id is not null and ((select legacy.is_staff()) or bubble_user_id = legacy.caller());

grant select, update ("Phone", phone_e164) on legacy."user" to legacy_app;

create function legacy.change_own_user() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  update staff.people
  set phone = new."Phone", phone_e164 = new.phone_e164, bubble_modified_date = now(), updated_at = now()
  where bubble_user_id = old._id and bubble_user_id = legacy.caller() and not disabled;
  if not found then
    raise exception 'Only your own record can be changed' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger change_own_user instead of update on legacy."user"
  for each row execute function legacy.change_own_user();
