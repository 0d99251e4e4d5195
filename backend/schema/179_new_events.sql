-- Events with their first tents and shifts.

-- The tents that a venue's events begin with.
create table public.venue_facility_templates (
  id uuid primary key default gen_random_uuid(),
  venue text not null references public.venues (bubble_id) on update cascade on delete cascade,
  facility_name text not null check (length(facility_name) between 1 and 200),
  level text,
  created_at timestamptz not null default now()
);
create unique index on public.venue_facility_templates (venue, lower(facility_name));
alter table public.venue_facility_templates enable row level security;
create policy "staff see templates" on public.venue_facility_templates for select to authenticated
  using ((select caller.is_staff()));
create policy "event staff add templates" on public.venue_facility_templates for insert to authenticated
  with check ((select caller.runs_events()));
create policy "event staff change templates" on public.venue_facility_templates for update to authenticated
  using ((select caller.runs_events()));
create policy "event staff remove templates" on public.venue_facility_templates for delete to authenticated
  using ((select caller.runs_events()));

-- How many events the firm has at each venue, past and planned. The names begin with the state: NY / Palisade Stadium.
create table public.venue_event_counts (
  venue_id text primary key,
  venue_name text,
  state_abbr text,
  event_count integer not null default 0,
  last_seeded_at timestamptz
);
create index on public.venue_event_counts (event_count desc);
alter table public.venue_event_counts enable row level security;
create policy "staff see where the firm works" on public.venue_event_counts for select to authenticated
  using ((select caller.is_staff()));
revoke insert, update, delete, truncate on public.venue_event_counts from anon, authenticated;

-- Counts the venues' events anew each time, so that a repeated request counts no event twice.
create function scheduling.count_events_at(p_venue_ids text[], p_seeded_at timestamptz default null) returns void
language sql set search_path = '' as $$
  insert into public.venue_event_counts as counts (venue_id, venue_name, state_abbr, event_count, last_seeded_at)
  select v.bubble_id, v.name, substring(v.name from '^([A-Z]{2}) / '),
    (select count(*) from public.events e where e.venue = v.bubble_id), p_seeded_at
  from public.venues v where v.bubble_id = any (p_venue_ids) order by v.bubble_id
  on conflict (venue_id) do update
  set venue_name = excluded.venue_name, state_abbr = excluded.state_abbr, event_count = excluded.event_count,
    last_seeded_at = coalesce(excluded.last_seeded_at, counts.last_seeded_at)
$$;

create function public.increment_venue_event_count(p_venue_id text, p_venue_name text, p_state_abbr text default null)
returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must((caller.person()).p_scheduling);
  perform scheduling.count_events_at(array[p_venue_id]);
end $$;

-- Phones send which venues they have found among the older app's events, with counts. Only the venues are taken from them:
-- the server counts itself.
create function public.upsert_venue_event_counts_bulk(p_records jsonb) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(caller.is_staff());
  perform scheduling.count_events_at(
    array(select venue_id from jsonb_to_recordset(p_records) as record (venue_id text)), now());
end $$;

create function scheduling.new_id(kind text) returns text
language sql volatile set search_path = '' as $$
  select format('local_%s_%s_%s', kind, floor(extract(epoch from clock_timestamp()) * 1000),
    left(translate(gen_random_uuid()::text, '-', ''), 6))
$$;

create function scheduling.set_up_tents(event public.events) returns void
language sql set search_path = '' as $$
  with template as (
    select facility_name, coalesce(level, 'BLS') as level from public.venue_facility_templates where venue = event.venue
  )
  insert into public.medical_facilities (bubble_id, facility_name, event, level, status, created_by)
  select scheduling.new_id('facility'), facility_name, event.bubble_id, level, 'active', event.created_by
  from (
    select * from template
    union all
    select * from (values ('Medical Aid Station', 'BLS'), ('Field Response', 'BLS')) standard
    where not exists (select from template)
  ) tent
$$;

create function scheduling.answer_of_event(p_event text) returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_build_object('ok', true, 'event_id', p_event, 'shift_ids', coalesce(jsonb_agg(bubble_id), '[]'))
  from public.shifts where event = p_event
$$;

-- An event with charts or hours can't be deleted. Charts would lose where and for whom the patient was treated, and hours the
-- event's name and time zone.
create function scheduling.keep_events_with_records() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.charts where reference_event = old.bubble_id)
    or exists (select from public.timesheets where linked_event = old.bubble_id and status <> 'Discarded')
  then
    raise exception 'Patients or hours are recorded at this event' using errcode = '23503';
  end if;
  return old;
end $$;
create trigger keep_events_with_records before delete on public.events
  for each row execute function scheduling.keep_events_with_records();

-- Makes an event with its tents and shifts, or nothing. The form gives the event's id, so a request that is sent again
-- changes nothing. `project` is either id of a client's project, and `entered_in` the time zone that the form took for the
-- venue's.
create function public.create_event_with_shifts(p_event jsonb, p_shifts jsonb default '[]') returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  me constant staff.people := caller.person();
  wanted public.events := jsonb_populate_record(null::public.events, p_event);
  event public.events;
  project public.projects;
begin
  perform caller.must(me.p_scheduling);
  if coalesce(wanted.bubble_id, '') not like 'local\_event\_%' then
    raise exception 'An event needs an id of its own.';
  end if;
  -- An earlier request for the same event may still be running.
  perform pg_advisory_xact_lock(hashtextextended(wanted.bubble_id, 0));
  if exists (select from public.events where bubble_id = wanted.bubble_id) then
    return scheduling.answer_of_event(wanted.bubble_id);
  elsif trim(coalesce(wanted.event_name, '')) = '' then
    raise exception 'Enter a name for the event.';
  elsif wanted.start_date is null or wanted.end_date is null or wanted.end_date <= wanted.start_date then
    raise exception 'The event must end after it begins.';
  elsif exists (
    select from jsonb_populate_recordset(null::public.shifts, p_shifts)
    where shift_start_date is null or shift_end_date is null or shift_end_date <= shift_start_date
  ) then
    raise exception 'Each shift must end after it begins.';
  end if;
  if p_event ->> 'project' is not null then
    select * into project from public.projects p where p_event ->> 'project' in (p.bubble_id, p.id::text);
    if not found then
      raise exception 'This project no longer exists. Link another one, or none.';
    end if;
  end if;

  wanted.event_name := trim(wanted.event_name);
  wanted.venue := nullif(wanted.venue, '');
  wanted.division_visibility := nullif(wanted.division_visibility, '{}');
  wanted.state := nullif(wanted.state, '');
  wanted.notes := nullif(trim(wanted.notes), '');

  insert into public.events (bubble_id, event_name, start_date, end_date, time_zone, venue, division_visibility, state, notes,
    project_id, project_label, created_by, sync_source)
  values (wanted.bubble_id, wanted.event_name, wanted.start_date, wanted.end_date,
    public.venue_zone_first((select v.time_zone from public.venues v where v.bubble_id = wanted.venue), wanted.time_zone),
    wanted.venue, wanted.division_visibility, wanted.state, wanted.notes, project.id, project.project_name, me.bubble_user_id, 'local')
  returning * into event;
  if event.time_zone <> p_event ->> 'entered_in' then
    -- All times of the event would be some hours off.
    raise exception 'The venue''s time zone has changed. Choose the venue again, and check the times.';
  end if;

  perform scheduling.set_up_tents(event);
  insert into public.shifts (bubble_id, event, type, shift_start_date, shift_end_date, shift_notes, status, mode, tab,
    tech_bag_required, requires_wrap_up, sync_source)
  select scheduling.new_id('shift'), event.bubble_id, s.type, s.shift_start_date, s.shift_end_date, s.shift_notes,
    'Unpublished', 'supabase', 'scheduling', coalesce(s.tech_bag_required, false), coalesce(s.requires_wrap_up, false),
    'local'
  from jsonb_populate_recordset(null::public.shifts, p_shifts) s;
  perform scheduling.count_events_at(array[event.venue]);
  return scheduling.answer_of_event(event.bubble_id);
exception when raise_exception then
  return jsonb_build_object('ok', false, 'error', jsonb_build_object('code', 'refused', 'message', sqlerrm));
end $$;
