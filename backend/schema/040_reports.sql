-- What phones report about themselves: which app runs on which device, how much data it has transferred, and who is active.

create table public.client_installs (
  user_id uuid not null references auth.users on delete cascade,
  install_id text not null,
  platform text,
  device_brand text,
  device_model text,
  os_name text,
  os_version text,
  app_version text,
  native_build_version text,
  runtime_version text,
  update_channel text,
  update_id text,
  update_created_at timestamptz,
  is_embedded_launch boolean,
  reported_at timestamptz not null default now(),
  primary key (user_id, install_id)
);
alter table public.client_installs enable row level security;
create policy "own phones" on public.client_installs to authenticated
  using (user_id = (select caller.account())) with check (user_id = (select caller.account()));

create function public.record_my_client_info(
  p_install_id text, p_platform text, p_device_brand text, p_device_model text, p_os_name text, p_os_version text,
  p_app_version text, p_native_build_version text, p_runtime_version text, p_update_channel text, p_update_id text,
  p_update_created_at timestamptz, p_is_embedded_launch boolean
) returns void
language sql set search_path = '' as $$
  delete from public.client_installs where user_id = auth.uid() and install_id = p_install_id;
  insert into public.client_installs (user_id, install_id, platform, device_brand, device_model, os_name, os_version,
    app_version, native_build_version, runtime_version, update_channel, update_id, update_created_at, is_embedded_launch)
  values (auth.uid(), p_install_id, p_platform, p_device_brand, p_device_model, p_os_name, p_os_version, p_app_version,
    p_native_build_version, p_runtime_version, p_update_channel, p_update_id, p_update_created_at, p_is_embedded_launch);
$$;

create table public.client_usage (
  id bigint generated always as identity primary key,
  user_id uuid not null references auth.users on delete cascade,
  rest_bytes bigint not null,
  storage_bytes bigint not null,
  functions_bytes bigint not null,
  other_bytes bigint not null,
  request_count integer not null,
  -- The next report repeats a session that is still open, with more fixes.
  gps_sessions jsonb not null,
  app_version text,
  platform text,
  reported_at timestamptz not null default now()
);
alter table public.client_usage enable row level security;
create policy "own usage" on public.client_usage to authenticated
  using (user_id = (select caller.account())) with check (user_id = (select caller.account()));

create function public.record_client_usage(
  p_rest_bytes bigint, p_storage_bytes bigint, p_functions_bytes bigint, p_other_bytes bigint, p_request_count integer,
  p_gps_sessions jsonb, p_app_version text, p_platform text
) returns void
language sql set search_path = '' as $$
  insert into public.client_usage (user_id, rest_bytes, storage_bytes, functions_bytes, other_bytes, request_count,
    gps_sessions, app_version, platform)
  values (auth.uid(), p_rest_bytes, p_storage_bytes, p_functions_bytes, p_other_bytes, p_request_count,
    p_gps_sessions, p_app_version, p_platform)
$$;

create function public.update_my_activity_heartbeat(p_action text) returns void
language sql security definer set search_path = '' as $$
  update staff.people set last_active_at = now(), last_action = p_action where auth_user_id = caller.account();
  update public.chat_users set last_seen_at = now() where id = caller.account();
$$;
