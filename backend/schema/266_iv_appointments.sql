-- IV therapy that customers have booked. Providers take open appointments and work them to their end.

create function staff.gives_iv(person staff.people) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(person.p_hydration and not staff.is_gone(person), false)
$$;

create table public.hviv_customers (
  id uuid primary key default gen_random_uuid(),
  bubble_id text not null unique,
  full_name text,
  first_name text,
  last_name text,
  email text,
  phone text,
  waiver_signed boolean
);

create table public.hviv_appointments (
  id uuid primary key default gen_random_uuid(),
  bubble_id text unique,
  status text default 'pending'
    check (status in ('pending', 'confirmed', 'en_route', 'in_progress', 'completed', 'cancelled')),
  -- The day and the hour, in local time.
  date date,
  time integer check (time between 0 and 23),
  type text,
  location_name text,
  concierge_room text,
  notes text check (length(notes) <= 50000),
  payment_status text,
  payment_amount numeric,
  gratuity numeric,
  staff_booking boolean,
  assigned_provider text references staff.people (bubble_user_id) on update cascade on delete set null,
  earlier_providers text[] not null default '{}',
  customer text references public.hviv_customers (bubble_id) on update cascade on delete set null,
  created_at timestamptz not null default now()
);
create index on public.hviv_appointments (assigned_provider, date);
create index on public.hviv_appointments (customer);
create index on public.hviv_appointments (date) where status not in ('completed', 'cancelled');

create schema iv;
grant usage on schema iv to authenticated, service_role;

-- Whether the appointment waits for a provider. That is also so for a therapy whose provider had to leave in the middle of
-- it. (This function and the next set no search path, so that Postgres can use its indexes for them.)
create function iv.is_open(appointment public.hviv_appointments) returns boolean
language sql immutable as $$
  select appointment.assigned_provider is null and appointment.status in ('pending', 'in_progress')
$$;

-- Whether the appointment's day isn't over yet everywhere in the country. A therapy in progress may go on past midnight.
create function iv.is_current(appointment public.hviv_appointments) returns boolean
language sql stable as $$
  select appointment.date >= (now() at time zone 'Pacific/Honolulu')::date - (appointment.status = 'in_progress')::integer
$$;

create table public.hviv_line_items (
  id uuid primary key default gen_random_uuid(),
  appointment text not null references public.hviv_appointments (bubble_id) on update cascade on delete cascade,
  item_name text,
  qty integer,
  line_total numeric,
  status text,
  start_time timestamptz,
  end_time timestamptz
);
create index on public.hviv_line_items (appointment);

alter table public.hviv_appointments enable row level security;
create policy "open ones and one's own" on public.hviv_appointments for select to authenticated using (
  assigned_provider = (select (caller.person()).bubble_user_id)
  or iv.is_open(hviv_appointments) and iv.is_current(hviv_appointments) and (select staff.gives_iv(caller.person()))
);
-- A provider who may no longer begin a therapy still brings the one in progress to its end.
create policy "one's own" on public.hviv_appointments for update to authenticated
  using (assigned_provider = (select (caller.person()).bubble_user_id))
  with check (assigned_provider = (select (caller.person()).bubble_user_id) and status is not null);
revoke insert, update, delete, truncate on public.hviv_appointments from anon, authenticated;
grant update (status, notes) on public.hviv_appointments to authenticated;

-- An appointment that is over keeps its status. Its notes can still change, as some may have been written without a network.
create function iv.keep_end() returns trigger language plpgsql set search_path = '' as $$
begin
  if new.status <> old.status then raise exception 'This appointment is already over.'; end if;
  return new;
end $$;
create trigger keep_end before update of status on public.hviv_appointments for each row
  when (old.status in ('completed', 'cancelled')) execute function iv.keep_end();

create function iv.remember_provider() returns trigger language plpgsql set search_path = '' as $$
begin
  new.earlier_providers := array_append(array_remove(old.earlier_providers, old.assigned_provider), old.assigned_provider);
  return new;
end $$;
create trigger remember_provider before update of assigned_provider on public.hviv_appointments for each row
  when (old.assigned_provider is distinct from new.assigned_provider and old.assigned_provider is not null)
  execute function iv.remember_provider();

-- Saves notes that began as `p_before`. What others wrote meanwhile stays. A provider who has handed the appointment on, or
-- was deactivated, may have written notes without a network: these belong to the patient too. Only the appointment's current
-- provider gets back what is stored now.
create function public.save_hviv_notes(p_id uuid, p_text text, p_before text) returns text
language plpgsql security definer set search_path = '' as $$
declare
  writer constant staff.people := (select p from staff.people p where auth_user_id = auth.uid());
  is_holder boolean;
  stored text;
  added text;
begin
  select coalesce(notes, ''), assigned_provider is not distinct from writer.bubble_user_id into stored, is_holder
  from public.hviv_appointments
  where id = p_id and writer.bubble_user_id = any (earlier_providers || assigned_provider) for no key update;
  perform caller.must(found);
  if stored = p_before or is_holder and starts_with(stored, p_before)
    -- An earlier try may have stored this text, and only its answer got lost.
    and not (length(p_text) >= length(p_before) and starts_with(stored, p_text)
      and substr(stored, length(p_text) + 1) !~ '^\w') then
    stored := concat_ws(e'\n', nullif(p_text, ''), nullif(ltrim(substr(stored, length(p_before) + 1), e' \n'), ''));
  elsif not starts_with(stored, p_text) then
    added := trim(case when starts_with(p_text, p_before) then substr(p_text, length(p_before) + 1) else p_text end);
    added := case when is_holder then added else writer.full_name || ': ' || added end;
    if strpos(stored || e'\n', added || e'\n') = 0 then stored := concat_ws(e'\n', stored, added); end if;
  end if;
  update public.hviv_appointments set notes = stored where id = p_id and notes is distinct from stored;
  return case when is_holder and not writer.disabled then stored end;
end $$;

alter table public.hviv_customers enable row level security;
create policy "of appointments that one sees" on public.hviv_customers for select to authenticated
  using (exists (select from public.hviv_appointments where customer = hviv_customers.bubble_id));
revoke insert, update, delete, truncate on public.hviv_customers from anon, authenticated;

alter table public.hviv_line_items enable row level security;
create policy "of appointments that one sees" on public.hviv_line_items for select to authenticated
  using (exists (select from public.hviv_appointments a where a.bubble_id = appointment));
revoke insert, update, delete, truncate on public.hviv_line_items from anon, authenticated;

-- Appointments with their customers and what is booked. Without an id, these are the caller's own until they are done, and
-- those that the caller may accept. With an id, it is any appointment that the caller may see.
create function public.get_hviv_appointments(p_id uuid default null)
returns table (id uuid, status text, date date, "time" integer, type text, location_name text, concierge_room text,
  notes text, payment_status text, payment_amount numeric, gratuity numeric, assigned_provider text, customer jsonb,
  line_items jsonb)
language sql stable set search_path = '' as $$
  select a.id, a.status, a.date, a.time, a.type, a.location_name, a.concierge_room, a.notes, a.payment_status,
    a.payment_amount, a.gratuity, a.assigned_provider, to_jsonb(c) - 'id',
    (select coalesce(jsonb_agg(jsonb_build_object('id', i.id, 'itemName', coalesce(i.item_name, ''),
      'qty', coalesce(i.qty, 1), 'lineTotal', coalesce(i.line_total, 0)) order by i.item_name), '[]')
    from public.hviv_line_items i where i.appointment = a.bubble_id)
  from public.hviv_appointments a left join public.hviv_customers c on c.bubble_id = a.customer
  where case when p_id is null then a.status not in ('completed', 'cancelled') else a.id = p_id end
  order by a.date, a.time, a.id
$$;

-- The first provider who accepts an appointment has it. A request that is repeated after a lost answer succeeds too.
create function public.claim_hviv_appointment(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare me staff.people := caller.person();
begin
  perform caller.must(staff.gives_iv(me) and me.bubble_user_id is not null);
  update public.hviv_appointments a set assigned_provider = me.bubble_user_id,
    status = case status when 'pending' then 'confirmed' else status end
  where id = p_id and iv.is_open(a);
  if not found and not exists (
    select from public.hviv_appointments where id = p_id and assigned_provider = me.bubble_user_id
  ) then
    raise exception 'Somebody else has already accepted this appointment.';
  end if;
end $$;

-- An appointment in words, such as: Thu, Dec 24, 15:00 · Harbor Lounge · Room 1204
create function iv.summary_of(appointment public.hviv_appointments) returns text
language sql stable set search_path = '' as $$
  select concat_ws(' · ', to_char(appointment.date + make_interval(hours => appointment.time), 'Dy, Mon FMDD, HH24:MI'),
    coalesce(appointment.location_name, case when appointment.type is distinct from 'in_room' then 'IV Lounge' end),
    'Room ' || appointment.concierge_room)
$$;

-- Prepares notices about appointments, which open the appointment for people who may see it. No phone sends these notices,
-- so the server needn't wait for one.
create function iv.tell(people staff.people[], title text, of_one text, of_many text,
  appointments public.hviv_appointments[], provider staff.people
) returns void language sql set search_path = '' as $$
  insert into market.prepared_notices (state, news, notice)
  select 'late', ('iv ' || provider.id, array[a.id], false)::market.news, market.notice(those, title, iv.summary_of(a),
    jsonb_build_object('type', 'iv_provider_changed', 'appointmentId', case when may_see then a.id end))
    || market.to_count(array[of_one, 'appointments ' || of_many])
    -- The provider hears what they have lost, whatever rights they have.
    || market.for_holders_of(case when provider.id <> (people[1]).id then '{p_hydration,p_scheduling}'::text[] end)
  from unnest(appointments) a, (
    select array_agg(person.bubble_user_id) as those, staff.gives_iv(person) as may_see
    from unnest(people) person group by may_see
  ) readers
  order by a.date, a.time
$$;

-- The colleagues who can take an open appointment, or find somebody who does.
create function iv.colleagues_of(person staff.people) returns staff.people[]
language sql stable set search_path = '' as $$
  select array(
    select p from staff.people p
    where (p_hydration or p_scheduling) and not staff.is_gone(p) and bubble_user_id <> person.bubble_user_id
  )
$$;

-- Providers who may no longer give IV therapy lose the appointments that they had accepted: these are open again. A therapy
-- in progress is left to its provider, unless they were deactivated or are no longer staff.
create function iv.free_appointments() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  is_gone constant boolean := staff.is_gone(new);
  freed public.hviv_appointments[];
  running public.hviv_appointments[];
begin
  with open_again as (
    update public.hviv_appointments a set assigned_provider = null,
      status = case status when 'in_progress' then status else 'pending' end
    where assigned_provider = new.bubble_user_id and iv.is_current(a)
      and (status in ('confirmed', 'en_route') or status = 'in_progress' and is_gone)
    returning a
  )
  select array_agg(a) filter (where (a).status <> 'in_progress'), array_agg(a) filter (where (a).status = 'in_progress')
  into freed, running from open_again;
  perform iv.tell(iv.colleagues_of(new), new.full_name || ' can''t give IV therapy',
    'This appointment needs somebody else', 'need somebody else', freed, new);
  -- Phones show the latest notice first, so the urgent one comes last.
  perform iv.tell(iv.colleagues_of(new), new.full_name || ' can''t finish an IV in progress',
    'This appointment needs somebody else', 'need somebody else', running, new);
  if not is_gone then
    perform iv.tell(array[new], 'Your IV appointments have changed', 'Somebody else will come',
      'go to others', freed, new);
  end if;
  return null;
end $$;
create trigger free_appointments after update of disabled, user_level, p_hydration on staff.people for each row
  when (staff.gives_iv(old) and not staff.gives_iv(new) or not staff.is_gone(old) and staff.is_gone(new))
  execute function iv.free_appointments();

-- Keeps unsent notices about an appointment up to date. Once somebody has taken it, or it is cancelled, nobody need look for
-- a provider any more. The provider who has lost it hears of that all the same.
create function iv.follow_news() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'DELETE' or iv.is_open(old) and not iv.is_open(new) then
    delete from market.prepared_notices
    where state <> 'sent' and (news).details = array[old.id::text]
      and notice -> 'recipients' <> jsonb_build_array(old.earlier_providers[cardinality(old.earlier_providers)]);
  else
    update market.prepared_notices set notice = notice || jsonb_build_object('body', iv.summary_of(new))
    where state <> 'sent' and (news).details = array[new.id::text];
  end if;
  return null;
end $$;
create trigger follow_news after delete or update of assigned_provider, status, date, time, location_name, concierge_room
  on public.hviv_appointments for each row execute function iv.follow_news();

-- When a provider cancels an appointment, its customer still waits, and schedulers have to tell them.
create function iv.tell_of_cancellation() returns trigger language plpgsql security definer set search_path = '' as $$
declare me constant staff.people := caller.person();
begin
  if me.id is not null then
    perform market.tell(array(select p from staff.people p where p_scheduling and p.id <> me.id),
      me.full_name || ' cancelled IV therapy', concat_ws(' · ', (
        select concat_ws(', ', coalesce(nullif(full_name, ''), concat_ws(' ', first_name, last_name)),
          coalesce(regexp_replace(nullif(phone, ''), '^(?:\+?1)?(\d{3})(\d{3})(\d{4})$', '(\1) \2-\3'), email))
        from public.hviv_customers where bubble_id = new.customer
      ), iv.summary_of(new), case new.payment_status
        when 'paid' then concat('Already paid', to_char(new.payment_amount, '": $"FM999999990.00'),
          to_char(nullif(new.gratuity, 0), '" + $"FM999999990.00" gratuity"'))
      end), '{"type": "iv_provider_changed"}', rights => '{p_scheduling}');
  end if;
  return null;
end $$;
create trigger tell_of_cancellation after update of status on public.hviv_appointments for each row
  when (new.status = 'cancelled' and old.status is distinct from new.status) execute function iv.tell_of_cancellation();

-- Phones aren't told of a change in an appointment that they may no longer see, so they learn of it here.
create table public.hviv_withdrawals (
  appointment_id uuid primary key references public.hviv_appointments on delete cascade,
  withdrawn_at timestamptz not null default now()
);
alter table public.hviv_withdrawals enable row level security;
create policy "whoever sees open ones" on public.hviv_withdrawals for select to authenticated
  using ((select staff.gives_iv(caller.person())));
revoke insert, update, delete, truncate on public.hviv_withdrawals from anon, authenticated;

create function iv.withdraw() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  insert into public.hviv_withdrawals (appointment_id) values (new.id)
  on conflict (appointment_id) do update set withdrawn_at = excluded.withdrawn_at;
  return null;
end $$;
create trigger withdraw after update of assigned_provider, status on public.hviv_appointments for each row
  when (old.assigned_provider is distinct from new.assigned_provider
    or old.assigned_provider is null and old.status is distinct from new.status)
  execute function iv.withdraw();

alter publication supabase_realtime add table public.hviv_appointments, public.hviv_withdrawals;
