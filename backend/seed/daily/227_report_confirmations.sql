update public.events set progress_report_recipients = '["safety@ironbridge.test"]'
where bubble_id not like 'local\_%' and use_cad and now() between start_date and end_date and progress_report_recipients is null;

-- One report of the event that runs now waits for somebody to look at it.
with plan as (
  insert into public.event_progress_report_schedules (event_id, label, period_start_at, period_end_at)
  select id, 'First hours', start_date, start_date + interval '2 hours' from public.events
  where bubble_id not like 'local\_%' and use_cad and now() between start_date and end_date and not exists (
    select from public.report_confirmation_requests r where r.event_id = events.id
  )
  returning *
)
insert into public.report_confirmation_requests (event_id, schedule_id, period_start_at, period_end_at, auto_deceased_count)
select event_id, id, period_start_at, period_end_at, 1 from plan;
