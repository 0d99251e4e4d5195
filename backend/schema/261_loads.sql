-- Equipment that goes to events and back. Each load has a bill of lading, which its driver signs.

create table public.fleet_trips (
  id uuid primary key default gen_random_uuid(),
  trip_code text not null,
  event_name text,
  driver_user_id uuid references auth.users on delete set null,
  created_at timestamptz not null default now()
);
create index on public.fleet_trips (driver_user_id);

create table public.fleet_bol_locations (
  id uuid primary key default gen_random_uuid(),
  name text,
  address_line1 text,
  city text,
  state text,
  zip text
);

create table public.fleet_bols (
  id uuid primary key default gen_random_uuid(),
  trip_id uuid references public.fleet_trips on delete cascade,
  bol_number text not null,
  direction text not null default 'outbound',
  -- The driver sees the load from "ready" on.
  status text not null default 'draft',
  origin_location_id uuid references public.fleet_bol_locations on delete set null,
  origin_freetext text,
  destination_location_id uuid references public.fleet_bol_locations on delete set null,
  destination_freetext text,
  vehicle_id uuid references public.fleet_vehicles on delete set null,
  signed_at timestamptz,
  signed_by uuid references auth.users on delete set null,
  signature_data text,
  pdf_storage_path text,
  created_at timestamptz not null default now()
);
create index on public.fleet_bols (trip_id, created_at desc);

create table public.fleet_bol_items (
  id uuid primary key default gen_random_uuid(),
  bol_id uuid not null references public.fleet_bols on delete cascade,
  quantity numeric not null default 1,
  description text not null,
  is_hazmat boolean not null default false,
  hazmat_note text,
  sort_order integer not null default 0
);
create index on public.fleet_bol_items (bol_id, sort_order);

create schema loads;
grant usage on schema loads to authenticated, service_role;

-- The papers of the loads that the caller drives.
create function loads.own() returns setof public.fleet_bols
language sql stable security definer set search_path = '' as $$
  select bol.* from public.fleet_bols bol join public.fleet_trips trip on trip.id = bol.trip_id
  where trip.driver_user_id = caller.account() and bol.status in ('ready', 'signed')
$$;

alter table public.fleet_trips enable row level security;
create policy "their driver" on public.fleet_trips for select to authenticated
  using (driver_user_id = (select caller.account()));

alter table public.fleet_bols enable row level security;
create policy "their driver" on public.fleet_bols for select to authenticated
  using (id in (select id from loads.own()));

alter table public.fleet_bol_items enable row level security;
create policy "their driver" on public.fleet_bol_items for select to authenticated
  using (bol_id in (select id from loads.own()));

alter table public.fleet_bol_locations enable row level security;
create policy "who drives there" on public.fleet_bol_locations for select to authenticated using (
  id in (select unnest(array[origin_location_id, destination_location_id]) from loads.own())
);

create policy "who drives it" on public.fleet_vehicles for select to authenticated
  using (id in (select vehicle_id from loads.own()));

revoke insert, update, delete, truncate
  on public.fleet_trips, public.fleet_bols, public.fleet_bol_items, public.fleet_bol_locations from anon, authenticated;
-- Drivers' phones learn by `travel_changes` of any change in their loads, even that a load is no longer theirs.
create function loads.reach_driver() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_table_name = 'fleet_trips' then
    perform travel.reach(array[old.driver_user_id, new.driver_user_id]);
  elsif tg_table_name = 'fleet_bol_items' then
    perform travel.reach(array(
      select driver_user_id from public.fleet_trips trip join public.fleet_bols bol on bol.trip_id = trip.id
      where bol.id in (old.bol_id, new.bol_id)
    ));
  else
    perform travel.reach(array(select driver_user_id from public.fleet_trips where id in (old.trip_id, new.trip_id)));
  end if;
  return null;
end $$;
create trigger reach_driver after update or delete on public.fleet_trips
  for each row execute function loads.reach_driver();
create trigger reach_driver after insert or update or delete on public.fleet_bols
  for each row execute function loads.reach_driver();
create trigger reach_driver after insert or update or delete on public.fleet_bol_items
  for each row execute function loads.reach_driver();

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('trip-documents', 'trip-documents', false, 15728640, '{application/pdf}');
create policy "drivers open the papers of their loads" on storage.objects for select to authenticated
  using (bucket_id = 'trip-documents' and name in (select pdf_storage_path from loads.own()));

-- A list for which a driver has signed can't be changed, unless the whole load is deleted. This is checked after the change,
-- so that a signature from the same moment counts too.
create function loads.keep_signed_list() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new is distinct from old and exists (
    select from public.fleet_bols where id in (old.bol_id, new.bol_id) and signature_data is not null
  ) then
    raise exception 'The driver has signed for this list, so it can''t be changed. Delete this load and create a new one.';
  end if;
  return null;
end $$;
create trigger keep_signed_list after insert or update or delete on public.fleet_bol_items
  for each row execute function loads.keep_signed_list();

-- The load's list as one number (FNV-1a). Phones make the same number of the list that they show (`markOfItems` in the app),
-- so that nobody signs for another list.
create function loads.mark_of_items(bol uuid) returns bigint
language plpgsql stable set search_path = '' as $$
declare
  list constant bytea := convert_to(coalesce((
    select string_agg(concat_ws(' ', id, trim_scale(quantity), is_hazmat::int, description, hazmat_note), e'\n' order by id)
    from public.fleet_bol_items where bol_id = bol
  ), ''), 'UTF8');
  mark bigint := 2166136261;
begin
  for place in 0 .. length(list) - 1 loop
    mark := ((mark # get_byte(list, place)) * 16777619) & 4294967295;
  end loop;
  return mark;
end $$;

-- Signs for a load, and returns whether this signature counts. The first one does, even if it is sent again. Any other comes
-- too late.
create function public.sign_my_bol(p_bol_id uuid, p_signature text) returns boolean
language plpgsql security definer set search_path = '' as $$
declare bol public.fleet_bols;
begin
  if coalesce(length(p_signature), 0) not between 1 and 500000 then
    raise exception 'Please sign again.' using errcode = '22023';
  end if;
  perform from public.fleet_trips trip join public.fleet_bols b on b.trip_id = trip.id
  where b.id = p_bol_id and trip.driver_user_id = caller.account() for share of trip;
  if not found then
    raise exception 'You''re no longer the driver of this load.' using errcode = 'P0002';
  end if;
  -- If somebody changes the load's list at this moment, this waits for them.
  select * into bol from public.fleet_bols where id = p_bol_id for update;
  perform from public.fleet_bol_items where bol_id = p_bol_id for share;
  if bol.status = 'signed' then
    return bol.signature_data is not distinct from p_signature;
  elsif bol.status <> 'ready' then
    raise exception 'This load isn''t ready to be signed.';
  elsif caller.saw()::bigint <> loads.mark_of_items(p_bol_id) then
    raise exception 'This load''s list has changed. Read it and sign again.';
  end if;
  perform activity.start('rpc_action', 'load_signed', 'BOL #' || bol.bol_number, 'bill_of_lading', bol.id::text);
  update public.fleet_bols
  set status = 'signed', signed_at = now(), signed_by = caller.account(), signature_data = p_signature
  where id = p_bol_id;
  return true;
end $$;

-- If a driver is deactivated, their equipment would wait for them, so the fleet's office is told. The load stays theirs
-- until the office gives it to somebody else.
create function loads.follow_person() returns trigger
language plpgsql security definer set search_path = '' as $$
declare is_gone constant boolean := staff.is_gone(new);
begin
  perform market.tell(array(select p from staff.people p where p_fleet and p.id <> new.id),
    new.full_name || case when is_gone then ' won''t be driving this load' else ' will be driving this load after all' end,
    concat_ws(' · ', 'BOL #' || bol.bol_number, trip.event_name), '{"type": "travel_to_replan"}', 'travel',
    (bol.id, '{}', not is_gone)::market.news, rights => '{p_fleet}')
  from public.fleet_bols bol join public.fleet_trips trip on trip.id = bol.trip_id
  where trip.driver_user_id = new.auth_user_id and bol.status = 'ready';
  return null;
end $$;
create trigger follow_loads after update of disabled, user_level on staff.people for each row
  when (staff.is_gone(new) is distinct from staff.is_gone(old)) execute function loads.follow_person();

create function loads.follow_driver() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  to_sign constant text := (
    select string_agg('BOL #' || bol_number, ', ' order by created_at, bol_number) from public.fleet_bols
    where trip_id = new.id and status = 'ready'
  );
begin
  -- The load has another driver, so nobody need hear any more that the old one has left.
  perform market.unsay(id::text) from public.fleet_bols where trip_id = new.id;
  if to_sign is not null then
    perform travel.tell(driver, new.id, 'load_driver_changed',
      'You''re ' || case when is_theirs then 'now' else 'no longer' end || ' driving this load',
      concat_ws(' · ', to_sign, new.event_name), array[(not is_theirs)::text], array[is_theirs::text])
    from (values (old.driver_user_id, false), (new.driver_user_id, true)) change (driver, is_theirs);
  end if;
  return null;
end $$;
create trigger follow_driver after update of driver_user_id on public.fleet_trips for each row
  when (new.driver_user_id is distinct from old.driver_user_id) execute function loads.follow_driver();

-- Drivers hear of a load that is ready to be signed for. It may take the place of one for which they have signed.
create function loads.tell_of_load() returns trigger
language plpgsql security definer set search_path = '' as $$
declare is_ready constant boolean := new.status = 'ready';
begin
  perform travel.tell(driver_user_id, new.id, 'load_driver_changed', 'You have a load to sign for',
    concat_ws(' · ', 'BOL #' || new.bol_number, event_name), case when is_ready then '{false}'::text[] end,
    array[is_ready::text])
  from public.fleet_trips where id = new.trip_id;
  return null;
end $$;
create trigger tell_of_load after update of status on public.fleet_bols for each row
  when ((new.status = 'ready') <> (old.status = 'ready')) execute function loads.tell_of_load();
