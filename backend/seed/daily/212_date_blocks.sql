insert into blocked_dates (date, state, reason, blocked_by, created_at)
select current_date + days, state, reason, sofia.auth_user_id, now() - interval '3 hours'
from (values (3, 'FL', 'Hurricane season drill: all crews are called up'), (3, 'GA', null), (9, 'NJ', 'Two stadium games already'))
  block (days, state, reason)
join staff.people sofia on sofia.email = 'sofia@sentrova.test'
on conflict do nothing;
