-- Texts and calls between the office and phones outside. Each office team has a channel, whose tag is the team's slug. What
-- no team has claimed yet waits in the channel 'pending'.

create schema texting;
grant usage on schema texting to authenticated, service_role;

-- The channels that the caller may read and write: those of their teams that text. Executives have them all.
create function texting.channels() returns setof text
language sql stable security definer set search_path = '' as $$
  select team.slug from public.admin_groups team
  where caller.is_staff() and ((caller.person()).user_level >= 7 or team.sms_active and exists (
    select from public.admin_group_members where group_id = team.id and user_id = caller.account()
  ))
  union all select 'pending' where (caller.person()).user_level >= 7
$$;

create function texting.works(channel_tag text) returns boolean
language sql stable set search_path = '' as $$ select channel_tag in (select texting.channels()) $$;

create table public.communication_logs (
  id uuid primary key default gen_random_uuid(),
  direction text not null check (direction in ('inbound', 'outbound', 'system')),
  -- 'sms', or 'voice' for calls.
  channel text not null default 'sms' check (channel in ('sms', 'voice')),
  from_number text,
  to_number text,
  -- The number of the phone outside.
  phone text generated always as (case direction when 'inbound' then from_number else to_number end) stored,
  twilio_sid text,
  status text,
  duration_seconds integer,
  body text check (length(body) <= 5000),
  recording_url text,
  initiated_by uuid default auth.uid() references auth.users on delete set null,
  related_project_id uuid references public.projects on delete set null,
  channel_tag text,
  -- 'agent' for what the router writes by itself.
  sender_type text not null default 'user' check (sender_type in ('user', 'agent')),
  pending_routing boolean not null default false,
  -- How often the router has put its menu to the sender.
  pending_attempts integer not null default 0,
  -- The team that had this text until the team stopped texting. If nobody has claimed the text by the time the team texts
  -- again, the team gets it back.
  left_team uuid references public.admin_groups on delete set null,
  metadata jsonb,
  -- Whether the router wrote the text, or it was written to the router. Nobody need answer such a text.
  is_routine boolean generated always as (sender_type = 'agent' or coalesce(metadata ? 'routingFlow', false)) stored,
  idempotency_key text,
  created_at timestamptz not null default clock_timestamp(),
  -- When the text was moved here from another channel. It counts as new from then on. Of several texts that are moved
  -- together, only the newest from outside has this time.
  moved_at timestamptz,
  arrived_at timestamptz not null generated always as (coalesce(moved_at, created_at)) stored,
  constraint "a line is short" check (length(concat(from_number, to_number, twilio_sid, status, recording_url,
    channel_tag, idempotency_key, metadata)) <= 10000),
  unique (initiated_by, idempotency_key)
);
create index on public.communication_logs (channel_tag, phone, arrived_at desc)
  where channel = 'sms' and direction <> 'system';
create index on public.communication_logs (channel_tag, arrived_at desc);
create index on public.communication_logs (phone, created_at desc);
create index on public.communication_logs (phone) where pending_routing;

create table public.communication_log_media (
  id uuid primary key default gen_random_uuid(),
  communication_log_id uuid not null references public.communication_logs on delete cascade,
  storage_path text,
  public_url text,
  content_type text,
  file_name text,
  byte_size integer,
  width integer,
  height integer,
  source text not null default 'twilio',
  created_at timestamptz not null default clock_timestamp(),
  constraint "an entry is short" check (length(concat(storage_path, public_url, content_type, file_name, source)) <= 5000)
);
create index on public.communication_log_media (communication_log_id);

alter table public.communication_logs enable row level security;
create policy "the channel's team, and who wrote outside of channels" on public.communication_logs for select
  to authenticated using (
    channel_tag in (select texting.channels())
    or coalesce(channel_tag, 'pending') = 'pending' and initiated_by = (select caller.account())
  );
-- Texts go out through the server. Phones only note what was done with a conversation.
create policy "the team notes what it does" on public.communication_logs for insert to authenticated with check (
  direction = 'system' and channel = 'sms' and sender_type = 'user' and initiated_by = (select caller.account())
  and channel_tag in (select texting.channels())
);
revoke insert, update, delete, truncate on public.communication_logs from anon, authenticated;
grant insert (direction, channel, from_number, to_number, channel_tag, body, initiated_by)
  on public.communication_logs to authenticated;

alter table public.communication_log_media enable row level security;
create policy "whoever sees the text" on public.communication_log_media for select to authenticated
  using (exists (select from public.communication_logs where id = communication_log_id));
revoke insert, update, delete, truncate on public.communication_log_media from anon, authenticated;

-- The telephone service fetches the pictures that go out from here, so their addresses are public.
insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('sms-media', 'sms-media', true, 5242880, '{image/*,video/*,audio/*,application/pdf}');
create policy "who texts adds pictures" on storage.objects for insert to authenticated with check (
  bucket_id = 'sms-media' and (storage.foldername(name))[1] = 'outbound' and exists (select from texting.channels())
);
-- What comes in may show a patient, so it lies with the files of chats, in a folder that has the id of its text as its name.
create policy "whoever sees the text opens its files" on storage.objects for select to authenticated using (
  bucket_id = 'chat-attachments' and exists (
    select from public.communication_logs where id = caller.uuid_in((storage.foldername(name))[1])
  )
);

-- A channel's tag is its team's slug, so it changes with the slug.
create function texting.follow_team() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  update public.communication_logs set channel_tag = new.slug where channel_tag = old.slug;
  update public.sms_channel_reads set channel_tag = new.slug where channel_tag = old.slug;
  update public.sms_conversation_resolved set channel_tag = new.slug where channel_tag = old.slug;
  update public.sms_conversation_snoozed set channel_tag = new.slug where channel_tag = old.slug;
  update public.sms_conversation_archived set channel_tag = new.slug where channel_tag = old.slug;
  return null;
end $$;
create trigger follow_team after update of slug on public.admin_groups
  for each row when (new.slug <> old.slug) execute function texting.follow_team();

-- When a team is removed or stops texting, people who wait for its answer go to 'pending', and count as new there. A removed
-- team's whole history goes there too.
create function texting.leave_team() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  is_removed constant boolean := tg_op = 'DELETE';
  waiting constant uuid[] := array(
    select u.id from texting.conversations(old.slug) c, texting.unanswered(old.slug, c.phone) u
    where u.arrived_at > coalesce(c.resolved_at, '-infinity')
  );
  phones constant text[] := array(select distinct phone from public.communication_logs where id = any (waiting));
  newest record;
begin
  delete from public.sms_conversation_resolved where channel_tag = old.slug and (is_removed or phone_number = any (phones));
  delete from public.sms_conversation_snoozed where channel_tag = old.slug and (is_removed or phone_number = any (phones));
  delete from public.sms_conversation_archived where channel_tag = old.slug and (is_removed or phone_number = any (phones));
  update public.communication_logs set channel_tag = 'pending', pending_routing = id = any (waiting),
    left_team = case when not is_removed then old.id end
  where channel_tag = old.slug and (is_removed or phone = any (phones));
  for newest in
    select distinct on (phone) id, phone, body from public.communication_logs
    where id = any (waiting) order by phone, arrived_at desc
  loop
    update public.communication_logs set moved_at = clock_timestamp() where id = newest.id;
    perform texting.arrive('pending', newest.phone, newest.body, newest.id);
  end loop;
  return null;
end $$;
create trigger leave_team after delete on public.admin_groups for each row execute function texting.leave_team();
create trigger stop_texting after update of sms_active on public.admin_groups
  for each row when (old.sms_active and not new.sms_active) execute function texting.leave_team();

-- When a team texts again, the people who had waited for it come back. Those whom somebody has answered meanwhile, or has
-- given to another team, don't.
create function texting.return_to_team() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  phones constant text[] := array(
    select phone from public.communication_logs waiting
    where left_team = new.id and channel_tag = 'pending' and pending_routing and exists (select from texting.readers(new))
    group by phone having not exists (
      select from public.communication_logs answer
      where answer.phone = waiting.phone and answer.channel = 'sms' and answer.direction = 'outbound'
        and not answer.is_routine and answer.arrived_at > max(waiting.arrived_at)
    )
  );
begin
  perform texting.move(array(
    select id from public.communication_logs
    where phone = any (phones) and channel_tag = 'pending' and coalesce(left_team, new.id) = new.id
    order by id for no key update
  ), new.slug);
  return null;
end $$;
create trigger text_again after update of sms_active on public.admin_groups
  for each row when (new.sms_active and not old.sms_active) execute function texting.return_to_team();

alter publication supabase_realtime add table public.communication_logs;
