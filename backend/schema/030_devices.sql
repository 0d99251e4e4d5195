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
-- A deactivated person can still remove their phone from the list.
create policy "own devices" on public.device_tokens to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select caller.account()));

-- A phone belongs to the account that signed in on it last. Earlier accounts lose it, since they may have signed out without
-- a network. The phone may also ask without a session, for somebody who has just signed out: only the phone knows its whole
-- push token.
create function public.release_push_token(p_expo_push_token text, p_user_id uuid default null) returns void
language sql security definer set search_path = '' as $$
  delete from public.device_tokens
  where expo_push_token = p_expo_push_token
    and case when p_user_id is null then user_id is distinct from auth.uid() else user_id = p_user_id end
$$;

-- The database sends pushes itself where nobody's phone asks a server function to do so. The hosted service has an extension
-- for such web requests.
do $$ begin
  if exists (select from pg_available_extensions where name = 'pg_net') then
    create extension if not exists pg_net with schema extensions;
  end if;
end $$;

create schema phones;

grant usage on schema phones to service_role;

-- The push tokens of these people's phones. Deactivated people get no pushes, though their phones may still be listed.
create function phones.of(people uuid[]) returns setof text
language sql stable security definer set search_path = '' as $$
  select distinct t.expo_push_token from public.device_tokens t
  where t.user_id = any (people)
    and not exists (select from staff.people p where p.auth_user_id = t.user_id and p.disabled)
$$;

-- The pushes of the last half hour. The service for web requests may count from 1 again after a crash, so a request's id isn't
-- unique.
create table phones.sent (
  request bigint not null,
  message jsonb not null,
  sent_at timestamptz not null default now()
);
create index on phones.sent (request);

-- Hands a push to the push service after the commit, and returns the request's id. The push service can be slow: if nobody
-- waited for its answer, a push that it has passed on would be sent again.
create function phones.post(message jsonb) returns bigint language sql set search_path = '' as $$
  select net.http_post('https://exp.host/--/api/v2/push/send', message, timeout_milliseconds => 15000)
$$;

-- Shortens a text for a push.
create function phones.cut(words text) returns text language sql immutable set search_path = '' as $$
  select case when length(words) > 300 then left(words, 300) || '…' else words end
$$;

-- Sends a push to these people's phones once the transaction has been committed. The channel is one that the app has made on
-- the phone. The app clears old notices, but none for `dispatch`: it knows them by their titles, which `devicePush.ts` lists.
-- If the push can't be sent, the change that it reports is stored all the same. Pushes of dispatch expire after half an hour;
-- all others wait for the phone. For a phone without a network, Firebase keeps only the last push of each `collapseId`, so a
-- call isn't lost to a message. The push service refuses pushes of more than 4 KB, so they get only the beginning of a long
-- text.
create function phones.ring(people uuid[], channel text, title text, body text, data jsonb) returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into phones.sent (request, message)
  select phones.post(message), message from (
    select jsonb_build_object('to', address, 'title', title, 'body', phones.cut(body), 'data', data
        || case when data ? 'messageText' then jsonb_build_object('messageText', phones.cut(data ->> 'messageText')) else '{}' end,
      'channelId', channel, 'priority', 'high')
      || case channel when 'dispatch' then '{"ttl": 1800, "collapseId": "dispatch"}' else '{}' end::jsonb as message
    from phones.of(people) address
  ) pushes;
exception when others then
  raise warning 'No phone was called: %', sqlerrm;
end $$;

-- Heeds what the push service has answered. It names phones from which the app was removed: they are rung no more, unless they
-- have registered since. Pushes that it couldn't take are sent again, until half an hour after the first try. A push without an
-- answer may still be under way.
create function phones.heed_answers() returns void language sql security definer set search_path = '' as $$
  delete from phones.sent where sent_at < now() - interval '30 minutes';
  delete from public.device_tokens device using phones.sent, net._http_response answer
  where answer.id = request and answer.created >= sent_at and content like '%"DeviceNotRegistered"%'
    and expo_push_token = message ->> 'to' and device.created_at < answer.created;
  with refused as (
    delete from phones.sent using net._http_response answer
    where answer.id = request and answer.created >= sent_at
      and (status_code is null or status_code = 429 or status_code >= 500)
    returning message, sent_at
  )
  insert into phones.sent (request, message, sent_at) select phones.post(message), message, sent_at from refused
$$;
