-- The units that dispatch sends out, and where their crews are.

create table public.cad_units (
  id uuid primary key default gen_random_uuid(),
  bubble_id text not null unique,
  event_id text,
  unit_id_searchable text,
  unit_type text,
  asset_type text,
  status text not null default 'OOS - Logged Off',
  status_changed_at timestamptz default now(),
  oos_reason text,
  oos_location text,
  oos_notes text,
  -- A slot holds the crew member's legacy id, or that of their shift.
  crew_1 text,
  crew_2 text,
  crew_names text,
  crew_data jsonb,
  shift_end timestamptz,
  next_shift_start timestamptz,
  active_incident_id uuid,
  active_incident_bubble_id text,
  post text,
  transport_mode text,
  current_latitude double precision check (current_latitude between -90 and 90),
  current_longitude double precision check (current_longitude between -180 and 180),
  last_gps_update timestamptz,
  meal_counter integer not null default 0,
  total_responses integer not null default 0,
  sync_source text,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index on public.cad_units (event_id);
create index on public.cad_units (active_incident_id) where active_incident_id is not null;

create table public.cad_unit_crew_locations (
  id uuid primary key default gen_random_uuid(),
  unit_id uuid not null references public.cad_units (id) on delete cascade,
  bubble_user_id text not null,
  crew_slot text check (crew_slot in ('crew_1', 'crew_2')),
  display_name text,
  latitude double precision not null check (latitude between -90 and 90),
  longitude double precision not null check (longitude between -180 and 180),
  last_gps_update timestamptz not null,
  updated_at timestamptz not null default now(),
  unique (unit_id, bubble_user_id)
);

create table public.cad_location_history (
  id bigint generated always as identity primary key,
  unit_id uuid not null references public.cad_units (id) on delete cascade,
  bubble_user_id text not null,
  shift_id text,
  crew_slot text check (crew_slot in ('crew_1', 'crew_2')),
  display_name text,
  latitude double precision not null check (latitude between -90 and 90),
  longitude double precision not null check (longitude between -180 and 180),
  accuracy_meters double precision,
  recorded_at timestamptz not null,
  created_at timestamptz not null default now()
);
create index on public.cad_location_history (unit_id, recorded_at);

create schema dispatch;

-- Whether the unit's crew lists this person, as checked in or as due. (This function and the next set no search path, so
-- that Postgres inlines them in queries over an event's thousands of shifts.)
create function dispatch.names(unit public.cad_units, person text, is_checked_in boolean) returns boolean
language sql stable as $$
  select coalesce(unit.crew_data @> jsonb_build_array(
    jsonb_build_object('bubble_user_id', person, 'checked_in', is_checked_in)), false)
$$;

-- Whether somebody works on the unit by this shift: the shift is assigned to the unit, their staff record names it, or they
-- stand in a slot of its crew. People who are due on the unit next stand in a slot too. So a slot doesn't count for a shift
-- that is assigned elsewhere, nor for one without an assignment while the person is only due on the unit.
create function dispatch.is_on(unit public.cad_units, shift public.shifts, person staff.people) returns boolean
language sql stable as $$
  select (shift.event is null or unit.event_id is null or shift.event = unit.event_id) and (
    unit.bubble_id = trim(shift.assigned_unit)
    or unit.bubble_id = coalesce('tent-ghost-' || nullif(trim(shift.assigned_facility), ''),
      nullif(trim(shift.assigned_unit), ''), unit.bubble_id)
    and (unit.bubble_id = person.assigned_unit
      or shift.bubble_id in (unit.crew_1, unit.crew_2)
      or person.bubble_user_id in (unit.crew_1, unit.crew_2)
        and (trim(shift.assigned_facility) <> '' or not dispatch.names(unit, person.bubble_user_id, false)))
  )
$$;

-- Whether anybody on the unit's crew is checked in.
create function dispatch.is_manned(unit public.cad_units) returns boolean language sql immutable as $$
  select coalesce(unit.crew_data @> '[{"checked_in": true}]', false)
$$;

-- Whether others have taken the unit over from a provider who forgot to check out. A provider who is out with the unit alone
-- keeps it, however late it is.
create function dispatch.is_relieved(unit public.cad_units, shift public.shifts) returns boolean language sql stable as $$
  select coalesce(shift.assigned_unit = unit.bubble_id, false) and dispatch.is_manned(unit)
    and not dispatch.names(unit, shift.provider, true)
$$;

-- Whether the caller is clocked in on a shift that belongs to this unit. The last position of a shift may arrive a
-- little after its check-out.
create function caller.works_on_unit(unit public.cad_units, after_shift interval default '15 minutes') returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.shifts s, caller.person() me
    where s.provider = me.bubble_user_id and not staff.is_gone(me) and s.clock_in is not null
      and (s.clock_out is null and not dispatch.is_relieved(unit, s) or s.clock_out > now() - after_shift)
      and dispatch.is_on(unit, s, me)
  )
$$;
create function caller.works_on_unit(unit_id uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select caller.works_on_unit(u) from public.cad_units u where u.id = unit_id
$$;

alter table public.cad_units enable row level security;
create policy "staff see units" on public.cad_units for select to authenticated using ((select caller.is_staff()));
-- A unit's crew reads the charts of its patients, so event staff can't make a unit with a crew.
create policy "dispatch makes units, event staff those without a crew" on public.cad_units for insert to authenticated
  with check (
    (select (caller.person()).p_dispatch_console)
      or (select caller.runs_events())
        and coalesce(crew_1, crew_2, crew_names, crew_data::text, active_incident_id::text) is null
  );
create policy "dispatch leads units, crews report from theirs" on public.cad_units for update to authenticated
  using ((select (caller.person()).p_dispatch_console) or caller.works_on_unit(cad_units));

-- In the table itself, crews may change only their unit's position. A policy can't tell which columns change.
create function public.keep_crews_to_positions() returns trigger language plpgsql set search_path = '' as $$
declare
  position constant text[] := array['current_latitude', 'current_longitude', 'last_gps_update', 'updated_at'];
begin
  if current_user = 'authenticated' and not coalesce((caller.person()).p_dispatch_console, false)
    and to_jsonb(new) - position <> to_jsonb(old) - position then
    raise exception 'A crew reports only its position' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger keep_crews_to_positions before update on public.cad_units
  for each row execute function public.keep_crews_to_positions();

-- When a phone took its position, or now if its clock can't be right. A position from the future would stay the newest.
create function dispatch.taken_at(told timestamptz) returns timestamptz language sql stable set search_path = '' as $$
  select case when told is null or told between '2000-01-01Z' and now() then told else now() end
$$;

-- The name on the map comes from the staff record, so that nobody appears there as somebody else.
create function public.keep_position() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if tg_table_name = 'cad_location_history' then
    new.recorded_at := dispatch.taken_at(new.recorded_at);
  else
    new.last_gps_update := dispatch.taken_at(new.last_gps_update);
  end if;
  select coalesce(nullif(display_name, ''), full_name, new.display_name) into new.display_name
  from staff.people where bubble_user_id = new.bubble_user_id;
  return new;
end $$;
create trigger keep_position before insert or update on public.cad_unit_crew_locations
  for each row execute function public.keep_position();
create trigger keep_position before insert on public.cad_location_history
  for each row execute function public.keep_position();

alter table public.cad_unit_crew_locations enable row level security;
create policy "staff see crews, clients themselves" on public.cad_unit_crew_locations for select to authenticated
  using ((select caller.is_staff()) or bubble_user_id = (select (caller.person()).bubble_user_id));
create policy "crews report from their unit" on public.cad_unit_crew_locations for insert to authenticated
  with check (bubble_user_id = (select (caller.person()).bubble_user_id) and caller.works_on_unit(unit_id));
create policy "crews move on their unit" on public.cad_unit_crew_locations for update to authenticated
  using (bubble_user_id = (select (caller.person()).bubble_user_id) and caller.works_on_unit(unit_id));

alter table public.cad_location_history enable row level security;
create policy "own tracks, and all for dispatch" on public.cad_location_history for select to authenticated using (
  bubble_user_id = (select (caller.person()).bubble_user_id) or (select (caller.person()).p_dispatch_console)
);
create policy "crews report from their unit" on public.cad_location_history for insert to authenticated
  with check (bubble_user_id = (select (caller.person()).bubble_user_id) and caller.works_on_unit(unit_id));
