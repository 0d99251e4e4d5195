-- 400,000 shifts, always four of the same kind. Nobody has two shifts on one day.
set session_replication_role = replica;

create table growth.shifts as
with pools as (
  select e.number as event, legacy_id as event_id, is_running, pool, tents, units, is_dispatched,
    starts + interval '4 hours' * case when is_festival then pool % 13 else 0 end as starts,
    growth.one_of('EMT', 'EMT', 'EMT', 'EMT', 'Paramedic', 'Paramedic', 'RN') as type
  from growth.events e, generate_series(1, shifts / 4) pool
), openings as (
  select pools.*, growth.number_below(size, 1.4) as place, random() as fate
  from pools join growth.crew_sizes on role = type, generate_series(1, 4)
), asked as (
  select openings.*, crew.id as person,
    row_number() over (partition by crew.id, (starts at time zone 'UTC')::date order by is_running desc, starts) as turn
  from openings join growth.crew on role = type and crew.place = openings.place
), filled as (
  -- The further ahead a shift is, the less often it has a provider.
  select *, turn = 1 and random() < 1 - greatest(0, extract(epoch from starts - now()) / 86400 / 150) as is_taken
  from asked
)
select gen_random_uuid() as id, growth.legacy_id(4, row_number() over ()) as legacy_id, row_number() over () as number,
  event, event_id, type, starts, starts + interval '8 hours' as ends, event_id || '-' || 1 + pool % tents as tent,
  case when is_dispatched and pool % 2 = 0 then event_id || '-unit-' || 1 + pool % units end as unit,
  case when is_taken then person end as person,
  case
    when starts < now() - interval '8 hours' and not is_taken then 'Empty'
    when starts < now() - interval '8 hours' then case when fate < 0.04 then 'Cancelled' else 'Completed' end
    when not is_taken then case when fate < 0.3 and starts > now() then 'Unpublished' else 'Open' end
    when starts < now() then 'In Progress'
    when fate < 0.1 then 'Unpublished'
    when starts < now() + interval '7 days' then 'Confirmed'
    else 'Assigned'
  end as status
from filled;
create unique index on growth.shifts (number);
analyze growth.shifts;

insert into public.shifts (id, bubble_id, event, provider, type, status, shift_start_date, shift_end_date,
  assigned_facility, assigned_unit, shift_notes, mode, tab, confirmation, clock_in, clock_out, created_by, created_date,
  modified_date)
select s.id, legacy_id, event_id, p.bubble_user_id, type, status, starts, ends, tent, unit,
  'Bring your own stethoscope.', 'supabase', 'scheduling',
  case when status in ('Confirmed', 'In Progress', 'Completed') then starts - interval '2 days' end,
  case when status in ('In Progress', 'Completed') then starts end, case when status = 'Completed' then ends end,
  'office', starts - interval '60 days', least(now(), ends)
from growth.shifts s left join staff.people p on p.id = s.person;

-- Hours ---------------------------------------------------------------------------------------------------------------

insert into public.timesheets (type, task, status, contractor, source_shift, time_start, time_end, actual_time_start,
  actual_time_end, timesheet_date, time_interval, check_in_lat, check_in_long, created_at, updated_at)
select 'shift', 'Shift', case
    when over_at is null then 'In Progress'
    when ends > now() - interval '10 days' then 'Pending'
    when ends > now() - interval '20 days' then 'Approved'
    else 'Exported for Payout'
  end, p.auth_user_id, s.id, starts, over_at, starts, over_at, starts, 28800, 40, -74, starts, least(now(), ends)
from growth.shifts s join staff.people p on p.id = s.person,
  lateral (select case when s.status = 'Completed' then ends end as over_at) work
where s.status in ('In Progress', 'Completed');

insert into public.timesheets (type, task, category, status, contractor, time_start, time_end, timesheet_date,
  time_interval, created_at)
select 'admin', 'Planning', 'Planning', case when day < 10 then 'Submitted' else 'Exported for Payout' end,
  auth_user_id, morning, morning + interval '7 hours', morning, 25200, morning
from staff.people, generate_series(1, 1800) day,
  lateral (select date_trunc('day', now()) - day * interval '1 day' as morning) begins
where p_time_tracking and not disabled and day % 7 < 5 and user_level >= 5;

insert into public.timesheet_history (timesheet_id, changed_at, changed_by_role, field, old_value, new_value)
select id, time_end + interval '3 days', 'reviewer', 'status', 'Pending', 'Approved' from public.timesheets
where status = 'Exported for Payout';

-- Bids, blocked times and requests ------------------------------------------------------------------------------------

-- Open shifts get more answers than shifts that had a provider from the start.
insert into public.shift_interest (user_id, shift_id, shift_bubble_id, state, event, answered_start, answered_end,
  admin_outcome, admin_outcome_at, created_at, updated_at)
select distinct on (crew.id, asked.id) crew.id, asked.id, asked.legacy_id, answer, event_id, starts, ends,
  case when decided_at is not null then 'declined_by_scheduler' end, decided_at, asked_at, asked_at
from (
  select s.*, growth.number_below(size, 1.2) as place,
    growth.one_of('interested', 'interested', 'not_interested', 'not_available') as answer,
    least(starts - interval '20 days', now() - interval '1 hour') + random() * interval '1 hour' as asked_at
  from growth.shifts s join growth.crew_sizes on role = type,
    generate_series(1, case when status = 'Open' then 6 when number % 3 = 0 then 2 else 0 end)
  where status not in ('Unpublished', 'Empty')
) asked join growth.crew on role = type and crew.place = asked.place,
  lateral (select case when starts < now() and answer = 'interested' then starts - interval '9 days' end as decided_at)
    decision;

insert into public.availability_blocks (user_id, starts_at, ends_at, source, reason)
select id, evening, evening + interval '6 hours', 'manual', 'Family'
from (
  select id, date_trunc('hour', now()) + interval '1 hour' * (growth.number_below(8760) - 6570) as evening
  from growth.crew, generate_series(1, 40)
) busy;
insert into public.availability_blocks (user_id, starts_at, ends_at, source, shift_id)
select user_id, answered_start, answered_end, 'shift_response', shift_id
from public.shift_interest where state = 'not_available';

insert into public.shift_trade_requests (bubble_id, shift, requesting_provider, original_provider, request_type, status,
  created_date)
select growth.legacy_id(5, s.number), s.legacy_id, crew.legacy_id, p.bubble_user_id, 'coverage',
  case when starts > now() then 'pending' else 'approved' end, starts - interval '12 days'
from growth.shifts s join staff.people p on p.id = s.person
join growth.crew on crew.role = s.type and place = s.number % 40
where s.number % 40 = 0 and status <> 'Unpublished' and crew.id <> s.person;
update public.shifts set trade_requested = true, trade_offered_at = now() - interval '1 day'
where shift_start_date > now()
  and bubble_id in (select shift from public.shift_trade_requests where status = 'pending');

insert into public.activity_events (occurred_at, action, entity_type, entity_id, actor_id, subject_id)
select starts + after, action, 'shift', legacy_id, person, person
from growth.shifts, (values
  ('published', interval '-40 days'), ('confirmed', '-2 days'), ('checked_in', '0'), ('checked_out', '8 hours')
) step (action, after)
where status <> 'Unpublished' and starts + after < now() and (person is not null or action = 'published');
