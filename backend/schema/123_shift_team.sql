-- Who works at the same event while this shift lasts, including its own provider. People who have gone home come last. The
-- app uses the first row of each person. People who are no longer staff are left out, unless they have clocked in.
create function public.shift_team_for_shift(p_shift_bubble_id text)
returns table (provider_bubble_id text, full_name text, avatar_url text, role text, shift_type text,
  shift_start_date timestamptz, shift_end_date timestamptz, clock_in timestamptz, clock_out timestamptz)
language sql stable set search_path = '' as $$
  select u.bubble_user_id, u.full_name, u.photo, u.primary_role, s.type, s.shift_start_date, s.shift_end_date, s.clock_in,
    s.clock_out
  from public.shifts viewed
  join public.shifts s on s.id = viewed.id
    or s.event = viewed.event and shift_life.overlap(
      s.shift_start_date, s.shift_end_date, viewed.shift_start_date, viewed.shift_end_date)
  join public.users u on u.bubble_user_id = s.provider
  where viewed.bubble_id = p_shift_bubble_id and shift_life.is_on(s.status)
    and (s.clock_in is not null or not u.disabled and u.user_level > 1)
  order by s.clock_out is not null, s.shift_start_date, u.full_name
$$;
