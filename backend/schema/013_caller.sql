-- Who asks, for policies and procedures: (select (caller.person()).p_scheduling) is looked up once for each query.

create schema caller;
grant usage on schema caller to anon, authenticated, service_role;

create function caller.person() returns public.users
language sql stable security definer set search_path = '' as $$
  select u from public.users u where auth_user_id = auth.uid() and not disabled
$$;
