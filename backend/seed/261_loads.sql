-- Uma takes the equipment to Chicago. The way back is still a draft.
insert into fleet_bol_locations (id, name, address_line1, city, state, zip) values
  ('8e000000-0000-4000-8000-000000000001', 'Depot North', '18 Foundry Lane', 'Harrison', 'NJ', '07029'),
  ('8e000000-0000-4000-8000-000000000002', 'Prairie Wind Festival Grounds', '3200 Lakeline Drive', 'Chicago', 'IL', '60616');

insert into fleet_trips (id, trip_code, event_name, driver_user_id)
select ('8d000000-0000-4000-8000-00000000000' || number)::uuid, code, event, uma.auth_user_id
from (values (1, 'TR-118', 'Prairie Wind Weekender'), (2, 'TR-104', 'Orchard Cup')) trip (number, code, event)
join staff.people uma on uma.email = 'uma@sentrova.test';

insert into fleet_bols (id, trip_id, bol_number, direction, status, origin_location_id, destination_location_id,
  destination_freetext, vehicle_id, signed_at, pdf_storage_path, created_at)
select ('8d000000-0000-4000-8000-00000000001' || number)::uuid, ('8d000000-0000-4000-8000-00000000000' || trip)::uuid,
  bol, direction, status, '8e000000-0000-4000-8000-000000000001', destination::uuid, place,
  '8f000000-0000-4000-8000-000000000002', now() - signed, pdf, now() - age
from (values
  (1, 1, '2026-0118', 'outbound', 'ready', '8e000000-0000-4000-8000-000000000002', null, null::interval,
    'demo/bol-2026-0118.pdf', interval '1 day'),
  (2, 1, '2026-0119', 'return', 'draft', null, 'Depot North', null, null, interval '1 day'),
  (3, 2, '2026-0104', 'outbound', 'signed', null, 'Old Orchard Raceway, gate 2', interval '6 days', null, interval '7 days')
) load (number, trip, bol, direction, status, destination, place, signed, pdf, age);

insert into fleet_bol_items (bol_id, quantity, description, is_hazmat, hazmat_note, sort_order)
select ('8d000000-0000-4000-8000-00000000001' || load)::uuid, quantity, description, note is not null, note, place
from (values
  (1, 4, 'Treatment cots', null, 1),
  (1, 6, 'Oxygen cylinders, size D', 'Compressed gas: keep upright and strapped.', 2),
  (1, 2, 'Trauma bags', null, 3),
  (3, 1, 'Command tent', null, 1)
) item (load, quantity, description, note, place);
