-- The festival lasts three days, with shifts by day in every role. Its last day is still being planned, and the tents are
-- built the day before it begins. Shifts of earlier demo days were removed before.
with festival as (
  select e.bubble_id, e.start_date as opens, array(
    select f.bubble_id from public.medical_facilities f where f.event = e.bubble_id order by f.bubble_id
  ) as tents
  from demo_events e where e.event_name = 'Prairie Wind Weekender' order by e.start_date desc limit 1
), wanted (type, places, tent) as (values
  ('Lead', 1, 3), ('Physician', 1, 3), ('RN', 2, 3), ('Paramedic', 2, 2), ('EMT', 3, 2), ('Scribe', 1, 3),
  ('Operations', 1, null), ('Logistics', 1, null), ('Lifeguard', 1, 1), ('RIDARU', 1, null)
), planned as (
  select 'day' || day || '_' || type || '_' || place as name, type, tents[tent] as tent,
    opens + make_interval(days => day - 1) as begins, 12 as hours,
    case when day = 3 then 'Unpublished' else 'Open' end as status,
    case when day = 1 and place = 1 then type end as filled_by
  from festival, wanted, generate_series(1, 3) day, generate_series(1, places) place
  union all
  select 'build', 'Logistics', null, opens - interval '26 hours', 6, 'Open', null from festival
)
insert into public.shifts (bubble_id, event, provider, type, status, shift_start_date, shift_end_date, assigned_facility)
select 'demo_' || extract(epoch from now())::bigint || '_festival_' || name, festival.bubble_id, who.bubble_user_id, planned.type,
  case when who.bubble_user_id is null then status else 'Assigned' end, begins, begins + make_interval(hours => hours), tent
from festival, planned
left join staff.people who on not staff.is_gone(who) and who.email = (
  select person || '@sentrova.test'
  from (values ('Paramedic', 'marcus'), ('Physician', 'elena'), ('Logistics', 'uma')) filled (type, person)
  where filled.type = planned.filled_by
);

insert into public.shift_interest (user_id, shift_id, shift_bubble_id, state, event, answered_start, answered_end,
  created_at, updated_at)
select person.id, shift.id, shift.bubble_id, 'interested', shift.event, shift.shift_start_date, shift.shift_end_date,
  now() - interval '3 hours', now() - interval '3 hours'
from (values ('day1_Paramedic_2', 'Owen'), ('day1_RN_1', 'Grace'), ('day2_EMT_1', 'Milo')) bid (name, who)
join public.shifts shift on shift.bubble_id = 'demo_' || extract(epoch from now())::bigint || '_festival_' || name
join staff.people person on person.email = lower(who) || '@sentrova.test' and not staff.is_gone(person);
