-- The server sets who added a venue, and when it was changed. Phones find changed venues by this time, and their own clocks
-- may be wrong.

create function public.sign_venue() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is null then
    return new;
  end if;
  new.modified_date := now();
  if tg_op = 'INSERT' then
    new.created_date := now();
    new.created_by := (caller.person()).bubble_user_id;
  else
    new.created_date := old.created_date;
    new.created_by := old.created_by;
  end if;
  return new;
end $$;
create trigger sign_venue before insert or update on public.venues
  for each row execute function public.sign_venue();

alter table public.venues add constraint "a venue is short" check (
  length(name) <= 1000 and length(concat(bubble_id, full_address, address, street_address, city, state, zip_code, w3w,
    division, type, report_group, main_poc_name, main_poc_phone, notes, report_recipients)) <= 20000
);
