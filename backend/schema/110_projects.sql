-- Projects: what clients have asked the firm to cover.

create table public.projects (
  id uuid primary key default gen_random_uuid(),
  bubble_id text unique,
  project_number integer unique,
  project_name text,
  client_name text,
  state_abbr text,
  venue_name text,
  venue_address text,
  event_type text,
  guest_count integer,
  project_status text default 'New',
  -- How far the office has come with the project.
  hub_status text,
  payment_status text,
  include_lgbtq boolean,
  include_hydration boolean,
  source_session_id uuid,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  -- Lists load many projects at once, so each must be short.
  constraint "a project is short" check (length(concat(project_name, client_name, state_abbr, venue_name, venue_address,
    event_type, project_status, payment_status)) <= 10000)
);
create index on public.projects using gin (project_name extensions.gin_trgm_ops, client_name extensions.gin_trgm_ops);
create index on public.projects (source_session_id);

alter table public.projects enable row level security;
create policy "staff see projects" on public.projects for select to authenticated using ((select caller.is_staff()));
create policy "the project office files projects" on public.projects for insert to authenticated
  with check ((select (caller.person()).p_project_hub_access));
create policy "the project office keeps projects" on public.projects for update to authenticated
  using ((select (caller.person()).p_project_hub_access));

create view public.projects_view with (security_invoker) as
select id, bubble_id, project_number, project_name, client_name, state_abbr, venue_name, venue_address, event_type,
  guest_count, project_status, payment_status, include_lgbtq, include_hydration, source_session_id, created_at
from public.projects;
revoke insert, update, delete on public.projects_view from authenticated;

alter table public.events add foreign key (project_id) references public.projects (id) on delete set null;
