-- What becomes of bids when somebody gets a shift, and when they lose it again. Who is planned for a draft changes nothing:
-- nobody outside the office may learn of it.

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

-- A bidder who is taken off a shift wasn't selected after all. If the shift only becomes a draft again, nothing has been
-- decided.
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

-- A provider who has found somebody to cover their shift wasn't refused, and wants no identical shift in place of the hours
-- that they gave away. So their answers are deleted. If the shift opens again, they are offered it like everybody else. What
-- they have blocked stays blocked until they remove it.
create function market.forget_answers(person uuid, covered public.shifts) returns void
language sql set search_path = '' as $$
  delete from public.shift_interest i using public.shifts s
  where i.user_id = person and s.id = i.shift_id and market.pool_key(market.as_answered(s, i)) = market.pool_key(covered)
$$;

create function market.note_refusal(answer_id uuid, why text) returns void
language sql set search_path = '' as $$
  delete from market.refusals where answer = answer_id;
  insert into market.refusals (answer, reason) select answer_id, trim(why) where trim(why) <> ''
$$;

-- Some bids were lost because the bidder had another shift at that time. If this shift was one of the two, the bid counts
-- again, unless a shift of the bidder still overlaps.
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

-- Phones recognize by these words that a bid was lost to another shift of the bidder.
create function market.conflict_with(shift public.shifts) returns text
language sql stable set search_path = '' as $$
  select 'Assigned to an overlapping shift: ' || market.event_name(shift)
$$;

-- The provider's bid on this shift has won. Their bids on shifts that overlap with it are lost.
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
      -- Bids on shifts that somebody else has are lost too, as these may open again while the provider works. But bids on
      -- identical shifts that others got stay: the provider has won with them.
      and (shift_life.holder(s) is null or market.pool_key(s) <> market.pool_key(shift))
      and shift_life.overlap(s.shift_start_date, s.shift_end_date, shift.shift_start_date, shift.shift_end_date)
    returning i.shift_bubble_id, market.pool_key(s) = market.pool_key(shift) as is_alike
  loop
    -- Bids on identical openings have won with this one, so their history doesn't tell of a conflict.
    if not lost.is_alike then
      perform activity.on_shift(lost.shift_bubble_id, 'bid_auto_withdrawn_conflict', person, jsonb_build_object(
        'conflicting_shift_id', shift.bubble_id,
        'conflicting_shift_label', jsonb_build_object('event_name', market.event_name(shift), 'role', shift.type)));
    end if;
  end loop;
end $$;

-- Once a pool is full, the history of its shifts tells who bid on them in vain, however the shifts were filled. Bids on
-- which somebody else decides at this moment are left to them.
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
      -- Several shifts of the pool may be filled in one transaction, but each lost bid is recorded once.
      and not exists (
        select from public.activity_events told
        where told.entity_type = 'shift' and told.entity_id = i.shift_bubble_id and told.action = 'bid_lost_filled'
          and told.subject_id = i.user_id and told.trace_id = md5(pg_current_xact_id()::text)::uuid
      )
    order by i.id for update of i skip locked
  loop
    -- This update changes nothing in the answer itself. It tells phones that something else has come of it.
    update public.shift_interest set state = state where id = bid.id;
    perform activity.on_shift(bid.shift_bubble_id, 'bid_lost_filled', bid.user_id);
  end loop;
end $$;
