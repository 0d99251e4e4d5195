-- What providers do with their own hours, and the hours that they forgot.

create function hours.own(entry_id uuid) returns public.timesheets
language plpgsql set search_path = '' as $$
declare entry constant public.timesheets := hours.lock(entry_id);
begin
  if entry.id is null or not hours.is_callers(entry) then
    raise exception 'Permission denied: this is not your timesheet' using errcode = '42501';
  end if;
  return entry;
end $$;

create function public.timesheet_withdraw_own(p_timesheet_id uuid) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare entry public.timesheets := hours.own(p_timesheet_id);
begin
  if entry.status <> 'Discarded' then
    perform hours.must_wait(entry);
    if entry.type is distinct from 'admin' then
      raise exception 'The hours of a shift can''t be withdrawn';
    end if;
    update public.timesheets set status = 'Discarded', updated_at = now() where id = entry.id;
    perform hours.record(entry);
  end if;
  return '{"ok": true}';
end $$;

create function public.timesheet_edit_times(ts_id uuid, new_start timestamptz, new_end timestamptz) returns void
language plpgsql security definer set search_path = '' as $$
declare entry public.timesheets := hours.own(ts_id);
begin
  if entry.status <> 'Rejected' then
    raise exception 'Only the times of a rejected timesheet can be corrected';
  elsif new_end is null then
    raise exception 'An end time is required';
  end if;
  perform hours.set_times(ts_id, new_start, new_end);
  perform shift_clock.end_with(ts_id);
  update public.timesheets set edited_by_user = true where id = ts_id;
  perform hours.record(entry);
end $$;

create function public.timesheet_resubmit(ts_id uuid, response text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  entry public.timesheets := hours.own(ts_id);
  mark text := shift_clock.marked('Resubmitted', response);
begin
  if entry.status = 'Submitted' and (mark is null or right(entry.notes, length(mark)) = mark) then
    -- A phone that got no answer sends its request again.
    return;
  elsif entry.status <> 'Rejected' then
    raise exception 'Only a rejected timesheet can be resubmitted';
  elsif entry.time_end is null then
    raise exception 'First add the time you finished.';
  end if;
  perform hours.must_be_new(entry.contractor, hours.taken(entry), entry.id);
  update public.timesheets
  set status = 'Submitted', notes = nullif(concat_ws(e'\n', notes, mark), ''), updated_at = now()
  where id = ts_id;
  perform hours.record(entry, response);
end $$;

create function public.timesheet_update_notes(ts_id uuid, new_notes text) returns void
language plpgsql security definer set search_path = '' as $$
declare entry public.timesheets := hours.own(ts_id);
begin
  if entry.status in ('Approved', 'Exported for Payout') then
    raise exception 'These hours are already approved. If time is missing, ask a reviewer to add it.';
  end if;
  update public.timesheets
  set notes = hours.keep_marks(notes, new_notes), edited_by_user = true, updated_at = now()
  where id = ts_id;
  if entry.time_end is not null then
    perform hours.record(entry);
  end if;
end $$;

-- Forgotten office work --------------------------------------------------------------------------------------------

insert into public.app_settings (key, value) values ('scheduling.missed_timesheet',
  '{"passes_per_week": 2, "window_days": 14, "min_explanation_length": 100, "min_duration_minutes": 1, "max_duration_hours": 12}');

-- If a rule is missing or is no positive number, the usual one holds, as on the phone.
create function hours.missed_rule(name text) returns numeric
language plpgsql stable security definer set search_path = '' as $$
declare
  usual constant jsonb := '{"passes_per_week": 2, "window_days": 14, "min_explanation_length": 100,
    "min_duration_minutes": 1, "max_duration_hours": 12}';
  rule text;
begin
  select value ->> name into rule from public.app_settings where key = 'scheduling.missed_timesheet';
  return case when rule ~ '^\s*\d+(\.\d+)?\s*$' and rule::numeric > 0 then rule else usual ->> name end::numeric;
end $$;

-- The week in which passes for forgotten hours count. It begins on Sunday, by the office's clock.
create function hours.pass_week() returns tstzrange
language sql stable set search_path = '' as $$
  select tstzrange(sunday at time zone 'America/New_York', (sunday + interval '7 days') at time zone 'America/New_York')
  from (select date_trunc('week', now() at time zone 'America/New_York' + interval '1 day') - interval '1 day') w (sunday)
$$;

create function hours.passes_used() returns integer
language sql stable set search_path = '' as $$
  select count(*)::int from public.timesheets t
  where t.contractor in (caller.account()::text, (caller.person()).bubble_user_id) and 'missed' = any (t.flags)
    and t.created_at <@ hours.pass_week() and t.status <> 'Discarded'
$$;

create function public.get_missed_timesheet_passes() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  week tstzrange := hours.pass_week();
  used integer := hours.passes_used();
  allowed integer := hours.missed_rule('passes_per_week');
begin
  perform caller.must(caller.is_staff());
  return jsonb_build_object('used', used, 'limit', allowed, 'remaining', greatest(0, allowed - used),
    'week_start', lower(week), 'week_end', upper(week) - interval '1 millisecond', 'refresh_at', upper(week));
end $$;

create function public.submit_missed_timesheet(
  p_category text, p_time_start timestamptz, p_time_end timestamptz, p_explanation text
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  me staff.people := caller.person();
  own_ids text[] := array[me.auth_user_id::text, me.bubble_user_id];
  explanation text := shift_clock.typed(p_explanation);
  found_id uuid;
begin
  if me.p_time_tracking is not true then
    raise exception 'Permission denied: you don''t track time' using errcode = '42501';
  elsif coalesce(trim(p_category), '') = '' or p_time_start is null or p_time_end is null then
    raise exception 'A category, a start and an end are required';
  end if;
  -- Without this lock, two requests at once could both take the last pass.
  perform from staff.people where id = me.id for no key update;

  select id into found_id from public.timesheets
  where contractor = any (own_ids) and 'missed' = any (flags) and status not in ('Discarded', 'Rejected')
    and category = p_category and time_start = p_time_start and time_end = p_time_end;
  if found then
    -- A person who got no answer may have written a better explanation before they sent the hours again.
    update public.timesheets set notes = explanation, updated_at = now()
    where id = found_id and status = 'Submitted' and notes <> explanation
      and length(explanation) >= hours.missed_rule('min_explanation_length');
    return jsonb_build_object('ok', true, 'id', found_id);
  end if;

  if hours.passes_used() >= hours.missed_rule('passes_per_week') then
    raise exception 'You have no passes remaining this week.';
  elsif length(coalesce(explanation, '')) < hours.missed_rule('min_explanation_length') then
    raise exception 'Explanation must be at least % characters.', hours.missed_rule('min_explanation_length');
  elsif p_time_end - p_time_start < hours.missed_rule('min_duration_minutes') * interval '1 minute' then
    raise exception 'Duration must be at least % minute(s).', hours.missed_rule('min_duration_minutes');
  elsif p_time_end - p_time_start > hours.missed_rule('max_duration_hours') * interval '1 hour' then
    raise exception 'Duration cannot exceed % hours.', hours.missed_rule('max_duration_hours');
  -- An hour's grace for a form that was opened just in time.
  elsif p_time_start < now() - hours.missed_rule('window_days') * interval '1 day' - interval '1 hour' then
    raise exception 'This is outside the submission window of % days.', hours.missed_rule('window_days');
  end if;
  perform hours.must_be_times(p_time_start, p_time_end);
  perform hours.must_be_new(me.auth_user_id::text, hours.span(p_time_start, p_time_end), also_calls => true);

  insert into public.timesheets (type, task, category, status, contractor, time_start, time_end, timesheet_date,
    time_interval, notes, flags)
  values ('admin', p_category, p_category, 'Submitted', coalesce(me.auth_user_id::text, me.bubble_user_id), p_time_start,
    p_time_end, p_time_start, extract(epoch from p_time_end - p_time_start), explanation, '{missed}')
  returning id into found_id;
  return jsonb_build_object('ok', true, 'id', found_id);
end $$;
