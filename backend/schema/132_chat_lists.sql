-- What the app's lists of conversations need besides the threads themselves.

-- The chart's id, even where an older thread names the chart by its legacy id.
create function chat.chart_of(named text) returns text language plpgsql stable set search_path = '' as $$
begin
  return coalesce((select id::text from public.charts where bubble_id = named), named);
end $$;

-- How many messages of each thread the caller hasn't read, without their own and the system's. Conversations about a patient
-- come with the chart's id.
create function public.get_unread_counts()
returns table (thread_id uuid, chart_id text, unread integer, deleted integer)
language sql stable security definer set search_path = '' as $$
  select t.id, chat.chart_of(t.chart_id), missed.all_of_them, missed.deleted
  from public.thread_members me
  join public.threads t on t.id = me.thread_id
  -- Each thread is counted by itself. Otherwise Postgres goes through all messages that were ever written in it.
  cross join lateral (
    select count(*)::integer as all_of_them, count(*) filter (where m.is_deleted)::integer as deleted
    from public.messages m
    where m.thread_id = me.thread_id and m.created_at > coalesce(me.last_read_at, '-infinity')
      and m.sender_id is distinct from me.user_id and not m.is_system
  ) missed
  where me.user_id = (select caller.account()) and not t.is_archived and missed.all_of_them > 0
$$;

create function public.get_thread_member_profiles(p_thread_id uuid, p_user_ids uuid[])
returns table (id uuid, display_name text, avatar_url text, role text, last_seen_at timestamptz)
language sql stable set search_path = '' as $$
  select id, display_name, avatar_url, role, last_seen_at from public.chat_users
  where id = any (p_user_ids) and p_thread_id in (select caller.threads())
$$;

-- People who left a channel or an event's chat, or were taken out of it, don't join it again by themselves. An admin can add
-- them.
create table chat.departures (
  thread_id uuid not null references public.threads on delete cascade,
  user_id uuid not null references public.chat_users on delete cascade,
  -- The person was the channel's admin until they were no longer staff, and becomes it again if they come back.
  was_admin boolean not null default false,
  primary key (thread_id, user_id)
);

-- Joins one person to all channels that are open to them, or to one channel everybody to whom it is open. What was written
-- before counts as read.
create function chat.join_open_channels(person uuid, channel uuid) returns void
language sql set search_path = '' as $$
  insert into public.thread_members (thread_id, user_id, last_read_at)
  select t.id, p.auth_user_id, now()
  from public.threads t join staff.people p on
    coalesce(t.visibility_type, 'global') = 'global'
    or t.visibility_type = 'regional' and (t.visible_regions = '{}' or p.home_state_id = any (t.visible_regions))
  where t.type = 'channel' and not t.is_archived
    and (coalesce(t.division_visibility, '{}') = '{}' or staff.division_of(p) = any (t.division_visibility))
    and p.auth_user_id is not null and not staff.is_gone(p)
    and (person is null or p.auth_user_id = person) and (channel is null or t.id = channel)
    and not exists (select from chat.departures gone where gone.thread_id = t.id and gone.user_id = p.auth_user_id)
  on conflict do nothing
$$;

create function public.auto_join_visible_channels(p_user_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(p_user_id = caller.account());
  perform chat.join_open_channels(p_user_id, null);
end $$;

-- Whoever made a group may archive it for everybody, and so may managers. Conversations about a patient can't be archived:
-- the care team has to find them.
create function chat.set_archived(archived_thread uuid, is_now_archived boolean) returns void
language plpgsql set search_path = '' as $$
begin
  update public.threads set is_archived = is_now_archived
  where id = archived_thread and type <> 'dm' and (type not in ('chart', 'chart_guardian') or not is_now_archived)
    and (created_by = caller.account() or (caller.person()).user_level >= 6);
  perform caller.must(found);
  -- Nobody joins or leaves an event's chat while it is archived.
  if not is_now_archived then
    perform chat.sync_event(event_id) from public.event_chat_config where thread_id = archived_thread;
  end if;
end $$;

create function public.archive_thread_global(p_thread_id uuid, p_user_id uuid) returns void
language sql security definer set search_path = '' as $$ select chat.set_archived(p_thread_id, true) $$;

create function public.unarchive_thread_global(p_thread_id uuid, p_user_id uuid) returns void
language sql security definer set search_path = '' as $$ select chat.set_archived(p_thread_id, false) $$;

-- People can delete only archived threads for good, with all their messages, and none about a patient. A request that is
-- repeated after a lost answer succeeds, since the thread is gone.
create function public.delete_thread_permanent(p_thread_id uuid, p_user_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.threads
  where id = p_thread_id and is_archived and type not in ('chart', 'chart_guardian')
    and (created_by = caller.account() or (caller.person()).user_level >= 6);
  perform caller.must(
    found or caller.is_staff() and not exists (select from public.threads where id = p_thread_id)
  );
end $$;

-- A thread's admins change its settings and pin messages. Direct conversations have no admins.
create function caller.runs_thread(thread uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.thread_members where thread_id = thread and user_id = caller.account() and role = 'admin'
  )
$$;

create function public.pin_message(p_thread_id uuid, p_message_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(caller.runs_thread(p_thread_id));
  insert into public.pinned_messages (thread_id, message_id, pinned_by)
  select thread_id, id, caller.account() from public.messages
  where id = p_message_id and thread_id = p_thread_id and not is_deleted
  on conflict do nothing;
end $$;

create function public.unpin_message(p_thread_id uuid, p_message_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(caller.runs_thread(p_thread_id));
  delete from public.pinned_messages where message_id = p_message_id and thread_id = p_thread_id;
end $$;

create function public.get_pinned_messages(p_thread_id uuid)
returns table (pin_id uuid, message_id uuid, message_text text, sender_name text, pinned_by_name text,
  pinned_at timestamptz, message_created_at timestamptz)
language sql stable set search_path = '' as $$
  select pin.id, m.id, m.text, sender.display_name, pinner.display_name, pin.pinned_at, m.created_at
  from public.pinned_messages pin
  join public.messages m on m.id = pin.message_id and not m.is_deleted
  left join public.chat_users sender on sender.id = m.sender_id
  left join public.chat_users pinner on pinner.id = pin.pinned_by
  where pin.thread_id = p_thread_id
  order by pin.pinned_at desc
$$;
