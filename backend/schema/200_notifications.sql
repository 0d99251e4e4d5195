-- What people are told, and how they want to be told.

create table public.app_notifications (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users on delete cascade,
  category text not null,
  title text not null,
  body text not null,
  data jsonb not null default '{}',
  read boolean not null default false,
  read_at timestamptz,
  created_at timestamptz not null default now()
);
create index on public.app_notifications (user_id, created_at desc);

alter table public.app_notifications enable row level security;
create policy "own notifications" on public.app_notifications to authenticated
  using (user_id = auth.uid()) with check (user_id = auth.uid());
-- People mark what they have read; the rest is written by what notifies them.
revoke insert, update, delete, truncate on public.app_notifications from anon, authenticated;
grant update (read, read_at) on public.app_notifications to authenticated;

-- Lists one notice for each of these people, who may be named by either id, and returns whom it found.
create function public.add_app_notifications(
  p_recipient_ids text[], p_category text, p_title text, p_body text, p_data jsonb
) returns setof uuid
language sql security definer set search_path = '' as $$
  insert into public.app_notifications (user_id, category, title, body, data)
  select account.id, p_category, p_title, p_body, jsonb_build_object('type', p_category) || coalesce(p_data, '{}')
  from auth.users account left join public.users person on person.auth_user_id = account.id
  where account.id::text = any (p_recipient_ids) or person.bubble_user_id = any (p_recipient_ids)
  returning user_id
$$;
revoke execute on function public.add_app_notifications from public, anon, authenticated;

-- For what one person did that concerns another. It is listed, and no phone rings.
create function public.create_activity_notification(
  p_recipient_ids text[], p_category text, p_title text, p_body text, p_data jsonb default '{}'
) returns void
language sql security definer set search_path = '' as $$
  select public.add_app_notifications(p_recipient_ids, p_category, p_title, p_body, p_data)
$$;
revoke execute on function public.create_activity_notification from public, anon;

-- Who decides about somebody's request for a shift.
create function public.get_shift_request_recipient_bubble_ids(p_shift_bubble_id text) returns setof text
language sql stable set search_path = '' as $$
  select person.bubble_user_id from public.users person
  where person.p_scheduling and not person.disabled and person.bubble_user_id is not null
    and exists (select from public.shifts where bubble_id = p_shift_bubble_id)
$$;
revoke execute on function public.get_shift_request_recipient_bubble_ids from public, anon;

alter table public.users add column notification_prefs jsonb;

-- Takes only the choices that change, and answers with all that are stored.
create function public.update_my_notification_prefs(p_prefs jsonb) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare stored jsonb;
begin
  if jsonb_typeof(p_prefs) is distinct from 'object' then
    raise exception 'Preferences must be a JSON record' using errcode = '22023';
  end if;
  update public.users set notification_prefs = coalesce(notification_prefs, '{}') || p_prefs, updated_at = now()
  where auth_user_id = auth.uid() returning notification_prefs into stored;
  if not found then
    raise exception 'There is no profile for this account';
  end if;
  return stored;
end $$;
revoke execute on function public.update_my_notification_prefs from public, anon;

-- When reminders about unanswered texts stay quiet.
create table public.sms_notification_preferences (
  user_id uuid primary key references auth.users on delete cascade,
  reminders_muted boolean default false,
  reminders_snoozed_until timestamptz,
  quiet_hours_enabled boolean default false,
  quiet_hours_start integer default 23 check (quiet_hours_start between 0 and 23),
  quiet_hours_end integer default 6 check (quiet_hours_end between 0 and 23),
  updated_at timestamptz not null default now()
);
alter table public.sms_notification_preferences enable row level security;
create policy "own preferences" on public.sms_notification_preferences to authenticated
  using (user_id = auth.uid()) with check (user_id = auth.uid());
