-- The archive of the first charts. Nobody adds to it.

create table public.sv3_charts (
  bubble_id text primary key,
  legacy_id bigint,
  first_name text,
  last_name text,
  patient_name text,
  age integer,
  -- At midnight in UTC.
  dob timestamptz,
  gender text,
  patient_type text,
  patient_category text,
  event_id text,
  event_name text,
  venue_name text,
  treatment_area text,
  medical_unit_name text,
  chief_complaint text,
  general_impression text,
  narrative text,
  treatment_given text,
  treatment_comments text,
  otc_medication text,
  otc_dosage text,
  tag_color text,
  als_level_of_care text,
  under_the_influence boolean,
  arrival_method text,
  disposition text,
  admit boolean,
  refused_hospitalization boolean,
  refused_hospitalization_time timestamptz,
  refusal_witness_name text,
  has_refusal_signature boolean,
  intake_person_id text,
  intake_person_first_name text,
  intake_person_last_name text,
  intake_provider_name text,
  primary_caregiver_id text,
  cad_number text,
  company_department text,
  intake_time timestamptz,
  discharge_time timestamptz,
  updated_at timestamptz
);
create index on public.sv3_charts (intake_time desc nulls last);
create index on public.sv3_charts (event_id);
create index on public.sv3_charts (dob);

alter table public.sv3_charts enable row level security;
create policy "who checks charts reads the archive" on public.sv3_charts for select to authenticated
  using ((select user_level >= 3 and p_chart_auditing from caller.person()));
revoke insert, update, delete, truncate on public.sv3_charts from authenticated;
