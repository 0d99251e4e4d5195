-- Patients who stop a crew, or somebody from a treatment tent.

-- Gives each tent of the event its resting unit, and tells how many were missing.
create function dispatch.seed_tents(event text) returns integer
language plpgsql security definer set search_path = '' as $$
declare made integer;
begin
  insert into public.cad_units (bubble_id, event_id, unit_id_searchable, unit_type, asset_type, status)
  select 'tent-ghost-' || f.bubble_id, f.event, coalesce(nullif(trim(f.facility_name), ''), 'Tent'), 'Tent Squad - BLS',
    'On Foot', 'OOS - Tent Standby'
  from public.medical_facilities f where f.event = seed_tents.event
  on conflict (bubble_id) do nothing;
  get diagnostics made = row_count;
  return made;
end $$;

-- A tent's new name also goes to its unit, and to its point on the map if that had the old name.
create function dispatch.rename_tent() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  update public.incident_locations set name = new.facility_name, modified_date = now()
  where linked_medical_facility = new.bubble_id and name = old.facility_name;
  update public.cad_units set unit_id_searchable = new.facility_name where bubble_id = 'tent-ghost-' || new.bubble_id;
  return null;
end $$;
create trigger rename_tent after update of facility_name on public.medical_facilities
  for each row when (trim(new.facility_name) <> '' and new.facility_name <> old.facility_name)
  execute function dispatch.rename_tent();

create function public.seed_tent_ghost_units(p_event_bubble_id text) returns integer
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(caller.runs_units() or p_event_bubble_id in (select caller.crewed_events()));
  return dispatch.seed_tents(p_event_bubble_id);
end $$;

-- Which of these people work at the tent now.
create function dispatch.at_tent(facility text, people text[]) returns setof text
language sql stable security definer set search_path = '' as $$
  select distinct provider from public.shifts join staff.people p on p.bubble_user_id = provider and not staff.is_gone(p)
  where assigned_facility = facility and provider = any (people) and clock_out is null
    and shift_life.is_on(status)
    and (clock_in is not null or now() between shift_start_date and shift_end_date)
$$;

-- Makes a call for a patient who has stopped a crew. If the crew's unit is on another call, the patient waits for the next
-- unit, and the log tells dispatch who is with them. A phone that got no answer sends its report again and gets the call
-- that it made. The report's `Idempotency-Key` becomes the call's id. Older apps send none: their report is recognized by
-- its position.
create function public.create_flagdown_incident_mdt(
  p_event_id text, p_unit_bubble_id text, p_arrival_mode text, p_latitude double precision, p_longitude double precision,
  p_user_id text, p_user_initials text, p_facility_bubble_id text default null, p_additional_crew text[] default null,
  p_location_description text default null, p_location_ai_source text default null,
  p_location_ai_confidence double precision default null
) returns public.cad_incidents
language plpgsql security definer set search_path = '' as $$
declare
  me staff.people := caller.person();
  unit public.cad_units;
  call public.cad_incidents;
  company text[];
  report constant uuid := caller.header('idempotency-key');
begin
  if p_unit_bubble_id is null then
    perform caller.must(exists (select from public.medical_facilities where bubble_id = p_facility_bubble_id and event = p_event_id)
      and exists (select from dispatch.at_tent(p_facility_bubble_id, array[me.bubble_user_id])));
    perform dispatch.seed_tents(p_event_id);
  end if;
  select * into unit from public.cad_units
  where bubble_id = coalesce(p_unit_bubble_id, 'tent-ghost-' || p_facility_bubble_id) for no key update;
  perform caller.must(unit.event_id = p_event_id
    and (p_unit_bubble_id is null or caller.works_on_unit(unit, after_shift => '0')));

  select * into call from public.cad_incidents i
  where i.event_id = p_event_id and i.created_by = me.auth_user_id and case
    when report is not null then i.id = report
    else i.call_type = 'FLAG' and i.status <> 'Completed' and i.created_at > now() - interval '10 minutes'
      and (i.location_lat, i.location_lng) is not distinct from (p_latitude, p_longitude)
      -- Once the unit has left the call, a report from the same place is about another patient.
      and (unit.active_incident_id = i.id or not unit.unit_id_searchable = any (i.involved_units))
    end
  order by i.created_at desc limit 1;
  if found then
    return call;
  end if;

  insert into public.cad_incidents (id, event_id, call_type, call_type_label, source, location, location_lat, location_lng,
    location_ai_source, location_ai_confidence)
  values (coalesce(report, gen_random_uuid()), p_event_id, 'FLAG', 'Flag Down', 'Patient (Flag-Down)',
    coalesce('Flag Down — ' || nullif(trim(p_location_description), ''),
      'Flag Down at ' || round(p_latitude::numeric, 5) || ', ' || round(p_longitude::numeric, 5), 'Flag Down'),
    p_latitude, p_longitude, p_location_ai_source, p_location_ai_confidence)
  returning * into call;
  insert into public.cad_incident_logs (incident_id, action, action_type, actor_id, actor_initials)
  values (call.id, 'GENERATED THIS INCIDENT.', 'generated', me.auth_user_id, call.created_by_initials);

  if unit.active_incident_id is not null then
    insert into public.cad_incident_logs (incident_id, action, action_type, unit_id_searchable, actor_id, actor_initials)
    values (call.id, unit.unit_id_searchable || ': ' || me.full_name || case p_arrival_mode
      when 'with_patient' then ' is with the patient.'
      when 'escorting' then ' is being taken to the patient.'
      else ' is looking for the patient.' end || ' The unit is on another call.',
      'field_note', unit.unit_id_searchable, me.auth_user_id, call.created_by_initials);
  else
    if p_unit_bubble_id is null then
      company := array[me.bubble_user_id] || array(
        select person from dispatch.at_tent(p_facility_bubble_id, p_additional_crew) person where person <> me.bubble_user_id
      );
      update public.cad_units
      set (crew_names, crew_data) = (
        select string_agg(full_name, ', ' order by place),
          jsonb_agg(jsonb_build_object('bubble_user_id', bubble_user_id, 'name', full_name) order by place)
        from staff.people join unnest(company) with ordinality as named (person, place) on person = bubble_user_id
      )
      where id = unit.id;
      perform dispatch.refresh_squads(array[unit.bubble_id]);
    end if;
    update public.cad_units
    set active_incident_id = call.id, sync_source = 'local', status = case p_arrival_mode
      when 'escorting' then 'On Scene'
      when 'with_patient' then 'Patient Contact'
      else 'En Route' end
    where id = unit.id;
  end if;
  select * into call from public.cad_incidents where id = call.id;
  return call;
end $$;
