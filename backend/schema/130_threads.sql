-- Conversations (threads) and their members.

-- The parts of the chat that phones can't call or read.
create schema chat;

-- The text as an id, or null for a text that is none. A cast would fail there.
create function caller.uuid_in(text text) returns uuid language sql immutable set search_path = '' as $$
  select case when text ~* '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$' then text::uuid end
$$;

create table public.threads (
  id uuid primary key default gen_random_uuid(),
  name text check (length(name) <= 500),
  description text check (length(description) <= 10000),
  type text not null check (type in ('dm', 'channel', 'event', 'chart', 'chart_guardian', 'project')),
  -- Whom a channel is for: everybody, everybody of some states, or the people whom its admins add.
  visibility_type text check (visibility_type in ('global', 'regional', 'venue', 'emergency', 'private')),
  channel_type text,
  visible_regions text[] not null default '{}',
  visible_venues text[] not null default '{}',
  -- The divisions that see the channel. If empty, all do.
  division_visibility text[],
  -- An icon's name or a picture's address.
  icon text,
  event_id uuid references public.events on delete set null,
  -- The chart's id, or its legacy id in older rows.
  chart_id text,
  project_id uuid references public.projects on delete set null,
  created_by uuid references public.chat_users on delete set null,
  is_archived boolean not null default false,
  created_at timestamptz not null default now(),
  -- When the last message came, or else when the conversation began.
  updated_at timestamptz not null default now(),
  constraint "a channel's settings are short" check (
    length(concat(icon, channel_type, visible_regions, visible_venues, division_visibility)) <= 20000
  )
);
create index on public.threads (event_id);
create index on public.threads (project_id);
create unique index on public.threads (chart_id, type);

create table public.thread_members (
  thread_id uuid not null references public.threads on delete cascade,
  user_id uuid not null references public.chat_users on delete cascade,
  role text not null default 'member' check (role in ('admin', 'member')),
  joined_at timestamptz not null default now(),
  -- Unread messages are later than this.
  last_read_at timestamptz,
  starred boolean not null default false,
  pinned boolean not null default false,
  pin_order integer,
  archived boolean not null default false,
  muted boolean not null default false,
  muted_until timestamptz,
  notification_pref text not null default 'default' check (notification_pref in ('default', 'all', 'muted_8h')),
  primary key (thread_id, user_id)
);
create index on public.thread_members (user_id);

-- Managers look after archived groups, even if they weren't members.
create function caller.listed_threads() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select caller.threads()
  union
  select id from public.threads where is_archived and (select (caller.person()).user_level >= 6)
$$;
create index on public.threads (id) where is_archived;

-- Whether the thread takes new messages. Nobody would read them in an archived group, about a patient who has left or whose
-- chart was deleted, or to a person who has left the firm.
create function caller.may_write_in(thread uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.threads t where t.id = thread and not t.is_archived and case
      when t.type in ('chart', 'chart_guardian') then not exists (
        select from public.charts c
        where (c.id = caller.uuid_in(t.chart_id) or c.bubble_id = t.chart_id)
          and (c.discharge_time <= now() or c.is_deleted)
      )
      when t.type = 'dm' then exists (
        select from public.thread_members m join public.chat_users other on other.id = m.user_id
        where m.thread_id = t.id and m.user_id <> caller.account() and not other.disabled
      )
      else true
    end
  );
end $$;

-- With an array, Postgres finds a person's few threads by an index instead of going through all.
alter table public.threads enable row level security;
create policy "members see their threads" on public.threads for select to authenticated
  using (id = any (array(select caller.listed_threads())));
alter table public.thread_members enable row level security;
-- Queries for members name the few threads that they are about. A manager may see thousands of threads, and Postgres finds
-- those few in a set at once.
create policy "members see each other" on public.thread_members for select to authenticated
  using (thread_id in (select caller.listed_threads()));
create policy "everybody sets their own marks" on public.thread_members for update to authenticated
  using (user_id = (select caller.account()));
revoke insert, update, delete, truncate on public.threads, public.thread_members from authenticated;
grant update (last_read_at, starred, pinned, pin_order, archived, muted, muted_until, notification_pref)
  on public.thread_members to authenticated;

-- A phone whose clock is ahead must not mark messages as read that are yet to come.
create function public.keep_read_mark() returns trigger language plpgsql security definer set search_path = '' as $$
declare newest timestamptz := (select max(created_at) from public.messages where thread_id = new.thread_id);
begin
  new.last_read_at := greatest(old.last_read_at, least(new.last_read_at, coalesce(newest, now())));
  return new;
end $$;
create trigger keep_read_mark before update of last_read_at on public.thread_members
  for each row execute function public.keep_read_mark();

-- A phone's clock may be ahead, so the eight hours of a mute begin when the server gets the request.
create function public.time_mute() returns trigger language plpgsql set search_path = '' as $$
begin
  new.muted_until := now() + interval '8 hours';
  return new;
end $$;
create trigger time_mute before update of muted_until on public.thread_members
  for each row when (new.muted_until is not null) execute function public.time_mute();

-- Phones learn at once that their user was added to a conversation.
alter publication supabase_realtime add table public.thread_members;
