-- What dispatch calls somebody, where that isn't their full name.
alter table public.users add column display_name text;
