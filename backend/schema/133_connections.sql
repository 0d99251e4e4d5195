-- Who may begin a conversation with whom. Two people below level 3 must have met in person: one scans the other's card, or
-- types its number. But people can also allow anybody to write to them.

create table chat.connections (
  user_id uuid not null references public.chat_users on delete cascade,
  other_id uuid not null references public.chat_users on delete cascade,
  method text not null check (method in ('qr_scan', 'manual_id')),
  created_at timestamptz not null default now(),
  primary key (user_id, other_id)
);
create index on chat.connections (other_id);

-- Staff find everybody who is active, clients only the people whom they know.
create function chat.can_find(other uuid) returns boolean
language sql stable set search_path = '' as $$
  select other <> caller.account() and exists (select from public.chat_users where id = other and not disabled)
    and (caller.is_staff() or other in (select auth_user_id from caller.contacts()))
$$;

-- The number on a person's card is their legacy id. People without one have no card to scan, so no meeting is asked for.
create function chat.may_write_first(other uuid) returns boolean
language sql stable set search_path = '' as $$
  select exists (
    select from staff.people p
    where p.auth_user_id in (caller.account(), other) and (p.user_level >= 3 or coalesce(p.bubble_user_id, '') = '')
  ) or exists (
    select from staff.people p
    where p.auth_user_id = other and p.notification_prefs ->> 'allow_unsolicited_dms' = 'on'
  ) or exists (
    select from chat.connections
    where user_id = caller.account() and other_id = other or user_id = other and other_id = caller.account()
  )
$$;

create function public.create_connection(p_other_user_id uuid, p_method text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(chat.can_find(p_other_user_id));
  insert into chat.connections (user_id, other_id, method) values (caller.account(), p_other_user_id, p_method)
  on conflict do nothing;
end $$;

create table legacy.connection_requests (
  from_user text not null,
  to_user text not null,
  created_at timestamptz not null default now(),
  primary key (from_user, to_user)
);

-- Asks somebody to connect. If they have asked before, the connection is accepted. Returns no row if they aren't active. A
-- request that is repeated within ten minutes, as after a lost answer, isn't news.
create function legacy.request_connection(asking text, asked text)
returns table (from_name text, is_accepted boolean, is_news boolean)
language plpgsql security definer set search_path = '' as $$
declare
  me staff.people := (select p from staff.people p where bubble_user_id = asking and not disabled);
  other staff.people := (select p from staff.people p where bubble_user_id = asked and not disabled);
begin
  perform caller.must(me.user_level > 1);
  if other.id is null or me.id = other.id then return; end if;
  insert into legacy.connection_requests as request (from_user, to_user) values (asking, asked)
  on conflict (from_user, to_user) do update set created_at = now()
  where request.created_at < now() - interval '10 minutes';
  is_news := found;
  from_name := me.full_name;
  is_accepted := exists (select from legacy.connection_requests where from_user = asked and to_user = asking);
  if is_accepted then
    insert into chat.connections (user_id, other_id, method)
    select me.auth_user_id, other.auth_user_id, 'qr_scan'
    where me.auth_user_id is not null and other.auth_user_id is not null
    on conflict do nothing;
  end if;
  return next;
end $$;
revoke execute on function legacy.request_connection from public;
grant execute on function legacy.request_connection to service_role;
