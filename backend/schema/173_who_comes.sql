-- Tells schedulers which providers can't come to their shifts any more, or can again: only schedulers can send somebody
-- else.

-- Whether schedulers know already that the shift's provider comes (`is_back`), or that they don't. Until schedulers hear
-- otherwise, they expect the provider. If the shift has changed since they heard that the provider can't come, they have to
-- hear it again.
create function market.is_known(about text, shift public.shifts, is_back boolean) returns boolean
language sql stable set search_path = '' as $$
  select coalesce((said.news).is_back, true) = is_back
    and (is_back or said.state <> 'sent' or said.prepared_at >= shift.modified_date)
  from market.last_said(about, array[shift.id::text]) said
$$;

-- Tells schedulers what they don't know yet about a provider's shifts, the earliest shift first.
create function market.tell_schedulers(
  title text, one text, several text, shifts public.shifts[], about text, is_back boolean
) returns void language sql set search_path = '' as $$
  select market.tell(schedulers, title, market.summary_of(shift),
    jsonb_build_object('type', 'shift_provider_left', 'shiftId', shift.bubble_id),
    news => (about, array[shift.id], is_back)::market.news, counted => array['This shift ' || one, 'shifts ' || several],
    rights => '{p_scheduling}')
  from unnest(shifts) shift, (select array(select p from staff.people p where p_scheduling) as schedulers) they
  where not market.is_known(about, shift, is_back)
$$;

create function market.ask_for_others(title text, missing public.shifts[], about text) returns void
language sql set search_path = '' as $$
  select market.tell_schedulers(title, 'needs somebody else', 'need somebody else', missing, about, false)
$$;

-- Whether the shift still has the provider who can't come. It may have gone to somebody else already.
create function market.still_lacks(shift public.shifts, about text) returns boolean
language sql stable set search_path = '' as $$
  select shift.status <> 'Cancelled' and starts_with(about, 'shifts ' || (
    select id from staff.people where bubble_user_id = shift.provider
  ))
$$;

create function market.is_unwilling(person uuid, shift public.shifts) returns boolean
language sql stable set search_path = '' as $$
  select exists (select from market.blocks_across(person, shift.shift_start_date, shift.shift_end_date))
    or exists (select from public.shift_interest where user_id = person and shift_id = shift.id and state <> 'interested')
$$;

-- People who are deactivated, or no longer staff, come to none of their shifts and don't finish the one that they are on.
-- People who lose a role don't come to shifts that need it. Schedulers hear of this, and also when it is taken back, unless
-- they haven't heard of it yet.
create function market.follow_provider() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  was_gone constant boolean := staff.is_gone(old);
  is_gone constant boolean := staff.is_gone(new);
  them constant text := 'shifts ' || new.id;
  change record;
begin
  for change in
    select can_come, case when was_gone = is_gone then type end as role, array_agg(s order by s.shift_start_date) as shifts
    from public.shifts s, lateral (select not was_gone and (is_gone or market.has_role(old, type)) as could_come,
      not is_gone and market.has_role(new, type) as can_come) they
    where provider = new.bubble_user_id and could_come <> can_come and status not in ('Completed', 'Cancelled', 'Empty')
      and not (shift_life.is_draft(status) and market.is_unwilling(new.id, s))
      and shift_end_date > now() and (clock_in is null or was_gone <> is_gone and clock_out is null)
    group by 1, 2
  loop
    if not change.can_come then
      perform market.ask_for_others(
        new.full_name || coalesce(' can''t work as ' || change.role, ' is unavailable'), change.shifts, them);
    else
      perform market.tell_schedulers(
        new.full_name || ' is available again', 'is theirs again', 'are theirs again', change.shifts, them, true);
    end if;
  end loop;
  -- Schedulers' phones follow providers' answers. This updates their lists at once, as the person's bids don't wait any
  -- more, or wait again.
  update public.shift_interest set updated_at = updated_at
  where user_id = new.id and state = 'interested' and admin_outcome is null;
  perform market.settle_requests_of(new);
  if was_gone <> is_gone then
    insert into public.shift_withdrawals (shift_ids, is_secret)
    select array_agg(id), shift_life.is_draft(status) from public.shifts
    where provider = new.bubble_user_id and shift_end_date > now() and status not in ('Cancelled', 'Empty')
    group by 2;
  end if;
  return null;
end $$;
create trigger follow_provider after update of disabled, user_level, primary_role, approved_roles on staff.people
  for each row when ((staff.is_gone(old), old.primary_role, old.approved_roles)
    is distinct from (staff.is_gone(new), new.primary_role, new.approved_roles))
  execute function market.follow_provider();

-- Providers who lose a state can't work there. Some had a shift there without being authorized, as schedulers may know
-- better: nobody hears of these.
create function market.follow_regions() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  them constant text := concat('shifts ', new.id, ' regions');
  change record;
begin
  for change in
    select state.name as state, may_work, market.awaited_at(new, array_agg(s.id), true) as shifts
    from public.shifts s
    join public.events e on e.bubble_id = s.event
    left join public.venues v on v.bubble_id = e.venue
    join public.us_states state on coalesce(nullif(v.state, ''), e.state) in (state.bubble_id, state.abbreviation, state.name),
    lateral (select (state.bubble_id = any (market.states_of(old))) is true as might_work,
      (state.bubble_id = any (market.states_of(new))) is true as may_work) they
    where s.provider = new.bubble_user_id and s.shift_end_date > now() and might_work <> may_work
    group by 1, 2
  loop
    if not change.may_work then
      perform market.ask_for_others(new.full_name || ' isn''t authorized in ' || change.state, change.shifts, them);
    else
      perform market.tell_schedulers(new.full_name || ' is authorized in ' || change.state || ' again', 'is theirs again',
        'are theirs again', change.shifts, them, true);
    end if;
  end loop;
  return null;
end $$;
create trigger follow_regions after update of home_state_id, authorized_states, authorized_regions on staff.people
  for each row when ((old.home_state_id, old.authorized_states, old.authorized_regions)
    is distinct from (new.home_state_id, new.authorized_states, new.authorized_regions))
  execute function market.follow_regions();

-- Ends the person's requests for shifts that they can't work any more, such as a colleague's that they would have covered.
create function market.settle_requests_of(person staff.people) returns void
language sql set search_path = '' as $$
  with ended as (
    update public.shift_trade_requests r set status = 'cancelled', modified_date = now()
    from public.shifts s
    where r.requesting_provider = person.bubble_user_id and r.status = 'pending' and s.bubble_id = r.shift
      and (staff.is_gone(person) or not market.has_role(person, s.type))
    returning market.refusal_notice(person, s) as refusal
  )
  select market.hand_over(jsonb_agg(refusal)) from ended
$$;

-- Among these shifts, those to which the person is still to come: drafts, and with `also_published` also shifts that they
-- know of.
create function market.awaited_at(person staff.people, p_shift_ids uuid[], also_published boolean) returns public.shifts[]
language sql stable set search_path = '' as $$
  select array(
    select s from public.shifts s
    where id = any (p_shift_ids) and provider = person.bubble_user_id and shift_end_date > now()
      and (shift_life.is_draft(status) or also_published and status in ('Assigned', 'Confirmed') and clock_in is null)
    order by shift_start_date
  )
$$;

-- A provider who is planned for a draft doesn't know it, and may take back their bid or block the time. Schedulers have to
-- hear of that.
create function market.tell_of_unwilling(person staff.people, p_shift_ids uuid[], also_published boolean default false)
returns void
language sql set search_path = '' as $$
  select market.ask_for_others(person.full_name || ' is unavailable',
    market.awaited_at(person, p_shift_ids, also_published), concat_ws(' ', 'shifts', person.id, 'unwilling'))
$$;

-- Schedulers also hear when a provider who wasn't available for a shift is available again.
create function market.follow_willing(person staff.people, p_shift_ids uuid[]) returns void
language sql set search_path = '' as $$
  select market.tell_schedulers(person.full_name || ' is available again', 'is theirs again', 'are theirs again', array(
    select awaited from unnest(market.awaited_at(person, p_shift_ids, true)) awaited
    where not market.is_unwilling(person.id, awaited)
  ), concat_ws(' ', 'shifts', person.id, 'unwilling'), true)
$$;

-- A provider who answers that they aren't available for an open shift may just be at work then, so their published shifts
-- stay. A provider who blocks the time by hand means all of their shifts.
create function market.tell_of_block() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform market.tell_of_unwilling(p, array(
    select id from market.shifts_across(p, new.starts_at, new.ends_at, with_drafts => true)
  ), also_published => new.source = 'manual') from staff.people p where p.id = new.user_id;
  return null;
end $$;
create trigger tell_of_block after insert on public.availability_blocks for each row execute function market.tell_of_block();

create function market.tell_of_freed_time() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform market.follow_willing(p, array(
    select id from market.shifts_across(p, old.starts_at, old.ends_at, with_drafts => true)
  )) from staff.people p where p.id = old.user_id;
  return null;
end $$;
create trigger tell_of_freed_time after delete on public.availability_blocks
  for each row execute function market.tell_of_freed_time();
