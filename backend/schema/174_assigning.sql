-- Who gets a shift: how schedulers decide on bids, and on requests for open shifts and colleagues' shifts.

-- Gives the shift to the person. Fails with 23P01 when they already work at that time.
create function market.assign(p_shift uuid, p_person text) returns void
language plpgsql set search_path = '' as $$
declare shift public.shifts;
begin
  select * into strict shift from public.shifts where id = p_shift for no key update;
  if shift.provider = p_person then
    return;
  elsif shift.status in ('Cancelled', 'Completed', 'In Progress') or shift.clock_in is not null
    or shift.shift_end_date <= now()
  then
    raise exception 'This shift has begun or is over.';
  end if;
  perform scheduling.must_be_free(p_person, shift);
  update public.shifts
  set provider = p_person, modified_date = now(),
    status = case when shift_life.is_draft(status) then status else 'Assigned' end
  where id = shift.id;
end $$;

-- Since the person asked for the shift, the venue may have been restricted, and a manager may have taken the role from them.
create function market.must_be_let_in(person staff.people, to_shift uuid) returns void
language plpgsql set search_path = '' as $$
declare
  shift constant public.shifts := s from public.shifts s where id = to_shift;
  venue constant text := name from market.venue_closed_to(person.id, shift.event);
begin
  if not market.has_role(person, shift.type) then
    raise exception '% isn''t approved as %.', person.full_name, shift.type using errcode = 'MK001';
  elsif venue is not null then
    raise exception '% isn''t authorized at %.', person.full_name, venue using errcode = 'MK001';
  end if;
end $$;

-- Puts bidders on the open shifts of a pool, all of them or none. A repeated request returns the same assignments as the
-- first. The caller is the actor, whatever the phone sends.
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
  new_shifts uuid[] := '{}';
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
      elsif exists (select from market.blocks_across(person.id, bid.answered_start, bid.answered_end)) then
        raise exception '% is unavailable at that time.', person.full_name using errcode = 'MK001';
      end if;
      perform market.must_be_let_in(person, bid.shift_id);
      select * into taken from public.shifts where id = any (pool) and status = 'Open' and provider is null
      order by id = bid.shift_id desc, id limit 1;
      if not found then
        raise exception 'Openings left: %.', remaining using errcode = 'MK001';
      end if;
      begin
        perform market.assign(taken.id, wanted);
      exception when exclusion_violation then
        conflict := wanted;
        raise exception 'overlap_conflict' using errcode = 'MK001';
      end;
      new_shifts := new_shifts || taken.id;
    end if;
    assignments := assignments || jsonb_build_object('user_bubble_id', wanted, 'shift_bubble_id', taken.bubble_id,
      'request_bubble_id', taken.bubble_id);
  end loop;

  return jsonb_build_object('ok', true, 'assigned_count', jsonb_array_length(assignments), 'assignments', assignments,
    'auto_rejected_count', (
      select count(*) from public.shift_interest where lost_to_shift = any (new_shifts) and shift_id <> all (pool)
    ));
exception when sqlstate 'MK001' then
  -- Postgres has undone all assignments of this request.
  return jsonb_build_object('ok', false, 'error', sqlerrm, 'remaining', remaining,
    'requested', cardinality(p_user_bubble_ids), 'user_bubble_id', conflict);
end $$;

-- Takes one bidder out of a pool and tells them, but not the reason.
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
    set admin_outcome = 'declined_by_scheduler', admin_outcome_at = now(), reaffirm_required_at = null
    from staff.people p
    where p.id = i.user_id and p.bubble_user_id = p_user_bubble_id and i.state = 'interested' and i.admin_outcome is null
      and i.shift_id = any (pool)
    returning i.*
  loop
    declined := declined + 1;
    perform market.note_refusal(bid.id, p_notes);
    perform activity.on_shift(bid.shift_bubble_id, 'bid_declined', bid.user_id, jsonb_build_object('reason', p_notes));
  end loop;
  if declined = 0 then
    -- The answer to an earlier request got lost, and the scheduler tries again.
    if exists (
      select from public.shift_interest i join staff.people p on p.id = i.user_id
      left join market.refusals r on r.answer = i.id
      where p.bubble_user_id = p_user_bubble_id and i.shift_id = any (pool)
        and i.admin_outcome = 'declined_by_scheduler' and r.reason is not distinct from nullif(trim(p_notes), '')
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

-- Requests ------------------------------------------------------------------------------------------------------------

-- A request on which a scheduler is about to decide. Its shift and the person who asked are locked before it. Null if this
-- back end doesn't know the request.
create function market.request_to_decide(p_request text) returns public.shift_trade_requests
language plpgsql set search_path = '' as $$
declare request public.shift_trade_requests;
begin
  perform caller.must((caller.person()).p_scheduling);
  perform from public.shifts where bubble_id = (
    select r.shift from public.shift_trade_requests r where p_request in (r.bubble_id, r.id::text)
  ) for no key update;
  perform from staff.people where bubble_user_id = (
    select requesting_provider from public.shift_trade_requests where p_request in (bubble_id, id::text)
  ) for no key update;
  select * into request from public.shift_trade_requests where p_request in (bubble_id, id::text) for no key update;
  return request;
end $$;

-- Whether the caller has made the same decision before: the answer may have been lost on its way.
create function market.is_decided_so(request public.shift_trade_requests, outcome text) returns boolean
language sql stable set search_path = '' as $$
  select request.status = outcome and request.resolved_by = (caller.person()).bubble_user_id
$$;

-- A request is decided once.
create function market.close_request(request public.shift_trade_requests, outcome text, p_notes text) returns void
language plpgsql set search_path = '' as $$
begin
  if request.status <> 'pending' then
    raise exception 'This request has already been decided.' using errcode = 'MK001';
  end if;
  update public.shift_trade_requests
  set status = outcome, notes = coalesce(nullif(trim(p_notes), ''), notes), resolved_date = now(), modified_date = now(),
    resolved_by = (caller.person()).bubble_user_id
  where id = request.id;
  perform activity.on_shift(request.shift, outcome, (
    select id from staff.people where bubble_user_id = request.requesting_provider
  ));
end $$;

-- Gives the shift to whoever asked for it.
create function public.approve_shift_trade_request_tx(
  p_request_bubble_id text, p_actor_bubble_user_id text default null, p_notes text default null
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  request constant public.shift_trade_requests := market.request_to_decide(p_request_bubble_id);
  shift public.shifts;
  requester staff.people;
begin
  if request.id is null then
    return '{"ok": false, "error": "request_not_found"}';
  end if;
  if market.is_decided_so(request, 'approved') then
    return '{"ok": true, "notifications": []}';
  end if;
  perform market.close_request(request, 'approved', p_notes);
  select * into shift from public.shifts where bubble_id = request.shift;
  if shift.provider is distinct from request.original_provider then
    raise exception 'This shift has since gone to somebody else.' using errcode = 'MK001';
  end if;
  select * into requester from staff.people where bubble_user_id = request.requesting_provider;
  if exists (
    select from market.blocks_across(requester.id, shift.shift_start_date, shift.shift_end_date) blocked
    where blocked.created_at > request.created_date
  ) then
    raise exception '% is unavailable at that time.', requester.full_name using errcode = 'MK001';
  end if;
  perform market.must_be_let_in(requester, shift.id);
  if request.request_type = 'coverage' then
    perform market.forget_answers(p.id, shift) from staff.people p where p.bubble_user_id = request.original_provider;
  end if;
  perform market.assign(shift.id, request.requesting_provider);
  return jsonb_build_object('ok', true, 'notifications', market.new_notices());
exception when sqlstate 'MK001' or raise_exception or exclusion_violation then
  return jsonb_build_object('ok', false, 'error', sqlerrm);
end $$;

create function public.reject_shift_trade_request_tx(p_request_bubble_id text, p_notes text default null) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare request constant public.shift_trade_requests := market.request_to_decide(p_request_bubble_id);
begin
  if request.id is null then
    return '{"ok": false, "error": "request_not_found"}';
  elsif market.is_decided_so(request, 'rejected') then
    return '{"ok": true, "notifications": []}';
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
