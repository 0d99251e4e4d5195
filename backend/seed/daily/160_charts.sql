-- A patient whom Maya, Owen and Grace care for now, and the talk about them.
with chart as (
  insert into charts (patient_record, patient_first_name, patient_last_name, search_name, patient_age, patient_sex,
    chief_complaint, incident_type, triage_level, patient_care_team, reference_event, intake_time, intake_provider, created_by)
  select 'Jordan Dale', 'Jordan', 'Dale', 'jordan dale', '34', 'Male', 'Heat exhaustion', 'Sick', 'yellow',
    array_agg(p.bubble_user_id), (select bubble_id from events where start_date <= now() order by start_date desc limit 1),
    now() - interval '50 minutes', min(p.bubble_user_id), min(p.bubble_user_id)
  from staff.people p where p.first_name in ('Maya', 'Owen', 'Grace')
  returning *
), thread as (
  insert into threads (type, chart_id, name, created_by, created_at, updated_at)
  select 'chart', chart.id::text, 'Care Team — J.D.', u.id, intake_time, intake_time
  from chart, chat_users u where u.email = 'owen@sentrova.test'
  returning id, chart_id
), joined as (
  insert into thread_members (thread_id, user_id)
  select thread.id, u.id from thread, chart, chat_users u where u.bubble_user_id = any (chart.patient_care_team)
)
insert into messages (thread_id, sender_id, text, created_at)
select thread.id, u.id, text, now() - age
from thread, (values
  ('owen', interval '45 minutes', 'Second liter of fluids is running. Temperature is coming down.'),
  ('grace', interval '20 minutes', 'I take over at the tent. His sister is on the way.')
) said (who, age, text)
join chat_users u on split_part(u.email, '@', 1) = who;

-- Yesterday's patient has gone home.
update charts set discharge_time = now() - interval '10 minutes'
where discharge_time is null and intake_time < now() - interval '5 hours';

-- Others of today's event were treated and went back to their seats.
insert into charts (patient_record, patient_first_name, patient_last_name, search_name, patient_age, patient_sex, chief_complaint,
  incident_type, patient_care_team, reference_event, intake_time, intake_provider, created_by, discharge_time, disposition,
  chart_status)
select first_name || ' ' || last_name, first_name, last_name, lower(first_name || ' ' || last_name), age, sex, complaint, kind,
  array[owen.bubble_user_id], today.bubble_id, now() - began, owen.bubble_user_id, owen.bubble_user_id,
  now() - began + interval '25 minutes', 'Treated & Released', 'completed'
from (values
  ('Nina', 'Albers', '27', 'Female', 'Ankle sprain', 'Injured', interval '2 hours'),
  ('Theo', 'Banks', '61', 'Male', 'Headache', 'Sick', interval '100 minutes')
) patient (first_name, last_name, age, sex, complaint, kind, began),
  (select bubble_user_id from staff.people where first_name = 'Owen') owen,
  (select bubble_id from events where start_date <= now() order by start_date desc limit 1) today;

-- An imported chart names its patient by their legacy id.
insert into patients (bubble_id, first_last, first_name, last_name, age, dob, gender)
values ('1700000000001x000000000000000001', 'Ruth Okonjo', 'Ruth', 'Okonjo', 45, '1981-03-14', 'Female')
on conflict do nothing;
insert into charts (bubble_id, patient_record, search_name, chief_complaint, reference_event, intake_time, discharge_time,
  chart_status)
select '1700000000002x000000000000000001', '1700000000001x000000000000000001', 'ruth okonjo', 'Dehydration', bubble_id,
  start_date + interval '2 hours', start_date + interval '3 hours', 'completed'
from events where event_name = 'Orchard Cup' limit 1
on conflict do nothing;
