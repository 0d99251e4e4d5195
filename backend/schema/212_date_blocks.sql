-- On which days a state takes no more events, and where few people are left.

create table public.blocked_dates (
  id uuid primary key default gen_random_uuid(),
  date date not null,
  -- The two letters of a state. Null if all states are closed.
  state text references public.us_states (abbreviation),
  closure_type text not null default 'hard' check (closure_type in ('hard', 'soft')),
  reason text check (length(reason) <= 5000),
  blocked_by uuid references auth.users on delete set null,
  created_at timestamptz not null default now(),
  removed_at timestamptz,
  removed_by uuid references auth.users on delete set null
);
create unique index one_active_block on public.blocked_dates (date, coalesce(state, '')) where removed_at is null;

create function caller.plans_capacity() returns boolean language sql stable set search_path = '' as $$
  select coalesce(staff.division_of(me) = 'Halvoric' and (me.p_scheduling or me.user_level >= 4), false)
  from caller.person() me
$$;

alter table public.blocked_dates enable row level security;
create policy "who plans capacity" on public.blocked_dates to authenticated
  using ((select caller.plans_capacity())) with check ((select caller.plans_capacity()));
revoke insert, update, delete, truncate on public.blocked_dates from anon, authenticated;
grant insert (date, state, closure_type, reason, blocked_by), update (removed_at, removed_by)
  on public.blocked_dates to authenticated;

-- The server sets who blocked a date or removed a block, and when. If two people remove the same block, the first counts. A
-- phone that got no answer sends the same block again, which adds nothing.
create function scheduling.sign_date_block() returns trigger
language plpgsql set search_path = '' as $$
begin
  if auth.uid() is null then
    return new;
  elsif tg_op = 'INSERT' then
    new.blocked_by := auth.uid();
    return case when not exists (
      select from public.blocked_dates b
      where b.removed_at is null and b.date = new.date
        and (b.state, b.closure_type, b.reason, b.blocked_by)
          is not distinct from (new.state, new.closure_type, new.reason, new.blocked_by)
    ) then new end;
  elsif old.removed_at is not null or new.removed_at is null then
    return null;
  end if;
  new.removed_at := now();
  new.removed_by := auth.uid();
  return new;
end $$;
create trigger sign_date_block before insert or update on public.blocked_dates
  for each row execute function scheduling.sign_date_block();

-- A state fills up when three quarters of the providers who live there work that day.
create function public.get_all_state_statuses(p_from date, p_to date)
returns table (date date, state_abbr text, status text)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform caller.must(caller.plans_capacity());
  if p_to - p_from not between 0 and 366 then
    raise exception 'Ask for a year at most.' using errcode = '22023';
  end if;
  return query
  with closed as (
    select distinct block.date as day, s.abbreviation as state
    from public.blocked_dates block join public.us_states s on s.abbreviation = block.state or block.state is null
    where block.removed_at is null and block.date between p_from and p_to
  ), providers as (
    select s.abbreviation as state, count(*) as number
    from staff.people person join public.us_states s on s.bubble_id = person.home_state_id
    where not person.disabled and person.user_level between 2 and 3 group by s.abbreviation
  ), busy as (
    select (shift.shift_start_date
        at time zone coalesce(public.venue_zone_first(v.time_zone, event.time_zone), 'UTC'))::date as day,
      s.abbreviation as state, count(distinct shift.provider) as number
    from public.shifts shift
    left join public.events event on event.bubble_id = shift.event
    left join public.venues v on v.bubble_id = event.venue
    join staff.people person on person.bubble_user_id = shift.provider
      and not person.disabled and person.user_level between 2 and 3
    join public.us_states s on s.bubble_id = person.home_state_id
    where shift_life.is_on(shift.status)
      and shift.shift_start_date between p_from::timestamptz - interval '1 day' and p_to::timestamptz + interval '2 days'
    group by 1, 2
  )
  select day, state, 'blocked' from closed
  union all
  select day, state, 'filling_up' from busy join providers using (state)
  where day between p_from and p_to and busy.number >= 0.75 * providers.number and (day, state) not in (select * from closed)
  order by 1, 3, 2;
end $$;

-- How much people work around each of several times: [{"key": "…", "users": […], "starts": "…", "ends": "…"}].
create function public.workload_around(p_times jsonb)
returns table (key text, bubble_user_id text, weekly_total_hours float8, weekly_assigned_hours float8,
  weekly_shift_count integer, last_shift_end timestamptz, next_shift_start timestamptz)
language sql stable security definer set search_path = '' as $$
  select wanted.key, work.*
  from jsonb_to_recordset(p_times) wanted (key text, users text[], starts timestamptz, ends timestamptz)
  cross join lateral public.user_shift_stats_live(wanted.users, wanted.starts, wanted.ends) work
$$;

alter publication supabase_realtime add table public.blocked_dates;
