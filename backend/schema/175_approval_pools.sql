-- What schedulers decide on.

-- The pools with openings left, the earliest first, with whoever answered, can't come, or has a place already.
create function public.pending_approval_groups()
returns table (group_key text, representative_id uuid, pool_shift_ids uuid[], pool_shift_bubble_ids text[],
  openings_total integer, assigned_count integer, openings_remaining integer, event text, event_name text, venue_name text,
  venue_state text, time_zone text, shift_start_date timestamptz, shift_end_date timestamptz, type text,
  facility_name text, unit_identifier text, location_hint text, notes text, tech_bag_required boolean,
  interested_bidders jsonb, declined_users jsonb, assigned_users jsonb)
language sql stable security definer set search_path = '' as $$
  with ahead as materialized (
    select market.pool_key(s) as key, s.id, s.bubble_id, s.provider, s.type, s.shift_start_date as starts,
      s.shift_end_date as ends
    from public.shifts s
    where s.status in ('Open', 'Assigned', 'Confirmed') and s.shift_start_date > now()
      and (select (caller.person()).p_scheduling)
  ), pools as materialized (
    select key, starts, ends, type, array_agg(id order by bubble_id) as ids,
      array_agg(bubble_id order by bubble_id) as bubble_ids, count(*)::int as total, count(provider)::int as filled,
      (array_agg(id order by provider is not null, bubble_id))[1] as shown
    from ahead group by key, starts, ends, type having count(*) > count(provider)
  ), answers as (
    -- Of several answers to identical openings the latest speaks.
    select distinct on (ahead.key, i.user_id) ahead.key, i.*, p.bubble_user_id, p.full_name, p.primary_role,
      market.is_blocked(p.id, ahead.starts, ahead.ends) as is_blocked
    from ahead join public.shift_interest i on i.shift_id = ahead.id join staff.people p on p.id = i.user_id
    where not p.disabled and (i.state <> 'not_available' or (i.answered_start, i.answered_end) = (ahead.starts, ahead.ends))
      and (ahead.key, p.bubble_user_id) not in (select key, provider from ahead where provider is not null)
    order by ahead.key, i.user_id, i.updated_at desc
  ), bidders as (
    select key, jsonb_agg(jsonb_build_object('request_id', id, 'shift_id', shift_id, 'user_bubble_id', bubble_user_id,
      'user_id', user_id, 'user_name', full_name, 'primary_role', primary_role, 'created_at', created_at, 'notes', reason,
      'reaffirm_required_at', reaffirm_required_at) order by created_at, id) as list
    from answers where state = 'interested' and admin_outcome is null and not is_blocked group by key
  ), refusals as (
    select key, user_id, bubble_user_id, full_name, primary_role, case
        when state <> 'interested' then state
        when admin_outcome is null then 'not_available'
        else admin_outcome
      end as state, coalesce(refusal.reason, admin_outcome_notes, answers.reason) as reason, updated_at
    from answers left join market.refusals refusal on refusal.answer = answers.id
    where state <> 'interested' or admin_outcome is not null or is_blocked
    union all
    select distinct on (pools.key, b.user_id) pools.key, b.user_id, p.bubble_user_id, p.full_name, p.primary_role,
      'not_available', b.reason, b.created_at
    from pools
    join public.availability_blocks b on b.starts_at < pools.ends and b.ends_at > pools.starts
    join staff.people p on p.id = b.user_id and not p.disabled
      and (pools.type = p.primary_role or pools.type = any (p.approved_roles))
    where (pools.key, b.user_id) not in (select key, user_id from answers)
  ), declined as (
    select key, jsonb_agg(jsonb_build_object('user_bubble_id', bubble_user_id, 'user_id', user_id, 'user_name', full_name,
      'primary_role', primary_role, 'state', state, 'reason', reason, 'updated_at', updated_at) order by full_name) as list
    from refusals group by key
  ), assigned as (
    select key, jsonb_agg(jsonb_build_object('user_bubble_id', p.bubble_user_id, 'user_id', p.id, 'user_name', p.full_name,
      'primary_role', p.primary_role, 'shift_id', ahead.id) order by p.full_name) as list
    from ahead join staff.people p on p.bubble_user_id = ahead.provider
    group by key
  )
  select pools.key, s.id, pools.ids, pools.bubble_ids, total, filled, total - filled, s.event, e.event_name, v.name, v.state,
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
  order by pools.starts, pools.key
$$;

-- Bids and requests to cover a colleague that wait for a scheduler.
create function public.pending_approval_count() returns integer
language sql stable security definer set search_path = '' as $$
  select coalesce(sum(jsonb_array_length(interested_bidders)), 0)::int + (
    select count(*)::int from public.shift_trade_requests
    where status = 'pending' and request_type = 'coverage' and (select (caller.person()).p_scheduling)
  )
  from public.pending_approval_groups()
$$;

-- Who answered what, also those read who lead the work without scheduling it.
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
