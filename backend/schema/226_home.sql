-- What the home page tells people of their work.

-- The caller's shift hours that have no end yet, and those that the system has ended, until a reviewer has decided on them.
create function public.get_my_unfinished_hours() returns table (
  timesheet_id uuid, shift_id text, was_closed_by_system boolean, check_in_time timestamptz, scheduled_end timestamptz,
  event_name text, time_zone text
)
language sql stable security definer set search_path = '' as $$
  select t.id, s.bubble_id, 'auto_closed_stuck' = any (t.flags), t.time_start, s.shift_end_date, e.event_name,
    public.venue_zone_first(v.time_zone, e.time_zone)
  from caller.person() me
  join public.timesheets t on t.contractor in (me.auth_user_id::text, me.bubble_user_id)
    and t.status not in ('Approved', 'Exported for Payout', 'Rejected', 'Discarded')
    and (t.time_end is null or 'auto_closed_stuck' = any (t.flags))
  join public.shifts s on s.id = shift_clock.shift_of(t.source_shift)
  left join public.events e on e.bubble_id = s.event
  left join public.venues v on v.bubble_id = e.venue
  order by t.time_start desc
  limit 50
$$;

-- The events that run now, for those who run events.
create function public.get_active_sod_events() returns table (
  bubble_id text, event_name text, start_date timestamptz, end_date timestamptz, time_zone text, venue_name text
)
language sql stable set search_path = '' as $$
  select e.bubble_id, e.event_name, e.start_date, e.end_date, public.venue_zone_first(v.time_zone, e.time_zone), v.name
  from public.events e left join public.venues v on v.bubble_id = e.venue
  where (select errands.may_run(caller.person())) and now() between e.start_date and e.end_date
    and e.status is distinct from 'Cancelled'
  order by e.start_date, e.event_name
  limit 50
$$;
