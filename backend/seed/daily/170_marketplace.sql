-- Removes answers to shifts of earlier demo days, which are gone, and the times that were blocked then.
delete from public.shift_interest where shift_id is null;
delete from public.availability_blocks where reason = 'Choir practice' or source = 'shift_response' and shift_id is null;

-- Two identical openings, for which two people have asked, one like them a day later, and a shift that Maya asked for
-- before it was moved.
with openings as (
  insert into public.shifts (bubble_id, event, type, status, shift_start_date, shift_end_date, shift_notes, tech_bag_required)
  select 'demo_' || extract(epoch from now())::bigint || '_open_' || name, nearest.bubble_id, 'EMT', 'Open', begins,
    begins + interval '8 hours', 'Bring your own stethoscope.', false
  from (values ('pool_1', 5), ('pool_2', 5), ('next_day', 6), ('moved', 7)) opening (name, days),
    lateral (select date_bin('15 minutes', now(), 'epoch') + make_interval(days => days, hours => 2) as begins) at,
    lateral (
      select bubble_id from demo_events
      order by greatest(start_date - begins, begins - end_date, '0'), bubble_id limit 1
    ) nearest
  returning *
)
insert into public.shift_interest (user_id, shift_id, shift_bubble_id, state, event, answered_start, answered_end,
  created_at, updated_at)
select person.id, shift.id, shift.bubble_id, 'interested', shift.event, shift.shift_start_date, shift.shift_end_date,
  now() - age, now() - age
from openings shift
join (values ('pool', 'Hana', interval '5 hours'), ('pool', 'Milo', '50 minutes'), ('moved', 'Maya', '1 day')) bid (pool, who, age)
  on shift.bubble_id like '%_open_' || pool || '%'
join staff.people person on person.email = lower(who) || '@sentrova.test' and not staff.is_gone(person);

select activity.on_shift(shift_bubble_id, 'bid_placed', actor => user_id) from public.shift_interest
where shift_bubble_id like 'demo_%_open_%' and shift_id is not null;

update public.shifts
set shift_start_date = shift_start_date + interval '3 hours', shift_end_date = shift_end_date + interval '3 hours'
where bubble_id like 'demo_%_open_moved' and status = 'Open';

insert into public.availability_blocks (user_id, starts_at, ends_at, reason)
select id, evening, evening + interval '5 hours', 'Choir practice'
from staff.people, lateral (
  select (date_trunc('day', now() at time zone 'America/New_York') + interval '4 days 18 hours')
    at time zone 'America/New_York' as evening
) at
where email = 'maya@sentrova.test';

-- Removes the history that the demo's past shifts have just got, as it would date all their changes to today.
delete from public.activity_events e using public.shifts s
where s.bubble_id = e.entity_id and s.shift_start_date < now() and e.occurred_at >= now();
