-- The conversations of an event.

create table public.event_chat_config (
  thread_id uuid primary key references public.threads on delete cascade,
  event_id uuid not null references public.events on delete cascade,
  -- 'all_staff' for everybody who works at the event, 'custom_ops' for people whom somebody has chosen.
  chat_mode text not null check (chat_mode in ('all_staff', 'custom_ops')),
  auto_sync_enabled boolean not null default false,
  created_at timestamptz not null default now()
);
create index on public.event_chat_config (event_id);
alter table public.event_chat_config enable row level security;
create policy "members see what their chat is for" on public.event_chat_config for select to authenticated
  using (thread_id = any (array(select caller.listed_threads())));
revoke insert, update, delete, truncate on public.event_chat_config from authenticated;

-- Adds the people who work at the event to its all-staff chats, and takes others out. If `whom` is given, only these people
-- are added or taken out. A chat's admins stay.
create function chat.sync_event(synced_event uuid, whom uuid[] default null)
returns table (synced_threads integer, members_added integer, members_removed integer)
language plpgsql set search_path = '' as $$
declare
  chats uuid[] := array(
    select c.thread_id from public.event_chat_config c join public.threads t on t.id = c.thread_id
    where c.event_id = synced_event and c.chat_mode = 'all_staff' and c.auto_sync_enabled and not t.is_archived
  );
  crew uuid[];
begin
  synced_threads := cardinality(chats);
  members_added := 0;
  members_removed := 0;
  if synced_threads > 0 then
    crew := array(
      select p.auth_user_id from staff.people p
      where p.auth_user_id is not null and not staff.is_gone(p) and (whom is null or p.auth_user_id = any (whom))
        and p.bubble_user_id in (
          select ops_poc from public.events where id = synced_event
          union all
          select s.provider from public.events e join public.shifts s on s.event = e.bubble_id
          where e.id = synced_event and shift_life.is_on(s.status)
        )
    );
    delete from public.thread_members
    where thread_id = any (chats) and role = 'member' and user_id <> all (crew)
      and (whom is null or user_id = any (whom));
    get diagnostics members_removed = row_count;
    -- What was written before somebody joined counts as read.
    insert into public.thread_members (thread_id, user_id, last_read_at)
    select chat_id, person, now() from unnest(chats) chat_id, unnest(crew) person
    where not exists (select from chat.departures where thread_id = chat_id and user_id = person)
    on conflict do nothing;
    get diagnostics members_added = row_count;
  end if;
  return next;
end $$;

create function public.sync_event_chat_members(p_event_id uuid)
returns table (synced_threads integer, members_added integer, members_removed integer)
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(caller.is_staff());
  return query select * from chat.sync_event(p_event_id);
end $$;

-- Keeps an event's chats up to date when somebody gets a shift or loses it, even if no phone asks for that.
create function chat.follow_shift(before public.shifts, after public.shifts) returns void
language plpgsql set search_path = '' as $$
begin
  if (before.event, before.provider, before.status) is distinct from (after.event, after.provider, after.status) then
    perform chat.sync_event(id, array(
      select auth_user_id from staff.people where bubble_user_id in (before.provider, after.provider)
    )) from public.events where bubble_id in (before.event, after.event);
  end if;
end $$;

-- The event's point of contact is in its all-staff chats without having a shift there.
create function chat.follow_contact() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform chat.sync_event(new.id, array(
    select auth_user_id from staff.people where bubble_user_id in (old.ops_poc, new.ops_poc)
  ));
  return null;
end $$;
create trigger follow_contact after update of ops_poc on public.events
  for each row when (old.ops_poc is distinct from new.ops_poc) execute function chat.follow_contact();

-- People who are active again rejoin the chats of their events, since they may have been taken out meanwhile. People who
-- have become clients of a venue leave these chats.
create function chat.follow_staff() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform chat.sync_event(id, array[new.auth_user_id]) from public.events
  where ops_poc = new.bubble_user_id or bubble_id in (select event from public.shifts where provider = new.bubble_user_id)
    -- People who are no longer staff also leave chats to which somebody has added them by hand.
    or staff.is_gone(new) and id in (
      select c.event_id from public.event_chat_config c join public.thread_members m using (thread_id)
      where m.user_id = new.auth_user_id
    );
  return null;
end $$;
create trigger follow_staff after update of disabled, user_level on staff.people
  for each row when (not new.disabled and (old.disabled or staff.is_gone(old) <> staff.is_gone(new)))
  execute function chat.follow_staff();
-- People who sign in for the first time join the chats of their events. This trigger must run after the one that adds them to
-- the chat's directory. Triggers run in the order of their names.
create trigger join_event_chats after update of auth_user_id on staff.people
  for each row when (old.auth_user_id is null and new.auth_user_id is not null) execute function chat.follow_staff();

-- The chats of a deleted event are archived. Managers still find them there.
create function public.put_event_chats_away() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.threads set is_archived = true where event_id = old.id;
  return old;
end $$;
create trigger put_event_chats_away before delete on public.events
  for each row execute function public.put_event_chats_away();

-- The office opens an event's conversation together with its members, in one step.
create function public.create_thread(p_type text, p_name text, p_event_id uuid default null,
  p_channel_type text default null, p_member_ids uuid[] default '{}', p_thread_id uuid default gen_random_uuid()
) returns uuid
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(p_type = 'event' and (caller.manages_groups()
    or (caller.person()).p_event_ops or (caller.person()).p_scheduling));
  if not chat.open_thread(p_thread_id, p_type, p_name, p_member_ids) then
    return p_thread_id;
  end if;
  update public.threads set event_id = p_event_id, channel_type = p_channel_type where id = p_thread_id;
  if p_event_id is not null then
    insert into public.event_chat_config (thread_id, event_id, chat_mode, auto_sync_enabled)
    values (p_thread_id, p_event_id, p_channel_type, p_channel_type = 'all_staff');
    perform chat.sync_event(p_event_id);
  end if;
  return p_thread_id;
end $$;
