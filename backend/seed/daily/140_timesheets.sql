-- Hours of the last days besides those of the shifts: office work, calls and forgotten hours.

-- Removes the hours of earlier demo days.
delete from public.incoming_calls where exists (
  select from public.timesheets t where t.bubble_id = 'call:' || incoming_calls.id and t.created_at < now()
);
delete from public.timesheets where starts_with(bubble_id, 'demo_') or starts_with(bubble_id, 'call:');

-- The providers' past shifts began a whole number of days ago and lasted eight hours. These hours must not overlap them.
create temporary table office (
  number serial, who text, ago interval, lasted interval, category text, notes text, status text default 'Submitted',
  type text default 'admin', flags text[] default '{}'
) on commit drop;

insert into office (who, ago, lasted, category, notes) values
  ('Maya', '3 hours', '45 minutes', 'Meetings & Debriefs', 'Debrief'),
  ('Maya', '1 day 4 hours', '1 hour 30 minutes', 'Chart Review', 'Went through the charts of the last weekend.'),
  ('Maya', '3 days 5 hours', '2 hours', 'Load Out', 'Brought the tents back to the depot.'),
  ('Owen', '1 day 9 hours', '2 hours 15 minutes', 'Chart Review', 'Audited 14 charts, 3 went back.'),
  ('Grace', '2 days 11 hours', '50 minutes', 'Meetings & Debriefs', 'Hydration clinic: what we need next month.'),
  ('Uma', '2 hours', '50 minutes', 'Uniforms & Inventory', 'Counted the jackets. Ten in size M are missing.'),
  ('Uma', '1 hour', '35 minutes', 'Load In', 'Two pallets for the stadium.'),
  ('Uma', '1 day 6 hours', '4 hours 10 minutes', 'Uniforms & Inventory', 'Packed the orders for the new crew.'),
  ('Ruben', '5 hours', '3 hours', 'Recruitment and Onboarding', 'Six first interviews, two second ones.'),
  ('Ruben', '1 day 5 hours', '3 hours 20 minutes', 'Recruitment and Onboarding', 'Checked certificates.'),
  ('Sofia', '4 hours', '2 hours', 'Scheduling & Staff Management', 'Filled the open shifts of next week.'),
  ('Marcus', '1 day 3 hours', '1 hour', 'Client Relations', 'Call with the stadium about the second tent.'),
  ('Milo', '1 day 7 hours', '1 hour 20 minutes', 'Load In', 'Set up the medical tent.');

insert into office (who, ago, lasted, category, notes, status, type, flags) values
  ('Dario', '80 minutes', null, 'Operations & Planning', 'Radio plan for tonight.', 'In Progress', 'admin', '{}'),
  -- Hours without an end stay pending, as no reviewer can approve them.
  ('Uma', '7 hours', null, null, null, 'Pending', 'shift', '{admin_override}'),
  ('Hana', '1 day 8 hours', '2 hours', 'Load Out', 'I helped to take down the tents after the game. My phone had no battery left, so I could not start the timer before we were done.',
    'Submitted', 'admin', '{missed}'),
  ('Ruben', '2 days 6 hours', '1 hour', 'Administrative Tasks', 'Entered twice by mistake.', 'Discarded', 'admin', '{}'),
  ('Elena', '2 days 4 hours', '1 hour 40 minutes', 'Operations & Planning', 'Medical plan for the half marathon.',
    'Ready to Submit', 'admin', '{}');

insert into public.timesheets (bubble_id, type, task, category, status, contractor, time_start, time_end,
  actual_time_start, actual_time_end, timesheet_date, time_interval, notes, flags)
select 'demo_hours_' || number, type, coalesce(category, 'Shift'), category, status,
  coalesce(p.auth_user_id::text, p.bubble_user_id), began, began + lasted, began, began + lasted, began,
  extract(epoch from lasted), notes, flags
from office join staff.people p on p.email = lower(who) || '@sentrova.test' and not staff.is_gone(p), lateral (select now() - ago as began) at
where status <> 'In Progress' or not exists (
  select from public.timesheets t where t.contractor = p.auth_user_id::text and t.type = 'admin' and t.time_end is null
    and t.status = 'In Progress'
);

with call as (
  insert into public.incoming_calls (caller_name, from_number, created_at)
  values ('Paula Finch', '+12125550177', now() - interval '5 hours') returning *
)
insert into public.timesheets (bubble_id, type, task, status, contractor, time_start, time_end, timesheet_date,
  time_interval, notes)
select 'call:' || call.id, 'call', 'Phone Support Call', 'Pending', p.auth_user_id, call.created_at,
  call.created_at + interval '11 minutes', call.created_at, 660,
  'The caller could not find the staff entrance. Dario sent her to the north lot and told the crew at the gate.'
from call, staff.people p where p.email = 'dario@sentrova.test' and not staff.is_gone(p);

-- Sofia has reviewed some of these hours. If she can't, another reviewer has.
select set_config('request.jwt.claims', json_build_object('sub', auth_user_id)::text, true)
from staff.people person where (staff.in_force(person)).p_time_review and auth_user_id is not null
  and email not in ('maya@sentrova.test', 'ruben@sentrova.test', 'grace@sentrova.test')
order by email = 'sofia@sentrova.test' desc, email limit 1;
-- Without a reviewer, none of these hours are reviewed.
delete from office where auth.uid() is null;

select public.timesheet_reject(t.id, reason)
from office, public.timesheets t, (values
  ('Maya', 'Debrief', 'The debrief took longer than that. Please correct the end.'),
  ('Ruben', 'Checked certificates.', 'This overlaps with the interviews of that day.')
) rejected (who, notes, reason)
where office.who = rejected.who and office.notes = rejected.notes and t.bubble_id = 'demo_hours_' || office.number;

select hours.correct(t.id, jsonb_build_object('time_end', t.time_end - interval '15 minutes'), 'The depot closes at that time.')
from office, public.timesheets t
where office.category = 'Load Out' and office.who = 'Maya' and t.bubble_id = 'demo_hours_' || office.number;

select hours.approve(t.id)
from office, public.timesheets t
where (office.who, office.category) in (('Maya', 'Load Out'), ('Grace', 'Meetings & Debriefs'))
  and t.bubble_id = 'demo_hours_' || office.number;

update public.timesheets t set approver = sofia.bubble_user_id, approval_date_time = time_end + interval '1 day'
from staff.people sofia
where sofia.email = 'sofia@sentrova.test' and t.status in ('Approved', 'Exported for Payout') and approver is null;

-- The history dates the reviewer's changes to soon after the hours ended, not all to this moment.
update public.timesheet_history h
set changed_at = t.time_end + case when h.field = 'status' then interval '50 minutes' else interval '45 minutes' end
from public.timesheets t
where t.id = h.timesheet_id and starts_with(t.bubble_id, 'demo_hours_');

select set_config('request.jwt.claims', '', true);
