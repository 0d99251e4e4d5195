-- What server functions have answered, so that a request that is sent twice acts once.

create schema functions;
grant usage on schema functions to service_role;

create table functions.answered_requests (
  person uuid not null references staff.people (id) on delete cascade,
  function text not null,
  key text not null,
  answer jsonb,
  answered_at timestamptz not null default now(),
  primary key (person, function, key)
);
grant all on functions.answered_requests to service_role;
