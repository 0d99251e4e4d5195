-- Messages, with their edits, reactions, files and pins.

create table public.messages (
  -- A phone sends the id along, so that a message that is sent twice is stored once.
  id uuid primary key default gen_random_uuid(),
  thread_id uuid not null references public.threads on delete cascade,
  sender_id uuid references public.chat_users on delete set null,
  -- The name of a patient's guardian, who writes by text and has no account.
  sender_name text,
  -- The app writes up to 4000 characters. Every member's phone keeps the whole message.
  text text not null default '' check (length(text) <= 20000),
  reply_to_id uuid references public.messages on delete set null,
  is_system boolean not null default false,
  is_deleted boolean not null default false,
  deleted_at timestamptz,
  edited_at timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index on public.messages (thread_id, created_at desc);
create index on public.messages (reply_to_id) where reply_to_id is not null;

create table public.message_reads (
  message_id uuid not null references public.messages on delete cascade,
  user_id uuid not null references public.chat_users on delete cascade,
  read_at timestamptz not null default now(),
  primary key (message_id, user_id)
);

create table public.message_edits (
  id uuid primary key default gen_random_uuid(),
  message_id uuid not null references public.messages on delete cascade,
  editor_id uuid references public.chat_users on delete set null,
  previous_text text not null,
  edited_at timestamptz not null default now()
);
create index on public.message_edits (message_id);

create table public.message_reactions (
  message_id uuid not null references public.messages on delete cascade,
  user_id uuid not null references public.chat_users on delete cascade,
  emoji text not null check (length(emoji) between 1 and 32),
  created_at timestamptz not null default now(),
  primary key (message_id, user_id, emoji)
);

create table public.attachments (
  id uuid primary key default gen_random_uuid(),
  message_id uuid not null references public.messages on delete cascade,
  -- The file's address. Files in "chat-attachments" open only by a signed link.
  url text not null,
  mime_type text not null,
  file_name text not null check (length(file_name) <= 1000),
  file_size bigint check (file_size >= 0),
  created_at timestamptz not null default now()
);
create index on public.attachments (message_id);

create table public.pinned_messages (
  id uuid primary key default gen_random_uuid(),
  thread_id uuid not null references public.threads on delete cascade,
  message_id uuid not null unique references public.messages on delete cascade,
  pinned_by uuid references public.chat_users on delete set null,
  pinned_at timestamptz not null default now()
);
create index on public.pinned_messages (thread_id);

-- Messages that people were notified of already. A phone that got no answer asks for the notification again.
create table chat.announced_messages (
  message_id uuid primary key references public.messages on delete cascade,
  -- The number of the guardian who got this message as a text, or who wrote it as one.
  phone text
);
create table chat.announced_reactions (
  message_id uuid not null references public.messages on delete cascade,
  user_id uuid not null references public.chat_users on delete cascade,
  emoji text not null,
  primary key (message_id, user_id, emoji)
);
grant usage on schema chat to service_role;
grant all on chat.announced_messages, chat.announced_reactions to service_role;

-- A thread's members read and write its messages. Whoever sees a message also sees its reactions, and its edits and files
-- until it is deleted.
alter table public.messages enable row level security;
create policy "members read" on public.messages for select to authenticated
  using (thread_id = any (array(select caller.threads())));
create policy "members write" on public.messages for insert to authenticated with check (
  sender_id = (select caller.account()) and thread_id = any (array(select caller.threads()))
    and caller.may_write_in(thread_id)
);
create policy "people change their own messages" on public.messages for update to authenticated
  using (sender_id = (select caller.account()) and thread_id = any (array(select caller.threads())));
revoke insert, update, delete, truncate on public.messages from authenticated;
grant insert (id, thread_id, sender_id, text, reply_to_id), update (text, edited_at, is_deleted, deleted_at)
  on public.messages to authenticated;

alter table public.message_reads enable row level security;
create policy "writers see who has read" on public.message_reads for select to authenticated using (
  user_id = (select caller.account())
    or exists (select from public.messages where id = message_id and sender_id = (select caller.account()))
);
create policy "readers say so" on public.message_reads for insert to authenticated
  with check (user_id = (select caller.account()) and exists (select from public.messages where id = message_id));
revoke insert, update, delete, truncate on public.message_reads from authenticated;
grant insert (message_id, user_id) on public.message_reads to authenticated;

alter table public.message_edits enable row level security;
create policy "members see what a message was" on public.message_edits for select to authenticated
  using (exists (select from public.messages where id = message_id and not is_deleted));
revoke insert, update, delete, truncate on public.message_edits from authenticated;

alter table public.message_reactions enable row level security;
create policy "members see reactions" on public.message_reactions for select to authenticated
  using (exists (select from public.messages where id = message_id));
create policy "members react" on public.message_reactions for insert to authenticated
  with check (user_id = (select caller.account()) and exists (select from public.messages where id = message_id));
create policy "members take their reaction back" on public.message_reactions for delete to authenticated
  using (user_id = (select caller.account()));
revoke insert, update, delete, truncate on public.message_reactions from authenticated;
grant insert (message_id, user_id, emoji), delete on public.message_reactions to authenticated;

alter table public.attachments enable row level security;
create policy "members see attachments" on public.attachments for select to authenticated
  using (exists (select from public.messages where id = message_id and not is_deleted));
create function chat.name_own_file() returns trigger language plpgsql set search_path = '' as $$
begin
  new.url := caller.own_file(new.url);
  return new;
end $$;
create trigger name_own_file before insert on public.attachments
  for each row when (current_user = 'authenticated') execute function chat.name_own_file();
create policy "writers attach files" on public.attachments for insert to authenticated with check (
  strpos(url, '/chat-attachments/' || message_id || '/') > 0
    and exists (select from public.messages where id = message_id and sender_id = (select caller.account()))
);
revoke insert, update, delete, truncate on public.attachments from authenticated;
grant insert (id, message_id, url, mime_type, file_name, file_size) on public.attachments to authenticated;

alter table public.pinned_messages enable row level security;
create policy "members see pins" on public.pinned_messages for select to authenticated
  using (thread_id = any (array(select caller.threads())));
revoke insert, update, delete, truncate on public.pinned_messages from authenticated;

-- A thread with a new message goes to the top, and comes back for other members who had archived it.
create function public.bring_thread_up() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  update public.threads set updated_at = greatest(updated_at, new.created_at) where id = new.thread_id;
  with away as materialized (
    select user_id from public.thread_members
    where thread_id = new.thread_id and archived and user_id is distinct from new.sender_id
    order by user_id for no key update
  )
  update public.thread_members member set archived = false
  from away where member.thread_id = new.thread_id and member.user_id = away.user_id;
  return null;
end $$;
create trigger bring_thread_up after insert on public.messages
  for each row execute function public.bring_thread_up();

-- A message's times are the server's, a deletion is final, and each edit keeps the text that was there.
create function public.keep_message_history() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if old.is_deleted and new.text <> old.text then
    raise exception 'This message was deleted' using errcode = 'P0001';
  end if;
  new.is_deleted := old.is_deleted or new.is_deleted;
  new.deleted_at := case when new.is_deleted then coalesce(old.deleted_at, now()) end;
  new.edited_at := old.edited_at;
  if new.text <> old.text then
    new.edited_at := now();
    insert into public.message_edits (message_id, editor_id, previous_text) values (old.id, auth.uid(), old.text);
  end if;
  new.updated_at := now();
  return new;
end $$;
create trigger keep_message_history before update of text, edited_at, is_deleted, deleted_at on public.messages
  for each row execute function public.keep_message_history();

-- A change of reactions or files also changes the message, so that phones which follow messages learn of it.
create function public.touch_message() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  update public.messages set updated_at = now() where id = coalesce(new.message_id, old.message_id);
  return null;
end $$;
create trigger touch_message after insert or delete on public.message_reactions
  for each row execute function public.touch_message();
create trigger touch_message after insert on public.attachments
  for each row execute function public.touch_message();

alter publication supabase_realtime add table public.messages;
