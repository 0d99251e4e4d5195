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
create index on public.app_notifications (user_id) where not read;
create index on public.app_notifications ((data ->> 'messageId')) where data ->> 'messageId' is not null;

alter table public.app_notifications enable row level security;
create policy "own notifications" on public.app_notifications to authenticated
  using (user_id = (select caller.account())) with check (user_id = (select caller.account()));
-- People only mark notices as read. Procedures write everything else.
revoke insert, update, delete, truncate on public.app_notifications from anon, authenticated;
grant update (read, read_at) on public.app_notifications to authenticated;

-- Whether somebody has read a colleague's message. If they are reading it right now, this waits for that: otherwise nothing
-- would mark the notice of the message as read.
create function chat.has_read(reader uuid, message text) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  return coalesce((
    select member.last_read_at >= m.created_at and m.sender_id is distinct from reader
    from public.messages m join public.thread_members member on member.thread_id = m.thread_id
    where m.id = caller.uuid_in(message) and member.user_id = reader
    for share of member
  ), false);
end $$;

-- Somebody who reads a conversation has also read the notices about its messages.
create function chat.read_notices() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.app_notifications notice set read = true, read_at = now()
  from public.messages m
  where notice.user_id = new.user_id and not notice.read and m.id = caller.uuid_in(notice.data ->> 'messageId')
    and m.thread_id = new.thread_id and m.created_at <= new.last_read_at;
  return null;
end $$;
create trigger read_notices after insert or update of last_read_at on public.thread_members
  for each row when (new.last_read_at is not null) execute function chat.read_notices();

-- The notices about a message are deleted with it.
create function chat.delete_notices() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'DELETE' or new.is_deleted then
    delete from public.app_notifications where data ->> 'messageId' = old.id::text;
  end if;
  return null;
end $$;
create trigger delete_notices after delete or update of is_deleted on public.messages
  for each row execute function chat.delete_notices();

-- Lists a notice for each of these people, who may be named by either id, and returns their accounts. People who have read
-- the message that the notice names need none. Members are locked in the same order as in `bring_thread_up`, or two requests
-- may wait for each other.
create function public.add_app_notifications(
  p_recipient_ids text[], p_category text, p_title text, p_body text, p_data jsonb
) returns setof uuid
language sql security definer set search_path = '' as $$
  with recipients as materialized (
    select account.id from auth.users account left join staff.people person on person.auth_user_id = account.id
    where account.id::text = any (p_recipient_ids) or person.bubble_user_id = any (p_recipient_ids)
    order by account.id
  )
  insert into public.app_notifications (user_id, category, title, body, data)
  select id, p_category, p_title, p_body, jsonb_build_object('type', p_category) || coalesce(p_data, '{}')
  from recipients where not chat.has_read(id, p_data ->> 'messageId')
  returning user_id
$$;
revoke execute on function public.add_app_notifications from authenticated;

-- "Owen liked your post" with the full name in place of "Owen"; null for words that begin in another way.
create function caller.with_full_name(words text, me staff.people) returns text
language sql immutable set search_path = '' as $$
  select me.full_name || substr(words, length(name) + 1)
  from unnest(array[me.full_name, me.first_name]) name
  where name <> '' and starts_with(words, name) and substr(words, length(name) + 1, 1) !~ '[[:alnum:]]'
  order by length(name) desc limit 1
$$;

-- Refuses a notice that the caller may not send, and returns its title and text as they may be sent. Some notices can come
-- only from the office and the server, and a colleague's notice has their full name.
create function caller.signed_notice(
  p_recipient_ids text[], p_category text, p_title text, p_body text, p_data jsonb, out title text, out body text
)
language plpgsql stable set search_path = '' as $$
declare
  me staff.people := caller.person();
  type text := coalesce(p_data ->> 'type', p_category);
  subtype text := coalesce(p_data ->> 'subtype', '');
  is_from_office boolean := me.user_level >= 6 or case p_category
    when 'shift' then me.p_scheduling or me.p_time_review
    when 'ops_task' then me.p_event_ops
    when 'travel' then me.p_travel_coordination
    when 'certification' then me.p_manage_users
    else false
  end;
begin
  if jsonb_typeof(p_data) <> 'object' or length(concat(p_title, p_body, p_data)) > 50000 then
    raise exception 'A notice is a short text with a JSON record' using errcode = '22023';
  end if;
  perform caller.must(caller.is_staff() and (is_from_office or case p_category
    when 'chat' then type in ('chat', 'chart_chat')
    when 'team' then type = 'team'
    when 'feed' then type = 'feed' and subtype not in ('approved', 'rejected')
    when 'ops_task' then type = 'ops_task'
    when 'shift' then type = 'shift' and subtype = 'shift_request'
    else false
  end));
  title := caller.with_full_name(p_title, me);
  body := caller.with_full_name(p_body, me);
  if title is null and body is null and not is_from_office
    and not p_recipient_ids <@ array[me.auth_user_id::text, me.bubble_user_id] then
    body := concat_ws(': ', me.full_name, nullif(p_body, ''));
  end if;
  title := coalesce(title, p_title);
  body := coalesce(body, p_body);
end $$;

-- Notifies people of what a colleague did that concerns them. The notice is listed, and no phone rings.
create function public.create_activity_notification(
  p_recipient_ids text[], p_category text, p_title text, p_body text, p_data jsonb default '{}'
) returns void
language sql security definer set search_path = '' as $$
  select public.add_app_notifications(p_recipient_ids, p_category, signed.title, signed.body, p_data)
  from caller.signed_notice(p_recipient_ids, p_category, p_title, p_body, p_data) signed
$$;

-- Who decides about somebody's request for a shift.
create function public.get_shift_request_recipient_bubble_ids(p_shift_bubble_id text) returns setof text
language sql stable security definer set search_path = '' as $$
  select person.bubble_user_id from staff.people person
  where person.p_scheduling and not staff.is_gone(person) and person.bubble_user_id is not null
    and exists (select from public.shifts where bubble_id = p_shift_bubble_id) and (select caller.is_staff())
$$;

-- Takes only the choices that change, and returns all that are stored. `channels` holds a choice for each medium of each
-- outcome. Each is stored by itself, as another phone may have changed the next one.
create function public.update_my_notification_prefs(p_prefs jsonb) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  stored jsonb;
  channels jsonb;
begin
  if jsonb_typeof(p_prefs) is distinct from 'object'
    or exists (select from jsonb_each(p_prefs) where key = 'channels' and jsonb_typeof(value) <> 'object')
    or jsonb_path_exists(p_prefs, '$.channels.* ? (@.type() != "object")')
  then
    raise exception 'Preferences must be a JSON record' using errcode = '22023';
  end if;
  select coalesce(notification_prefs, '{}') into stored from staff.people
  where auth_user_id = caller.account() for no key update;
  if not found then
    raise exception 'There is no profile for this account';
  end if;
  select jsonb_object_agg(outcome, coalesce(stored #> array['channels', outcome], '{}') || media) into channels
  from jsonb_each(p_prefs -> 'channels') as chosen (outcome, media);
  stored := stored || p_prefs || case when channels is null then '{}'
    else jsonb_build_object('channels', coalesce(stored -> 'channels', '{}') || channels) end;
  update staff.people set notification_prefs = stored, updated_at = now() where auth_user_id = caller.account();
  return stored;
end $$;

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
  using (user_id = (select caller.account())) with check (user_id = (select caller.account()));

-- Phones follow this table in place of new notices: a statement that notifies hundreds of people adds one row. Who else was
-- notified stays private.
create table public.notice_changes (
  id uuid primary key default gen_random_uuid(),
  accounts uuid[] not null,
  category text not null,
  changed_at timestamptz not null default now()
);
alter table public.notice_changes enable row level security;
-- This is checked for each phone that is on, whenever somebody is notified. A user's rights take long to look up, so "case"
-- leaves that to those whom the row names. With "and", Postgres would look them up first.
create policy "who was notified" on public.notice_changes for select to authenticated
  using (case when (select auth.uid()) = any (accounts) then (select caller.account()) is not null end);
revoke all on public.notice_changes from anon, authenticated;
grant select (id, category, changed_at) on public.notice_changes to authenticated;

create function staff.announce_notices() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.notice_changes (accounts, category)
  select array_agg(distinct user_id), category from added group by category;
  return null;
end $$;
create trigger announce after insert on public.app_notifications referencing new table as added
  for each statement execute function staff.announce_notices();

alter publication supabase_realtime add table public.app_notifications, public.notice_changes;
