-- Who gets a shift. Every way in which somebody is put on one goes through `market.assign`.

-- Gives the shift to the person and settles what both had open. Fails with 23P01 when they already work at that time.
create function market.assign(p_shift uuid, p_person uuid) returns void
language plpgsql set search_path = '' as $$
declare
  shift public.shifts;
  person staff.people;
  own public.shifts;
  bid public.shift_interest;
begin
  select * into strict shift from public.shifts where id = p_shift for update;
  -- Two schedulers who want the same person for two shifts go one after the other.
  select * into person from staff.people where id = p_person for no key update;
  if not found then
    raise exception 'This provider is gone.';
  elsif shift.provider = person.bubble_user_id then
    return;
  elsif person.disabled or person.user_level < 2 or person.bubble_user_id is null then
    raise exception '% can''t be scheduled.', person.full_name;
  elsif shift.status in ('Cancelled', 'Completed', 'In Progress') or shift.clock_in is not null then
    raise exception 'This shift has begun or is over.';
  end if;
  own := market.shift_across(person, shift.shift_start_date, shift.shift_end_date, shift.id);
  if own.id is not null then
    raise exception '% already works at % at that time.', person.full_name, market.event_name(own)
      using errcode = '23P01', detail = own.bubble_id;
  end if;

  update public.shifts
  set provider = person.bubble_user_id, confirmation = null, enroute = null, enroute_eta = null, trade_requested = false,
    trade_notes = null, modified_date = now(),
    status = case when status in ('Unpublished', 'Pending') then status else 'Assigned' end
  where id = shift.id;

  -- Bids on identical openings are spent with this one.
  delete from public.shift_interest i using public.shifts s
  where i.user_id = person.id and i.admin_outcome is null and s.id = i.shift_id and s.id <> shift.id
    and market.pool_key(s) = market.pool_key(shift);
  update public.shift_interest
  set admin_outcome = 'approved', admin_outcome_at = now(), reaffirm_required_at = null
  where user_id = person.id and shift_id = shift.id and state = 'interested' and admin_outcome is null;
  if found then
    perform activity.on_shift(shift.bubble_id, 'bid_selected', person.id);
  end if;
  for bid in
    update public.shift_interest i
    set admin_outcome = 'auto_rejected_for_conflict', admin_outcome_at = now(), reaffirm_required_at = null,
      admin_outcome_notes = 'Assigned to an overlapping shift: ' || market.event_name(shift)
    from public.shifts s
    where i.user_id = person.id and i.state = 'interested' and i.admin_outcome is null and s.id = i.shift_id
      and s.provider is null and s.shift_start_date < shift.shift_end_date and s.shift_end_date > shift.shift_start_date
    returning i.*
  loop
    perform activity.on_shift(bid.shift_bubble_id, 'bid_auto_withdrawn_conflict', person.id, jsonb_build_object(
      'conflicting_shift_id', shift.bubble_id,
      'conflicting_shift_label', jsonb_build_object('event_name', market.event_name(shift), 'role', shift.type)));
  end loop;
end $$;

-- Whoever is taken off a shift wasn't selected after all. Of a draft they haven't heard: there their bid stands again.
create function market.follow_removal(before public.shifts, after public.shifts) returns void
language plpgsql set search_path = '' as $$
begin
  if before.provider is null or after.id is null or before.provider = after.provider then
    return;
  end if;
  update public.shift_interest i
  set admin_outcome = case when not market.is_draft(before) then 'declined_by_scheduler' end,
    admin_outcome_at = case when not market.is_draft(before) then now() end,
    admin_outcome_notes = case when not market.is_draft(before) then 'Taken off the shift' end
  from staff.people p
  where i.shift_id = before.id and i.admin_outcome = 'approved' and p.id = i.user_id
    and p.bubble_user_id = before.provider;
end $$;

-- Whoever asked for a shift in vain stands in its history once its pool is full, however somebody else got it. At the
-- end of the transaction, when all of a pool's new people have their places.
create function market.record_lost_bids(before public.shifts, after public.shifts) returns void
language plpgsql set search_path = '' as $$
declare bidder uuid;
begin
  for bidder in
    -- Nothing changes in their answer but what it comes to: this tells the phones that follow it.
    update public.shift_interest i set state = i.state
    from staff.people p
    where i.shift_id = after.id and i.state = 'interested' and i.admin_outcome is null and p.id = i.user_id
      and p.bubble_user_id is distinct from after.provider
      and not exists (select from market.pool_of(array[after.bubble_id]) pool where pool.provider is null)
    returning i.user_id
  loop
    perform activity.on_shift(after.bubble_id, 'bid_lost_filled', bidder);
  end loop;
end $$;

-- The shifts that are identical to one of these.
create function market.pool_of(p_shift_bubble_ids text[]) returns setof public.shifts
language sql stable set search_path = '' as $$
  select s.* from public.shifts s
  where s.status not in ('Unpublished', 'Pending', 'Cancelled') and (s.shift_start_date, market.pool_key(s)) in (
    select named.shift_start_date, market.pool_key(named) from public.shifts named
    where named.bubble_id = any (p_shift_bubble_ids)
  )
$$;

-- Two schedulers with the same pool go one after the other, so that each decides on what is so.
create function market.lock_pool(p_shift_bubble_ids text[]) returns uuid[]
language plpgsql set search_path = '' as $$
declare pool constant uuid[] := array(select id from market.pool_of(p_shift_bubble_ids));
begin
  perform from public.shifts where id = any (pool) order by id for no key update;
  -- Some may have been moved until now.
  return array(select id from market.pool_of(p_shift_bubble_ids) where id = any (pool) order by id);
end $$;

create function market.notice(recipients text[], title text, body text, data jsonb) returns jsonb
language sql immutable as $$
  select jsonb_build_object('recipients', recipients, 'recipient_type', 'bubble', 'category', 'shift', 'title', title,
    'body', body, 'data', data)
$$;

-- What schedulers' phones are given to tell people. Should a phone lose its signal before, the server does it.
create table market.prepared_notices (
  id bigint generated always as identity primary key,
  notice jsonb not null,
  state text not null default 'new' check (state in ('new', 'late', 'sent')),
  prepared_at timestamptz not null default now()
);

create function market.hand_over(notices jsonb) returns jsonb
language sql set search_path = '' as $$
  insert into market.prepared_notices (notice) select jsonb_array_elements(notices);
  select notices
$$;

-- Whether what a phone sends still has to reach people.
create function market.take_notice(sent jsonb) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  update market.prepared_notices set state = 'sent'
  where id = (select min(id) from market.prepared_notices where notice <@ sent and state <> 'sent')
    -- The server may have taken it while this waited.
    and state <> 'sent';
  return found or not exists (select from market.prepared_notices where notice <@ sent);
end $$;

-- Those that a phone has had a minute for, which is the time between two calls.
create function market.take_late_notices() returns setof jsonb
language plpgsql security definer set search_path = '' as $$
begin
  delete from market.prepared_notices where prepared_at < now() - interval '1 day';
  return query with late as (
    update market.prepared_notices set state = 'sent' where state = 'late' returning id, notice
  ) select notice from late
  -- Somebody may have lost their new shift again since.
  where notice #>> '{data,type}' is distinct from 'shift_assigned' or exists (
    select from public.shifts s
    where s.bubble_id = notice #>> '{data,shiftId}' and notice -> 'recipients' ? s.provider and scheduling.counts_on_provider(s)
  ) order by id;
  update market.prepared_notices set state = 'late' where state = 'new';
end $$;

-- Such as: Autumn Fair · EMT · Sat, Oct 31, 14:00–22:00
create function market.summary_of(shift public.shifts) returns text
language sql stable set search_path = '' as $$
  select concat_ws(' · ', e.event_name, shift.type,
    to_char(shift.shift_start_date at time zone place.zone, 'Dy, Mon FMDD, HH24:MI')
      || coalesce(to_char(shift.shift_end_date at time zone place.zone, '–HH24:MI'), ''))
  from (select 1) one
  left join public.events e on e.bubble_id = shift.event,
  lateral (select coalesce(public.event_zone(shift.event), 'UTC') as zone) place
$$;

-- Puts bidders on the open shifts of a pool, all of them or none. Repeated, it answers as the first time. The actor that the
-- phone names isn't asked: who calls, acts.
create function public.assign_shift_group_users_tx(
  p_pool_shift_bubble_ids text[], p_user_bubble_ids text[], p_actor_bubble_user_id text default null
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  pool uuid[];
  wanted text;
  person staff.people;
  bid public.shift_interest;
  taken public.shifts;
  new_shifts text[] := '{}';
  new_people text[] := '{}';
  assignments jsonb := '[]';
  remaining integer;
  conflict text;
begin
  perform caller.must((caller.person()).p_scheduling);
  pool := market.lock_pool(p_pool_shift_bubble_ids);
  select count(*) into remaining from public.shifts where id = any (pool) and status = 'Open' and provider is null;

  for wanted in select distinct unnest(p_user_bubble_ids) order by 1 loop
    select * into person from staff.people where bubble_user_id = wanted;
    select * into taken from public.shifts where id = any (pool) and provider = wanted limit 1;
    if not found then
      select * into bid from public.shift_interest
      where shift_id = any (pool) and user_id = person.id and state = 'interested' and admin_outcome is null
      order by reaffirm_required_at nulls first limit 1;
      if not found then
        raise exception '% is no longer in the pool.', coalesce(person.full_name, 'This provider') using errcode = 'MK001';
      elsif bid.reaffirm_required_at is not null then
        raise exception '% hasn''t confirmed the new time yet.', person.full_name using errcode = 'MK001';
      end if;
      select * into taken from public.shifts where id = any (pool) and status = 'Open' and provider is null
      order by id = bid.shift_id desc, id limit 1;
      if not found then
        raise exception 'Only % of the openings are left.', remaining using errcode = 'MK001';
      end if;
      begin
        perform market.assign(taken.id, person.id);
      exception when exclusion_violation then
        conflict := wanted;
        raise exception 'overlap_conflict' using errcode = 'MK001';
      end;
      new_shifts := new_shifts || taken.bubble_id;
      new_people := new_people || wanted;
    end if;
    assignments := assignments || jsonb_build_object('user_bubble_id', wanted, 'shift_bubble_id', taken.bubble_id,
      'request_bubble_id', taken.bubble_id);
  end loop;

  perform market.hand_over(public.build_bid_assigned_notifications(new_shifts, new_people));
  return jsonb_build_object('ok', true, 'assigned_count', jsonb_array_length(assignments), 'assignments', assignments,
    'auto_rejected_count', (
      select count(*) from public.shift_interest i join staff.people p on p.id = i.user_id
      where p.bubble_user_id = any (p_user_bubble_ids) and i.admin_outcome = 'auto_rejected_for_conflict'
        and i.admin_outcome_at = now()
    ));
exception when sqlstate 'MK001' then
  -- What was done up to here is undone.
  return jsonb_build_object('ok', false, 'error', sqlerrm, 'remaining', remaining,
    'requested', cardinality(p_user_bubble_ids), 'user_bubble_id', conflict);
end $$;

-- Takes one bidder out of a pool and tells them. The reason is for schedulers alone.
create function public.decline_shift_group_user_tx(
  p_pool_shift_bubble_ids text[], p_user_bubble_id text, p_actor_bubble_user_id text default null, p_notes text default null
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  pool uuid[];
  bid public.shift_interest;
  declined integer := 0;
  shift public.shifts;
begin
  perform caller.must((caller.person()).p_scheduling);
  pool := market.lock_pool(p_pool_shift_bubble_ids);
  for bid in
    update public.shift_interest i
    set admin_outcome = 'declined_by_scheduler', admin_outcome_at = now(), admin_outcome_notes = nullif(trim(p_notes), ''),
      reaffirm_required_at = null
    from staff.people p
    where p.id = i.user_id and p.bubble_user_id = p_user_bubble_id and i.state = 'interested' and i.admin_outcome is null
      and i.shift_id = any (pool)
    returning i.*
  loop
    declined := declined + 1;
    perform activity.on_shift(bid.shift_bubble_id, 'bid_declined', bid.user_id, jsonb_build_object('reason', p_notes));
  end loop;
  if declined = 0 then
    -- The answer got lost, and the scheduler tries again.
    if exists (
      select from public.shift_interest i join staff.people p on p.id = i.user_id
      where p.bubble_user_id = p_user_bubble_id and i.shift_id = any (pool)
        and i.admin_outcome = 'declined_by_scheduler'
        and i.admin_outcome_notes is not distinct from nullif(trim(p_notes), '')
    ) and not exists (select from public.shifts s where s.id = any (pool) and s.provider = p_user_bubble_id) then
      return '{"ok": true, "rejected_count": 0, "notifications": []}';
    end if;
    return '{"ok": false, "error": "This provider is no longer in the pool."}';
  end if;
  select * into shift from public.shifts where id = bid.shift_id;
  return jsonb_build_object('ok', true, 'rejected_count', declined, 'notifications', market.hand_over(jsonb_build_array(
    market.notice(array[p_user_bubble_id], 'Not selected', 'You weren''t selected for ' || market.summary_of(shift),
      jsonb_build_object('type', 'bid_declined', 'shiftId', shift.bubble_id)))));
end $$;

-- Who has asked for one of these shifts in vain: its pool is full.
create function market.lost_bids(p_shift_bubble_ids text[]) returns table (person text, shift text, summary text)
language sql stable set search_path = '' as $$
  select p.bubble_user_id, s.bubble_id, market.summary_of(s)
  from (
    select distinct on (i.user_id) i.user_id, pool.id from market.pool_of(p_shift_bubble_ids) pool
    join public.shift_interest i on i.shift_id = pool.id and i.state = 'interested' and i.admin_outcome is null
    where not exists (select from market.pool_of(array[pool.bubble_id]) left_over where left_over.provider is null)
  ) lost
  join public.shifts s on s.id = lost.id join staff.people p on p.id = lost.user_id
$$;

-- What to tell those who were chosen, and the others once their pool is full. The two lists belong together by position.
create function public.build_bid_assigned_notifications(p_shift_bubble_ids text[], p_user_bubble_ids text[])
returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  chosen jsonb;
  others jsonb;
begin
  perform caller.must((caller.person()).p_scheduling);
  select jsonb_agg(market.notice(array[s.provider], 'You have a new shift', market.summary_of(s),
    jsonb_build_object('type', 'shift_assigned', 'shiftId', s.bubble_id, 'screen', 'EventPage'))) into chosen
  from unnest(p_shift_bubble_ids, p_user_bubble_ids) made (shift, person)
  join public.shifts s on s.bubble_id = made.shift and s.provider = made.person;

  select jsonb_agg(market.notice(array[lost.person], 'Not selected', lost.summary || ' went to somebody else.',
    jsonb_build_object('type', 'bid_not_selected', 'shiftId', lost.shift))) into others
  from market.lost_bids(p_shift_bubble_ids) lost;
  return coalesce(chosen, '[]') || coalesce(others, '[]');
end $$;

-- Requests ------------------------------------------------------------------------------------------------------------

-- A request is decided once. Nothing is returned for one that isn't known here.
create function market.open_request(p_request text) returns public.shift_trade_requests
language plpgsql set search_path = '' as $$
declare request public.shift_trade_requests;
begin
  perform caller.must((caller.person()).p_scheduling);
  select * into request from public.shift_trade_requests where p_request in (bubble_id, id::text) for update;
  if request.status <> 'pending' then
    raise exception 'This request has already been decided.' using errcode = 'MK001';
  end if;
  return request;
end $$;

-- Whether the caller's own answer to it was lost on its way, and they decide the same once more.
create function market.is_decided_so(p_request text, outcome text) returns boolean
language sql stable set search_path = '' as $$
  select exists (
    select from public.shift_trade_requests
    where p_request in (bubble_id, id::text) and status = outcome
      and resolved_by = (caller.person()).bubble_user_id and (caller.person()).p_scheduling
  )
$$;

create function market.close_request(request public.shift_trade_requests, outcome text, p_notes text) returns void
language sql set search_path = '' as $$
  update public.shift_trade_requests
  set status = outcome, notes = coalesce(nullif(trim(p_notes), ''), notes), resolved_date = now(), modified_date = now(),
    resolved_by = (caller.person()).bubble_user_id
  where id = request.id;
  select activity.on_shift(request.shift, outcome, (
    select id from staff.people where bubble_user_id = request.requesting_provider
  ))
$$;

-- Gives the shift to whoever asked for it, and tells them and whoever had it.
create function public.approve_shift_trade_request_tx(
  p_request_bubble_id text, p_actor_bubble_user_id text default null, p_notes text default null
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  request public.shift_trade_requests;
  shift public.shifts;
begin
  if market.is_decided_so(p_request_bubble_id, 'approved') then
    return '{"ok": true, "notifications": []}';
  end if;
  request := market.open_request(p_request_bubble_id);
  if request.id is null then
    return '{"ok": false, "error": "request_not_found"}';
  end if;
  select * into shift from public.shifts where bubble_id = request.shift for update;
  if shift.provider is distinct from request.original_provider then
    raise exception 'This shift has gone to somebody else meanwhile.' using errcode = 'MK001';
  end if;
  perform market.close_request(request, 'approved', p_notes);
  perform market.assign(shift.id, (select id from staff.people where bubble_user_id = request.requesting_provider));
  return jsonb_build_object('ok', true, 'notifications', market.hand_over(jsonb_build_array(
    market.notice(array[request.requesting_provider], 'You have a new shift', market.summary_of(shift),
      jsonb_build_object('type', 'shift_assigned', 'shiftId', shift.bubble_id, 'screen', 'EventPage'))
  ) || case when request.original_provider is null then '[]' else jsonb_build_array(
    market.notice(array[request.original_provider], 'Your shift is covered', market.summary_of(shift),
      '{"type": "shift_covered"}')
  ) end));
exception when sqlstate 'MK001' or exclusion_violation then
  return jsonb_build_object('ok', false, 'error', sqlerrm);
end $$;

create function public.reject_shift_trade_request_tx(p_request_bubble_id text, p_notes text default null) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare request public.shift_trade_requests;
begin
  if market.is_decided_so(p_request_bubble_id, 'rejected') then
    return '{"ok": true, "notifications": []}';
  end if;
  request := market.open_request(p_request_bubble_id);
  if request.id is null then
    return '{"ok": false, "error": "request_not_found"}';
  end if;
  perform market.close_request(request, 'rejected', p_notes);
  return jsonb_build_object('ok', true, 'notifications', market.hand_over((
    select jsonb_agg(market.notice(array[request.requesting_provider], 'Request declined',
      concat_ws(E'\n', market.summary_of(s), nullif(trim(p_notes), '')),
      '{"type": "shift_request_rejected"}'))
    from public.shifts s where s.bubble_id = request.shift
  )));
exception when sqlstate 'MK001' then
  return jsonb_build_object('ok', false, 'error', sqlerrm);
end $$;
