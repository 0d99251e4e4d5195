-- Files that people attach in the app open for the thread's members only. A group's own picture is public: its address is
-- the group's icon.

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('chat-attachments', 'chat-attachments', false, 52428800, null),
  ('chat-avatars', 'chat-avatars', true, 5242880, '{image/jpeg,image/png,image/webp}');

-- A file lies in a folder that has the id of its message as its name, a group's picture in one with the id of its thread.
create policy "writers attach files" on storage.objects for insert to authenticated with check (
  bucket_id = 'chat-attachments' and exists (
    select from public.messages m
    where m.id = caller.uuid_in((storage.foldername(name))[1]) and m.sender_id = (select caller.account())
  )
);
create policy "members open files" on storage.objects for select to authenticated using (
  bucket_id = 'chat-attachments' and exists (
    select from public.messages m where m.id = caller.uuid_in((storage.foldername(name))[1]) and not m.is_deleted
  )
);
create policy "admins give groups a picture" on storage.objects for all to authenticated using (
  bucket_id = 'chat-avatars' and caller.runs_thread(caller.uuid_in((storage.foldername(name))[1]))
);
