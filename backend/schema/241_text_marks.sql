-- What a team has done with a conversation, and who has read what.

create table public.sms_channel_reads (
  user_id uuid not null references auth.users on delete cascade,
  channel_tag text not null,
  last_read_at timestamptz not null default now(),
  primary key (user_id, channel_tag)
);

create table public.sms_message_reads (
  communication_log_id uuid not null references public.communication_logs on delete cascade,
  user_id uuid not null constraint sms_message_reads_user_id_fkey references public.chat_users on delete cascade,
  read_at timestamptz not null default now(),
  primary key (communication_log_id, user_id)
);

-- Somebody who reads a text has also read the notice about it.
create function texting.read_notices() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.app_notifications notice set read = true, read_at = now()
  from seen
  where notice.user_id = seen.user_id and not notice.read
    and notice.data ->> 'messageId' = seen.communication_log_id::text;
  return null;
end $$;
create trigger read_notices after insert on public.sms_message_reads referencing new table as seen
  for each statement execute function texting.read_notices();

-- If a mark is deleted, all who follow this table are told its primary key, so that isn't a phone number.
create table public.sms_conversation_resolved (
  id uuid primary key default gen_random_uuid(),
  channel_tag text not null,
  phone_number text not null,
  resolved_by uuid references auth.users on delete set null,
  resolved_at timestamptz not null default now(),
  unique (channel_tag, phone_number)
);

create table public.sms_conversation_snoozed (
  id uuid primary key default gen_random_uuid(),
  channel_tag text not null,
  phone_number text not null,
  snoozed_by uuid references auth.users on delete set null,
  snoozed_until timestamptz not null,
  unique (channel_tag, phone_number)
);

create table public.sms_conversation_archived (
  channel_tag text not null,
  phone_number text not null,
  archived_by uuid not null references auth.users on delete cascade,
  archived_at timestamptz not null default now(),
  primary key (channel_tag, phone_number, archived_by)
);

alter table public.sms_channel_reads enable row level security;
create policy "own marks" on public.sms_channel_reads to authenticated using (user_id = (select caller.account()))
  with check (user_id = (select caller.account()) and channel_tag in (select texting.channels()));

alter table public.sms_message_reads enable row level security;
create policy "whoever sees the text" on public.sms_message_reads for select to authenticated
  using (exists (select from public.communication_logs where id = communication_log_id));
create policy "readers" on public.sms_message_reads for insert to authenticated with check (
  user_id = (select caller.account()) and exists (select from public.communication_logs where id = communication_log_id)
);
create policy "readers again" on public.sms_message_reads for update to authenticated
  using (user_id = (select caller.account())) with check (user_id = (select caller.account()));
revoke delete, truncate on public.sms_message_reads from anon, authenticated;

alter table public.sms_conversation_resolved enable row level security;
create policy "the channel's team" on public.sms_conversation_resolved to authenticated
  using (channel_tag in (select texting.channels())) with check (channel_tag in (select texting.channels()));
alter table public.sms_conversation_snoozed enable row level security;
create policy "the channel's team" on public.sms_conversation_snoozed to authenticated
  using (channel_tag in (select texting.channels())) with check (channel_tag in (select texting.channels()));
alter table public.sms_conversation_archived enable row level security;
create policy "the channel's team" on public.sms_conversation_archived for select to authenticated
  using (channel_tag in (select texting.channels()));
create policy "one's own" on public.sms_conversation_archived to authenticated
  using (archived_by = (select caller.account()))
  with check (archived_by = (select caller.account()) and channel_tag in (select texting.channels()));

-- The server sets who marked a conversation, and when. A phone's clock may be wrong, and then a text that came meanwhile
-- would be lost.
create function texting.stamp_mark() returns trigger language plpgsql set search_path = '' as $$
begin
  if auth.uid() is null then
    return new;
  elsif tg_table_name = 'sms_conversation_resolved' then
    new.resolved_by := auth.uid();
    new.resolved_at := now();
  elsif tg_table_name = 'sms_conversation_snoozed' then
    new.snoozed_by := auth.uid();
  elsif tg_table_name = 'sms_conversation_archived' then
    new.archived_at := now();
  elsif tg_table_name = 'sms_channel_reads' then
    new.last_read_at := now();
  else
    new.read_at := now();
  end if;
  return new;
end $$;
create trigger stamp before insert or update on public.sms_conversation_resolved for each row execute function texting.stamp_mark();
create trigger stamp before insert or update on public.sms_conversation_snoozed for each row execute function texting.stamp_mark();
create trigger stamp before insert or update on public.sms_conversation_archived for each row execute function texting.stamp_mark();
create trigger stamp before insert or update on public.sms_channel_reads for each row execute function texting.stamp_mark();
create trigger stamp before insert or update on public.sms_message_reads for each row execute function texting.stamp_mark();

-- Keeps people from resolving, snoozing or archiving a conversation with a text that their screen didn't show yet.
create function texting.keep_what_is_new() returns trigger language plpgsql set search_path = '' as $$
declare seen constant timestamptz := nullif(caller.saw(), '');
begin
  -- If a text from this phone comes in right now, it and the mark go one after the other.
  perform pg_advisory_xact_lock(hashtext('texting ' || new.phone_number));
  if exists (
    select from public.communication_logs
    where phone = new.phone_number and channel_tag = new.channel_tag and channel = 'sms' and direction = 'inbound'
      and not is_routine and date_trunc('milliseconds', created_at) > seen
  ) then
    raise exception 'They have sent another text. Please read it first.';
  end if;
  return new;
end $$;
create trigger keep_what_is_new before insert on public.sms_conversation_resolved
  for each row execute function texting.keep_what_is_new();
create trigger keep_what_is_new before insert on public.sms_conversation_snoozed
  for each row execute function texting.keep_what_is_new();
create trigger keep_what_is_new before insert on public.sms_conversation_archived
  for each row execute function texting.keep_what_is_new();

-- A text that fails opens its conversation again: somebody may have resolved, snoozed or archived it before the phone service
-- reported the failure. If the text asked a provider to confirm a shift, they can be asked again.
create function texting.reopen() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  delete from public.sms_conversation_resolved where channel_tag = new.channel_tag and phone_number = new.phone;
  delete from public.sms_conversation_snoozed where channel_tag = new.channel_tag and phone_number = new.phone;
  delete from public.sms_conversation_archived where channel_tag = new.channel_tag and phone_number = new.phone;
  update public.sms_shift_confirmations set status = 'cancelled'
  where id = caller.uuid_in(new.idempotency_key) and status = 'pending';
  return null;
end $$;
create trigger reopen after update of status on public.communication_logs for each row
  when (new.channel = 'sms' and new.direction = 'outbound' and not new.is_routine
    and new.status in ('failed', 'undelivered') and new.status is distinct from old.status)
  execute function texting.reopen();

alter publication supabase_realtime add table public.sms_conversation_resolved, public.sms_conversation_snoozed;
