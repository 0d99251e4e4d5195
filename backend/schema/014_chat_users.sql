-- The staff directory of the chat: everybody with a hosted account, under that account's id.

create table public.chat_users (
  id uuid primary key references auth.users on delete cascade,
  bubble_user_id text unique,
  display_name text,
  first_name text,
  last_name text,
  full_name text,
  email text,
  avatar_url text,
  role text,
  user_level integer,
  home_state_id text,
  venue_favorites jsonb,
  phone_e164 text,
  sms_enabled boolean,
  disabled boolean not null default false,
  last_seen_at timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
alter table public.chat_users enable row level security;
create policy "staff read staff" on public.chat_users for select to authenticated using (true);
revoke insert, update, delete, truncate on public.chat_users from anon, authenticated;

create function public.follow_staff_record() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.chat_users (id, bubble_user_id, display_name, first_name, last_name, full_name, email, avatar_url,
    role, user_level, home_state_id, venue_favorites, phone_e164, sms_enabled, disabled)
  values (new.auth_user_id, new.bubble_user_id, new.full_name, new.first_name, new.last_name, new.full_name, new.email,
    new.avatar_url, coalesce(new.primary_role, new.role), new.user_level, new.home_state_id, new.venue_favorites,
    new.phone_e164, new.sms_enabled, new.disabled)
  on conflict (id) do update set bubble_user_id = excluded.bubble_user_id, display_name = excluded.display_name,
    first_name = excluded.first_name, last_name = excluded.last_name, full_name = excluded.full_name,
    email = excluded.email, avatar_url = excluded.avatar_url, role = excluded.role, user_level = excluded.user_level,
    home_state_id = excluded.home_state_id, venue_favorites = excluded.venue_favorites,
    phone_e164 = excluded.phone_e164, sms_enabled = excluded.sms_enabled, disabled = excluded.disabled,
    updated_at = now();
  return null;
end $$;
create trigger follow_staff_record after insert or update on public.users
  for each row when (new.auth_user_id is not null) execute function public.follow_staff_record();
