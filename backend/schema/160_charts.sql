-- Charts: what happened to each patient.

-- What only charts use.
create schema charting;

-- Patients' names as searches compare them: "lukasz" finds Łukasz, and "unknown" finds patients without a name.
create function charting.searched(search_name text) returns text language sql immutable parallel safe as $$
  select staff.plain(coalesce(nullif(search_name, ''), 'unknown'))
$$;

-- Patients whom crews have met in the field, and those of imported charts, which name them by their legacy id.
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
  created_at timestamptz not null default now(),
  -- A chart may name its patient by this id, so it must not look like a name.
  constraint "a patient's id is made by a machine" check (bubble_id ~ '^(native_)?\d{13}'),
  constraint "a patient is short" check (length(concat(bubble_id, first_last, first_name, last_name, gender)) <= 2000)
);

create sequence public.medical_record_numbers start 100001;

-- People are named by their legacy ids, unless a column says that it holds an account's id.
create table public.charts (
  id uuid primary key default gen_random_uuid(),
  bubble_id text unique,
  -- The medical record number.
  slug text unique default 'MRN-' || nextval('public.medical_record_numbers'),

  -- The patient. `patient_record` is their name, or in imported charts their legacy id.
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

  -- How the patient came to us.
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
  -- The call sign of the crew that met the patient in the field. No form writes it.
  met_by_unit text,

  -- How the patient was cared for.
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

  -- How the patient left. `disposition_set_by` is an account's id.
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

  -- The state of the chart itself. `chart_completed_by` and `deletion_approved_by` are accounts' ids.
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
  -- The account that last approved or rejected the chart's deletion.
  deletion_decided_by uuid,
  raw_bubble_data jsonb,
  created_by text,
  created_at timestamptz not null default now(),
  changed_at timestamptz,

  -- Conversations and hand-offs find a chart by either of its ids. So a chart's legacy id must not be another chart's own
  -- id.
  constraint "a legacy id is no chart's own id" check (caller.uuid_in(bubble_id) is null),
  constraint "lists show short texts" check (length(concat(patient_record, search_name, patient_age, patient_sex,
    chief_complaint, triage_level, treatment_facility, linked_unit, linked_incident, incident_record, wristband_id,
    disposition, intake_provider)) <= 5000),
  constraint "phones can read its times" check (
    least(intake_time, discharge_time, disposition_at, pending_transport_at, transfer_requested_at) >= '1900-01-01Z'
    and greatest(intake_time, discharge_time, disposition_at, pending_transport_at, transfer_requested_at)
      < '2200-01-01Z' and patient_dob between '1850-01-01' and '2200-01-01'
  )
);
create index on public.charts (reference_event, intake_time desc);
create index on public.charts (intake_time desc nulls last) where is_deleted is not true;
create index on public.charts (created_by, intake_time desc nulls last);
create index on public.charts (incident_record);
create index on public.charts (patient_record);
create index on public.charts (met_by_unit, reference_event) where discharge_time is null;
create index on public.charts (patient_dob) where patient_dob is not null;
create index on public.charts using gin (patient_care_team);
create index on public.charts using gin (charting.searched(search_name) extensions.gin_trgm_ops);
create index on public.charts using gin (slug extensions.gin_trgm_ops);
-- A band on two wrists would mix up two patients.
create unique index "one patient for each wristband" on public.charts (reference_event, wristband_id)
  where discharge_time is null and is_deleted is not true;

-- Whoever checks charts reads them all, and so do seniors who document patients.
create function caller.reads_all_charts() returns boolean language sql stable set search_path = '' as $$
  select p_chart_auditing or user_level >= 5 and p_charting from caller.person()
$$;

-- The charts of patients whom the caller's unit has met and who haven't been discharged: one of its crew began the chart.
-- Dispatchers can put themselves on any unit, so the caller must also have the right to document patients.
create function caller.unit_charts() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select c.id
  from caller.person() me
  left join public.shifts s on s.provider = me.bubble_user_id and s.clock_in is not null and s.clock_out is null
  join public.cad_units u on me.p_charting and case
    when s.id is not null then dispatch.is_on(u, s, me) and not dispatch.is_relieved(u, s)
    -- A crew member who hasn't checked in anywhere may still be out with their unit, once their shift there has begun.
    when me.bubble_user_id in (u.crew_1, u.crew_2) then not exists (
      select from jsonb_path_query(u.crew_data, '$[*]') due
      where due ->> 'bubble_user_id' = me.bubble_user_id and (due ->> 'shift_start')::timestamptz > now()
    ) end
  join public.charts c on c.reference_event = u.event_id and c.met_by_unit = u.unit_id_searchable
  where c.discharge_time is null
$$;

-- Whether the caller decides on this chart's deletion. Everybody from level 5 does, and still sees the chart afterwards if
-- they have decided on it.
create function caller.decides_on(chart public.charts) returns boolean language sql stable set search_path = '' as $$
  select (chart.deletion_status = 'pending' or chart.deletion_decided_by = auth.uid())
    and (caller.person()).user_level >= 5
$$;

alter table public.charts enable row level security;
create policy "a chart is read by its care team and by who checks charts" on public.charts for select to authenticated
  using (
  (select caller.reads_all_charts())
    or (select caller.is_staff()) and patient_care_team @> array[(select (caller.person()).bubble_user_id)]
    or id in (select caller.unit_charts())
    or deletion_status is not null and caller.decides_on(charts)
);
create policy "who documents patients takes them in" on public.charts for insert to authenticated with check (
  (select (caller.person()).p_charting) and created_by = (select (caller.person()).bubble_user_id)
);
-- The triggers check what each reader may change.
create policy "who reads a chart may change it" on public.charts for update to authenticated using (
  (select caller.reads_all_charts())
    or (select caller.is_staff()) and patient_care_team @> array[(select (caller.person()).bubble_user_id)]
    or id in (select caller.unit_charts())
    or deletion_status is not null and caller.decides_on(charts)
);
revoke insert, delete, truncate on public.charts from authenticated;

-- Phones fill nearly all columns of a new chart. But the server numbers charts and knows who met the patient, and only an
-- import brings legacy data.
do $$ begin
  execute (
    select format('grant insert (%s) on public.charts to authenticated', string_agg(quote_ident(attname), ', '))
    from pg_attribute
    where attrelid = 'public.charts'::regclass and attnum > 0 and attname not in ('slug', 'met_by_unit', 'raw_bubble_data',
      'changed_at')
  );
end $$;

-- Whether the caller writes this patient's documentation.
create function caller.treats(chart public.charts) returns boolean
language sql stable security definer set search_path = '' as $$
  select coalesce(
    me.p_charting and (
      me.user_level >= 5 or me.bubble_user_id = any (chart.patient_care_team)
      or chart.id in (select caller.unit_charts())
    ), false)
  from caller.person() me
$$;

-- Whether the patient is a minor by their date of birth, or else by the age that somebody gave or guessed. A baby's age is
-- 0.
create function charting.is_minor(chart public.charts) returns boolean language sql stable set search_path = '' as $$
  select coalesce(date_part('year', age(current_date, chart.patient_dob)),
    substring(chart.patient_age from '^\s*(\d{1,3})')::integer) between 0 and 17
$$;

-- What phones may change in a chart. What each change brings with it, whoever makes it, stands in the life of a chart
-- (`169_chart_life.sql`).

create function charting.begin_chart(new public.charts) returns public.charts
language plpgsql set search_path = '' as $$
begin
  new.created_at := now();
  new.chart_status := 'in_progress';
  new.chart_completed_at := null;
  new.chart_completed_by := null;
  new.chart_review_revision_requested := false;
  new.is_deleted := false;
  new.deletion_status := null;
  new.deletion_requested_by := null;
  new.deletion_requested_at := null;
  new.deletion_approved_by := null;
  new.deletion_approved_at := null;
  new.deletion_decided_by := null;
  new.minor := new.minor is true or charting.is_minor(new) is true;
  -- Everybody on the care team hears about the patient, so it must not name people who are gone.
  new.patient_care_team := array(
    select p.bubble_user_id from staff.people p
    where p.bubble_user_id = any (new.patient_care_team) and not staff.is_gone(p)
  );
  return new;
end $$;

-- Phones can't write in a completed chart until somebody opens it again.
create function charting.keep_chart(old public.charts, new public.charts) returns public.charts
language plpgsql set search_path = '' as $$
declare
  status constant text[] := '{chart_status,chart_completed_at,chart_completed_by}';
  deletion constant text[] :=
    '{is_deleted,deletion_status,deletion_requested_by,deletion_requested_at,deletion_approved_by,deletion_approved_at}';
  changed text[];
begin
  new.chart_status := coalesce(new.chart_status, old.chart_status);
  changed := array(select key from jsonb_each(to_jsonb(new)) where value is distinct from to_jsonb(old) -> key);
  if changed && '{id,bubble_id,slug,created_by,created_at,raw_bubble_data,is_fast_track,patient_care_team,met_by_unit,
    chart_review_revision_requested,deletion_decided_by}' then
    raise exception 'You can''t change this part of a chart' using errcode = '42501';
  end if;
  if not changed <@ (status || deletion) then
    perform caller.must(caller.treats(old));
    if old.is_deleted then
      raise exception 'This chart was deleted';
    elsif old.chart_status = 'completed' then
      raise exception 'This chart is completed. Re-open it to change it.';
    end if;
  end if;
  -- If somebody corrects the age, a date of birth that gives another age is removed.
  if changed && '{patient_age}' and not changed && '{patient_dob}' and new.patient_age ~ '^\d{1,3}$'
    and date_part('year', age(current_date, new.patient_dob)) <> new.patient_age::integer then
    new.patient_dob := null;
  end if;
  if changed && '{patient_dob,patient_age,minor}' then
    new.minor := case when changed && '{minor}' then charting.is_minor(new) is true or new.minor
      else coalesce(charting.is_minor(new), new.minor) end;
  end if;

  if new.chart_status is not distinct from old.chart_status then
    new.chart_completed_at := old.chart_completed_at;
    new.chart_completed_by := old.chart_completed_by;
  elsif new.chart_status = 'completed' then
    perform caller.must(caller.treats(old));
    new.chart_completed_at := now();
  else
    perform caller.must(caller.treats(old) or caller.reads_all_charts());
  end if;
  if changed && deletion then
    perform caller.must((caller.person()).user_level >= 5);
    new := charting.decide_deletion(old, new);
  end if;
  return new;
end $$;

-- Tells the person who asked for a chart's deletion why it is still there: "Elena Brooks wants to keep chart MRN-100026".
create function charting.tell_not_deleted(asked public.charts, does text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform public.add_app_notifications(array[asked.deletion_requested_by], 'chart_review', 'Chart not deleted',
    concat_ws(' ', (caller.person()).full_name, does, 'chart', asked.slug),
    jsonb_build_object('chartId', asked.id, 'initialTab', 'actions'));
end $$;

create function charting.decide_deletion(before public.charts, decided public.charts) returns public.charts
language plpgsql set search_path = '' as $$
declare is_new constant boolean := decided.deletion_status is distinct from before.deletion_status;
begin
  if is_new and (before.deletion_status = 'pending' and decided.deletion_status in ('approved', 'rejected'))
    is not true then
    raise exception 'This deletion request is closed. Pull to refresh.';
  elsif is_new and decided.deletion_status = 'approved'
    and before.deletion_requested_by = (caller.person()).bubble_user_id then
    raise exception 'You can''t approve your own deletion request.';
  end if;
  if is_new and decided.deletion_status = 'rejected' then
    perform charting.tell_not_deleted(before, 'wants to keep');
  end if;
  decided.is_deleted := case when is_new then decided.deletion_status = 'approved' else before.is_deleted end;
  decided.deletion_requested_by := case when decided.is_deleted then before.deletion_requested_by end;
  decided.deletion_requested_at := case when decided.is_deleted then before.deletion_requested_at end;
  decided.deletion_approved_by := case when is_new and decided.is_deleted then auth.uid()::text
    else before.deletion_approved_by end;
  decided.deletion_approved_at := case when is_new and decided.is_deleted then now()
    else before.deletion_approved_at end;
  decided.deletion_decided_by := case when is_new then auth.uid() else before.deletion_decided_by end;
  return decided;
end $$;

-- Everybody signs for themselves. Only an import names a patient by their id, since people may see the patients whom their
-- charts name.
create function charting.sign_chart(before public.charts, new public.charts) returns public.charts
language plpgsql set search_path = '' as $$
begin
  if new.patient_record is distinct from before.patient_record
    and exists (select from public.patients where bubble_id = new.patient_record) then
    raise exception 'A chart holds its patient''s name' using errcode = '42501';
  elsif new.patient_dob > current_date + 1 and new.patient_dob is distinct from before.patient_dob then
    raise exception 'This date of birth is in the future';
  end if;
  -- A phone's clock may be ahead, but no patient has come in the future.
  if new.intake_time is distinct from before.intake_time then
    new.intake_time := least(new.intake_time, now());
  end if;
  -- Some lists name a call by its legacy id, but charts keep the call's own id.
  if new.linked_incident is distinct from before.linked_incident then
    new.linked_incident := coalesce(
      (select id::text from public.cad_incidents where bubble_id = new.linked_incident), new.linked_incident);
  end if;
  if (new.disposition, new.disposition_set_by) is distinct from (before.disposition, before.disposition_set_by) then
    new.disposition_set_by := case when new.disposition <> '' then auth.uid() end;
  end if;
  return charting.time_disposition(before, new);
end $$;

-- The time at which a patient's care ended. Only the release of a treated patient may be planned ahead. All other times in
-- the future are set to now, since they come from a phone whose clock is ahead. That is also so for a release that is only a
-- few minutes ahead, unless somebody has picked its time: picked times are whole minutes.
create function charting.time_of_end(p_time timestamptz, p_disposition text) returns timestamptz
language sql stable set search_path = '' as $$
  select case
    when p_disposition = 'Treated & Released'
      and (p_time = date_trunc('minute', p_time) or p_time > now() + interval '6 minutes') then p_time
    when p_time > now() then now()
    else p_time
  end
$$;

create function charting.time_disposition(before public.charts, new public.charts) returns public.charts
language plpgsql set search_path = '' as $$
begin
  -- Phones send `disposition_at` along with the details of a transport. A patient whose care had ended in another way before
  -- keeps that time.
  if nullif(before.disposition, '') <> 'Transported to Hospital' and new.disposition = before.disposition
    and new.discharge_time is not distinct from before.discharge_time then
    new.disposition_at := before.disposition_at;
  else
    if new.disposition_at is distinct from before.disposition_at then
      new.disposition_at := charting.time_of_end(new.disposition_at, new.disposition);
    end if;
    if new.discharge_time is distinct from before.discharge_time then
      new.discharge_time := charting.time_of_end(new.discharge_time, new.disposition);
    end if;
  end if;
  return new;
end $$;

create function charting.guard_chart() returns trigger language plpgsql security definer set search_path = '' as $$
declare before public.charts := case when tg_op = 'UPDATE' then old end;
begin
  new := case when tg_op = 'INSERT' then charting.begin_chart(new) else charting.keep_chart(old, new) end;
  return charting.sign_chart(before, new);
end $$;
-- Triggers run in the order of their names: `guard` comes before `live`.
create trigger guard before insert or update on public.charts
  for each row when (current_user = 'authenticated') execute function charting.guard_chart();

alter table public.patients enable row level security;
create policy "patients are seen with their charts" on public.patients for select to authenticated using (
  (select caller.reads_all_charts()) or created_by = (select (caller.person()).bubble_user_id)
    or exists (select from public.charts where patient_record = patients.bubble_id)
);
create policy "who documents patients adds them" on public.patients for insert to authenticated with check (
  (select (caller.person()).p_charting) and created_by = (select (caller.person()).bubble_user_id)
);
revoke update, delete, truncate on public.patients from authenticated;

alter publication supabase_realtime add table public.charts;
