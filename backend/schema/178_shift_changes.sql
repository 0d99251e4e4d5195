-- Schedulers make, change and remove shifts.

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

-- Fails with 23P01 if the provider already works at the time of this shift. Waits while somebody else schedules the same
-- provider.
create function scheduling.must_be_free(p_provider text, shift public.shifts) returns void
language plpgsql set search_path = '' as $$
declare
  person staff.people;
  other public.shifts;
begin
  select * into person from staff.people where bubble_user_id = p_provider for no key update;
  if person.id is null or staff.is_gone(person) then
    raise exception '% can''t be scheduled.', coalesce(person.full_name, 'This provider');
  end if;
  other := market.shift_across(person, shift.shift_start_date, shift.shift_end_date, shift.id, with_drafts => true);
  if other.id is not null then
    raise exception '% already works at % at that time.', person.full_name, market.event_name(other)
      using errcode = '23P01', detail = other.bubble_id;
  end if;
end $$;

-- Schedulers' phones notice by `modified_date` that a shift was changed, so only the server sets it.
create function scheduling.stamped(shift public.shifts) returns public.shifts
language plpgsql stable set search_path = '' as $$
begin
  if auth.uid() is not null then
    shift.modified_date := now();
  end if;
  return shift;
end $$;

-- Checks a shift that a scheduler adds. Server functions and imports check theirs themselves.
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
  -- Copies of older shifts may have no times, but nobody can be sent to such a shift.
  if shift.shift_end_date <= shift.shift_start_date
    or shift.provider is not null and (shift.shift_start_date is null or shift.shift_end_date is null)
  then
    raise exception 'End must be after start.' using errcode = '23514';
  elsif shift.provider is not null then
    -- A phone that got no answer sends the same shift again. The stored one stays as it is, whoever has it by now.
    perform from staff.people where bubble_user_id = shift.provider for no key update;
    if not exists (select from public.shifts where bubble_id = shift.bubble_id) then
      perform scheduling.must_be_free(shift.provider, shift);
    end if;
  end if;
  return shift;
end $$;

-- The call on which a provider who works this shift is out with their unit, or from their tent. A call that was closed
-- before they met a patient needs nobody, and the calls of a unit that others have taken over are theirs.
create function scheduling.call_of(shift public.shifts) returns public.cad_incidents
language sql stable set search_path = '' as $$
  select call from public.cad_units unit
  join public.cad_incidents call on call.id = unit.active_incident_id
  join staff.people p on p.bubble_user_id = shift.provider and not staff.is_gone(p)
  where shift.clock_in is not null and shift.clock_out is null and dispatch.is_on(unit, shift, p)
    and not dispatch.is_relieved(unit, shift)
    and dispatch.is_of_tent(unit) = (coalesce(trim(shift.assigned_facility), '') <> '')
    and (call.status <> 'Completed' or unit.status not in ('Assigned', 'En Route', 'On Scene'))
  order by call.created_at limit 1
$$;

-- The unit or tent that a form names. Forms leave out spaces around the stored name, which doesn't make it another place.
create function scheduling.workplace(wanted text, stored text) returns text language sql immutable set search_path = '' as $$
  select case when coalesce(trim(wanted), '') = coalesce(trim(stored), '') then stored else nullif(trim(wanted), '') end
$$;

-- Colleagues can't end the work of a provider who is out on a call (`shift_clock.is_undisturbed`): the provider's phone
-- would tell them that the call is cleared. Nor can they enter an end from before the provider's check-in. But some
-- providers check in only when the shift is over.
create function scheduling.check_leaving(before public.shifts, after public.shifts) returns void
language plpgsql set search_path = '' as $$
declare
  call constant public.cad_incidents := scheduling.call_of(before);
  entry constant public.timesheets := shift_clock.timesheet_of(after);
begin
  if (activity.actor() <> (select id from staff.people where bubble_user_id = before.provider)) is not true then
    return;
  elsif shift_clock.is_undisturbed(before) then
    raise exception 'The provider''s unit is still working call %. You can end their shift once the unit is clear.',
      dispatch.title_of(call);
  -- Only the provider's own check-in has a position.
  elsif entry.check_in_lat is not null and entry.actual_time_start >= after.clock_out
    and entry.actual_time_start < before.shift_end_date
  then
    raise exception
      'The provider checked in after that time. If that was a mistake, open their shift and tap "Reset Check-In" first.';
  end if;
end $$;

-- Whether a shift that has begun would be moved away from the hours that were worked. Nobody checks in twice, so on another
-- day nobody would be there. Its start must stay near the worked hours, and its end after the check-in, unless the provider
-- checked in after the end anyway.
create function scheduling.is_moved_away(before public.shifts, wanted public.shifts) returns boolean
language sql stable set search_path = '' as $$
  select wanted.shift_start_date < least(before.shift_start_date, before.clock_in - interval '12 hours')
    or wanted.shift_start_date > greatest(before.shift_start_date, coalesce(before.clock_out, now())) + interval '2 hours'
    or wanted.shift_end_date <= before.clock_in and before.clock_in < before.shift_end_date
$$;

-- Changes the named fields of a shift; null empties a field. A repeated request changes nothing and notifies nobody again. A
-- phone may send as `If-Match` when the shift that it has read was last changed. The request is refused if the shift was
-- changed since.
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
  read_at constant timestamptz := caller.saw();
begin
  perform caller.must((caller.person()).p_scheduling);
  perform market.lock_pool(array(select bubble_id from public.shifts where id = p_id));
  select * into before from public.shifts where id = p_id for no key update;
  if not found then
    raise exception 'This shift no longer exists.';
  elsif read_at <> before.modified_date then
    return '{"ok": false, "error": {"code": "changed", "message": "Somebody else has since changed this shift."}}';
  elsif exists (select from jsonb_object_keys(p_changes) key where key <> all (editable)) then
    raise exception 'Only the schedule of a shift can be changed here.';
  end if;

  wanted := jsonb_populate_record(before, p_changes);
  wanted.provider := nullif(wanted.provider, '');
  wanted.assigned_facility := scheduling.workplace(wanted.assigned_facility, before.assigned_facility);
  wanted.assigned_unit := scheduling.workplace(wanted.assigned_unit, before.assigned_unit);
  wanted.state_visibility := nullif(wanted.state_visibility, '{}');
  is_handed_over := wanted.provider is distinct from before.provider;
  wanted.status := case
    when wanted.provider is null and wanted.status in ('Assigned', 'Confirmed', 'In Progress') then 'Unpublished'
    -- A form that was opened before the check-in doesn't know of it.
    when before.clock_in is not null and wanted.status in ('Open', 'Assigned', 'Confirmed', 'In Progress')
      then case when before.clock_out is null then 'In Progress' else 'Completed' end
    when wanted.provider is not null and wanted.status = 'Open' then 'Assigned'
    else wanted.status
  end;
  if (wanted.shift_end_date > wanted.shift_start_date) is not true and (wanted.shift_start_date, wanted.shift_end_date)
    is distinct from (before.shift_start_date, before.shift_end_date)
  then
    raise exception 'End must be after start.';
  elsif before.clock_in is not null and (is_handed_over or scheduling.is_moved_away(before, wanted)) then
    raise exception '% has started this shift and keeps those hours. Create another shift for the rest.%',
      (select full_name from staff.people where bubble_user_id = before.provider),
      case when before.clock_out is null then ' If they checked in by mistake, tap "Reset Check-In" first.' else '' end;
  elsif before.clock_in is not null and before.clock_out is null
    and wanted.status in ('Cancelled', 'Completed') and before.status <> wanted.status
  then
    -- The provider would lose their unit and patients, and couldn't check out any more.
    raise exception 'The provider is at work on this shift. They have to check out first.';
  elsif (wanted.assigned_unit, wanted.assigned_facility) is distinct from (before.assigned_unit, before.assigned_facility)
    and shift_clock.is_undisturbed(before)
  then
    -- The provider would be told that their call is cleared while they are with its patient.
    raise exception
      'The provider''s unit is still working call %. You can change their unit or tent once the unit is clear.',
      dispatch.title_of(scheduling.call_of(before));
  elsif before.clock_in is not null and wanted.status <> before.status and wanted.status in ('Unpublished', 'Pending', 'Empty')
  then
    raise exception 'This shift has begun or is over.';
  end if;

  if to_jsonb(wanted) = to_jsonb(before) then
    return '{"ok": true, "notifications": []}';
  end if;

  if is_handed_over and wanted.provider is not null and wanted.status in ('Cancelled', 'Completed', 'In Progress') then
    raise exception 'This shift has begun or is over.';
  elsif wanted.provider is not null and wanted.status not in ('Cancelled', 'Completed', 'Empty') and (
    is_handed_over or before.status in ('Cancelled', 'Completed', 'Empty')
    or (wanted.shift_start_date >= before.shift_start_date and wanted.shift_end_date <= before.shift_end_date) is not true
  ) then
    perform scheduling.must_be_free(wanted.provider, wanted);
  end if;
  update public.shifts
  set type = wanted.type, shift_start_date = wanted.shift_start_date, shift_end_date = wanted.shift_end_date,
    provider = wanted.provider, status = wanted.status, shift_notes = wanted.shift_notes,
    state_visibility = wanted.state_visibility, assigned_facility = wanted.assigned_facility,
    assigned_unit = wanted.assigned_unit, tech_bag_required = wanted.tech_bag_required,
    requires_wrap_up = wanted.requires_wrap_up, modified_date = now(), sync_source = 'local'
  where id = p_id returning * into after;
  select array_agg(key order by key) into changed_keys from unnest(editable) key
  where to_jsonb(before) -> key is distinct from to_jsonb(after) -> key;
  entry := scheduling.record(after.bubble_id, 'shift.update', jsonb_build_object('changed_keys', changed_keys,
    'before', (select jsonb_object_agg(key, to_jsonb(before) -> key) from unnest(changed_keys) key),
    'after', (select jsonb_object_agg(key, to_jsonb(after) -> key) from unnest(changed_keys) key)), p_trace_id, p_client);
  return jsonb_build_object('ok', true, 'notifications', market.new_notices(),
    'trace_id', entry.trace_id, 'event_id', entry.id);
exception when raise_exception then
  return jsonb_build_object('ok', false, 'error', jsonb_build_object('code', 'refused', 'message', sqlerrm));
end $$;

-- Removes a shift that nobody has worked. Its history keeps what it was. `If-Match` works as in
-- `rpc_shift_update_with_audit`.
create function public.rpc_shift_delete_with_audit(p_id uuid, p_client text default null) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  old_shift public.shifts;
  entry public.activity_events;
  read_at constant timestamptz := caller.saw();
begin
  perform caller.must((caller.person()).p_scheduling);
  perform market.lock_pool(array(select bubble_id from public.shifts where id = p_id));
  select * into old_shift from public.shifts where id = p_id for update;
  if not found then
    raise exception 'This shift no longer exists.';
  elsif read_at <> old_shift.modified_date then
    return '{"ok": false, "error": {"code": "changed", "message": "Somebody else has since changed this shift."}}';
  elsif old_shift.clock_in is not null or cardinality(old_shift.timesheets) > 0
    or (shift_clock.timesheet_of(old_shift)).id is not null
  then
    raise exception 'This shift has been worked and has hours. Cancel it instead.';
  end if;
  delete from public.shifts where id = p_id;
  entry := scheduling.record(old_shift.bubble_id, 'shift.delete',
    jsonb_build_object('before', jsonb_strip_nulls(to_jsonb(old_shift))), null, p_client);
  return jsonb_build_object('ok', true, 'trace_id', entry.trace_id, 'event_id', entry.id, 'notifications',
    market.new_notices());
exception when raise_exception then
  return jsonb_build_object('ok', false, 'error', jsonb_build_object('code', 'refused', 'message', sqlerrm));
end $$;
