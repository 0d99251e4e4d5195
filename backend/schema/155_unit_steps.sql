-- What phones ask for units, besides writing them.

-- How crews and supervisors step a unit's status. Whoever names in `If-Match` the `status_changed_at` that they have seen
-- changes nothing once the unit has gone on, and learns how it is now.
create function public.update_unit_status_mdt(p_unit_bubble_id text, p_new_status text, p_oos_reason text default null)
returns public.cad_units
language plpgsql security definer set search_path = '' as $$
declare
  unit public.cad_units;
  seen constant timestamptz := caller.saw();
begin
  select * into unit from public.cad_units where bubble_id = p_unit_bubble_id for no key update;
  -- Once somebody has checked out, the unit belongs to the next crew. Whoever is late only learns that: a tent's unit that
  -- rests is nobody's.
  perform caller.must(unit.id is not null and (caller.runs_units() or caller.works_on_unit(unit, after_shift => '0')
    or seen <> unit.status_changed_at and caller.is_staff()));
  if unit.status = p_new_status or seen <> unit.status_changed_at
    -- The crew was ready before the supervisor's phone sent this again.
    or p_new_status = 'Start of Shift' and unit.status = 'Available'
  then
    return unit;
  end if;
  -- Whoever wants this hasn't seen the call yet, and its patient would wait for nobody, unless it has been closed.
  if dispatch.is_on_call(unit.status) and p_new_status = 'Start of Shift'
    or unit.status = 'Assigned' and p_new_status <> 'En Route'
      and exists (select from public.cad_incidents where id = unit.active_incident_id and status <> 'Completed') then
    raise exception 'Unit % has just been sent to a call', unit.unit_id_searchable;
  elsif p_new_status = 'Start of Shift' then
    perform turnout.must_be_equipped(unit);
  end if;
  update public.cad_units
  set status = p_new_status, oos_reason = coalesce(p_oos_reason, oos_reason), sync_source = 'local'
  where id = unit.id returning * into unit;
  return unit;
end $$;

create function public.refresh_all_event_unit_crew(p_event_id text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(caller.runs_units());
  -- Whoever opens a board doesn't sign for what it finds.
  perform set_config('request.jwt.claims', '', true);
  perform dispatch.refresh_crews(p_event_id);
end $$;
