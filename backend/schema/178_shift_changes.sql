-- Schedulers make, change and remove shifts. Every change is kept in the shift's history, and its notices are prepared here.

create schema scheduling;
grant usage on schema scheduling to authenticated, service_role;

create function scheduling.record(
  shift_bubble_id text, action text, details jsonb, trace_id uuid default null, client text default null
) returns public.activity_events
language sql set search_path = '' as $$
  insert into public.activity_events (trace_id, action, entity_type, entity_id, actor_id, client, details)
  values (coalesce(trace_id, md5(pg_current_xact_id()::text)::uuid), action, 'shift', shift_bubble_id, activity.actor(),
    left(client, 100), details)
  returning *
$$;

-- Fails with 23P01 when they already work at the time of this shift. Waits for whoever is scheduling the same person.
create function scheduling.must_be_free(p_provider text, shift public.shifts) returns void
language plpgsql set search_path = '' as $$
declare
  person staff.people;
  other public.shifts;
begin
  select * into person from staff.people where bubble_user_id = p_provider for no key update;
  if person.id is null or person.disabled or person.user_level < 2 then
    raise exception '% can''t be scheduled.', coalesce(person.full_name, 'This provider');
  end if;
  other := market.shift_across(person, shift.shift_start_date, shift.shift_end_date, shift.id);
  if other.id is not null then
    raise exception '% already works at % at that time.', person.full_name, market.event_name(other)
      using errcode = '23P01', detail = other.bubble_id;
  end if;
end $$;

-- By it a scheduler's phone notices that a shift was changed: nobody sets it as they like.
create function scheduling.stamped(shift public.shifts) returns public.shifts
language plpgsql stable set search_path = '' as $$
begin
  if auth.uid() is not null then
    shift.modified_date := now();
  end if;
  return shift;
end $$;

-- What a scheduler adds. Other writers answer for themselves.
create function scheduling.checked_new_shift(shift public.shifts) returns public.shifts
language plpgsql set search_path = '' as $$
declare me constant staff.people := caller.person();
begin
  if auth.uid() is null then
    return shift;
  end if;
  perform caller.must(me.p_scheduling);
  shift.created_by := me.bubble_user_id;
  shift.provider := nullif(shift.provider, '');
  -- Copies of older shifts may have no times, but nobody is sent to one.
  if shift.shift_end_date <= shift.shift_start_date
    or shift.provider is not null and (shift.shift_start_date is null or shift.shift_end_date is null)
  then
    raise exception 'End must be after start.' using errcode = '23514';
  elsif shift.provider is not null then
    -- A phone that got no answer sends the same shift again. That one doesn't stand in its own way.
    perform from staff.people where bubble_user_id = shift.provider for no key update;
    shift.id := coalesce((select id from public.shifts where bubble_id = shift.bubble_id), shift.id);
    perform scheduling.must_be_free(shift.provider, shift);
  end if;
  return shift;
end $$;

-- Whether the provider knows of it and still has to come.
create function scheduling.counts_on_provider(shift public.shifts) returns boolean
language sql stable set search_path = '' as $$
  select shift.provider is not null and shift.status in ('Open', 'Assigned', 'Confirmed', 'In Progress')
    and (shift.shift_end_date <= now()) is not true
$$;

-- It leads to the shift only as long as that is theirs.
create function scheduling.notice_to_provider(shift public.shifts, type text, title text) returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_build_array(market.notice(array[shift.provider], title, market.summary_of(shift),
    jsonb_strip_nulls(jsonb_build_object('type', type, 'shiftId', (
      select s.bubble_id from public.shifts s where s.id = shift.id and s.provider = shift.provider
    )))))
$$;

-- Whom a change concerns: who gets the shift, who loses it, whose times it moves, and who has asked for it.
create function scheduling.notices_of(before public.shifts, after public.shifts) returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  notices jsonb := '[]';
  is_moved constant boolean := (before.shift_start_date, before.shift_end_date)
    is distinct from (after.shift_start_date, after.shift_end_date);
  had constant boolean := scheduling.counts_on_provider(before);
  has constant boolean := scheduling.counts_on_provider(after);
begin
  if had and after.status = 'Cancelled' then
    notices := notices || scheduling.notice_to_provider(before, 'shift_cancelled', 'Your shift was cancelled');
  elsif had and before.provider is distinct from after.provider then
    notices := notices || scheduling.notice_to_provider(before, 'shift_removed', 'You are no longer on this shift');
  end if;
  if has and before.provider is null then
    notices := notices || public.build_bid_assigned_notifications(array[after.bubble_id], array[after.provider]);
  elsif has and (not had or before.provider <> after.provider) then
    notices := notices || scheduling.notice_to_provider(after, 'shift_assigned', 'You have a new shift');
  elsif has and is_moved then
    notices := notices || scheduling.notice_to_provider(after, 'shift_changed', 'Your shift has new times');
  end if;
  if is_moved then
    notices := notices || market.reschedule_notices(after.id);
  end if;
  return notices;
end $$;

-- Changes the named fields of a shift, null empties one. Repeated, it changes nothing and tells nobody again. Whoever names
-- in `If-Match` when the shift they have read was last changed is refused once it has been changed since.
create function public.rpc_shift_update_with_audit(
  p_id uuid, p_changes jsonb, p_trace_id uuid default null, p_client text default null
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  editable constant text[] := '{type,shift_start_date,shift_end_date,provider,status,shift_notes,state_visibility,'
    'assigned_facility,assigned_unit,tech_bag_required,requires_wrap_up}';
  before public.shifts;
  wanted public.shifts;
  after public.shifts;
  is_handed_over boolean;
  changed_keys text[];
  entry public.activity_events;
  read_at constant timestamptz := trim('"' from nullif(current_setting('request.headers', true), '')::jsonb ->> 'if-match');
begin
  perform caller.must((caller.person()).p_scheduling);
  select * into before from public.shifts where id = p_id for update;
  if not found then
    raise exception 'This shift is gone.';
  elsif read_at <> before.modified_date then
    return '{"ok": false, "error": {"code": "changed", "message": "Somebody else has changed this shift meanwhile."}}';
  elsif exists (select from jsonb_object_keys(p_changes) key where key <> all (editable)) then
    raise exception 'Only the schedule of a shift can be changed here.';
  end if;

  wanted := jsonb_populate_record(before, p_changes);
  wanted.provider := nullif(wanted.provider, '');
  wanted.assigned_facility := nullif(wanted.assigned_facility, '');
  wanted.assigned_unit := nullif(wanted.assigned_unit, '');
  wanted.state_visibility := nullif(wanted.state_visibility, '{}');
  is_handed_over := wanted.provider is distinct from before.provider;
  wanted.status := case
    when wanted.provider is null and wanted.status in ('Assigned', 'Confirmed', 'In Progress') then 'Unpublished'
    when wanted.provider is not null and wanted.status = 'Open' then 'Assigned'
    when is_handed_over and wanted.status = 'Confirmed' then 'Assigned'
    else wanted.status
  end;
  if before.clock_in is not null and is_handed_over then
    raise exception 'The provider has checked in for this shift. Reset the check-in first.';
  elsif before.clock_in is not null and before.clock_out is null
    and wanted.status = 'Cancelled' and before.status <> 'Cancelled'
  then
    -- They would lose their unit and patients, and the way to check out.
    raise exception 'The provider is at work on this shift. They have to check out first.';
  elsif before.clock_in is not null and wanted.status <> before.status and wanted.status in ('Unpublished', 'Pending', 'Empty')
  then
    raise exception 'This shift has begun or is over.';
  elsif (wanted.shift_end_date > wanted.shift_start_date) is not true and (wanted.shift_start_date, wanted.shift_end_date)
    is distinct from (before.shift_start_date, before.shift_end_date)
  then
    raise exception 'End must be after start.';
  end if;

  if to_jsonb(wanted) = to_jsonb(before) then
    return '{"ok": true, "notifications": []}';
  end if;

  update public.shifts
  set type = wanted.type, shift_start_date = wanted.shift_start_date, shift_end_date = wanted.shift_end_date,
    provider = case when not is_handed_over then provider end, status = wanted.status, shift_notes = wanted.shift_notes,
    state_visibility = wanted.state_visibility, assigned_facility = wanted.assigned_facility,
    assigned_unit = wanted.assigned_unit, tech_bag_required = wanted.tech_bag_required,
    requires_wrap_up = wanted.requires_wrap_up, modified_date = now(), sync_source = 'local',
    confirmation = case when not is_handed_over then confirmation end,
    enroute = case when not is_handed_over then enroute end,
    enroute_eta = case when not is_handed_over then enroute_eta end,
    trade_requested = trade_requested and not is_handed_over
  where id = p_id;
  if is_handed_over and wanted.provider is not null then
    perform market.assign(p_id, (select id from staff.people where bubble_user_id = wanted.provider));
  elsif wanted.provider is not null and wanted.status not in ('Cancelled', 'Completed', 'Empty') and (
    before.status in ('Cancelled', 'Completed', 'Empty')
    or (wanted.shift_start_date >= before.shift_start_date and wanted.shift_end_date <= before.shift_end_date) is not true
  ) then
    perform scheduling.must_be_free(wanted.provider, wanted);
  end if;

  select * into after from public.shifts where id = p_id;
  select array_agg(key order by key) into changed_keys from unnest(editable) key
  where to_jsonb(before) -> key is distinct from to_jsonb(after) -> key;
  entry := scheduling.record(after.bubble_id, 'shift.update', jsonb_build_object('changed_keys', changed_keys,
    'before', (select jsonb_object_agg(key, to_jsonb(before) -> key) from unnest(changed_keys) key),
    'after', (select jsonb_object_agg(key, to_jsonb(after) -> key) from unnest(changed_keys) key)), p_trace_id, p_client);
  return jsonb_build_object('ok', true, 'notifications', market.hand_over(scheduling.notices_of(before, after)),
    'trace_id', entry.trace_id, 'event_id', entry.id);
exception when raise_exception then
  return jsonb_build_object('ok', false, 'error', jsonb_build_object('code', 'refused', 'message', sqlerrm));
end $$;

-- Removes a shift that nobody has worked. Its history keeps what it was.
create function public.rpc_shift_delete_with_audit(p_id uuid, p_client text default null) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  old_shift public.shifts;
  entry public.activity_events;
begin
  perform caller.must((caller.person()).p_scheduling);
  select * into old_shift from public.shifts where id = p_id for update;
  if not found then
    raise exception 'This shift is gone.';
  elsif old_shift.clock_in is not null or cardinality(old_shift.timesheets) > 0
    or (shift_clock.timesheet_of(old_shift)).id is not null
  then
    raise exception 'This shift has been worked, and hours belong to it. Cancel it instead.';
  end if;
  update public.shift_trade_requests
  set status = 'rejected', resolved_date = now(), modified_date = now(), resolved_by = (caller.person()).bubble_user_id
  where shift_trade_requests.shift = old_shift.bubble_id and status = 'pending';
  delete from public.shifts where id = p_id;
  entry := scheduling.record(old_shift.bubble_id, 'shift.delete',
    jsonb_build_object('before', jsonb_strip_nulls(to_jsonb(old_shift))), null, p_client);
  return jsonb_build_object('ok', true, 'trace_id', entry.trace_id, 'event_id', entry.id, 'notifications',
    market.hand_over(case when scheduling.counts_on_provider(old_shift) then
      scheduling.notice_to_provider(old_shift, 'shift_cancelled', 'Your shift was cancelled')
    else '[]' end));
exception when raise_exception then
  return jsonb_build_object('ok', false, 'error', jsonb_build_object('code', 'refused', 'message', sqlerrm));
end $$;
