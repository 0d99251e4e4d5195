-- A patient whom Maya, Owen and Grace care for now, and the talk about them.
with chart as (
  insert into charts (patient_record, patient_first_name, patient_last_name, search_name, patient_age, patient_sex,
    chief_complaint, incident_type, triage_level, patient_care_team, reference_event, intake_time, intake_provider,
      created_by)
  select 'Jordan Dale', 'Jordan', 'Dale', 'jordan dale', '34', 'Male', 'Heat exhaustion', 'Sick', 'yellow',
    array_agg(p.bubble_user_id), (select bubble_id from demo_events
      where start_date <= now() order by start_date desc limit 1),
    now() - interval '50 minutes', min(p.bubble_user_id), min(p.bubble_user_id)
  from staff.people p
  where p.email in ('maya@sentrova.test', 'owen@sentrova.test', 'grace@sentrova.test') and not staff.is_gone(p)
  having count(*) > 0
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
join chat_users u on u.email = who || '@sentrova.test';

-- Completes the charts of past demo events, which would otherwise stay on Maya's and Owen's lists for ever. Charts on which
-- people have worked stay open.
update charts set chart_status = 'completed', discharge_time = coalesce(discharge_time, now() - interval '10 minutes')
where chart_status = 'in_progress' and changed_at is null and created_at in (select begun_at from platform.demo_days)
  and reference_event in (select bubble_id from demo_events where end_date < now())
  and id not in (
    select chart_id from chart_vitals where entered_by is not null
    union select chart_id from chart_treatments where entered_by is not null
    union select chart_id from chart_injuries union select chart_id from chart_signatures
    union select chart_id from chart_native_attachments union select chart_id from protocol_sessions
    union select chart_id from guardian_authorizations where guardian_name is distinct from 'Joan Whitlock'
  );

-- The other patients of today's event. `team` lists the first names of those who care for them, beginning with the person
-- who did the intake.
with patient (first_name, last_name, age, sex, complaint, kind, triage, began, team, more) as (values
  ('Nina', 'Albers', 27, 'Female', 'Ankle sprain', 'Injured', 'green', 120, '{Owen}', '{"stayed": 25}'),
  ('Theo', 'Banks', 61, 'Male', 'Headache', 'Sick', 'green', 100, '{Owen}', '{"stayed": 25}'),
  ('Lena', 'Ortiz', 15, 'Female', 'Asthma attack', 'Sick', 'yellow', 35, '{Maya,Grace}', '{"is_alert": true}'),
  ('Sam', 'Whitlock', 16, 'Male', 'Laceration', 'Injured', 'green', 70, '{Grace}', '{"is_alert": true}'),
  ('Priya', 'Raman', 42, 'Female', 'Dehydration', 'Sick', 'green', 80, '{Maya,Owen}',
    '{"stayed": 60, "open": true, "allergies": "NKDA", "is_alert": true}'),
  ('Marcus', 'Feld', 58, 'Male', 'Chest pain', 'Sick', 'red', 25, '{Owen,Grace}', '{"pending_transport": true,
    "transport_level": "als", "offsite_transport_destination": "Queens General", "allergies": "Penicillin"}'),
  ('Dana', 'Kowalski', 33, 'Female', 'Back pain after a fall', 'Injured', 'yellow', 150, '{Maya}',
    '{"stayed": 45, "open": true,
    "chart_review_revision_requested": true, "intake_notes": "Fell from the third step of the grandstand."}'),
  ('Chris', 'Yoon', 24, 'Male', 'Blister', 'Injured', 'green', 60, '{Grace}', '{"stayed": 5, "is_fast_track": true,
    "fast_track_interventions": ["Blister Care"]}'),
  ('Test', 'Patient', 30, 'Unknown', 'Fatigue', 'Sick', 'green', 170, '{Maya}', '{"deletion_status": "pending"}'),
  ('Rosa', 'Lindgren', 71, 'Female', 'Fainting', 'Sick', 'yellow', 140, '{Owen}', '{"stayed": 50,
    "disposition": "Transported to Hospital", "transport_level": "bls", "destination_hospital": "Queens General",
    "offsite_transport_agency": "City EMS"}')
), told as (
  select patient.*, more::jsonb as facts, now() - make_interval(mins => began) as intake,
    array(select bubble_user_id from unnest(team::text[]) with ordinality named (name, place)
      join staff.people p on p.email = lower(named.name) || '@sentrova.test' and not staff.is_gone(p)
      order by place) as care_team
  from patient
)
insert into charts (patient_record, patient_first_name, patient_last_name, search_name, patient_age, patient_sex,
  chief_complaint, incident_type, patient_category, triage_level, minor, reference_event, treatment_facility,
    intake_time,
  patient_care_team, intake_provider, created_by, arrival_method, is_alert, allergies, intake_notes, is_fast_track,
  fast_track_interventions, pending_transport, pending_transport_at, transport_level, offsite_transport_agency,
  offsite_transport_destination, destination_hospital, discharge_time, disposition, disposition_at, chart_status,
  chart_completed_at, chart_review_revision_requested, deletion_status, deletion_requested_by, deletion_requested_at)
select first_name || ' ' || last_name, first_name, last_name, lower(first_name || ' ' || last_name), age, sex,
  complaint, kind,
  kind, triage, age < 18, event.bubble_id, event.bubble_id || '-' || case when triage = 'green' then 1 else 3 end,
    intake,
  care_team, care_team[1], care_team[1], 'Walk-in', fact.is_alert, fact.allergies, fact.intake_notes,
  coalesce(fact.is_fast_track, false), fact.fast_track_interventions, fact.pending_transport,
  case when fact.pending_transport then now() - interval '10 minutes' end, fact.transport_level,
    fact.offsite_transport_agency,
  fact.offsite_transport_destination, fact.destination_hospital, discharged, ending, discharged,
  case when discharged is null or facts ? 'open' then 'in_progress' else 'completed' end,
  case when not facts ? 'open' then discharged end, coalesce(fact.chart_review_revision_requested, false),
  fact.deletion_status, case when facts ? 'deletion_status' then care_team[1] end,
  case when facts ? 'deletion_status' then now() - interval '30 minutes' end
from told, jsonb_populate_record(null::charts, facts) fact,
  lateral (select intake + make_interval(mins => (facts ->> 'stayed')::integer) as discharged) stay,
  lateral (select case when discharged is not null then coalesce(fact.disposition,
    'Treated & Released') end as ending) left_as,
  (select bubble_id from demo_events where start_date <= now() order by start_date desc limit 1) event
where care_team <> '{}';

-- One chart was imported while the event runs. It names its patient by their legacy id, and only the imported data tell the
-- time of the intake.
insert into patients (bubble_id, first_last, first_name, last_name, age, dob, gender)
values ('1700000000001x000000000000000002', 'Omar Haddad', 'Omar', 'Haddad', 38, '1988-02-09', 'Male')
on conflict do nothing;
insert into charts (bubble_id, patient_record, search_name, chief_complaint, incident_type, reference_event,
  patient_care_team,
  created_by, raw_bubble_data)
select platform.todays_event(99), '1700000000001x000000000000000002', 'omar haddad', 'Knee injury', 'Injured',
  event.bubble_id,
  array[owen.bubble_user_id], owen.bubble_user_id, jsonb_build_object('intake_time', now() - interval '90 minutes')
from (select bubble_id from demo_events where start_date <= now() order by start_date desc limit 1) event,
  staff.people owen where owen.email = 'owen@sentrova.test' and not staff.is_gone(owen);

-- Vital signs and treatments of today's patients.
insert into chart_vitals (chart_id, recorded_at, systolic_bp, diastolic_bp, heart_rate, resp_rate, spo2, temperature)
select c.id, c.intake_time + make_interval(mins => after), systolic, diastolic, heart, breaths, oxygen, temperature
from (values
  ('Jordan Dale', 5, 104, 66, 118, 22, 97, 101.8), ('Jordan Dale', 30, 112, 70, 96, 18, 98, 100.2),
  ('Lena Ortiz', 3, 108, 68, 124, 28, 93, 98.4), ('Sam Whitlock', 6, 118, 74, 84, 16, 99, 98.6),
  ('Priya Raman', 5, 98, 60, 108, 18, 98, 99.1), ('Priya Raman', 45, 114, 72, 82, 16, 99, 98.5),
  ('Marcus Feld', 2, 168, 98, 104, 22, 94, 98.2), ('Rosa Lindgren', 4, 92, 54, 58, 16, 97, 97.9),
  ('Dana Kowalski', 8, 126, 80, 88, 16, 99, 98.6)
) measured (patient, after, systolic, diastolic, heart, breaths, oxygen, temperature)
join charts c on c.patient_record = patient and c.created_at = now();

insert into chart_treatments (chart_id, performed_at, performed_by, treatment_type, iv_gauge, iv_site, med_name,
  med_dose,
  med_dose_unit, med_route, oxygen_lpm, oxygen_device, otc_name, otc_dose, notes)
select c.id, c.intake_time + make_interval(mins => after), p.auth_user_id, done.treatment_type, done.iv_gauge,
  done.iv_site,
  done.med_name, done.med_dose, done.med_dose_unit, done.med_route, done.oxygen_lpm, done.oxygen_device, done.otc_name,
  done.otc_dose, done.notes
from (values
  ('Jordan Dale', 8, 'Owen', '{"treatment_type": "iv_inserted", "iv_gauge": "18g", "iv_site": "Left AC"}'),
  ('Jordan Dale', 10, 'Owen',
    '{"treatment_type": "medication", "med_name": "Normal Saline (0.9% NS)", "med_dose": "1000",
    "med_dose_unit": "mL", "med_route": "IV"}'),
  ('Lena Ortiz', 4, 'Grace', '{"treatment_type": "oxygen", "oxygen_lpm": 4, "oxygen_device": "Nasal Cannula"}'),
  ('Priya Raman', 10, 'Maya',
    '{"treatment_type": "otc", "otc_name": "Electrolyte Solution (Oral Rehydration)", "otc_dose": "500 mL"}'),
  ('Marcus Feld', 4, 'Owen',
    '{"treatment_type": "medication", "med_name": "Aspirin", "med_dose": "324", "med_dose_unit": "mg",
    "med_route": "PO"}'),
  ('Chris Yoon', 0, 'Grace', '{"treatment_type": "other", "notes": "Blister Care"}'),
  ('Sam Whitlock', 10, 'Grace', '{"treatment_type": "wound_care", "notes": "Left forearm, 3 cm, dressed."}')
) given (patient, after, who, facts)
join charts c on c.patient_record = patient and c.created_at = now()
join staff.people p on p.email = lower(who) || '@sentrova.test' and not staff.is_gone(p),
  lateral jsonb_populate_record(null::chart_treatments, facts::jsonb) done;

-- Sam's mother has agreed to what was done, and Grace has told her how he is.
with consent as (
  insert into guardian_authorizations (chart_id, guardian_name, guardian_phone, guardian_relationship, sms_sent_at,
    authorize_treatment,
    authorize_transport, completed_at, status, completion_method)
  select id, 'Joan Whitlock', '2125550177', 'Parent', now() - interval '60 minutes', true, true,
    now() - interval '55 minutes',
    'completed', 'web'
  from charts where patient_record = 'Sam Whitlock' and created_at = now()
  returning chart_id
), thread as (
  insert into threads (type, chart_id, name, created_by, created_at, updated_at)
  select 'chart_guardian', chart_id::text, 'Guardian — Joan Whitlock', u.id, now() - interval '55 minutes',
    now() - interval '15 minutes'
  from consent, chat_users u where u.email = 'grace@sentrova.test'
  returning id, chart_id
), joined as (
  insert into thread_members (thread_id, user_id)
  select thread.id, u.id from thread join charts c on c.id::text = thread.chart_id
  join chat_users u on u.bubble_user_id = any (c.patient_care_team)
), said as (
  insert into messages (thread_id, sender_id, text, created_at)
  select thread.id, u.id, 'The cut is clean and dressed. Sam can be picked up at the main tent.',
    now() - interval '15 minutes'
  from thread, chat_users u where u.email = 'grace@sentrova.test'
  returning id
)
insert into chat.announced_messages (message_id, phone) select id, '+12125550177' from said;

-- An imported chart names its patient by their legacy id.
insert into patients (bubble_id, first_last, first_name, last_name, age, dob, gender)
values ('1700000000001x000000000000000001', 'Ruth Okonjo', 'Ruth', 'Okonjo', 45, '1981-03-14', 'Female')
on conflict do nothing;
insert into charts (bubble_id, patient_record, search_name, chief_complaint, reference_event, intake_time,
  discharge_time,
  chart_status)
select '1700000000002x000000000000000001', '1700000000001x000000000000000001', 'ruth okonjo', 'Dehydration', bubble_id,
  start_date + interval '2 hours', start_date + interval '3 hours', 'completed'
from demo_events where event_name = 'Orchard Cup' limit 1
on conflict do nothing;

-- Charts of an older system, which can only be read.
insert into sv3_charts (bubble_id, legacy_id, first_name, last_name, patient_name, age, dob, gender, patient_type,
  patient_category,
  event_name, venue_name, treatment_area, chief_complaint, narrative, treatment_given, tag_color, disposition,
    intake_provider_name,
  intake_time, discharge_time, refused_hospitalization, refusal_witness_name, has_refusal_signature)
values
  ('1500000000001x000000000000000001', 4711, 'Walter', 'Quinn', 'Walter Quinn', 52, '1966-04-02', 'Male', 'Guest',
    'Sick',
    'Harvest Concert 2018', 'Lantern Park Bandshell', 'Main Tent', 'Chest pain', 'Pain for an hour, gone after rest.',
    'Aspirin, ECG', 'yellow', 'Refused transport', 'Owen Reid', '2018-09-15 20:10Z', '2018-09-15 21:00Z', true,
      'Iris Calloway', true),
  ('1500000000002x000000000000000001', 4712, 'Mia', 'Santos', 'Mia Santos', 19, '1999-11-23', 'Female', 'Guest',
    'Injured',
    'Harvest Concert 2018', 'Lantern Park Bandshell', 'Main Tent', 'Ankle sprain', null, 'Ice, elastic wrap', 'green',
    'Treated & Released', 'Owen Reid', '2018-09-15 21:30Z', '2018-09-15 21:50Z', false, null, false)
on conflict do nothing;
