-- Which screens people open, as their phones report it, and who began to view the app as somebody else.

create table public.client_events (
  id uuid primary key default gen_random_uuid(),
  client text not null,
  event text not null,
  occurred_at timestamptz not null,
  trace_id uuid not null,
  route_pattern text,
  route_name text,
  entity_type text,
  entity_id text,
  correlation_keys jsonb not null default '{}',
  -- The account that sent the event, by its token. An onlooker's events name the administrator, not the person whom they
  -- view the app as.
  auth_user_id uuid references auth.users on delete set null,
  received_at timestamptz not null default now(),
  -- Anybody can send events, so each must be short.
  constraint "an event is short" check (
    length(concat(client, event, route_pattern, route_name, entity_type, entity_id, correlation_keys)) <= 10000
  )
);

-- Only server functions write events, and nobody reads them from the app.
alter table public.client_events enable row level security;
