-- The calls of an event, and what happened on each.

create table public.cad_incidents (
  id uuid primary key default gen_random_uuid(),
  bubble_id text unique,
  event_id text references public.events (bubble_id) on update cascade,
  incident_num integer,
  call_type text,
  call_type_label text,
  status text not null default 'Pending',
  priority integer,
  source text,
  details text,
  -- The call signs of all units that were sent.
  involved_units text[] not null default '{}',
  -- Whether the patient was looked after: the last unit that reached them has finished, and none was sent since.
  is_attended boolean not null default false,
  location text,
  -- The legacy id of the place on the event's map.
  location_id text,
  location_lat double precision check (location_lat between -90 and 90),
  location_lng double precision check (location_lng between -180 and 180),
  location_ai_source text,
  location_ai_confidence double precision,
  location_edited boolean not null default false,
  disposition text,
  destination_facility text,
  created_by uuid references auth.users (id) on delete set null,
  created_by_initials text,
  created_by_name text,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  unique (event_id, incident_num),
  constraint "a call is short" check (length(concat(call_type, call_type_label, status, source, details, location,
    location_id, location_ai_source, disposition, destination_facility, created_by_initials, created_by_name,
    array_to_string(involved_units, ''))) <= 20000)
);

create table public.cad_incident_logs (
  id uuid primary key default gen_random_uuid(),
  incident_id uuid not null references public.cad_incidents (id) on delete cascade,
  action text not null check (length(action) <= 20000),
  action_type text,
  unit_id_searchable text,
  actor_id uuid references auth.users (id) on delete set null,
  actor_initials text,
  bubble_synced boolean not null default false,
  logged_at timestamptz not null default now(),
  constraint "its signature is short" check (length(concat(action_type, unit_id_searchable, actor_initials)) <= 1000)
);
create index on public.cad_incident_logs (incident_id, logged_at desc);

-- Whoever dispatches, runs events or checks charts follows all calls; crews those of the events where they work.
create function caller.follows_calls() returns boolean language sql stable set search_path = '' as $$
  select p_dispatch_console or p_event_ops or p_chart_auditing from caller.person()
$$;
create function caller.crewed_events() returns setof text
language sql stable security definer set search_path = '' as $$
  select s.event from caller.person() me join public.shifts s on s.provider = me.bubble_user_id
  where me.user_level > 1 and s.event is not null and shift_life.is_on(s.status)
$$;

-- The events whose calls the caller may write about as a crew member: those where their shift runs or has just ended.
create function caller.working_events() returns setof text
language sql stable security definer set search_path = '' as $$
  select s.event from caller.person() me join public.shifts s on s.provider = me.bubble_user_id
  where me.user_level > 1 and s.event is not null and s.clock_in is not null
    and (s.clock_out is null or s.clock_out > now() - interval '15 minutes')
$$;

alter table public.cad_incidents enable row level security;
create policy "calls are seen by who dispatches them and who works there" on public.cad_incidents for select to authenticated
  using ((select caller.follows_calls()) or event_id in (select caller.crewed_events()));
create policy "dispatchers take calls" on public.cad_incidents for insert to authenticated
  with check ((select (caller.person()).p_dispatch_console));
create policy "dispatchers lead calls, crews say where and how they ended" on public.cad_incidents for update to authenticated
  using ((select (caller.person()).p_dispatch_console) or event_id in (select caller.working_events()));
revoke delete, truncate on public.cad_incidents from authenticated;

-- Whether the caller took this call, or is on a unit that was sent to it.
create function caller.works_on_call(call public.cad_incidents) returns boolean
language sql stable security definer set search_path = '' as $$
  select call.created_by = auth.uid() or exists (
    select from public.cad_units u
    where u.event_id = call.event_id and caller.works_on_unit(u)
      and (u.active_incident_id = call.id or u.unit_id_searchable = any (call.involved_units))
  )
$$;

create function dispatch.keep_calls() returns trigger language plpgsql set search_path = '' as $$
declare
  of_crews constant text[] := array['location', 'location_ai_source', 'location_ai_confidence', 'location_edited',
    'disposition', 'destination_facility', 'updated_at'];
begin
  if current_user = 'authenticated' and not coalesce((caller.person()).p_dispatch_console, false)
    and to_jsonb(new) - of_crews <> to_jsonb(old) - of_crews then
    raise exception 'Only dispatchers can change this' using errcode = '42501';
  end if;
  -- After a wrong change, other units would drive to the wrong place, or a tent would wait for a patient who never comes.
  if current_user = 'authenticated' and (new.location, new.disposition, new.destination_facility)
      is distinct from (old.location, old.disposition, old.destination_facility)
    and not coalesce((caller.person()).p_dispatch_console or caller.works_on_call(old), false) then
    raise exception 'Only dispatchers and the crew on this call can change that' using errcode = '42501';
  end if;
  if current_user = 'authenticated'
    and (new.event_id, new.incident_num) is distinct from (old.event_id, old.incident_num) then
    raise exception 'A call keeps its event and number' using errcode = '42501';
  end if;
  if current_user = 'authenticated' then
    new.created_by := old.created_by;
    new.created_by_initials := old.created_by_initials;
    new.created_by_name := old.created_by_name;
    new.created_at := old.created_at;
  end if;
  -- If two people change a call at once, the later change also has the later time.
  new.updated_at := greatest(clock_timestamp(), old.updated_at);
  return new;
end $$;
create trigger keep_calls before update on public.cad_incidents for each row execute function dispatch.keep_calls();

-- How somebody signs in the logs of dispatch: crew members with the first two letters of their first name, all others with
-- their initials.
create function dispatch.signature(person staff.people, is_crew boolean default false) returns text
language sql immutable set search_path = '' as $$
  select coalesce(nullif(upper(case when is_crew then left(person.first_name, 2)
    else left(person.first_name, 1) || left(person.last_name, 1) end), ''), 'SYS')
$$;

-- Two dispatchers may have been shown the same number for a new call: the later call gets the next number. Only an import
-- brings its own numbers.
create function dispatch.number_call() returns trigger language plpgsql security definer set search_path = '' as $$
declare me staff.people := caller.person();
begin
  perform from public.events where bubble_id = new.event_id for no key update;
  if auth.uid() is not null or new.incident_num is null or exists (
    select from public.cad_incidents where event_id = new.event_id and incident_num = new.incident_num
  ) then
    new.incident_num := dispatch.next_number(new.event_id);
  end if;
  if auth.uid() is not null then
    new.created_by := auth.uid();
    new.created_by_initials := dispatch.signature(me, is_crew => not me.p_dispatch_console);
    new.created_by_name := me.full_name;
  end if;
  return new;
end $$;
create trigger number_call before insert on public.cad_incidents for each row execute function dispatch.number_call();

create function dispatch.next_number(event text) returns integer language sql stable set search_path = '' as $$
  select coalesce(max(incident_num), 0) + 1 from public.cad_incidents where event_id = event
$$;

create function public.next_incident_num(p_event_id text) returns integer
language plpgsql stable security definer set search_path = '' as $$
begin
  perform caller.must((caller.person()).p_dispatch_console);
  return dispatch.next_number(p_event_id);
end $$;

alter table public.cad_incident_logs enable row level security;
create policy "the log is seen with its call" on public.cad_incident_logs for select to authenticated
  using (exists (select from public.cad_incidents where id = incident_id));
create policy "who follows or works a call adds to its log" on public.cad_incident_logs for insert to authenticated
  with check (exists (
    select from public.cad_incidents where id = incident_id
      and ((select caller.follows_calls()) or event_id in (select caller.working_events()))
  ));
-- Entries in the log of a call stay as they are, with the server's time.
revoke insert, update, delete, truncate on public.cad_incident_logs from authenticated;
grant insert (id, incident_id, action, action_type, unit_id_searchable, actor_id, actor_initials, bubble_synced)
  on public.cad_incident_logs to authenticated;

-- The current time, for logged steps: these must keep their order, though some clocks advance only once in a millisecond.
create sequence dispatch.moments;
create function dispatch.moment() returns timestamptz language sql volatile set search_path = '' as $$
  select 'epoch'::timestamptz + interval '1 microsecond' * setval('dispatch.moments',
    greatest(nextval('dispatch.moments'), (extract(epoch from clock_timestamp()) * 1000000)::bigint))
$$;

-- Gives the entries of all logs of dispatch their time. An import brings its own times.
create function dispatch.time_entry() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if new.logged_at = now() then
    new.logged_at := dispatch.moment();
  end if;
  return new;
end $$;
create trigger time_entry before insert on public.cad_incident_logs
  for each row execute function dispatch.time_entry();

-- The server writes the first line of a call's log, since the phone that made the call may lose its signal right then.
create function dispatch.log_new_call() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  insert into public.cad_incident_logs (id, incident_id, action, action_type, actor_id, actor_initials)
  values (new.id, new.id, 'GENERATED THIS INCIDENT.', 'generated', new.created_by, new.created_by_initials);
  return null;
end $$;
create trigger log_new_call after insert on public.cad_incidents
  for each row when (current_user = 'authenticated') execute function dispatch.log_new_call();

-- The server itself logs new calls and the steps of units. So it drops such lines from phones, which anybody could send. All
-- other lines are signed with the caller's name.
create function dispatch.hear_crew() returns trigger language plpgsql security definer set search_path = '' as $$
declare me staff.people := caller.person();
begin
  if new.action_type in ('unit_status', 'unit_unassigned') or new.action = 'GENERATED THIS INCIDENT.'
    and exists (select from public.cad_incident_logs where id = new.incident_id)
  then
    return null;
  end if;
  new.actor_id := auth.uid();
  new.actor_initials := dispatch.signature(me, is_crew => new.action_type = 'field_note' or not me.p_dispatch_console);
  return new;
end $$;
create trigger hear_crew before insert on public.cad_incident_logs
  for each row when (current_user = 'authenticated') execute function dispatch.hear_crew();

alter publication supabase_realtime add table public.cad_units, public.cad_incidents, public.cad_incident_logs;
