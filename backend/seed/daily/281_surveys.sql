-- Maya, Owen and Grace are asked about the last event that is over, unless an older survey still waits for them.
with survey as (
  insert into aar_campaigns (event_id, event_name, deadline, questions)
  select bubble_id, event_name, now() + interval '6 days', '[
    {"key": "overall_rating", "type": "rating", "label": "How was the event overall?", "required": true},
    {"key": "communication_rating", "type": "rating", "label": "How well did communication work?", "required": false},
    {"key": "staffing_rating", "type": "rating", "label": "Were there enough of us?", "required": false},
    {"key": "what_went_well", "type": "text", "label": "What went well?", "required": true},
    {"key": "what_to_improve", "type": "text", "label": "What should we do better?", "required": false},
    {"key": "would_return", "type": "yes_no_maybe", "label": "Would you work this event again?", "required": true}
  ]'
  from demo_events
  where end_date < now() and not exists (
    select from aar_campaigns where status = 'active' and deadline > now()
  )
  order by end_date desc limit 1
  returning *
), asked as (
  insert into aar_participants (campaign_id, user_id)
  select survey.id, auth_user_id from survey, staff.people
  where email in ('maya@sentrova.test', 'owen@sentrova.test', 'grace@sentrova.test')
  returning *
)
insert into app_notifications (user_id, category, title, body, data, created_at)
select user_id, 'aar', 'How was ' || event_name || '?', 'Tell us in a few minutes what went well and what didn''t.',
  jsonb_build_object('type', 'aar', 'campaignId', survey.id), now() - interval '5 hours'
from survey, asked;
