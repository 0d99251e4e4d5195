-- 300,000 texts with staff. Each office team has a few thousand conversations.
set session_replication_role = replica;

insert into public.sms_contacts (phone_e164, display_name, bubble_user_id, chat_user_id, is_internal)
select phone_e164, full_name, bubble_user_id, auth_user_id, true from staff.people where phone_e164 is not null
on conflict do nothing;
insert into public.communication_logs (direction, from_number, to_number, body, channel_tag, initiated_by, status,
  created_at)
select case when is_asked then 'inbound' else 'outbound' end, case when is_asked then phone else '+12125550100' end,
  case when is_asked then '+12125550100' else phone end, 'Can I park at gate 4 tonight?', slug, null, 'delivered',
  now() - age * interval '1 second'
from (
  select number % 3 > 0 as is_asked, growth.number_below(157000000, 2) as age,
    '+1212' || lpad((1 + growth.number_below(growth.part_of(5000), 1.4))::text, 7, '0') as phone,
    growth.one_of('ops', 'ops', 'ops', 'sch') as slug
  from generate_series(1, growth.part_of(300000)) number
) written;
insert into public.sms_conversation_resolved (channel_tag, phone_number, resolved_at)
select channel_tag, phone, max(created_at) from public.communication_logs
where channel_tag is not null group by 1, 2 having max(created_at) < now() - interval '3 days' on conflict do nothing;
