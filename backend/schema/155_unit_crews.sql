-- Who works on a unit, as their shifts say. A unit that never had such shifts keeps the crew that it was given.

-- Changes only what has changed: every change of a unit is told to all boards.
create function dispatch.refresh_crews(event text, only_unit text default null) returns void
language sql security definer set search_path = '' as $$
  with crew as (
    select unit.id as unit_id, s.provider, p.full_name, s.clock_in is not null as checked_in, s.shift_start_date,
      s.shift_end_date, row_number() over (
        partition by unit.id order by s.clock_in nulls last, s.shift_start_date, s.provider
      ) as place
    from public.cad_units unit
    join public.shifts s on s.assigned_unit = unit.bubble_id and (s.event = unit.event_id or s.event is null)
    join staff.people p on p.bubble_user_id = s.provider
    where unit.event_id = refresh_crews.event and (only_unit is null or unit.bubble_id = only_unit)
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
    and (only_unit is null or known.bubble_id = only_unit)
    and (crews.unit_id is not null or known.crew_data is not null)
    and (unit.crew_1, unit.crew_2, unit.crew_names, unit.crew_data, unit.shift_end, unit.next_shift_start) is distinct from
      (crews.crew_1, crews.crew_2, crews.crew_names, crews.crew_data, crews.shift_end, next_shifts.begins)
$$;

create function public.refresh_all_event_unit_crew(p_event_id text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(caller.runs_units());
  perform dispatch.refresh_crews(p_event_id);
end $$;

create function dispatch.follow_clock() returns trigger language plpgsql security definer set search_path = '' as $$
declare unit public.cad_units;
begin
  perform dispatch.refresh_crews(new.event, new.assigned_unit);
  select * into unit from public.cad_units where bubble_id = new.assigned_unit;
  if found then
    perform dispatch.note_step(unit, 'crew_checkin', full_name || case
      when new.clock_in is null then ' took the check-in back'
      when new.clock_out is null then ' checked in'
      else ' checked out' end)
    from staff.people where bubble_user_id = new.provider;
  end if;
  return null;
end $$;
create trigger follow_clock after update of clock_in, clock_out on public.shifts for each row
  when (new.assigned_unit is not null and (old.clock_in, old.clock_out) is distinct from (new.clock_in, new.clock_out))
  execute function dispatch.follow_clock();
