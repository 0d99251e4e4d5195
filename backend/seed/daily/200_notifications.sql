-- Notices that are older than three hours have been read.
insert into app_notifications (user_id, category, title, body, data, created_at, read, read_at)
select person.id, category, title, body, jsonb_strip_nulls(jsonb_build_object('type', category, 'messageId',
    (select id from messages where text = body order by created_at desc limit 1)) || data), now() - age,
  age > interval '3 hours', case when age > interval '3 hours' then now() - age / 2 end
from (values
  ('{maya}'::text[], interval '4 minutes', 'chat', 'Owen Reid', 'Are you bringing the second trauma bag tonight?',
    jsonb_build_object('type', 'chat_message', 'threadType', 'dm', 'threadName', 'Owen Reid', 'senderName', 'Owen Reid',
      'threadId', '7d000000-0000-4000-8000-000000000001')),
  ('{maya,owen,grace}', interval '38 minutes', 'chat', 'Dario Petrov in field-ops',
    'Gate 4 is closed until 18:00. Park at the north lot and walk in through the staff entrance.',
    jsonb_build_object('type', 'chat_message', 'threadType', 'channel', 'threadName', 'field-ops', 'threadIcon',
      'megaphone', 'senderName', 'Dario Petrov', 'threadId', '7d000000-0000-4000-8000-000000000003')),
  ('{maya,owen,grace,hana}', interval '2 hours', 'shift', 'New shifts near you',
    'Three open shifts this weekend match your role.', jsonb_build_object('type', 'shift_digest')),
  ('{maya,owen}', interval '7 hours', 'travel', 'Travel booked', 'Your train to Boston leaves on Friday at 07:12.',
    jsonb_build_object('type', 'travel_booked')),
  ('{maya}', interval '26 hours', 'certification', 'Certification expires in 30 days',
    'Basic EMT, New York. Add your new card as soon as you have it.', '{}'),
  ('{maya,owen,grace,hana}', interval '3 days', 'announcement', 'New heat protocol',
    'Read the new protocol for heat illness before your next outdoor event.', '{}'),
  ('{maya}', interval '9 days', 'team', 'Added to Care Team', 'Owen Reid added you to the care team for J.D.', '{}'),

  ('{sofia,marcus,elena,ada}', interval '12 minutes', 'shift', 'Shift Request: Harbor Half Marathon',
    'Grace Lin wants to cover an open shift. Review and approve?', jsonb_build_object('subtype', 'shift_request')),
  ('{dario,marcus,ada}', interval '21 minutes', 'admin', 'Call Out Alert', 'Grace Lin texted that she is ill tomorrow.',
    jsonb_build_object('type', 'sms_callout', 'channelTag', 'ops', 'fromNumber', '+12125550103')),
  ('{dario,uma,ruben,marcus,elena,ada,vera}', interval '50 minutes', 'announcement', 'Office closes early today',
    'The front desk closes at 16:00. Urgent calls go to the dispatcher on duty.', '{}'),
  ('{dario,sofia,ruben,uma,marcus,elena,ada}', interval '1 day', 'feed', 'New Post Pending Review',
    'Maya Torres submitted a new post: "First save of the season"', jsonb_build_object('subtype', 'pending_post'))
) notice (readers, age, category, title, body, data)
join unnest(readers) reader on true join auth.users person on person.email = reader || '@sentrova.test';

-- Changes nothing in the conversations, but the trigger marks the notices of messages that were read as read too.
update thread_members set last_read_at = last_read_at where thread_id::text like '7d000000-%';
