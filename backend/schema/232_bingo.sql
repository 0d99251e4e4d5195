-- While an event runs, its treatment tents play bingo against each other.

create schema bingo;
grant usage on schema bingo to authenticated, service_role;

create table public.bingo_games (
  id uuid primary key default gen_random_uuid(),
  event_id text not null references public.events (bubble_id) on update cascade on delete cascade,
  status text not null default 'draft' check (status in ('draft', 'published', 'completed')),
  -- The card's items, row by row, without the free cell in the middle.
  items text[] not null check (cardinality(items) = 24 and length(array_to_string(items, '')) <= 5000),
  created_by text,
  created_by_name text,
  winner_facility text,
  winner_name text,
  completed_at timestamptz,
  created_at timestamptz not null default now()
);
create unique index "an event has one open card" on public.bingo_games (event_id) where status <> 'completed';

create table public.bingo_completions (
  id uuid primary key default gen_random_uuid(),
  game_id uuid not null references public.bingo_games on delete cascade,
  cell_index integer not null check (cell_index between 0 and 23),
  facility_bubble_id text not null,
  facility_name text,
  completed_by text,
  completed_by_name text,
  completed_at timestamptz not null default clock_timestamp(),
  unique (game_id, cell_index, facility_bubble_id)
);

create function bingo.runs_games() returns boolean language sql stable set search_path = '' as $$
  select p_event_ops from caller.person()
$$;

-- Whether the caller may mark cells for this tent: they must be checked in to a shift there.
create function bingo.plays_for(game uuid, tent text) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.bingo_games g join public.shifts s on s.event = g.event_id
    where g.id = game and s.assigned_facility = tent and s.provider = (caller.person()).bubble_user_id
      and s.clock_in is not null and s.clock_out is null
  )
$$;

-- Whether the tent has five cells in a row, a column or a diagonal. The middle cell is everybody's.
create function bingo.has_line(game uuid, tent text) returns boolean
language sql stable set search_path = '' as $$
  with marked as (
    select 12 as place
    union
    select cell_index + (cell_index >= 12)::integer from public.bingo_completions
    where game_id = game and facility_bubble_id = tent
  )
  select exists (select from marked group by place / 5 having count(*) = 5)
    or exists (select from marked group by place % 5 having count(*) = 5)
    or (select count(*) from marked where place % 6 = 0) = 5
    or (select count(*) from marked where place % 4 = 0 and place between 4 and 20) = 5
$$;

alter table public.bingo_games enable row level security;
create policy "staff see cards, event operations drafts too" on public.bingo_games for select to authenticated
  using ((select bingo.runs_games()) or status <> 'draft' and (select caller.is_staff()));
create policy "event operations make cards" on public.bingo_games for insert to authenticated
  with check ((select bingo.runs_games()));
create policy "event operations change cards" on public.bingo_games for update to authenticated
  using ((select bingo.runs_games()));
create policy "event operations throw drafts away" on public.bingo_games for delete to authenticated
  using (status = 'draft' and (select bingo.runs_games()));
revoke insert, update, truncate on public.bingo_games from anon, authenticated;
grant insert (id, event_id, status, items, created_by, created_by_name) on public.bingo_games to authenticated;
grant update (status, items, winner_facility, winner_name, completed_at) on public.bingo_games to authenticated;

alter table public.bingo_completions enable row level security;
create policy "staff see marks" on public.bingo_completions for select to authenticated
  using ((select caller.is_staff()));
create policy "tents mark for themselves" on public.bingo_completions for insert to authenticated
  with check ((select caller.is_staff()));
revoke insert, update, delete, truncate on public.bingo_completions from anon, authenticated;
grant insert (game_id, cell_index, facility_bubble_id, facility_name, completed_by, completed_by_name)
  on public.bingo_completions to authenticated;

-- A card goes from draft to published to completed. The server itself sets who made it and when it was won, and checks that
-- the winner has a line.
create function bingo.keep_game() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is null then
    return new;
  end if;
  if tg_op = 'INSERT' then
    new.status := 'draft';
    select bubble_user_id, coalesce(first_name, new.created_by_name) into new.created_by, new.created_by_name
    from caller.person();
    return new;
  end if;
  if new.status = 'completed' and old.status = 'published' and bingo.has_line(old.id, new.winner_facility) then
    new.items := old.items;
    new.completed_at := now();
    new.winner_name := coalesce(
      (select facility_name from public.medical_facilities where bubble_id = new.winner_facility), new.winner_name);
    return new;
  end if;
  if old.status <> 'draft' or new.status = 'completed' then
    return null;
  end if;
  if new.status = 'published' and exists (select from unnest(new.items) item where coalesce(trim(item), '') = '') then
    raise exception 'All 24 items must be filled in first.';
  end if;
  new.winner_facility := null;
  new.winner_name := null;
  new.completed_at := null;
  return new;
end $$;
create trigger keep_game before insert or update on public.bingo_games
  for each row execute function bingo.keep_game();

create function bingo.keep_mark() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(auth.uid() is null or caller.is_staff());
  -- The caller may have had the card open when they were moved to another tent, or went home.
  if auth.uid() is not null and not bingo.plays_for(new.game_id, new.facility_bubble_id) then
    raise exception 'You can only mark for the tent where you work now.';
  end if;
  -- No tent can win while this mark is being written.
  perform from public.bingo_games where id = new.game_id and status = 'published' for share;
  if not found then
    raise exception 'This game has ended.';
  end if;
  if auth.uid() is not null then
    select bubble_user_id, coalesce(first_name, new.completed_by_name) into new.completed_by, new.completed_by_name
    from caller.person();
    new.completed_at := clock_timestamp();
    new.facility_name := coalesce(
      (select facility_name from public.medical_facilities where bubble_id = new.facility_bubble_id), new.facility_name);
  end if;
  return new;
end $$;
create trigger keep_mark before insert on public.bingo_completions
  for each row execute function bingo.keep_mark();

alter publication supabase_realtime add table public.bingo_games, public.bingo_completions;
