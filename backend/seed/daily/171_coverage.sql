-- Owen can't come in eight days, and Marcus would take his shift.
with offered as (
  update public.shifts set trade_requested = true
  where id = (
    select s.id from public.shifts s join staff.people owen on owen.bubble_user_id = s.provider
    where owen.email = 'owen@sentrova.test' and s.shift_start_date > now() + interval '7 days' and s.bubble_id like 'demo_%'
    order by s.shift_start_date limit 1
  )
  returning bubble_id
)
select from offered;

insert into public.shift_trade_requests (bubble_id, shift, requesting_provider, request_type, notes, created_date)
select 'demo_' || extract(epoch from now())::bigint || '_coverage', s.bubble_id, marcus.bubble_user_id, 'coverage',
  'Happy to take this one, I am in town anyway.', now() - interval '40 minutes'
from staff.people marcus, market.shifts_for(marcus) s
where s.trade_requested and s.bubble_id like 'demo_%'
  and marcus.email = 'marcus@sentrova.test' and not staff.is_gone(marcus)
  and (market.shift_across(marcus, s.shift_start_date, s.shift_end_date)).id is null
  and not exists (select from public.shift_trade_requests r where r.shift = s.bubble_id and r.status = 'pending')
order by s.shift_start_date desc limit 1;
