-- Freshly published openings, of which those who may work them are told: at once or every hour, as they have chosen.

create table scheduling.open_shift_news (
  shift_id uuid primary key references public.shifts on delete cascade,
  published_at timestamptz not null default now(),
  told_at_once boolean not null default false
);
grant select, insert, update, delete on scheduling.open_shift_news to service_role;

-- Takes what is due, so that nobody hears of a shift twice. One row for each person, by their legacy id.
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
  if cardinality(at_once || hourly) = 0 then
    return;
  end if;
  return query
    with fresh as materialized (
      select s.id as shift_id, market.pool_key(s) as pool, market.summary_of(s) as summary from public.shifts s
      where s.id = any (at_once || hourly) and s.status = 'Open' and s.provider is null
    )
    select p.bubble_user_id, count(distinct pool)::integer, (array_agg(summary order by s.shift_start_date))[1]
    from staff.people p, lateral market.shifts_for(p, at_once || hourly) s join fresh on shift_id = s.id
    where not staff.is_gone(p) and p.bubble_user_id is not null
      and s.id = any (case coalesce(p.notification_prefs ->> 'open_shift_alerts', 'instant')
        when 'instant' then at_once when 'hourly_digest' then hourly else '{}' end)
      -- Who found it sooner and answered knows it.
      and not exists (
        select from public.shift_interest mine
        where mine.shift_id = s.id and mine.user_id = p.id and market.still_counts(mine, s)
      )
      and not exists (select from market.blocks_across(p.id, s.shift_start_date, s.shift_end_date))
      and not exists (select from market.shifts_across(p, s.shift_start_date, s.shift_end_date))
    group by p.bubble_user_id;
end $$;
revoke execute on function scheduling.take_open_shift_news() from public, authenticated;
grant execute on function scheduling.take_open_shift_news() to service_role;
