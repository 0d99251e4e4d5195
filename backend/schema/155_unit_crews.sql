-- Who works on a unit, as their shifts say. A unit that never had such shifts keeps the crew that it was given.

-- Changes only what has changed: every change of a unit is told to all boards. The units are locked before their shifts
-- are read, so that whoever checks in at the same moment isn't missed.
create function dispatch.refresh_crews(event text, only_units text[] default null) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.cad_units unit
  where unit.event_id = refresh_crews.event and (only_units is null or unit.bubble_id = any (only_units))
  order by unit.id for no key update;

  with crew as (
    select unit.id as unit_id, s.provider, p.full_name, s.clock_in is not null as checked_in, s.shift_start_date,
      s.shift_end_date, row_number() over (
        partition by unit.id order by s.clock_in nulls last, s.shift_start_date, s.provider
      ) as place
    from public.cad_units unit
    join public.shifts s on s.assigned_unit = unit.bubble_id and (s.event = refresh_crews.event or s.event is null)
    join staff.people p on p.bubble_user_id = s.provider
    where unit.event_id = refresh_crews.event and (only_units is null or unit.bubble_id = any (only_units))
      and s.clock_out is null and s.status not in ('Unpublished', 'Pending', 'Cancelled', 'Empty', 'Completed')
      and (s.clock_in is not null or s.shift_end_date > now() and s.shift_start_date < now() + interval '2 hours')
  ), crews as (
    select unit_id, max(provider) filter (where place = 1) as crew_1, max(provider) filter (where place = 2) as crew_2,
      string_agg(full_name, ', ' order by place) as crew_names, max(shift_end_date) as shift_end,
      jsonb_agg(jsonb_build_object('bubble_user_id', provider, 'name', full_name, 'checked_in', checked_in,
        'shift_start', shift_start_date, 'shift_end', shift_end_date) order by place) as crew_data
    from crew group by unit_id
  ), next_shifts as (
    select s.assigned_unit, min(s.shift_start_date) as begins from public.shifts s
    where s.event = refresh_crews.event and s.shift_start_date > now() and s.clock_in is null
      and s.status not in ('Unpublished', 'Pending', 'Cancelled', 'Empty')
    group by s.assigned_unit
  )
  update public.cad_units unit
  set crew_1 = crews.crew_1, crew_2 = crews.crew_2, crew_names = crews.crew_names, crew_data = crews.crew_data,
    shift_end = crews.shift_end, next_shift_start = next_shifts.begins
  from public.cad_units known left join crews on crews.unit_id = known.id
  left join next_shifts on next_shifts.assigned_unit = known.bubble_id
  where unit.id = known.id and known.event_id = refresh_crews.event
    and (only_units is null or known.bubble_id = any (only_units))
    and (crews.unit_id is not null or known.crew_data is not null)
    and (unit.crew_1, unit.crew_2, unit.crew_names, unit.crew_data, unit.shift_end, unit.next_shift_start) is distinct from
      (crews.crew_1, crews.crew_2, crews.crew_names, crews.crew_data, crews.shift_end, next_shifts.begins);
end $$;

create function public.refresh_all_event_unit_crew(p_event_id text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(caller.runs_units());
  perform dispatch.refresh_crews(p_event_id);
end $$;

-- The units whose shifts this transaction has changed. Their crews are looked up once, at its end.
create table dispatch.changed_crews (
  transaction xid8 not null default pg_current_xact_id(),
  unit text not null,
  event text not null,
  primary key (transaction, unit)
);

create function dispatch.settle_crews() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  of_event text;
  units text[];
begin
  for of_event, units in
    with changed as (
      delete from dispatch.changed_crews where transaction = pg_current_xact_id() returning event, unit
    )
    select event, array_agg(unit) from changed group by event order by event
  loop
    perform dispatch.refresh_crews(of_event, units);
  end loop;
  return null;
end $$;
create constraint trigger settle_crews after insert on dispatch.changed_crews deferrable initially deferred
  for each row execute function dispatch.settle_crews();

-- What a change of a shift brings its unit.
create function dispatch.follow_shift(before public.shifts, after public.shifts) returns void
language plpgsql security definer set search_path = '' as $$
declare unit public.cad_units;
begin
  if (before.assigned_unit, before.event, before.provider, before.status, before.shift_start_date, before.shift_end_date,
      before.clock_in, before.clock_out) is not distinct from (after.assigned_unit, after.event, after.provider,
      after.status, after.shift_start_date, after.shift_end_date, after.clock_in, after.clock_out) then
    return;
  end if;
  insert into dispatch.changed_crews (unit, event)
  select u.bubble_id, u.event_id from public.cad_units u
  where u.bubble_id in (before.assigned_unit, after.assigned_unit) and u.event_id is not null
  on conflict do nothing;

  if (before.clock_in, before.clock_out) is distinct from (after.clock_in, after.clock_out) and before.id = after.id then
    select * into unit from public.cad_units where bubble_id = after.assigned_unit;
    if found then
      perform dispatch.note_step(unit, 'crew_checkin', full_name || case
        when after.clock_in is null then ' took the check-in back'
        when after.clock_out is null then ' checked in'
        else ' checked out' end)
      from staff.people where bubble_user_id = after.provider;
    end if;
  end if;
end $$;
