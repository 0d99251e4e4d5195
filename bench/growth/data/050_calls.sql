-- The calls that were dispatched: a few at each event, and many at a festival.
set session_replication_role = replica;

create table growth.calls as
select gen_random_uuid() as id, legacy_id as event_id, call, 1 + call % units as unit, taken_at,
  taken_at + interval '30 minutes' < now() as is_over
from growth.events, lateral (select case when is_festival then 500 else 5 end as calls) busy,
  generate_series(1, calls) call,
  lateral (select starts + (least(ends, now()) - starts) * (call / calls::float8) as taken_at) moment
where is_dispatched and starts < now();

insert into public.cad_incidents (id, event_id, incident_num, call_type, call_type_label, status, priority, source,
  details, involved_units, location, disposition, created_at, updated_at)
select id, event_id, call, 'SICK', 'Sick person', case when is_over then 'Completed' else 'Pending' end, 1 + call % 3,
  'Radio', 'Feels dizzy after the first set.', array['MEDIC ' || unit], 'Section ' || call,
  case when is_over then 'Treated' end, taken_at, taken_at
from growth.calls;
insert into public.cad_incident_logs (incident_id, action, action_type, unit_id_searchable, actor_initials, logged_at)
select id, 'UNIT MEDIC ' || unit || ' ▶ EN ROUTE', 'unit_status', 'MEDIC ' || unit, 'DP',
  taken_at + step * interval '4 minutes'
from growth.calls, generate_series(1, 5) step;
insert into public.cad_unit_history_log (unit_id, event_id, entry_type, body, actor_initials, logged_at)
select unit.id, call.event_id, 'status_change', 'En Route', 'SYS', taken_at
from growth.calls call join public.cad_units unit on unit.bubble_id = call.event_id || '-unit-' || call.unit;
insert into public.cad_event_activity_log (event_id, body, source, source_type, actor_initials, actor_name, logged_at)
select event_id, 'MEDIC ' || unit || ': En Route', 'system', 'unit', 'DP', 'Dario', taken_at from growth.calls;

insert into public.ops_tasks (event_id, task_type, title, status, priority, created_at)
select legacy_id, 'restock', 'Restock: First Aid ' || task,
  case when now() between starts and ends and task % 3 = 0 then 'open' else 'completed' end, task * 1024, starts
from growth.events, generate_series(1, case when is_festival then 80 else 2 end) task
where is_dispatched and starts < now();
insert into public.ops_task_history (task_id, action, new_value, created_at)
select id, 'status_change', '{"status": "completed"}', created_at from public.ops_tasks, generate_series(1, 3);
