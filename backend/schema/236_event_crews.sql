-- Who works at an event today, and on which unit, for the roster.

-- Everybody who works at the event, once, with the shift that they work now or next. People who are no longer staff are left
-- out: they can't be equipped, and nobody waits for them.
create function turnout.crew(event text) returns table (
  provider_id text, full_name text, primary_role text, assigned_unit text, unit_id_searchable text, checked_in boolean,
  avatar_url text, clock_in timestamptz
)
language sql stable security definer set search_path = '' as $$
  select distinct on (p.full_name, p.bubble_user_id) p.bubble_user_id, p.full_name, coalesce(p.primary_role, s.type),
    unit.bubble_id, unit.unit_id_searchable, s.clock_in is not null, p.avatar_url, s.clock_in
  from public.shifts s
  join staff.people p on p.bubble_user_id = s.provider and not staff.is_gone(p)
  left join public.cad_units unit on unit.bubble_id = s.assigned_unit
  where s.event = crew.event and shift_life.is_on(s.status) and s.status <> 'Completed' and s.clock_out is null
    and (s.clock_in is not null or s.shift_end_date > now() and s.shift_start_date < now() + interval '24 hours')
  order by p.full_name, p.bubble_user_id, s.clock_in nulls last, s.shift_start_date
$$;

create function public.get_event_crew_roster(p_event_id text) returns table (
  provider_id text, full_name text, primary_role text, assigned_unit text, unit_id_searchable text, checked_in boolean,
  avatar_url text, clock_in timestamptz
)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform caller.must(caller.runs_units());
  return query select * from turnout.crew(p_event_id);
end $$;

-- The tours of an event's units. A shift that begins more than two hours after the one before it, on the same unit, begins a
-- new tour. Returns the tours of yesterday, today and tomorrow, since phones may be in another time zone. People who have
-- gone home are no longer in the crew.
create function turnout.tours(of_event text) returns table (
  unit_bubble_id text, unit_id_searchable text, unit_type text, unit_status text, tour_start timestamptz,
  tour_end timestamptz, crew jsonb
)
language sql stable security definer set search_path = '' as $$
  with worked as (
    select s.*, s.shift_start_date > interval '2 hours' + lag(s.shift_start_date) over (
      partition by s.assigned_unit order by s.shift_start_date, s.shift_end_date, s.id
    ) as is_next
    from public.shifts s
    where s.event = of_event and s.assigned_unit <> '' and shift_life.holder(s) is not null
  ), numbered as (
    select worked.*, count(*) filter (where is_next) over (
      partition by assigned_unit order by shift_start_date, shift_end_date, id
    ) as tour
    from worked
  )
  select unit.bubble_id, unit.unit_id_searchable, unit.unit_type, unit.status, min(s.shift_start_date),
    max(s.shift_end_date), coalesce(jsonb_agg(jsonb_build_object(
      'provider_id', p.bubble_user_id, 'name', p.full_name, 'role', coalesce(p.primary_role, s.type),
      'shift_start', s.shift_start_date, 'shift_end', s.shift_end_date, 'checked_in', s.clock_in is not null,
      'clock_in', s.clock_in
    ) order by s.shift_start_date, p.full_name) filter (where s.clock_out is null and p.id is not null), '[]')
  from numbered s
  join public.cad_units unit on unit.bubble_id = s.assigned_unit
  left join staff.people p on p.bubble_user_id = s.provider and not staff.is_gone(p)
  group by unit.id, s.tour
  having max(s.shift_end_date) > now() - interval '24 hours' and min(s.shift_start_date) < now() + interval '24 hours'
  -- CART 9 is listed before CART 10.
  order by regexp_replace(unit.unit_id_searchable, '\d+.*', ''),
    substring(unit.unit_id_searchable from '\d{1,9}')::integer, unit.unit_id_searchable, min(s.shift_start_date)
$$;

create function public.get_event_unit_tours(p_event_id text) returns table (
  unit_bubble_id text, unit_id_searchable text, unit_type text, unit_status text, tour_start timestamptz,
  tour_end timestamptz, crew jsonb
)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform caller.must(caller.runs_units());
  return query select * from turnout.tours(p_event_id);
end $$;

-- A supervisor puts a unit into service once its whole crew has equipment. The supervisor may be too late: since then,
-- somebody may have returned their equipment, or may not come any more.
create function turnout.must_be_equipped(unit public.cad_units) returns void
language plpgsql stable security definer set search_path = '' as $$
declare without text;
begin
  select coalesce(names, '') into without from turnout.tours(unit.event_id) tour, lateral (
    select string_agg(member ->> 'name', ', ') as names, count(*) as number from jsonb_array_elements(tour.crew) member
    where not exists (
      select from public.crew_turnouts t
      where t.event_id = unit.event_id and t.provider_id = member ->> 'provider_id' and t.status = 'active'
    )
  ) missing
  where tour.unit_bubble_id = unit.bubble_id and tour.crew <> '[]' order by missing.number limit 1;
  if without is null then
    raise exception '% no longer has a crew.', unit.unit_id_searchable;
  elsif without <> '' then
    raise exception 'No equipment yet: %.', without;
  end if;
end $$;

create function public.refresh_unit_crew_data(p_unit_bubble_id text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(caller.runs_units());
  perform dispatch.refresh_crews(event_id, array[bubble_id]) from public.cad_units where bubble_id = p_unit_bubble_id;
end $$;
