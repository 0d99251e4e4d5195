-- The chat's directory: everybody with a hosted account, under that account's id.

create table public.chat_users (
  id uuid primary key references auth.users on delete cascade,
  auth_user_id uuid generated always as (id) stored unique,
  bubble_user_id text unique,
  display_name text,
  first_name text,
  last_name text,
  full_name text,
  email text,
  avatar_url text,
  role text,
  primary_role text,
  user_level integer,
  home_state_id text,
  venue_favorites jsonb,
  phone_e164 text,
  sms_enabled boolean,
  disabled boolean not null default false,
  last_seen_at timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  constraint "an entry is short" check (length(concat(avatar_url, home_state_id, venue_favorites)) <= 20000)
);
alter table public.chat_users enable row level security;
create policy "staff read staff, clients whom they know" on public.chat_users for select to authenticated using (
  (select caller.is_staff()) or id = (select caller.account()) or id in (select auth_user_id from caller.contacts())
);
revoke insert, update, delete, truncate on public.chat_users from authenticated;

-- Names, role and level follow the staff record. The picture, home state and favorite venues that a phone has set here stay
-- until the staff record changes in these.
create function public.follow_staff_record() returns trigger
language plpgsql security definer set search_path = '' as $$
declare before staff.people := case when tg_op = 'UPDATE' then old end;
begin
  insert into public.chat_users as entry (id, bubble_user_id, display_name, first_name, last_name, full_name, email,
    avatar_url, role, primary_role, user_level, home_state_id, venue_favorites, phone_e164, sms_enabled, disabled)
  values (new.auth_user_id, new.bubble_user_id, new.full_name, new.first_name, new.last_name, new.full_name, new.email,
    new.avatar_url, coalesce(new.primary_role, new.role), new.primary_role, new.user_level, new.home_state_id,
    new.venue_favorites, new.phone_e164, new.sms_enabled, new.disabled)
  on conflict (id) do update set bubble_user_id = excluded.bubble_user_id, display_name = excluded.display_name,
    first_name = excluded.first_name, last_name = excluded.last_name, full_name = excluded.full_name,
    email = excluded.email, role = excluded.role, primary_role = excluded.primary_role,
    user_level = excluded.user_level, phone_e164 = excluded.phone_e164, sms_enabled = excluded.sms_enabled,
    disabled = excluded.disabled, updated_at = now(),
    avatar_url = case when new.avatar_url is distinct from before.avatar_url
      then excluded.avatar_url else entry.avatar_url end,
    home_state_id = case when new.home_state_id is distinct from before.home_state_id
      then excluded.home_state_id else entry.home_state_id end,
    venue_favorites = case when new.venue_favorites is distinct from before.venue_favorites
      then excluded.venue_favorites else entry.venue_favorites end;
  return null;
end $$;
create trigger follow_staff_record after insert or update on staff.people
  for each row when (new.auth_user_id is not null) execute function public.follow_staff_record();
