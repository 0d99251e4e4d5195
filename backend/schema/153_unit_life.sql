-- The life of a unit: what can change, and what each change brings with it, in order. Every change goes through here,
-- whether it comes from the board, the crew's phones, the older app or the shifts of the crew. A new feature adds its step
-- here.

-- Before a unit is written: makes its status, its call and its other details fit together. When the last checked-in crew
-- member leaves a unit that is "Available" or on a call, the unit is logged off. On any other status it stays as it is, and
-- the board marks it "Nobody checked in". A unit that was logged off doesn't come back by itself: somebody has to activate
-- it for its next crew.
create function dispatch.settle_unit() returns trigger language plpgsql security definer set search_path = '' as $$
declare before public.cad_units := case when tg_op = 'UPDATE' then old end;
begin
  if dispatch.is_manned(before) and not dispatch.is_manned(new)
    and (new.status = 'Available' or dispatch.is_on_call(new.status)) then
    new.status := 'OOS - Logged Off';
  end if;
  -- Most changes only update the unit's position.
  if (before.id, before.status, before.active_incident_id, before.event_id)
      is distinct from (new.id, new.status, new.active_incident_id, new.event_id) then
    new := dispatch.settle_call(before, new);
    new := dispatch.settle_rest(new);
    new := dispatch.settle_status(before, new);
  end if;
  if (before.event_id, before.unit_id_searchable) is distinct from (new.event_id, new.unit_id_searchable) then
    perform dispatch.must_differ(new);
  end if;
  if new.last_gps_update is distinct from before.last_gps_update then
    new.last_gps_update := dispatch.taken_at(new.last_gps_update);
  end if;
  -- If two people change a unit at once, the later change also has the later time.
  new.updated_at := greatest(clock_timestamp(), before.updated_at);
  return new;
end $$;
create trigger settle_unit before insert or update on public.cad_units
  for each row execute function dispatch.settle_unit();

-- After a unit was written: updates its calls, its history and the calls' logs, and rings the crew's phones.
create function dispatch.follow_unit() returns trigger language plpgsql security definer set search_path = '' as $$
declare before public.cad_units := case when tg_op = 'UPDATE' then old end;
begin
  if before.unit_id_searchable <> new.unit_id_searchable then
    perform dispatch.rename_unit(before, new);
  end if;
  if (before.status, before.active_incident_id, before.post) is distinct from (new.status, new.active_incident_id, new.post) then
    perform dispatch.leave_call(before, new);
    perform dispatch.take_call(before, new);
    perform dispatch.note_status(before, new);
    perform dispatch.log_status(before, new);
    perform dispatch.note_post(before, new);
  end if;
  if new.status = 'Assigned'
    and (before.status, before.active_incident_id) is distinct from (new.status, new.active_incident_id) then
    perform dispatch.ring_crew(new);
  end if;
  if before.active_incident_id = new.active_incident_id and new.crew_data is distinct from before.crew_data then
    perform dispatch.ring_newcomers(before, new);
    -- Phones that follow the call show whether its units have a crew, so the call must count as changed.
    update public.cad_incidents set updated_at = now() where id = new.active_incident_id;
  end if;
  return null;
end $$;
create trigger follow_unit after insert or update on public.cad_units
  for each row execute function dispatch.follow_unit();

-- After a shift has changed: updates the crew of its unit, and notes who checked in or out.
create function dispatch.follow_shift(before public.shifts, after public.shifts) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if (before.assigned_unit, before.event, before.provider, before.status, before.shift_start_date, before.shift_end_date,
      before.clock_in, before.clock_out, before.last_extended_at, before.assigned_facility) is distinct from
      (after.assigned_unit, after.event, after.provider, after.status, after.shift_start_date, after.shift_end_date,
      after.clock_in, after.clock_out, after.last_extended_at, after.assigned_facility) then
    perform dispatch.change_crew(before, after);
    perform dispatch.note_clock(before, after);
  end if;
end $$;

-- People who are deactivated, or no longer staff, are on no crew, so that their phones don't ring for calls. If they come
-- back, they are on the crew again. The board also needs a crew member's new name.
create function dispatch.follow_person() returns trigger language plpgsql security definer set search_path = '' as $$
declare unit public.cad_units;
begin
  for unit in
    select u.* from public.shifts s
    join public.cad_units u on u.bubble_id = any (dispatch.units_of(s)) and u.event_id = coalesce(s.event, u.event_id)
    where s.provider = new.bubble_user_id and s.clock_out is null and (s.clock_in is not null or s.shift_end_date > now())
    group by u.id
  loop
    perform dispatch.crew_changed(unit);
    if staff.is_gone(new) <> staff.is_gone(old) then
      perform dispatch.note_step(unit, 'crew_checkin',
        new.full_name || case when new.disabled then ' was deactivated' when staff.is_gone(new) then ' is no longer staff'
          else ' is active again' end);
    end if;
  end loop;
  return null;
end $$;
create trigger follow_person after update of disabled, user_level, full_name on staff.people for each row
  when ((staff.is_gone(new), new.full_name) is distinct from (staff.is_gone(old), old.full_name))
  execute function dispatch.follow_person();

-- Several shifts of a crew may change at once, in one transaction or in many. So crews are updated at the end of each
-- transaction.
create table dispatch.changed_crews (
  transaction xid8 not null default pg_current_xact_id(),
  unit text not null,
  event text not null,
  primary key (transaction, unit)
);

create function dispatch.crew_changed(unit public.cad_units) returns void language sql set search_path = '' as $$
  insert into dispatch.changed_crews (unit, event) values (unit.bubble_id, unit.event_id) on conflict do nothing
$$;

create function dispatch.settle_crews() returns trigger language plpgsql security definer set search_path = '' as $$
declare crews record;
begin
  for crews in
    with changed as (delete from dispatch.changed_crews where transaction = pg_current_xact_id() returning *)
    select event, array_agg(unit) as units from changed group by event order by event
  loop
    perform dispatch.refresh_crews(crews.event, crews.units);
    perform dispatch.refresh_squads(crews.units);
  end loop;
  return null;
end $$;
create constraint trigger settle_crews after insert on dispatch.changed_crews deferrable initially deferred
  for each row execute function dispatch.settle_crews();

-- What a unit can be -----------------------------------------------------------------------------------------------

create function dispatch.is_on_call(status text) returns boolean language sql immutable set search_path = '' as $$
  select status in ('Assigned', 'En Route', 'On Scene', 'Patient Contact', 'Ext Patient Care', 'Transporting', 'Arrival',
    'Ext Arrival')
$$;

-- Tents have a unit too, which rests until somebody from the tent goes out to a patient.
create function dispatch.is_of_tent(unit public.cad_units) returns boolean language sql immutable set search_path = '' as $$
  select starts_with(unit.bubble_id, 'tent-ghost-')
$$;

-- A unit with an unknown status would lose its call, and no board could show the status.
alter table public.cad_units
  add constraint "a unit has a known status" check (
    dispatch.is_on_call(status) or status in ('Available', 'Start of Shift', 'End of Shift') or starts_with(status, 'OOS')
  ),
  add constraint "a unit's texts are short" check (length(concat(unit_id_searchable, unit_type, asset_type, status,
    oos_reason, oos_location, oos_notes, crew_names, post, transport_mode)) <= 20000);

-- The units with which a provider on this shift goes out: their own, or that of their tent.
create function dispatch.units_of(shift public.shifts) returns text[] language sql immutable set search_path = '' as $$
  select array[shift.assigned_unit, 'tent-ghost-' || shift.assigned_facility]
$$;

-- Until when a provider who has checked in but not out counts as at work. After their shift's end they are reminded to check
-- out, unless they are on a call. Most who don't answer for three hours have forgotten it. (This function sets no search
-- path, so that Postgres inlines it in queries.)
create function dispatch.works_until(shift public.shifts) returns timestamptz language sql stable as $$
  select case
    when shift.clock_in is null then null
    when shift.last_nudged_at >= coalesce(shift.last_extended_at, '-infinity') then shift.last_nudged_at + interval '3 hours'
    else 'infinity' end
$$;

-- The steps before a unit is written -------------------------------------------------------------------------------

-- Two units with the same call sign can't be told apart, on the radio or on the board. Tents' units have the names of their
-- facilities. A new unit that a phone sends again isn't a second one.
create function dispatch.must_differ(unit public.cad_units) returns void language plpgsql set search_path = '' as $$
begin
  if dispatch.is_of_tent(unit) then
    return;
  end if;
  -- Two people may choose the same call sign at once: the second waits here.
  perform from public.events where bubble_id = unit.event_id for no key update;
  if exists (
    select from public.cad_units other
    where other.event_id = unit.event_id and other.id <> unit.id and other.bubble_id <> unit.bubble_id
      and upper(trim(other.unit_id_searchable)) = upper(trim(unit.unit_id_searchable))
  ) then
    raise exception 'This event already has a unit called %', unit.unit_id_searchable using errcode = '23505';
  end if;
end $$;

-- On an on-call status a unit has a call, and on any other it has none. The app recognizes the refusal by its error code.
create function dispatch.settle_call(before public.cad_units, unit public.cad_units) returns public.cad_units
language plpgsql set search_path = '' as $$
declare
  is_new_call constant boolean := unit.active_incident_id is distinct from before.active_incident_id;
  call public.cad_incidents;
begin
  if is_new_call or not dispatch.is_on_call(unit.status) then
    -- Calls are always locked in the same order, so that two units that move between them never wait for each other.
    perform from public.cad_incidents where id in (before.active_incident_id, unit.active_incident_id)
    order by id for no key update;
  end if;
  if dispatch.is_on_call(unit.status) then
    select * into call from public.cad_incidents where id = unit.active_incident_id;
    if call.id is null or is_new_call and call.status = 'Completed'
      or (is_new_call or unit.event_id is distinct from before.event_id) and call.event_id is distinct from unit.event_id
    then
      raise exception 'Unit % has no open call for this status', unit.unit_id_searchable using errcode = '23514';
    end if;
    unit.active_incident_bubble_id := call.bubble_id;
    unit.total_responses := unit.total_responses + is_new_call::int;
  elsif is_new_call and unit.active_incident_id is not null then
    raise exception 'Unit % cannot take a call on this status', unit.unit_id_searchable using errcode = '23514';
  else
    unit.active_incident_id := null;
    unit.active_incident_bubble_id := null;
  end if;
  return unit;
end $$;

-- A tent's unit rests while it has no call.
create function dispatch.settle_rest(unit public.cad_units) returns public.cad_units
language plpgsql set search_path = '' as $$
begin
  if dispatch.is_of_tent(unit) and not dispatch.is_on_call(unit.status) then
    -- The reason why the unit leaves its call decides what becomes of that call.
    unit.oos_reason := case when starts_with(unit.status, 'OOS') then unit.status end;
    unit.status := 'OOS - Tent Standby';
    unit.crew_1 := null;
    unit.crew_2 := null;
    unit.crew_names := null;
    unit.crew_data := null;
  end if;
  return unit;
end $$;

create function dispatch.settle_status(before public.cad_units, unit public.cad_units) returns public.cad_units
language plpgsql set search_path = '' as $$
begin
  -- A phone says which status it last saw by giving the time of that change. So no two changes have the same time.
  if before.id is not null
    and (unit.status, unit.active_incident_id) is distinct from (before.status, before.active_incident_id) then
    unit.status_changed_at := dispatch.moment();
  end if;
  if unit.status <> before.status then
    unit.meal_counter := unit.meal_counter + (unit.status = 'OOS - Meal Break')::int;
    -- What was entered for the previous status doesn't hold for the new one.
    unit.oos_reason := nullif(unit.oos_reason, before.oos_reason);
    unit.oos_location := nullif(unit.oos_location, before.oos_location);
    unit.oos_notes := nullif(unit.oos_notes, before.oos_notes);
  end if;
  -- The board sets only the status, but the crew's phones show the reason.
  if starts_with(unit.status, 'OOS') then
    unit.oos_reason := coalesce(unit.oos_reason, unit.status);
  end if;
  return unit;
end $$;

-- The steps after a unit was written -------------------------------------------------------------------------------

create function dispatch.title_of(call public.cad_incidents) returns text language sql immutable set search_path = '' as $$
  select concat_ws(' ', '#' || call.incident_num, call.call_type)
$$;

create function dispatch.log_on_call(call uuid, unit public.cad_units, step text, type text) returns void
language sql set search_path = '' as $$
  insert into public.cad_incident_logs (incident_id, action, action_type, unit_id_searchable, actor_id, actor_initials)
  select call, 'UNIT ' || unit.unit_id_searchable || ' ▶ ' || upper(step), type, unit.unit_id_searchable, me.auth_user_id,
    dispatch.signature(me, is_crew => caller.works_on_unit(unit))
  from dispatch.actor() me
$$;

-- A unit's call and the charts of its patients name the unit by its call sign, so they change when it is renamed.
create function dispatch.rename_unit(before public.cad_units, unit public.cad_units) returns void
language plpgsql set search_path = '' as $$
begin
  update public.cad_incidents
  set involved_units = array_replace(involved_units, before.unit_id_searchable, unit.unit_id_searchable)
  where id = before.active_incident_id;
  update public.charts c set met_by_unit = unit.unit_id_searchable
  where c.reference_event = before.event_id and c.met_by_unit = before.unit_id_searchable
    -- If another unit still has the old call sign, only the charts that the renamed unit's own crew began are changed.
    and (not exists (
      select from public.cad_units where event_id = before.event_id and unit_id_searchable = before.unit_id_searchable
    ) or exists (
      select from public.shifts s join staff.people p on p.bubble_user_id = s.provider
      where s.provider = c.created_by and s.event = c.reference_event and dispatch.is_on(unit, s, p)
    ));
end $$;

-- The unit that leaves a call tells whether the patient was looked after. Each unit that is sent afterwards resets this.
-- When the last unit leaves a call, the call waits again, unless its patient was looked after.
create function dispatch.leave_call(before public.cad_units, unit public.cad_units) returns void
language plpgsql set search_path = '' as $$
declare call public.cad_incidents;
begin
  if before.active_incident_id is null or before.active_incident_id = unit.active_incident_id then
    return;
  end if;
  select * into call from public.cad_incidents where id = before.active_incident_id;
  call.is_attended := case
    when before.status in ('Assigned', 'En Route', 'On Scene') then call.is_attended
    when before.status in ('Arrival', 'Ext Arrival') then true
    else dispatch.told_status(unit) = 'Available' end;
  if call.status = 'In Progress' and not call.is_attended
    and not exists (select from public.cad_units where active_incident_id = call.id) then
    call.status := 'Pending';
  end if;
  update public.cad_incidents set status = call.status, is_attended = call.is_attended where id = call.id;
  perform dispatch.note_step(unit, 'incident_cleared', 'Cleared from ' || dispatch.title_of(call));
end $$;

create function dispatch.take_call(before public.cad_units, unit public.cad_units) returns void
language plpgsql set search_path = '' as $$
declare call public.cad_incidents;
begin
  if unit.active_incident_id is null or before.active_incident_id = unit.active_incident_id then
    return;
  end if;
  update public.cad_incidents i
  set status = case when i.status = 'Pending' then 'In Progress' else i.status end, is_attended = false,
    involved_units = case
      when unit.unit_id_searchable = any (i.involved_units) then i.involved_units
      else i.involved_units || unit.unit_id_searchable end
  where i.id = unit.active_incident_id returning * into call;
  if before.active_incident_id is not null then
    perform dispatch.log_on_call(before.active_incident_id, unit, 'moved to #' || call.incident_num, 'unit_unassigned');
  end if;
  perform dispatch.note_step(unit, case when unit.status = 'Assigned' then 'incident_assigned' else 'flagdown' end,
    case when unit.status = 'Assigned' then 'Assigned to ' else 'Flagged down: ' end || dispatch.title_of(call));
end $$;

-- The status that the logs show. A tent's unit that rests has finished its call and counts as "Available", unless it left
-- for another reason.
create function dispatch.told_status(unit public.cad_units) returns text language sql immutable set search_path = '' as $$
  select case when dispatch.is_of_tent(unit) and not dispatch.is_on_call(unit.status)
    then coalesce(nullif(unit.oos_reason, unit.status), 'Available') else unit.status end
$$;

-- The history tells that a unit was assigned in the line about its new call, so the status gets no line of its own.
create function dispatch.note_status(before public.cad_units, unit public.cad_units) returns void
language sql set search_path = '' as $$
  select dispatch.note_step(unit, case unit.status
    when 'Start of Shift' then 'activated'
    when 'OOS - Meal Break' then 'meal_start'
    when 'OOS - Logged Off' then 'logged_off'
    else 'status_change' end, dispatch.told_status(unit))
  where unit.status <> before.status
    and not (unit.status = 'Assigned' and unit.active_incident_id is distinct from before.active_incident_id)
$$;

create function dispatch.log_status(before public.cad_units, unit public.cad_units) returns void
language sql set search_path = '' as $$
  select dispatch.log_on_call(coalesce(unit.active_incident_id, before.active_incident_id), unit, dispatch.told_status(unit),
    case when dispatch.told_status(unit) = 'Available' then 'unit_unassigned' else 'unit_status' end)
  where (before.status, before.active_incident_id) is distinct from (unit.status, unit.active_incident_id)
    and coalesce(unit.active_incident_id, before.active_incident_id) is not null
$$;

create function dispatch.note_post(before public.cad_units, unit public.cad_units) returns void
language sql set search_path = '' as $$
  select dispatch.note_step(unit, 'post_change', coalesce('Post: ' || unit.post, 'No post'))
  where before.id is not null and unit.post is distinct from before.post
$$;

-- Rings these people's phones for the unit's call, even if the app isn't running or the phone is locked. Others may read a
-- lock screen, so it shows nothing but the call's number. The subtype 'relief' tells the app to announce the call though the
-- unit is with the patient already.
create function dispatch.ring_for_call(unit public.cad_units, people uuid[]) returns void
language sql set search_path = '' as $$
  select phones.ring(people, channel => 'dispatch', title => 'INCIDENT ASSIGNED', body => '#' || incident_num,
    data => jsonb_build_object('type', 'incident_assigned', 'incidentNum', incident_num::text,
      'subtype', case when unit.status not in ('Assigned', 'En Route') then 'relief' end))
  from public.cad_incidents where id = unit.active_incident_id and status <> 'Completed'
$$;

-- If nobody on the unit counts as at work any more, dispatch may know better: then the phones of all who haven't checked out
-- ring.
create function dispatch.ring_crew(unit public.cad_units) returns void language sql set search_path = '' as $$
  select dispatch.ring_for_call(unit,
    coalesce(array_agg(p.auth_user_id) filter (where dispatch.works_until(s) > now()), array_agg(p.auth_user_id)))
  from public.shifts s join staff.people p on p.bubble_user_id = s.provider
  where s.clock_in is not null and s.clock_out is null and shift_life.is_on(s.status)
    and not staff.is_gone(p) and dispatch.is_on(unit, s, p)
$$;

-- Crew members who check in while their unit is on a call hear of it, even if colleagues are there: these may be about to
-- leave.
create function dispatch.ring_newcomers(before public.cad_units, unit public.cad_units) returns void
language sql set search_path = '' as $$
  select dispatch.ring_for_call(unit, array_agg(auth_user_id))
  from jsonb_path_query(unit.crew_data, '$[*] ? (@.checked_in == true)') member
  join staff.people on bubble_user_id = member ->> 'bubble_user_id'
  where not dispatch.names(before, bubble_user_id, true)
$$;

-- The steps after a shift ------------------------------------------------------------------------------------------

create function dispatch.change_crew(before public.shifts, after public.shifts) returns void
language sql set search_path = '' as $$
  select dispatch.crew_changed(unit) from public.cad_units unit
  where bubble_id = any (dispatch.units_of(before) || dispatch.units_of(after))
    -- The unit may be at another event by now.
    and event_id in (coalesce(before.event, event_id), coalesce(after.event, event_id))
$$;

create function dispatch.note_clock(before public.shifts, after public.shifts) returns void
language sql set search_path = '' as $$
  select dispatch.note_step(unit, 'crew_checkin', p.full_name || case
    when after.clock_in is null then '''s check-in was undone'
    when after.clock_out is null then ' checked in'
    else ' checked out' end)
  from public.cad_units unit, staff.people p
  where before.id = after.id and (before.clock_in, before.clock_out) is distinct from (after.clock_in, after.clock_out)
    and unit.bubble_id = after.assigned_unit and p.bubble_user_id = after.provider
$$;

-- Updates the crews that change only because time passes: somebody has forgotten to check out, or is late.
create function dispatch.end_missed_shifts() returns void language sql security definer set search_path = '' as $$
  select dispatch.crew_changed(unit)
  from public.shifts s join public.cad_units unit on unit.bubble_id = any (dispatch.units_of(s))
  where s.clock_in is not null and s.clock_out is null and dispatch.works_until(s) <= now()
    and dispatch.names(unit, s.provider, true) and unit.event_id is not null;

  -- The board names people who are late, as long as they may still come.
  select dispatch.crew_changed(unit) from public.cad_units unit
  where event_id is not null and (next_shift_start between now() - interval '5 minutes' and now() or exists (
    select from jsonb_path_query(crew_data, '$[*] ? (@.checked_in == false)') late
    where (late ->> 'shift_end')::timestamptz between now() - interval '5 minutes' and now()
  ));
$$;
grant usage on schema dispatch to service_role;

-- Sets the crews of the event's units by their shifts. A crew that was set by hand stays until its relief comes. Only crews
-- that have changed are written, as all boards hear of each change. The units are locked before their shifts are read, so
-- that nobody who checks in at the same moment is missed. Then their calls are locked, in the same order as everywhere.
create function dispatch.refresh_crews(event text, only_units text[] default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  locked constant uuid[] := array(
    select id from public.cad_units
    where event_id = refresh_crews.event and (only_units is null or bubble_id = any (only_units))
    order by id for no key update
  );
begin
  perform from public.cad_incidents where id in (select active_incident_id from public.cad_units where id = any (locked))
  order by id for no key update;

  with on_unit as (
    -- A crew member who stays for the next shift is listed once, until the end of that shift.
    select distinct on (unit.id, s.provider) unit.id as unit_id, s.provider, p.full_name, s.clock_in, s.shift_start_date,
      max(s.shift_end_date) over (partition by unit.id, s.provider) as shift_end_date
    from public.cad_units unit
    join public.shifts s on s.assigned_unit = unit.bubble_id and (s.event = refresh_crews.event or s.event is null)
    join staff.people p on p.bubble_user_id = s.provider and not staff.is_gone(p)
    where unit.id = any (locked) and s.clock_out is null and shift_life.is_on(s.status) and s.status <> 'Completed'
      and (dispatch.works_until(s) > now() or s.shift_end_date > now() and s.shift_start_date < now() + interval '2 hours')
    order by unit.id, s.provider, s.clock_in nulls last, s.shift_start_date
  ), crew as (
    select *, clock_in is not null as checked_in, row_number() over (
      partition by unit_id order by clock_in nulls last, shift_start_date, provider
    ) as place
    from on_unit
  ), crews as (
    select unit_id, bool_or(checked_in) as is_there,
      max(provider) filter (where place = 1) as crew_1, max(provider) filter (where place = 2) as crew_2,
      string_agg(full_name, ', ' order by place) as crew_names, max(shift_end_date) as shift_end,
      jsonb_agg(jsonb_build_object('bubble_user_id', provider, 'name', full_name, 'checked_in', checked_in,
        'shift_start', shift_start_date, 'shift_end', shift_end_date) order by place) as crew_data
    from crew group by unit_id
  ), next_shifts as (
    select s.assigned_unit, min(s.shift_start_date) as begins from public.shifts s
    join staff.people p on p.bubble_user_id = shift_life.holder(s) and not staff.is_gone(p)
    where s.event = refresh_crews.event and s.shift_start_date > now() and s.clock_in is null
    group by s.assigned_unit
  )
  update public.cad_units unit
  set crew_1 = crews.crew_1, crew_2 = crews.crew_2, crew_names = crews.crew_names, crew_data = crews.crew_data,
    shift_end = crews.shift_end, next_shift_start = next_shifts.begins
  from public.cad_units known left join crews on crews.unit_id = known.id
  left join next_shifts on next_shifts.assigned_unit = known.bubble_id
  where unit.id = known.id and known.id = any (locked)
    -- A crew that was set by hand stays until its relief has checked in, or is due on a unit that is logged off.
    and (crews.is_there or not dispatch.is_of_tent(known) and (known.crew_data is not null
      or coalesce(known.crew_1, known.crew_2, known.crew_names) is null
      or known.status = 'OOS - Logged Off' and crews.unit_id is not null))
    and (unit.crew_1, unit.crew_2, unit.crew_names, unit.crew_data, unit.shift_end, unit.next_shift_start) is distinct from
      (crews.crew_1, crews.crew_2, crews.crew_names, crews.crew_data, crews.shift_end, next_shifts.begins);
end $$;

-- A tent's squad is named when it sets out. Its first two members who haven't left stand in the slots and have the call on
-- their phones. A member who comes back doesn't take a slot from a colleague.
create function dispatch.refresh_squads(units text[]) returns void language sql set search_path = '' as $$
  update public.cad_units unit set crew_data = squad.members, crew_1 = squad.leaders[1], crew_2 = squad.leaders[2]
  from public.cad_units known cross join lateral (
    select jsonb_agg(member || jsonb_build_object('checked_in', is_here) order by place) as members,
      array_agg(member ->> 'bubble_user_id' order by is_here desc,
        member ->> 'bubble_user_id' in (known.crew_1, known.crew_2) desc nulls last, place) filter (where is_in) as leaders
    from jsonb_array_elements(known.crew_data) with ordinality as named (member, place) cross join lateral (
      select coalesce(bool_or(dispatch.works_until(s) > now()), false) as is_here, count(*) > 0 as is_in
      from public.shifts s join staff.people p on p.bubble_user_id = s.provider and not staff.is_gone(p)
      where s.provider = member ->> 'bubble_user_id' and s.clock_out is null and shift_life.is_on(s.status)
        and known.bubble_id = 'tent-ghost-' || s.assigned_facility
        and (s.clock_in is not null or now() between s.shift_start_date and s.shift_end_date)
    ) presence
  ) squad
  where unit.id = known.id and known.bubble_id = any (units) and dispatch.is_of_tent(known)
    and squad.members is not null and (squad.members, squad.leaders[1], squad.leaders[2]) is distinct from
      (known.crew_data, known.crew_1, known.crew_2)
$$;
