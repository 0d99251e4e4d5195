-- How patients come into the charts.

-- A name for an unknown patient that nobody else at the event has: "Red Patient 2" for the second one in red. If the color
-- could be taken for that of their skin, the name says that it is that of their clothes: "Black-Clad Patient 1".
create function charting.free_pseudonym(event text, word text) returns text
language plpgsql stable security definer set search_path = '' as $$
declare
  called constant text := case when lower(word) in ('black', 'white', 'brown', 'yellow') then initcap(word) || '-Clad'
    else word end || ' Patient ';
  number integer := 1 + (
    select count(*) from public.charts
    where reference_event = event and starts_with(lower(unknown_descriptor), lower(word))
  );
begin
  while exists (
    select from public.charts
    where reference_event = event and lower(unknown_pseudonym) = lower(called || number)
  ) loop
    number := number + 1;
  end loop;
  return called || number;
end $$;

create function public.next_unknown_pseudonym(p_event_id text, p_descriptor text) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  perform caller.must((caller.person()).p_charting);
  return charting.free_pseudonym(p_event_id, coalesce(nullif(split_part(trim(p_descriptor), ' ', 1), ''), 'Unknown'));
end $$;

-- Two crews may have been shown the same name for an unknown patient: the later patient gets the next one.
create function charting.name_unknown(chart public.charts) returns public.charts
language plpgsql security definer set search_path = '' as $$
declare
  told constant text := chart.unknown_pseudonym;
  free text;
begin
  perform from public.events where bubble_id = chart.reference_event for no key update;
  if not exists (
    select from public.charts where reference_event = chart.reference_event and lower(unknown_pseudonym) = lower(told)
      and id <> chart.id
  ) then
    return chart;
  end if;
  free := charting.free_pseudonym(chart.reference_event, split_part(told, ' ', 1));
  chart.unknown_pseudonym := free;
  chart.patient_record := replace(chart.patient_record, told, free);
  chart.search_name := replace(chart.search_name, lower(told), lower(free));
  chart.patient_last_name := replace(chart.patient_last_name, substr(told, strpos(told, ' ') + 1),
    substr(free, strpos(free, ' ') + 1));
  return chart;
end $$;

-- Charts minor first aid, such as for a blister, in one step: the chart, its treatments and its completion. A request that
-- is sent again makes no second chart. The fields of `p_chart` and `p_treatments` have the names of the tables' columns.
create function public.create_fast_track_chart(p_id uuid, p_chart jsonb, p_treatments jsonb default '[]') returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  me staff.people := caller.person();
  at constant timestamptz := least(coalesce((p_chart ->> 'intake_time')::timestamptz, now()), now());
  chart public.charts;
begin
  perform caller.must(me.p_charting);
  if exists (select from public.charts where id = p_id) then
    perform caller.must((select created_by = me.bubble_user_id from public.charts where id = p_id));
    return p_id;
  elsif length(concat(p_chart, p_treatments)) > 100000 or jsonb_typeof(p_treatments) <> 'array' then
    raise exception 'This chart is too long' using errcode = '22001';
  elsif exists (select from public.patients where bubble_id = p_chart ->> 'patient_record') then
    raise exception 'A chart holds its patient''s name' using errcode = '42501';
  end if;

  chart := jsonb_populate_record(null::public.charts, p_chart - '{raw_bubble_data,met_by_unit,deletion_decided_by,deletion_status,deletion_requested_by,
    deletion_requested_at,deletion_approved_by,deletion_approved_at}'::text[] || jsonb_build_object(
    'id', p_id, 'slug', 'MRN-' || nextval('public.medical_record_numbers'), 'created_at', now(), 'is_deleted', false,
    'created_by', me.bubble_user_id, 'intake_provider', me.bubble_user_id,
    'patient_care_team', array[me.bubble_user_id], 'intake_time', at, 'is_fast_track', true, 'discharge_time', at,
    'disposition', 'Treated & Released', 'disposition_at', at, 'disposition_set_by', auth.uid(),
    'chart_status', 'in_progress', 'chart_review_revision_requested', false
  ));
  chart.minor := chart.minor is true or charting.is_minor(chart) is true;
  chart.triage_level := coalesce(chart.triage_level, 'green');
  insert into public.charts select chart.* on conflict (id) do nothing;
  if not found then
    return p_id;
  end if;
  insert into public.chart_treatments (chart_id, performed_at, performed_by, treatment_type, otc_name, otc_dose, notes)
  select p_id, at, auth.uid(), coalesce(treatment_type, 'other'), otc_name, otc_dose, notes
  from jsonb_populate_recordset(null::public.chart_treatments, p_treatments);
  -- If the patient came more than an hour ago, the chart was completed now and not at the intake.
  update public.charts set chart_status = 'completed',
    chart_completed_at = case when at > now() - interval '1 hour' then at else now() end
  where id = p_id;
  return p_id;
end $$;

-- A tent takes over a unit's patient: the caller joins the care team, and chart and call say where the patient is. Returns
-- the chart's id. If there is no such chart, or the caller may not follow its patient, returns null and changes nothing.
-- `p_chart_ref` is either id of the chart. Without it, the record number `p_mrn` counts.
create function public.receive_patient(p_chart_ref text, p_mrn text, p_incident_id text default null,
  p_facility_name text default null, p_taken_at timestamptz default now())
returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  me staff.people := caller.person();
  chart public.charts;
  tents public.medical_facilities[];
  tent public.medical_facilities;
  place text;
begin
  select * into chart from public.charts c
  where is_deleted is not true and case when p_chart_ref <> '' then c.bubble_id = p_chart_ref
    or c.id = caller.uuid_in(p_chart_ref)
    else c.slug = p_mrn end
  limit 1;
  if chart.id is null or not coalesce(caller.meets_patient(chart) or caller.treats(chart), false) then
    return null;
  end if;
  tents := array(
    select f from public.medical_facilities f where event = chart.reference_event and facility_name = p_facility_name
  );
  -- Phones keep the name that their tent had when the shift began. If that isn't the name of exactly one tent now, the tent
  -- counts where the caller works.
  if cardinality(tents) <> 1 and p_facility_name <> '' then
    tents := array(
      select f from public.medical_facilities f where event = chart.reference_event
        and exists (select from dispatch.at_tent(bubble_id, array[me.bubble_user_id]))
    ) || tents;
  end if;
  tent := tents[1];
  place := left(coalesce(tent.facility_name, p_facility_name), 200);
  perform public.join_care_team(chart.id, me.bubble_user_id);
  update public.charts c set treatment_facility = tent.bubble_id,
    -- A crew that asked for a tent has found one.
    transfer_requested = c.transfer_requested and coalesce(c.treatment_facility, '') <> ''
  -- A patient who is still in care may come from another tent.
  where c.id = chart.id and (coalesce(c.treatment_facility, '') = '' or c.discharge_time is null)
    and tent.bubble_id is not null
    -- A phone without a network reports the hand-off late, and another tent may have taken over the patient since.
    and not exists (
      select from public.chart_completion_log
      where chart_id = c.id and action = 'received' and subject <> place and created_at > p_taken_at
    );
  update public.cad_incidents
  set disposition = coalesce(nullif(disposition, ''), 'Transported to Medical'),
    destination_facility = coalesce(nullif(destination_facility, ''), nullif(p_facility_name, ''))
  where event_id = chart.reference_event
    and coalesce(nullif(p_incident_id, ''), chart.incident_record, chart.linked_incident) in (id::text, bubble_id);
  perform charting.note_step(chart.id, 'received', place)
  where not exists (
    select from public.chart_completion_log
    where chart_id = chart.id and action = 'received' and actor_id = auth.uid()
      and subject is not distinct from place
  );
  update public.chart_completion_log set created_at = least(p_taken_at, now())
  where chart_id = chart.id and action = 'received' and created_at = now();
  return chart.id;
end $$;
