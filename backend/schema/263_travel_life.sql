-- What a change of a trip, an airport run, an event or a person brings with it for travelers and drivers.

-- All changes of travel plans go one after the other. People fetch each other from the airport, so two changes could lock
-- the same people in opposite order.
create function travel.take_turn() returns trigger language plpgsql as $$
begin
  perform pg_advisory_xact_lock(hashtextextended('travel', 0));
  return null;
end $$;

do $$
declare part text;
begin
  foreach part in array array['requests', 'flight_segments', 'lodgings', 'lodging_spots', 'lodging_assignments', 'pickups',
    'rentals', 'rideshares'] loop
    execute format('create trigger take_turn before insert or update or delete on public.travel_%s
      for each statement execute function travel.take_turn()', part);
  end loop;
end $$;

-- Phones that follow travel ------------------------------------------------------------------------------------------------

-- Phones of travelers and drivers follow this to learn at once that something has changed for them. Drivers may not read the
-- trips themselves.
create table public.travel_changes (
  account uuid primary key references auth.users on delete cascade,
  changed_at timestamptz not null default now()
);
alter table public.travel_changes enable row level security;
create policy "own" on public.travel_changes for select to authenticated using (account = (select caller.account()));
revoke insert, update, delete, truncate on public.travel_changes from anon, authenticated;
alter publication supabase_realtime add table public.travel_changes;

create function travel.reach(accounts uuid[]) returns void
language sql set search_path = '' as $$
  insert into public.travel_changes (account) select id from auth.users where id = any (accounts) order by id
  on conflict (account) do update set changed_at = excluded.changed_at
$$;

create function travel.reach_traveller() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform travel.reach(array(
    select user_id from public.travel_requests where id in (old.travel_request_id, new.travel_request_id)
  ));
  return null;
end $$;

create function travel.reach_driver() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform travel.reach(array[old.driver_user_id, new.driver_user_id]);
  return null;
end $$;
create trigger reach_driver after insert or update or delete on public.travel_pickups
  for each row execute function travel.reach_driver();

create function travel.reach_all_of_trip() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform travel.reach(array[old.user_id, new.user_id]
    || array(select driver_user_id from public.travel_pickups where travel_request_id = new.id));
  return null;
end $$;
create trigger reach_all after insert or update or delete on public.travel_requests
  for each row execute function travel.reach_all_of_trip();

create function travel.reach_guests() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform travel.reach(array(
    select user_id from public.travel_requests trip
    join public.travel_lodging_assignments stay on stay.travel_request_id = trip.id where new.id in (lodging_id, spot_id)
  ));
  return null;
end $$;
create trigger reach_guests after update on public.travel_lodgings for each row execute function travel.reach_guests();
create trigger reach_guests after update on public.travel_lodging_spots for each row execute function travel.reach_guests();

do $$
declare part text;
begin
  foreach part in array array['flight_segments', 'lodging_assignments', 'pickups', 'rentals', 'rideshares'] loop
    execute format('create trigger reach_traveller after insert or update or delete on public.travel_%s
      for each row execute function travel.reach_traveller()', part);
  end loop;
end $$;

-- Travelers and drivers call each other at the airport, so their phones need a new name or number.
create function travel.reach_companions() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.travel_pickups set direction = direction
  where driver_user_id = new.auth_user_id
    or travel_request_id in (select id from public.travel_requests where user_id = new.auth_user_id);
  return null;
end $$;
create trigger reach_companions after update of full_name, phone, phone_e164 on staff.people for each row
  when ((old.full_name, old.phone, old.phone_e164) is distinct from (new.full_name, new.phone, new.phone_e164))
  execute function travel.reach_companions();

-- Notices ------------------------------------------------------------------------------------------------------------------

-- Tells these people what has become of something since they last heard of it. They hear nothing if it is as they know it,
-- or if they didn't know of it. Returns whether there was something to tell.
create function travel.tell(
  people staff.people[], subject text, type text, title text, body text, before text[], after text[],
  rights text[] default null
) returns boolean language plpgsql set search_path = '' as $$
begin
  before := coalesce(market.unsay(subject), before);
  if before is null or before is not distinct from after then
    return false;
  end if;
  perform market.tell(people, title, body, jsonb_build_object('type', type), 'travel', (subject, before, null)::market.news,
    rights => rights);
  return true;
end $$;

create function travel.tell(
  account uuid, about uuid, type text, title text, body text, before text[], after text[]
) returns boolean language sql set search_path = '' as $$
  select travel.tell(array[person], concat_ws(' ', 'travel', about, account), type, title, body, before, after)
  from staff.people person where auth_user_id = account
$$;

create function travel.tell_coordinators(about text, title text, body text, before text[], after text[]) returns boolean
language sql set search_path = '' as $$
  select travel.tell(array(select p from staff.people p where p_travel_coordination), 'travel ' || about,
    'travel_to_replan', title, body, before, after, '{p_travel_coordination}')
$$;

-- When and where the driver and the traveler meet.
create function travel.plan_of(run public.travel_pickups) returns text[]
language sql stable as $$
  select array[run.pickup_time::text, run.location]
$$;

-- Tells the driver and the traveler what becomes of an airport run. Coordinators tell people of a new run themselves.
create function travel.tell_of_run() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  trip public.travel_requests;
  old_driver constant text := travel.driver_of(old);
  new_driver constant text := travel.driver_of(new);
  is_moved constant boolean := travel.plan_of(new) <> travel.plan_of(old);
begin
  select * into trip from public.travel_requests where id = old.travel_request_id and status <> 'cancelled';
  -- A run whose time was in the past by mistake counts too, if its new time is still to come.
  if activity.actor() is null or trip.id is null
    or not travel.is_ahead(old) and (tg_op = 'DELETE' or not travel.is_ahead(new))
  then
    return null;
  elsif new.driver_user_id is distinct from old.driver_user_id then
    perform travel.tell(old.driver_user_id, old.id, 'travel_pickup_driver_changed', 'You''re no longer driving this airport run',
      travel.summary_of(old), travel.plan_of(old), null);
  end if;
  if tg_op = 'DELETE' then
    perform travel.tell(trip.user_id, old.id, 'travel', 'Your airport ride is cancelled',
      travel.summary_of(old, coalesce(old_driver, '')), travel.plan_of(old), null);
    return null;
  end if;
  perform travel.tell(new.driver_user_id, new.id, 'travel_pickup_driver_changed', 'Your airport run has changed',
    travel.summary_of(new), case new.driver_user_id when old.driver_user_id then travel.plan_of(old) end,
    travel.plan_of(new));
  perform travel.tell(trip.user_id, new.id, 'travel',
    'Your airport ride has ' || case when is_moved then 'changed' else 'a new driver' end,
    travel.summary_of(new, coalesce(case when new.left_by is null then new_driver end, '')),
    travel.plan_of(old) || coalesce(old_driver, new_driver), travel.plan_of(new) || coalesce(new_driver, old_driver));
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
  -- A traveler who is deactivated, or comes back, hears neither that their trip is cancelled nor that it is on again.
  is_traveller_away constant boolean :=
    tg_op = 'UPDATE' and new.status_before_leaving is distinct from old.status_before_leaving;
begin
  if travel.is_over(trip) or activity.actor() is null and not is_traveller_away then
    return old;
  elsif not is_traveller_away then
    perform travel.tell(trip.user_id, trip.id, 'travel', 'Your trip is ' || becomes, travel.summary_of(trip),
      array[is_off::text], array[(not is_off)::text]);
  end if;
  perform travel.tell(run.driver_user_id, run.id, 'travel_pickup_driver_changed', 'Your airport run is ' || becomes,
    travel.summary_of(run), case when is_off then plan else '{off}' end, case when is_off then '{off}' else plan end)
  from public.travel_pickups run, travel.plan_of(run) plan where travel_request_id = trip.id and travel.is_ahead(run);
  -- While the trip was cancelled, nobody looked for another driver.
  perform travel.tell_coordinators(run.id::text, 'This airport run needs a driver', travel.summary_of(run),
    case when not is_off then array['here'] end, array[case when is_off then 'here' else 'gone' end])
  from public.travel_pickups run where travel_request_id = trip.id and left_by is not null and travel.is_ahead(run);
  return old;
end $$;
create trigger tell_of_trip after update of status on public.travel_requests for each row
  when ((new.status = 'cancelled') <> (old.status = 'cancelled')) execute function travel.tell_of_trip();
-- This trigger must run before the trip is deleted: its airport runs are deleted with it, and then nobody could be told of
-- them.
create trigger tell_of_lost_trip before delete on public.travel_requests for each row execute function travel.tell_of_trip();

create function travel.preferences_of(trip public.travel_requests) returns text[]
language sql stable as $$
  select array[trip.departure_airport_code, trip.traveler_outbound_earliest_at::text, trip.traveler_return_earliest_at::text,
    trip.traveler_notes]
$$;

-- Coordinators read a traveler's preferences when they book. This tells them of later changes, such as: Home after Aug 4,
-- 18:00
create function travel.tell_of_preferences() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  about constant text := new.id || ' preferences';
  wishes constant text[] := travel.preferences_of(new);
  known constant text[] := coalesce(market.unsay('travel ' || about), travel.preferences_of(old));
  zone constant text := travel.known_zone(travel.zone_of(new));
  news constant text := (
    select string_agg(words, ' · ') from unnest(wishes, known, array[
      'From ' || new.departure_airport_code,
      'Leaves after ' || travel.moment_in_words(new.traveler_outbound_earliest_at, zone),
      'Home after ' || travel.moment_in_words(new.traveler_return_earliest_at, zone),
      new.traveler_notes
    ]) wish (is_now, was, words) where is_now is distinct from was
  );
begin
  perform travel.tell_coordinators(about, full_name || ' has new flight preferences',
    concat_ws(E'\n', travel.summary_of(new), news), known, wishes)
  from staff.people where auth_user_id = new.user_id;
  return null;
end $$;
create trigger tell_of_preferences after update on public.travel_requests for each row
  when (new.status in ('booked', 'changed', 'planned', 'confirmed') and new.user_id = caller.account()
    and travel.preferences_of(new) is distinct from travel.preferences_of(old))
  execute function travel.tell_of_preferences();

-- What a traveler reads of their flights.
create function travel.flights_of(trip uuid) returns text[]
language sql stable set search_path = '' as $$
  select array(
    select concat(airline, ' ', flight_number, ' ', from_airport_code, ' ', to_airport_code, ' ', depart_at, ' ', arrive_at)
    from public.travel_flight_segments where travel_request_id = trip order by 1
  )
$$;

-- Some coordinators change a flight, others delete all flights and enter them anew. So this notes all that the flights have
-- been since the traveler last heard of them. `still_differ` compares this with the flights when the notice is to be sent.
create function travel.tell_of_flights() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if activity.actor() is not null then
    perform market.tell(array[person], 'Your flights have changed', travel.summary_of(trip), '{"type": "travel"}', 'travel',
      (subject, coalesce(market.unsay(subject), array[flights::text]) || flights, null)::market.news)
    from public.travel_requests trip join staff.people person on person.auth_user_id = trip.user_id,
    concat('flights ', trip.id) subject, travel.flights_of(trip.id) flights
    where trip.id in (old.travel_request_id, new.travel_request_id);
  end if;
  return coalesce(new, old);
end $$;
create trigger tell_of_flights before insert or update or delete on public.travel_flight_segments
  for each row execute function travel.tell_of_flights();

-- Whether a traveler has to hear of their flights. They don't if all flights are as at first, or if some were only added:
-- the coordinator who books flights tells them of those.
create function travel.still_differ(subject text, noted text[]) returns boolean
language sql stable set search_path = '' as $$
  select exists (
    select from public.travel_requests trip, travel.flights_of(trip.id) flights
    where subject = 'flights ' || trip.id and not travel.is_over(trip)
      and noted[1] <> flights::text and not noted[2:] <@ flights
  )
$$;

-- Who leaves and comes back ---------------------------------------------------------------------------------------------

-- People who are deactivated, or no longer staff, fetch nobody from the airport, and nobody fetches them. Coordinators must
-- find another driver, and may get the fare back.
create function travel.free_runs() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  trip public.travel_requests;
  run public.travel_pickups;
begin
  for trip in
    update public.travel_requests t set status = 'cancelled', status_before_leaving = status
    where user_id = new.auth_user_id and status <> 'completed' and not travel.is_over(t) returning *
  loop
    perform travel.tell_coordinators(trip.id::text, new.full_name || ' won''t be traveling', travel.summary_of(trip),
      '{here}', '{gone}');
  end loop;
  for run in
    update public.travel_pickups r
    set driver_user_id = null, driver_name = null, driver_phone = null, left_by = new.auth_user_id
    where driver_user_id = new.auth_user_id and travel.is_ahead(r) returning *
  loop
    if travel.is_on(run) then
      perform travel.tell_coordinators(run.id::text, new.full_name || ' won''t be driving',
        travel.summary_of(run), '{here}', '{gone}');
    end if;
  end loop;
  return null;
end $$;
create trigger free_runs after update of disabled, user_level on staff.people for each row
  when (not staff.is_gone(old) and staff.is_gone(new)) execute function travel.free_runs();

create function travel.give_runs_back() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  trip public.travel_requests;
  run public.travel_pickups;
begin
  for trip in
    update public.travel_requests
    set status = case status when 'cancelled' then status_before_leaving else status end, status_before_leaving = null
    where user_id = new.auth_user_id and status_before_leaving is not null returning *
  loop
    if not travel.is_over(trip) then
      perform travel.tell_coordinators(trip.id::text, new.full_name || ' will be traveling after all', travel.summary_of(trip),
        '{gone}', '{here}');
    end if;
  end loop;
  for run in
    update public.travel_pickups r set driver_user_id = case when travel.is_ahead(r) then left_by end, left_by = null
    where left_by = new.auth_user_id returning *
  loop
    if run.driver_user_id is not null and travel.is_on(run)
      and travel.tell_coordinators(run.id::text, new.full_name || ' will be driving after all',
        travel.summary_of(run), '{gone}', '{here}')
    then
      perform travel.tell(run.driver_user_id, run.id, 'travel_pickup_driver_changed', 'You''re driving this airport run after all',
        travel.summary_of(run), '{off}', travel.plan_of(run));
    end if;
  end loop;
  return null;
end $$;
create trigger give_runs_back after update of disabled, user_level on staff.people for each row
  when (staff.is_gone(old) and not staff.is_gone(new)) execute function travel.give_runs_back();

create function travel.settle_run() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- Forms send what was left empty as an empty text.
  new.driver_name := nullif(trim(new.driver_name), '');
  new.location := nullif(trim(new.location), '');
  -- Once somebody else drives, the deactivated driver doesn't get the run back any more.
  if old.left_by = new.left_by and coalesce(new.driver_user_id::text, new.driver_name) is not null then
    new.left_by := null;
    perform market.unsay('travel ' || new.id);
  end if;
  return new;
end $$;
create trigger settle_run before insert or update on public.travel_pickups for each row execute function travel.settle_run();

-- Events and shifts -----------------------------------------------------------------------------------------------------

-- Whether the trip leads to this event, and its traveler may still go. A project may have events all year, so the days count
-- too. A deactivated traveler may be back in time.
create function travel.leads_to(trip public.travel_requests, event public.events) returns boolean
language sql stable set search_path = '' as $$
  select trip.project_id = event.project_id and coalesce(trip.window_start <= event.end_date::date + 1, true)
    and coalesce(trip.window_end >= event.start_date::date - 1, true)
    and (trip.status <> 'cancelled' or trip.status_before_leaving is not null) and not travel.is_past(trip)
$$;

-- If an event moves or is deleted, the travel plans for it no longer fit.
create function travel.follow_event() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  has_trips constant boolean := exists (
    select from public.travel_requests trip where travel.leads_to(trip, old) or travel.leads_to(trip, new)
  );
begin
  if activity.actor() is not null then
    perform travel.tell_coordinators(old.id::text,
      coalesce(old.event_name, 'An event') || case tg_op when 'DELETE' then ' is cancelled' else ' has moved' end,
      'Travel is planned for it.',
      case when has_trips then array[old.start_date::text, old.end_date::text, old.venue] end,
      case tg_op when 'UPDATE' then array[new.start_date::text, new.end_date::text, new.venue] end);
  end if;
  return null;
end $$;
create trigger follow_moved_event after update of start_date, end_date, venue on public.events for each row
  when ((old.start_date, old.end_date, old.venue) is distinct from (new.start_date, new.end_date, new.venue))
  execute function travel.follow_event();
create trigger follow_lost_event after delete on public.events for each row execute function travel.follow_event();

-- Whether somebody has another shift at an event to which the trip leads.
create function travel.works_there(person text, trip public.travel_requests, besides uuid) returns boolean
language sql stable set search_path = '' as $$
  select exists (
    select from public.shifts other join public.events its on its.bubble_id = other.event
    where other.provider = person and other.id <> besides and market.expected(other) is not null
      and travel.leads_to(trip, its)
  )
$$;

-- The people whom a driver takes to or from an event where the driver has no other shift, such as: Drives Elena Brooks and 1
-- more
create function travel.driven_by(driver staff.people, event public.events, besides uuid) returns text
language sql stable set search_path = '' as $$
  select 'Drives ' || (array_agg(traveler.full_name order by run.pickup_time))[1]
    || coalesce(' and ' || nullif(count(distinct traveler.id) - 1, 0) || ' more', '')
  from public.travel_pickups run
  join public.travel_requests trip on trip.id = run.travel_request_id and travel.leads_to(trip, event)
  join staff.people traveler on traveler.auth_user_id = trip.user_id
  where run.driver_user_id = driver.auth_user_id and travel.is_ahead(run)
    and not travel.works_there(driver.bubble_user_id, trip, besides)
$$;

-- Tells coordinators if somebody who travels to an event, or drives others there, loses their last shift there, or gets
-- their first one. People who do both are told of in one notice. If somebody who only drives has a shift again, this just
-- takes back a notice that wasn't sent yet.
create function travel.follow_shift(before public.shifts, after public.shifts) returns void
language plpgsql set search_path = '' as $$
declare
  loser constant text := nullif(market.expected(before), shift_life.holder(after));
  winner constant text := nullif(market.expected(after), shift_life.holder(before));
begin
  if activity.actor() is null or coalesce(loser, winner) is null then
    return;
  end if;
  perform travel.tell_coordinators(coalesce(trip.id::text, concat_ws(' ', p.id, e.id)) || ' shifts',
    concat_ws(' ', p.full_name, case when is_new then 'is now scheduled for' else 'is no longer scheduled for' end, e.event_name),
    concat_ws(' · ', driven, case when trip.id is not null then travel.summary_of(trip) end),
    case when trip.id is not null or not is_new then array[(not is_new)::text] end, array[is_new::text])
  from (values (loser, before.event, false), (winner, after.event, true)) change (person, event, is_new)
  join staff.people p on p.bubble_user_id = person
  join public.events e on e.bubble_id = change.event
  left join public.travel_requests trip on trip.user_id = p.auth_user_id and travel.leads_to(trip, e)
    and not travel.works_there(person, trip, coalesce(after.id, before.id))
  cross join travel.driven_by(p, e, coalesce(after.id, before.id)) driven
  where is_new or coalesce(trip.id::text, driven) is not null;
end $$;
