-- What becomes of bids when somebody gets a shift, and when they lose it again. Drafts change nothing: nobody outside the
-- office may learn of them.

create function market.follow_holder(before public.shifts, after public.shifts) returns void
language plpgsql set search_path = '' as $$
declare
  had constant text := shift_life.holder(before);
  has constant text := shift_life.holder(after);
begin
  if (had, before.shift_start_date, before.shift_end_date)
    is not distinct from (has, after.shift_start_date, after.shift_end_date)
  then
    return;
  end if;
  if had is distinct from has then
    perform market.undo_selection(before, after);
  end if;
  if had is not null then
    perform market.give_back_bids(before);
  end if;
  if has is not null then
    perform market.settle_bids(after);
  end if;
end $$;

-- Whoever is taken off a shift wasn't selected after all. If it only becomes a draft again, nothing has been decided.
create function market.undo_selection(before public.shifts, after public.shifts) returns void
language plpgsql set search_path = '' as $$
declare
  is_taken_off constant boolean := before.provider is distinct from after.provider;
  bid public.shift_interest;
begin
  if after.id is null or not (is_taken_off or shift_life.is_draft(after.status)) then
    return;
  end if;
  update public.shift_interest i
  set admin_outcome = case when is_taken_off then 'declined_by_scheduler' end,
    admin_outcome_at = case when is_taken_off then now() end
  from staff.people p
  where i.shift_id = before.id and i.admin_outcome = 'approved' and p.id = i.user_id and p.bubble_user_id = before.provider
  returning i.* into bid;
  if is_taken_off and bid.id is not null then
    perform market.note_refusal(bid.id, 'Taken off the shift');
  end if;
end $$;

-- Whoever has found somebody for their shift wasn't refused, and wants no identical one for the hours that they gave away. Should
-- it open again, they are offered it as everybody is.
create function market.forget_answers(person uuid, covered public.shifts) returns void
language sql set search_path = '' as $$
  delete from public.shift_interest i using public.shifts s
  where i.user_id = person and s.id = i.shift_id and market.pool_key(market.as_answered(s, i)) = market.pool_key(covered);
  select market.free_time(person)
$$;

create function market.note_refusal(answer_id uuid, why text) returns void
language sql set search_path = '' as $$
  delete from market.refusals where answer = answer_id;
  insert into market.refusals (answer, reason) select answer_id, trim(why) where trim(why) <> ''
$$;

-- What people lost to this shift, and this one to others, is theirs to get again, unless another shift of theirs lies across
-- it.
create function market.give_back_bids(shift public.shifts) returns void
language plpgsql set search_path = '' as $$
declare
  bid public.shift_interest;
  wanted public.shifts;
  own public.shifts;
begin
  for bid in
    select * from public.shift_interest where lost_to_shift = shift.id or shift_id = shift.id and lost_to_shift is not null
    order by id for update
  loop
    select * into wanted from public.shifts where id = bid.shift_id;
    select (market.shift_across(p, wanted.shift_start_date, wanted.shift_end_date, wanted.id)).* into own
    from staff.people p where p.id = bid.user_id;
    if own.id is null then
      update public.shift_interest
      set admin_outcome = null, admin_outcome_at = null, admin_outcome_notes = null, lost_to_shift = null,
        reaffirm_required_at = case when market.is_elsewhen(bid, wanted) then now() end
      where id = bid.id;
      if wanted.status = 'Open' then
        perform activity.on_shift(bid.shift_bubble_id, 'bid_placed', bid.user_id);
      end if;
    elsif own.id <> bid.lost_to_shift then
      update public.shift_interest set lost_to_shift = own.id, admin_outcome_notes = market.conflict_with(own)
      where id = bid.id;
    end if;
  end loop;
end $$;

-- The words by which phones know this from other refusals.
create function market.conflict_with(shift public.shifts) returns text
language sql stable set search_path = '' as $$
  select 'Assigned to an overlapping shift: ' || market.event_name(shift)
$$;

-- Their bid on this shift has won, and what lies across it is out of their reach.
create function market.settle_bids(shift public.shifts) returns void
language plpgsql set search_path = '' as $$
declare
  person constant uuid := id from staff.people where bubble_user_id = shift.provider;
  bid public.shift_interest;
  lost record;
begin
  update public.shift_interest
  set admin_outcome = 'approved', admin_outcome_at = now(), admin_outcome_notes = null, lost_to_shift = null,
    reaffirm_required_at = null
  where user_id = person and shift_id = shift.id and state = 'interested' and admin_outcome is distinct from 'approved'
  returning * into bid;
  if bid.id is not null then
    perform market.note_refusal(bid.id, null);
    perform activity.on_shift(shift.bubble_id, 'bid_selected', person);
  end if;

  for lost in
    update public.shift_interest i
    set admin_outcome = 'auto_rejected_for_conflict', admin_outcome_at = now(), reaffirm_required_at = null,
      admin_outcome_notes = market.conflict_with(shift), lost_to_shift = shift.id
    from public.shifts s
    where i.user_id = person and i.state = 'interested' and i.admin_outcome is null and s.id = i.shift_id
      and s.id <> shift.id
      -- What somebody else has may be open again while they work. But one like it that others got tells of their success.
      and (shift_life.holder(s) is null or market.pool_key(s) <> market.pool_key(shift))
      and shift_life.overlap(s.shift_start_date, s.shift_end_date, shift.shift_start_date, shift.shift_end_date)
    returning i.shift_bubble_id, market.pool_key(s) = market.pool_key(shift) as is_alike
  loop
    -- Bids on identical openings are spent with this one.
    if not lost.is_alike then
      perform activity.on_shift(lost.shift_bubble_id, 'bid_auto_withdrawn_conflict', person, jsonb_build_object(
        'conflicting_shift_id', shift.bubble_id,
        'conflicting_shift_label', jsonb_build_object('event_name', market.event_name(shift), 'role', shift.type)));
    end if;
  end loop;
end $$;

-- Whoever asked for a shift in vain stands in its history once its pool is full, however somebody else got it. This waits
-- until all of a pool's new people have their places. Bids that somebody else decides at this moment are theirs.
create function market.record_lost_bids(shift public.shifts) returns void
language plpgsql set search_path = '' as $$
declare bid public.shift_interest;
begin
  if shift_life.holder(shift) is null
    or exists (select from market.pool_of(array[shift.bubble_id]) pool where pool.provider is null)
  then
    return;
  end if;
  for bid in
    select i.* from public.shift_interest i join staff.people p on p.id = i.user_id
    where i.shift_id in (select id from market.pool_of(array[shift.bubble_id]))
      and i.state = 'interested' and i.admin_outcome is null and not exists (select from market.places_in_pool(p.bubble_user_id, shift))
      -- Several of the pool may be filled together.
      and not exists (
        select from public.activity_events told
        where told.entity_type = 'shift' and told.entity_id = i.shift_bubble_id and told.action = 'bid_lost_filled'
          and told.subject_id = i.user_id and told.trace_id = md5(pg_current_xact_id()::text)::uuid
      )
    order by i.id for update of i skip locked
  loop
    -- Nothing changes in their answer but what it comes to: this tells the phones that follow it.
    update public.shift_interest set state = state where id = bid.id;
    perform activity.on_shift(bid.shift_bubble_id, 'bid_lost_filled', bid.user_id);
  end loop;
end $$;
