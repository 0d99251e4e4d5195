-- Clients' requests, as the office works on them: who asks, for which days, and what has been done about it.

create table public.rs_sessions (
  id uuid primary key default gen_random_uuid(),
  project_name text,
  project_type text,
  state text,
  venue text,
  company text,
  contact_name text,
  contact_email text,
  contact_phone text,
  notes text,
  status text not null default 'new',
  raw_bubble_data jsonb not null default '{}',
  created_at timestamptz not null default now(),
  constraint "a request is a request" check (length(concat(project_name, project_type, state, company, venue, contact_name,
    contact_email, contact_phone, notes, raw_bubble_data)) <= 50000)
);

create table public.project_notes (
  id uuid primary key default gen_random_uuid(),
  project_id uuid not null references public.projects on delete cascade,
  author_name text,
  author_id text,
  author_photo text,
  note_text text not null check (length(trim(note_text)) between 1 and 10000),
  note_type text not null default 'manual' check (note_type in ('manual', 'system', 'status_change')),
  created_at timestamptz not null default clock_timestamp()
);
create index on public.project_notes (project_id, created_at desc);

create function caller.runs_hub() returns boolean language sql stable set search_path = '' as $$
  select coalesce((caller.person()).p_full_hub, false)
$$;

alter table public.rs_sessions enable row level security;
create policy "the project office" on public.rs_sessions for select to authenticated using ((select caller.runs_hub()));
revoke insert, update, delete, truncate on public.rs_sessions from anon, authenticated;

alter table public.project_notes enable row level security;
create policy "the project office" on public.project_notes to authenticated
  using ((select caller.runs_hub())) with check ((select caller.runs_hub()));
revoke insert, update, delete, truncate on public.project_notes from anon, authenticated;
grant insert (id, project_id, author_name, author_id, author_photo, note_text, note_type) on public.project_notes
  to authenticated;

drop policy "the project office files projects" on public.projects;
drop policy "the project office keeps projects" on public.projects;
create policy "the project office keeps projects" on public.projects for update to authenticated
  using ((select caller.runs_hub()));
revoke insert, update, delete, truncate on public.projects from anon, authenticated;
grant update (project_status, payment_status, include_lgbtq, include_hydration, updated_at) on public.projects
  to authenticated;

-- Notes are signed with their writer's name. No two notes of a project have the same time, as lists sort them by it.
create function scheduling.sign_note() returns trigger language plpgsql security definer set search_path = '' as $$
declare me staff.people := caller.person();
begin
  if new.note_type = 'status_change' and me.id is not null and pg_trigger_depth() < 2 then
    -- The server itself notes a change of status. A phone's own note could come after that of the next change.
    return null;
  end if;
  perform from public.projects where id = new.project_id for no key update;
  new.created_at := greatest(clock_timestamp(), (
    select max(created_at) + interval '1 microsecond' from public.project_notes where project_id = new.project_id
  ));
  if new.note_type <> 'manual' then
    new.author_name := 'System';
    new.author_id := 'system';
  elsif me.id is not null then
    new.author_name := me.full_name;
    new.author_id := coalesce(me.bubble_user_id, me.auth_user_id::text);
    new.author_photo := me.avatar_url;
  end if;
  return new;
end $$;
create trigger sign_note before insert on public.project_notes for each row execute function scheduling.sign_note();

create function scheduling.note_status() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  insert into public.project_notes (project_id, note_text, note_type)
  select new.id, format('%s status changed to "%s"', name, after), 'status_change'
  from (values ('Project', old.project_status, new.project_status), ('Payment', old.payment_status, new.payment_status))
    status (name, before, after)
  where after is distinct from before;
  return null;
end $$;
create trigger note_status after update of project_status, payment_status on public.projects for each row
  execute function scheduling.note_status();

drop policy "the project office books days" on public.rs_dates;
drop policy "the project office books services" on public.rs_services;
revoke insert on public.rs_dates, public.rs_services from anon, authenticated;

create sequence legacy.project_numbers start 1001;
create function legacy.next_project_number(asking text) returns integer
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(exists (
    select from staff.people p where bubble_user_id = asking and p_full_hub and not staff.is_gone(p)
  ));
  return nextval('legacy.project_numbers');
end $$;
revoke execute on function legacy.next_project_number from public;
grant execute on function legacy.next_project_number to service_role;

-- For firms without the older back end, which otherwise hands out the numbers.
create function public.next_project_number() returns integer language sql security definer set search_path = '' as $$
  select legacy.next_project_number((caller.person()).bubble_user_id)
$$;

create function scheduling.is_listed(p public.projects) returns boolean language sql immutable set search_path = '' as $$
  select coalesce(p.project_number::text, p.source_session_id::text, p.project_name, p.client_name, p.venue_name) is not null
$$;

-- A page of the hub's projects, the newest first. The first page also has the number of projects of each status. Without any
-- project, it is a single row with only these numbers.
create function public.project_hub(
  p_search text default null, p_status text default null, p_limit integer default 20,
  p_created_at timestamptz default null, p_id uuid default null
) returns table (id uuid, project_number integer, project_name text, client_name text, state_abbr text, venue_name text,
  event_type text, project_status text, payment_status text, created_at timestamptz, starts date, ends date, counts jsonb)
language sql stable security definer set search_path = '' as $$
  with page as (
    select p.* from public.projects p
    where caller.runs_hub() and scheduling.is_listed(p)
      and (p_status is null or case p_status when 'Confirmed' then lower(p.project_status) in ('confirmed', 'published')
        else lower(p.project_status) = lower(p_status) end)
      -- People look for a project by 1042, #1042 or NY-1042.
      and (coalesce(trim(p_search), '') = '' or case when trim(p_search) ~* '^(#|[a-z]{2}-)?\d{1,9}$'
        then p.project_number = substring(p_search from '\d+')::integer
          and (p_search !~ '-' or upper(left(trim(p_search), 2)) = p.state_abbr)
        else concat_ws(' ', p.project_name, p.client_name)
          ilike '%' || replace(replace(replace(trim(p_search), '\', '\\'), '%', '\%'), '_', '\_') || '%' end)
      and (p_id is null or (p.created_at, p.id) < (p_created_at, p_id))
    order by p.created_at desc, p.id desc limit least(p_limit, 100)
  ), figures as (
    select jsonb_build_object('all', count(*), 'new', count(*) filter (where lower(project_status) = 'new'),
      'inProgress', count(*) filter (where lower(project_status) = 'in progress'),
      'confirmed', count(*) filter (where lower(project_status) in ('confirmed', 'published')),
      'covered', count(*) filter (where lower(project_status) = 'covered')) as counts
    from public.projects p where caller.runs_hub() and scheduling.is_listed(p) and p_id is null
  )
  select page.id, page.project_number, page.project_name, page.client_name, page.state_abbr,
    coalesce(page.venue_name, page.venue_address), page.event_type, page.project_status, page.payment_status,
    page.created_at, days.starts, days.ends, case when p_id is null then figures.counts end
  from figures left join page on true
  left join lateral (
    select min(d.date::date) as starts, max(d.date::date) as ends from public.rs_dates d
    where d.session_id = page.source_session_id
  ) days on true
  order by page.created_at desc, page.id desc
$$;

-- Files a client's request with its days and services, all of it or nothing. If it is sent again with the same id, the
-- stored one stays.
create function public.file_project_request(p_id uuid, p_request jsonb, p_project_number integer default null)
returns uuid language plpgsql security definer set search_path = '' as $$
declare
  day jsonb;
  day_id uuid;
begin
  perform caller.must(caller.runs_hub());
  -- An earlier try to file the same request may still be running.
  perform pg_advisory_xact_lock(hashtextextended(p_id::text, 0));
  if exists (select from public.projects where id = p_id) then
    -- The older back end may have given the project its number only after the first try.
    update public.projects set project_number = p_project_number where id = p_id and project_number is null
      and not exists (select from public.projects where project_number = p_project_number);
    return p_id;
  elsif coalesce(trim(p_request ->> 'projectName'), '') = '' then
    raise exception 'Please enter a project name.';
  end if;
  insert into public.projects (id, project_name, client_name, state_abbr, venue_name, venue_address, event_type,
    guest_count, project_status, project_number, source_session_id)
  values (p_id, p_request ->> 'projectName', nullif(p_request ->> 'company', ''), nullif(p_request ->> 'stateCode', ''),
    nullif(p_request ->> 'venueName', ''), nullif(p_request ->> 'venueAddress', ''), nullif(p_request ->> 'projectType', ''),
    substring(replace(p_request ->> 'expectedAttendance', ',', '') from '^\d{1,9}$')::integer, 'New',
    -- A number that another project has must not keep the request from being filed.
    (select p_project_number where not exists (select from public.projects where project_number = p_project_number)), p_id);
  insert into public.rs_sessions (id, project_name, project_type, state, venue, company, contact_name,
    contact_email, contact_phone, notes, raw_bubble_data)
  values (p_id, p_request ->> 'projectName', p_request ->> 'projectType', p_request ->> 'stateCode',
    p_request ->> 'venueName', p_request ->> 'company', p_request ->> 'requesterName', p_request ->> 'requesterEmail',
    p_request ->> 'requesterPhone', p_request ->> 'notes', jsonb_build_object('venue_address', p_request -> 'venueAddress',
      'expected_attendance', p_request -> 'expectedAttendance', 'on_site_contact', p_request -> 'onSiteContactName',
      'on_site_phone', p_request -> 'onSiteContactPhone', 'billing_name', p_request -> 'billingName',
      'billing_phone', p_request -> 'billingPhone', 'billing_email', p_request -> 'billingEmail',
      'billing_address', p_request -> 'billingAddress'));
  for day in select * from jsonb_array_elements(p_request -> 'dates') loop
    insert into public.rs_dates (session_id, date, start_time, end_time)
    values (p_id, (day ->> 'date')::date, day ->> 'startTime', day ->> 'endTime')
    returning id into day_id;
    insert into public.rs_services (date_id, session_id, service_name, quantity)
    select day_id, p_id, service ->> 'serviceName', (service ->> 'quantity')::integer
    from jsonb_array_elements(day -> 'services') service where (service ->> 'quantity')::integer > 0;
  end loop;
  insert into public.project_notes (project_id, note_text, note_type)
  values (p_id, 'Project created from Sentrova', 'system');
  return p_id;
end $$;

alter publication supabase_realtime add table public.projects, public.project_notes;
