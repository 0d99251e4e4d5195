-- Whether each person uses the app in dark or light mode. The phone decides this and only reports it.

create table public.theme_modes (
  user_id uuid primary key references auth.users on delete cascade,
  mode text not null check (mode in ('dark', 'light'))
);
alter table public.theme_modes enable row level security;
create policy "own mode" on public.theme_modes to authenticated
  using (user_id = (select caller.account())) with check (user_id = (select caller.account()));

create function public.set_theme_mode(p_mode text) returns void
language sql set search_path = '' as $$
  insert into public.theme_modes values (auth.uid(), p_mode)
  on conflict (user_id) do update set mode = excluded.mode
$$;
