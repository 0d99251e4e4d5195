-- Where a person's pushes go: the phones on which they are signed in.

create table public.device_tokens (
  user_id uuid not null references auth.users on delete cascade,
  expo_push_token text not null,
  platform text not null,
  bubble_user_id text,
  created_at timestamptz not null default now(),
  primary key (user_id, expo_push_token)
);
alter table public.device_tokens enable row level security;
-- Somebody who was deactivated can still take their phone off.
create policy "own devices" on public.device_tokens to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select caller.account()));

-- A phone belongs to whoever signed in on it last: it leaves those before, who may have had no network to sign out. It
-- also asks without a session, for the person who has just ended theirs. Only the phone knows its whole token.
create function public.release_push_token(p_expo_push_token text, p_user_id uuid default null) returns void
language sql security definer set search_path = '' as $$
  delete from public.device_tokens
  where expo_push_token = p_expo_push_token
    and case when p_user_id is null then user_id is distinct from auth.uid() else user_id = p_user_id end
$$;

-- The database calls phones itself where nobody's phone asks a server function to do so. The hosted service has an
-- extension that sends its requests.
do $$ begin
  if exists (select from pg_available_extensions where name = 'pg_net') then
    create extension if not exists pg_net with schema extensions;
  end if;
end $$;

create schema phones;

grant usage on schema phones to service_role;

-- Whoever was deactivated reads nothing more, though their phone may still be here.
create function phones.of(people uuid[]) returns setof text
language sql stable security definer set search_path = '' as $$
  select distinct t.expo_push_token from public.device_tokens t
  where t.user_id = any (people)
    and not exists (select from staff.people p where p.auth_user_id = t.user_id and p.disabled)
$$;

-- Leaves once the transaction has ended well. The channel is one that the app has made on its phone. What the phones ring
-- for happens even if they can't be reached. What dispatch sends is stale after half an hour; everything else waits for the
-- phone.
create function phones.ring(people uuid[], channel text, title text, body text, data jsonb) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform net.http_post('https://exp.host/--/api/v2/push/send', jsonb_build_object('to', address, 'title', title,
    'body', body, 'data', data, 'channelId', channel, 'priority', 'high')
    || case channel when 'dispatch' then '{"ttl": 1800}' else '{}' end::jsonb)
  from phones.of(people) address;
exception when others then
  raise warning 'No phone was called: %', sqlerrm;
end $$;
