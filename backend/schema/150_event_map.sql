-- What crews and dispatchers find on the map of an event.

-- Posts, tents and other named points.
create table public.incident_locations (
  id uuid primary key default gen_random_uuid(),
  bubble_id text not null unique default gen_random_uuid()::text,
  event text references public.events (bubble_id) on update cascade on delete cascade,
  name text,
  lat double precision check (lat between -90 and 90),
  lng double precision check (lng between -180 and 180),
  -- 'staging' for the posts of units; 'reference' for what only helps to describe a place.
  location_type text,
  location_subtype text,
  zone_grid text,
  description text,
  fill_color text,
  stroke_color text,
  -- The treatment facility that the point stands for.
  linked_medical_facility text references public.medical_facilities (bubble_id) on update cascade on delete cascade,
  sync_source text,
  created_date timestamptz not null default now(),
  modified_date timestamptz not null default now(),
  constraint "a place is short" check (length(concat(name, location_type, location_subtype, zone_grid, description,
    fill_color, stroke_color)) <= 20000)
);
create index on public.incident_locations (event, name);
create index on public.incident_locations (linked_medical_facility);

-- Areas, lines and points that are drawn on the event's map.
create table public.cad_reference_locations (
  id uuid primary key default gen_random_uuid(),
  event_id text references public.events (bubble_id) on update cascade on delete cascade,
  name text,
  location_subtype text,
  geometry_type text check (geometry_type in ('Polygon', 'LineString', 'Point')),
  -- A list of positions, each a pair of longitude and latitude.
  coordinates jsonb not null default '[]' check (
    jsonb_typeof(coordinates) = 'array' and jsonb_array_length(coordinates) = jsonb_array_length(jsonb_path_query_array(
      coordinates, 'strict $[*] ? (@.type() == "array" && @.size() >= 2
        && @[0] >= -180 && @[0] <= 180 && @[1] >= -90 && @[1] <= 90)'
    ))
  ),
  fill_color text,
  fill_opacity double precision,
  stroke_color text,
  stroke_width double precision,
  stroke_dash text,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  constraint "an area's texts are short" check (length(concat(name, location_subtype, fill_color, stroke_color,
    stroke_dash)) <= 20000)
);
create index on public.cad_reference_locations (event_id);

create function caller.draws_maps() returns boolean language sql stable set search_path = '' as $$
  select p_dispatch_console or caller.runs_events() from caller.person()
$$;

alter table public.incident_locations enable row level security;
create policy "staff see places, clients where they work" on public.incident_locations for select to authenticated
  using ((select caller.is_staff()) or event in (select caller.events()));
create policy "dispatch and event staff keep places" on public.incident_locations for all to authenticated
  using ((select caller.draws_maps()));

alter table public.cad_reference_locations enable row level security;
create policy "staff see areas, clients where they work" on public.cad_reference_locations for select to authenticated
  using ((select caller.is_staff()) or event_id in (select caller.events()));
create policy "dispatch and event staff keep areas" on public.cad_reference_locations for all to authenticated
  using ((select caller.draws_maps()));

alter publication supabase_realtime add table public.incident_locations, public.cad_reference_locations;
alter table public.incident_locations replica identity full;
