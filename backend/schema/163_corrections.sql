-- How corrections of a chart are worded, in its notes and in its log.

create function charting.treatment_in_words(given public.chart_treatments, zone text) returns text
language sql stable security definer set search_path = '' as $$
  select concat_ws(' ',
    coalesce(nullif(given.med_name, ''), nullif(given.otc_name, ''),
      (select name from public.treatment_types where key = given.treatment_type), given.treatment_type),
    nullif(given.med_dose, ''), nullif(given.med_dose_unit, ''), nullif(given.otc_dose, ''),
    'via ' || nullif(given.med_route, ''), 'in ' || nullif(given.med_location, ''),
    nullif(given.iv_gauge, ''), 'in ' || nullif(given.iv_site, ''),
    given.oxygen_lpm || ' L/min', 'by ' || nullif(given.oxygen_device, ''),
    given.suture_count || ' sutures', 'at ' || nullif(given.suture_location, ''),
    'at ' || public.clock_time(given.performed_at, zone)
  ) || coalesce(': ' || nullif(given.notes, ''), '')
$$;

-- Shortens a text for the chart's notes and its log.
create function charting.cut(words text) returns text language sql immutable set search_path = '' as $$
  select case when length(words) > 1000 then left(words, 1000) || '…' else words end
$$;

-- Adds a correction to the chart's notes if they have a sentence about this treatment, which is wrong from now on. `is_now`
-- is null if the treatment was deleted.
create function charting.correct_notes(was public.chart_treatments, is_now public.chart_treatments) returns void
language plpgsql security definer set search_path = '' as $$
declare
  zone constant text := (select public.event_zone(reference_event) from public.charts where id = was.chart_id);
  before constant text := charting.treatment_in_words(was, zone);
  after_ constant text := case when is_now.id is not null then charting.treatment_in_words(is_now, zone) end;
  performed_on constant date := coalesce(is_now.performed_at, was.performed_at) at time zone zone;
  today constant date := now() at time zone zone;
begin
  if was.is_noted and after_ is distinct from before then
    perform charting.add_to_notes(was.chart_id, concat('Correction', ' at ' || public.clock_time(now(), zone),
      case when today <> performed_on then ' on ' || to_char(today, 'Mon FMDD') end,
      ' by ' || (caller.person()).full_name, ': ', case when after_ is null then charting.cut(before)
        || ' was entered by mistake.' else charting.cut(after_) || ' (not ' || charting.cut(before) || ').' end));
  end if;
end $$;

-- What has changed in a record, for the log: "spo2 98 → 88".
create function charting.difference(was jsonb, is_now jsonb) returns text language sql immutable set search_path = '' as $$
  select left(string_agg(concat_ws(' → ', key || ' ' || coalesce(was ->> key, 'none'),
    case when is_now is not null then coalesce(is_now ->> key, 'none') end), ', ' order by key), 5000)
  from jsonb_object_keys(was) key
  where key not in ('id', 'chart_id') and was ->> key is distinct from is_now ->> key
$$;

-- Logs changes in facts about the patient, such as their name or allergies. An empty value becomes "not documented": "none"
-- would read as "no allergies".
create function charting.note_facts(was public.charts, is_now public.charts) returns void
language sql security definer set search_path = '' as $$
  select charting.note_step(is_now.id, fact || '_changed', concat(coalesce(charting.cut(nullif(before, '')),
    'not documented'), ' → ', coalesce(charting.cut(nullif(after_, '')), 'not documented')))
  from (values
    ('name', was.patient_record, is_now.patient_record),
    ('birth_date', was.patient_dob::text, is_now.patient_dob::text),
    ('age', was.patient_age, is_now.patient_age),
    ('allergies', was.allergies, is_now.allergies),
    ('triage', was.triage_level, is_now.triage_level),
    ('complaint', was.chief_complaint, is_now.chief_complaint),
    ('alert', was.is_alert::text, is_now.is_alert::text),
    ('capacity', was.decisional_capacity_bool::text, is_now.decisional_capacity_bool::text)
  ) facts (fact, before, after_)
  where coalesce(before, '') <> coalesce(after_, '')
$$;

-- Logs what the chart said before its disposition or the patient's transport was removed, replaced or corrected. A crew that
-- only gets another call sign corrects nothing.
create function charting.note_disposition(was public.charts, is_now public.charts) returns void
language sql security definer set search_path = '' as $$
  select charting.note_step(is_now.id, 'disposition_changed', charting.in_words(was))
  where was.disposition <> '' and was.met_by_unit is not distinct from is_now.met_by_unit
    and (was.disposition, was.disposition_at, was.disposition_last_seen_status, was.disposition_parties_notified,
      was.disposition_care_suggested, was.disposition_refusal_reason, was.disposition_narrative, was.transport_level,
      was.transport_unit_id, was.offsite_transport_agency, was.offsite_transport_destination)
    is distinct from (is_now.disposition, is_now.disposition_at, is_now.disposition_last_seen_status,
      is_now.disposition_parties_notified, is_now.disposition_care_suggested, is_now.disposition_refusal_reason,
      is_now.disposition_narrative, is_now.transport_level, is_now.transport_unit_id, is_now.offsite_transport_agency,
      is_now.offsite_transport_destination)
$$;
