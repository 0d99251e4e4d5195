-- Venues and events: where the firm works, and when.

create function public.state_time_zone(state text) returns text
language sql stable set search_path = '' as $$
  select timezones[1] from public.us_states where state_time_zone.state in (bubble_id, abbreviation)
$$;

create table public.venues (
  id uuid primary key default gen_random_uuid(),
  bubble_id text not null unique,
  name text,
  -- The venue's map pin as JSON text with address, lat and lng; older rows hold the bare address.
  full_address text,
  address text,
  street_address text,
  city text,
  -- A state's legacy id or its abbreviation.
  state text,
  zip_code text,
  w3w text,
  -- Phones don't know short names such as EDT. The calculation fails for a time zone that Postgres doesn't know.
  time_zone text check (
    (time_zone like '%/%' or time_zone = 'UTC') and timestamp '2000-01-01' at time zone time_zone > '-infinity'
  ),
  division text,
  type text,
  report_group text[],
  main_poc_name text,
  main_poc_phone text,
  notes text,
  active boolean default true,
  -- Only the people in `venue_authorized_users` are offered shifts at this venue.
  is_restricted boolean default false,
  report_recipients jsonb,
  created_by text,
  created_date timestamptz default now(),
  modified_date timestamptz default now(),
  synced_at timestamptz,
  sync_source text
);
create index on public.venues (name);

-- A venue has the time zone of its state. In a state with two, the second counts if the venue's pin lies within the area
-- below, whose corners are longitude and latitude. What an area holds outside its state doesn't matter.
create function public.place_venue_in_time() returns trigger language plpgsql set search_path = '' as $$
declare
  home public.us_states;
  pin point;
  -- Null if the state has one time zone, or the venue no pin.
  is_in_second boolean;
begin
  select * into home from public.us_states where new.state in (bubble_id, abbreviation);
  if new.full_address like '{%' then
    pin := point((new.full_address::json ->> 'lng')::float8, (new.full_address::json ->> 'lat')::float8);
  end if;
  is_in_second := pin <@ case home.abbreviation
    when 'FL' then polygon '(-84.73,30.95),(-85.13,30.19),(-85.01,29.79),(-85.35,29.97),(-88,27),(-88,31.3)'
    when 'ID' then polygon '(-114.3,45.71),(-114.84,45.41),(-114.98,45.51),(-116.32,45.41),(-116.3,45.91),(-116.56,45.95),
      (-117.44,45.87),(-117.5,49.3),(-111.7,49.3)'
    when 'IN' then polygon '(-86.5,42.1),(-86.49,41.15),(-86.89,41.19),(-87.09,40.75),(-88.2,40.7),(-88.2,38.35),
      (-87.99,38.35),(-87.43,38.51),(-87.29,38.23),(-86.45,38.19),(-86.31,37.49),(-89,37.5),(-89,42.1)'
    when 'KS' then polygon '(-101.55,38.47),(-101.51,37.71),(-102.4,37.79),(-102.4,39.65),(-101.39,39.59)'
    when 'KY' then polygon '(-86.37,38),(-86.01,37.4),(-85.59,37.44),(-85.33,37.2),(-85.13,37.32),(-84.97,37.1),
      (-85.11,36.2),(-89.87,36.22),(-89.75,38.68)'
    when 'MI' then polygon '(-89.78,46.52),(-89.38,46.52),(-89.34,46.32),(-88.14,46.44),(-88.1,46.24),(-87.62,46.24),
      (-87.68,46.02),(-87.32,45.9),(-87.32,45.58),(-87.04,45.5),(-90.7,42.44),(-90.42,47.78)'
    when 'ND' then polygon '(-103.71,47.58),(-102.21,47.6),(-102.11,46.74),(-101.33,46.64),(-101.01,46.34),(-101.35,46.06),
      (-104.83,45.4),(-103.95,47.94)'
    when 'NE' then polygon '(-100.83,41.7),(-101.45,41.72),(-101.23,40.94),(-101.41,39.62),(-104.33,39.7),(-104.35,43.32),
      (-100.91,43.32)'
    when 'OR' then polygon '(-116.15,42.45),(-118.21,42.47),(-118.21,44.13),(-118.03,44.47),(-117.23,44.29),(-116.13,44.47)'
    when 'SD' then polygon '(-100.44,45.52),(-100.28,45.4),(-100.28,45.12),(-100.68,44.6),(-100.36,44.36),(-100.54,44.18),
      (-101.02,44.18),(-101.24,43.72),(-101.24,42.2),(-104.34,42.18),(-104.36,46.24),(-100.38,46.24)'
    when 'TN' then polygon '(-81.35,34.68),(-85.49,34.94),(-84.75,36.04),(-84.99,36.14),(-84.69,36.38),(-84.85,37),
      (-81.33,36.98)'
    when 'TX' then polygon '(-104.85,33.72),(-104.91,30.68),(-106.95,29.96),(-106.59,35.6)'
  end;
  if new.time_zone is null or (tg_op = 'UPDATE' and new.time_zone = old.time_zone and (
    new.state is distinct from old.state
    or (is_in_second is not null and new.full_address is distinct from old.full_address)
  )) then
    new.time_zone := coalesce(home.timezones[case when is_in_second then 2 else 1 end], new.time_zone);
  end if;
  return new;
end $$;
create trigger place_venue_in_time before insert or update on public.venues
  for each row execute function public.place_venue_in_time();

alter table public.venues enable row level security;
create policy "staff see venues" on public.venues for select to authenticated using ((select caller.is_staff()));
create policy "schedulers add venues" on public.venues for insert to authenticated
  with check ((select (caller.person()).p_scheduling));
create policy "schedulers keep venues" on public.venues for update to authenticated
  using ((select (caller.person()).p_scheduling));

create table public.venue_authorized_users (
  venue_bubble_id text not null references public.venues (bubble_id) on update cascade on delete cascade,
  user_id uuid not null references public.chat_users (id) on delete cascade,
  created_at timestamptz not null default now(),
  primary key (venue_bubble_id, user_id)
);
alter table public.venue_authorized_users enable row level security;
create policy "staff see who may work where" on public.venue_authorized_users for select to authenticated using ((select caller.is_staff()));
create policy "schedulers let people in" on public.venue_authorized_users for insert to authenticated
  with check ((select (caller.person()).p_scheduling));
create policy "schedulers take people off" on public.venue_authorized_users for delete to authenticated
  using ((select (caller.person()).p_scheduling));

create table public.events (
  id uuid primary key default gen_random_uuid(),
  bubble_id text not null unique,
  event_name text,
  start_date timestamptz,
  end_date timestamptz,
  -- The times of day at which the event starts and ends, if they differ from those in its dates.
  start_time text,
  end_time text,
  time_zone text check (
    (time_zone like '%/%' or time_zone = 'UTC') and timestamp '2000-01-01' at time zone time_zone > '-infinity'
  ),
  venue text references public.venues (bubble_id) on update cascade,
  state text,
  status text,
  -- `notes` are instructions before the shift, `event_notes` are for the day itself.
  notes text,
  event_notes text,
  -- The divisions to which the event's shifts are offered. If empty, they are offered to all.
  division_visibility text[],
  ops_poc text,
  project_id uuid,
  project_label text,
  confirmation_window_hours integer,
  auto_publish_on_assign boolean,
  qa_locked boolean,
  use_cad boolean,
  use_fast_track boolean,
  use_web_requests boolean,
  use_qr_bands boolean,
  use_progress_reports boolean,
  progress_report_recipients jsonb,
  use_wrap_up boolean,
  wrap_up_offset_minutes integer,
  use_hourly_count_sms boolean,
  hourly_count_sms_recipients text[],
  hourly_count_sms_start_hour integer check (hourly_count_sms_start_hour between 0 and 23),
  hourly_count_sms_end_hour integer check (hourly_count_sms_end_hour between 0 and 23),
  hourly_count_sms_interval_hours integer check (hourly_count_sms_interval_hours between 1 and 24),
  needs_ambulance boolean,
  needs_aed boolean,
  needs_epi boolean,
  needs_wheelchair boolean,
  created_by text,
  created_date timestamptz default now(),
  modified_date timestamptz default now(),
  sync_source text,
  constraint "an event has its days" check (
    start_date between '1900-01-01Z' and '2200-01-01Z' and end_date between '1900-01-01Z' and '2200-01-01Z'
  ),
  constraint "an event is short" check (
    length(event_name) <= 1000 and length(concat(bubble_id, notes, event_notes, division_visibility, state, project_label,
      progress_report_recipients, hourly_count_sms_recipients)) <= 50000
  )
);
create index on public.events (start_date);
create index on public.events (end_date);
create index on public.events (venue);
create index on public.events using gin (event_name extensions.gin_trgm_ops);

-- The venue's time zone counts before the event's own. Queries that have read both use this function: Postgres inlines it.
create function public.venue_zone_first(venue_zone text, own_zone text) returns text
language sql immutable as $$ select coalesce(nullif(venue_zone, ''), nullif(own_zone, '')) $$;

-- The time zone in which an event's days and hours are shown. The event's key is its bubble_id. Null if neither the event
-- nor its venue has a zone.
create function public.event_zone(event_key text) returns text
language sql stable set search_path = '' as $$
  select public.venue_zone_first(v.time_zone, e.time_zone)
  from public.events e left join public.venues v on v.bubble_id = e.venue
  where e.bubble_id = event_key
$$;

-- A moment as clocks in the time zone show it: 14:05, but 01:30 EDT in the hour that comes twice when clocks go back.
-- `with_zone` is for readers who may be in another time zone.
create function public.clock_time(moment timestamptz, zone text, with_zone boolean default false) returns text
language plpgsql stable strict set search_path = '' set timezone = 'UTC' as $$
declare
  shown constant text := to_char(moment at time zone zone, 'HH24:MI');
  ahead integer;
begin
  if not with_zone and shown <> all (array[
    to_char((moment - interval '1 hour') at time zone zone, 'HH24:MI'),
    to_char((moment + interval '1 hour') at time zone zone, 'HH24:MI')
  ]) then
    return shown;
  end if;
  -- Postgres knows the short name (EDT) of the session's own time zone only. After this function the session has its old one
  -- again.
  perform set_config('timezone', zone, true);
  ahead := extract(timezone_hour from moment);
  -- EDT in New York, but GMT+1 in London.
  return shown || ' ' || case when zone like 'America/%' then to_char(moment, 'TZ')
    else 'GMT' || coalesce(to_char(nullif(ahead, 0), 'FMSG99'), '') end;
end $$;

create function public.place_event_in_time() returns trigger language plpgsql set search_path = '' as $$
begin
  -- An event that moves to another venue takes that venue's state.
  if tg_op = 'UPDATE' and new.venue is distinct from old.venue and new.state is not distinct from old.state then
    new.state := coalesce((select nullif(v.state, '') from public.venues v where v.bubble_id = new.venue), new.state);
  end if;
  if coalesce(new.time_zone, '') = ''
    or (tg_op = 'UPDATE' and new.venue is distinct from old.venue and new.time_zone = old.time_zone)
  then
    new.time_zone := coalesce(
      public.venue_zone_first((select v.time_zone from public.venues v where v.bubble_id = new.venue), new.time_zone),
      public.state_time_zone(new.state));
  end if;
  return new;
end $$;
create trigger place_event_in_time before insert or update on public.events
  for each row execute function public.place_event_in_time();

-- An event's settings change through a server function, which keeps a record of the changes.
alter table public.events enable row level security;
create policy "staff see events, clients where they work" on public.events for select to authenticated
  using ((select caller.is_staff()) or bubble_id in (select caller.events()));
create policy "clients see where they work" on public.venues for select to authenticated
  using (bubble_id in (select venue from public.events where bubble_id in (select caller.events())));
create policy "schedulers add events" on public.events for insert to authenticated
  with check ((select (caller.person()).p_scheduling));
create policy "schedulers remove events" on public.events for delete to authenticated
  using ((select (caller.person()).p_scheduling));
revoke update on public.events from anon, authenticated;

-- Treatment tents and aid stations of an event.
create table public.medical_facilities (
  id uuid primary key default gen_random_uuid(),
  bubble_id text not null unique,
  facility_name text,
  event text references public.events (bubble_id) on update cascade on delete cascade,
  incident_location text,
  level text,
  status text,
  created_by text,
  created_date timestamptz default now(),
  modified_date timestamptz default now(),
  constraint "a facility is short" check (length(concat(facility_name, incident_location, level, status)) <= 1000)
);
create index on public.medical_facilities (event);

create function caller.runs_events() returns boolean language sql stable set search_path = '' as $$
  select p_scheduling or p_event_ops or user_level >= 3 from caller.person()
$$;

alter table public.medical_facilities enable row level security;
create policy "staff see facilities, clients where they work" on public.medical_facilities for select to authenticated
  using ((select caller.is_staff()) or event in (select caller.events()));
create policy "event staff set facilities up" on public.medical_facilities for insert to authenticated
  with check ((select caller.runs_events()));
create policy "event staff change facilities" on public.medical_facilities for update to authenticated
  using ((select caller.runs_events()));
create policy "event staff take facilities down" on public.medical_facilities for delete to authenticated
  using ((select caller.runs_events()));
