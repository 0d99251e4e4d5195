insert into threads (id, name, type, icon) values
  ('7d000000-0000-4000-8000-000000000001', null, 'dm', null),
  ('7d000000-0000-4000-8000-000000000002', null, 'dm', null),
  ('7d000000-0000-4000-8000-000000000003', 'field-ops', 'channel', 'megaphone'),
  ('7d000000-0000-4000-8000-000000000004', 'Harbor Half Marathon', 'event', null);

insert into thread_members (thread_id, user_id)
select ('7d000000-0000-4000-8000-00000000000' || number)::uuid, id
from (values
  (1, '{maya,owen}'::text[]),
  (2, '{maya,dario}'),
  (3, '{maya,owen,grace,dario,sofia,marcus,ada}'),
  (4, '{maya,owen,sofia}')
) thread (number, members)
join chat_users on split_part(email, '@', 1) = any (members);
