-- What people are told when a shift changes.

-- A title may begin with a person's name, and is null if they have none.
create function market.notice(recipients text[], title text, body text, data jsonb, category text default 'shift')
returns jsonb language sql immutable as $$
  select jsonb_build_object('recipients', recipients, 'recipient_type', 'bubble', 'category', category,
    'title', coalesce(title, 'Plans have changed'), 'body', body, 'data', jsonb_strip_nulls(data))
$$;

-- A shift's times in words, such as: Sat, Oct 31, 14:00–22:00. For shifts of a day or longer: Sat, Oct 31, 14:00 – Sun, Nov
-- 1, 22:00
create function market.times_of(shift public.shifts) returns text
language sql stable set search_path = '' as $$
  select to_char(shift.shift_start_date at time zone zone, 'Dy, Mon FMDD, ') || public.clock_time(shift.shift_start_date, zone)
    || coalesce(case when shift.shift_end_date >= shift.shift_start_date + interval '24 hours'
      then to_char(shift.shift_end_date at time zone zone, ' – Dy, Mon FMDD, ') else '–' end
      || public.clock_time(shift.shift_end_date, zone), '')
  from coalesce(public.event_zone(shift.event), 'UTC') zone
$$;

-- A shift in words, such as: Sat, Oct 31, 14:00–22:00 · EMT · Autumn Fair. Phones cut long notices off, so the times come
-- first.
create function market.summary_of(shift public.shifts) returns text
language sql stable set search_path = '' as $$
  select concat_ws(' · ', market.times_of(shift), shift.type,
    (select event_name from public.events where bubble_id = shift.event))
$$;

-- The name of the shift's tent or unit.
create function market.place_of(shift public.shifts) returns text
language sql stable set search_path = '' as $$
  select coalesce((select facility_name from public.medical_facilities where bubble_id = shift.assigned_facility),
    (select unit_id_searchable from public.cad_units where bubble_id = shift.assigned_unit))
$$;

-- Who has bid on one of these shifts in vain, as its pool is full. (This isn't plain SQL, as Postgres would plan it anew for
-- each of a hundred shifts.)
create function market.lost_bids(p_shift_bubble_ids text[]) returns table (person text, shift text, summary text)
language plpgsql stable set search_path = '' as $$
begin
  return query
  select p.bubble_user_id, s.bubble_id, lost.summary
  from (
    select distinct on (i.user_id) i.user_id, i.shift_id, pool.summary
    from (
      select array_agg(alike.id) as shift_ids, market.summary_of((array_agg(alike))[1]) as summary
      from market.pool_of(p_shift_bubble_ids) alike
      group by market.pool_key(alike) having bool_and(alike.provider is not null)
    ) pool
    join public.shift_interest i on i.shift_id = any (pool.shift_ids) and i.state = 'interested' and i.admin_outcome is null
    order by i.user_id, i.shift_id
  ) lost
  join public.shifts s on s.id = lost.shift_id join staff.people p on p.id = lost.user_id
  where not exists (select from market.places_in_pool(p.bubble_user_id, s));
end $$;

create function market.assignment_notices(p_shift_bubble_ids text[]) returns jsonb
language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(market.notice(array[provider], 'You have a new shift', market.summary_of(s),
    jsonb_build_object('type', 'shift_assigned', 'shiftId', bubble_id, 'screen', 'EventPage'))), '[]')
  from public.shifts s where bubble_id = any (p_shift_bubble_ids)
$$;

create function market.loss_notices(p_shift_bubble_ids text[]) returns jsonb
language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(market.notice(array[person], 'Not selected', summary || ' went to somebody else.',
    jsonb_build_object('type', 'bid_not_selected', 'shiftId', shift))), '[]')
  from market.lost_bids(p_shift_bubble_ids)
$$;

-- Notices for the people who were chosen, and for the other bidders once their pool is full. Each shift goes with the person
-- at the same position.
create function public.build_bid_assigned_notifications(p_shift_bubble_ids text[], p_user_bubble_ids text[])
returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform caller.must((caller.person()).p_scheduling);
  return market.assignment_notices(array(
    select s.bubble_id from unnest(p_shift_bubble_ids, p_user_bubble_ids) made (shift, person)
    join public.shifts s on s.bubble_id = made.shift and s.provider = made.person
  )) || market.loss_notices(p_shift_bubble_ids);
end $$;

-- Notices for people who bid on a shift and are asked again, as it was moved.
create function market.reschedule_notices(p_shift uuid) returns jsonb
language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(market.notice(array[p.bubble_user_id], 'A shift you bid on was rescheduled',
    market.summary_of(s) || '. Does the new time still work for you?',
    jsonb_build_object('type', 'bid_rescheduled', 'shiftId', s.bubble_id))), '[]')
  from public.shifts s join public.shift_interest i on i.shift_id = s.id join staff.people p on p.id = i.user_id
  where s.id = p_shift and s.status = 'Open' and i.reaffirm_required_at = now() and i.admin_outcome is null
    and market.kept_out(p, s.event, s.type) is null
$$;

-- Notices for bidders whose opening is cancelled before anybody got it, even if it had become a draft by then. Those who
-- still wait for an identical opening get none.
create function market.called_off_notices(before public.shifts, after public.shifts) returns jsonb
language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(market.notice(array[p.bubble_user_id], 'A shift you bid on was cancelled',
    market.summary_of(opening), '{"type": "bid_not_selected"}')), '[]')
  -- Bids on a deleted shift know it only by `shift_bubble_id`.
  from public.shift_interest i join staff.people p on p.id = i.user_id and i.shift_bubble_id = before.bubble_id,
  lateral market.as_answered(before, i) opening
  where opening.status = 'Open' and opening.shift_start_date > now() and coalesce(after.status, 'Cancelled') = 'Cancelled'
    and i.state = 'interested' and i.admin_outcome is null and market.kept_out(p, opening.event, opening.type) is null
    and not exists (select from market.blocks_across(p.id, opening.shift_start_date, opening.shift_end_date))
    and not exists (select from market.still_wanted(p.id, opening))
$$;

-- Notices for bidders whose opening now needs a role that they don't have. Those who still wait for an identical opening get
-- none.
create function market.other_role_notices(before public.shifts, after public.shifts) returns jsonb
language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(market.notice(array[p.bubble_user_id], 'A shift you bid on now needs a different role',
    market.summary_of(opening), '{"type": "bid_not_selected"}')), '[]')
  from public.shift_interest i join staff.people p on p.id = i.user_id,
  lateral market.as_answered(before, i) opening
  where i.shift_id = after.id and after.status = 'Open' and opening.status = 'Open' and after.shift_start_date > now()
    and i.state = 'interested' and i.admin_outcome is null
    and not market.has_role(p, after.type) and market.kept_out(p, opening.event, opening.type) is null
    and not exists (select from market.blocks_across(p.id, opening.shift_start_date, opening.shift_end_date))
    and not exists (select from market.still_wanted(p.id, opening))
$$;

-- A notice for a person who has asked for a shift that they may not work any more.
create function market.refusal_notice(person staff.people, shift public.shifts) returns jsonb
language sql stable set search_path = '' as $$
  select market.notice(array[person.bubble_user_id], 'Request declined',
    concat_ws(E'\n', market.summary_of(shift), market.kept_out(person, shift.event, shift.type)),
    '{"type": "shift_request_rejected"}')
$$;

-- Notices for people who offered to cover a shift, and whose requests have just ended because the shift was changed.
create function market.ended_coverage_notices(before public.shifts, after public.shifts) returns jsonb
language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(case
    when (after.trade_requested and shift_life.holder(after) = before.provider) is not true
      then market.notice(array[requesting_provider], 'Coverage no longer needed', market.summary_of(before),
        '{"type": "shift_request_rejected"}')
    when not market.has_role(p, after.type) then market.refusal_notice(p, after)
    else market.notice(array[requesting_provider], 'A shift you offered to cover was rescheduled',
      market.summary_of(after) || '. Offer again if the new time works for you.', '{"type": "shift_request_rejected"}')
  end), '[]')
  from public.shift_trade_requests r join staff.people p on p.bubble_user_id = requesting_provider
  where shift = before.bubble_id and request_type = 'coverage' and requesting_provider is distinct from after.provider
    and status = 'cancelled' and modified_date = now()
$$;

-- The provider who knows of the shift, until it is over.
create function market.expected(shift public.shifts) returns text
language sql stable set search_path = '' as $$
  select case when shift.status <> 'Completed' and (shift.shift_end_date <= now()) is not true then shift_life.holder(shift) end
$$;

-- Notices for a bidder who loses a shift before they have heard that it was theirs.
create function market.vain_bid_notices(person text, before public.shifts, after public.shifts) returns jsonb
language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(case
    when coalesce(after.status, 'Cancelled') = 'Cancelled' then market.notice(array[person],
      'A shift you bid on was cancelled', market.summary_of(before), '{"type": "bid_not_selected"}')
    else market.notice(array[person], 'Not selected', 'You weren''t selected for ' || market.summary_of(before),
      jsonb_build_object('type', 'bid_declined', 'shiftId', after.bubble_id))
  end), '[]')
  from public.shift_interest i join staff.people p on p.id = i.user_id and p.bubble_user_id = person
  where i.shift_bubble_id = before.bubble_id and i.state = 'interested'
    and (coalesce(after.status, 'Cancelled') = 'Cancelled' or i.admin_outcome = 'declined_by_scheduler')
$$;

-- Notices for all whom a change of a shift concerns: who gets the shift, who loses it, whose times it moves, and who has bid
-- on it.
create function market.notices_of(before public.shifts, after public.shifts) returns jsonb
language plpgsql set search_path = '' as $$
declare
  is_moved constant boolean := (before.shift_start_date, before.shift_end_date)
    is distinct from (after.shift_start_date, after.shift_end_date);
  new_place constant text := case when market.place_of(before) <> market.place_of(after) then market.place_of(after) end;
  loser constant text := nullif(market.expected(before), shift_life.holder(after));
  notices jsonb := '[]';
begin
  if market.unsay_assignment(loser, before.bubble_id) then
    notices := market.vain_bid_notices(loser, before, after);
  elsif loser is not null then
    notices := notices || market.notice(array[before.provider], case
      when after.id is null or after.status = 'Cancelled' then 'Your shift was cancelled'
      when before.provider = after.provider then 'Your shift was withdrawn'
      when before.trade_requested and after.provider is not null then 'Your shift is covered'
      else 'You are no longer on this shift'
    end, market.summary_of(before), jsonb_build_object(
      'type', case
        when after.id is null or after.status = 'Cancelled' then 'shift_cancelled'
        when before.trade_requested and after.provider <> before.provider then 'shift_covered'
        else 'shift_removed'
      end,
      -- The notice leads to the shift only if the person can still see it.
      'shiftId', case when before.provider = after.provider and not shift_life.is_draft(after.status) then after.bubble_id end
    ));
  end if;
  if market.expected(after) is distinct from shift_life.holder(before) and market.expected(after) is not null then
    perform market.unsay_end(after);
    notices := notices || market.assignment_notices(array[after.bubble_id])
      || case when shift_life.holder(before) is null then market.loss_notices(array[after.bubble_id]) else '[]' end;
  -- The provider hears of new times even if the new end has just passed: if they are at work, they can go home.
  elsif shift_life.holder(after) in (market.expected(before), market.expected(after))
    and (is_moved or before.type <> after.type or new_place is not null)
  then
    notices := notices || market.notice(array[after.provider], 'Your shift has ' || concat_ws(' and ',
        case when before.type <> after.type then 'a new role' end, case when is_moved then 'new times' end,
        case when new_place is not null then 'a new location' end),
      concat_ws(E'\n', new_place, market.summary_of(after)),
      jsonb_build_object('type', 'shift_changed', 'shiftId', after.bubble_id));
  end if;
  if after.status = 'Open' and (before.status <> 'Open' or before.type <> after.type) then
    perform market.unsay_end(after);
  end if;
  return notices || market.loss_notices(array(select bubble_id from market.pool_without(before, after)))
    || market.reschedule_notices(after.id) || market.called_off_notices(before, after)
    || market.other_role_notices(before, after) || market.ended_coverage_notices(before, after);
end $$;

-- Whether a notice is still true when the server gets to send it. (Postgres inlines a function that returns a table like
-- this, which takes half the time of one that returns a single value.)
create function market.still_holds(notice jsonb, shift public.shifts, opening_id uuid) returns table (is_so boolean)
language sql stable as $$
  select case type
    -- Since the notice was prepared, the provider may have lost the shift, or it may have been moved again.
    when 'shift_assigned' then is_theirs
    when 'shift_changed' then not names_shift or notice -> 'recipients' ? shift_life.holder(shift) and has_its_times
    when 'bid_rescheduled' then can_get_it and has_its_times
    when 'bid_declined' then is_theirs is not true
    -- The shift may be open again to people who lost it, or weren't selected.
    when 'bid_not_selected' then case when names_shift
      then not exists (select from market.pool_of(array[shift.bubble_id]) where provider is null) else not can_get_it end
    else true
  end
  from (
    select notice #>> '{data,type}' as type, notice -> 'data' ? 'shiftId' as names_shift,
      notice -> 'recipients' ? market.expected(shift) as is_theirs,
      strpos(notice ->> 'body', market.times_of(shift)) > 0 as has_its_times,
      exists (
        select from public.shift_interest i join public.shifts opening on opening.id = i.shift_id
        join staff.people p on p.id = i.user_id
        where i.shift_id = opening_id and notice -> 'recipients' ? p.bubble_user_id and opening.status = 'Open'
          and i.state = 'interested' and i.admin_outcome is null and market.kept_out(p, opening.event, opening.type) is null
      ) as can_get_it
  ) facts
$$;

-- Sending ---------------------------------------------------------------------------------------------------------------

-- News that may soon be taken back, such as that somebody can't come.
create type market.news as (
  -- The person or thing that the news is about, with an id: two people may have the same name.
  about text,
  -- For example, the shift to which the person can't come.
  details text[],
  is_back boolean
);

-- A phone that changes a shift gets the notices about this, and sends them. If it loses its signal before that, the server
-- sends them.
create table market.prepared_notices (
  id bigint generated always as identity primary key,
  transaction xid8 not null default pg_current_xact_id(),
  notice jsonb not null,
  news market.news,
  -- The shift whose change the notice tells of.
  shift_id uuid,
  state text not null default 'new' check (state in ('new', 'late', 'sent')),
  prepared_at timestamptz not null default now()
);
create index on market.prepared_notices (transaction);

-- Several changes in one transaction may tell somebody the same: this is sent once.
create function market.hand_over(notices jsonb, news market.news default null, shift_id uuid default null) returns jsonb
language sql set search_path = '' as $$
  insert into market.prepared_notices (notice, news, shift_id)
  select new.notice, hand_over.news, hand_over.shift_id from jsonb_array_elements(notices) new (notice)
  where not exists (
    select from market.prepared_notices p
    where transaction = pg_current_xact_id() and p.notice = new.notice and p.news is not distinct from hand_over.news
  );
  select notices
$$;

-- The latest news about a person or thing with these details, sent or not.
create function market.last_said(about text, details text[]) returns market.prepared_notices
language sql stable set search_path = '' as $$
  select * from market.prepared_notices
  where (news).about = last_said.about and (news).details = last_said.details order by id desc limit 1
$$;

-- Deletes unsent news that this news takes back. Returns whether this news needn't be sent either. If people have already
-- heard what it takes back, it must be sent.
create function market.unsay(news market.news) returns boolean
language plpgsql set search_path = '' as $$
begin
  delete from market.prepared_notices said
  where state <> 'sent' and (said.news).about = unsay.news.about and (said.news).is_back <> unsay.news.is_back
    and (said.news).details = unsay.news.details;
  return found and ((market.last_said(news.about, news.details)).news).is_back is distinct from not news.is_back;
end $$;

-- Deletes all unsent news about something. Returns the details of the first, which tell how things were before.
create function market.unsay(subject text) returns text[]
language sql set search_path = '' as $$
  with untold as (
    delete from market.prepared_notices where state <> 'sent' and (news).about = subject returning id, (news).details
  )
  select details from untold order by id limit 1
$$;

-- Whether somebody who loses a shift hasn't heard yet that it was theirs. Then they hear of neither. The notice counts as
-- sent, so that no slow phone sends it either.
create function market.unsay_assignment(person text, shift text) returns boolean
language plpgsql set search_path = '' as $$
begin
  update market.prepared_notices set state = 'sent'
  where state <> 'sent' and notice @> jsonb_build_object('recipients', array[person],
    'data', jsonb_build_object('type', 'shift_assigned', 'shiftId', shift));
  if not found then
    return false;
  end if;
  -- The person's phone may show the shift already. Of one that has become a draft it hears anyway.
  insert into public.shift_withdrawals (shift_ids)
  select array[id] from public.shifts where bubble_id = shift and not shift_life.is_draft(status);
  return true;
end $$;

-- A provider who takes back a bid needn't hear any more that it was in vain.
create function market.unsay_vain_bids(person staff.people, p_shift_ids uuid[]) returns void
language sql set search_path = '' as $$
  update market.prepared_notices set state = 'sent'
  where state <> 'sent' and shift_id = any (p_shift_ids) and notice -> 'recipients' = jsonb_build_array(person.bubble_user_id)
    and notice -> 'data' = '{"type": "bid_not_selected"}'
$$;

-- A provider who has the shift again needn't hear any more that they lost it. If the shift is open again, bidders needn't
-- hear that it was cancelled.
create function market.unsay_end(shift public.shifts) returns void
language sql set search_path = '' as $$
  update market.prepared_notices set state = 'sent'
  where state <> 'sent' and starts_with(notice ->> 'body', market.summary_of(shift)) and case
    when shift.status = 'Open' then notice -> 'data' = '{"type": "bid_not_selected"}'
    else notice -> 'recipients' = jsonb_build_array(shift.provider)
      and notice #>> '{data,type}' in ('shift_cancelled', 'shift_removed', 'shift_covered', 'bid_not_selected')
  end
$$;

-- Prepares one notice for all of these people who are still staff. If `rights` are given, it is sent only to those who still
-- have one of them. `counted` has words to count by, such as "This shift is free" and "shifts are free": notices that say
-- the same about several shifts become one.
create function market.tell(
  people staff.people[], title text, body text, data jsonb, category text default 'shift', news market.news default null,
  counted text[] default null, rights text[] default null
) returns void language plpgsql set search_path = '' as $$
begin
  if not market.unsay(news) then
    perform market.hand_over(jsonb_build_array(market.notice(
      array_agg(coalesce(person.bubble_user_id, person.auth_user_id::text)), title, body, data, category)
      || market.to_count(counted) || market.for_holders_of(rights)), news)
    from unnest(people) person where not staff.is_gone(person) having count(*) > 0;
  end if;
end $$;

create function market.to_count(words text[]) returns jsonb
language sql immutable as $$ select jsonb_strip_nulls(jsonb_build_object('counted', words)) $$;

create function market.for_holders_of(rights text[]) returns jsonb
language sql immutable as $$ select jsonb_strip_nulls(jsonb_build_object('rights', rights)) $$;

-- Several notices as one, such as: 3 shifts need somebody else. The next: Sat, Oct 31, 14:00–22:00 · EMT · Autumn Fair
create function market.counted(first jsonb, number integer) returns jsonb
language sql immutable as $$
  select case when first ? 'counted' then first - 'counted' || jsonb_build_object('body', concat_ws(': ', case number
    when 1 then first #>> '{counted,0}' else number || ' ' || (first #>> '{counted,1}') || '. The next'
  end, first ->> 'body')) else first end
$$;

create function market.prepare_notices(before public.shifts, after public.shifts) returns void
language plpgsql set search_path = '' as $$
begin
  -- Server functions that act for nobody send their notices themselves.
  if activity.actor() is not null and (before.provider, before.status, before.trade_requested, market.pool_key(before))
    is distinct from (after.provider, after.status, after.trade_requested, market.pool_key(after))
  then
    perform market.hand_over(market.notices_of(before, after), shift_id => after.id);
  end if;
  -- A provider with the phone in their pocket would work on unpaid.
  if before.clock_in is not null and after.clock_in is null then
    perform market.tell(array[p], 'Check-in reset', market.summary_of(after)
      || ': the office undid your check-in. If you are at work there, check in again.',
      jsonb_build_object('type', 'shift', 'shiftId', after.bubble_id),
      news => ('check-in ' || after.id, '{}', false)::market.news)
    from staff.people p where p.bubble_user_id = after.provider and p.id <> activity.actor();
  end if;
end $$;

-- When an event gets another venue, people who come to it, or have bid on a shift there, would go to the wrong place.
create function market.tell_of_new_place() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform market.hand_over(coalesce(jsonb_agg(market.notice(array[person],
    case when is_theirs then 'Your shift has a new location' else 'A shift you bid on has a new location' end,
    concat_ws(E'\n', (select name from public.venues where bubble_id = new.venue), market.summary_of(s)),
    jsonb_build_object('type', 'shift_changed', 'shiftId', case when is_theirs then s.bubble_id end))), '[]'))
  from (
    select distinct on (person) * from (
      select s.provider as person, true as is_theirs, s.id, s.shift_start_date from public.shifts s
      where s.event = new.bubble_id and s.clock_in is null and market.expected(s) is not null
      union all
      select p.bubble_user_id, false, s.id, s.shift_start_date
      from public.shifts s join public.shift_interest i on i.shift_id = s.id join staff.people p on p.id = i.user_id
      where s.event = new.bubble_id and s.status = 'Open' and s.shift_start_date > now()
        and i.state = 'interested' and i.admin_outcome is null
    ) concerned
    order by person, is_theirs desc, shift_start_date
  ) told
  join public.shifts s on s.id = told.id;
  return null;
end $$;
create trigger tell_of_new_place after update of venue on public.events for each row
  when (new.venue <> '' and new.venue is distinct from old.venue and activity.actor() is not null)
  execute function market.tell_of_new_place();

-- All notices that this transaction has prepared, for the phone to send. News that may be taken back is left out: the server
-- sends it later.
create function market.new_notices() returns jsonb
language sql security definer set search_path = '' as $$
  select coalesce(jsonb_agg(notice order by id), '[]') from market.prepared_notices
  where transaction = pg_current_xact_id() and news is null
$$;

-- Only the provider of the shift hears of a silent change. Bidders don't.
create function market.silence_others() returns void
language sql security definer set search_path = '' as $$
  delete from market.prepared_notices
  where transaction = pg_current_xact_id() and notice #>> '{data,type}' in ('bid_not_selected', 'bid_rescheduled')
$$;

-- The recipients who may still get a notice. Since it was prepared, some may have been deactivated, or have lost all the
-- rights to know of it. A notice that nobody may get waits for a day, in case they come back.
create function market.staff_among(recipients jsonb, rights jsonb default null) returns text[]
language plpgsql stable set search_path = '' as $$
begin
  return array(
    select recipient from jsonb_array_elements_text(recipients) recipient
    where exists (
      select from staff.people p
      where (p.bubble_user_id = recipient or p.auth_user_id = caller.uuid_in(recipient))
        and not staff.is_gone(p)
        and (rights is null or exists (
          select from jsonb_array_elements_text(rights) name
          where case name when 'p_uniform_mgmt' then uniforms.may_run(p) else to_jsonb(p) -> name = 'true' end
        ))
    )
    order by recipient
  );
end $$;

-- The recipients to whom a notice from a phone still has to be sent. None if the server has sent it already.
create function market.take_notice(sent jsonb) returns text[]
language plpgsql security definer set search_path = '' as $$
begin
  update market.prepared_notices set state = 'sent'
  where id = (select min(id) from market.prepared_notices where notice <@ sent and state <> 'sent')
    -- The server may have taken the notice while this update waited.
    and state <> 'sent' and market.staff_among(notice -> 'recipients') <> '{}';
  return case
    when found then market.staff_among(sent -> 'recipients')
    when exists (select from market.prepared_notices where notice <@ sent) then '{}'
    else array(select jsonb_array_elements_text(sent -> 'recipients'))
  end;
end $$;

-- The notices that the server has to send, as phones have had a minute for them. That is the time between two calls of this
-- function. Notices that are being taken back at this moment wait.
create function market.take_late_notices() returns setof jsonb
language plpgsql security definer set search_path = '' as $$
begin
  return query with late as (
    update market.prepared_notices set state = 'sent'
    where id in (select id from market.prepared_notices where state = 'late' for update skip locked)
      and market.staff_among(notice -> 'recipients', notice -> 'rights') <> '{}'
    returning id, notice, news, shift_id
  ), told as (
    -- News about different people isn't counted together.
    select late.id, case when (news).is_back is not null then (news).about end as about,
      notice || jsonb_build_object('recipients', staff)
      || case when (news).about like 'shifts %' or notice #>> '{data,type}' = 'shift_assigned'
        then jsonb_build_object('body', market.summary_of(s)) else '{}' end as notice
    from late cross join lateral market.staff_among(notice -> 'recipients', notice -> 'rights') staff
    left join public.shifts s on s.bubble_id = notice #>> '{data,shiftId}'
    -- Some kinds of news have a check of their own whether they are still true.
    cross join lateral market.still_holds(notice, s, shift_id) so
    where is_so and case split_part((news).about, ' ', 1)
      when 'shifts' then market.still_lacks(s, (news).about)
      when 'hand-off' then uniforms.still_awaits((news).about)
      when 'flights' then travel.still_differ((news).about, (news).details)
      -- The office may have entered other hours since it undid the check-in.
      when 'check-in' then s.clock_in is null and notice -> 'recipients' ? shift_life.holder(s)
      -- The clock's owner may have checked in or ended it since.
      when 'clock' then exists (
        select from public.timesheets
        where id = split_part((news).about, ' ', 2)::uuid and status = 'In Progress' and time_end is null
          and actual_time_start is null
      )
      when 'end' then exists (
        select from public.timesheets where id = split_part((news).about, ' ', 2)::uuid and time_end is null
      )
      else true
    end
  )
  select market.counted((array_agg(notice order by id))[1], count(*)::integer) from told
  group by case when notice ? 'counted'
    then notice - 'body' - 'data' || jsonb_build_object('about', about) else to_jsonb(id) end
  order by min(id);
  -- After the server was away for days, older news still gets its turn. News that somebody can't come to a shift is kept until
  -- the shift is over, as they may be able to come again.
  delete from market.prepared_notices
  where state <> 'new' and prepared_at < now() - interval '1 day' and coalesce((
    select shift_end_date <= now() from public.shifts
    where id = case when (news).about like 'shifts %' then (news).details[1]::uuid end
  ), true);
  update market.prepared_notices set state = 'late'
  where id in (select id from market.prepared_notices where state = 'new' for update skip locked);
end $$;
