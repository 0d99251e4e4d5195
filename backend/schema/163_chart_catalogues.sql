-- The lists from which people choose in the forms of a chart. The office keeps them; everybody on staff reads them.

create table public.treatment_types (
  id uuid primary key default gen_random_uuid(),
  key text unique,
  name text not null,
  icon text,
  level text check (level in ('BLS', 'ALS')),
  -- What a treatment of this type adds to the chart's notes: "IV {gauge}g{site? in {site}} at {time}".
  smart_expansion text,
  notes_required boolean not null default false,
  sort_order integer not null default 0,
  is_active boolean not null default true
);

create table public.chart_smart_phrases (
  id uuid primary key default gen_random_uuid(),
  trigger text not null,
  label text not null,
  content text not null,
  category text,
  is_shared boolean not null default true
);

create table public.recreational_drugs (
  id uuid primary key default gen_random_uuid(),
  name text not null unique,
  street_names text[],
  category text,
  description text,
  intended_use text,
  critical_interactions text,
  signs_to_watch text,
  onset_duration text,
  suggested_treatments text,
  is_active boolean not null default true
);

create table public.chief_complaints (
  id uuid primary key default gen_random_uuid(),
  label text not null,
  patient_type text not null check (patient_type in ('injured', 'sick')),
  category text not null,
  sort_order integer not null default 0,
  is_active boolean not null default true,
  unique (patient_type, label)
);

create table public.medications (
  id uuid primary key default gen_random_uuid(),
  name text not null,
  type text not null check (type in ('als', 'otc')),
  routes text[],
  dose_range text,
  dose_unit text,
  common_dosages text[],
  notes text,
  is_active boolean not null default true,
  unique (name, type)
);

create table public.fast_track_interventions (
  id uuid primary key default gen_random_uuid(),
  label text not null unique,
  sort_order integer not null default 0,
  is_active boolean not null default true
);

do $$ declare catalogue text; begin
  foreach catalogue in array
    '{treatment_types,chart_smart_phrases,recreational_drugs,chief_complaints,medications,fast_track_interventions}'::text[]
  loop
    execute format($sql$
      alter table public.%1$I enable row level security;
      create policy "staff read it" on public.%1$I for select to authenticated using ((select caller.is_staff()));
      revoke insert, update, delete, truncate on public.%1$I from authenticated;
    $sql$, catalogue);
  end loop;
end $$;

-- The complaints with which patients of this type came most often in the last quarter.
create function public.get_frequent_complaints(p_patient_type text, p_limit integer default 10)
  returns table (complaint text)
language sql stable security definer set search_path = '' as $$
  select chief_complaint from public.charts
  where (select (caller.person()).p_charting) and intake_time > now() - interval '90 days' and is_deleted is not true
    and lower(incident_type) = lower(p_patient_type) and chief_complaint <> ''
  group by chief_complaint order by count(*) desc, chief_complaint limit least(p_limit, 50)
$$;

-- The complaints that the caller has charted last, whatever user id the phone sends.
create function public.get_recent_complaints(p_user_id text, p_limit integer default 4) returns table (complaint text)
language sql stable security definer set search_path = '' as $$
  select chief_complaint from (
    select chief_complaint, intake_time from public.charts
    where created_by = (select (caller.person()).bubble_user_id) and chief_complaint <> ''
    order by intake_time desc nulls last limit 200
  ) mine
  group by chief_complaint order by max(intake_time) desc nulls last limit least(p_limit, 50)
$$;
