-- The life of a shift, from top to bottom: what can change, and what each change brings with it, in this order. Every change
-- goes through here, whether it comes from the provider, a scheduler, a reviewer, the rollover or a server function. A new
-- feature adds its step here. The step is a function of the shift before and after the change, and stands in the feature's
-- own file. A new shift has no "before", and a deleted one no "after".

-- Shifts that nobody will work, or finish, though they have a provider: that person was deactivated, or is no longer staff.
create function shift_life.forsaken() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select s.id from staff.people p join public.shifts s on s.provider = p.bubble_user_id
  where staff.is_gone(p) and s.shift_end_date > now() and s.clock_out is null
    and s.status not in ('Completed', 'Cancelled', 'Empty')
$$;

-- Adjusts a new or changed shift before it is stored, or refuses it.
create function shift_life.settle() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    return scheduling.checked_new_shift(new);
  end if;
  perform market.check_offer(old, new);
  return scheduling.stamped(shift_life.unreminded(old, shift_life.unsaid(old, new)));
end $$;
create trigger settle before insert or update on public.shifts for each row execute function shift_life.settle();

-- Removes a confirmation or trade offer that no longer holds. A confirmation ends when the shift gets another provider or
-- start, becomes a draft again or comes back from a cancellation, unless the provider has checked in.
create function shift_life.unsaid(before public.shifts, after public.shifts) returns public.shifts
language plpgsql immutable set search_path = '' as $$
begin
  if after.provider is distinct from before.provider or shift_life.is_draft(after.status) then
    after.trade_requested := false;
    after.trade_notes := null;
    after.trade_offered_at := null;
  end if;
  if after.clock_in is null and (after.provider is distinct from before.provider or shift_life.is_draft(after.status)
    or before.status = 'Cancelled' or after.shift_start_date is distinct from before.shift_start_date)
  then
    -- A confirmation that comes with this very change stays.
    after.confirmation := nullif(after.confirmation, before.confirmation);
    after.enroute := nullif(after.enroute, before.enroute);
    after.enroute_eta := nullif(after.enroute_eta, before.enroute_eta);
    if after.confirmation is null and after.status = 'Confirmed' then
      after.status := 'Assigned';
    end if;
  end if;
  return after;
end $$;

-- A provider who was reminded to check out is reminded again if the shift gets a later end that is still ahead, or if their
-- check-in has changed.
create function shift_life.unreminded(before public.shifts, after public.shifts) returns public.shifts
language plpgsql stable set search_path = '' as $$
begin
  if after.clock_in is distinct from before.clock_in
    or after.clock_out is null and after.shift_end_date > greatest(before.shift_end_date, now())
  then
    after.last_nudged_at := nullif(after.last_nudged_at, before.last_nudged_at);
  end if;
  return after;
end $$;

-- What a change of a shift brings about in other tables.
create function shift_life.follow() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  before constant public.shifts := case when tg_op <> 'INSERT' then old end;
  after constant public.shifts := case when tg_op <> 'DELETE' then new end;
begin
  -- Crew and unit. (For the timesheet, see `shift_clock`.)
  perform dispatch.follow_shift(before, after);
  -- Bids and requests
  perform market.follow_times(before, after);
  perform market.follow_holder(before, after);
  perform market.record_lost_bids(left_over) from market.pool_without(before, after) left_over;
  perform market.follow_requests(before, after);
  -- Chats, texts and questions
  perform chat.follow_shift(before, after);
  perform texting.follow_shift(before, after);
  perform shift_clock.end_question(before, after);
  -- Uniforms that were to be handed over at the shift
  perform uniforms.follow_shift(before, after);
  -- Trips to the event
  perform travel.follow_shift(before, after);
  -- Notices
  perform market.prepare_notices(before, after);
  -- History
  perform activity.follow_shift(before, after);
  return null;
end $$;
create trigger follow after insert or update or delete on public.shifts
  for each row execute function shift_life.follow();

-- Phones are told once of all shifts that change together.
create function shift_life.announce() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.offer_changes (shift_ids, has_open)
  select array_agg(id), tg_op <> 'DELETE' and bool_or(status = 'Open') from changed
  where status in ('Open', 'Assigned', 'Cancelled') having count(*) > 0;
  if tg_op = 'UPDATE' then
    insert into public.shift_withdrawals (shift_ids)
    select array_agg(id) from changed join before using (id)
    where shift_life.is_on(before.status) and shift_life.is_draft(changed.status) having count(*) > 0;
  end if;
  return null;
end $$;
create trigger announce_new after insert on public.shifts referencing new table as changed
  for each statement execute function shift_life.announce();
create trigger announce_changed after update on public.shifts referencing old table as before new table as changed
  for each statement execute function shift_life.announce();
create trigger announce_deleted after delete on public.shifts referencing old table as changed
  for each statement execute function shift_life.announce();

-- Providers lose their bids once nobody is sought for the shifts any more. That is known only when all shifts that change
-- together have changed.
create function shift_life.conclude() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform market.record_lost_bids(new);
  return null;
end $$;
create constraint trigger conclude after update on public.shifts deferrable initially deferred
  for each row when (shift_life.holder(new) is not null and shift_life.holder(old) is null)
  execute function shift_life.conclude();

-- A check-out or an undone check-in is checked once the whole transaction is written: some procedures change both the clock
-- and the timesheet.
create function shift_life.leave() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform scheduling.check_leaving(old, s) from public.shifts s where id = new.id;
  return null;
end $$;
create constraint trigger leave after update on public.shifts deferrable initially deferred
  for each row when (old.clock_in is not null and old.clock_out is null
    and (new.clock_in is null or new.clock_out is not null))
  execute function shift_life.leave();
