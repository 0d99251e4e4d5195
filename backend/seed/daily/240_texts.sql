-- Texts to and from the firm's number since yesterday. The trigger is off, as it would notify people of them.
alter table communication_logs disable trigger arrive;
delete from communication_logs where twilio_sid = 'demo';

insert into sms_contacts (phone_e164, display_name, labeled_by)
select '+12125550190', 'Nora Blake (Palisade Stadium)', id from chat_users where email = 'dario@sentrova.test'
on conflict (phone_e164) do nothing;

insert into communication_logs (channel_tag, direction, from_number, to_number, body, initiated_by, sender_type, metadata,
  pending_routing, pending_attempts, status, twilio_sid, created_at)
select channel, case when who is null then 'inbound' else 'outbound' end,
  case when who is null then phone else texting.office_number() end,
  case when who is null then texting.office_number() else phone end,
  text, writer.id, case when who = 'router' then 'agent' else 'user' end, metadata::jsonb,
  channel = 'pending' and who is null, case when channel = 'pending' and who is null then 1 else 0 end,
  case when who is null then 'received' else 'delivered' end, 'demo', now() - age
from (values
  ('ops', '+12125550103', interval '21 minutes', null,
    'I have had a fever since this morning and can''t work tomorrow. I am sorry for the short notice.', null),
  ('ops', '+12125550103', '20 minutes', 'router',
    'Whoever calls out less than 24 hours before a shift also calls the office at (212) 555-0100.',
    '{"agentType": "callout_policy"}'),
  ('ops', '+12125550190', '2 hours', null, 'Gate 4 opens an hour earlier tonight. Can a crew be there by 16:00?', null),
  ('ops', '+12125550190', '110 minutes', 'dario', 'Yes. CART 1 will be at the gate at 15:45.', null),
  ('ops', '+12125550190', '108 minutes', null, 'Perfect, thank you!', null),
  ('ops', '+19175550144', '5 hours', null, 'Is there a quiet place for my daughter? The noise is too much for her.', null),
  ('ops', '+19175550144', '299 minutes', 'router',
    E'Which department would you like to reach? Reply with a number:\n1 for Operations\n2 for Scheduling',
    '{"routingFlow": "menu"}'),
  ('ops', '+19175550144', '298 minutes', null, '1', '{"routingFlow": "selection"}'),
  ('ops', '+19175550144', '297 minutes', 'router', 'Thank you. Your message has been sent to Operations.',
    '{"routingFlow": "confirmation"}'),
  ('ops', '+19175550144', '290 minutes', 'marcus',
    'Yes, behind the treatment tent at the north entrance. The crew there knows that you are coming.', null),
  ('sch', '+12015550102', '3 hours', null, 'Can somebody take my shift on Saturday? My sister is getting married.', null),
  ('sch', '+12015550102', '170 minutes', 'sofia', 'Congratulations to her! I am asking around.', null),
  ('sch', '+12015550102', '15 minutes', null, 'Any news about Saturday?', null),
  ('sch', '+12125550112', '1 day', 'sofia', 'Your new badge is at the office in New York.', null),
  ('sch', '+12125550112', '23 hours', null, 'I will pick it up on Monday.', null),
  ('pending', '+16465550171', '40 minutes', null,
    'Hello, my son left his inhaler at your tent yesterday. Do you still have it?', null),
  ('pending', '+16465550171', '39 minutes', 'router',
    E'Which department would you like to reach? Reply with a number:\n1 for Operations\n2 for Scheduling',
    '{"routingFlow": "menu"}')
) said (channel, phone, age, who, text, metadata)
left join chat_users writer on writer.email = who || '@sentrova.test'
order by age desc;

insert into sms_conversation_resolved (channel_tag, phone_number, resolved_by, resolved_at)
select 'ops', '+12125550190', id, now() - interval '100 minutes' from chat_users where email = 'dario@sentrova.test'
on conflict do nothing;
insert into sms_conversation_snoozed (channel_tag, phone_number, snoozed_by, snoozed_until)
select 'sch', '+12125550112', id, now() + interval '20 hours' from chat_users where email = 'sofia@sentrova.test'
on conflict (channel_tag, phone_number) do update set snoozed_until = excluded.snoozed_until;
alter table communication_logs enable trigger arrive;
