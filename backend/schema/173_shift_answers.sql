-- What providers answer to open shifts. A procedure that takes an answer returns for how many shifts it counts. It doesn't
-- count for shifts that the provider can't get any more, or on which a scheduler has decided.

-- An answer that a provider isn't available blocks the shift's time. This frees the time again, whatever they answered to
-- other shifts at that time.
create function market.free_time(person uuid, starts timestamptz, ends timestamptz) returns void
language sql set search_path = '' as $$
  delete from public.availability_blocks
  where user_id = person and source = 'shift_response' and starts_at = starts and ends_at = ends
$$;

-- The shift as the provider who answered it knows it. Providers may not learn how a draft has changed.
create function market.as_answered(shift public.shifts, answer public.shift_interest) returns public.shifts
language plpgsql immutable set search_path = '' as $$
begin
  if shift_life.is_draft(shift.status) then
    shift.status := 'Open';
    shift.provider := null;
    shift.shift_start_date := answer.answered_start;
    shift.shift_end_date := answer.answered_end;
    shift.type := answer.answered_type;
  end if;
  return shift;
end $$;

-- The identical openings for which the person still waits, as far as they know the shifts.
create function market.still_wanted(person uuid, opening public.shifts) returns setof public.shifts
language sql stable set search_path = '' as $$
  select alike.* from public.shift_interest other join public.shifts alike on alike.id = other.shift_id
  where other.user_id = person and other.state = 'interested' and other.admin_outcome is null
    and alike.status <> 'Cancelled' and alike.shift_end_date > now() and alike.event is not distinct from opening.event
    and market.pool_key(market.as_answered(alike, other)) = market.pool_key(opening)
$$;

-- Makes others wait who fill one of these shifts, or schedule the person, at the same moment.
create function market.lock_shifts_for(person uuid, p_shift_ids uuid[]) returns void
language plpgsql set search_path = '' as $$
begin
  perform from public.shifts where id = any (p_shift_ids) order by id for share;
  perform from staff.people where id = person for no key update;
end $$;

-- Among these shifts, those for which the person may change their answer though they are offered to nobody now: drafts, and
-- shifts that others got while identical openings are left. The person learns nothing about a draft by this.
create function market.still_answered_by(person uuid, p_shift_ids uuid[]) returns setof public.shifts
language sql stable set search_path = '' as $$
  select s.* from public.shift_interest i join public.shifts s on s.id = i.shift_id
  where i.user_id = person and s.id = any (p_shift_ids) and i.admin_outcome is null
    and s.status not in ('Open', 'Cancelled') and i.answered_end > now() and market.is_undecided(s)
$$;

-- A provider who has blocked a time isn't chosen for it, so they can't bid on its shifts.
create function market.must_have_time(person uuid, p_shift_ids uuid[]) returns void
language plpgsql set search_path = '' as $$
begin
  if exists (
    select from public.shift_interest i cross join lateral market.blocks_across(person, i.answered_start, i.answered_end)
    where i.user_id = person and i.shift_id = any (p_shift_ids) and i.state = 'interested' and i.admin_outcome is null
  ) then
    raise exception 'You have blocked off this time. Remove the block in My Availability first.';
  end if;
end $$;

-- Whether the shift has the times for which the provider answers. The phone sends these as `If-Match`:
-- 2026-10-31T18:00:00Z/2026-11-01T02:00:00Z
create function market.is_as_seen(shift public.shifts) returns boolean
language sql stable set search_path = '' as $$
  select shift_life.are_as_seen(split_part(caller.saw(), '/', 1)::timestamptz, split_part(caller.saw(), '/', 2)::timestamptz,
    shift.shift_start_date, shift.shift_end_date)
$$;

-- If only some of several shifts were moved, the answer counts for the others.
create function market.must_be_seen(taken integer, has_moved boolean) returns void
language plpgsql set search_path = '' as $$
begin
  if taken = 0 and has_moved then
    raise exception 'This shift has new times. Answer again if they work for you.';
  end if;
end $$;

create function market.answer(p_shift_ids uuid[], answer text) returns integer
language plpgsql set search_path = '' as $$
declare
  me staff.people := caller.person();
  shift public.shifts;
  own public.shifts;
  before public.shift_interest;
  taken integer := 0;
  has_moved boolean := false;
begin
  perform caller.must(caller.is_staff());
  perform market.lock_shifts_for(me.id, p_shift_ids);
  for shift in
    select offered.* from market.shifts_for(me) offered
    where offered.id = any (p_shift_ids) and offered.status = 'Open' and offered.provider is null
    union all select * from market.still_answered_by(me.id, p_shift_ids)
    order by id
  loop
    select * into before from public.shift_interest i where i.user_id = me.id and i.shift_id = shift.id for update;
    shift := market.as_answered(shift, before);
    if not market.is_as_seen(shift) then
      has_moved := true;
      continue;
    end if;
    own := market.shift_across(me, shift.shift_start_date, shift.shift_end_date);
    if answer = 'interested' and own.id is not null then
      raise exception 'This shift overlaps with your shift at %. You can''t be in the pool for overlapping shifts.',
        market.event_name(own);
    end if;
    continue when before.admin_outcome is not null;
    taken := taken + 1;
    -- A phone that got no answer sends its request again.
    continue when before.state = answer and before.reaffirm_required_at is null and market.still_counts(before, shift);

    insert into public.shift_interest as i
      (user_id, shift_id, shift_bubble_id, state, event, answered_start, answered_end, answered_type)
    values
      (me.id, shift.id, shift.bubble_id, answer, shift.event, shift.shift_start_date, shift.shift_end_date, shift.type)
    on conflict (user_id, shift_id) do update
    set state = excluded.state, answered_start = excluded.answered_start, answered_end = excluded.answered_end,
      answered_type = excluded.answered_type, reaffirm_required_at = null, updated_at = now();
    if answer = 'not_available' and not exists (
      select from public.availability_blocks b
      where b.user_id = me.id and b.starts_at = shift.shift_start_date and b.ends_at = shift.shift_end_date
    ) then
      insert into public.availability_blocks (user_id, starts_at, ends_at, source, shift_id)
      values (me.id, shift.shift_start_date, shift.shift_end_date, 'shift_response', shift.id);
    elsif answer <> 'not_available' and before.state = 'not_available' then
      perform market.free_time(me.id, shift.shift_start_date, shift.shift_end_date);
    end if;
    perform activity.on_shift(shift.bubble_id, case
      when answer = 'interested' then 'bid_placed'
      when answer = 'not_available' then 'marked_unavailable'
      when before.state = 'interested' then 'bid_withdrawn'
      else 'interest_changed'
    end);
  end loop;
  perform market.must_be_seen(taken, has_moved);
  if answer = 'interested' then
    perform market.must_have_time(me.id, p_shift_ids);
    perform market.follow_willing(me, p_shift_ids);
  else
    perform market.tell_of_unwilling(me, p_shift_ids);
  end if;
  return taken;
end $$;

create function public.express_interest_group(p_shift_ids uuid[]) returns integer
language sql security definer set search_path = '' as $$ select market.answer(p_shift_ids, 'interested') $$;

create function public.decline_shift_group(p_shift_ids uuid[], p_state text default 'not_interested') returns integer
language sql security definer set search_path = '' as $$ select market.answer(p_shift_ids, p_state) $$;

create function public.mark_unavailable_for_shifts(p_shift_ids uuid[]) returns integer
language sql security definer set search_path = '' as $$ select market.answer(p_shift_ids, 'not_available') $$;

-- Takes a provider's answers back, as long as no scheduler has decided on them.
create function market.take_back(person uuid, p_shift_ids uuid[]) returns integer
language plpgsql set search_path = '' as $$
declare
  answer public.shift_interest;
  taken integer := 0;
  bids uuid[];
  refusals uuid[];
begin
  perform market.lock_shifts_for(person, p_shift_ids);
  for answer in
    delete from public.shift_interest i using public.shifts s
    where i.user_id = person and i.shift_id = any (p_shift_ids) and i.admin_outcome is null and s.id = i.shift_id
      and s.status <> 'Cancelled' and s.shift_end_date > now() and market.is_undecided(s)
    returning i.*
  loop
    taken := taken + 1;
    if answer.state = 'interested' then
      bids := bids || answer.shift_id;
    else
      refusals := refusals || answer.shift_id;
    end if;
    if answer.state = 'not_available' then
      perform market.free_time(person, answer.answered_start, answer.answered_end);
    end if;
    perform activity.on_shift(answer.shift_bubble_id,
      case answer.state when 'interested' then 'bid_withdrawn' else 'interest_withdrawn' end);
  end loop;
  perform market.tell_of_unwilling(p, bids), market.unsay_vain_bids(p, bids), market.follow_willing(p, refusals)
  from staff.people p where p.id = person;
  return taken;
end $$;

create function public.clear_shift_response(p_shift_ids uuid[]) returns integer
language sql security definer set search_path = '' as $$ select market.take_back((caller.person()).id, p_shift_ids) $$;

-- Removes a blocked time, and the answers that blocked it: their shifts are offered again.
create function public.clear_availability_block(p_block_id uuid) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  block public.availability_blocks;
  blocking uuid[];
begin
  select * into block from public.availability_blocks where id = p_block_id and user_id = (caller.person()).id;
  if block.source = 'shift_response' then
    blocking := array(
      select shift_id from public.shift_interest
      where user_id = block.user_id and state = 'not_available' and answered_start = block.starts_at
        and answered_end = block.ends_at
    );
    perform market.lock_shifts_for(block.user_id, blocking);
  end if;
  delete from public.availability_blocks where id = block.id;
  if not found then
    return false;
  end if;
  perform market.take_back(block.user_id, blocking);
  return true;
end $$;

-- Shifts that move --------------------------------------------------------------------------------------------------

create function public.reaffirm_interest_group(p_shift_ids uuid[]) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  me staff.people := caller.person();
  shift public.shifts;
  own public.shifts;
  taken integer := 0;
  has_moved boolean := false;
begin
  perform market.lock_shifts_for(me.id, p_shift_ids);
  for shift in
    select s.* from public.shifts s join public.shift_interest i on i.shift_id = s.id
    where s.id = any (p_shift_ids) and s.status = 'Open' and s.provider is null and s.shift_start_date > now()
      and i.user_id = me.id and i.state = 'interested' and i.admin_outcome is null
    order by s.id
  loop
    if not market.is_as_seen(shift) then
      has_moved := true;
      continue;
    end if;
    own := market.shift_across(me, shift.shift_start_date, shift.shift_end_date);
    if own.id is not null then
      raise exception 'The new time overlaps with your shift at %.', market.event_name(own);
    end if;
    taken := taken + 1;
    update public.shift_interest
    set answered_start = shift.shift_start_date, answered_end = shift.shift_end_date, reaffirm_required_at = null,
      updated_at = now()
    where user_id = me.id and shift_id = shift.id and reaffirm_required_at is not null;
    if found then
      perform activity.on_shift(shift.bubble_id, 'interest_reaffirmed');
    end if;
  end loop;
  perform market.must_be_seen(taken, has_moved);
  perform market.must_have_time(me.id, p_shift_ids);
  return taken;
end $$;

-- Providers who bid on a shift are asked again when it gets other times, but not when it gets back the times on which they
-- bid. They hear nothing about the times of a draft, or of a cancelled shift, until it is published.
create function market.follow_times(before public.shifts, after public.shifts) returns void
language plpgsql set search_path = '' as $$
declare
  is_moved constant boolean := (before.shift_start_date, before.shift_end_date)
    is distinct from (after.shift_start_date, after.shift_end_date);
begin
  if before.id = after.id and ((before.status = 'Cancelled') <> (after.status = 'Cancelled')
    or shift_life.is_on(after.status) and (before.type <> after.type or not shift_life.is_on(before.status)))
  then
    -- This update changes nothing in the answers themselves. It tells phones that something else may have come of them.
    update public.shift_interest set state = state where shift_id = after.id;
  end if;
  if shift_life.is_on(before.status) and shift_life.is_draft(after.status) then
    -- Providers who answered go on seeing the draft as the shift that they know.
    update public.shift_interest set answered_type = before.type
    where shift_id = after.id and answered_type is distinct from before.type;
  end if;
  if before.id is distinct from after.id or not shift_life.is_on(after.status)
    or not (is_moved or not shift_life.is_on(before.status))
  then
    return;
  end if;
  -- Providers who lost this shift because they had another one at that time may have time for both now.
  perform market.give_back_bids(after);
  update public.shift_interest i
  set reaffirm_required_at = case when market.is_elsewhen(i, after) then now() end
  where shift_id = after.id and state = 'interested' and admin_outcome is null
    and (is_moved or market.is_elsewhen(i, after) = (reaffirm_required_at is null));
  if found then
    perform activity.on_shift(after.bubble_id, 'bid_shift_rescheduled');
  end if;
  -- Providers who work at the shift's new time can't have it any more.
  perform market.settle_bids(own) from public.shift_interest i join staff.people p on p.id = i.user_id
  cross join lateral market.shifts_across(p, after.shift_start_date, after.shift_end_date, after.id) own
  where i.shift_id = after.id and i.state = 'interested' and i.admin_outcome is null;
end $$;

-- Shifts that change hands ------------------------------------------------------------------------------------------

-- Checks a request for a shift, and adds whose shift it is: the phone need not know that.
create function market.check_request() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  person staff.people;
  shift public.shifts;
  own public.shifts;
begin
  select * into person from staff.people p
  where bubble_user_id = new.requesting_provider and not staff.is_gone(p);
  -- People ask only for themselves. Otherwise they could learn from the errors below when others work.
  perform caller.must(person.id is not null and (auth.uid() is null or person.id = (caller.person()).id));
  perform market.lock_shifts_for(person.id, array(select id from public.shifts where bubble_id = new.shift));
  select s.* into shift from market.shifts_for(person) s
  where s.bubble_id = new.shift and s.provider is distinct from new.requesting_provider
    and case new.request_type when 'coverage' then s.trade_requested else s.provider is null end;
  if not found then
    raise exception 'This shift is no longer offered.';
  end if;
  own := market.shift_across(person, shift.shift_start_date, shift.shift_end_date);
  if own.id is not null then
    raise exception 'This shift overlaps with your shift at %. You cannot request overlapping shifts.',
      market.event_name(own);
  end if;
  new.original_provider := shift.provider;
  return new;
end $$;
create trigger check_request before insert on public.shift_trade_requests
  for each row execute function market.check_request();

create function market.record_request() returns trigger
language plpgsql security definer set search_path = '' as $$
declare requester constant uuid := id from staff.people where bubble_user_id = new.requesting_provider;
begin
  -- The shift's history tells only what the requester does. Requests also end by what others do with the shift, and when it
  -- is over.
  if new.status in ('pending', 'cancelled') and requester = coalesce(activity.actor(), requester)
    and not exists (select from public.shifts s where s.bubble_id = new.shift and s.shift_end_date <= now())
  then
    perform activity.on_shift(new.shift, case new.status when 'pending' then 'bid_placed' else 'bid_withdrawn' end,
      actor => requester);
  end if;
  return null;
end $$;
create trigger record_request after insert or update of status on public.shift_trade_requests
  for each row execute function market.record_request();

create function market.check_offer(before public.shifts, after public.shifts) returns void
language plpgsql set search_path = '' as $$
begin
  if after.trade_requested and before.trade_requested is not true
    and (after.status not in ('Assigned', 'Confirmed') or after.shift_start_date <= now())
  then
    raise exception 'Only an upcoming shift can be offered.';
  end if;
end $$;

-- Requests end once their shift is cancelled or has gone to somebody else, or once its provider comes after all. Requests
-- for an open shift stay while it is a draft, as it may be published again. Requests to cover a shift also end if it gets
-- other times, or a role that the person doesn't have.
create function market.follow_requests(before public.shifts, after public.shifts) returns void
language plpgsql set search_path = '' as $$
begin
  if (before.provider, before.status, before.trade_requested, before.clock_in, before.type, before.shift_start_date,
      before.shift_end_date) is distinct from
    (after.provider, after.status, after.trade_requested, after.clock_in, after.type, after.shift_start_date,
      after.shift_end_date)
  then
    update public.shift_trade_requests
    set status = 'cancelled', modified_date = now()
    where shift = before.bubble_id and status = 'pending' and not coalesce(case request_type
      when 'coverage' then after.trade_requested and after.clock_in is null
        and shift_life.holder(after) = original_provider
        and (before.shift_start_date, before.shift_end_date) = (after.shift_start_date, after.shift_end_date)
        and (select market.has_role(p, after.type) from staff.people p where p.bubble_user_id = requesting_provider)
      else shift_life.is_draft(after.status) or after.status = 'Open' and after.provider is null
    end, false);
  end if;
end $$;

-- Ends the requests on which nobody decided before the shift was over.
create function market.end_past_requests() returns void
language sql security definer set search_path = '' as $$
  update public.shift_trade_requests r
  set status = 'cancelled', modified_date = now()
  from public.shifts s
  where r.status = 'pending' and s.bubble_id = r.shift and s.shift_end_date <= now()
$$;
