-- Travelers who are away for an event or about to leave. What people have entered about these trips is removed each day.
delete from travel_requests where id::text like '8a000000-%';

insert into travel_requests (id, user_id, project_id, mode, status, departure_airport_code, departure_airport_name,
  departure_airport_tz, traveler_notes, window_start, window_end, confirmation_code, created_at)
select ('8a000000-0000-4000-8000-' || lpad(number::text, 12, '0'))::uuid, person.id, p.id, mode,
  case when staff.is_gone(traveler) then 'cancelled' else status end, code, airport, tz,
  trip.notes, today + starts, today + ends, confirmation, now() - make_interval(days => 10 - number)
from (values
  (1, 'ruben', 1046, 'flight', 'booked', 'MIA', 'Miami Intl', 'America/New_York', null, 0, 3, 'QK7R2M'),
  (2, 'grace', 1044, 'flight', 'acknowledged', 'BUF', 'Buffalo Niagara Intl', 'America/New_York', 'Aisle seat, please.', 5, 9,
    null),
  (3, 'elena', 1046, 'flight', 'booked', 'PIT', 'Pittsburgh Intl', 'America/New_York', null, 0, 3, 'VX31PD'),
  (4, 'maya', null, 'train', 'booked', null, null, null, null, 3, 5, 'BOS-7712'),
  (5, 'owen', null, 'train', 'booked', null, null, null, null, 3, 5, 'BOS-7713')
) trip (number, who, project, mode, status, code, airport, tz, notes, starts, ends, confirmation)
cross join (select (now() at time zone 'America/New_York')::date as today) calendar
join auth.users person on person.email = who || '@sentrova.test'
join staff.people traveler on traveler.auth_user_id = person.id
left join projects p on p.project_number = project;

insert into travel_flight_segments (travel_request_id, direction, leg_order, airline, flight_number, from_airport_code,
  from_airport_tz, to_airport_code, to_airport_tz, depart_at, arrive_at)
select ('8a000000-0000-4000-8000-' || lpad(trip::text, 12, '0'))::uuid, direction, leg, 'Northeast Air', flight, origin,
  'America/New_York', destination, 'America/New_York', date_trunc('hour', now()) + departs,
  date_trunc('hour', now()) + departs + interval '2 hours 50 minutes'
from (values
  -- Ruben has arrived, and his flight back isn't booked yet.
  (1, 'outbound', 1, '418', 'MIA', 'JFK', interval '-6 hours'),
  (3, 'outbound', 1, '77', 'PIT', 'JFK', interval '2 hours'),
  (3, 'return', 1, '78', 'JFK', 'PIT', interval '3 days')
) flight (trip, direction, leg, flight, origin, destination, departs);

insert into travel_lodgings (id, type, label, location, access_code, wifi_ssid, wifi_password, notes) values
  ('8b000000-0000-4000-8000-000000000001', 'house', 'Crew house Signal Street', '212 Signal Street, New York, NY 10019',
    '4471#', 'crewhouse', 'quiet-after-ten', 'Towels are in the hall. Take the back door after 22:00.'),
  ('8b000000-0000-4000-8000-000000000002', 'rv', 'Crew RV 3', 'Lot C, row 2', '0963', null, null, null)
on conflict do nothing;
insert into travel_lodging_spots (id, lodging_id, label) values
  ('8c000000-0000-4000-8000-000000000001', '8b000000-0000-4000-8000-000000000001', 'Room 2'),
  ('8c000000-0000-4000-8000-000000000002', '8b000000-0000-4000-8000-000000000001', 'Room 3')
on conflict do nothing;
insert into travel_lodging_assignments (travel_request_id, lodging_id, spot_id) values
  ('8a000000-0000-4000-8000-000000000001', '8b000000-0000-4000-8000-000000000001', '8c000000-0000-4000-8000-000000000001'),
  ('8a000000-0000-4000-8000-000000000003', '8b000000-0000-4000-8000-000000000001', '8c000000-0000-4000-8000-000000000002');

-- Dario picks the travelers up.
insert into travel_pickups (travel_request_id, direction, driver_user_id, pickup_time, pickup_tz, location)
select ('8a000000-0000-4000-8000-' || lpad(trip::text, 12, '0'))::uuid, direction, dario.auth_user_id,
  date_trunc('hour', now()) + due, 'America/New_York', place
from (values
  (3, 'arrival', interval '5 hours', 'JFK, terminal 5, door 3'),
  (1, 'departure', interval '3 days', '212 Signal Street')
) run (trip, direction, due, place)
join staff.people dario on dario.email = 'dario@sentrova.test' and not staff.is_gone(dario);

insert into travel_rentals (travel_request_id, rental_company, vehicle, confirmation_code, pickup_location, pickup_at) values
  ('8a000000-0000-4000-8000-000000000001', 'Harborline Cars', 'Minivan', 'HL-20931', 'JFK, level 1', now() - interval '2 hours');
insert into travel_rideshares (travel_request_id, service, pickup_location, pickup_at) values
  ('8a000000-0000-4000-8000-000000000003', 'Shared van', 'JFK, terminal 5', now() + interval '6 hours');

insert into user_travel_profile (user_id, known_traveler_number)
select auth_user_id, '104738291' from staff.people where email = 'grace@sentrova.test'
on conflict do nothing;
insert into user_frequent_flyer (user_id, airline, number)
select auth_user_id, 'Northeast Air', 'NE 5520 118' from staff.people where email = 'grace@sentrova.test'
  and not exists (select from user_frequent_flyer where user_id = auth_user_id);
