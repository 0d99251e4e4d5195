-- Timesheets of office work, for which people run a clock themselves, and the history of all timesheets.

-- Functions that only other functions call don't check who may do something: their callers do.
create schema hours;

create index on public.timesheets (timesheet_date);
-- Timesheets that aren't approved yet are few among all, and are looked for by themselves.
create index on public.timesheets (timesheet_date)
  where status in ('In Progress', 'Pending', 'Ready to Submit', 'Submitted');
-- One person can't start two clocks for office work from two phones.
create unique index one_running_admin_timesheet on public.timesheets (contractor)
  where type = 'admin' and time_end is null and status = 'In Progress';

create table public.timesheet_history (
  id uuid primary key default gen_random_uuid(),
  timesheet_id uuid not null references public.timesheets on delete cascade,
  changed_at timestamptz not null default now(),
  -- Who made the change: their account (twice, as older readers expect it) and their legacy id. All three are null if it was
  -- the system.
  changed_by_users_id uuid references public.chat_users on delete set null,
  changed_by_auth_user_id uuid,
  changed_by_bubble_id text,
  changed_by_role text,
  source text not null default 'app',
  field text not null,
  old_value text,
  new_value text,
  reason text
);
create index on public.timesheet_history (timesheet_id, changed_at desc);
alter table public.timesheet_history enable row level security;
create policy "whoever sees the hours" on public.timesheet_history for select to authenticated
  using (exists (select from public.timesheets t where t.id = timesheet_id));
revoke insert, update, delete, truncate on public.timesheet_history from anon, authenticated;

-- Calls to phone support. The timesheet of a call has 'call:' and the call's id as its legacy id.
create table public.incoming_calls (
  id uuid primary key default gen_random_uuid(),
  caller_name text,
  from_number text,
  created_at timestamptz not null default now()
);
alter table public.incoming_calls enable row level security;
create policy "whoever sees the call's hours" on public.incoming_calls for select to authenticated
  using (exists (select from public.timesheets t where t.bubble_id = 'call:' || incoming_calls.id));
revoke insert, update, delete, truncate on public.incoming_calls from anon, authenticated;

-- Settings that hold for the whole firm.
create table public.app_settings (
  key text primary key,
  value jsonb not null,
  updated_at timestamptz not null default now()
);
alter table public.app_settings enable row level security;
create policy "staff read settings" on public.app_settings for select to authenticated using ((select caller.is_staff()));
revoke insert, update, delete, truncate on public.app_settings from anon, authenticated;

-- Notes ------------------------------------------------------------------------------------------------------------

-- The marks that the system writes into notes between square brackets, such as [Rejected: the end is missing].
create function hours.mark_pattern() returns text
language sql immutable as $$
  select '\[(?:Rejected|Resubmitted|(?:Early|Late) check-(?:in|out)|Recorded offline|Manual clock-in|Check-in undone'
    || '|Check-out)\y[^\]]*\]'
$$;

create function hours.without_marks(notes text) returns text
language sql immutable set search_path = '' as $$
  select nullif(trim(e' \n' from regexp_replace(notes, '(?:\s*' || hours.mark_pattern() || ')+\s*', e'\n', 'g')), '')
$$;

-- When people edit the notes of their own hours, the system's marks stay where they are. A mark that somebody has changed or
-- removed is added at the end, and their version of it stays as plain text.
create function hours.keep_marks(before text, written text) returns text
language plpgsql immutable set search_path = '' as $$
declare
  missing text := '';
  mark text;
  place integer;
begin
  if written = before then
    return before;
  end if;
  -- Two characters that nobody types stand for the brackets of the marks, while all other square brackets become round.
  written := translate(coalesce(written, ''), e'\x01\x02', '');
  for mark in select stored[1] from regexp_matches(before, '(' || hours.mark_pattern() || ')', 'g') stored loop
    place := strpos(written, mark);
    if place > 0 then
      written := overlay(written placing translate(mark, '[]', e'\x01\x02') from place for length(mark));
    else
      missing := missing || e'\n' || mark;
    end if;
  end loop;
  written := translate(shift_clock.typed(written), e'\x01\x02', '[]');
  return nullif(trim(e' \n' from written || missing), '');
end $$;

-- History ----------------------------------------------------------------------------------------------------------

create function hours.is_callers(entry public.timesheets) returns boolean
language sql stable set search_path = '' as $$
  select coalesce(entry.contractor in (caller.account()::text, (caller.person()).bubble_user_id), false)
$$;

-- Locks a timesheet that is about to be changed, and returns it. Its shift is locked first and its person next.
create function hours.lock(entry_id uuid) returns public.timesheets
language plpgsql set search_path = '' as $$
declare entry public.timesheets;
begin
  perform from public.shifts where id = (
    select shift_clock.shift_of(t.source_shift) from public.timesheets t where t.id = entry_id
  ) for no key update;
  perform from staff.people p join public.timesheets t on t.contractor in (p.auth_user_id::text, p.bubble_user_id)
  where t.id = entry_id for no key update of p;
  select * into entry from public.timesheets where id = entry_id for no key update;
  return entry;
end $$;

-- Writes into the history what the caller has just changed about a timesheet. `before` is the timesheet as it was. The
-- system's marks in its notes count only where people can change them.
create function hours.record(
  before public.timesheets, reason text default null, with_marks boolean default false
) returns void
language plpgsql security definer set search_path = '' as $$
declare
  me staff.people := caller.person();
  after public.timesheets;
begin
  select * into after from public.timesheets where id = before.id;
  if not with_marks then
    before.notes := hours.without_marks(before.notes);
    after.notes := hours.without_marks(after.notes);
  end if;
  insert into public.timesheet_history (timesheet_id, changed_by_users_id, changed_by_auth_user_id,
    changed_by_bubble_id, changed_by_role, field, old_value, new_value, reason)
  select before.id, me.auth_user_id, me.auth_user_id, me.bubble_user_id,
    case when me.id is null then 'system' when hours.is_callers(before) then 'contractor' else 'reviewer' end,
    field, was ->> field, now_is ->> field, nullif(trim(reason), '')
  from to_jsonb(before) was, to_jsonb(after) now_is, unnest('{status,category,time_start,time_end,notes}'::text[]) field
  where was ->> field is distinct from now_is ->> field;
end $$;

-- Hours that count once --------------------------------------------------------------------------------------------

-- The time that somebody worked, in whole minutes, as people read and enter it. If the end is missing, the work may have
-- lasted twelve hours, or until `due` if that is later.
create function hours.span(began_at timestamptz, ended_at timestamptz, due timestamptz default null) returns tstzmultirange
language sql stable as $$
  select case when began_at is null then '{}' else tstzmultirange(tstzrange(date_trunc('minute', began_at),
    date_trunc('minute', greatest(began_at, coalesce(ended_at, greatest(began_at + interval '12 hours', due)))),
    case when ended_at is null then '[]' else '[)' end)) end
$$;

-- The time that a timesheet takes up, for which nothing else can be paid. Support calls come during other work, so they take
-- up none unless `also_calls` is set. (Old ones have no type.) If the end of a shift's hours is missing, the provider may
-- have worked some hours longer than planned.
create function hours.taken(entry public.timesheets, also_calls boolean default false) returns tstzmultirange
language sql stable set search_path = '' as $$
  select case when not also_calls and (entry.type = 'call' or starts_with(entry.bubble_id, 'call:')) then '{}'
    else hours.span(entry.time_start, entry.time_end,
      (select greatest(shift_end_date, last_extended_at) + interval '3 hours'
      from public.shifts where id = shift_clock.shift_of(entry.source_shift))) end
$$;

-- Until when a timesheet can have lasted. If its end is missing, that is until the person's next work began, or null if
-- there was none.
create function hours.latest_end(entry public.timesheets) returns timestamptz
language sql stable set search_path = '' as $$
  select coalesce(entry.time_end, min(t.time_start))
  from staff.people p join public.timesheets t on t.contractor in (p.auth_user_id::text, p.bubble_user_id)
  where entry.contractor in (p.auth_user_id::text, p.bubble_user_id) and t.id <> entry.id
    and t.status not in ('Discarded', 'Rejected') and t.time_start >= entry.time_start and not isempty(hours.taken(t))
$$;

-- A timesheet in words, such as: Autumn Fair, Sat, Oct 31, 09:00–12:00 EDT. Office work is called by its task.
create function hours.summary_of(entry public.timesheets) returns text
language sql stable set search_path = '' as $$
  select concat_ws(', ',
    coalesce(case entry.type when 'shift' then event_name end, nullif(trim(entry.task), ''), entry.category, 'Shift'),
    to_char(entry.time_start at time zone zone, 'Dy, Mon FMDD'),
    public.clock_time(entry.time_start, zone, entry.time_end is null) || '–'
      || coalesce(public.clock_time(entry.time_end, zone, true), 'now'))
  from (select coalesce(
    (select event from public.shifts where id = shift_clock.shift_of(entry.source_shift)), entry.linked_event
  )) work (event_key)
  left join public.events on bubble_id = event_key
  cross join coalesce(public.event_zone(event_key), 'America/New_York') zone
$$;

-- Refuses time that another timesheet of the person takes up. If a timesheet is changed, `worked` is only the time that it
-- didn't take up before.
create function hours.must_be_new(
  person text, worked tstzmultirange, entry_id uuid default null, also_calls boolean default false
) returns void
language plpgsql set search_path = '' as $$
declare other public.timesheets;
begin
  perform from staff.people where person in (auth_user_id::text, bubble_user_id) for no key update;
  select t.* into other from staff.people p join public.timesheets t on t.contractor in (p.auth_user_id::text, p.bubble_user_id)
  where person in (p.auth_user_id::text, p.bubble_user_id) and t.id is distinct from entry_id
    and t.status not in ('Discarded', 'Rejected') and (t.time_end is null or t.time_end > lower(worked))
    and hours.taken(t, also_calls) && worked
  order by t.time_start limit 1;
  if found then
    raise exception 'This time overlaps another timesheet: %. %', hours.summary_of(other), case
      when other.time_end is not null or other.time_start >= lower(worked) then 'Only one of them can count.'
      -- Running hours without a shift aren't in the reviewers' list yet.
      when other.status = 'In Progress' and other.source_shift is null
        then 'If it is over, its owner has to end it first.'
      else 'If it is over, its owner or a reviewer has to end it first.' end;
  end if;
end $$;

-- When the person's last hours ended. A check-in that their phone reports late can't have been before that.
create function hours.free_from(person text) returns timestamptz
language sql stable set search_path = '' as $$
  select max(t.time_end)
  from staff.people p join public.timesheets t on t.contractor in (p.auth_user_id::text, p.bubble_user_id)
  where p.bubble_user_id = person and t.status not in ('Discarded', 'Rejected') and not isempty(hours.taken(t))
    and t.time_end > now() - interval '2 days'
$$;

-- Running shift hours that a reviewer has started for somebody without naming the shift. The person may check in to the
-- shift itself later.
create function hours.begun_without_shift(person text, before timestamptz default null) returns public.timesheets
language sql stable set search_path = '' as $$
  select t from staff.people p join public.timesheets t on t.contractor in (p.auth_user_id::text, p.bubble_user_id)
  where p.bubble_user_id = person and t.type = 'shift' and t.source_shift is null and t.status = 'In Progress'
    and t.time_end is null and t.time_start >= now() - interval '12 hours'
    and (before is null or t.time_start < before)
  order by t.time_start desc limit 1
$$;

-- Running office work ----------------------------------------------------------------------------------------------

create policy "people start their own office work" on public.timesheets for insert to authenticated with check (
  type = 'admin' and status = 'In Progress' and contractor = (select caller.account()::text)
  and (select (caller.person()).p_time_tracking)
);
create policy "people keep their own office work and calls" on public.timesheets for update to authenticated using (
  contractor in ((select caller.account()::text), (select (caller.person()).bubble_user_id))
  and (type in ('admin', 'call') or starts_with(bubble_id, 'call:'))
  and status not in ('Approved', 'Exported for Payout', 'Discarded')
);
grant insert (type, category, task, status, contractor, time_start, timesheet_date, check_in_lat, check_in_long,
  linked_event) on public.timesheets to authenticated;
grant update (category, task, notes, edited_by_user, time_end, status, check_out_lat, check_out_long)
  on public.timesheets to authenticated;

-- The times of office work are the server's, as a phone's clock may be wrong.
create function hours.take_server_time() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  me constant staff.people := caller.person();
  begun public.timesheets;
begin
  if tg_op = 'INSERT' then
    perform from staff.people where id = me.id for no key update;
    if exists (
      select from public.shifts
      where provider = me.bubble_user_id and clock_in is not null and clock_out is null and shift_life.is_on(status)
        and status <> 'Completed'
    ) then
      raise exception 'You are checked in to a shift. Check out before you start office work.';
    end if;
    begun := hours.begun_without_shift(me.bubble_user_id);
    if begun.id is not null then
      raise exception
        'A reviewer started a clock for you: %. End it in My Timesheets with "Log Checkout Time" first.',
        hours.summary_of(begun);
    end if;
    new.time_start := hours.begin_next(me, now());
    new.actual_time_start := now();
    new.timesheet_date := now();
    return new;
  end if;
  perform caller.must(new.status in (old.status, 'Submitted'));
  if old.time_end is null and new.time_end is not null then
    -- The clock was forgotten, and other work may have followed. Only its owner knows when they finished.
    if old.status <> 'In Progress' or hours.latest_end(old) < now() then
      raise exception 'This clock has stopped. Open it in My Timesheets and enter when you finished.';
    elsif old.time_start < now() - interval '1 day' then
      raise exception 'This has run for more than a day. Open it in My Timesheets and enter when you finished.';
    end if;
    new.time_end := greatest(now(), new.time_start);
    new.actual_time_end := now();
    new.time_interval := extract(epoch from new.time_end - new.time_start);
    new.status := 'Submitted';
  else
    -- A phone that got no answer sends its request again.
    new.time_end := old.time_end;
    new.status := old.status;
    new.check_out_lat := old.check_out_lat;
    new.check_out_long := old.check_out_long;
  end if;
  new.notes := hours.keep_marks(old.notes, new.notes);
  new.updated_at := now();
  return new;
end $$;
create trigger take_server_time before insert or update on public.timesheets
  for each row when (current_user = 'authenticated') execute function hours.take_server_time();

-- People may enter a finishing time that lies a little in the future. If they start other work before it, the earlier hours
-- end at that moment. Approved hours stay as they are, and the new ones begin after them. Returns when the new hours begin.
create function hours.begin_next(person staff.people, at timestamptz) returns timestamptz
language plpgsql set search_path = '' as $$
declare earlier public.timesheets;
begin
  if at < now() - interval '15 minutes' then
    return at;
  end if;
  for earlier in
    select t.* from public.timesheets t
    where t.contractor in (person.auth_user_id::text, person.bubble_user_id) and t.type in ('shift', 'admin')
      and t.status not in ('Discarded', 'Rejected') and t.time_start < at and (t.time_end > greatest(at, now())
        -- A missed check-out ends the shift first and its timesheet in a second step, which may be still to come.
        or t.time_end is null and exists (
          select from public.shifts where id = shift_clock.shift_of(t.source_shift) and clock_out > greatest(at, now())
        ))
    order by t.time_end
  loop
    if earlier.status in ('Approved', 'Exported for Payout') then
      at := greatest(at, earlier.time_end);
    else
      update public.timesheets
      set time_end = at, time_interval = extract(epoch from at - time_start), total_time_worked = null, updated_at = now(),
        status = case status when 'In Progress' then 'Pending' else status end
      where id = earlier.id;
      perform hours.record(earlier, 'Ended when other work started.');
    end if;
  end loop;
  return at;
end $$;

-- A clock that has stopped without an end isn't on its owner's home page any more, so they get a notice.
create function hours.ask_for_end(person staff.people, entry_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform market.tell(array[person], 'When Did You Finish?',
    'Your clock has stopped. Enter when you finished, so that these hours can be paid.',
    jsonb_build_object('type', 'shift', 'subtype', 'timesheet_updated', 'entryId', entry_id),
    news => ('end ' || entry_id, '{}', false)::market.news);
end $$;

-- Ends somebody's office work at `at`, when they began other work or left the staff. If the clock ran for longer than half a
-- day, only its owner knows when they finished, so it gets no end. Office work that was started during the other work is
-- discarded. If the other work is over too, at `until`, clocks go on from then, even those of shift hours without a shift.
-- The time before `at` gets a timesheet of its own.
create function hours.end_office_work(person staff.people, at timestamptz, until timestamptz default null) returns void
language sql set search_path = '' as $$
  with running as (
    select * from public.timesheets
    where contractor in (person.auth_user_id::text, person.bubble_user_id) and time_end is null
      and status = 'In Progress' and time_start < until
      and (type = 'admin' and (time_start >= at or time_start > now() - interval '12 hours')
        or type = 'shift' and source_shift is null and time_start >= at)
  ), goes_on as (
    update public.timesheets
    set time_start = until, timesheet_date = until, updated_at = now(),
      actual_time_start = case type when 'admin' then until end
    where id in (select id from running)
  )
  insert into public.timesheets (type, category, task, status, contractor, linked_event, time_start, actual_time_start,
    time_end, actual_time_end, time_interval, timesheet_date, notes, questions, check_in_lat, check_in_long)
  select type, category, task, 'Submitted', contractor, linked_event, time_start, actual_time_start,
    at, at, extract(epoch from at - time_start), timesheet_date, notes, questions, check_in_lat, check_in_long
  from running where time_start < at;
  with stopped as (
    update public.timesheets
    set status = case when time_start < at then 'Submitted' else 'Discarded' end, updated_at = now(),
      (time_end, actual_time_end, time_interval) = (
      select ended, ended, extract(epoch from ended - time_start) from greatest(at, time_start) ended
      where time_start > now() - interval '12 hours'
    )
    where contractor in (person.auth_user_id::text, person.bubble_user_id) and type = 'admin' and time_end is null
      and status = 'In Progress' and (until is null or time_start < until)
    returning id, status, time_end
  )
  select hours.ask_for_end(person, id) from stopped where status = 'Submitted' and time_end is null
$$;

-- Hours that nobody ends go to the review, where their end is added. Shift hours go there twelve hours after the shift's
-- end, or after the provider last said that they work on. All other hours go there a day after their start.
create function hours.hand_in_forgotten() returns void
language sql set search_path = '' as $$
  with forgotten as (
    select t.id from public.timesheets t left join public.shifts s on s.id = shift_clock.shift_of(t.source_shift)
    where t.status = 'In Progress' and t.time_end is null
      and coalesce(greatest(s.shift_end_date, s.last_extended_at), t.time_start + interval '12 hours')
        < now() - interval '12 hours'
    order by t.id for no key update of t skip locked
  ), handed_in as (
    update public.timesheets set status = case type when 'admin' then 'Submitted' else 'Pending' end, updated_at = now()
    where id in (select id from forgotten) returning id, contractor, source_shift
  )
  select hours.ask_for_end(p, h.id)
  from handed_in h join staff.people p on h.contractor in (p.auth_user_id::text, p.bubble_user_id)
  where shift_clock.shift_of(source_shift) is null
$$;

-- People who are deactivated, or no longer staff, can't hand in their running hours. Their shift hours wait in the review
-- for an end, which only people who were there can tell. If the person comes back and is still clocked in, the hours run on.
create function hours.follow_person() returns trigger
language plpgsql security definer set search_path = '' as $$
declare is_gone constant boolean := staff.is_gone(new);
begin
  if is_gone then
    perform hours.end_office_work(new, now());
  end if;
  update public.timesheets t set status = case when is_gone then 'Pending' else 'In Progress' end, updated_at = now()
  where contractor in (new.auth_user_id::text, new.bubble_user_id) and type = 'shift' and time_end is null
    and status = case when is_gone then 'In Progress' else 'Pending' end
    and (is_gone or exists (
      select from public.shifts s
      where s.id = shift_clock.shift_of(t.source_shift) and s.clock_in is not null and s.clock_out is null
    ));
  return null;
end $$;
create trigger follow_hours after update of disabled, user_level on staff.people for each row
  when (staff.is_gone(new) is distinct from staff.is_gone(old)) execute function hours.follow_person();

-- Timesheets name people by their account. If somebody loses it, their legacy id takes its place, so that they are still
-- paid.
create function hours.follow_account() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.timesheets set contractor = coalesce(new.auth_user_id::text, new.bubble_user_id, contractor)
  where contractor = old.auth_user_id::text;
  return null;
end $$;
create trigger follow_account after update of auth_user_id on staff.people for each row
  when (new.auth_user_id is distinct from old.auth_user_id) execute function hours.follow_account();

create function hours.record_own_change() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform hours.record(old);
  return null;
end $$;
-- While people's own hours still run, a change is no correction, and this trigger doesn't record it.
create trigger record_own_change after update on public.timesheets
  for each row when (current_user = 'authenticated' and old.time_end is not null)
  execute function hours.record_own_change();

alter publication supabase_realtime add table public.timesheets;
