-- The providers' shifts around this moment. The first rows of `plan` tell who begins soon, who works now, and who goes from
-- one shift straight into the next. Their times count from the next full quarter of an hour.

-- Removes shifts of earlier demo days that nobody has begun, or that would overlap today's.
with gone as (
  delete from public.shifts
  where starts_with(bubble_id, 'demo_') and (clock_in is null or shift_end_date > now() - interval '9 hours')
  returning id
)
delete from public.timesheets where source_shift in (select id::text from gone);

create temporary table plan (
  number serial, who text, starts interval, hours interval default '8 hours', type text default 'EMT',
  status text default 'Assigned', shift_notes text, tech_bag_required boolean, requires_wrap_up boolean, unit text
) on commit drop;

insert into plan (who, starts, status, shift_notes, tech_bag_required, unit) values
  ('Maya', '0', 'Confirmed', 'Meet at the main gate. Park behind the medical tent.', true, 'CART 1');
insert into plan (who, starts, type, status, requires_wrap_up, unit) values
  ('Owen', '-5 hours -15 minutes', 'Paramedic', 'Confirmed', true, 'MEDIC 2'),
  ('Grace', '-8 hours -15 minutes', 'RN', 'Confirmed', false, null),
  ('Grace', '-15 minutes', 'RN', 'Confirmed', false, null);
insert into plan (who, starts) values ('Hana', '1 hour'), ('Milo', '45 minutes');

-- The providers' shifts on earlier and later days.
insert into plan (who, starts, type, status)
select who, day, type, case when day = '3 days' then 'Confirmed' else 'Assigned' end
from (values ('Maya', 'EMT'), ('Owen', 'Paramedic'), ('Grace', 'RN'), ('Hana', 'EMT'), ('Milo', 'EMT')) people (who, type),
  unnest('{-16 days,-9 days,-4 days,-2 days,1 day,3 days,8 days}'::interval[]) day;

-- Open shifts and drafts, which have no provider yet.
insert into plan (starts, type, status) values
  ('1 day', 'EMT', 'Open'), ('2 days', 'Paramedic', 'Open'), ('2 days', 'RN', 'Open'), ('5 days', 'EMT', 'Open'),
  ('4 days', 'EMT', 'Unpublished'), ('4 days', 'Paramedic', 'Unpublished'), ('6 days', 'RN', 'Unpublished');

with placed as (
  select plan.*, u.bubble_user_id as provider, begins, begins + hours as ends
  from plan left join staff.people u on u.email = lower(who) || '@sentrova.test' and not staff.is_gone(u),
    lateral (select date_bin('15 minutes', now(), 'epoch') + interval '15 minutes' + starts as begins) at
)
insert into public.shifts (bubble_id, provider, event, type, status, shift_start_date, shift_end_date, shift_notes,
  tech_bag_required, requires_wrap_up, confirmation, assigned_unit)
select 'demo_' || extract(epoch from now())::bigint || '_' || number, provider, nearest.bubble_id, type, status, begins,
  ends, shift_notes, tech_bag_required, requires_wrap_up, case when status = 'Confirmed' then now() - interval '1 day' end,
  'demo_unit_' || extract(epoch from now())::bigint || '_' || unit
from placed left join lateral (
  select bubble_id from demo_events
  -- Grace's first shift, which has just ended, is at the event of her second.
  order by now() between begins and ends + interval '15 minutes' and now() between start_date and end_date desc,
    greatest(start_date - begins, begins - end_date, '0'), bubble_id
  limit 1
) nearest on true
where (who is null or provider is not null) and not exists (
  select from public.shifts s
  where s.provider = placed.provider and s.shift_start_date < ends and s.shift_end_date > begins
);

insert into public.cad_units (bubble_id, event_id, unit_id_searchable, unit_type, asset_type, status)
select assigned_unit, event, split_part(assigned_unit, '_', 4), 'Medical Cart - BLS', 'Golf Cart', 'Start of Shift'
from public.shifts
where starts_with(bubble_id, 'demo_') and assigned_unit is not null and provider is not null and clock_in is null;
select dispatch.refresh_crews(event) from (select distinct event from public.shifts where starts_with(bubble_id, 'demo_')) demo;

-- Past shifts were worked to their end. Shifts that have begun were begun on time, except by providers who are still at
-- another one.
select shift_clock.clock_out(id, shift_end_date, 40.7505, -73.9934) from public.shifts
where starts_with(bubble_id, 'demo_') and clock_in is not null and clock_out is null
  and shift_end_date < now() - interval '1 hour';
select shift_clock.work(id, shift_start_date, shift_end_date, 40.7505, -73.9934) from public.shifts
where starts_with(bubble_id, 'demo_') and clock_in is null and provider is not null
  and shift_end_date < now() - interval '1 hour';
select shift_clock.clock_in(id, shift_start_date, 40.7505, -73.9934) from public.shifts
where starts_with(bubble_id, 'demo_') and clock_in is null and shift_start_date < now() - interval '1 hour'
  and provider not in (select provider from public.shifts where clock_in is not null and clock_out is null);
update public.timesheets t
set status = case when t.time_end < now() - interval '7 days' then 'Exported for Payout' else 'Approved' end
from public.shifts s
where t.source_shift = s.id::text and starts_with(s.bubble_id, 'demo_') and t.status = 'Pending'
  and t.time_end < now() - interval '3 days';

select shift_clock.roll_over(p.id, n.id)
from public.shifts p join public.shifts n on shift_clock.runs_into(p, n)
where starts_with(p.bubble_id, 'demo_') and starts_with(n.bubble_id, 'demo_');
