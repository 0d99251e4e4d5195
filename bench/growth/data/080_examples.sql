-- The people whose screens are measured, and the records that these screens show.

create view growth.examples as
select festival.legacy_id as festival,
  (select id from public.events where bubble_id = festival.legacy_id) as festival_row, festival.venue, medic.*,
  opening.bubble_id as open_shift, opening.id as open_shift_row, (
    select shift from public.shift_trade_requests where status = 'pending' and request_type = 'coverage' limit 1
  ) as offered_shift, (
    select t.id from public.timesheets t join public.shifts s on s.id::text = t.source_shift
    where s.provider = maya.bubble_user_id order by t.time_start desc limit 1
  ) as timesheet, (
    select id from public.charts where reference_event = festival.legacy_id and created_by = medic order by id limit 1
  ) as own_chart, (
    select id from public.charts where reference_event = festival.legacy_id and created_by <> medic order by id limit 1
  ) as other_chart, (select bubble_id from public.sv3_charts limit 1) as archived_chart, (
    select id from growth.threads where kind = 'all' order by number limit 1
  ) as channel, (
    select thread_id from public.thread_members m join public.threads t on t.id = m.thread_id
    where m.user_id = maya.auth_user_id and t.type = 'dm' limit 1
  ) as conversation, (
    select id from public.cad_incidents where event_id = festival.legacy_id order by incident_num limit 1
  ) as call, festival.legacy_id || '-unit-1' as unit, festival.legacy_id || '-1' as tent, (
    select id from public.ops_tasks where event_id = festival.legacy_id limit 1
  ) as task, (select source_session_id from public.projects where project_number = 5001) as booking
from staff.people maya, growth.events festival, lateral (
  select s.provider as medic, p.email as medic_email, s.bubble_id as medic_shift
  from public.shifts s join staff.people p on p.bubble_user_id = s.provider and p.p_charting and p.user_level = 2
  where s.event = festival.legacy_id and s.status = 'In Progress' and exists (
    select from public.charts where reference_event = s.event and created_by = s.provider
  )
  order by s.provider limit 1
) medic, lateral (
  select s.id, s.bubble_id from public.shifts s join growth.events e on e.legacy_id = s.event and e.is_festival
  where s.shift_start_date > now() + interval '1 day' and s.status = 'Open' order by s.shift_start_date limit 1
) opening
where maya.email = 'maya@sentrova.test' and festival.is_running;
