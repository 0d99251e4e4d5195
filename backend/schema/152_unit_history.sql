-- What a unit did, and what happened at the event as a whole.

create table public.cad_unit_history_log (
  id uuid primary key default gen_random_uuid(),
  unit_id uuid not null references public.cad_units (id) on delete cascade,
  event_id text,
  -- 'manual' for notes; the server writes all others.
  entry_type text not null default 'manual',
  body text not null check (length(body) <= 20000),
  -- A legacy user id. `cad_event_activity_log` and `cad_event_activity_acks` name people in the same way.
  actor_id text,
  actor_initials text check (length(actor_initials) <= 1000),
  logged_at timestamptz not null default now()
);
create index on public.cad_unit_history_log (unit_id, logged_at desc);

create table public.cad_event_activity_log (
  id uuid primary key default gen_random_uuid(),
  event_id text not null references public.events (bubble_id) on update cascade,
  body text not null check (length(body) <= 20000),
  source text not null default 'manual' check (source in ('manual', 'system')),
  source_type text,
  actor_id text,
  actor_initials text,
  actor_name text,
  logged_at timestamptz not null default now(),
  constraint "its signature is short" check (length(concat(source_type, actor_initials, actor_name)) <= 1000)
);
create index on public.cad_event_activity_log (event_id, logged_at desc);

create table public.cad_event_activity_acks (
  id uuid not null unique default gen_random_uuid(),
  entry_id uuid not null references public.cad_event_activity_log (id) on delete cascade,
  user_id text not null,
  user_name text check (length(user_name) <= 1000),
  user_initials text check (length(user_initials) <= 1000),
  created_at timestamptz not null default now(),
  -- When a row is deleted, phones learn only its primary key. From that they have to know who has withdrawn their
  -- acknowledgment of which entry.
  primary key (entry_id, user_id)
);

create function caller.runs_units() returns boolean language sql stable set search_path = '' as $$
  select p_dispatch_console or p_event_ops from caller.person()
$$;

alter table public.cad_unit_history_log enable row level security;
create policy "who runs units sees what they did" on public.cad_unit_history_log for select to authenticated
  using ((select caller.runs_units()));
create policy "who runs units adds notes" on public.cad_unit_history_log for insert to authenticated with check (
  (select caller.runs_units()) and entry_type = 'manual' and actor_id = (select (caller.person()).bubble_user_id)
);
revoke insert, update, delete, truncate on public.cad_unit_history_log from authenticated;
grant insert (id, unit_id, event_id, entry_type, body, actor_id, actor_initials)
  on public.cad_unit_history_log to authenticated;

alter table public.cad_event_activity_log enable row level security;
create policy "who runs units reads the event's log" on public.cad_event_activity_log for select to authenticated
  using ((select caller.runs_units()));
create policy "who runs units writes the event's log" on public.cad_event_activity_log for insert to authenticated with check (
  (select caller.runs_units()) and source = 'manual' and actor_id = (select (caller.person()).bubble_user_id)
);
revoke insert, update, delete, truncate on public.cad_event_activity_log from authenticated;
grant insert (id, event_id, body, source, source_type, actor_id, actor_initials, actor_name)
  on public.cad_event_activity_log to authenticated;

alter table public.cad_event_activity_acks enable row level security;
create policy "who runs units sees who has read" on public.cad_event_activity_acks for select to authenticated
  using ((select caller.runs_units()));
create policy "everybody acknowledges for themselves" on public.cad_event_activity_acks for insert to authenticated with check (
  (select caller.runs_units()) and user_id = (select (caller.person()).bubble_user_id)
);
create policy "everybody withdraws their own" on public.cad_event_activity_acks for delete to authenticated
  using ((select caller.runs_units()) and user_id = (select (caller.person()).bubble_user_id));
revoke update, truncate on public.cad_event_activity_acks from authenticated;

create trigger time_entry before insert on public.cad_unit_history_log
  for each row execute function dispatch.time_entry();
create trigger time_entry before insert on public.cad_event_activity_log
  for each row execute function dispatch.time_entry();

-- What people write or acknowledge bears their own name, whatever their phone says.
create function dispatch.sign_entry() returns trigger language plpgsql security definer set search_path = '' as $$
declare me staff.people := caller.person();
begin
  return jsonb_populate_record(new, jsonb_build_object('actor_initials', dispatch.signature(me), 'actor_name', me.first_name,
    'user_initials', dispatch.signature(me), 'user_name', me.first_name));
end $$;
create trigger sign_entry before insert on public.cad_unit_history_log
  for each row when (current_user = 'authenticated') execute function dispatch.sign_entry();
create trigger sign_entry before insert on public.cad_event_activity_log
  for each row when (current_user = 'authenticated') execute function dispatch.sign_entry();
create trigger sign_entry before insert on public.cad_event_activity_acks
  for each row when (current_user = 'authenticated') execute function dispatch.sign_entry();

-- Who changes a unit, be it in the app or in the older one.
create function dispatch.actor() returns staff.people language sql stable security definer set search_path = '' as $$
  select p from staff.people p
  where p.auth_user_id = auth.uid() or auth.uid() is null and p.bubble_user_id = legacy.caller()
$$;

-- Every step of a unit stands in its own history and in the event's log.
create function dispatch.note_step(unit public.cad_units, type text, step text) returns void
language plpgsql security definer set search_path = '' as $$
declare me staff.people := dispatch.actor();
begin
  insert into public.cad_unit_history_log (unit_id, event_id, entry_type, body, actor_id, actor_initials)
  values (unit.id, unit.event_id, type, step, me.bubble_user_id, 'SYS');
  insert into public.cad_event_activity_log (event_id, body, source, source_type, actor_id, actor_initials, actor_name)
  select bubble_id, concat_ws(': ', unit.unit_id_searchable, step), 'system', 'unit', me.bubble_user_id,
    dispatch.signature(me), me.first_name
  from public.events where bubble_id = unit.event_id;
end $$;

-- New and closed calls stand in the event's log too, even if they never get a unit.
create function dispatch.note_call() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  me staff.people := dispatch.actor();
  is_new constant boolean := tg_op = 'INSERT';
begin
  if not is_new then
    insert into public.cad_incident_logs (incident_id, action, action_type, actor_id, actor_initials)
    values (new.id, 'CLOSED THIS INCIDENT.', 'closed', me.auth_user_id, dispatch.signature(me));
  end if;
  insert into public.cad_event_activity_log (event_id, body, source, source_type, actor_id, actor_initials, actor_name,
    logged_at)
  select new.event_id, dispatch.title_of(new)
    || case when is_new then concat_ws(' · ', ': New incident', nullif(trim(new.location), '')) else ': Incident closed' end,
    'system', 'incident', me.bubble_user_id, dispatch.signature(me), me.first_name,
    case when is_new then new.created_at else now() end
  where new.event_id is not null;
  return null;
end $$;
create trigger note_new_call after insert on public.cad_incidents for each row execute function dispatch.note_call();
create trigger note_closed_call after update on public.cad_incidents
  for each row when (new.status = 'Completed' and old.status <> 'Completed') execute function dispatch.note_call();

alter publication supabase_realtime
  add table public.cad_unit_history_log, public.cad_event_activity_log, public.cad_event_activity_acks;
