-- People's own to-do lists.

create table public.task_lists (
  id uuid primary key default gen_random_uuid(),
  -- Each account has one list.
  owner uuid not null unique references auth.users on delete cascade,
  created_at timestamptz not null default now()
);
alter table public.task_lists enable row level security;
create policy "own list" on public.task_lists for select to authenticated using (owner = (select caller.account()));
revoke insert, update, delete, truncate on public.task_lists from anon, authenticated;

create table public.tasks (
  id uuid primary key default gen_random_uuid(),
  list_id uuid not null references public.task_lists on delete cascade,
  title text not null check (trim(title) <> '' and length(title) <= 1000),
  notes text check (length(notes) <= 20000),
  -- Noon in UTC on the day when the task is due: nearly everywhere on Earth that is the same day.
  due_date timestamptz check (isfinite(due_date)),
  status text not null default 'open' check (status in ('open', 'done')),
  completed_at timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index on public.tasks (list_id, completed_at desc nulls last, created_at desc);
alter table public.tasks enable row level security;
create policy "own tasks" on public.tasks to authenticated
  using (list_id in (select id from public.task_lists)) with check (list_id in (select id from public.task_lists));
revoke truncate on public.tasks from anon, authenticated;

create function public.ensure_default_task_list() returns uuid
language plpgsql security definer set search_path = '' as $$
declare list uuid;
begin
  perform caller.must(caller.account() is not null);
  insert into public.task_lists (owner) values (caller.account()) on conflict do nothing;
  select id into list from public.task_lists where owner = caller.account();
  return list;
end $$;
