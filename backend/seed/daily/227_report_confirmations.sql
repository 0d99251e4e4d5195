update public.events e set progress_report_recipients = '["safety@ironbridge.test"]'
from demo_events where demo_events.id = e.id and e.use_cad and now() between e.start_date and e.end_date;

-- Removes reports of past demo events that still wait for somebody to check them.
delete from public.event_progress_report_schedules schedule using public.report_confirmation_requests request, demo_events
where request.schedule_id = schedule.id and request.status = 'pending' and demo_events.id = schedule.event_id
  and demo_events.end_date < now() and request.created_at in (select begun_at from platform.demo_days);

-- A report of the event that runs now waits for somebody to check it.
with plan as (
  insert into public.event_progress_report_schedules (event_id, label, period_start_at, period_end_at)
  select id, 'First hours', start_date, start_date + interval '2 hours' from demo_events
  where use_cad and now() between start_date and end_date
  returning *
)
insert into public.report_confirmation_requests (event_id, schedule_id, period_start_at, period_end_at, auto_deceased_count)
select event_id, id, period_start_at, period_end_at, 1 from plan;
