-- The operations tasks of the event that runs now.
insert into ops_tasks (event_id, task_type, title, details, deadline, created_by, assigned_to, notes, created_at)
select e.bubble_id, type, title, details::jsonb, now() + due, poster.auth_user_id, holder.auth_user_id, task.notes,
  now() - ago
from (values
  ('equipment_delivery', 'Delivery: Main Treatment Tent',
    '{"destination": "Main Treatment Tent", "equipment_notes": "Two folding cots and a privacy screen"}',
    interval '3 hours', 'dario', null, null, interval '2 hours'),
  ('staff_shuttle', 'Shuttle: Gate 3 → Dock 3',
    '{"origin": "Gate 3", "destination": "Dock 3", "passenger_notes": "Night crew, four people with bags"}',
    interval '20 minutes', 'dario', 'sofia', 'The north road is closed to carts.', interval '50 minutes'),
  ('restock', 'Restock: Medical Aid Station', '{"location": "Medical Aid Station", "items": "Gauze, ice packs, water"}',
    null::interval, 'marcus', null, null, interval '15 minutes')
) task (type, title, details, due, poster_name, holder_name, notes, ago)
join demo_events e on e.use_cad and now() between e.start_date and e.end_date
join staff.people poster on poster.email = poster_name || '@sentrova.test'
left join staff.people holder on holder.email = holder_name || '@sentrova.test' and errands.may_run(holder)
order by ago desc;
