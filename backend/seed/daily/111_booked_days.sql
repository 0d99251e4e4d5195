-- Two projects have days ahead: a race on one day, and a festival with a night.
delete from public.rs_dates where bubble_id like 'demo\_day\_%';

update public.projects set source_session_id = md5('demo request ' || project_number)::uuid
where project_number in (1042, 1044) and source_session_id is null;

with booked as (
  insert into public.rs_dates (bubble_id, session_id, date, start_time, end_time)
  select format('demo_day_%s_%s', project_number, days), source_session_id, current_date + days, begins, ends
  from (values (1042, 12, '07:00', '15:00'), (1044, 20, '12:00', '20:00'), (1044, 21, '19:00', '03:00'))
    day (number, days, begins, ends)
  join public.projects on project_number = number
  returning *
)
insert into public.rs_services (bubble_id, date_id, session_id, service_name, quantity)
select format('%s_%s', booked.bubble_id, service), booked.id, session_id, service, quantity
from booked, (values ('EMT', 3), ('Medic', 1), ('EMT Supervisor', 1), ('BLS Ambulance', 1)) wanted (service, quantity);
