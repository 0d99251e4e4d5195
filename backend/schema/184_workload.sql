-- How much people work around the time of a shift: in its week by the firm's own clock, and their nearest shifts before and
-- after it. `weekly_assigned_hours` leaves out drafts for which they are planned.
create function public.user_shift_stats_live(
  p_bubble_user_ids text[], p_week_anchor timestamptz default null, p_shift_end timestamptz default null
) returns table (bubble_user_id text, weekly_total_hours float8, weekly_assigned_hours float8, weekly_shift_count integer,
  last_shift_end timestamptz, next_shift_start timestamptz)
language sql stable security definer set search_path = '' as $$
  with asked as (
    select anchor, coalesce(p_shift_end, anchor) as ends, date_trunc('week', anchor at time zone 'America/New_York') as monday
    from (select coalesce(p_week_anchor, now()) as anchor) given
  ), work as (
    select s.provider, s.shift_start_date as starts, s.shift_end_date as ends, shift_life.is_draft(s.status) as is_draft,
      extract(epoch from s.shift_end_date - s.shift_start_date) / 3600 as hours,
      s.shift_start_date at time zone 'America/New_York' >= monday
        and s.shift_start_date at time zone 'America/New_York' < monday + interval '1 week' as is_in_week
    from public.shifts s, asked
    where s.provider = any (p_bubble_user_ids) and s.status not in ('Cancelled', 'Empty')
  )
  select p.bubble_user_id, coalesce(sum(hours) filter (where is_in_week), 0)::float8,
    coalesce(sum(hours) filter (where is_in_week and not is_draft), 0)::float8,
    (count(*) filter (where is_in_week))::integer,
    max(work.ends) filter (where work.starts < asked.anchor), min(work.starts) filter (where work.starts >= asked.ends)
  from asked, staff.people p left join work on work.provider = p.bubble_user_id
  where p.bubble_user_id = any (p_bubble_user_ids) and (select (caller.person()).p_scheduling)
  group by p.bubble_user_id
$$;
