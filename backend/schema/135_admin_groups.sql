-- The office teams of texting and calling. Their switches decide what a team's members take part in.

create table public.admin_groups (
  id uuid primary key default gen_random_uuid(),
  bubble_group_id text,
  name text not null,
  slug text not null unique,
  description text,
  sms_active boolean not null default false,
  calls_active boolean not null default false,
  briefing_active boolean not null default false,
  escalation_active boolean not null default false,
  created_at timestamptz not null default now()
);

create table public.admin_group_members (
  group_id uuid not null references public.admin_groups on delete cascade,
  user_id uuid not null references public.chat_users on delete cascade,
  role text not null default 'member' check (role in ('admin', 'member', 'moderator')),
  created_at timestamptz not null default now(),
  primary key (group_id, user_id)
);
create index on public.admin_group_members (user_id);

alter table public.admin_groups enable row level security;
create policy "staff see groups" on public.admin_groups for select to authenticated using ((select caller.is_staff()));
alter table public.admin_group_members enable row level security;
create policy "staff see who is in a group" on public.admin_group_members for select to authenticated using ((select caller.is_staff()));
revoke insert, update, delete, truncate on public.admin_groups, public.admin_group_members from anon, authenticated;
