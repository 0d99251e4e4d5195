-- Everybody's picture. Only the server function for uploads writes here.

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
values ('profile-photos', 'profile-photos', true, 5242880, '{image/jpeg}');
