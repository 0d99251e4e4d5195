-- 200,000 patients. At a festival, each crew has ten times as many. Every other chart was imported.
set session_replication_role = replica;

create table growth.patients as
with treated as (
  select s.event_id, s.starts, s.tent, s.unit, is_running, p.bubble_user_id as provider, p.auth_user_id as account,
    growth.number_below(470) as after
  from growth.shifts s join staff.people p on p.id = s.person and p.p_charting
  join growth.events e on e.number = s.event, generate_series(1, case when is_festival then 10 else 1 end)
  where s.status in ('Completed', 'In Progress')
  order by random() limit growth.part_of(200000)
), arrived as (
  select *, least(now(), starts + interval '1 minute' * after) as arrived from treated
)
select gen_random_uuid() as id, row_number() over () as number, event_id, tent, unit, provider, account, arrived,
  arrived + interval '40 minutes' as left_at,
  is_running and arrived > now() - interval '6 hours' or row_number() over () % 500 = 0 as is_open,
  growth.one_of('Alma', 'Boris', 'Carla', 'Dean', 'Edda', 'Frank', 'Gwen', 'Hal', 'Iris', 'Joel', 'Kay', 'Lars', 'Maud',
    'Ned', 'Olga', 'Paul', 'Rita', 'Seth', 'Tess', 'Vic') as first_name,
  growth.one_of('Arden', 'Bloom', 'Crane', 'Drake', 'Ellis', 'Frost', 'Gale', 'Hardy', 'Irwin', 'Keane', 'Lowe',
    'Marsh', 'North', 'Olsen', 'Price', 'Reeve', 'Stone', 'Thorne', 'Vance', 'West')
    || growth.one_of('', 'er', 'man', 'son', 'ley', 'ton', 'by') as last_name,
  growth.number_below(90) as age,
  growth.one_of('Headache', 'Blister', 'Sprained ankle', 'Dehydration', 'Laceration', 'Allergic reaction', 'Chest pain',
    'Intoxication', 'Abrasion', 'Fainting') as complaint
from arrived;

insert into public.patients (bubble_id, first_last, first_name, last_name, age, gender, created_by, created_at)
select growth.legacy_id(6, number), first_name || ' ' || last_name, first_name, last_name, age, 'Female', provider,
  arrived
from growth.patients where number % 2 = 0;

insert into public.charts (id, bubble_id, patient_record, patient_first_name, patient_last_name, search_name,
  patient_age, patient_dob, patient_sex, minor, reference_event, treatment_facility, intake_time, intake_provider,
  arrival_method, incident_type, patient_category, chief_complaint, triage_level, is_fast_track, met_by_unit,
  patient_care_team, field_report, treatment_notes, discharge_time, disposition, disposition_at, chart_status,
  chart_completed_at, raw_bubble_data, created_by, created_at)
select id, case when is_imported then growth.legacy_id(7, number) end,
  case when is_imported then growth.legacy_id(6, number) else first_name || ' ' || last_name end, first_name, last_name,
  lower(first_name || ' ' || last_name), age, current_date - 365 * age - number::integer % 365, 'Female', age < 18,
  event_id, tent, arrived, provider, 'Walk-in', 'Sick', 'Sick', complaint,
  growth.one_of('green', 'green', 'yellow', 'red'), number % 3 = 0, case when number % 5 = 0 then 'MEDIC 1' end,
  array[provider], repeat('Found sitting on a bench near the gate, alert and oriented. ', 6),
  repeat('Rested in the shade and drank water. ', 8), over_at,
  case when not is_open then 'Treated & Released' end, over_at,
  case when is_open then 'in_progress' else 'completed' end, over_at, case when is_imported then
    jsonb_build_object('intake_time', arrived, 'notes', repeat('As told by the patient. ', 20)) end,
  provider, arrived
from growth.patients,
  lateral (select number % 2 = 0 as is_imported, case when not is_open then left_at end as over_at) fact;

insert into public.chart_vitals (chart_id, recorded_at, recorded_by, entered_by, systolic_bp, diastolic_bp, heart_rate,
  spo2)
select id, arrived + round * interval '9 minutes', account, account, 120, 80, 70, 98
from growth.patients, generate_series(1, 2) round;

insert into public.chart_treatments (chart_id, performed_at, performed_by, entered_by, treatment_type, otc_name,
  otc_dose, notes)
select id, arrived + interval '12 minutes', account, account, growth.one_of('otc', 'wound_care', 'oxygen', 'other'),
  'Water', '500 mL', case when number % 400 > 0 then 'Tolerated well.' end
from growth.patients;

insert into public.chart_injuries (chart_id, body_side, body_region, injury_type, entered_by)
select id, 'front', 'knee', 'Abrasion', account from growth.patients where number % 3 = 0;

insert into public.chart_signatures (chart_id, sig_type, signer_name, signature_data, statement, signed_at, entered_by)
select id, kind, first_name, 'data:image/png;base64,' || repeat(md5(number::text), 60), 'I agree.', left_at, account
from growth.patients, unnest('{patient,witness}'::text[]) kind where number % 4 = 0;

insert into public.chart_completion_log (chart_id, action, actor_id, created_at)
select id, 'completed', account, left_at from growth.patients;

insert into public.guardian_authorizations (chart_id, guardian_name, guardian_relationship, authorize_treatment,
  authorize_transport, completed_at, status, completion_method, created_at)
select id, 'A parent', 'Mother', true, true, left_at, 'completed', 'verbal', left_at
from growth.patients where age < 18 and number % 2 = 0;

do $$ begin
  for start in 1 .. growth.part_of(200000) by 5000 loop
    perform charting.refresh_cards(array(select id from growth.patients where number between start and start + 4999));
  end loop;
end $$;

-- Charts of an older system.
insert into public.sv3_charts (bubble_id, first_name, last_name, patient_name, age, dob, event_id, event_name,
  chief_complaint, intake_time, narrative)
select growth.legacy_id(8, number), first_name, last_name, first_name || ' ' || last_name, age,
  date_trunc('day', arrived) - age * interval '1 year', event_id, 'An early event', complaint,
  arrived - interval '5 years', repeat('Rested. ', 30)
from growth.patients where number % 4 = 0;
