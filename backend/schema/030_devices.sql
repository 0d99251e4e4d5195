-- Where a person's pushes go: the phones on which they are signed in.

create table public.device_tokens (
  user_id uuid not null references auth.users on delete cascade,
  expo_push_token text not null,
  platform text not null,
  bubble_user_id text,
  created_at timestamptz not null default now(),
  primary key (user_id, expo_push_token)
);
alter table public.device_tokens enable row level security;
create policy "own devices" on public.device_tokens to authenticated
  using (user_id = auth.uid()) with check (user_id = auth.uid());

-- A phone belongs to whoever signed in on it last: it leaves those before, who may have had no network to sign out.
create function public.release_push_token(p_expo_push_token text) returns void
language sql security definer set search_path = '' as $$
  delete from public.device_tokens where expo_push_token = p_expo_push_token and user_id <> auth.uid()
$$;
revoke execute on function public.release_push_token from public, anon;
