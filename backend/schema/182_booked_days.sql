-- What a client has booked with a request: days, and what is wanted on each.

create table public.rs_dates (
  id uuid primary key default gen_random_uuid(),
  bubble_id text unique,
  session_id uuid not null,
  date date not null constraint "phones can read it" check (date between '1900-01-01' and '2199-12-31'),
  -- The local time at the venue, such as 19:00.
  start_time text check (length(start_time) <= 40),
  end_time text check (length(end_time) <= 40),
  selected_services text[],
  created_at timestamptz not null default now()
);
create index on public.rs_dates (session_id, date);
create index on public.rs_dates (date);

create table public.rs_services (
  id uuid primary key default gen_random_uuid(),
  bubble_id text unique,
  date_id uuid not null references public.rs_dates on delete cascade,
  session_id uuid not null,
  service_name text not null check (length(service_name) <= 200),
  -- How many of this service the client has booked. For most services, the event wizard proposes as many shifts.
  quantity integer check (quantity <= 1000),
  created_at timestamptz not null default now()
);
create index on public.rs_services (date_id);

alter table public.rs_dates enable row level security;
create policy "staff see booked days" on public.rs_dates for select to authenticated using ((select caller.is_staff()));
create policy "the project office books days" on public.rs_dates for insert to authenticated
  with check ((select (caller.person()).p_project_hub_access));
revoke update, delete, truncate on public.rs_dates from anon, authenticated;

alter table public.rs_services enable row level security;
create policy "staff see booked services" on public.rs_services for select to authenticated
  using ((select caller.is_staff()));
create policy "the project office books services" on public.rs_services for insert to authenticated
  with check ((select (caller.person()).p_project_hub_access));
revoke update, delete, truncate on public.rs_services from anon, authenticated;

-- Clients' projects with days still ahead, by a whole project number or a part of the name. A day counts until it is over
-- everywhere in the country.
create function public.upcoming_projects(
  p_search text default null, p_state text default null, p_order text default 'date', p_limit integer default 40
)
returns table (project_id text, project_number integer, project_name text, client_name text, state_abbr text,
  venue_name text, venue_address text, project_status text, session_id uuid, first_day date, last_day date)
language sql stable set search_path = '' as $$
  with ahead as (
    select session_id, min(date) as first_day, max(date) as last_day from public.rs_dates
    where date >= (now() at time zone 'Pacific/Honolulu')::date group by session_id
  )
  select coalesce(p.bubble_id, p.id::text), p.project_number, p.project_name, p.client_name, p.state_abbr, p.venue_name,
    p.venue_address, p.project_status, ahead.session_id, ahead.first_day, ahead.last_day
  from public.projects p join ahead on ahead.session_id = p.source_session_id
  where (p_state is null or p.state_abbr = p_state) and case
    when coalesce(p_search, '') = '' then true
    when p_search ~ '^[1-9][0-9]{0,8}$' then p.project_number = p_search::integer
    else p.project_name ilike '%' || regexp_replace(p_search, '([\\%_])', '\\\1', 'g') || '%'
  end
  order by case when p_order = 'project_number' then p.project_number end desc nulls last, ahead.first_day, p.project_number
  limit least(p_limit, 1000)
$$;
