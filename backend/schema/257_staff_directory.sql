-- How managers find people, with what a list shows of each.

-- Whether a manager has to see to this person: they lack a role or a home state, or one of their certificates waits to be
-- checked.
create function staff.needs_attention(person staff.people) returns boolean
language sql stable security definer set search_path = '' as $$
  select not staff.is_gone(person) and (
    coalesce(person.primary_role, person.role, '') = '' or coalesce(person.home_state_id, '') = ''
    or exists (select from public.trainings where contractor = person.bubble_user_id and not verified)
  )
$$;

-- The people with a shift today, by the calendar of the place where the event is.
create function staff.scheduled_today() returns setof text
language sql stable security definer set search_path = '' as $$
  select distinct provider from public.shifts, coalesce(public.event_zone(event), 'UTC') zone
  where shift_start_date between now() - interval '1 day' and now() + interval '1 day' and shift_life.is_on(status)
    and provider <> '' and id not in (select shift_life.forsaken())
    and (shift_start_date at time zone zone)::date = (now() at time zone zone)::date
$$;
revoke execute on function staff.needs_attention, staff.scheduled_today from public;

create function staff.is_active_now(person staff.people) returns boolean
language sql stable as $$ select coalesce(person.last_active_at > now() - interval '2 minutes', false) $$;

create function public.admin_search_users(p_filters jsonb default '{}', p_cursor integer default 0, p_limit integer default 100)
returns table (
  id uuid, bubble_user_id text, first_name text, last_name text, full_name text, email text, phone text, phone_e164 text,
  primary_role text, role text, level_display text, user_level integer, home_division text, home_state_id text,
  avatar_url text, disabled boolean, current_shift text, current_facility text, bubble_created_date timestamptz,
  created_at timestamptz, last_active_at timestamptz, has_unverified_training boolean, total_count bigint
)
language plpgsql stable security definer set search_path = '' as $$
declare
  searched text := staff.plain(coalesce(p_filters ->> 'query', ''));
  digits text := regexp_replace(searched, '\D', '', 'g');
  is_number boolean := length(digits) >= 3 and searched !~ '[[:alpha:]@]';
  states text[] := array(
    select unnest(array[s.bubble_id, s.abbreviation]) from public.us_states s where s.name = p_filters ->> 'homeState');
  asks_for constant text[] := array(select key from jsonb_each(p_filters) where value = 'true');
  scheduled text[] := case when 'scheduledToday' = any (asks_for) then array(select staff.scheduled_today()) end;
begin
  perform caller.must(staff.manages_people(caller.person()));
  return query
  with running as materialized (select * from staff.running_shifts(null)),
  page as (
    select p.*, running.shift, count(*) over () as matches,
      searched <> '' and starts_with(staff.plain(p.full_name), searched) as comes_first
    from staff.people p left join running on running.provider = p.bubble_user_id
    where (searched = ''
        or strpos(staff.plain(concat_ws(' ', p.full_name, p.first_name, p.last_name, p.email)), searched) > 0
        or is_number and strpos(regexp_replace(concat_ws(' ', p.phone, p.phone_e164), '[^0-9 ]', '', 'g'), digits) > 0)
      and coalesce(p_filters ->> 'role', '') in ('', coalesce(p.primary_role, p.role))
      and coalesce(p_filters ->> 'division', '') in ('', staff.division_of(p))
      and (coalesce(p_filters ->> 'homeState', '') = '' or p.home_state_id = any (states))
      and case p_filters ->> 'status' when 'active' then not p.disabled when 'inactive' then p.disabled else true end
      and coalesce(p.user_level, 1) >= coalesce((p_filters ->> 'levelNumber')::integer, 0)
      and ('activeNow' <> all (asks_for) or staff.is_active_now(p))
      and ('checkedIn' <> all (asks_for) or running.shift is not null)
      and (scheduled is null or p.bubble_user_id = any (scheduled))
      and ('needsAttention' <> all (asks_for) or staff.needs_attention(p))
    order by comes_first desc, lower(p.full_name), p.id
    offset greatest(p_cursor, 0) limit least(greatest(p_limit, 1), 200)
  )
  select p.id, p.bubble_user_id, p.first_name, p.last_name, p.full_name, p.email, p.phone, p.phone_e164, p.primary_role,
    p.role, p.level_display, p.user_level, p.home_division, p.home_state_id, p.avatar_url, p.disabled, p.shift,
    p.current_facility, p.bubble_created_date, p.created_at, p.last_active_at,
    exists (select from public.trainings t where t.contractor = p.bubble_user_id and not t.verified), p.matches
  from page p order by p.comes_first desc, lower(p.full_name), p.id;
end $$;

create function public.admin_user_stats()
returns table (total bigint, active_now bigint, scheduled_today bigint, checked_in bigint, needs_attention bigint)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform caller.must(staff.manages_people(caller.person()));
  return query select count(*), count(*) filter (where staff.is_active_now(p)),
    count(*) filter (where p.bubble_user_id in (select staff.scheduled_today())),
    count(*) filter (where p.bubble_user_id in (select provider from staff.running_shifts(null))),
    count(*) filter (where staff.needs_attention(p))
  from staff.people p;
end $$;
