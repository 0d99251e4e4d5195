-- The event that runs now has been dispatched by Dario since it began: two calls are done, two are under way and one
-- waits for a unit.
create temporary table board on commit drop as
select e.bubble_id as event, (v.full_address::jsonb ->> 'lat')::double precision as lat,
  (v.full_address::jsonb ->> 'lng')::double precision as lng, dario.auth_user_id as account, dario.bubble_user_id as dispatcher
from demo_events e join venues v on v.bubble_id = e.venue and v.full_address like '{%', staff.people dario
where e.use_cad and now() between e.start_date and e.end_date and dario.email = 'dario@sentrova.test';

-- The logs name Dario as the dispatcher.
select set_config('legacy.user_id', dispatcher, true) from board;

insert into cad_units (bubble_id, event_id, unit_id_searchable, unit_type, asset_type, status, post, crew_names, shift_end,
  current_latitude, current_longitude, last_gps_update, status_changed_at)
select concat('demo_unit_', event, '_', sign), event, sign, type, asset, status, post, crew, now() + interval '5 hours',
  lat + north, lng + east, now() - seen, now() - interval '25 minutes'
from board, (values
  ('CART 3', 'Medical Cart - ALS', 'Golf Cart', 'Available', 'Post 1', 'Jo Ames, Rafi Cole', 0.0008, -0.0006, interval '1 minute'),
  ('BIKE 4', 'Medical Bike Unit', 'Bicycle', 'Available', 'Post 2', 'Lou Sandoval', -0.0007, 0.0009, interval '2 minutes'),
  ('AMB 5', 'Ambulance - ALS', 'Ambulance', 'Available', 'Dock 3', 'Kit Moreau, Dana Webb', -0.0003, -0.0011, interval '30 seconds'),
  ('CART 6', 'Medical Cart - BLS', 'Golf Cart', 'OOS - Meal Break', null, 'Ines Duarte, Pat Olsen', 0.0004, 0.0002, interval '14 minutes'),
  ('FIELD 7', 'Field Squad - BLS', 'On Foot', 'OOS - Logged Off', null, null, null, null, null)
) unit (sign, type, asset, status, post, crew, north, east, seen);

insert into cad_incidents (event_id, incident_num, call_type, status, priority, source, details, location, location_id,
  location_lat, location_lng, involved_units, created_by, created_by_initials, created_by_name, created_at)
select board.event, number, type, 'Pending', priority, source, details, place, l.bubble_id, l.lat, l.lng,
  case when number <= 2 then '{BIKE 4}' else '{}' end::text[], account, 'DP', 'Dario Petrov', now() - ago
from board cross join (values
  (1, 'INJURY', 3, 'Security', 'Cut on the hand, bandaged', 'Post 1', interval '2 hours 20 minutes'),
  (2, 'HEAT', 2, 'Guest Services', 'Dizzy after queuing', 'Post 2', interval '95 minutes'),
  (3, 'SYNCOPE', 1, 'Guest Services', 'Fainted on the stairs, awake again', 'Post 2', interval '22 minutes'),
  (4, 'INTOX', 3, 'Security', 'Sits by the gate, friends with her', 'Post 1', interval '12 minutes'),
  (5, 'ALLERGY', 2, 'Vendor', 'Rash after eating, breathes well', 'Dock 3', interval '4 minutes')
) call (number, type, priority, source, details, place, ago)
left join incident_locations l on l.event = board.event and l.name = place
order by number;
insert into cad_incident_logs (incident_id, action, action_type, actor_id, actor_initials, logged_at)
select i.id, 'GENERATED THIS INCIDENT.', 'generated', i.created_by, i.created_by_initials, i.created_at
from cad_incidents i join board on event = i.event_id;
update cad_incidents set status = 'Completed' from board where event_id = event and incident_num <= 2;

update cad_units u set status = 'Assigned', active_incident_id = i.id
from board join cad_incidents i on i.event_id = event
where u.event_id = event and (i.incident_num, u.unit_id_searchable) in ((3, 'AMB 5'), (4, 'CART 3'));
update cad_units set status = 'En Route' from board where event_id = event and unit_id_searchable in ('AMB 5', 'CART 3');
update cad_units set status = 'On Scene' from board where event_id = event and unit_id_searchable = 'AMB 5';

-- Hana and Milo, who begin soon, are the next crew of FIELD 7.
update shifts s set assigned_unit = concat('demo_unit_', board.event, '_FIELD 7')
from board, staff.people p
where s.event = board.event and s.clock_in is null and s.shift_start_date between now() and now() + interval '2 hours'
  and p.bubble_user_id = s.provider and p.email in ('hana@sentrova.test', 'milo@sentrova.test');

-- Units whose crew has checked in are available.
update cad_units u set status = 'Available', post = 'Post 2'
from board, shifts s
where u.event_id = board.event and s.assigned_unit = u.bubble_id and s.clock_in is not null and s.clock_out is null;
select dispatch.refresh_crews(event) from board;

-- The units were sent to their calls some minutes ago, not at this moment.
update cad_units set status_changed_at = now() - interval '8 minutes' from board
where event_id = event and active_incident_id is not null;
update cad_incident_logs l set logged_at = l.logged_at - interval '8 minutes'
from cad_incidents i, board where i.id = l.incident_id and i.event_id = event and l.action_type <> 'generated';
update cad_unit_history_log l set logged_at = l.logged_at - interval '8 minutes' from board where l.event_id = event;
update cad_event_activity_log l set logged_at = l.logged_at - interval '8 minutes' from board
where l.event_id = event and l.logged_at >= now();

with entry as (
  insert into cad_event_activity_log (event_id, body, source_type, actor_id, actor_initials, actor_name, logged_at)
  select event, body, 'field_ops', dispatcher, 'DP', 'Dario', now() - ago
  from board, (values
    ('Doors open. All posts manned.', interval '2 hours 50 minutes'),
    ('North gate closed for ten minutes, use dock 3.', interval '40 minutes')
  ) entry (body, ago)
  returning id, body
)
insert into cad_event_activity_acks (entry_id, user_id, user_name, user_initials)
select entry.id, p.bubble_user_id, p.first_name, 'MA' from entry, staff.people p
where starts_with(entry.body, 'North gate') and p.email = 'marcus@sentrova.test';

select set_config('legacy.user_id', '', true);
