-- Mails, and texts that nobody waits for, until the server has sent them. No client reaches this schema: it holds links for
-- new passwords.

create schema letters;
grant usage on schema letters to service_role;

create table letters.waiting (
  id bigint generated always as identity primary key,
  kind text not null check (kind in ('mail', 'text')),
  message jsonb not null,
  next_try_at timestamptz not null default now(),
  -- Nobody needs the letter after this time.
  ends_at timestamptz not null
);
grant all on letters.waiting to service_role;

-- For which addresses somebody has asked for a new password within the last minute.
create table letters.password_links (
  email text primary key,
  asked_at timestamptz not null default now()
);
grant all on letters.password_links to service_role;
