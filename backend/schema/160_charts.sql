-- What happened to a patient.

-- Patients of imported charts, which name them by their legacy id.
create table public.patients (
  id uuid primary key default gen_random_uuid(),
  bubble_id text not null unique,
  first_last text,
  first_name text,
  last_name text,
  age integer,
  dob date,
  gender text,
  created_by text,
  created_at timestamptz not null default now()
);

create sequence public.medical_record_numbers start 100001;

-- People are named by their legacy ids, unless a column says that it holds an account's id.
create table public.charts (
  id uuid primary key default gen_random_uuid(),
  bubble_id text unique,
  -- The medical record number.
  slug text unique default 'MRN-' || nextval('public.medical_record_numbers'),

  -- The patient. The record is a name, or in imported charts the id of a patient.
  patient_record text,
  patient_first_name text,
  patient_last_name text,
  -- In lower case.
  search_name text,
  patient_age text,
  patient_dob date,
  patient_sex text,
  patient_type text,
  staff_department text,
  manager_notified boolean,
  minor boolean default false,
  allergies text,
  wristband_id text,
  unknown_descriptor text,
  identifying_marks text,
  unknown_pseudonym text,
  unknown_photo_url text,

  -- How they came to us.
  reference_event text,
  treatment_facility text,
  intake_time timestamptz,
  intake_provider text,
  intake_notes text,
  arrival_method text,
  arrival_staff_detail text,
  incident_type text,
  patient_category text,
  chief_complaint text,
  triage_level text default 'green',
  triage_tag text,
  is_alert boolean,
  is_fast_track boolean default false,
  fast_track_interventions text[],
  linked_unit text,
  linked_incident text,
  incident_record text,

  -- The care.
  patient_care_team text[] not null default '{}',
  zone_id text,
  seat_label text,
  field_report text,
  general_impression text,
  treatment_notes text,
  decisional_capacity_bool boolean,
  alcohol_involved boolean,
  drugs_on_board boolean,
  drug_names text[],
  drug_reported_by text,
  consult_requested boolean,
  transfer_requested boolean,
  transfer_requested_at timestamptz,
  transfer_reason text,
  transfer_notes text,

  -- How they left. Who decided it is an account.
  discharge_time timestamptz,
  disposition text,
  disposition_at timestamptz,
  disposition_set_by text,
  disposition_care_suggested text,
  disposition_refusal_reason text,
  disposition_last_seen_status text,
  disposition_narrative text,
  disposition_parties_notified text[],
  disposition_capacity_ack boolean,
  patient_deceased boolean,
  pending_transport boolean,
  pending_transport_at timestamptz,
  transport_level text,
  transport_unit_id text,
  offsite_transport_agency text,
  offsite_transport_destination text,
  destination_hospital text,

  -- The record itself. Who completed it or approved its deletion is an account.
  chart_status text default 'in_progress' check (chart_status in ('in_progress', 'completed')),
  chart_completed_at timestamptz,
  chart_completed_by text,
  chart_review_revision_requested boolean default false,
  is_deleted boolean default false,
  deletion_status text check (deletion_status in ('pending', 'approved', 'rejected')),
  deletion_requested_by text,
  deletion_requested_at timestamptz,
  deletion_approved_by text,
  deletion_approved_at timestamptz,
  raw_bubble_data jsonb,
  created_by text,
  created_at timestamptz not null default now()
);
create index on public.charts (reference_event, intake_time desc);
create index on public.charts (intake_time desc) where is_deleted is not true;
create index on public.charts using gin (patient_care_team);
create index on public.charts using gin (search_name extensions.gin_trgm_ops);

-- Whoever runs events, dispatches their units or checks charts sees all patients.
create function caller.oversees_patients() returns boolean language sql stable set search_path = '' as $$
  select user_level > 1 and (p_chart_auditing or p_event_ops or p_dispatch_console) from caller.person()
$$;

-- Whoever documents patients sees those of the events where they work, unless their shift was called off.
create function caller.patient_events() returns setof text
language sql stable security definer set search_path = '' as $$
  select s.event from caller.person() me join public.shifts s on s.provider = me.bubble_user_id
  where me.user_level > 1 and me.p_charting and s.status not in ('Unpublished', 'Pending', 'Cancelled', 'Empty')
    and s.event is not null
$$;

alter table public.charts enable row level security;
create policy "patients are seen by who cares for them" on public.charts for select to authenticated using (
  (select caller.oversees_patients()) or reference_event in (select caller.patient_events())
    or (select caller.is_staff()) and patient_care_team @> array[(select (caller.person()).bubble_user_id)]
);
create policy "who documents patients takes them in" on public.charts for insert to authenticated with check (
  (select (caller.person()).p_charting and caller.is_staff())
    and created_by = (select (caller.person()).bubble_user_id) and is_deleted is not true
);
create policy "who cares for patients documents them, who is in charge decides" on public.charts for update
  to authenticated using (
    (select (caller.person()).user_level >= 5 and caller.oversees_patients())
      or reference_event in (select caller.patient_events())
      or (select (caller.person()).p_charting and caller.is_staff())
        and patient_care_team @> array[(select (caller.person()).bubble_user_id)]
  );
revoke insert, delete, truncate on public.charts from authenticated;

-- The server numbers the charts, and only an import brings legacy data.
do $$ begin
  execute (
    select format('grant insert (%s) on public.charts to authenticated', string_agg(quote_ident(attname), ', '))
    from pg_attribute
    where attrelid = 'public.charts'::regclass and attnum > 0 and attname not in ('slug', 'raw_bubble_data')
  );
end $$;

-- Who made a chart, and its number, stay. A deletion that was asked for is decided from level 5 on.
create function public.keep_charts() returns trigger language plpgsql set search_path = '' as $$
declare
  changed text[] := array(
    select key from jsonb_each(to_jsonb(new)) where value is distinct from to_jsonb(old) -> key
  );
begin
  if current_user = 'authenticated' and (
    changed && '{id,bubble_id,slug,created_by,created_at,raw_bubble_data}'
    or changed && '{is_deleted,deletion_status,deletion_requested_by,deletion_requested_at,deletion_approved_by,deletion_approved_at}'
      and (caller.person()).user_level < 5
  ) then
    raise exception 'This part of a chart is not yours to change' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger keep_charts before update on public.charts for each row execute function public.keep_charts();

-- Everybody signs for themselves. Only an import names a patient by their id: that lets people see the patient.
create function public.sign_charts() returns trigger language plpgsql security definer set search_path = '' as $$
declare before public.charts := case when tg_op = 'UPDATE' then old end;
begin
  if new.patient_record is distinct from before.patient_record
    and exists (select from public.patients where bubble_id = new.patient_record) then
    raise exception 'A chart holds its patient''s name' using errcode = '42501';
  elsif length((to_jsonb(new) - 'raw_bubble_data')::text) > 500000 then
    raise exception 'This chart is too long' using errcode = '22001';
  end if;
  if new.chart_completed_by <> coalesce(before.chart_completed_by, '') then
    new.chart_completed_by := auth.uid();
  end if;
  if new.disposition_set_by <> coalesce(before.disposition_set_by, '') then
    new.disposition_set_by := auth.uid();
  end if;
  if new.deletion_approved_by <> coalesce(before.deletion_approved_by, '') then
    new.deletion_approved_by := auth.uid();
  end if;
  return new;
end $$;
create trigger sign_charts before insert or update on public.charts
  for each row when (current_user = 'authenticated') execute function public.sign_charts();

alter table public.patients enable row level security;
create policy "patients are seen with their charts" on public.patients for select to authenticated using (
  (select caller.oversees_patients()) or created_by = (select (caller.person()).bubble_user_id)
    or exists (select from public.charts where patient_record = patients.bubble_id)
);
create policy "who documents patients adds them" on public.patients for insert to authenticated with check (
  (select (caller.person()).p_charting and caller.is_staff()) and created_by = (select (caller.person()).bubble_user_id)
);
create index on public.charts (patient_record);
revoke update, delete, truncate on public.patients from authenticated;

alter publication supabase_realtime add table public.charts;
