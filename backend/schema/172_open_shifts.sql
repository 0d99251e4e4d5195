-- The open shifts that providers are offered, and what became of their answers.

-- Whether the shift has been moved since the answer.
create function market.is_elsewhen(answer public.shift_interest, shift public.shifts) returns boolean
language sql immutable as $$
  select (answer.answered_start, answer.answered_end) is distinct from (shift.shift_start_date, shift.shift_end_date)
$$;

-- A provider who couldn't come to the shift may be able to now that it is at another time.
create function market.still_counts(answer public.shift_interest, shift public.shifts) returns boolean
language sql immutable as $$
  select answer.state <> 'not_available' or not market.is_elsewhen(answer, shift) or shift_life.is_draft(shift.status)
$$;

-- The pools of open shifts that the person is offered and hasn't answered, with the ids of their shifts in a settled order.
create function market.open_pools(person staff.people)
returns table (group_key text, starts timestamptz, shift_ids uuid[])
language sql stable set search_path = '' as $$
  select market.pool_key(s), s.shift_start_date, array_agg(s.id order by s.bubble_id)
  from market.shifts_for(person) s
  left join public.shift_interest mine
    on mine.shift_id = s.id and mine.user_id = person.id and market.still_counts(mine, s)
  where s.status = 'Open' and s.provider is null and person.user_level > 1
    and not exists (select from market.blocks_across(person.id, s.shift_start_date, s.shift_end_date))
    -- If somebody else got a shift on which the person has bid, their bid still counts for the identical ones. So these
    -- aren't offered again.
    and market.pool_key(s) not in (
      select market.pool_key(filled) from public.shift_interest i join public.shifts filled on filled.id = i.shift_id
      where i.user_id = person.id and i.state = 'interested' and i.admin_outcome is null
        and filled.shift_start_date > now() and shift_life.holder(filled) is not null
    )
  group by 1, 2
  having count(mine.id) = 0
$$;

create function market.interested_in(shift_ids uuid[]) returns integer
language sql stable set search_path = '' as $$
  select count(distinct user_id)::int from public.shift_interest
  where shift_id = any (shift_ids) and state = 'interested' and admin_outcome is null
$$;

-- Venues keep their address as text or as JSON with a pin.
create function market.address_of(venue public.venues) returns text
language sql stable as $$
  select coalesce(case when venue.full_address like '{%' then venue.full_address::json ->> 'address'
    else venue.full_address end, venue.address, venue.street_address)
$$;

create function public.open_shifts_for_user(
  p_lim integer default 100, p_after_start_date timestamptz default null, p_after_group_key text default null
) returns table (group_key text, representative_id uuid, representative_bubble_id text, pool_shift_ids uuid[],
  openings_total integer, interested_count integer, event text, event_name text, facility_name text, venue_name text,
  venue_address text, venue_state text, event_time_zone text, type text, shift_start_date timestamptz,
  shift_end_date timestamptz, type_requirements text[], location_hint text, notes text, tech_bag_required boolean,
  unit_identifier text)
language sql stable security definer set search_path = '' as $$
  select pool.group_key, s.id, s.bubble_id, pool.shift_ids, cardinality(pool.shift_ids),
    market.interested_in(pool.shift_ids), s.event, e.event_name, f.facility_name, v.name, market.address_of(v), v.state,
    public.venue_zone_first(v.time_zone, e.time_zone), s.type, s.shift_start_date, s.shift_end_date, array[s.type],
    f.incident_location, s.shift_notes, s.tech_bag_required, u.unit_id_searchable
  from (
    select * from market.open_pools(caller.person()) open
    where p_after_start_date is null or (open.starts, open.group_key) > (p_after_start_date, p_after_group_key)
    order by open.starts, open.group_key limit p_lim
  ) pool
  join public.shifts s on s.id = pool.shift_ids[1]
  left join public.events e on e.bubble_id = s.event
  left join public.venues v on v.bubble_id = e.venue
  left join public.medical_facilities f on f.bubble_id = s.assigned_facility
  left join public.cad_units u on u.bubble_id = s.assigned_unit
  order by pool.starts, pool.group_key
$$;

-- Other open shifts for a provider who wants this one: those of the same event first, then the nearest in time.
create function public.similar_open_shifts(p_source_shift_id uuid, p_lim integer default 5)
returns table (id uuid, bubble_id text, event text, type text, shift_start_date timestamptz, shift_end_date timestamptz,
  interested_count integer)
language sql stable security definer set search_path = '' as $$
  select s.id, s.bubble_id, s.event, s.type, s.shift_start_date, s.shift_end_date, market.interested_in(pool.shift_ids)
  from caller.person() me, market.open_pools(caller.person()) pool
  join public.shifts s on s.id = pool.shift_ids[1]
  join public.shifts source on source.id = p_source_shift_id
  where source.id <> all (pool.shift_ids) and s.type is not distinct from source.type
    and not exists (select from market.shifts_across(me, s.shift_start_date, s.shift_end_date))
    and not shift_life.overlap(s.shift_start_date, s.shift_end_date, source.shift_start_date, source.shift_end_date)
  order by s.event = source.event desc nulls last, abs(extract(epoch from s.shift_start_date - source.shift_start_date)),
    pool.group_key
  limit p_lim
$$;

create function public.shift_interest_count(p_shift_id uuid) returns integer
language sql stable security definer set search_path = '' as $$
  select case when caller.is_staff() then market.interested_in(array[p_shift_id]) else 0 end
$$;

-- Colleagues' shifts that the caller is offered to cover.
create function public.trade_board_for_user(p_lim integer default 50)
returns table (shift_id text, event_id text, event_name text, venue_id text, venue_name text, venue_state text,
  event_divisions text[], shift_type text, start_date timestamptz, end_date timestamptz, required_roles text[],
  original_provider_id text, original_provider_name text, trade_notes text, offered_at timestamptz)
language sql stable security definer set search_path = '' as $$
  select s.bubble_id, s.event, e.event_name, v.bubble_id, v.name, v.state, e.division_visibility, s.type,
    s.shift_start_date, s.shift_end_date, array[s.type], s.provider, owner.full_name, s.trade_notes, s.trade_offered_at
  from caller.person() me, market.shifts_for(caller.person()) s
  join staff.people owner on owner.bubble_user_id = s.provider
  left join public.events e on e.bubble_id = s.event
  left join public.venues v on v.bubble_id = e.venue
  where s.trade_requested and s.provider <> me.bubble_user_id and me.user_level > 1
    and not exists (select from market.blocks_across(me.id, s.shift_start_date, s.shift_end_date))
  order by s.shift_start_date, s.bubble_id limit p_lim
$$;

-- What became of answers -------------------------------------------------------------------------------------------

-- The status of a shift as a provider who answered it may know it. Only schedulers know for whom and when a draft is
-- planned.
create function market.shift_status(
  shift public.shifts, is_mine boolean, answer public.shift_interest
) returns text
language sql stable as $$
  select case
    when shift.id is null or shift.status ilike '%cancel%' then 'canceled'
    when case when shift_life.is_draft(shift.status) then answer.answered_end else shift.shift_end_date end < now() then 'past'
    when is_mine then 'filled'
    when answer.admin_outcome = 'auto_rejected_for_conflict' and answer.admin_outcome_notes like '%overlapping shift%'
      then 'withdrawn'
    when shift_life.holder(shift) is null
      or answer.state = 'interested' and answer.admin_outcome is null and market.is_undecided(shift) then 'pending'
    else 'filled'
  end
$$;

-- The caller's answers, the latest changed first. The same answers to identical openings are one line until a scheduler
-- decides on one of them. Openings that others got are left out as long as another one is free, and once the caller has one.
-- If the caller wouldn't be given a shift any more, their answer doesn't wait, and its reason tells why.
create function public.my_shift_responses(p_lim integer default 100)
returns table (id uuid, shift_id uuid, shift_bubble_id text, state text, reason text, created_at timestamptz,
  updated_at timestamptz, event text, event_name text, venue_name text, shift_start_date timestamptz,
  shift_end_date timestamptz, time_zone text, shift_status text, filled_by_me boolean, admin_outcome text,
  admin_outcome_at timestamptz, pool_shift_ids uuid[], pool_size integer)
language sql stable security definer set search_path = '' as $$
  with answers as (
    select i.id, i.shift_id, i.shift_bubble_id, i.state, i.reason, i.created_at, i.updated_at, i.admin_outcome,
      i.admin_outcome_at, coalesce(s.event, i.event) as event,
      case when shift_life.is_draft(s.status) then i.answered_type else s.type end as type,
      coalesce(shown.starts, i.answered_start) as starts, coalesce(shown.ends, i.answered_end) as ends, told.is_mine, shift_life.holder(s) is not null as is_filled,
      nullif(place.id, s.id) as place_beside,
      market.shift_status(s, told.is_mine, i) as shift_status,
      case when i.admin_outcome is null and s.id is not null then market.pool_key(s) || i.state else i.id::text end
        as line
    from caller.person() me
    join public.shift_interest i on i.user_id = me.id
    left join public.shifts s on s.id = i.shift_id
    left join public.shifts won on won.id = i.lost_to_shift
    left join lateral (
      select own.id from market.places_in_pool(me.bubble_user_id, s) own
      where i.state = 'interested' and i.admin_outcome is null and shift_life.is_on(s.status)
      order by own.id = s.id desc limit 1
    ) place on true
    cross join lateral (
      select coalesce(shift_life.holder(s) = me.bubble_user_id, false) or place.id is not null as is_mine
    ) told
    left join lateral (
      select s.shift_start_date as starts, s.shift_end_date as ends where not shift_life.is_draft(s.status)
    ) shown on true
    -- A provider who got one of several identical openings hasn't lost the others.
    where (won.id is null or market.pool_key(won) <> market.pool_key(s))
      and (s.id is null or market.still_counts(i, s))
  ), ranked as (
    select *, case when is_mine then 3 when shift_status <> 'pending' then 0 when is_filled then 1 else 2 end as weight
    from answers
    where place_beside is null or place_beside not in (select own.shift_id from answers own where own.shift_id is not null)
  ), counted as (
    select *, max(weight) over (partition by line) as most from ranked
  ), lines as (
    select (array_agg(id order by updated_at desc, id))[1] as id, max(updated_at) as changed_at,
      array_remove(array_agg(shift_id order by updated_at desc, id), null) as shift_ids, count(*)::int as size
    from counted where weight = most
    group by line, shift_status
    order by 2 desc, 1 limit p_lim
  )
  select a.id, a.shift_id, a.shift_bubble_id, a.state, coalesce(closed.why, a.reason), a.created_at, a.updated_at, a.event,
    e.event_name, v.name, a.starts, a.ends, public.venue_zone_first(v.time_zone, e.time_zone),
    case when closed.why is null then a.shift_status else 'withdrawn' end, a.is_mine, a.admin_outcome, a.admin_outcome_at,
    l.shift_ids, l.size
  from lines l join answers a using (id) cross join caller.person() me
  left join lateral (
    select coalesce(market.kept_out(me, a.event, a.type), case
      when a.state = 'interested' and exists (select from market.blocks_across(me.id, a.starts, a.ends))
      then 'You have blocked off this time'
    end) as why where a.shift_status = 'pending'
  ) closed on true
  left join public.events e on e.bubble_id = a.event
  left join public.venues v on v.bubble_id = e.venue
  order by l.changed_at desc, l.id
$$;

create function public.reaffirmation_pending_for_me()
returns table (shift_id uuid, shift_bubble_id text, event_name text, venue_name text, time_zone text,
  old_start timestamptz, old_end timestamptz, new_start timestamptz, new_end timestamptz, reaffirm_required_at timestamptz)
language sql stable security definer set search_path = '' as $$
  select s.id, s.bubble_id, e.event_name, v.name, public.venue_zone_first(v.time_zone, e.time_zone), i.answered_start,
    i.answered_end, s.shift_start_date, s.shift_end_date, i.reaffirm_required_at
  from caller.person() me
  join public.shift_interest i on i.user_id = me.id
  join public.shifts s on s.id = i.shift_id
  left join public.events e on e.bubble_id = s.event
  left join public.venues v on v.bubble_id = e.venue
  where market.kept_out(me, s.event, s.type) is null and i.state = 'interested' and i.admin_outcome is null
    and i.reaffirm_required_at is not null and s.status = 'Open' and s.shift_start_date > now()
  order by s.shift_start_date, s.bubble_id
$$;
