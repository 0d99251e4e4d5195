-- The papers of the firm's vehicles.

create table public.fleet_vehicles (
  id uuid primary key default gen_random_uuid(),
  name text not null,
  plate text,
  is_active boolean not null default true,
  created_at timestamptz not null default now()
);

create table public.vehicle_maintenance_records (
  id uuid primary key default gen_random_uuid(),
  vehicle_id uuid not null references public.fleet_vehicles on delete cascade,
  category text not null check (length(category) <= 100),
  title text not null check (length(trim(title)) between 1 and 500),
  document_path text not null unique,
  issue_date date,
  expiry_date date,
  uploaded_by text,
  created_at timestamptz not null default now()
);
create index on public.vehicle_maintenance_records (vehicle_id, created_at desc);

alter table public.fleet_vehicles enable row level security;
create policy "fleet staff" on public.fleet_vehicles for select to authenticated
  using ((select (caller.person()).p_fleet));
revoke insert, update, delete, truncate on public.fleet_vehicles from anon, authenticated;

alter table public.vehicle_maintenance_records enable row level security;
create policy "fleet staff read papers" on public.vehicle_maintenance_records for select to authenticated
  using ((select (caller.person()).p_fleet));
create policy "fleet staff file papers" on public.vehicle_maintenance_records for insert to authenticated with check (
  (select (caller.person()).p_fleet) and uploaded_by = (select (caller.person()).bubble_user_id)
  and document_path like vehicle_id || '/%'
);
revoke insert, update, delete, truncate on public.vehicle_maintenance_records from anon, authenticated;
grant insert (id, vehicle_id, category, title, document_path, issue_date, expiry_date, uploaded_by)
  on public.vehicle_maintenance_records to authenticated;

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('vehicle-records', 'vehicle-records', false, 15728640, '{image/jpeg,image/png,image/heic,application/pdf}');
create policy "fleet staff open papers" on storage.objects for select to authenticated
  using (bucket_id = 'vehicle-records' and (select (caller.person()).p_fleet));
create policy "fleet staff add papers" on storage.objects for insert to authenticated with check (
  bucket_id = 'vehicle-records' and (select (caller.person()).p_fleet)
  and exists (select from public.fleet_vehicles where id = caller.uuid_in((storage.foldername(objects.name))[1]))
);
-- A paper whose record couldn't be written is taken away again.
create policy "fleet staff remove strays" on storage.objects for delete to authenticated using (
  bucket_id = 'vehicle-records' and (select (caller.person()).p_fleet) and owner_id = auth.uid()::text
  and not exists (select from public.vehicle_maintenance_records where document_path = objects.name)
);
