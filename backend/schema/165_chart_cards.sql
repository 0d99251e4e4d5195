-- What lists, counters and boards show of each patient. Triggers write these cards, so that lists needn't read whole charts.
-- A new column must allow null, as existing cards don't have it. On your own machine, delete `.data` after you have added
-- one.

create table public.chart_cards (
  id uuid primary key references public.charts on delete cascade,
  bubble_id text,
  slug text,
  event_id text,
  patient_name text,
  search_name text,
  patient_age integer,
  patient_sex text,
  chief_complaint text,
  triage_level text,
  treatment_facility text,
  linked_unit text,
  -- The call that the patient came from.
  incident_id text,
  wristband_id text,
  intake_time timestamptz,
  discharge_time timestamptz,
  chart_status text not null,
  disposition text,
  deletion_status text,
  minor boolean not null,
  is_alert boolean,
  alcohol_involved boolean not null,
  is_fast_track boolean not null,
  consult_requested boolean not null,
  transfer_requested boolean not null,
  pending_transport boolean not null,
  revision_requested boolean not null,
  -- Types of treatments that a minor's guardian must agree to.
  trigger_treatments text[] not null,
  -- The consent that counts: status, expires_at, treatment, transport, completed_at; as `earlier` the answer before it.
  guardian jsonb,
  care_team text[] not null,
  created_by text,
  intake_provider text
);
create index on public.chart_cards (event_id, intake_time desc);
create index on public.chart_cards (intake_time desc nulls last, id);
create index on public.chart_cards (intake_time desc) where chart_status = 'in_progress';
create index on public.chart_cards using gin (care_team);
create index on public.chart_cards (incident_id);

-- Whoever dispatches, runs or staffs events or checks charts follows all patients, and so do seniors who document them.
create function caller.follows_patients() returns boolean language sql stable set search_path = '' as $$
  select p_chart_auditing or p_event_ops or p_dispatch_console or p_scheduling or user_level >= 5 and p_charting
  from caller.person()
$$;

-- Whoever documents patients follows those of the events where they work, unless their shift was called off.
create function caller.patient_events() returns setof text
language sql stable security definer set search_path = '' as $$
  select s.event from caller.person() me join public.shifts s on s.provider = me.bubble_user_id
  where me.p_charting and shift_life.is_on(s.status) and s.event is not null
$$;

create function caller.meets_patient(chart public.charts) returns boolean
language sql stable set search_path = '' as $$
  select caller.follows_patients() or chart.reference_event in (select caller.patient_events())
$$;

alter table public.chart_cards enable row level security;
create policy "cards are seen by who works with these patients" on public.chart_cards for select to authenticated
  using (
  (select caller.follows_patients()) or event_id in (select caller.patient_events())
    or (select caller.is_staff()) and care_team @> array[(select (caller.person()).bubble_user_id)]
);
revoke insert, update, delete, truncate on public.chart_cards from authenticated;

create function charting.time_in(text text) returns timestamptz language plpgsql stable set search_path = '' as $$
begin
  return text::timestamptz;
exception when others then
  return null;
end $$;

create function charting.consent_on_card(chart uuid) returns jsonb language sql stable set search_path = '' as $$
  select jsonb_strip_nulls(jsonb_build_object('status', coalesce(now_.status, 'pending'),
    'expires_at', now_.token_expires_at, 'treatment', now_.authorize_treatment, 'transport', now_.authorize_transport,
    'completed_at', now_.completed_at, 'earlier', (
      select jsonb_build_object('treatment', g.authorize_treatment, 'transport', g.authorize_transport,
        'completed_at', g.completed_at)
      from public.guardian_authorizations g
      where g.chart_id = chart and g.status = 'completed' and g.created_at < now_.created_at
      order by g.created_at desc limit 1
    )))
  from charting.consent_of(chart) now_ where now_.id is not null
$$;

-- Writes the cards of changed charts anew. Imported charts hold a patient's id in place of a name, and some have their
-- intake time only in `raw_bubble_data`.
create function charting.refresh_cards(changed uuid[]) returns void
language plpgsql security definer set search_path = '' as $$
begin
  -- If two requests change a chart at once, the second waits here and then sees what the first has written.
  perform from public.charts where id = any (changed) order by id for no key update;
  delete from public.chart_cards card using public.charts c
  where card.id = any (changed) and c.id = card.id and c.is_deleted;
  insert into public.chart_cards as card (id, bubble_id, slug, event_id, patient_name, search_name, patient_age,
    patient_sex, chief_complaint, triage_level, treatment_facility, linked_unit, incident_id, wristband_id, intake_time,
    discharge_time, chart_status, disposition, deletion_status, minor, is_alert, alcohol_involved, is_fast_track,
    consult_requested, transfer_requested, pending_transport, revision_requested, trigger_treatments, guardian, care_team,
    created_by, intake_provider)
  select c.id, c.bubble_id, c.slug, c.reference_event,
    case when c.patient_record ~ '^\d{13}x\d+$' then coalesce(nullif(trim(p.first_last), ''),
      nullif(trim(concat_ws(' ', p.first_name, p.last_name)), ''), nullif(trim(c.search_name), ''), 'Unknown patient')
      else c.patient_record end,
    c.search_name, coalesce(substring(c.patient_age from '^\s*(\d{1,3})')::integer, p.age),
    coalesce(nullif(c.patient_sex, ''), p.gender), c.chief_complaint, c.triage_level, c.treatment_facility,
      c.linked_unit,
    -- If a patient had two calls, their chart is linked to the one that goes on.
    coalesce((select i.id::text from public.cad_incidents i
      where i.id = caller.uuid_in(c.linked_incident) or i.bubble_id = c.linked_incident), c.incident_record,
      c.linked_incident), c.wristband_id,
    coalesce(c.intake_time, charting.time_in(c.raw_bubble_data ->> 'intake_time')), c.discharge_time,
    coalesce(c.chart_status, 'in_progress'), c.disposition, c.deletion_status, coalesce(c.minor, false), c.is_alert,
    coalesce(c.alcohol_involved, false), coalesce(c.is_fast_track, false), coalesce(c.consult_requested, false),
    coalesce(c.transfer_requested, false), coalesce(c.pending_transport, false),
    coalesce(c.chart_review_revision_requested, false),
    array(select distinct treatment_type from public.chart_treatments t where t.chart_id = c.id
      and treatment_type in ('iv_inserted', 'medication', 'oxygen', 'cpr', 'suture', 'other')
      -- On a fast track, "other" is minor first aid.
      and not (treatment_type = 'other' and coalesce(c.is_fast_track, false)) order by 1),
    charting.consent_on_card(c.id),
    c.patient_care_team, c.created_by, c.intake_provider
  from public.charts c
  left join public.patients p on p.bubble_id = c.patient_record
  where c.id = any (changed) and c.is_deleted is not true
  on conflict (id) do update set (bubble_id, slug, event_id, patient_name, search_name, patient_age, patient_sex,
    chief_complaint, triage_level, treatment_facility, linked_unit, incident_id, wristband_id, intake_time,
      discharge_time,
    chart_status, disposition, deletion_status, minor, is_alert, alcohol_involved, is_fast_track, consult_requested,
    transfer_requested, pending_transport, revision_requested, trigger_treatments, guardian, care_team, created_by,
    intake_provider) = row (excluded.bubble_id, excluded.slug, excluded.event_id, excluded.patient_name,
    excluded.search_name, excluded.patient_age, excluded.patient_sex, excluded.chief_complaint, excluded.triage_level,
    excluded.treatment_facility, excluded.linked_unit, excluded.incident_id, excluded.wristband_id,
      excluded.intake_time,
    excluded.discharge_time, excluded.chart_status, excluded.disposition, excluded.deletion_status, excluded.minor,
    excluded.is_alert, excluded.alcohol_involved, excluded.is_fast_track, excluded.consult_requested,
    excluded.transfer_requested, excluded.pending_transport, excluded.revision_requested, excluded.trigger_treatments,
    excluded.guardian, excluded.care_team, excluded.created_by, excluded.intake_provider)
  -- All lists hear of each card that is written, so only cards that have changed are.
  where card is distinct from excluded;
end $$;

alter publication supabase_realtime add table public.chart_cards;
alter table public.chart_cards replica identity full;

create function charting.short_time(at timestamptz) returns text language sql stable set search_path = '' as $$
  select to_char(at at time zone 'UTC', 'YYYY-MM-DD"T"HH24:MI:SS"Z"')
$$;

-- The cards of an event, as short as they can be. Of the care team, they tell only whether the caller is on it. The newest
-- intake comes first.
create function public.get_event_cards(p_event_id text) returns setof jsonb
language sql stable set search_path = '' as $$
  select jsonb_strip_nulls(jsonb_build_object(
    'id', id, 'name', patient_name, 'age', patient_age, 'sex', nullif(left(patient_sex, 1), ''),
    'complaint', nullif(chief_complaint, ''), 'triage', triage_level, 'tent', treatment_facility,
    'intake', charting.short_time(intake_time), 'discharged', charting.short_time(discharge_time),
    'completed', nullif(chart_status = 'completed', false), 'disposition', disposition, 'deletion', deletion_status,
    'minor', nullif(minor, false), 'alert', case when minor then is_alert end, 'alcohol', nullif(alcohol_involved,
      false),
    'fast_track', nullif(is_fast_track, false), 'consult', nullif(consult_requested, false),
    'transfer', nullif(transfer_requested, false), 'transport', nullif(pending_transport, false),
    'triggers', case when minor then nullif(trigger_treatments, '{}') end, 'guardian', guardian,
    'mine', nullif(care_team @> array[(select (caller.person()).bubble_user_id)], false)
  ))
  from public.chart_cards where event_id = p_event_id
  order by intake_time desc nulls last, id
$$;

create function public.get_event_chart_counts(p_event_id text)
returns table (tpc integer, cip integer, ptx integer, htx integer)
language sql stable set search_path = '' as $$
  select count(*)::integer,
    (count(*) filter (where chart_status = 'in_progress' and deletion_status is distinct from 'pending'))::integer,
    (count(*) filter (where pending_transport))::integer,
    (count(*) filter (where disposition = 'Transported to Hospital'))::integer
  from public.chart_cards where event_id = p_event_id
$$;
