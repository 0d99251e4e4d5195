-- The clock of a shift and of its timesheet. Functions that only other functions call don't check who may use it: their
-- callers do. Lock the shift first, its provider next, and the timesheet last, or two requests may block each other.

create schema shift_clock;
grant usage on schema shift_clock to service_role;

-- Timesheets name their shift by its id, older ones by its legacy id.
create function shift_clock.shift_of(source_shift text) returns uuid
language sql stable set search_path = '' as $$
  select s.id from public.shifts s
  where s.bubble_id = source_shift
    or s.id = case when source_shift ~ '^[0-9a-fA-F]{8}(-[0-9a-fA-F]{4}){3}-[0-9a-fA-F]{12}$' then source_shift::uuid end
  limit 1
$$;

create function shift_clock.timesheet_of(shift public.shifts) returns public.timesheets
language sql stable set search_path = '' as $$
  select t from public.timesheets t
  where t.source_shift in (shift.id::text, shift.bubble_id) and t.status <> 'Discarded'
  order by t.time_start desc limit 1
$$;

create function shift_clock.open_timesheet(
  shift public.shifts, latitude double precision default null, longitude double precision default null
) returns uuid
language sql set search_path = '' as $$
  insert into public.timesheets (type, task, status, contractor, source_shift, time_start, actual_time_start,
    timesheet_date, check_in_lat, check_in_long)
  select 'shift', 'Shift', 'In Progress', coalesce(u.auth_user_id::text, u.bubble_user_id), shift.id, shift.clock_in,
    shift.clock_in, shift.clock_in, latitude, longitude
  from staff.people u where u.bubble_user_id = shift.provider
  returning id
$$;

create function shift_clock.close_timesheet(
  timesheet_id uuid, at timestamptz, latitude double precision default null, longitude double precision default null
) returns void
language sql set search_path = '' as $$
  update public.timesheets
  set time_end = greatest(at, time_start), actual_time_end = at, updated_at = now(),
    status = case when type = 'admin' then 'Submitted' else 'Pending' end,
    time_interval = greatest(0, extract(epoch from at - time_start))::int, check_out_lat = latitude,
    check_out_long = longitude
  where id = timesheet_id
$$;

-- Adds to a timesheet what a reviewer should see, such as 'late_check_in' with its reason, or a question that they should
-- ask. Nobody looks at an approved timesheet any more, so it goes back into the review.
create function shift_clock.remark(timesheet_id uuid, flag text, note text, question text default null) returns void
language plpgsql set search_path = '' as $$
declare entry public.timesheets;
begin
  select * into entry from public.timesheets where id = timesheet_id for no key update;
  if entry.status = 'Approved' then
    update public.timesheets set status = 'Pending', approver = null, approval_date_time = null where id = entry.id;
    perform hours.record(entry, 'A note was added after approval.');
  end if;
  update public.timesheets
  set flags = case when flag is null or flag = any (flags) then flags else flags || flag end,
    questions = case when question is null or question = any (questions) then questions else questions || question end,
    notes = nullif(concat_ws(E'\n', notes, nullif(trim(note), '')), ''), updated_at = now()
  where id = entry.id;
end $$;

-- What people write, with round brackets for square ones: in notes, square brackets are for the system's marks.
create function shift_clock.typed(words text) returns text
language sql immutable set search_path = '' as $$
  select translate(trim(words), '[]', '()')
$$;

-- A reason as notes carry it: [Late check-in: the road was closed]
create function shift_clock.marked(label text, reason text) returns text
language sql immutable set search_path = '' as $$
  select '[' || label || ': ' || shift_clock.typed(reason) || ']' where trim(reason) <> ''
$$;

-- Nobody works two shifts at once. This waits while somebody else clocks the same provider in.
create function shift_clock.must_be_off(shift public.shifts) returns void
language plpgsql set search_path = '' as $$
declare other public.shifts;
begin
  perform from staff.people where bubble_user_id = shift.provider for no key update;
  select * into other from public.shifts
  where provider = shift.provider and id <> shift.id and clock_in is not null and clock_out is null
    and shift_life.is_on(status) and status <> 'Completed'
  order by clock_in desc limit 1;
  if found then
    raise exception 'Another shift is still open: %. %', market.summary_of(other),
      case when activity.actor() <> (select id from staff.people where bubble_user_id = shift.provider)
        then 'The provider or a reviewer has to end it first.' else 'Check out there first.' end;
  end if;
end $$;

-- Refuses hours that seem to belong to another shift and were entered for this one by mistake: the other shift would be left
-- without hours. People can check in until four hours after a shift's end.
create function shift_clock.must_fit(shift public.shifts, began_at timestamptz, ended_at timestamptz) returns void
language plpgsql stable set search_path = '' as $$
begin
  if shift.shift_start_date > coalesce(ended_at + interval '2 hours',
      began_at + case when shift.shift_start_date > now() then interval '4 hours' else interval '12 hours' end)
    or began_at > shift.shift_end_date + interval '4 hours' then
    raise exception 'These hours don''t match this shift, which is on %. Choose the shift they worked.',
      market.times_of(shift);
  end if;
end $$;

-- Without `ended_at` the provider is still at work. A cancelled shift stays cancelled.
create function shift_clock.set_times(shift_id uuid, began_at timestamptz, ended_at timestamptz) returns public.shifts
language plpgsql set search_path = '' as $$
declare shift public.shifts;
begin
  select * into strict shift from public.shifts where id = shift_id for no key update;
  if ended_at is null then
    perform shift_clock.must_be_off(shift);
  end if;
  update public.shifts
  set clock_in = began_at, clock_out = ended_at, modified_date = now(),
    status = case when status = 'Cancelled' then status when ended_at is null then 'In Progress' else 'Completed' end
  where id = shift_id returning * into shift;
  return shift;
end $$;

-- Records that the provider works or has worked on the shift. Without `ended_at` they are still at work. Work that is over
-- can be entered even while they work elsewhere. Takes over hours that a reviewer has started for them, but ends those that
-- are linked to another event. Ends or interrupts their office work.
create function shift_clock.work(
  shift_id uuid, began_at timestamptz, ended_at timestamptz, latitude double precision default null,
  longitude double precision default null
) returns uuid
language plpgsql set search_path = '' as $$
declare
  shift public.shifts;
  entry public.timesheets;
  person staff.people;
begin
  select * into strict shift from public.shifts where id = shift_id for no key update;
  perform shift_clock.must_fit(shift, began_at, ended_at);
  entry := shift_clock.timesheet_of(shift);
  if entry.time_end is not null then
    raise exception 'The hours for this shift are already entered.';
  end if;
  select * into person from staff.people where bubble_user_id = shift.provider for no key update;
  if ended_at is null and found and staff.is_gone(person) then
    -- A deactivated provider couldn't check out.
    raise exception 'This provider is deactivated. Also enter when they finished.';
  end if;
  if entry.id is null then
    -- Hours that a reviewer started in the second half of this work are for the provider's next shift.
    entry := hours.begun_without_shift(shift.provider, began_at + (ended_at - began_at) / 2);
    if entry.linked_event <> shift.event then
      perform shift_clock.close_timesheet(entry.id, began_at);
      perform hours.record(entry, 'Ended when other work started.');
      entry := null;
    end if;
  end if;
  if ended_at is null then
    began_at := hours.begin_next(person, began_at);
  end if;
  shift := shift_clock.set_times(shift_id, least(entry.time_start, began_at), ended_at);
  if entry.id is null then
    entry.id := shift_clock.open_timesheet(shift, latitude, longitude);
  else
    update public.timesheets
    set status = 'In Progress', source_shift = coalesce(source_shift, shift.id::text), time_start = shift.clock_in,
      begun_without_shift_at = case when source_shift is null then time_start end, updated_at = now(),
      actual_time_start = coalesce(actual_time_start, work.began_at),
      check_in_lat = coalesce(check_in_lat, latitude), check_in_long = coalesce(check_in_long, longitude)
    where id = entry.id;
    if entry.source_shift is null and entry.time_start < shift.shift_start_date - interval '4 hours' then
      perform shift_clock.remark(entry.id, null, null,
        'A reviewer started these hours long before the shift. Ask whether they worked the whole time.');
    end if;
  end if;
  perform hours.end_office_work(person, began_at, ended_at);
  if ended_at is not null then
    perform shift_clock.close_timesheet(entry.id, ended_at, latitude, longitude);
    if entry.time_start is not null then
      perform hours.record(entry, 'These hours were still running when this end was entered.');
    end if;
  end if;
  return entry.id;
end $$;

create function shift_clock.clock_in(
  shift_id uuid, at timestamptz, latitude double precision default null, longitude double precision default null
) returns uuid
language sql set search_path = '' as $$ select shift_clock.work(shift_id, at, null, latitude, longitude) $$;

-- For a provider who checks in when the office has already clocked them in, or when the shift before has run into this one.
-- The earlier start counts, and nobody asks them any more whether they are on site.
create function shift_clock.arrive(
  shift_id uuid, at timestamptz, latitude double precision, longitude double precision
) returns uuid
language plpgsql set search_path = '' as $$
declare
  shift public.shifts;
  entry public.timesheets;
begin
  select * into strict shift from public.shifts where id = shift_id for no key update;
  perform from staff.people where bubble_user_id = shift.provider for no key update;
  entry := shift_clock.timesheet_of(shift);
  entry.time_start := least(entry.time_start, greatest(at, hours.free_from(shift.provider)));
  update public.timesheets
  set time_start = entry.time_start, actual_time_start = at, check_in_lat = latitude, check_in_long = longitude,
    updated_at = now()
  where id = entry.id;
  update public.shift_rollover_pending set status = 'confirmed', answered_at = now()
  where next_shift_id = shift.bubble_id and status = 'awaiting_confirm';
  update public.shifts set clock_in = least(clock_in, entry.time_start), modified_date = now() where id = shift_id;
  perform activity.on_shift(shift.bubble_id, 'checked_in');
  return entry.id;
end $$;

create function shift_clock.clock_out(
  shift_id uuid, at timestamptz, latitude double precision default null, longitude double precision default null
) returns uuid
language plpgsql set search_path = '' as $$
declare
  shift public.shifts;
  timesheet uuid;
begin
  update public.shifts set clock_out = greatest(at, clock_in), status = 'Completed', modified_date = now()
  where id = shift_id returning * into strict shift;
  timesheet := coalesce((shift_clock.timesheet_of(shift)).id, shift_clock.open_timesheet(shift));
  perform shift_clock.close_timesheet(timesheet, at, latitude, longitude);
  return timesheet;
end $$;

-- Undoes a check-in. A shift that was cancelled meanwhile stays cancelled. Hours that a reviewer had started before the
-- check-in run on without the shift.
create function shift_clock.take_back(shift_id uuid, note text) returns text
language plpgsql set search_path = '' as $$
declare
  shift public.shifts;
  entry public.timesheets;
  person staff.people;
begin
  select * into strict shift from public.shifts where id = shift_id for no key update;
  select * into person from staff.people where bubble_user_id = shift.provider for no key update;
  entry := shift_clock.timesheet_of(shift);
  if entry.begun_without_shift_at is null then
    update public.timesheets set status = 'Discarded', time_end = coalesce(time_end, now()) where id = entry.id;
  else
    update public.timesheets
    -- The hours begin again when the reviewer started them, unless that start has been corrected since.
    set source_shift = null, time_start = case time_start when shift.clock_in then begun_without_shift_at else time_start end,
      begun_without_shift_at = null, actual_time_start = null, check_in_lat = null, check_in_long = null,
      flags = array_remove(array_remove(flags, 'early_check_in'), 'late_check_in')
    where id = entry.id;
    perform hours.tell_of_clock(person, entry.id);
  end if;
  perform shift_clock.remark(entry.id, null, note);
  update public.shifts
  set clock_in = null, enroute = null, enroute_eta = null, modified_date = now(),
    status = case when status <> 'In Progress' then status when confirmation is null then 'Assigned' else 'Confirmed' end
  where id = shift_id returning * into shift;
  return shift.status;
end $$;

-- When a provider goes over from this shift to their next one: at its end, or when the call ends that their unit was on at
-- that time, unless the next shift is on the same unit. Null while the call goes on. It counts for three hours at most, as
-- some calls are never closed.
create function shift_clock.goes_over_at(shift public.shifts, next public.shifts) returns timestamptz
language plpgsql stable security definer set search_path = '' as $$
declare
  latest constant timestamptz := shift.shift_end_date
    + least(interval '3 hours', (next.shift_end_date - next.shift_start_date) / 2);
  call_ended timestamptz;
begin
  -- The unit's steps after the shift's end tell whether it was on a call then. A call that the unit takes right after
  -- another one was cleared belongs to the same work. Later calls are the next crew's.
  select max(case when step.is_free then step.logged_at
    when step.is_free is null and unit.active_incident_id is not null then 'infinity' end) into call_ended
  from public.cad_units unit join staff.people p on p.bubble_user_id = shift.provider
  left join lateral (
    select is_free, logged_at from (
      select logged_at, entry_type in ('incident_assigned', 'flagdown') as is_sent,
        lag(entry_type, 1, '') over (order by logged_at) = 'incident_cleared' as is_free
      from public.cad_unit_history_log where unit_id = unit.id and logged_at > shift.shift_end_date
    ) steps
    where is_free <> is_sent order by logged_at limit 1
  ) step on true
  where dispatch.is_on(unit, shift, p)
    and unit.bubble_id not in (coalesce(next.assigned_unit, ''), 'tent-ghost-' || coalesce(next.assigned_facility, ''));
  if call_ended = 'infinity' and latest > now() then
    return null;
  end if;
  return case when call_ended is null then shift.shift_end_date else least(call_ended, latest) end;
end $$;

-- Whether the provider is out on a call, during their shift or after it. They are then left alone: nobody asks why they
-- haven't checked out, ends their work or changes their unit. After the shift this holds for three hours at most, as some
-- calls are never closed. A call that came after the end doesn't count if a colleague whose shift goes on is on the unit as
-- well. If the provider has said after the shift that they work on, that moment counts as its end.
create function shift_clock.is_undisturbed(shift public.shifts) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare due constant timestamptz := greatest(shift.shift_end_date, shift.last_extended_at);
begin
  return due > now() - interval '3 hours' and exists (
    select from scheduling.call_of(shift) call
    where call.id is not null and (call.created_at <= due or not exists (
      select from public.cad_units unit join staff.people p on p.bubble_user_id = shift.provider
      join public.shifts other on other.clock_in is not null and other.clock_out is null and other.shift_end_date > now()
      join staff.people relief on relief.bubble_user_id = other.provider and not staff.is_gone(relief)
      where unit.active_incident_id = call.id and relief.id <> p.id
        and dispatch.is_on(unit, shift, p) and dispatch.is_on(unit, other, relief)
    ))
  );
end $$;

-- Whether a shift has ended with its provider still clocked in, and their next shift begins right then. (This function sets
-- no search path, so that Postgres inlines it in queries over all shifts.)
create function shift_clock.runs_into(shift public.shifts, next public.shifts) returns boolean language sql stable as $$
  select next.provider = shift.provider and next.shift_start_date = shift.shift_end_date
    and shift.clock_in is not null and shift.clock_out is null and shift.shift_end_date <= now()
    and next.clock_in is null and next.status in ('Assigned', 'Confirmed') and next.shift_end_date > now()
$$;

-- Clocks the provider out of one shift and straight into the next, if that is at the same event or the same venue. They are
-- asked afterwards whether they are on site. Returns that question's id, or null if the provider doesn't go over, for example
-- while their unit is on a call.
create function shift_clock.roll_over(prev_shift uuid, next_shift uuid) returns uuid
language plpgsql set search_path = '' as $$
declare
  boundary timestamptz;
  began_at timestamptz;
  rollover uuid;
begin
  perform from public.shifts where id in (prev_shift, next_shift) order by id for no key update;
  -- Until the shifts were locked, the provider may have checked out or in themselves, and the office may have changed either
  -- shift.
  select shift_clock.goes_over_at(p, n), p.clock_in into boundary, began_at
  from public.shifts p join public.shifts n on shift_clock.runs_into(p, n)
  where p.id = prev_shift and n.id = next_shift and (p.event is not distinct from n.event or exists (
    select from public.events here join public.events there using (venue)
    where here.bubble_id = p.event and there.bubble_id = n.event
  ));
  if boundary is null then
    return null;
  end if;
  -- Some providers check in to a shift only when it is over.
  boundary := greatest(boundary, began_at);
  perform shift_clock.clock_out(prev_shift, boundary);
  perform shift_clock.clock_in(next_shift, boundary);
  insert into public.shift_rollover_pending (user_id, prev_shift_id, next_shift_id, boundary_at)
  select u.id, p.bubble_id, n.bubble_id, boundary
  from public.shifts p join public.shifts n on n.id = next_shift join staff.people u on u.bubble_user_id = n.provider
  where p.id = prev_shift
  returning id into rollover;
  return rollover;
exception when raise_exception then
  return null;
end $$;

-- The server clocked the provider into the next shift, but they aren't there. So that check-in is undone, and the shift
-- before lasted until they left, if they tell when. If its hours can't be changed any more, their reviewer is to ask about
-- it. Returns when the hours of the shift before end now, or null if the check-in was confirmed or ended meanwhile.
create function shift_clock.leave_instead(question_id uuid, left_at timestamptz, explanation text) returns timestamptz
language plpgsql set search_path = '' as $$
declare
  question public.shift_rollover_pending;
  next public.shifts;
  shift public.shifts;
  entry public.timesheets;
  is_reviewed boolean;
  earlier public.shift_rollover_pending;
  zone text;
  told text;
begin
  select s.* into strict next
  from public.shift_rollover_pending q join public.shifts s on s.bubble_id = q.next_shift_id
  where q.id = question_id for no key update of s;
  select * into strict question from public.shift_rollover_pending where id = question_id;
  if question.status = 'awaiting_confirm' then
    perform shift_clock.take_back(next.id, shift_clock.marked('Check-in undone', explanation));
    update public.shift_rollover_pending
    set status = 'rejected', reason = nullif(explanation, ''), answered_at = now()
    where id = question_id;
  elsif question.status <> 'rejected' then
    return null;
  end if;

  select * into strict shift from public.shifts where bubble_id = question.prev_shift_id for no key update;
  entry := shift_clock.timesheet_of(shift);
  -- Only reviewers change hours that a reviewer has corrected, or has approved once.
  is_reviewed := (entry.status, coalesce(entry.time_end, shift.clock_out)) is distinct from ('Pending', shift.clock_out)
    or exists (
      select from public.timesheet_history where timesheet_id = entry.id and (field, old_value) = ('status', 'Approved')
    );
  -- The provider may have left even before the server clocked them into the previous shift.
  select q.* into earlier
  from public.shift_rollover_pending q join public.shifts s on s.bubble_id = q.prev_shift_id
  where q.next_shift_id = shift.bubble_id and q.boundary_at = shift.clock_in
    and left_at > s.clock_in and left_at <= q.boundary_at;
  if earlier.status in ('cancelled', 'rejected') and not is_reviewed then
    perform shift_clock.clock_out(shift.id, shift.clock_in);
    perform hours.record(entry, explanation);
    update public.shift_rollover_pending set status = 'rejected', answered_at = now() where id = earlier.id;
    return shift_clock.leave_instead(earlier.id, left_at, explanation);
  end if;

  if left_at is null or date_trunc('minute', left_at) = date_trunc('minute', entry.time_end) then
    return entry.time_end;
  end if;
  begin
    perform shift_clock.check_off_time(shift.provider, shift.clock_in, left_at, entry.id);
    if is_reviewed then
      raise exception 'These hours are already in review.';
    end if;
    perform shift_clock.close_as_told(entry.id, shift, left_at, explanation);
    update public.shifts set clock_out = left_at, modified_date = now() where id = shift.id;
    perform hours.record(entry, explanation);
    return left_at;
  exception when raise_exception then
    -- A provider who picks a time in the future, or before their check-in, has the wrong day and can correct it.
    if left_at > now() + interval '15 minutes' or left_at <= shift.clock_in and earlier.id is null then
      raise;
    end if;
    zone := coalesce(public.event_zone(shift.event), 'UTC');
    told := concat_ws('. ', 'Left on ' || to_char(left_at at time zone zone, 'Dy, Mon FMDD')
      || ' at ' || public.clock_time(left_at, zone, true), nullif(explanation, ''));
    if told <> all (entry.questions) then
      perform shift_clock.remark(entry.id, null, shift_clock.marked('Check-out', told), told);
    end if;
    return coalesce(entry.time_end, shift.clock_out);
  end;
end $$;

-- The question whether a provider is on site is asked only while the server's check-in lasts. If somebody else ends that
-- check-in before the provider has answered, they may have gone home before it began.
create function shift_clock.end_question(before public.shifts, after public.shifts) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if (after.provider, after.clock_in, after.clock_out)
      is distinct from (before.provider, before.clock_in, before.clock_out) then
    perform shift_clock.remark((shift_clock.timesheet_of(after)).id, null, null,
      'This shift started automatically. Ask whether they worked it.')
    from public.shift_rollover_pending
    where next_shift_id = before.bubble_id and status = 'awaiting_confirm'
      and after.clock_out is not null and user_id is distinct from activity.actor();
    update public.shift_rollover_pending set status = 'cancelled'
    where next_shift_id = before.bubble_id and status = 'awaiting_confirm';
  end if;
end $$;

-- For providers who are asked why they are still clocked in -------------------------------------------------------

create function shift_clock.own_shift(p_shift_bubble_id text) returns public.shifts
language plpgsql set search_path = '' as $$
declare shift public.shifts;
begin
  select * into shift from public.shifts
  where bubble_id = p_shift_bubble_id and provider = (caller.person()).bubble_user_id for no key update;
  if not found then
    raise exception 'Permission denied: this is not your shift' using errcode = '42501';
  end if;
  return shift;
end $$;

-- The provider works on: the next reminder counts from now. A provider whose next shift has come forgot to check out of this
-- one. The next shift would otherwise have no hours, and the time between the two would be paid. A patient comes first: during
-- a call, nobody has to check out.
create function public.shift_extend_tx(
  p_shift_bubble_id text, p_lat double precision, p_lng double precision,
  p_location_accuracy_m double precision default null, p_location_source text default null
) returns void
language plpgsql security definer set search_path = '' as $$
declare shift public.shifts := shift_clock.own_shift(p_shift_bubble_id);
begin
  if shift.clock_in is null or shift.clock_out is not null then
    raise exception 'You are not clocked in on this shift';
  elsif shift.last_extended_at > now() - interval '1 minute' then
    -- A phone that got no answer sends its request again.
    return;
  elsif (scheduling.call_of(shift)).id is null and exists (
    select from public.shifts next
    where next.provider = shift.provider and next.clock_in is null and next.status in ('Assigned', 'Confirmed')
      and next.shift_end_date > now() and (
        greatest(shift.shift_end_date, shift.last_extended_at) < now() - interval '4 hours'
          and next.shift_start_date <= now() + interval '2 hours'
        or next.event = shift.event and next.shift_start_date > shift.shift_end_date and next.shift_start_date <= now()
      )
  ) then
    raise exception 'Your shift on % is still open. First tap "Check Out" and enter when you finished it.',
      market.times_of(shift);
  end if;
  update public.shifts set last_extended_at = now(), modified_date = now() where id = shift.id;
  -- The update above added a line to the shift's history. Only those who may read the history see the position in it.
  update public.activity_events
  set details = jsonb_strip_nulls(jsonb_build_object('lat', p_lat, 'lng', p_lng, 'accuracy_m', p_location_accuracy_m,
    'location_source', left(p_location_source, 100)))
  where entity_type = 'shift' and entity_id = shift.bubble_id and action = 'extended' and occurred_at >= now();
end $$;

-- Ends the shift at the time that its provider gives. The timesheet stays open: the phone sends the same time for it next,
-- with an explanation.
create function public.shift_nudge_close(p_shift_bubble_id text, p_clock_out_time timestamptz) returns void
language plpgsql security definer set search_path = '' as $$
declare
  shift constant public.shifts := shift_clock.own_shift(p_shift_bubble_id);
  entry constant public.timesheets := shift_clock.timesheet_of(shift);
begin
  -- The phone repeats all steps of a check-out when a later one has failed.
  if shift.clock_out = p_clock_out_time then
    return;
  end if;
  -- If an earlier try ended the shift but not its timesheet, another time may still be given.
  if shift.clock_out is not null and entry.time_end is not null then
    raise exception 'Your hours already ended at %.',
      public.clock_time(shift.clock_out, coalesce(public.event_zone(shift.event), 'UTC'));
  elsif shift.clock_in is null then
    raise exception 'You are not clocked in on this shift';
  end if;
  perform shift_clock.check_off_time(shift.provider, shift.clock_in, p_clock_out_time, entry.id);
  update public.shifts set clock_out = p_clock_out_time, status = 'Completed', modified_date = now()
  where id = shift.id;
  if shift_clock.is_early(shift, p_clock_out_time) then
    perform shift_clock.remark(public.resolve_or_create_shift_timesheet(p_shift_bubble_id), 'early_check_out', null);
  end if;
end $$;

-- Checks the finishing time that a provider gives. Times are picked in quarters of an hour, so it may lie a little in the
-- future. Time that the timesheet doesn't cover yet must be free of other work, which may have been entered since. A
-- rejected timesheet covers nothing: the same time may have been entered again.
create function shift_clock.check_off_time(person text, began_at timestamptz, off_time timestamptz, entry_id uuid) returns void
language plpgsql set search_path = '' as $$
declare
  entry public.timesheets;
  worked tstzmultirange := hours.span(began_at, off_time);
begin
  if off_time is null or off_time <= began_at then
    raise exception 'The off-time must be after check-in';
  elsif off_time > now() + interval '15 minutes' then
    raise exception 'The off-time cannot be in the future';
  end if;
  select * into entry from public.timesheets where id = entry_id;
  if entry.status is distinct from 'Rejected' then
    worked := worked - hours.span(began_at, hours.latest_end(entry));
  end if;
  perform hours.must_be_new(person, worked, entry_id);
end $$;

-- Whoever leaves up to half an hour before the end needn't explain it.
create function shift_clock.is_early(shift public.shifts, off_time timestamptz) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(off_time < shift.shift_end_date - interval '30 minutes', false)
$$;

create function shift_clock.close_as_told(
  ts_id uuid, shift public.shifts, off_time timestamptz, explanation text
) returns void
language plpgsql set search_path = '' as $$
begin
  perform shift_clock.close_timesheet(ts_id, off_time);
  if off_time > shift.shift_end_date then
    perform shift_clock.remark(ts_id, 'late_check_out', shift_clock.marked('Late check-out', explanation));
  elsif shift_clock.is_early(shift, off_time) then
    perform shift_clock.remark(ts_id, 'early_check_out', shift_clock.marked('Early check-out', explanation));
  else
    perform shift_clock.remark(ts_id, null, shift_clock.marked('Check-out', explanation));
  end if;
end $$;

-- Once the hours of a shift have an end, the provider is also clocked out of the shift.
create function shift_clock.end_with(entry_id uuid) returns void
language sql set search_path = '' as $$
  update public.shifts s
  set clock_in = least(clock_in, time_start), clock_out = time_end, status = 'Completed', modified_date = now()
  from public.timesheets t
  where t.id = entry_id and s.id = shift_clock.shift_of(source_shift) and clock_in is not null and clock_out is null
$$;

create function public.resolve_or_create_shift_timesheet(p_shift_bubble_id text) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  shift public.shifts := shift_clock.own_shift(p_shift_bubble_id);
  timesheet uuid := (shift_clock.timesheet_of(shift)).id;
begin
  if timesheet is null and shift.clock_in is null then
    raise exception 'You have not checked in to this shift';
  end if;
  return coalesce(timesheet, shift_clock.open_timesheet(shift));
end $$;

-- Closes hours whose end was missed, and the shift with them if it is still open.
create function public.timesheet_enter_off_time(ts_id uuid, off_time timestamptz, explanation text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  timesheet constant public.timesheets := hours.own(ts_id);
  shift public.shifts;
begin
  select * into shift from public.shifts where id = shift_clock.shift_of(timesheet.source_shift);
  perform shift_clock.leave_instead(id, off_time, explanation) from public.shift_rollover_pending
  where prev_shift_id = shift.bubble_id and status = 'awaiting_confirm';
  if found then
    return;
  elsif timesheet.time_end = off_time then
    -- A phone that got no answer sends its request again.
    return;
  elsif timesheet.time_end is not null then
    raise exception 'This timesheet already has an end time';
  elsif timesheet.status = 'Discarded' then
    raise exception 'This timesheet is closed';
  end if;
  perform shift_clock.check_off_time(timesheet.contractor, timesheet.time_start, off_time, ts_id);
  -- Unlike shifts, office work can't end even a few minutes in the future.
  if timesheet.type = 'admin' and off_time > now() then
    raise exception 'The off-time cannot be in the future';
  end if;

  if off_time > shift.shift_end_date and coalesce(trim(explanation), '') = '' then
    raise exception 'A reason is required when you finished after the scheduled end';
  end if;
  perform shift_clock.close_as_told(ts_id, shift, off_time, explanation);
  perform shift_clock.end_with(ts_id);
  perform hours.record(timesheet, explanation);
end $$;
