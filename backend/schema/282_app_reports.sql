-- Pictures that belong to reports about the app. They may show patients, so only the person who took a picture and the
-- person who gets the report see it.

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('reports', 'reports', false, 5242880, '{image/jpeg,image/png,image/webp}');
create policy "reporters add pictures" on storage.objects for insert to authenticated with check (
  bucket_id = 'reports' and (select caller.account()) is not null and (storage.foldername(name))[1] = 'screenshots'
);
create policy "reporters see their own pictures" on storage.objects for select to authenticated
  using (bucket_id = 'reports' and owner_id = (select caller.account())::text);
