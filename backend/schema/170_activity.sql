-- What people and the system did, in the order in which it happened.

create schema activity;

create table public.activity_events (
  id uuid primary key default gen_random_uuid(),
  occurred_at timestamptz not null default clock_timestamp(),
  -- The same for all events that one action brought about.
  trace_id uuid not null default md5(pg_current_xact_id()::text)::uuid,
  -- The event that led to this one. See `activity.start`.
  parent_event_id uuid default nullif(current_setting('activity.parent', true), '')::uuid
    references public.activity_events on delete set null,
  kind text not null default 'rpc_action',
  action text not null,
  severity text not null default 'info' check (severity in ('debug', 'info', 'warn', 'error')),
  actor_type text not null default 'user',
  actor_id uuid references staff.people on delete set null,
  -- The person whom the event concerns, if that isn't the actor: for example, the bidder whom a scheduler chose.
  subject_id uuid references staff.people on delete set null,
  client text,
  entity_type text,
  entity_id text,
  summary text,
  correlation_keys jsonb,
  details jsonb
);
create index on public.activity_events (entity_type, entity_id, occurred_at desc);
create index on public.activity_events (occurred_at desc);

alter table public.activity_events enable row level security;
create policy "schedulers follow shifts, executives everything" on public.activity_events for select to authenticated using (
  entity_type = 'shift' and (select (caller.person()).p_scheduling) or (select (caller.person()).user_level) >= 7
);
revoke insert, update, delete, truncate on public.activity_events from anon, authenticated;

-- The person who acts: the caller, or the person for whom a server function acts. Null for the system.
create function activity.actor() returns uuid
language sql stable set search_path = '' as $$
  select coalesce((caller.person()).id, nullif(current_setting('activity.actor', true), '')::uuid)
$$;

-- Records what somebody does. All further events of the transaction belong to this one.
create function activity.start(
  kind text, action text, summary text default null, entity_type text default null, entity_id text default null,
  subject uuid default null, details jsonb default null, actor uuid default activity.actor()
) returns uuid
language sql security definer set search_path = '' as $$
  with event as (
    insert into public.activity_events (kind, action, summary, entity_type, entity_id, subject_id, details, actor_type,
      actor_id)
    values (kind, action, summary, entity_type, entity_id, subject, details,
      case when actor is null then 'system' else 'user' end, actor)
    returning id
  )
  select set_config('activity.parent', id::text, true)::uuid from event
$$;
grant usage on schema activity to service_role;

-- Adds a line to a shift's history.
create function activity.on_shift(
  shift_bubble_id text, action text, subject uuid default null, details jsonb default null,
  actor uuid default activity.actor()
) returns void
language sql set search_path = '' as $$
  insert into public.activity_events (action, entity_type, entity_id, actor_type, actor_id, subject_id, details)
  values (action, 'shift', shift_bubble_id, case when actor is null then 'system' else 'user' end, actor,
    nullif(subject, actor), details)
$$;

alter publication supabase_realtime add table public.activity_events;
