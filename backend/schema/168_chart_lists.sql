-- Lists of charts that tell more than the patients' cards.

-- The open charts of patients whom the caller has taken in, at any event. This list and the next leave out charts that
-- somebody wants deleted.
create function public.get_my_open_charts()
returns table (id uuid, patient_name text, patient_age integer, patient_sex text, chief_complaint text, triage_level text,
  intake_time timestamptz, revision_requested boolean, on_care_team boolean, event_id text, event_name text,
  event_start timestamptz, venue_name text)
language sql stable set search_path = '' as $$
  select c.id, c.patient_name, c.patient_age, c.patient_sex, c.chief_complaint, c.triage_level, c.intake_time,
    c.revision_requested, c.care_team @> array[me.bubble_user_id], c.event_id, e.event_name, e.start_date, v.name
  from caller.person() me
  join public.chart_cards c on me.bubble_user_id in (c.created_by, c.intake_provider)
  left join public.events e on e.bubble_id = c.event_id
  left join public.venues v on v.bubble_id = e.venue
  where c.chart_status = 'in_progress' and c.deletion_status is distinct from 'pending'
  order by c.intake_time nulls last, c.id
  limit 50
$$;

-- The caller's treatments of patients in care that lack the notes which their type asks for.
create function public.get_treatments_needing_notes()
returns table (chart_id uuid, treatment_id uuid, treatment_type text, patient_name text)
language sql stable set search_path = '' as $$
  select c.id, t.id, t.treatment_type, c.patient_name
  from public.chart_treatments t
  join public.treatment_types kind on kind.key = t.treatment_type and kind.notes_required
  join public.chart_cards c on c.id = t.chart_id and c.discharge_time is null
  where t.performed_by = (select caller.account()) and t.notes is null and c.deletion_status is distinct from 'pending'
  order by t.performed_at desc
  limit 20
$$;

-- Who of an event's patients went to which hospital. The date of birth is only for the care team and for people who read all
-- charts.
create function public.get_hospital_transports(p_event_id text)
returns table (id uuid, patient_name text, patient_age integer, patient_sex text, patient_dob date, chief_complaint text,
  incident_num integer, transport_level text, agency text, unit text, destination text, hospital text,
  disposition_at timestamptz, discharge_time timestamptz, on_care_team boolean)
language sql stable security definer set search_path = '' as $$
  select c.id, coalesce(nullif(trim(card.patient_name), ''), card.search_name), card.patient_age, card.patient_sex,
    case when mine.is_on_team or (select caller.reads_all_charts()) then c.patient_dob end, c.chief_complaint,
    (select i.incident_num from public.cad_incidents i where c.linked_incident in (i.id::text, i.bubble_id) limit 1),
    c.transport_level, c.offsite_transport_agency, c.transport_unit_id, c.offsite_transport_destination,
    c.destination_hospital, c.disposition_at, c.discharge_time, mine.is_on_team
  from public.chart_cards card
  join public.charts c on c.id = card.id,
  lateral (select (select caller.is_staff()) and card.care_team @> array[(select (caller.person()).bubble_user_id)]) mine (is_on_team)
  where card.event_id = p_event_id and card.disposition = 'Transported to Hospital'
    and (mine.is_on_team or (select caller.follows_patients()) or card.event_id in (select caller.patient_events()))
  order by c.disposition_at desc nulls last, c.id
$$;

-- A pattern for `like` that finds a text anywhere. Special characters that somebody types match only themselves.
create function charting.containing(text text) returns text language sql immutable set search_path = '' as $$
  select '%' || regexp_replace(text, '([\\%_])', '\\\1', 'g') || '%'
$$;

-- Finds charts by what somebody remembers of them, the newest intake first. Parameters that are null don't narrow the
-- search. The function checks the caller's rights itself: under a policy, Postgres couldn't find a part of a name by an
-- index.
create function public.find_charts(p_name text default null, p_slug text default null, p_dob date default null,
  p_from timestamptz default null, p_to timestamptz default null, p_event_name text default null,
  p_limit integer default 25, p_offset integer default 0)
returns table (id uuid, bubble_id text, slug text, patient_name text, patient_age integer, patient_sex text,
  chief_complaint text, event_name text, intake_time timestamptz)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  reads_all constant boolean := caller.reads_all_charts();
  me constant staff.people := caller.person();
begin
  return query
  select card.id, card.bubble_id, card.slug, card.patient_name, card.patient_age, card.patient_sex, card.chief_complaint,
    e.event_name, card.intake_time
  from public.chart_cards card
  join public.charts c on c.id = card.id
  left join public.events e on e.bubble_id = card.event_id
  where (reads_all or me.user_level > 1 and c.patient_care_team @> array[me.bubble_user_id])
    and (p_name is null or charting.searched(c.search_name) like charting.containing(staff.plain(p_name)))
    and (p_slug is null or c.slug ilike charting.containing(p_slug))
    and (p_dob is null or c.patient_dob = p_dob)
    and (p_from is null or card.intake_time >= p_from)
    and (p_to is null or card.intake_time <= p_to)
    and (p_event_name is null or e.event_name ilike charting.containing(p_event_name))
  order by card.intake_time desc nulls last, card.id
  limit least(p_limit, 1000) offset p_offset;
end $$;
