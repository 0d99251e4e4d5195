-- What phones do with units, besides writing them directly.

-- Crews and supervisors change a unit's status with this. A phone may send the `status_changed_at` that it has seen as
-- `If-Match`. If the status has changed since, it stays as it is, and the phone learns it.
create function public.update_unit_status_mdt(p_unit_bubble_id text, p_new_status text, p_oos_reason text default null)
returns public.cad_units
language plpgsql security definer set search_path = '' as $$
declare
  unit public.cad_units;
  seen constant timestamptz := caller.saw();
begin
  select * into unit from public.cad_units where bubble_id = p_unit_bubble_id for no key update;
  -- Once a crew member has checked out, the unit belongs to the next crew. But a phone that hasn't seen the unit's latest
  -- status isn't refused: it learns that status. That is also so for a tent's unit that rests, which has no crew any more.
  perform caller.must(unit.id is not null and (caller.runs_units() or caller.works_on_unit(unit, after_shift => '0')
    or seen <> unit.status_changed_at and caller.is_staff()));
  if unit.status = p_new_status or seen <> unit.status_changed_at
    -- A crew that is ready doesn't go back to the start of its shift.
    or p_new_status = 'Start of Shift' and unit.status = 'Available'
  then
    return unit;
  end if;
  -- A status that doesn't fit a new call comes from somebody who hasn't seen the call yet. The patient would wait in vain.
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
  -- Changes that are found when somebody opens the board aren't signed with that person's name.
  perform set_config('request.jwt.claims', '', true);
  perform dispatch.refresh_crews(p_event_id);
end $$;
