-- A unit and its call change together, whoever changes them: a dispatcher, the crew or the older app.

create function dispatch.is_on_call(status text) returns boolean language sql immutable set search_path = '' as $$
  select status in ('Assigned', 'En Route', 'On Scene', 'Patient Contact', 'Ext Patient Care', 'Transporting', 'Arrival',
    'Ext Arrival')
$$;

-- Tents have a unit too, which rests until somebody from there goes out to a patient.
create function dispatch.is_of_tent(unit public.cad_units) returns boolean language sql immutable set search_path = '' as $$
  select starts_with(unit.bubble_id, 'tent-ghost-')
$$;

-- Any other text would take a unit off its call, and no board could show it.
alter table public.cad_units
  add constraint "a unit has a known status" check (
    dispatch.is_on_call(status) or status in ('Available', 'Start of Shift', 'End of Shift') or starts_with(status, 'OOS')
  ),
  add constraint "a unit's texts are short" check (length(concat(unit_id_searchable, unit_type, asset_type, status,
    oos_reason, oos_location, oos_notes, crew_names, post, transport_mode)) <= 20000);

-- On an on-call status a unit has a call, and on any other it has none. The app knows the refusal by its code.
create function dispatch.settle_unit() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  before public.cad_units := case when tg_op = 'UPDATE' then old end;
  is_new_call boolean := new.active_incident_id is distinct from before.active_incident_id;
  call public.cad_incidents;
begin
  if is_new_call or not dispatch.is_on_call(new.status) then
    -- Always in the same order, so that two moves never wait for each other.
    perform from public.cad_incidents where id in (before.active_incident_id, new.active_incident_id) order by id for update;
  end if;
  if dispatch.is_on_call(new.status) then
    select * into call from public.cad_incidents where id = new.active_incident_id;
    if call.id is null or is_new_call and (call.status = 'Completed' or call.event_id <> new.event_id) then
      raise exception 'Unit % has no open call for this status', new.unit_id_searchable using errcode = '23514';
    end if;
    new.active_incident_bubble_id := call.bubble_id;
    new.total_responses := new.total_responses + is_new_call::int;
  elsif is_new_call and new.active_incident_id is not null then
    raise exception 'Unit % cannot take a call on this status', new.unit_id_searchable using errcode = '23514';
  else
    new.active_incident_id := null;
    new.active_incident_bubble_id := null;
    if dispatch.is_of_tent(new) then
      new.status := 'OOS - Tent Standby';
      new.crew_1 := null;
      new.crew_2 := null;
      new.crew_names := null;
      new.crew_data := null;
    end if;
  end if;

  if tg_op = 'UPDATE' and new.status <> before.status then
    new.status_changed_at := now();
    new.meal_counter := new.meal_counter + (new.status = 'OOS - Meal Break')::int;
    -- What was said about the last status doesn't hold for this one.
    new.oos_reason := nullif(new.oos_reason, before.oos_reason);
    new.oos_location := nullif(new.oos_location, before.oos_location);
    new.oos_notes := nullif(new.oos_notes, before.oos_notes);
  end if;
  -- The board sets only the status, and the crew is shown the reason.
  if starts_with(new.status, 'OOS') then
    new.oos_reason := coalesce(new.oos_reason, new.status);
  end if;
  return new;
end $$;
create trigger settle_unit before insert or update of status, active_incident_id on public.cad_units
  for each row execute function dispatch.settle_unit();

create function dispatch.log_on_call(call uuid, unit public.cad_units, step text, type text) returns void
language sql security definer set search_path = '' as $$
  insert into public.cad_incident_logs (incident_id, action, action_type, unit_id_searchable, actor_id, actor_initials)
  select call, 'UNIT ' || unit.unit_id_searchable || ' ▶ ' || upper(step), type, unit.unit_id_searchable, me.auth_user_id,
    -- A crew signs with its first name.
    case when caller.works_on_unit(unit) then upper(left(me.first_name, 2)) else dispatch.initials(me) end
  from dispatch.actor() me
$$;

create function dispatch.title_of(call public.cad_incidents) returns text language sql immutable set search_path = '' as $$
  select concat_ws(' ', '#' || call.incident_num, call.call_type)
$$;

create function dispatch.follow_unit() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  is_new_call boolean := new.active_incident_id is distinct from old.active_incident_id;
  left_call public.cad_incidents;
  call public.cad_incidents;
  -- A tent's unit that rests has done its work.
  status text := case when dispatch.is_of_tent(new) and not dispatch.is_on_call(new.status) then 'Available' else new.status end;
begin
  if is_new_call and old.active_incident_id is not null then
    -- A patient to whom nobody is on the way waits again.
    update public.cad_incidents i
    set status = case
      when i.status = 'In Progress' and old.status in ('Assigned', 'En Route')
        and not exists (select from public.cad_units where active_incident_id = i.id) then 'Pending'
      else i.status end
    where i.id = old.active_incident_id returning * into left_call;
    perform dispatch.note_step(new, 'incident_cleared', 'Cleared from ' || dispatch.title_of(left_call));
  end if;
  if is_new_call and new.active_incident_id is not null then
    update public.cad_incidents i
    set status = case when i.status = 'Pending' then 'In Progress' else i.status end,
      involved_units = case
        when new.unit_id_searchable = any (i.involved_units) then i.involved_units
        else i.involved_units || new.unit_id_searchable end
    where i.id = new.active_incident_id returning * into call;
    if left_call.id is not null then
      perform dispatch.log_on_call(left_call.id, new, 'moved to #' || call.incident_num, 'unit_unassigned');
    end if;
    perform dispatch.note_step(new, case when new.status = 'Assigned' then 'incident_assigned' else 'flagdown' end,
      case when new.status = 'Assigned' then 'Assigned to ' else 'Flagged down: ' end || dispatch.title_of(call));
  end if;

  if new.status <> old.status and not (is_new_call and new.status = 'Assigned') then
    perform dispatch.note_step(new, case new.status
      when 'Start of Shift' then 'activated'
      when 'OOS - Meal Break' then 'meal_start'
      when 'OOS - Logged Off' then 'logged_off'
      else 'status_change' end, status);
  end if;
  if (new.status <> old.status or is_new_call) and coalesce(new.active_incident_id, old.active_incident_id) is not null then
    perform dispatch.log_on_call(coalesce(new.active_incident_id, old.active_incident_id), new, status,
      case when status = 'Available' then 'unit_unassigned' else 'unit_status' end);
  end if;
  if new.post is distinct from old.post then
    perform dispatch.note_step(new, 'post_change', coalesce('Post: ' || new.post, 'No post'));
  end if;
  return null;
end $$;
create trigger follow_unit after update of status, active_incident_id, post on public.cad_units for each row
  when ((old.status, old.active_incident_id, old.post) is distinct from (new.status, new.active_incident_id, new.post))
  execute function dispatch.follow_unit();

-- How crews and supervisors step a unit's status.
create function public.update_unit_status_mdt(p_unit_bubble_id text, p_new_status text, p_oos_reason text default null)
returns public.cad_units
language plpgsql security definer set search_path = '' as $$
declare unit public.cad_units;
begin
  select * into unit from public.cad_units where bubble_id = p_unit_bubble_id for update;
  -- Once somebody has checked out, the unit belongs to the next crew.
  perform caller.must(unit.id is not null and (caller.runs_units() or caller.works_on_unit(unit, after_shift => '0')));
  if unit.status = p_new_status then
    return unit;
  end if;
  -- Whoever wants this hasn't seen the call yet, and its patient would wait for nobody.
  if dispatch.is_on_call(unit.status) and p_new_status = 'Start of Shift'
    or unit.status = 'Assigned' and p_new_status <> 'En Route' then
    raise exception 'Unit % has just been sent to a call', unit.unit_id_searchable;
  end if;
  update public.cad_units
  set status = p_new_status, oos_reason = coalesce(p_oos_reason, oos_reason), sync_source = 'local'
  where id = unit.id returning * into unit;
  return unit;
end $$;
