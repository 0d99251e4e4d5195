-- How people get to events far away, and where they sleep there. Travel coordinators plan it in the web front end.

create table public.travel_requests (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users on delete cascade,
  project_id uuid references public.projects on delete set null,
  mode text not null default 'flight',
  status text not null default 'requested',
  -- The status of the trip before its traveler was deactivated, which cancels it. The trip gets this status back when the
  -- traveler comes back.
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
  -- The account of a driver who works for the firm. Other drivers have only a name and a number.
  driver_user_id uuid references staff.people (auth_user_id) on update cascade on delete set null,
  driver_name text,
  driver_phone text,
  -- The driver who was deactivated. They get the run back when they return, unless somebody else drives by then.
  left_by uuid references staff.people (auth_user_id) on update cascade on delete set null,
  pickup_time timestamptz,
  pickup_tz text,
  location text,
  constraint "a run is short" check (length(concat(direction, driver_name, driver_phone, pickup_tz, location)) <= 2000)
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

-- Whether the trip is past in every time zone: its last day, and one more, are over.
create function travel.is_past(trip public.travel_requests) returns boolean
language sql stable set search_path = '' as $$
  select coalesce(greatest(trip.window_end + 2, (
    select max(greatest(depart_at, arrive_at)) + interval '1 day' from public.travel_flight_segments
    where travel_request_id = trip.id
  )) < now(), false)
$$;

-- Whether the traveler may no longer see where they slept. The next guests in the same house get its new door code.
create function travel.is_over(trip public.travel_requests) returns boolean
language sql stable set search_path = '' as $$
  select trip.status = 'cancelled' or travel.is_past(trip)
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

-- What travelers prefer for a trip, for the coordinator who books it.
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
    -- The traveler was asked for their airport, and has answered.
    needs_departure_confirmation = needs_departure_confirmation and p_departure_airport_code is null,
    status = case when status = 'info_needed' and p_departure_airport_code is not null then 'acknowledged' else status end
  where id = p_request_id and user_id = caller.account() and status not in ('cancelled', 'completed');
  if not found then
    raise exception 'This trip can no longer be changed.' using errcode = 'P0002';
  end if;
end $$;

-- The list of frequent-flyer numbers takes the place of the stored one.
create function public.save_my_travel_profile(p_ktn text default null, p_frequent_flyer jsonb default '[]') returns void
language plpgsql security definer set search_path = '' as $$
declare me uuid := caller.account();
begin
  perform caller.must(me is not null);
  if jsonb_typeof(p_frequent_flyer) is distinct from 'array' or jsonb_array_length(p_frequent_flyer) > 100 then
    raise exception 'Too many frequent-flyer numbers.' using errcode = '22023';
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
  perform activity.start('rpc_action', 'travel_profile_viewed', 'Traveler numbers of ' || viewed.full_name,
    'travel_profile', p_user_id::text, viewed.id);
end $$;

-- The time zone of a trip's event.
create function travel.zone_of(trip public.travel_requests) returns text
language sql stable security definer set search_path = '' as $$
  select public.event_zone(bubble_id) from public.events where project_id = trip.project_id limit 1
$$;

-- The time zone in which an airport run is planned: its own, or else that of the event.
create function travel.zone_of(run public.travel_pickups) returns text
language sql stable security definer set search_path = '' as $$
  select coalesce(run.pickup_tz, (
    select travel.zone_of(trip) from public.travel_requests trip where id = run.travel_request_id
  ))
$$;

-- Whether an airport run is still to come. A plane may be late, so a run counts for some hours after its time.
create function travel.is_ahead(run public.travel_pickups) returns boolean
language sql stable set search_path = '' as $$
  select coalesce(run.pickup_time > now() - interval '6 hours', not exists (
    select from public.travel_requests trip where id = run.travel_request_id and travel.is_past(trip)
  ))
$$;

-- The airport runs that the caller drives.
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
    and travel.is_ahead(run)
  order by run.pickup_time, run.id
$$;

create function travel.is_on(run public.travel_pickups) returns boolean
language sql stable set search_path = '' as $$
  select exists (select from public.travel_requests where id = run.travel_request_id and status <> 'cancelled')
$$;

-- The name of the driver for whom the traveler looks out. A deactivated driver still counts until somebody else drives.
create function travel.driver_of(run public.travel_pickups) returns text
language sql stable set search_path = '' as $$
  select coalesce((select full_name from staff.people where auth_user_id = run.driver_user_id), run.driver_name,
    (select full_name from staff.people where auth_user_id = run.left_by))
$$;

-- The time zone, or UTC if Postgres doesn't know it: coordinators also enter zones in their own words. (It would take a
-- tenth of a second to look a zone up in the list of all.)
create function travel.known_zone(zone text) returns text
language plpgsql stable set search_path = '' as $$
begin
  perform now() at time zone zone;
  return coalesce(zone, 'UTC');
exception when invalid_parameter_value then
  return 'UTC';
end $$;

-- The day and time of a moment, such as: Dec 24, 07:00
create function travel.moment_in_words(at timestamptz, zone text) returns text
language sql stable set search_path = '' as $$
  select to_char(at at time zone zone, 'Mon FMDD, ') || public.clock_time(at, zone)
$$;

-- An airport run in words, such as: Elena Brooks · Dec 24, 07:00 · JFK, terminal 5. The name is the traveler's. In notices
-- to the traveler, `who` is the driver's name, or empty without one.
create function travel.summary_of(run public.travel_pickups, who text default null) returns text
language sql stable set search_path = '' as $$
  select concat_ws(' · ', nullif(coalesce(who, traveller.full_name), ''),
    travel.moment_in_words(run.pickup_time, zone), run.location)
  from public.travel_requests trip
  left join staff.people traveller on traveller.auth_user_id = trip.user_id,
  lateral travel.known_zone(travel.zone_of(run)) zone
  where trip.id = run.travel_request_id
$$;

-- A trip in words, such as: Late Show Season 9 · Dec 24 – Dec 27
create function travel.summary_of(trip public.travel_requests) returns text
language sql stable set search_path = '' as $$
  select concat_ws(' · ', coalesce((select project_name from public.projects where id = trip.project_id), 'Travel'),
    to_char(trip.window_start, 'Mon FMDD') || coalesce(' – ' || to_char(trip.window_end, 'Mon FMDD'), ''))
$$;
