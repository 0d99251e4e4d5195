-- Freshly published openings. People who may work them get news of them at once, every hour or not at all, as they have
-- chosen.

create table scheduling.open_shift_news (
  shift_id uuid primary key references public.shifts on delete cascade,
  published_at timestamptz not null default now(),
  told_at_once boolean not null default false
);
grant select, insert, update, delete on scheduling.open_shift_news to service_role;

-- One of each group of identical openings. If these are shown in different states, one for each choice of states.
create function scheduling.one_of_each(shift_ids uuid[]) returns uuid[]
language sql stable set search_path = '' as $$
  select array(
    select distinct on (market.pool_key(s), s.state_visibility) s.id from public.shifts s
    where s.id = any (shift_ids) and s.status = 'Open' and s.provider is null
  )
$$;

-- Takes the news that is due, so that it isn't sent again. Returns one row for each person, with their legacy id.
create function scheduling.take_open_shift_news() returns table (person text, openings integer, first_summary text)
language plpgsql security definer set search_path = '' as $$
declare
  at_once uuid[];
  hourly uuid[];
begin
  with taken as (
    update scheduling.open_shift_news set told_at_once = true where not told_at_once returning shift_id
  )
  select coalesce(array_agg(shift_id), '{}') into at_once from taken;
  with taken as (
    delete from scheduling.open_shift_news where told_at_once and published_at < date_trunc('hour', now()) returning shift_id
  )
  select coalesce(array_agg(shift_id), '{}') into hourly from taken;
  at_once := scheduling.one_of_each(at_once);
  hourly := scheduling.one_of_each(hourly);
  if cardinality(at_once || hourly) = 0 then
    return;
  end if;
  return query
    with fresh as materialized (
      select s.id as shift_id, s.shift_start_date as starts, s.shift_end_date as ends, market.pool_key(s) as pool,
        market.summary_of(s) as summary
      from public.shifts s where s.id = any (at_once || hourly)
    ), busy as materialized (
      -- Each person's calendar is read once for all of these openings.
      select p.id as busy_person, taken.*
      from staff.people p, (select min(starts) as earliest, max(ends) as latest from fresh) span, lateral (
        select starts_at, ends_at from market.blocks_across(p.id, earliest, latest)
        union all
        select shift_start_date, shift_end_date from market.shifts_across(p, earliest, latest)
      ) taken
    ), answered as materialized (
      select i.user_id, pool from fresh
      join public.shifts alike on alike.shift_start_date = starts and market.pool_key(alike) = pool
      join public.shift_interest i on i.shift_id = alike.id
      where case when alike.status = 'Open' then market.still_counts(i, alike)
        else i.state = 'interested' and i.admin_outcome is null and shift_life.holder(alike) is not null end
    )
    select p.bubble_user_id, count(distinct pool)::integer, (array_agg(summary order by starts, summary))[1]
    from staff.people p, lateral market.shifts_for(p, at_once || hourly) s join fresh on shift_id = s.id
    where not staff.is_gone(p) and p.bubble_user_id is not null
      and s.id = any (case coalesce(p.notification_prefs ->> 'open_shift_alerts', 'instant')
        when 'instant' then at_once when 'hourly_digest' then hourly else '{}' end)
      -- People who have already answered this opening, or an identical one, know of it.
      and (p.id, pool) not in (select user_id, answered.pool from answered)
      and not exists (
        select from busy
        where busy_person = p.id and shift_life.overlap(starts_at, ends_at, s.shift_start_date, s.shift_end_date)
      )
    group by p.bubble_user_id;
end $$;
revoke execute on function scheduling.take_open_shift_news() from public, authenticated;
grant execute on function scheduling.take_open_shift_news() to service_role;
