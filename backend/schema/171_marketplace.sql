-- Open shifts and what providers answer to them, their blocked times, and shifts that change hands.

create schema market;
grant usage on schema market to service_role;

create table public.shift_interest (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references staff.people on delete cascade,
  shift_id uuid references public.shifts on delete set null,
  shift_bubble_id text not null,
  state text not null check (state in ('interested', 'not_interested', 'not_available')),
  reason text,
  -- The event, times and role for which the provider answered. The shift may have been moved or deleted since.
  event text references public.events (bubble_id) on update cascade on delete set null,
  answered_start timestamptz,
  answered_end timestamptz,
  answered_type text,
  -- Since when the provider is asked whether they still want the shift at its new times.
  reaffirm_required_at timestamptz,
  admin_outcome text check (admin_outcome in ('approved', 'declined_by_scheduler', 'auto_rejected_for_conflict')),
  admin_outcome_at timestamptz,
  admin_outcome_notes text check (length(admin_outcome_notes) <= 5000),
  -- The provider's own shift that came in the way. It may have been deleted.
  lost_to_shift uuid,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  unique (user_id, shift_id)
);
create index on public.shift_interest (shift_id);
create index on public.shift_interest (shift_bubble_id);
create index on public.shift_interest (lost_to_shift);

alter table public.shift_interest enable row level security;
create policy "own answers, and all for schedulers" on public.shift_interest for select to authenticated
  using (user_id = (select (caller.person()).id) or (select (caller.person()).p_scheduling));
revoke insert, update, delete, truncate on public.shift_interest from anon, authenticated;

-- Why a bidder wasn't chosen. This has a table of its own, since providers may read all columns of their answers, but not
-- this.
create table market.refusals (
  answer uuid primary key references public.shift_interest on delete cascade,
  reason text not null check (length(reason) <= 5000)
);

create table public.availability_blocks (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references staff.people on delete cascade,
  starts_at timestamptz not null,
  ends_at timestamptz not null,
  source text not null default 'manual' check (source in ('manual', 'shift_response')),
  shift_id uuid references public.shifts on delete set null,
  reason text check (length(reason) <= 1000),
  created_at timestamptz not null default now(),
  constraint "a blocked time ends after it begins" check (ends_at > starts_at),
  constraint "phones can read its times" check (starts_at >= '1900-01-01Z' and ends_at < '2200-01-01Z')
);
create index on public.availability_blocks (user_id, ends_at, starts_at);

alter table public.availability_blocks enable row level security;
create policy "own blocked times, and all for schedulers" on public.availability_blocks for select to authenticated
  using (user_id = (select (caller.person()).id) or (select (caller.person()).p_scheduling));
create policy "people block their own time" on public.availability_blocks for insert to authenticated
  with check (user_id = (select (caller.person()).id) and source = 'manual' and (select caller.is_staff()));
revoke insert, update, delete, truncate on public.availability_blocks from anon, authenticated;
grant insert (user_id, starts_at, ends_at, source, reason) on public.availability_blocks to authenticated;

-- A phone that got no answer sends the same block again: the new one takes the place of the first.
create function market.block_once() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform from staff.people where id = new.user_id for no key update;
  delete from public.availability_blocks
  where user_id = new.user_id and source = new.source and starts_at = new.starts_at and ends_at = new.ends_at;
  return new;
end $$;
create trigger block_once before insert on public.availability_blocks
  for each row execute function market.block_once();

-- Providers ask for an open shift, or to cover a colleague's. People and shifts go by their legacy ids.
create table public.shift_trade_requests (
  id uuid primary key default gen_random_uuid(),
  bubble_id text not null unique,
  shift text not null,
  requesting_provider text not null references staff.people (bubble_user_id) on update cascade on delete cascade,
  original_provider text,
  request_type text not null default 'open_bid' check (request_type in ('open_bid', 'coverage')),
  status text not null default 'pending' check (status in ('pending', 'approved', 'rejected', 'cancelled')),
  notes text check (length(notes) <= 5000),
  resolved_by text,
  resolved_date timestamptz,
  created_date timestamptz not null default now(),
  modified_date timestamptz not null default now(),
  sync_source text check (length(sync_source) <= 100)
);
create unique index one_pending_request on public.shift_trade_requests (shift, requesting_provider)
  where status = 'pending';
create index on public.shift_trade_requests (requesting_provider, created_date desc);
create index on public.shift_trade_requests (shift);

alter table public.shift_trade_requests enable row level security;
create policy "own requests, those for own shifts, and all for schedulers" on public.shift_trade_requests for select
  to authenticated using (
    (select (caller.person()).bubble_user_id) in (requesting_provider, original_provider)
    or (select (caller.person()).p_scheduling)
  );
create policy "providers ask for themselves" on public.shift_trade_requests for insert to authenticated with check (
  requesting_provider = (select (caller.person()).bubble_user_id) and status = 'pending' and (select caller.is_staff())
);
create policy "providers take back what nobody has decided" on public.shift_trade_requests for update to authenticated
  using (requesting_provider = (select (caller.person()).bubble_user_id) and status = 'pending')
  with check (status = 'cancelled');
revoke insert, update, delete, truncate on public.shift_trade_requests from anon, authenticated;
grant insert (bubble_id, shift, requesting_provider, original_provider, request_type, status, notes, created_date,
  modified_date, sync_source) on public.shift_trade_requests to authenticated;
grant update (status, modified_date, sync_source) on public.shift_trade_requests to authenticated;

-- Shifts that have left some people's lists. Phones aren't told of a change in a shift that they may no longer see, so they
-- learn here that it is gone. If a shift's provider is deactivated, the shift itself doesn't change at all, but nobody comes
-- to it.
create table public.shift_withdrawals (
  id uuid primary key default gen_random_uuid(),
  shift_ids uuid[] not null,
  withdrawn_at timestamptz not null default now(),
  -- Only schedulers may know who is planned for a draft.
  is_secret boolean not null default false
);
alter table public.shift_withdrawals enable row level security;
create policy "staff, of drafts schedulers" on public.shift_withdrawals for select to authenticated using (
  (select caller.is_staff()) and (not is_secret or (select (caller.person()).p_scheduling))
);
revoke insert, update, delete, truncate on public.shift_withdrawals from anon, authenticated;

-- Everybody's list of open shifts follows this table in place of the shifts: a hundred that are published together would keep
-- all other news waiting. Each statement that adds, changes or deletes shifts of these lists adds one row.
create table public.offer_changes (
  id uuid primary key default gen_random_uuid(),
  shift_ids uuid[] not null,
  -- Whether one of them is open now, and so may be new to anybody's list.
  has_open boolean not null,
  changed_at timestamptz not null default now()
);
alter table public.offer_changes enable row level security;
create policy "staff" on public.offer_changes for select to authenticated using ((select caller.is_staff()));
revoke insert, update, delete, truncate on public.offer_changes from anon, authenticated;

alter publication supabase_realtime add table public.shift_interest, public.availability_blocks,
  public.shift_trade_requests, public.shift_withdrawals, public.offer_changes;
alter table public.shift_interest replica identity full;
-- Phones follow these tables, since they decide which shifts people are offered.
alter publication supabase_realtime add table public.venues, public.venue_authorized_users;

-- Who may work what ------------------------------------------------------------------------------------------------

-- The states where a person may work. The regions that a manager has chosen count in place of the older list.
create function market.states_of(person staff.people) returns text[]
language sql stable set search_path = '' as $$
  select array_agg(bubble_id) || array_agg(abbreviation) from public.us_states
  where bubble_id = person.home_state_id
    or array[bubble_id, abbreviation] && coalesce(person.authorized_regions, person.authorized_states)
$$;

-- The shifts of dispatchers have the name of their desk, RIDARU, as their type.
create function market.has_role(person staff.people, type text) returns boolean
language sql immutable as $$
  select coalesce(type is null or type = person.primary_role or type = any (person.approved_roles)
    or type = 'RIDARU' and 'Dispatcher' = any (person.approved_roles || person.primary_role), false)
$$;

-- The published shifts to come for which the person has the role, and which are open to them, or only those that are also in
-- `among`. (Like others below, this function sets no search path, so that Postgres inlines it in queries.)
create function market.shifts_for(person staff.people, among uuid[] default null) returns setof public.shifts
language sql stable as $$
  select s.* from public.shifts s
  left join public.events e on e.bubble_id = s.event
  left join public.venues v on v.bubble_id = e.venue
  where s.status in ('Open', 'Assigned', 'Confirmed') and s.shift_start_date > now()
    and (among is null or s.id = any (among))
    and market.has_role(person, s.type)
    and (coalesce(s.state_visibility, '{}') = '{}' or s.state_visibility && (select market.states_of(person)))
    and (coalesce(e.division_visibility, '{}') = '{}' or staff.division_of(person) = any (e.division_visibility))
    and (v.is_restricted is not true or exists (
      select from public.venue_authorized_users listed
      where listed.venue_bubble_id = v.bubble_id and listed.user_id = person.auth_user_id
    ))
$$;

-- The event's venue, if it takes only the people on its list and the person isn't one of them.
create function market.venue_closed_to(person uuid, of_event text) returns setof public.venues
language sql stable as $$
  select v.* from public.events e join public.venues v on v.bubble_id = e.venue
  where e.bubble_id = of_event and v.is_restricted and not exists (
    select from public.venue_authorized_users listed join staff.people p on p.auth_user_id = listed.user_id
    where listed.venue_bubble_id = v.bubble_id and p.id = person
  )
$$;

-- Why a bid doesn't count at the moment. Since it was made, the venue may have been restricted, a manager may have taken the
-- role from the bidder, or the shift may need another one.
create function market.kept_out(person staff.people, of_event text, type text) returns text
language sql stable set search_path = '' as $$
  select case when not market.has_role(person, type) then 'Not approved as ' || type
    else (select concat('Not authorized at ', name) from market.venue_closed_to(person.id, of_event)) end
$$;

-- The person's blocked times that overlap with this time.
create function market.blocks_across(person uuid, starts timestamptz, ends timestamptz)
returns setof public.availability_blocks
language sql stable as $$
  select b.* from public.availability_blocks b
  where b.user_id = person and shift_life.overlap(b.starts_at, b.ends_at, starts, ends)
$$;

-- The person's shifts that overlap with this time. Only schedulers may know of drafts.
create function market.shifts_across(
  person staff.people, starts timestamptz, ends timestamptz, except_shift uuid default null, with_drafts boolean default false
) returns setof public.shifts
language sql stable as $$
  select s.* from public.shifts s
  where s.provider = person.bubble_user_id and shift_life.overlap(s.shift_start_date, s.shift_end_date, starts, ends)
    and s.status not in ('Cancelled', 'Completed', 'Empty') and s.id is distinct from except_shift
    and (with_drafts or not shift_life.is_draft(s.status))
$$;

-- The first of the person's shifts that overlap with this time.
create function market.shift_across(
  person staff.people, starts timestamptz, ends timestamptz, except_shift uuid default null, with_drafts boolean default false
) returns public.shifts
language sql stable set search_path = '' as $$
  select s from market.shifts_across(person, starts, ends, except_shift, with_drafts) s order by s.shift_start_date limit 1
$$;

-- A key that identical openings share. Providers answer them, and schedulers fill them, as one pool.
create function market.pool_key(shift public.shifts) returns text
language sql stable as $$
  select md5(concat_ws('|', coalesce(shift.event, ''), coalesce(shift.type, ''),
    extract(epoch from shift.shift_start_date), extract(epoch from shift.shift_end_date),
    coalesce(shift.assigned_facility, ''), coalesce(shift.assigned_unit, '')))
$$;

-- The shifts that are identical to one of the given shifts, and those themselves. Drafts and cancelled shifts are in no
-- pool.
create function market.pool_of(p_shift_bubble_ids text[]) returns setof public.shifts
language sql stable set search_path = '' as $$
  select s.* from public.shifts s
  where shift_life.is_on(s.status) and (s.shift_start_date, market.pool_key(s)) in (
    select named.shift_start_date, market.pool_key(named) from public.shifts named
    where named.bubble_id = any (p_shift_bubble_ids)
  )
$$;

-- Whether a scheduler may still choose among those who asked for the shift: their bids count for all identical openings.
create function market.is_undecided(shift public.shifts) returns boolean
language sql stable set search_path = '' as $$
  select shift_life.holder(shift) is null
    or exists (select from market.pool_of(array[shift.bubble_id]) alike where alike.provider is null)
$$;

-- The shifts that the person has among this one and those that are identical to it. (This function sets no search path, so
-- that Postgres inlines it in queries.)
create function market.places_in_pool(person text, shift public.shifts) returns setof public.shifts
language sql stable as $$
  select own.* from public.shifts own
  where own.provider = person and own.shift_start_date = shift.shift_start_date and shift_life.is_on(own.status)
    and market.pool_key(own) = market.pool_key(shift)
$$;

-- The shifts that stay in a pool when an opening leaves it. None if the opening only becomes a draft, as nobody may hear of
-- that.
create function market.pool_without(before public.shifts, after public.shifts) returns setof public.shifts
language sql stable set search_path = '' as $$
  select s.* from public.shifts s
  where before.status = 'Open' and before.provider is null and not shift_life.is_draft(after.status)
    and (after.status = 'Cancelled' or market.pool_key(after) <> market.pool_key(before))
    and s.shift_start_date = before.shift_start_date and shift_life.is_on(s.status)
    and market.pool_key(s) = market.pool_key(before)
$$;

-- Locks a pool, so that two schedulers decide on it one after the other, and each of them on its current state.
create function market.lock_pool(p_shift_bubble_ids text[]) returns uuid[]
language plpgsql set search_path = '' as $$
declare pool constant uuid[] := array(select id from market.pool_of(p_shift_bubble_ids));
begin
  perform from public.shifts
  where id = any (pool) or bubble_id = any (p_shift_bubble_ids)
    -- Drafts are in no pool. But providers who bid on them before still wait for identical openings, so these are locked
    -- too.
    or id in (
      select alike.id from public.shifts draft join public.shift_interest i on i.shift_id = draft.id,
      lateral market.still_wanted(i.user_id, market.as_answered(draft, i)) alike
      where draft.bubble_id = any (p_shift_bubble_ids) and shift_life.is_draft(draft.status)
    )
  order by id for no key update;
  -- Some shifts may have been moved before they were locked.
  return array(select id from market.pool_of(p_shift_bubble_ids) where id = any (pool) order by id);
end $$;

create function market.event_name(shift public.shifts) returns text
language sql stable set search_path = '' as $$
  select coalesce((select event_name from public.events where bubble_id = shift.event), 'another event')
$$;
