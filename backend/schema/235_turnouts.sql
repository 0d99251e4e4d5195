-- The equipment that crews carry at an event, and who handed it out, took it back and watched.

create schema turnout;

create table public.crew_turnouts (
  id uuid primary key default gen_random_uuid(),
  event_id text not null references public.events (bubble_id) on update cascade,
  -- A legacy user id, like all ids of people in this table.
  provider_id text not null,
  provider_name text,
  radio_number text,
  radio_attachment text check (radio_attachment in ('speaker_mic', 'surveillance_kit', 'none')),
  medical_bag boolean not null default false,
  aed boolean not null default false,
  wheelchair boolean not null default false,
  narcotics_kit boolean not null default false,
  -- When the last narcotics kit was handed out, and who witnessed it.
  narcotics_sign_in timestamptz,
  narcotics_witness_id text,
  narcotics_witness_name text,
  narcotics_witness_signature text,
  -- When the last narcotics kit came back, and who witnessed it.
  narcotics_sign_out timestamptz,
  narcotics_return_witness_id text,
  narcotics_return_witness_name text,
  narcotics_return_witness_signature text,
  vehicle_id text,
  unit_bubble_id text,
  unit_id_searchable text,
  care_level text check (care_level in ('ALS', 'BLS')),
  transport_capability text check (transport_capability in ('supine_capable', 'seated_only')),
  status text not null default 'active' check (status in ('active', 'returned')),
  issued_by text not null,
  issued_by_name text,
  issued_at timestamptz not null default now(),
  returned_at timestamptz,
  returned_by text,
  returned_by_name text,
  updated_at timestamptz not null default now(),
  unique (event_id, provider_id),
  constraint "numbers are short" check (length(concat(radio_number, vehicle_id)) <= 1000)
);

create table public.crew_turnout_logs (
  id uuid primary key default gen_random_uuid(),
  turnout_id uuid not null references public.crew_turnouts (id),
  event_id text not null references public.events (bubble_id) on update cascade,
  provider_id text not null,
  action text not null
    check (action in ('issued', 'modified', 'returned', 'narcotics_signed_in', 'narcotics_signed_out')),
  details text,
  -- For the action "modified": each column with its "old" and "new" value.
  changes jsonb,
  actor_id text not null,
  actor_name text,
  witness_id text,
  witness_name text,
  witness_signature text,
  -- The id of the phone's request, so that a request that is sent again counts once.
  request_id uuid not null,
  logged_at timestamptz not null default dispatch.moment(),
  constraint "a kit changes hands before a witness who signs" check (
    action not in ('narcotics_signed_in', 'narcotics_signed_out') or num_nulls(witness_id, witness_signature) = 0
  )
);
create index on public.crew_turnout_logs (event_id, logged_at desc);
create index on public.crew_turnout_logs (request_id, turnout_id);

-- Only procedures write these tables, so that each step is logged.
alter table public.crew_turnouts enable row level security;
create policy "who runs units sees what crews carry" on public.crew_turnouts for select to authenticated
  using ((select caller.runs_units()));
revoke insert, update, delete, truncate on public.crew_turnouts from anon, authenticated;

alter table public.crew_turnout_logs enable row level security;
create policy "who runs units sees who handed out what" on public.crew_turnout_logs for select to authenticated
  using ((select caller.runs_units()));
revoke insert, update, delete, truncate on public.crew_turnout_logs from anon, authenticated;

alter publication supabase_realtime add table public.crew_turnouts;
