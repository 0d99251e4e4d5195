-- Some 20,000 events in five years and the next ten weeks. Each hundredth is a festival, and one festival runs now. Triggers
-- are off here and in the next files: nobody is notified of what happened long ago.
set session_replication_role = replica;

insert into public.venues (bubble_id, name, street_address, city, state, zip_code, full_address, type, time_zone,
  division, is_restricted, created_date, modified_date)
select growth.legacy_id(2, number), format('%s / %s %s', abbreviation, name, number), number || ' Main Street', city,
  home.state, lpad(number::text, 5, '0'),
  json_build_object('address', number || ' Main Street', 'lat', 40, 'lng', -74)::text, 'Arena', time_zone, 'Halvoric',
  number % 50 = 0, now() - interval '5 years', now() - interval '1 year'
from (
  select number, growth.number_below(51, 2) as state,
    growth.one_of('Harbor Arena', 'Union Stadium', 'Summit Hall', 'Cedar Park', 'Granite Arena', 'Liberty Hall') as name
  from generate_series(1, growth.part_of(800)) number
) venue join growth.states home on home.place = venue.state;
insert into public.venue_event_counts (venue_id, venue_name, event_count)
select bubble_id, name, growth.number_below(200, 3) from public.venues on conflict do nothing;
insert into public.venue_authorized_users (venue_bubble_id, user_id)
select bubble_id, account from public.venues, growth.crew where is_restricted and place < 40 on conflict do nothing;

create table growth.events as
with planned as (
  select number, number % 100 = 0 as is_festival, growth.number_below(growth.part_of(800)) + 1 as venue,
    date_trunc('hour', now()) + interval '1 hour' * round(24 * (number * 1900 / growth.part_of(20000)::float8 - 1825))
      as starts
  from generate_series(1, growth.part_of(20000)) number
), running as (
  select number from planned where is_festival order by abs(extract(epoch from starts - now())) limit 1
), timed as (
  select planned.number, is_festival, growth.legacy_id(2, venue) as venue, running.number is not null as is_running,
    case when running.number is null then starts else date_trunc('hour', now()) - interval '34 hours' end as starts
  from planned left join running using (number)
)
select *, growth.legacy_id(3, number) as legacy_id,
  starts + case when is_festival then interval '60 hours' else '8 hours' end as ends,
  -- Every other event is dispatched.
  is_festival or number % 2 = 0 as is_dispatched, case when is_festival then 400 else 16 end as shifts,
  case when is_festival then 40 else 3 end as units, case when is_festival then 8 else 2 end as tents
from timed;
create unique index on growth.events (number);
analyze growth.events;

insert into public.events (bubble_id, event_name, start_date, end_date, time_zone, venue, state, status, notes,
  division_visibility, ops_poc, use_cad, use_qr_bands, use_wrap_up, created_by, created_date, modified_date)
select e.legacy_id, concat_ws(' ', growth.one_of('Harvest', 'Midnight', 'Summer', 'City', 'Winter', 'Jazz', 'Derby'),
    growth.one_of('Fair', 'Marathon', 'Concert', 'Game', 'Gala', 'Weekender'), number),
  starts, ends, v.time_zone, e.venue, v.state, 'Active', 'Check in at the main gate. Uniform: red polo.',
  '{Halvoric}', poc.legacy_id, is_dispatched, is_dispatched, is_dispatched, poc.legacy_id, starts - interval '60 days',
  least(now(), starts - interval '20 days')
from growth.events e join public.venues v on v.bubble_id = e.venue
join growth.crew poc on poc.role = 'Operations' and poc.place = 0;

insert into public.medical_facilities (bubble_id, facility_name, event, level, status, created_date, modified_date)
select legacy_id || '-' || tent, case when tent = 1 then 'Main Treatment Tent' else 'First Aid ' || tent end, legacy_id,
  case when tent = 1 then 'ALS' else 'BLS' end, 'active', starts, starts
from growth.events, generate_series(1, tents) tent;

insert into public.incident_locations (bubble_id, event, name, lat, lng, location_type, linked_medical_facility)
select legacy_id || '-place-' || place, legacy_id, case when place <= tents then 'Tent ' else 'Gate ' end || place, 40,
  -74, case when place <= tents then 'facility' when place % 3 = 0 then 'staging' else 'reference' end,
  case when place <= tents then legacy_id || '-' || place end
from growth.events, generate_series(1, tents + units) place where is_dispatched;

insert into public.cad_units (bubble_id, event_id, unit_id_searchable, unit_type, asset_type, status, status_changed_at,
  created_at, updated_at)
select legacy_id || '-unit-' || unit, legacy_id, 'MEDIC ' || unit, 'Medical Cart - BLS', 'Golf Cart',
  case when now() between starts and ends then 'Available' else 'OOS - Logged Off' end, starts, starts,
  least(ends, now())
from growth.events, generate_series(1, units) unit where is_dispatched;
