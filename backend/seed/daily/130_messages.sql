-- What was said in the last two days. Maya has read all but the last hour.
create temporary table talk (
  id uuid default gen_random_uuid(), thread integer, who text, age interval, text text, answers text
) on commit drop;

insert into talk (thread, who, age, text, answers) values
  (1, 'owen', '5 hours', 'I drive tonight. Shall I pick you up?', null),
  (1, 'maya', '4 hours 50 minutes', 'Yes please, at the corner of Mill Street.', 'I drive tonight. Shall I pick you up?'),
  (1, 'owen', '4 hours 40 minutes', 'Be there at quarter past.', null),
  (1, 'owen', '4 minutes', 'Are you bringing the second trauma bag tonight?', null),
  (2, 'dario', '1 day', 'Your unit for tomorrow is CART 1.', null),
  (2, 'maya', '23 hours', 'Got it, thank you.', null),
  (3, 'grace', '6 hours', 'Does anybody know when gate 4 opens?', null),
  (3, 'owen', '5 hours 30 minutes', 'It was 17:00 last week.', 'Does anybody know when gate 4 opens?'),
  (3, 'dario', '38 minutes', 'Gate 4 is closed until 18:00. Park at the north lot and walk in through the staff entrance.',
    'Does anybody know when gate 4 opens?'),
  (4, 'sofia', '3 hours', 'Welcome to the team for the half marathon. Water points are at miles 3, 6 and 9.', null),
  (4, 'owen', '2 hours', 'I take mile 9 with the cart.', null),
  (5, 'ada', '9 hours', 'The office in New York has new badges. Pick yours up this week.', null),
  (6, 'sofia', '2 days', 'Three seats are left in the van on Friday.', null),
  (8, 'marcus', '7 hours', 'The client asks for a second treatment tent. Can we staff it?', null),
  (8, 'dario', '25 minutes', 'Yes, if we bring in two more EMTs.', null);

with said as (
  insert into messages (id, thread_id, sender_id, text, reply_to_id, created_at)
  select talk.id, threads.id, u.id, text,
    (select asked.id from talk asked where asked.text = talk.answers and asked.thread = talk.thread), now() - age
  from talk join auth.users u on u.email = who || '@sentrova.test'
  join threads on threads.id = ('7d000000-0000-4000-8000-00000000000' || thread)::uuid
  order by age desc
  returning id, sender_id, text
)
insert into message_reactions (message_id, user_id, emoji)
select said.id, u.id, emoji
from said join (values ('Be there%', 'maya', '👍'), ('Gate 4%', 'owen', '👍'), ('Gate 4%', 'grace', '👍'), ('Gate 4%', 'sofia', '✅'))
  reaction (words, who, emoji) on text like words
join auth.users u on u.email = who || '@sentrova.test';

update thread_members m set last_read_at = now() - case when u.email = 'maya@sentrova.test' then interval '1 hour'
  else interval '0' end
from auth.users u, threads t
where u.id = m.user_id and t.id = m.thread_id and t.id::text like '7d000000-%'
  -- Conversations in which people have written something themselves stay unread.
  and not exists (
    select from messages own
    where own.thread_id = t.id and own.sender_id <> m.user_id and not own.is_deleted
      and own.created_at > greatest(m.last_read_at, (select min(begun_at) from platform.demo_days))
      and own.text not in (select text from talk)
  );

-- The staff's chat of the half marathon moves on to the next one.
update threads t set event_id = e.id
from demo_events e
where t.id = '7d000000-0000-4000-8000-000000000004' and e.event_name = t.name
  and e.start_date = (select max(start_date) from demo_events where event_name = t.name);
insert into event_chat_config (thread_id, event_id, chat_mode, auto_sync_enabled)
select id, event_id, 'all_staff', true from threads where id = '7d000000-0000-4000-8000-000000000004' and event_id is not null
on conflict (thread_id) do update set event_id = excluded.event_id;
