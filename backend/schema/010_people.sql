-- Everybody who works for the firm, and the clients of venues. The rows mirror the legacy user records, whose ids other
-- tables refer to. The app meets them as `public.users`, which shows each caller what they may see.

-- A new hosted project grants `authenticated` and `service_role` nothing, so these lines grant them everything. The policies
-- and revokes of each file take away what people may not do.
alter default privileges in schema public grant all on tables to authenticated, service_role;
alter default privileges in schema public grant all on sequences to authenticated, service_role;
alter default privileges in schema public grant all on functions to authenticated, service_role;

-- For the indexes with which later files search texts.
create extension if not exists pg_trgm schema extensions;

-- The app's requests come in as this role. Compiling their queries takes longer than running them.
alter role authenticator set jit = off;

create schema staff;
-- Procedures use the type of `staff.people`, which `caller.person()` returns. The app can't read the table's rows.
grant usage on schema staff to authenticated, service_role;

-- Names as searches compare them: "munoz" finds Muñoz, and "obrien" O’Brien.
create function staff.plain(words text) returns text language sql immutable parallel safe as $$
  select regexp_replace(normalize(translate(lower(trim(words)), 'øłđı''’ʼ`´', 'oldi'), nfd),
    '[\u0300-\u036f]|\s(?=\s)', '', 'g')
$$;

create table staff.people (
  id uuid primary key default gen_random_uuid(),
  bubble_user_id text unique,
  auth_user_id uuid unique references auth.users (id) on delete set null,
  first_name text,
  last_name text,
  full_name text,
  -- What the map and interviews call somebody, where that isn't their full name.
  display_name text,
  email text,
  home_address text,
  home_state_id text,
  home_division text,
  phone text,
  phone_e164 text,
  gender text,
  pronouns text,
  navigation_mode text,
  travel_mode text,
  sms_enabled boolean,
  avatar_url text,
  primary_role text,
  role text,
  approved_roles text[],
  level_display text,
  user_level integer,
  venue_favorites jsonb,
  authorized_states text[],
  authorized_regions text[],
  nudge_check_in boolean,
  nudge_check_out boolean,
  shift_history jsonb,
  current_shift text,
  current_facility text,
  assigned_unit text,
  google_linked boolean,
  google_email text,
  vaccination_status text,
  notification_prefs jsonb,
  beta_tester boolean,
  disabled boolean not null default false,
  p_charting boolean not null default false,
  p_chart_auditing boolean not null default false,
  p_event_ops boolean not null default false,
  p_dispatch_console boolean not null default false,
  p_project_hub_access boolean not null default false,
  p_hydration boolean not null default false,
  p_fleet boolean not null default false,
  p_payroll boolean not null default false,
  p_planning boolean not null default false,
  p_recruitment boolean not null default false,
  p_scheduling boolean not null default false,
  p_time_review boolean not null default false,
  p_uniform_mgmt boolean not null default false,
  p_field_terminal boolean not null default false,
  p_messaging_standard boolean not null default false,
  p_can_give_admin boolean not null default false,
  p_manage_users boolean not null default false,
  p_expense_reporting boolean not null default false,
  p_expense_review boolean not null default false,
  p_time_tracking boolean not null default false,
  p_full_hub boolean not null default false,
  p_travel_coordination boolean not null default false,
  p_audit_review boolean not null default false,
  p_audit_review_payload boolean not null default false,
  p_tech_support boolean not null default false,
  last_active_at timestamptz,
  last_action text,
  -- When all sign-ins of this person were ended.
  signed_out_at timestamptz,
  bubble_created_date timestamptz,
  bubble_modified_date timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  -- Phones load many people at once, so their entries must stay small.
  constraint "a profile is short" check (
    length(concat(phone, phone_e164, gender, pronouns, home_address, navigation_mode, travel_mode, avatar_url)) <= 10000
    and length(notification_prefs::text) <= 10000
    and length(concat(first_name, last_name, full_name, display_name, email, home_state_id, home_division, primary_role,
      approved_roles, authorized_regions)) <= 10000
  )
);
grant all on staff.people to service_role;

-- Whether somebody was deactivated, or isn't staff (any more). Clients of venues have accounts too.
create function staff.is_gone(person staff.people) returns boolean language sql immutable as $$
  select person.disabled or coalesce(person.user_level, 1) < 2
$$;

-- The person's record with the rights that count now. People who are gone have none. Their rights stay stored in case they
-- come back.
create function staff.in_force(person staff.people) returns staff.people language sql immutable as $$
  select case when staff.is_gone(person) then jsonb_populate_record(person, (
    select jsonb_object_agg(name, false) from jsonb_object_keys(to_jsonb(person)) name where starts_with(name, 'p_')
  )) else person end
$$;

-- Phones can't write to `staff.people`, so this procedure does it for them.
create function public.update_my_profile(p_updates jsonb) returns void
language plpgsql security definer set search_path = '' as $$
declare
  own constant text[] := array['phone', 'phone_e164', 'gender', 'pronouns', 'home_address', 'navigation_mode',
    'travel_mode', 'sms_enabled', 'nudge_check_in', 'nudge_check_out', 'avatar_url'];
  foreign_column text;
begin
  select key into foreign_column from jsonb_object_keys(p_updates) key where key <> all (own) limit 1;
  if foreign_column is not null then
    raise exception 'The column % cannot be changed here', foreign_column using errcode = '42501';
  end if;
  if p_updates ->> 'avatar_url' <> '' then
    p_updates := p_updates || jsonb_build_object('avatar_url', caller.own_file(p_updates ->> 'avatar_url'));
    if p_updates ->> 'avatar_url' is null then
      raise exception 'The picture isn''t among ours' using errcode = '22023';
    end if;
  end if;
  update staff.people u
  set (phone, phone_e164, gender, pronouns, home_address, navigation_mode, travel_mode, sms_enabled, nudge_check_in,
      nudge_check_out, avatar_url, updated_at)
    = (select n.phone, n.phone_e164, n.gender, n.pronouns, n.home_address, n.navigation_mode, n.travel_mode,
         n.sms_enabled, n.nudge_check_in, n.nudge_check_out, n.avatar_url, now()
       from jsonb_populate_record(u, p_updates) n)
  where u.auth_user_id = caller.account();
  if not found then
    raise exception 'There is no profile for this account';
  end if;
end $$;
