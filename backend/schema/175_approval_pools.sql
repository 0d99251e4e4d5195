-- The bids and pools on which schedulers decide.

-- The pools that begin in this time and have openings left. (This function and the next set no search path, so that Postgres
-- inlines them in queries.)
create function market.pools_to_fill(during tstzrange)
returns table (key text, event text, type text, starts timestamptz, ends timestamptz, shift_ids uuid[],
  shift_bubble_ids text[], holders text[], shown uuid)
language sql stable as $$
  select market.pool_key(s), s.event, s.type, s.shift_start_date, s.shift_end_date, array_agg(s.id order by s.bubble_id),
    array_agg(s.bubble_id order by s.bubble_id), array_remove(array_agg(s.provider), null),
    (array_agg(s.id order by s.provider is not null, s.bubble_id))[1]
  from public.shifts s
  where s.status in ('Open', 'Assigned', 'Confirmed') and s.shift_start_date > now()
    and s.shift_start_date between lower(during) and upper(during)
  group by 1, 2, 3, 4, 5 having count(*) > count(s.provider)
$$;

-- What people answered to the pools that begin in this time, leaving out those who have a place in the pool. If somebody
-- answered several identical openings, the latest answer counts. A bid waits for a scheduler as long as the bidder can come,
-- has the role and is let in to the venue.
create function market.latest_answers(during tstzrange)
returns table (pool text, starts timestamptz, answer uuid, is_waiting boolean)
language sql stable as $$
  select distinct on (pool.key, i.user_id) pool.key, pool.starts, i.id,
    i.state = 'interested' and i.admin_outcome is null and market.has_role(p, pool.type)
      and not exists (select from market.blocks_across(i.user_id, pool.starts, pool.ends))
      and not exists (select from market.venue_closed_to(i.user_id, pool.event))
  from market.pools_to_fill(during) pool cross join lateral unnest(pool.shift_ids) shift (id)
  join public.shift_interest i on i.shift_id = shift.id
  join staff.people p on p.id = i.user_id and not staff.is_gone(p)
    and p.bubble_user_id = any (pool.holders) is not true
  where i.state <> 'not_available' or (i.answered_start, i.answered_end) = (pool.starts, pool.ends)
  order by pool.key, i.user_id, i.updated_at desc, i.id
$$;

-- The pools with openings left, the earliest first, with the people who answered, can't come, or have a place already. These
-- are all pools, or those of an event or a shift. With a limit, they are the next pools in which a bid waits. For a single
-- shift, the list also has people who can't come and never answered: for all pools they would be too many.
create function public.pending_approval_groups(
  p_shift text default null, p_event text default null, p_after_start timestamptz default null,
  p_after_key text default null, p_limit integer default null
)
returns table (group_key text, representative_id uuid, pool_shift_ids uuid[], pool_shift_bubble_ids text[],
  openings_total integer, assigned_count integer, openings_remaining integer, event text, event_name text, venue_name text,
  venue_state text, time_zone text, shift_start_date timestamptz, shift_end_date timestamptz, type text,
  facility_name text, unit_identifier text, location_hint text, notes text, tech_bag_required boolean,
  interested_bidders jsonb, declined_users jsonb, assigned_users jsonb)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
#variable_conflict use_column
declare
  after_key constant text := coalesce(p_after_key, '');
  begins constant timestamptz := coalesce(p_after_start, now());
  during tstzrange := tstzrange(begins, 'infinity');
  days integer;
begin
  if (caller.person()).p_scheduling is not true then
    return;
  elsif coalesce(p_shift, p_event) is not null then
    -- Without this step, Postgres would go through all shifts by time to find the first and the last that are asked for.
    with asked as materialized (
      select s.shift_start_date as at from public.shifts s where s.bubble_id = p_shift or s.event = p_event
    )
    select tstzrange(min(at), max(at), '[]') into during from asked;
  elsif p_limit is not null then
    -- The next days usually have enough pools. Looking through a whole season takes ten times as long.
    foreach days in array '{2,7,30}'::integer[] loop
      if p_limit <= (
        select count(distinct pool) from market.latest_answers(tstzrange(begins, begins + days * interval '1 day'))
        where is_waiting and (starts, pool) > (begins, after_key)
      ) then
        during := tstzrange(begins, begins + days * interval '1 day');
        exit;
      end if;
    end loop;
  end if;

  return query
  with answers as materialized (
    select pool as key, answer, is_waiting from market.latest_answers(during)
  ), pools as materialized (
    select * from market.pools_to_fill(during) pool
    where (p_event is null or event = p_event) and (p_shift is null or p_shift = any (shift_bubble_ids))
      and (p_limit is null or key in (select key from answers where is_waiting)) and (starts, key) > (begins, after_key)
    order by starts, key limit p_limit
  ), told as materialized (
    select pools.key, pools.type, is_waiting, i.* from pools join answers using (key) join public.shift_interest i on i.id = answer
  ), bidders as (
    select key, jsonb_agg(jsonb_build_object('request_id', told.id, 'shift_id', shift_id, 'user_bubble_id',
      p.bubble_user_id, 'user_id', p.id, 'user_name', p.full_name, 'primary_role', p.primary_role, 'created_at',
      told.created_at, 'notes', reason, 'reaffirm_required_at', reaffirm_required_at) order by told.created_at, told.id) as list
    from told join staff.people p on p.id = user_id where is_waiting group by key
  ), refusals as (
    select key, user_id, case
        when state <> 'interested' then state
        when admin_outcome is null then 'not_available'
        else admin_outcome
      end as state, coalesce(refusal.reason, admin_outcome_notes, closed.why, told.reason) as reason, updated_at
    from told left join market.refusals refusal on refusal.answer = told.id
    left join lateral (
      select market.kept_out(p, told.event, told.type) as why from staff.people p
      where p.id = told.user_id and told.state = 'interested' and told.admin_outcome is null
    ) closed on true
    where not is_waiting
    union all
    select pools.key, p.id, 'not_available', blocked.reason, blocked.created_at
    from pools join staff.people p on not staff.is_gone(p) and pools.type is not null and market.has_role(p, pools.type)
    cross join lateral (
      select b.reason, b.created_at from public.availability_blocks b
      where b.user_id = p.id and shift_life.overlap(b.starts_at, b.ends_at, pools.starts, pools.ends) limit 1
    ) blocked
    where p_shift is not null and p.id not in (select user_id from told)
  ), declined as (
    select key, jsonb_agg(jsonb_build_object('user_bubble_id', p.bubble_user_id, 'user_id', p.id, 'user_name', p.full_name,
      'primary_role', p.primary_role, 'state', state, 'reason', reason, 'updated_at', refusals.updated_at)
      order by p.full_name) as list
    from refusals join staff.people p on p.id = refusals.user_id group by key
  ), assigned as (
    select key, jsonb_agg(jsonb_build_object('user_bubble_id', p.bubble_user_id, 'user_id', p.id, 'user_name', p.full_name,
      'primary_role', p.primary_role, 'shift_id', s.id) order by p.full_name) as list
    from pools cross join lateral unnest(pools.shift_ids) shift (id) join public.shifts s on s.id = shift.id
    join staff.people p on p.bubble_user_id = s.provider
    group by key
  )
  select pools.key, s.id, pools.shift_ids, pools.shift_bubble_ids, cardinality(pools.shift_ids), cardinality(pools.holders),
    cardinality(pools.shift_ids) - cardinality(pools.holders), s.event, e.event_name, v.name, v.state,
    public.venue_zone_first(v.time_zone, e.time_zone), s.shift_start_date, s.shift_end_date, s.type, f.facility_name,
    u.unit_id_searchable, f.incident_location, s.shift_notes, s.tech_bag_required, coalesce(bidders.list, '[]'),
    coalesce(declined.list, '[]'), coalesce(assigned.list, '[]')
  from pools
  join public.shifts s on s.id = pools.shown
  left join public.events e on e.bubble_id = s.event
  left join public.venues v on v.bubble_id = e.venue
  left join public.medical_facilities f on f.bubble_id = s.assigned_facility
  left join public.cad_units u on u.bubble_id = s.assigned_unit
  left join bidders using (key) left join declined using (key) left join assigned using (key)
  order by pools.starts, pools.key;
end $$;

-- How many bids wait for a scheduler. Requests to cover a colleague count too, unless `p_only_bids` is set.
create function public.pending_approval_count(p_only_bids boolean default false) returns integer
language plpgsql stable security definer set search_path = '' as $$
begin
  if (caller.person()).p_scheduling is not true then
    return 0;
  end if;
  return (select count(*) from market.latest_answers(tstzrange(now(), 'infinity')) where is_waiting) + (
    select count(*) from public.shift_trade_requests
    where status = 'pending' and request_type = 'coverage' and not p_only_bids
  );
end $$;

-- Whether the caller may read who answered what: schedulers do, and people who lead the work without scheduling it.
create function market.may_read_answers() returns boolean
language sql stable set search_path = '' as $$ select p_scheduling or user_level >= 4 from caller.person() $$;

create function public.shift_responses_for_shift(p_shift_id uuid)
returns table (interest_id uuid, user_id uuid, user_bubble_id text, user_name text, primary_role text, state text,
  admin_outcome text, responded_at timestamptz, is_assigned boolean)
language sql stable security definer set search_path = '' as $$
  select i.id, p.id, p.bubble_user_id, p.full_name, p.primary_role, i.state, i.admin_outcome, i.updated_at,
    coalesce(s.provider = p.bubble_user_id, false)
  from public.shift_interest i join staff.people p on p.id = i.user_id join public.shifts s on s.id = i.shift_id
  where i.shift_id = p_shift_id and (select market.may_read_answers())
  order by 9 desc, i.state = 'interested' desc, i.updated_at
$$;
