-- The office's teams for texts and calls.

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
  google_chat_space_id text,
  created_at timestamptz not null default now(),
  constraint "a team has a name" check (trim(name) <> '' and trim(slug) <> ''),
  constraint "a team is described briefly" check (
    length(concat(bubble_group_id, name, slug, description, google_chat_space_id)) <= 5000
  )
);

create table public.admin_group_members (
  group_id uuid not null references public.admin_groups on delete cascade,
  user_id uuid not null references public.chat_users on delete cascade,
  role text not null default 'member' check (role in ('admin', 'member', 'moderator')),
  created_at timestamptz not null default now(),
  primary key (group_id, user_id)
);
create index on public.admin_group_members (user_id);

-- Executives look after all teams, and open channels and groups. So do the admins of a team that texts.
create function caller.manages_groups() returns boolean
language sql stable security definer set search_path = '' as $$
  select caller.is_staff() and ((caller.person()).user_level >= 7 or exists (
    select from public.admin_group_members m join public.admin_groups g on g.id = m.group_id
    where m.user_id = caller.account() and m.role = 'admin' and g.sms_active
  ))
$$;

alter table public.admin_groups enable row level security;
create policy "staff see groups" on public.admin_groups for select to authenticated using ((select caller.is_staff()));
create policy "managers add groups" on public.admin_groups for insert to authenticated with check ((select caller.manages_groups()));
create policy "managers change groups" on public.admin_groups for update to authenticated
  using ((select caller.is_staff())) with check ((select caller.manages_groups()));
create policy "managers remove groups" on public.admin_groups for delete to authenticated using ((select caller.manages_groups()));
alter table public.admin_group_members enable row level security;
create policy "staff see who is in a group" on public.admin_group_members for select to authenticated using ((select caller.is_staff()));
create policy "managers add members" on public.admin_group_members for insert to authenticated with check ((select caller.manages_groups()));
create policy "managers change members" on public.admin_group_members for update to authenticated
  using ((select caller.is_staff())) with check ((select caller.manages_groups()));
create policy "managers remove members" on public.admin_group_members for delete to authenticated using ((select caller.manages_groups()));

-- Phones learn at once when their user's teams change: these decide whose texts they show.
create function staff.tell_of_teams() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  changed constant jsonb := to_jsonb(coalesce(new, old));
begin
  insert into public.access_changes
  select id from auth.users where id = (changed ->> 'user_id')::uuid or id in (
    select user_id from public.admin_group_members where group_id = (changed ->> 'id')::uuid
  )
  on conflict (account) do update set changed_at = now();
  return null;
end $$;
create trigger tell_of_teams after insert or update or delete on public.admin_group_members
  for each row execute function staff.tell_of_teams();
create trigger tell_of_teams after update of sms_active on public.admin_groups
  for each row execute function staff.tell_of_teams();
