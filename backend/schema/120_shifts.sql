-- Shifts and timesheets: who works when, and the hours that they worked.

create schema shift_life;
grant usage on schema shift_life to authenticated, service_role;

-- Only schedulers see drafts. (This function and the next ones set no search path, so that Postgres inlines them in
-- queries.)
create function shift_life.is_draft(status text) returns boolean
language sql immutable as $$ select coalesce(status in ('Unpublished', 'Pending'), false) $$;

-- Whether a shift with this status takes place, or took place.
create function shift_life.is_on(status text) returns boolean
language sql immutable as $$ select coalesce(status not in ('Unpublished', 'Pending', 'Cancelled', 'Empty'), false) $$;

-- Two shifts don't overlap if one begins when the other ends.
create function shift_life.overlap(
  starts timestamptz, ends timestamptz, other_starts timestamptz, other_ends timestamptz
) returns boolean
language sql immutable as $$ select starts < other_ends and ends > other_starts $$;

-- Whether the times are those that the caller's screen showed. Phones know times to the millisecond. Some versions of the
-- app don't send what they showed: then the answer is yes.
create function shift_life.are_as_seen(
  seen_start timestamptz, seen_end timestamptz, starts timestamptz, ends timestamptz
) returns boolean
language sql stable as $$
  select seen_start is null or (date_trunc('milliseconds', seen_start), date_trunc('milliseconds', seen_end))
    is not distinct from (date_trunc('milliseconds', starts), date_trunc('milliseconds', ends))
$$;

create table public.shifts (
  id uuid primary key default gen_random_uuid(),
  bubble_id text not null unique,
  event text references public.events (bubble_id) on update cascade,
  provider text,
  type text,
  status text not null default 'Unpublished' check (status in ('Unpublished', 'Pending', 'Open', 'Assigned', 'Confirmed',
    'In Progress', 'Completed', 'Cancelled', 'Empty')),
  shift_start_date timestamptz,
  shift_end_date timestamptz,
  assigned_facility text,
  assigned_unit text,
  shift_notes text,
  state_visibility text[],
  mode text,
  tab text,
  confirmation timestamptz,
  enroute timestamptz,
  -- The time of arrival that the provider gave.
  enroute_eta timestamptz,
  clock_in timestamptz,
  clock_out timestamptz,
  last_nudged_at timestamptz,
  last_extended_at timestamptz,
  timesheets text[],
  tech_bag_required boolean,
  requires_wrap_up boolean,
  wrap_up_completed boolean,
  wrap_up_notes text,
  wrap_up_released_by text,
  wrap_up_submitted_at timestamptz,
  trade_requested boolean,
  trade_notes text,
  trade_offered_at timestamptz,
  created_by text,
  created_date timestamptz not null default now(),
  modified_date timestamptz not null default now(),
  sync_source text,
  constraint "a shift ends after it begins" check (
    shift_end_date >= shift_start_date
  ),
  constraint "phones can read its times" check (
    least(shift_start_date, wrap_up_submitted_at, trade_offered_at) >= '1900-01-01Z'
    and greatest(shift_end_date, wrap_up_submitted_at, trade_offered_at) < '2200-01-01Z'
  ),
  constraint "a shift is short" check (
    length(concat(bubble_id, type, state_visibility, assigned_facility, assigned_unit, mode, tab, sync_source)) <= 10000
  ),
  constraint "notes are short" check (
    length(concat(shift_notes, wrap_up_notes, wrap_up_released_by, trade_notes)) <= 50000
  )
);
-- Whose shift it is, as far as people outside the office can know.
create function shift_life.holder(shift public.shifts) returns text
language sql immutable as $$ select case when shift_life.is_on(shift.status) then nullif(shift.provider, '') end $$;

create index on public.shifts (provider, shift_start_date);
create index on public.shifts (provider, shift_end_date);
create index on public.shifts (event);
create index on public.shifts (provider) where clock_in is not null and clock_out is null;
create index on public.shifts (shift_start_date);
create index on public.shifts (shift_end_date);
-- Open shifts and drafts are few among all shifts, and screens list them by themselves.
create index on public.shifts (status, shift_start_date) where status in ('Open', 'Unpublished');

alter table public.shifts enable row level security;
create policy "published shifts, and drafts for schedulers" on public.shifts for select to authenticated using (
  not shift_life.is_draft(status)
    and ((select caller.is_staff()) or provider = (select (caller.person()).bubble_user_id))
  or (select (caller.person()).p_scheduling)
);
create policy "schedulers make drafts" on public.shifts for insert to authenticated
  with check (status = 'Unpublished' and (select (caller.person()).p_scheduling));
create policy "providers keep their own shifts" on public.shifts for update to authenticated using (
  provider = (select (caller.person()).bubble_user_id) or (select (caller.person()).p_scheduling)
);

-- A tent can't be taken down while shifts are assigned to it. Drafts count too, though the caller may not see them.
create function public.keep_staffed_facilities() returns trigger
language plpgsql security definer set search_path = '' as $$
declare shifts constant integer := count(*) from public.shifts where assigned_facility = old.bubble_id;
begin
  if shifts > 0 then
    raise exception 'Shifts are assigned to this facility' using errcode = '23503', detail = shifts;
  end if;
  return old;
end $$;
create trigger keep_staffed_facilities before delete on public.medical_facilities
  for each row execute function public.keep_staffed_facilities();

-- A shift's status, provider and clock times change through functions only.
revoke insert, update, delete, truncate on public.shifts from anon, authenticated;
grant insert (bubble_id, event, provider, type, status, shift_start_date, shift_end_date, assigned_facility,
  assigned_unit, shift_notes, state_visibility, mode, tab, tech_bag_required, requires_wrap_up, created_by,
  created_date, modified_date, sync_source) on public.shifts to authenticated;
grant update (wrap_up_completed, wrap_up_notes, wrap_up_released_by, wrap_up_submitted_at, trade_requested, trade_notes,
  trade_offered_at, modified_date, sync_source) on public.shifts to authenticated;

create table public.timesheets (
  id uuid primary key default gen_random_uuid(),
  bubble_id text unique,
  type text,
  task text,
  category text,
  status text not null default 'Pending' check (status in ('In Progress', 'Pending', 'Ready to Submit', 'Submitted', 'Approved',
    'Exported for Payout', 'Rejected', 'Discarded')),
  -- Whose hours they are: an account's id, or the legacy id of somebody who had none.
  contractor text,
  -- The shift's id, or its legacy id in older rows.
  source_shift text,
  linked_event text,
  -- The times that count. A reviewer may correct them, which leaves the actual times as they are.
  time_start timestamptz,
  time_end timestamptz,
  -- When a reviewer started these hours without a shift, if a later check-in took them over.
  begun_without_shift_at timestamptz,
  actual_time_start timestamptz,
  actual_time_end timestamptz,
  timesheet_date timestamptz,
  time_interval integer,
  total_time_worked text,
  notes text,
  check_in_lat double precision check (check_in_lat between -90 and 90),
  check_in_long double precision check (check_in_long between -180 and 180),
  check_out_lat double precision check (check_out_lat between -90 and 90),
  check_out_long double precision check (check_out_long between -180 and 180),
  edited_by_user boolean,
  approver text,
  approval_date_time timestamptz,
  flags text[] not null default '{}',
  -- What the reviewer is to ask before they approve.
  questions text[] not null default '{}',
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  constraint "notes are short" check (length(concat(category, task, notes)) <= 50000)
);
create index on public.timesheets (source_shift);
create index on public.timesheets (contractor, timesheet_date);

alter table public.timesheets enable row level security;
create policy "own hours, and all for those who review or pay them" on public.timesheets for select to authenticated
  using (
    contractor in ((select caller.account()::text), (select (caller.person()).bubble_user_id))
    or (select (caller.person()).p_time_review or (caller.person()).p_payroll or (caller.person()).p_scheduling)
  );
revoke insert, update, delete, truncate on public.timesheets from anon, authenticated;

-- One shift ran straight into the next: the provider is asked whether they are still on site.
create table public.shift_rollover_pending (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references staff.people (id) on delete cascade,
  prev_shift_id text not null references public.shifts (bubble_id) on update cascade on delete cascade,
  next_shift_id text not null references public.shifts (bubble_id) on update cascade on delete cascade,
  boundary_at timestamptz not null,
  status text not null default 'awaiting_confirm' check (status in ('awaiting_confirm', 'confirmed', 'rejected',
    'cancelled')),
  reason text,
  answered_at timestamptz,
  created_at timestamptz not null default now(),
  unique (prev_shift_id, next_shift_id)
);
create index on public.shift_rollover_pending (next_shift_id);

alter table public.shift_rollover_pending enable row level security;
create policy "own rollovers" on public.shift_rollover_pending for select to authenticated
  using (user_id = (select (caller.person()).id));
revoke insert, update, delete, truncate on public.shift_rollover_pending from anon, authenticated;

-- The people to call about an event.
create function public.resolve_event_poc_contacts(p_bubble_ids text[])
returns table (bubble_user_id text, full_name text, first_name text, last_name text, phone text)
language sql stable set search_path = '' as $$
  select u.bubble_user_id, u.full_name, u.first_name, u.last_name, u.phone
  from public.users u where u.bubble_user_id = any (p_bubble_ids) and not u.disabled
$$;

-- Only the tables of this publication announce their changes to the app.
alter publication supabase_realtime add table public.events, public.shifts, public.shift_rollover_pending;
-- Who follows some of a table's rows by anything but their key hears of deleted ones only if these are published whole.
alter table public.events replica identity full;
alter table public.shifts replica identity full;
