insert into fleet_vehicles (id, name, plate, is_active) values
  ('8f000000-0000-4000-8000-000000000001', 'Ambulance 5', 'NJ MED-205', true),
  ('8f000000-0000-4000-8000-000000000002', 'Supply Truck', 'NY 48-LKT', true),
  ('8f000000-0000-4000-8000-000000000003', 'Cart Trailer', null, true),
  ('8f000000-0000-4000-8000-000000000004', 'Old Crew Van', 'NY 11-ABW', false);

insert into vehicle_maintenance_records (vehicle_id, category, title, document_path, issue_date, expiry_date, uploaded_by,
  created_at)
select vehicle::uuid, category, title, vehicle || '/' || file, current_date - since, current_date - since + 365,
  uma.bubble_user_id, now() - make_interval(days => since)
from (values
  ('8f000000-0000-4000-8000-000000000001', 'inspection', 'State safety inspection', 'inspection.jpg', 90),
  ('8f000000-0000-4000-8000-000000000001', 'registration', 'Registration card', 'registration.jpg', 200),
  ('8f000000-0000-4000-8000-000000000002', 'insurance', 'Insurance card', 'insurance.jpg', 30)
) paper (vehicle, category, title, file, since)
join staff.people uma on uma.email = 'uma@sentrova.test';
