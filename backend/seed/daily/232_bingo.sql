-- Elena works beside Grace, in another tent of the same event.
insert into public.shifts (bubble_id, provider, event, type, status, shift_start_date, shift_end_date, confirmation,
  assigned_facility)
select 'demo_' || extract(epoch from now())::bigint || '_tent', elena.bubble_user_id, s.event, 'Physician', 'Confirmed',
  s.shift_start_date, s.shift_end_date, now() - interval '1 day', tent.bubble_id
from staff.people elena, public.shifts s
join public.users grace on grace.bubble_user_id = s.provider
join public.medical_facilities tent on tent.event = s.event and tent.facility_name = 'Medical Aid Station'
where elena.email = 'elena@sentrova.test' and not staff.is_gone(elena) and grace.email = 'grace@sentrova.test'
  and starts_with(s.bubble_id, 'demo_')
  and now() between s.shift_start_date and s.shift_end_date
  and not exists (
    select from public.shifts own
    where own.provider = elena.bubble_user_id and own.shift_start_date < s.shift_end_date
      and own.shift_end_date > s.shift_start_date
  )
order by s.shift_end_date desc limit 1;

select shift_clock.clock_in(id, shift_start_date, 40.7505, -73.9934) from public.shifts
where starts_with(bubble_id, 'demo_') and bubble_id like '%\_tent' and clock_in is null
  and provider not in (select provider from public.shifts where clock_in is not null and clock_out is null);
