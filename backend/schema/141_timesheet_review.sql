-- What reviewers do with other people's hours.

create function hours.must_review() returns void
language plpgsql stable set search_path = '' as $$
begin
  if (caller.person()).p_time_review is not true then
    raise exception 'Permission denied: only reviewers can do this' using errcode = '42501';
  end if;
end $$;

create function hours.to_review(entry_id uuid) returns public.timesheets
language plpgsql set search_path = '' as $$
declare entry public.timesheets;
begin
  perform hours.must_review();
  entry := hours.lock(entry_id);
  if entry.id is null then
    raise exception 'This timesheet no longer exists' using errcode = 'P0002';
  elsif hours.is_callers(entry) then
    raise exception 'You can''t review your own hours' using errcode = '42501';
  end if;
  return entry;
end $$;

create function hours.must_wait(entry public.timesheets) returns void
language plpgsql immutable set search_path = '' as $$
begin
  if entry.status not in ('Pending', 'Ready to Submit', 'Submitted') then
    raise exception 'This timesheet is not waiting for review. Its status is "%".', entry.status;
  end if;
end $$;

-- Checks times that somebody has entered by hand.
create function hours.must_be_times(began_at timestamptz, ended_at timestamptz) returns void
language plpgsql stable set search_path = '' as $$
begin
  if began_at is null then
    raise exception 'A start time is required';
  elsif ended_at <= began_at then
    raise exception 'End time must be after start time.';
  elsif greatest(began_at, ended_at) > now() + interval '15 minutes' then
    raise exception 'Worked time can''t be in the future.';
  elsif not isfinite(began_at) or began_at < ended_at - interval '7 days' then
    raise exception 'A timesheet cannot be longer than a week.';
  end if;
end $$;

-- The timesheet's day moves with its start, unless the two differ already.
create function hours.set_times(entry_id uuid, began_at timestamptz, ended_at timestamptz) returns void
language plpgsql set search_path = '' as $$
begin
  perform hours.must_be_times(began_at, ended_at);
  update public.timesheets
  set time_start = began_at, time_end = ended_at, total_time_worked = null, updated_at = now(),
    time_interval = extract(epoch from ended_at - began_at),
    timesheet_date = case when timesheet_date is distinct from time_start then timesheet_date else began_at end
  where id = entry_id;
end $$;

-- For the server function timesheet-approve, which passes on the times that the reviewer saw. Some versions of the app don't
-- send these.
create function hours.approve(
  entry_id uuid, seen_start timestamptz default null, seen_end timestamptz default null
) returns void
language plpgsql security definer set search_path = '' as $$
declare entry public.timesheets := hours.to_review(entry_id);
begin
  if entry.status in ('Approved', 'Exported for Payout') then
    return;
  end if;
  perform hours.must_wait(entry);
  if not shift_life.are_as_seen(seen_start, seen_end, entry.time_start, entry.time_end) then
    raise exception 'These hours have since been corrected. Check them again before you approve.';
  end if;
  if entry.time_end is null then
    raise exception 'This timesheet has no end time. Add it before you approve.';
  end if;
  update public.timesheets
  set status = 'Approved', approver = coalesce((caller.person()).bubble_user_id, caller.account()::text),
    approval_date_time = now(), updated_at = now()
  where id = entry_id;
  perform hours.record(entry);
end $$;

create function public.timesheet_reject(ts_id uuid, reason text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  entry public.timesheets := hours.to_review(ts_id);
  mark text := shift_clock.marked('Rejected', reason);
begin
  if mark is null then
    raise exception 'A reason is required';
  elsif entry.status = 'Rejected' and right(entry.notes, length(mark)) = mark then
    -- A phone that got no answer sends its request again.
    return;
  end if;
  perform hours.must_wait(entry);
  update public.timesheets set status = 'Rejected', notes = concat_ws(e'\n', notes, mark), updated_at = now()
  where id = ts_id;
  perform hours.record(entry, reason);
end $$;

-- Takes a rejection back: the timesheet waits for review as it did before. The change is the caller's, whatever actor the
-- phone names.
create function public.timesheet_reinstate(
  p_timesheet_id uuid, p_actor_bubble_user_id text default null, p_actor_auth_user_id uuid default null,
  p_reason text default null
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  entry public.timesheets := hours.to_review(p_timesheet_id);
  known public.timesheets := entry;
  restored text := entry.status;
begin
  if entry.status = 'Rejected' then
    select old_value into restored from public.timesheet_history
    where timesheet_id = entry.id and field = 'status' and new_value = 'Rejected' order by changed_at desc limit 1;
    restored := coalesce(restored, 'Pending');
    known.time_end := hours.latest_end(entry);
    perform hours.must_be_new(entry.contractor, hours.taken(known), entry.id);
    update public.timesheets set status = restored, updated_at = now() where id = entry.id;
    perform hours.record(entry, p_reason);
  else
    perform hours.must_wait(entry);
  end if;
  return jsonb_build_object('ok', true, 'restored_status', restored);
end $$;

-- If a reviewer enters an end for running hours, their provider is checked out. If a reviewer removes that end, the provider
-- is checked in again if they may still be at work. If the provider hadn't yet answered whether they are on site, they are
-- asked again. Returns whether the provider is checked in again.
create function hours.undo_check_out(entry public.timesheets) returns boolean
language plpgsql set search_path = '' as $$
declare shift public.shifts;
begin
  select s.* into shift
  from public.shifts s join staff.people p on p.bubble_user_id = s.provider and not staff.is_gone(p)
  where s.id = shift_clock.shift_of(entry.source_shift) and s.status = 'Completed'
    and s.shift_end_date > now() - interval '3 hours'
    and entry.contractor in (p.auth_user_id::text, p.bubble_user_id) and s.clock_out = (
      select new_value::timestamptz from public.timesheet_history
      where timesheet_id = entry.id and field = 'time_end' and old_value is null and changed_by_role = 'reviewer'
      order by changed_at desc limit 1
    )
    -- A provider who has told since when they finished, or has handed the hours in again, isn't at work.
    and not exists (
      select from public.timesheet_history
      where timesheet_id = entry.id and field <> 'notes' and changed_by_role = 'contractor'
    );
  if not found then
    return false;
  end if;
  perform shift_clock.set_times(shift.id, entry.time_start, null);
  update public.shift_rollover_pending set status = 'awaiting_confirm'
  where next_shift_id = shift.bubble_id and boundary_at = entry.time_start and status = 'cancelled';
  update public.timesheets set status = 'In Progress' where id = entry.id;
  return true;
end $$;

-- For the server function timesheet-review-edit. Returns the names of the fields that have changed, and what the timesheet's
-- owner has to know at once.
create function hours.correct(entry_id uuid, changes jsonb, reason text, out changed text[], out news text)
language plpgsql security definer set search_path = '' as $$
declare
  entry public.timesheets := hours.to_review(entry_id);
  wanted public.timesheets := jsonb_populate_record(entry, changes);
  known public.timesheets := entry;
begin
  if changes - '{time_start,time_end,notes}'::text[] <> '{}' then
    raise exception 'Only the times and the notes can be corrected' using errcode = '22023';
  end if;
  select coalesce(array_agg(key order by key), '{}') into changed from jsonb_object_keys(changes) key
  where to_jsonb(entry) -> key is distinct from to_jsonb(wanted) -> key;
  if changed = '{}' then
    return;
  elsif entry.status <> 'In Progress' then
    perform hours.must_wait(entry);
  end if;
  if entry.type = 'admin' and entry.time_end is not null and wanted.time_end is null then
    raise exception 'Office work that has ended can''t be resumed. Reject it instead.';
  end if;

  if changed && '{time_start,time_end}' then
    perform hours.set_times(entry_id, wanted.time_start, wanted.time_end);
    known.time_end := hours.latest_end(entry);
    perform hours.must_be_new(entry.contractor, hours.taken(wanted) - hours.taken(known), entry_id);
  end if;
  update public.timesheets
  set notes = wanted.notes,
    -- Hours with an end aren't running any more.
    status = case when status = 'In Progress' and time_end is not null then 'Pending' else status end
  where id = entry_id;
  if entry.time_end is null and wanted.time_end is not null then
    perform shift_clock.end_with(entry_id);
    -- Phones cut long notices off, so what matters comes first.
    news := 'A reviewer has stopped your clock. Still at work? Tell your scheduler. ' || hours.summary_of(wanted);
  elsif entry.time_end is not null and wanted.time_end is null and hours.undo_check_out(wanted) then
    news := 'A reviewer undid your check-out. You are checked in again.';
  end if;
  perform hours.record(entry, reason, with_marks => true);
end $$;

-- Tells somebody that a reviewer has started their clock. The notice is sent only if their hours still run a minute later.
create function hours.tell_of_clock(person staff.people, entry_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare about constant text := 'clock ' || entry_id;
begin
  perform market.unsay(about);
  perform market.tell(array[person], 'Timesheet Updated', 'A reviewer has started your clock. It runs until you end it.',
    jsonb_build_object('type', 'shift', 'subtype', 'timesheet_updated', 'entryId', entry_id),
    news => (about, '{}', false)::market.news);
end $$;

-- A reviewer enters somebody else's hours, or starts their clock. The reviewer is the caller, whatever actor the phone
-- names.
create function public.timesheet_create_for_user(
  p_contractor_user_id uuid, p_type text, p_task text, p_time_start timestamptz, p_time_end timestamptz default null,
  p_notes text default null, p_linked_event text default null, p_category text default null,
  p_set_in_progress boolean default false, p_actor_bubble_user_id text default null,
  p_actor_auth_user_id uuid default null, p_source_shift text default null
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  covered constant uuid := shift_clock.shift_of(p_source_shift);
  person staff.people;
  entry public.timesheets;
begin
  perform hours.must_review();
  perform from public.shifts where id = covered for no key update;
  -- The same request may come twice: the second waits here for the first.
  select * into person from staff.people p
  where p_contractor_user_id in (id, auth_user_id) and not staff.is_gone(p) for no key update;
  if not found then
    raise exception 'This provider no longer exists';
  elsif person.id = (caller.person()).id then
    raise exception 'You can''t enter your own hours here' using errcode = '42501';
  elsif p_type is null or p_type not in ('shift', 'admin') then
    raise exception 'A timesheet is for a shift or for office work' using errcode = '22023';
  elsif p_time_end is null and p_set_in_progress is not true then
    raise exception 'Set an end time or mark as In Progress.';
  end if;
  perform hours.must_be_times(p_time_start, p_time_end);
  if p_type = 'admin' then
    -- Office work is no work on a shift: the shift is still to be worked.
    p_source_shift := null;
  end if;

  select * into entry from public.timesheets
  where contractor in (person.auth_user_id::text, person.bubble_user_id) and status not in ('Discarded', 'Rejected')
    and type = p_type and time_start = p_time_start and time_end is not distinct from p_time_end
    and task is not distinct from p_task and source_shift is not distinct from p_source_shift;
  if found then
    if (entry.notes, entry.linked_event) is distinct from (nullif(trim(p_notes), ''), p_linked_event) then
      raise exception 'These hours have already been entered. Edit that entry, or reject it first.';
    end if;
    return jsonb_build_object('ok', true, 'id', entry.id);
  end if;

  if p_source_shift is not null then
    perform hours.must_be_uncovered(covered, person, p_time_start, p_time_end);
  end if;
  entry.source_shift := p_source_shift;
  entry.time_start := p_time_start;
  entry.time_end := p_time_end;
  perform hours.must_be_new(coalesce(person.auth_user_id::text, person.bubble_user_id), hours.taken(entry));
  if p_source_shift is not null then
    -- Without clock times on the shift, the provider could work it once more.
    perform shift_clock.set_times(covered, p_time_start, p_time_end);
  end if;
  insert into public.timesheets (type, task, category, status, contractor, source_shift, linked_event, time_start,
    time_end, timesheet_date, time_interval, notes, flags)
  values (p_type, p_task, p_category, case when p_time_end is null then 'In Progress' else 'Pending' end,
    coalesce(person.auth_user_id::text, person.bubble_user_id), p_source_shift, p_linked_event, p_time_start, p_time_end,
    p_time_start, extract(epoch from p_time_end - p_time_start), nullif(trim(p_notes), ''), '{admin_override}')
  returning * into entry;
  if p_time_end is null then
    perform hours.tell_of_clock(person, entry.id);
  end if;
  return jsonb_build_object('ok', true, 'id', entry.id);
exception when unique_violation then
  raise exception 'This provider has another administrative timesheet running. It has to end first.';
end $$;

create function hours.must_be_uncovered(
  shift_id uuid, person staff.people, began_at timestamptz, ended_at timestamptz
) returns void
language plpgsql set search_path = '' as $$
declare
  shift public.shifts;
  entry public.timesheets;
begin
  select * into shift from public.shifts
  where id = shift_id and provider in (person.bubble_user_id, person.auth_user_id::text);
  if not found then
    raise exception 'This provider isn''t on this shift';
  end if;
  entry := shift_clock.timesheet_of(shift);
  if entry.status = 'Rejected' then
    raise exception 'The hours of this shift were rejected. Open its timesheet and tap "Reinstate" to edit them.';
  elsif entry.id is not null then
    raise exception 'This shift already has a timesheet';
  elsif shift.status in ('Unpublished', 'Pending', 'Empty') or shift.status = 'Cancelled' and ended_at is null then
    raise exception 'This shift is cancelled or unpublished.';
  end if;
  perform shift_clock.must_fit(shift, began_at, ended_at);
end $$;

-- Server functions call `must_review`, `approve` and `correct` with the rights of the person who asked.
revoke execute on all functions in schema hours from public;
grant usage on schema hours to authenticated;
grant execute on function hours.must_review, hours.approve, hours.correct to authenticated;
grant usage on schema hours to service_role;
grant execute on all functions in schema hours to service_role;
