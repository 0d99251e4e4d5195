-- Clients have booked the days and hours of their events.
delete from public.rs_dates where session_id in (
  select source_session_id from public.projects join demo_events on project_id = projects.id
);

with booked as (
  insert into public.rs_dates (session_id, date, start_time, end_time)
  select source_session_id, day, to_char(begins, 'HH24:MI'), to_char(ends, 'HH24:MI')
  from demo_events e
  join public.projects p on p.id = e.project_id
  cross join lateral (select start_date at time zone e.time_zone, end_date at time zone e.time_zone) hours (begins, ends)
  cross join generate_series(begins, ends, interval '1 day') day
  where end_date > now()
  returning id, session_id
)
insert into public.rs_services (date_id, session_id, service_name, quantity)
select booked.id, session_id, service, quantity
from booked, (values ('EMT', 3), ('Medic', 1), ('EMT Supervisor', 1), ('BLS Ambulance', 1)) wanted (service, quantity);
