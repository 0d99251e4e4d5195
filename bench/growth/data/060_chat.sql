-- 1,000,000 messages: in channels for everybody, for states and for groups, in the chats of events, and between two people.
set session_replication_role = replica;

create table growth.threads (
  id uuid default gen_random_uuid(), number serial, kind text, event integer, state text, messages integer
);
insert into growth.threads (kind, messages) select 'all', growth.part_of(20000) from generate_series(1, 8);
insert into growth.threads (kind, state, messages) select 'state', state, growth.part_of(3000) from growth.states;
insert into growth.threads (kind, messages) select 'group', 500 from generate_series(1, growth.part_of(400));
insert into growth.threads (kind, event, messages)
select 'event', number, 37 from growth.events where number % 4 = 0;
insert into growth.threads (kind, messages) select 'dm', 12 from generate_series(1, growth.part_of(25000));

insert into public.threads (id, name, type, visibility_type, visible_regions, event_id, channel_type, is_archived,
  created_at, updated_at)
select t.id, case when kind <> 'dm' then kind || ' ' || t.number end,
  case kind when 'dm' then 'dm' when 'event' then 'event' else 'channel' end,
  case kind when 'all' then 'global' when 'state' then 'regional' when 'group' then 'private' end,
  case kind when 'state' then array[t.state] else '{}' end, e.id, case kind when 'event' then 'all_staff' end,
  coalesce(e.end_date < now() - interval '60 days', false),
  coalesce(least(now(), e.start_date) - interval '20 days', now() - interval '5 years'),
  least(now(), coalesce(e.end_date, now()))
from growth.threads t left join public.events e on e.bubble_id = growth.legacy_id(3, t.event);
insert into public.event_chat_config (thread_id, event_id, chat_mode, auto_sync_enabled)
select id, e.event_id, 'all_staff', true
from growth.threads join public.threads e using (id) where kind = 'event';

create table growth.members as
select thread, account, row_number() over (partition by thread order by account) - 1 as place,
  count(*) over (partition by thread) as size
from (
  select t.id as thread, c.account from growth.threads t join growth.crew c on t.kind = 'all' or c.state = t.state
  union
  select t.id, p.auth_user_id
  from growth.threads t join growth.shifts s using (event) join staff.people p on p.id = s.person
  union
  select chosen.id, account from (
    select t.id, role, growth.number_below(size, 1.3) as place
    from growth.threads t join growth.crew_sizes on kind = 'group' or role = 'EMT', generate_series(1, 3)
    where kind in ('group', 'dm')
  ) chosen join growth.crew using (role, place)
) member;
create unique index on growth.members (thread, place);
analyze growth.members, growth.threads;

-- One member in ten stopped reading long ago.
insert into public.thread_members (thread_id, user_id, role, joined_at, last_read_at)
select thread, account, case place when 0 then 'admin' else 'member' end, t.created_at,
  now() - case when (place + number) % 10 = 3 then interval '200 days' else '5 hours' end
from growth.members join growth.threads on threads.id = thread join public.threads t on t.id = thread;

insert into public.messages (thread_id, sender_id, text, created_at, updated_at)
select written.thread, sender.account, growth.one_of('Copy.', 'On it.', 'Ice and water are at the north tent.',
    'The west stairs are closed. Use the ramp by section 112.', 'Radio check before doors.'), at, at
from (
  select t.id as thread, line, created_at + (updated_at - created_at) * (line / messages::float8) as at
  from growth.threads t join public.threads p using (id), generate_series(1, messages) line
) written join growth.members first on first.thread = written.thread and first.place = 0
join growth.members sender on sender.thread = written.thread and sender.place = written.line % first.size;
insert into public.message_reactions (message_id, user_id, emoji, created_at)
select id, sender_id, '👍', created_at from public.messages where id::text like '0%';
insert into public.attachments (message_id, url, mime_type, file_name, file_size, created_at)
select id, 'https://files.test/chat-attachments/' || id || '/photo.jpg', 'image/jpeg', 'photo.jpg', 200000, created_at
from public.messages where id::text like '11%';
