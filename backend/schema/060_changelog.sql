-- The release notes of the app and of the office's web site.

create table public.changelog (
  id uuid primary key default gen_random_uuid(),
  published_at timestamptz not null default now(),
  platform text not null check (platform in ('mobile', 'web', 'both')),
  category text not null,
  title text not null,
  description text not null,
  tags text[],
  version text,
  legacy_id text unique
);
create index on public.changelog (published_at desc);
alter table public.changelog enable row level security;
create policy "everybody reads release notes" on public.changelog for select to authenticated using ((select caller.account()) is not null);
revoke insert, update, delete, truncate on public.changelog from anon, authenticated;
