insert into threads (id, name, description, type, visibility_type, channel_type, icon, created_by,
  created_at, updated_at)
select planned.id::uuid, name, description, type, visibility, mode, icon, u.id, now() - interval '90 days',
  now() - interval '90 days'
from (values
  ('7d000000-0000-4000-8000-000000000001', null, null, 'dm', null, null, null, 'maya'),
  ('7d000000-0000-4000-8000-000000000002', null, null, 'dm', null, null, null, 'dario'),
  ('7d000000-0000-4000-8000-000000000003', 'field-ops', 'Gates, parking and radio channels', 'channel', 'global', null,
    'megaphone', 'dario'),
  ('7d000000-0000-4000-8000-000000000004', 'Harbor Half Marathon', null, 'event', null, 'all_staff', null, 'sofia'),
  ('7d000000-0000-4000-8000-000000000005', 'new-york', 'For everybody who works in New York', 'channel', 'regional', null,
    'location', 'ada'),
  ('7d000000-0000-4000-8000-000000000006', 'Carpool to Prairie Wind', null, 'channel', 'private', null, 'car', 'sofia'),
  ('7d000000-0000-4000-8000-000000000007', 'Last season', null, 'channel', 'private', null, null, 'sofia'),
  ('7d000000-0000-4000-8000-000000000008', 'Prairie Wind Weekender', null, 'project', null, null, null, 'sofia')
) planned (id, name, description, type, visibility, mode, icon, creator)
join chat_users u on split_part(u.email, '@', 1) = creator;

update threads set visible_regions = array(select bubble_id from us_states where abbreviation = 'NY')
where visibility_type = 'regional';
update threads set project_id = (select id from projects where project_number = 1044) where type = 'project';

insert into thread_members (thread_id, user_id, role, joined_at)
select ('7d000000-0000-4000-8000-00000000000' || number)::uuid, u.id,
  case when t.type <> 'dm' and t.created_by = u.id then 'admin' else 'member' end, now() - interval '90 days'
from (values
  (1, '{maya,owen}'::text[]),
  (2, '{maya,dario}'),
  (3, '{maya,owen,grace,dario,sofia,marcus,ada}'),
  (4, '{maya,owen,sofia}'),
  (5, '{maya,grace,dario,ada}'),
  (6, '{maya,hana,sofia}'),
  (7, '{maya,sofia}'),
  (8, '{sofia,dario,marcus}')
) thread (number, members)
join chat_users u on split_part(u.email, '@', 1) = any (members)
join threads t on t.id = ('7d000000-0000-4000-8000-00000000000' || number)::uuid;

-- A conversation that is long enough to scroll.
insert into messages (thread_id, sender_id, text, created_at)
select '7d000000-0000-4000-8000-000000000003', u.id, line, now() - interval '40 days' + make_interval(hours => number * 7)
from generate_series(1, 110) number
join lateral (select (array[
  'Radio check at 15 minutes before doors. Channel 2 for medical.', 'Copy.', 'Ice and water are at the north tent.',
  'Two carts need charging before tonight.', 'On it.', 'The west stairs are closed. Use the ramp by section 112.',
  'Thanks, that saved us ten minutes.', 'Who has the spare AED from the van?', 'It is with me at first aid 3.',
  'Good work tonight, everybody.', 'Please return the vests to the office by Friday.'
])[1 + number % 11] as line) text on true
join chat_users u on split_part(u.email, '@', 1) = (array['dario', 'owen', 'maya', 'grace', 'sofia'])[1 + number % 5];
update threads set is_archived = true where name = 'Last season';
