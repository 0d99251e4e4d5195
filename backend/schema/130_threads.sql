-- Who talks with whom.

create table public.threads (
  id uuid primary key default gen_random_uuid(),
  name text,
  type text not null check (type in ('dm', 'channel', 'event', 'chart', 'project')),
  icon text,
  chart_id text,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);

create table public.thread_members (
  thread_id uuid not null references public.threads on delete cascade,
  user_id uuid not null references public.chat_users on delete cascade,
  muted boolean not null default false,
  muted_until timestamptz,
  notification_pref text not null default 'default' check (notification_pref in ('default', 'all', 'muted_8h')),
  primary key (thread_id, user_id)
);
create index on public.thread_members (user_id);

create function caller.is_in_thread(p_thread_id uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.thread_members where thread_id = p_thread_id and user_id = auth.uid())
$$;

alter table public.threads enable row level security;
create policy "members see their threads" on public.threads for select to authenticated
  using (caller.is_in_thread(id));
alter table public.thread_members enable row level security;
create policy "members see each other" on public.thread_members for select to authenticated
  using (caller.is_in_thread(thread_id));
revoke insert, update, delete, truncate on public.threads, public.thread_members from anon, authenticated;
