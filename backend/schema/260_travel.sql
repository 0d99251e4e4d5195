-- How people get to events far away, and where they sleep there. Travel coordinators plan it in the web front end.

create table public.travel_requests (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users on delete cascade,
  project_id uuid references public.projects on delete set null,
  mode text not null default 'flight',
  status text not null default 'requested',
  -- What it was until its traveller was deactivated, which cancels it. With them it comes back.
  status_before_leaving text,
  departure_airport_code text,
  departure_airport_name text,
  departure_airport_tz text,
  traveler_outbound_earliest_at timestamptz check (isfinite(traveler_outbound_earliest_at)),
  traveler_return_earliest_at timestamptz check (isfinite(traveler_return_earliest_at)),
  traveler_notes text check (length(traveler_notes) <= 5000),
  needs_departure_confirmation boolean not null default false,
  window_start date,
  window_end date,
  confirmation_code text,
  created_at timestamptz not null default now(),
  constraint "a request is short" check (length(concat(mode, status, departure_airport_code, departure_airport_name,
    departure_airport_tz, confirmation_code)) <= 1000)
);
create index on public.travel_requests (user_id, created_at desc);
create index on public.travel_requests (project_id);

create table public.travel_flight_segments (
  id uuid primary key default gen_random_uuid(),
  travel_request_id uuid not null references public.travel_requests on delete cascade,
  direction text,
  leg_order integer not null default 1,
  airline text,
  flight_number text,
  from_airport_code text,
  from_airport_tz text,
  to_airport_code text,
  to_airport_tz text,
  depart_at timestamptz,
  arrive_at timestamptz
);
create index on public.travel_flight_segments (travel_request_id);

create table public.travel_lodgings (
  id uuid primary key default gen_random_uuid(),
  type text,
  label text,
  location text,
  access_code text,
  wifi_ssid text,
  wifi_password text,
  notes text
);

create table public.travel_lodging_spots (
  id uuid primary key default gen_random_uuid(),
  lodging_id uuid not null references public.travel_lodgings on delete cascade,
  label text not null
);
create index on public.travel_lodging_spots (lodging_id);

create table public.travel_lodging_assignments (
  id uuid primary key default gen_random_uuid(),
  travel_request_id uuid not null references public.travel_requests on delete cascade,
  lodging_id uuid not null references public.travel_lodgings on delete cascade,
  spot_id uuid references public.travel_lodging_spots on delete set null,
  created_at timestamptz not null default now()
);
create index on public.travel_lodging_assignments (travel_request_id);
create index on public.travel_lodging_assignments (lodging_id);

create table public.travel_pickups (
  id uuid primary key default gen_random_uuid(),
  travel_request_id uuid not null references public.travel_requests on delete cascade,
  direction text not null default 'arrival',
  -- One of the firm's people, by their account. Others are known by name and number alone.
  driver_user_id uuid references staff.people (auth_user_id) on update cascade on delete set null,
  driver_name text,
  driver_phone text,
  -- Who was to drive until they were deactivated. Unless others do, it comes back with them.
  left_by uuid references staff.people (auth_user_id) on update cascade on delete set null,
  pickup_time timestamptz,
  pickup_tz text,
  location text
);
create index on public.travel_pickups (travel_request_id);
create index on public.travel_pickups (driver_user_id);
create index on public.travel_pickups (left_by);

create table public.travel_rentals (
  id uuid primary key default gen_random_uuid(),
  travel_request_id uuid not null references public.travel_requests on delete cascade,
  rental_company text,
  vehicle text,
  confirmation_code text,
  pickup_location text,
  pickup_at timestamptz,
  created_at timestamptz not null default now()
);
create index on public.travel_rentals (travel_request_id);

create table public.travel_rideshares (
  id uuid primary key default gen_random_uuid(),
  travel_request_id uuid not null references public.travel_requests on delete cascade,
  service text,
  pickup_location text,
  pickup_at timestamptz,
  created_at timestamptz not null default now()
);
create index on public.travel_rideshares (travel_request_id);

create table public.user_travel_profile (
  user_id uuid primary key references auth.users on delete cascade,
  known_traveler_number text check (length(known_traveler_number) <= 100),
  updated_at timestamptz not null default now()
);

create table public.user_frequent_flyer (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users on delete cascade,
  airline text not null check (length(airline) between 1 and 200),
  number text not null check (length(number) between 1 and 100),
  created_at timestamptz not null default now()
);
create index on public.user_frequent_flyer (user_id, created_at);

create schema travel;
grant usage on schema travel to authenticated, service_role;

create function travel.may_plan() returns boolean
language sql stable set search_path = '' as $$
  select coalesce((caller.person()).p_travel_coordination, false)
$$;

-- The next people in the same house get its new door code: whoever was there before mustn't. A day more than the trip has
-- leaves room for every zone.
create function travel.is_over(trip public.travel_requests) returns boolean
language sql stable set search_path = '' as $$
  select trip.status = 'cancelled' or coalesce(greatest(trip.window_end + 2, (
    select max(greatest(depart_at, arrive_at)) + interval '1 day' from public.travel_flight_segments
    where travel_request_id = trip.id
  )) < now(), false)
$$;

-- The caller's own trips: all of them, or those that aren't over.
create function travel.own(only_current boolean) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select id from public.travel_requests t
  where user_id = caller.account() and not (only_current and travel.is_over(t))
$$;

alter table public.travel_requests enable row level security;
create policy "own travel" on public.travel_requests for select to authenticated
  using (user_id = (select caller.account()));

alter table public.travel_flight_segments enable row level security;
create policy "own flights" on public.travel_flight_segments for select to authenticated
  using (travel_request_id in (select travel.own(false)));

alter table public.travel_lodging_assignments enable row level security;
create policy "where one sleeps" on public.travel_lodging_assignments for select to authenticated
  using (travel_request_id in (select travel.own(true)));

alter table public.travel_lodgings enable row level security;
create policy "where one sleeps" on public.travel_lodgings for select to authenticated using (
  id in (select lodging_id from public.travel_lodging_assignments where travel_request_id in (select travel.own(true)))
);

alter table public.travel_lodging_spots enable row level security;
create policy "where one sleeps" on public.travel_lodging_spots for select to authenticated using (
  id in (select spot_id from public.travel_lodging_assignments where travel_request_id in (select travel.own(true)))
);

alter table public.travel_pickups enable row level security;
create policy "own rides" on public.travel_pickups for select to authenticated
  using (travel_request_id in (select travel.own(true)));

alter table public.travel_rentals enable row level security;
create policy "own cars" on public.travel_rentals for select to authenticated
  using (travel_request_id in (select travel.own(true)));

alter table public.travel_rideshares enable row level security;
create policy "own rides" on public.travel_rideshares for select to authenticated
  using (travel_request_id in (select travel.own(true)));

alter table public.user_travel_profile enable row level security;
create policy "one's own numbers, and all for who books" on public.user_travel_profile for select to authenticated
  using (user_id = (select caller.account()) or (select travel.may_plan()));

alter table public.user_frequent_flyer enable row level security;
create policy "one's own numbers, and all for who books" on public.user_frequent_flyer for select to authenticated
  using (user_id = (select caller.account()) or (select travel.may_plan()));

do $$
declare planned text;
begin
  foreach planned in array array['requests', 'flight_segments', 'lodgings', 'lodging_spots', 'lodging_assignments', 'pickups',
    'rentals', 'rideshares'] loop
    execute format('create policy "travel coordinators" on public.travel_%s to authenticated
      using ((select travel.may_plan())) with check ((select travel.may_plan()))', planned);
    execute format('revoke truncate on public.travel_%s from anon, authenticated', planned);
  end loop;
end $$;
revoke insert, update, delete, truncate on public.user_travel_profile, public.user_frequent_flyer from anon, authenticated;

-- What travellers say about a trip, for whoever books it.
create function public.submit_travel_preferences(
  p_request_id uuid, p_departure_airport_code text default null, p_departure_airport_name text default null,
  p_departure_airport_tz text default null, p_outbound_earliest_at timestamptz default null,
  p_return_earliest_at timestamptz default null, p_notes text default null
) returns void language plpgsql security definer set search_path = '' as $$
begin
  update public.travel_requests set
    departure_airport_code = p_departure_airport_code,
    departure_airport_name = p_departure_airport_name,
    departure_airport_tz = p_departure_airport_tz,
    traveler_outbound_earliest_at = p_outbound_earliest_at,
    traveler_return_earliest_at = p_return_earliest_at,
    traveler_notes = p_notes,
    -- They were asked for their airport, and have answered.
    needs_departure_confirmation = needs_departure_confirmation and p_departure_airport_code is null,
    status = case when status = 'info_needed' and p_departure_airport_code is not null then 'acknowledged' else status end
  where id = p_request_id and user_id = caller.account() and status not in ('cancelled', 'completed');
  if not found then
    raise exception 'This trip can no longer be changed.' using errcode = 'P0002';
  end if;
end $$;

-- The list takes the place of the one before.
create function public.save_my_travel_profile(p_ktn text default null, p_frequent_flyer jsonb default '[]') returns void
language plpgsql security definer set search_path = '' as $$
declare me uuid := caller.account();
begin
  perform caller.must(me is not null);
  if jsonb_typeof(p_frequent_flyer) is distinct from 'array' or jsonb_array_length(p_frequent_flyer) > 100 then
    raise exception 'These are too many frequent-flyer numbers.' using errcode = '22023';
  end if;
  insert into public.user_travel_profile (user_id, known_traveler_number) values (me, nullif(trim(p_ktn), ''))
  on conflict (user_id) do update set known_traveler_number = excluded.known_traveler_number, updated_at = now();
  delete from public.user_frequent_flyer where user_id = me;
  insert into public.user_frequent_flyer (user_id, airline, number, created_at)
  select me, trim(entry ->> 'airline'), trim(entry ->> 'number'), now() + place * interval '1 microsecond'
  from jsonb_array_elements(p_frequent_flyer) with ordinality sent (entry, place);
end $$;

create function public.log_travel_profile_view(p_user_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare viewed staff.people;
begin
  perform caller.must(p_user_id = caller.account() or travel.may_plan());
  select * into viewed from staff.people where auth_user_id = p_user_id;
  perform activity.begin('rpc_action', 'travel_profile_viewed', 'Traveler numbers of ' || viewed.full_name,
    'travel_profile', p_user_id::text, viewed.id);
end $$;

-- By whose clock a run is planned: that of the event unless it names another one.
create function travel.zone_of(run public.travel_pickups) returns text
language sql stable security definer set search_path = '' as $$
  select coalesce(run.pickup_tz, (
    select public.event_zone(e.bubble_id) from public.travel_requests trip join public.events e using (project_id)
    where trip.id = run.travel_request_id limit 1
  ))
$$;

-- The airport runs that the caller drives. A plane may be late: a run stays for some hours after its time.
create function public.get_my_assigned_pickups() returns table (
  id uuid, travel_request_id uuid, direction text, traveler_name text, traveler_phone text, pickup_time timestamptz,
  pickup_tz text, location text
) language sql stable security definer set search_path = '' as $$
  select run.id, run.travel_request_id, run.direction, traveller.full_name, coalesce(traveller.phone_e164, traveller.phone),
    run.pickup_time, travel.zone_of(run), run.location
  from public.travel_pickups run
  join public.travel_requests trip on trip.id = run.travel_request_id
  left join staff.people traveller on traveller.auth_user_id = trip.user_id
  where run.driver_user_id = caller.account() and trip.status <> 'cancelled'
    and case when run.pickup_time is null then not travel.is_over(trip) else run.pickup_time > now() - interval '6 hours' end
  order by run.pickup_time, run.id
$$;

create function travel.is_ahead(run public.travel_pickups) returns boolean
language sql stable as $$
  select coalesce(run.pickup_time > now() - interval '6 hours', true)
$$;

create function travel.is_on(run public.travel_pickups) returns boolean
language sql stable set search_path = '' as $$
  select exists (select from public.travel_requests where id = run.travel_request_id and status <> 'cancelled')
$$;

create function travel.needs_driver(run public.travel_pickups) returns boolean
language sql stable set search_path = '' as $$
  select run.driver_user_id is null and run.driver_name is null and travel.is_ahead(run)
$$;

-- Whom the traveller looks out for. Whoever was deactivated is still that until others drive.
create function travel.driver_of(run public.travel_pickups) returns text
language sql stable set search_path = '' as $$
  select coalesce((select full_name from staff.people where auth_user_id = run.driver_user_id), run.driver_name,
    (select full_name from staff.people where auth_user_id = run.left_by))
$$;

-- Such as: Elena Brooks · Dec 24, 07:00 · JFK, terminal 5
create function travel.summary_of(run public.travel_pickups, who text default null) returns text
language sql stable set search_path = '' as $$
  select concat_ws(' · ', coalesce(who, traveller.full_name),
    to_char(run.pickup_time at time zone coalesce(zone.name, 'UTC'), 'Mon FMDD, HH24:MI'), run.location)
  from public.travel_requests trip
  left join staff.people traveller on traveller.auth_user_id = trip.user_id
  left join pg_catalog.pg_timezone_names zone on zone.name = travel.zone_of(run)
  where trip.id = run.travel_request_id
$$;

-- Such as: Late Show Season 9 · Dec 24 – Dec 27
create function travel.summary_of(trip public.travel_requests) returns text
language sql stable set search_path = '' as $$
  select concat_ws(' · ', coalesce((select project_name from public.projects where id = trip.project_id), 'Travel'),
    to_char(trip.window_start, 'Mon FMDD') || coalesce(' – ' || to_char(trip.window_end, 'Mon FMDD'), ''))
$$;

-- What may soon be as before names its trip or run in `about`.
create function travel.tell(
  account uuid, title text, body text, type text, about uuid default null, is_back boolean default false
) returns void language sql set search_path = '' as $$
  select market.tell(array[person], title, body, jsonb_build_object('type', type), 'travel',
    (about || ' ' || account, array[body], is_back)::market.news)
  from staff.people person where auth_user_id = account
$$;

create function travel.tell_coordinators(title text, body text, about uuid default null, is_back boolean default false)
returns void language sql set search_path = '' as $$
  select market.tell(array(select p from staff.people p where p_travel_coordination), title, body,
    '{"type": "travel_to_replan"}', 'travel', (about, array[body], is_back)::market.news)
$$;

-- Coordinators tell of a new run themselves. Whoever is on the way already must hear what becomes of it.
create function travel.tell_of_run() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  is_off constant boolean := tg_op = 'DELETE';
  trip public.travel_requests;
begin
  select * into trip from public.travel_requests where id = old.travel_request_id and status <> 'cancelled';
  if activity.actor() is null or trip.id is null or not travel.is_ahead(old) then
    return null;
  elsif is_off or new.driver_user_id is distinct from old.driver_user_id then
    perform travel.tell(old.driver_user_id, 'You no longer drive this airport run', travel.summary_of(old),
      'travel_pickup_driver_changed');
  elsif (new.pickup_time, new.location) is distinct from (old.pickup_time, old.location) then
    perform travel.tell(new.driver_user_id, 'Your airport run has changed', travel.summary_of(new),
      'travel_pickup_driver_changed');
  end if;
  if is_off then
    perform travel.tell(trip.user_id, 'Your airport ride is cancelled', travel.summary_of(old), 'travel');
  elsif (new.pickup_time, new.location) is distinct from (old.pickup_time, old.location) then
    perform travel.tell(trip.user_id, 'Your airport ride has changed', travel.summary_of(new), 'travel');
  elsif travel.driver_of(new) <> travel.driver_of(old) then
    perform travel.tell(trip.user_id, 'Your airport ride has a new driver', travel.summary_of(new, travel.driver_of(new)),
      'travel');
  end if;
  return null;
end $$;
create trigger tell_of_lost_run after delete on public.travel_pickups for each row execute function travel.tell_of_run();
create trigger tell_of_run after update of driver_user_id, driver_name, pickup_time, location on public.travel_pickups
  for each row when ((old.driver_user_id, old.driver_name, old.pickup_time, old.location) is distinct from
    (new.driver_user_id, new.driver_name, new.pickup_time, new.location))
  execute function travel.tell_of_run();

create function travel.tell_of_trip() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  is_off constant boolean := tg_op = 'DELETE' or new.status = 'cancelled';
  trip constant public.travel_requests := case when is_off then old else new end;
  becomes constant text := case when is_off then 'cancelled' else 'on again' end;
  -- Then they neither hear that it is off nor that it is on again.
  is_traveller_away constant boolean :=
    tg_op = 'UPDATE' and new.status_before_leaving is distinct from old.status_before_leaving;
begin
  if travel.is_over(trip) or activity.actor() is null and not is_traveller_away then
    return old;
  elsif not is_traveller_away then
    perform travel.tell(trip.user_id, 'Your trip is ' || becomes, travel.summary_of(trip), 'travel', trip.id, not is_off);
  end if;
  perform travel.tell(run.driver_user_id, 'Your airport run is ' || becomes, travel.summary_of(run),
    'travel_pickup_driver_changed', run.id, not is_off)
  from public.travel_pickups run where travel_request_id = trip.id and travel.is_ahead(run);
  return old;
end $$;
create trigger tell_of_trip after update of status on public.travel_requests for each row
  when ((new.status = 'cancelled') <> (old.status = 'cancelled')) execute function travel.tell_of_trip();
-- Its runs go with it, and can't be told of afterwards.
create trigger tell_of_lost_trip before delete on public.travel_requests for each row execute function travel.tell_of_trip();

-- Whoever is deactivated, or no longer staff, fetches nobody from the airport, and nobody fetches them. Coordinators must
-- find another driver, and may get the fare back.
create function travel.follow_person() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  run public.travel_pickups;
  trip public.travel_requests;
begin
  if not staff.is_gone(new) then
    for trip in
      update public.travel_requests
      set status = case status when 'cancelled' then status_before_leaving else status end, status_before_leaving = null
      where user_id = new.auth_user_id and status_before_leaving is not null returning *
    loop
      if not travel.is_over(trip) then
        perform travel.tell_coordinators(new.full_name || ' can travel again', travel.summary_of(trip), trip.id, true);
        perform travel.tell_coordinators('This airport run needs a driver', travel.summary_of(r))
        from public.travel_pickups r where travel_request_id = trip.id and left_by is not null and travel.needs_driver(r);
      end if;
    end loop;
    for run in
      update public.travel_pickups r set driver_user_id = left_by, left_by = null
      where left_by = new.auth_user_id and travel.needs_driver(r) returning *
    loop
      if travel.is_on(run) then
        perform travel.tell_coordinators(new.full_name || ' can drive this airport run again', travel.summary_of(run), run.id, true);
      end if;
    end loop;
    return null;
  end if;
  for trip in
    update public.travel_requests t set status = 'cancelled', status_before_leaving = status
    where user_id = new.auth_user_id and status <> 'completed' and not travel.is_over(t) returning *
  loop
    perform travel.tell_coordinators(new.full_name || ' can''t travel any more', travel.summary_of(trip), trip.id);
  end loop;
  for run in
    update public.travel_pickups r
    set driver_user_id = null, driver_name = null, driver_phone = null, left_by = new.auth_user_id
    where driver_user_id = new.auth_user_id and travel.is_ahead(r) returning *
  loop
    if travel.is_on(run) then
      perform travel.tell_coordinators(new.full_name || ' can''t drive this airport run any more', travel.summary_of(run),
        run.id);
    end if;
  end loop;
  return null;
end $$;
create trigger follow_traveller after update of disabled, user_level on staff.people for each row
  when (staff.is_gone(new) is distinct from staff.is_gone(old)) execute function travel.follow_person();

-- Flights that are booked for an event lead to the wrong day or place once it has moved.
create function travel.follow_event() returns trigger
language plpgsql security definer set search_path = '' as $$
declare trips constant bigint := (
  select count(*) from public.travel_requests trip
  where project_id = old.project_id and not travel.is_over(trip)
    -- A project may have events all year.
    and coalesce(window_start <= old.end_date::date + 1, true) and coalesce(window_end >= old.start_date::date - 1, true)
);
begin
  if trips > 0 and activity.actor() is not null then
    perform travel.tell_coordinators(old.event_name || case tg_op when 'DELETE' then ' is cancelled' else ' has moved' end,
      case trips when 1 then 'A trip is planned for it.' else trips || ' trips are planned for it.' end);
  end if;
  return null;
end $$;
create trigger follow_moved_event after update of start_date, end_date, venue on public.events for each row
  when ((old.start_date, old.end_date, old.venue) is distinct from (new.start_date, new.end_date, new.venue))
  execute function travel.follow_event();
create trigger follow_lost_event after delete on public.events for each row execute function travel.follow_event();
