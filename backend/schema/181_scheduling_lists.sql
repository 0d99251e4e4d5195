-- Events and shifts for schedulers' lists. They are counted here, since a phone can read only a limited number of rows.

-- How many bids wait in the pool of each shift, counted as in the approvals.
create function scheduling.bids_on(shift_ids uuid[]) returns table (shift_id uuid, bids integer)
language sql stable security definer set search_path = '' as $$
  with asked as materialized (
    select s.id, s.shift_start_date as starts, market.pool_key(s) as pool from public.shifts s
    where s.id = any (shift_ids) and s.status in ('Open', 'Assigned', 'Confirmed') and s.shift_start_date > now()
  ), waiting as (
    -- Most shifts have no bids. Times without any are left out, as it takes long to group all shifts that begin at a time.
    select answers.pool, count(*)::int as bids from (
      select distinct starts from asked where exists (
        select from public.shifts alike join public.shift_interest i on i.shift_id = alike.id
        where alike.shift_start_date = starts and i.state = 'interested' and i.admin_outcome is null
      )
    ) at
    cross join lateral market.latest_answers(tstzrange(at.starts, at.starts, '[]')) answers
    where answers.is_waiting group by 1
  )
  select asked.id, waiting.bids from asked join waiting using (pool)
$$;

-- Events at this time, and events that only have a shift then, with the numbers of their shifts at that time. Days are those
-- of the event's time zone. Cancelled shifts don't count.
create function public.scheduling_events(
  p_from timestamptz default null, p_to timestamptz default null, p_upcoming boolean default false,
  p_search text default null, p_venue text default null, p_order text default 'start', p_limit integer default 100
)
returns table (event_id text, event_name text, start_date timestamptz, end_date timestamptz, status text,
  project_label text, venue_id text, venue_name text, venue_city text, time_zone text, total_shifts integer,
  filled_shifts integer, confirmed_shifts integer, unpublished_shifts integer, earliest_shift_start timestamptz,
  latest_shift_end timestamptz, shift_date_count integer, pending_request_count integer, pending_trade_count integer)
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan as $$
begin
  return query
  with found as materialized (
    select e.* from public.events e
    where (nullif(p_search, '') is null
        or e.event_name ilike '%' || regexp_replace(p_search, '([\\%_])', '\\\1', 'g') || '%')
      and (p_venue is null or e.venue = p_venue) and (not p_upcoming or e.end_date > now())
      and (p_from is null or p_to is null or e.start_date < p_to and e.end_date > p_from or e.bubble_id in (
        select s.event from public.shifts s
        where s.shift_start_date < p_to and s.shift_end_date > p_from and s.status <> 'Cancelled'
      ))
    order by case p_order when 'created' then e.created_date when 'modified' then e.modified_date else e.start_date end
      desc nulls last, e.id
    limit least(p_limit, 1000)
  ), asked_for as materialized (
    select shift_id from scheduling.bids_on(array(
      select s.id from found join public.shifts s on s.event = found.bubble_id where s.status = 'Open'
    ))
  ), counted as (
    select s.event, count(*)::int as total, (count(nullif(s.provider, '')) filter (where not is_forsaken))::int as filled,
      (count(*) filter (where (s.confirmation is not null or s.clock_in is not null) and not is_forsaken))::int as confirmed,
      (count(*) filter (where s.status = 'Unpublished'))::int as unpublished, min(s.shift_start_date) as earliest,
      max(s.shift_end_date) as latest,
      count(distinct (s.shift_start_date
        at time zone coalesce(public.venue_zone_first(v.time_zone, found.time_zone), 'UTC'))::date)::int as days,
      (count(*) filter (where s.id in (select shift_id from asked_for)))::int as requests
    from found join public.shifts s on s.event = found.bubble_id left join public.venues v on v.bubble_id = found.venue,
    lateral (select s.id in (select shift_life.forsaken()) as is_forsaken) they
    where s.status <> 'Cancelled'
      and (p_from is null or p_to is null or s.shift_start_date < p_to and s.shift_end_date > p_from)
    group by s.event
  ), trades as (
    select s.event, count(*)::int as total
    from public.shift_trade_requests r join public.shifts s on s.bubble_id = r.shift
    where r.status = 'pending'
      and (p_from is null or p_to is null or s.shift_start_date < p_to and s.shift_end_date > p_from)
    group by s.event
  )
  select e.bubble_id, e.event_name, e.start_date, e.end_date, e.status, e.project_label, e.venue, v.name, v.city,
    public.venue_zone_first(v.time_zone, e.time_zone), coalesce(c.total, 0), coalesce(c.filled, 0), coalesce(c.confirmed, 0),
    coalesce(c.unpublished, 0), c.earliest, c.latest, coalesce(c.days, 0), coalesce(c.requests, 0), coalesce(t.total, 0)
  from found e
  left join public.venues v on v.bubble_id = e.venue
  left join counted c on c.event = e.bubble_id
  left join trades t on t.event = e.bubble_id
  order by case p_order when 'created' then e.created_date when 'modified' then e.modified_date else e.start_date end
    desc nulls last, e.id;
end $$;

-- Shifts with all that their cards show, the earliest first. Returns up to a thousand after the first `p_skip`.
create function public.scheduling_shifts(
  p_event text default null, p_status text default null, p_overlap_start timestamptz default null,
  p_overlap_end timestamptz default null, p_from timestamptz default null, p_to timestamptz default null,
  p_shift text default null, p_skip integer default 0
)
returns table (shift_id text, event_id text, event_name text, project_label text, venue_id text, venue_name text,
  venue_address jsonb, time_zone text, facility_name text, type text, status text, provider text,
  shift_start_date timestamptz, shift_end_date timestamptz, confirmation timestamptz, enroute timestamptz,
  enroute_eta timestamptz, clock_in timestamptz, clock_out timestamptz, shift_notes text, tech_bag_required boolean,
  interested integer, trades integer, is_forsaken boolean)
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan as $$
begin
  return query
  -- Shifts are found first and then sorted. Otherwise, Postgres goes through the shifts of all years by their start to find
  -- the first thousand.
  with found as materialized (
    select * from public.shifts s
    where (p_event is null or s.event = p_event) and (p_status is null or s.status = p_status)
      and (p_shift is null or s.bubble_id = p_shift)
      and (p_overlap_end is null or s.shift_start_date < p_overlap_end)
      and (p_overlap_start is null or s.shift_end_date > p_overlap_start)
      and (p_from is null or s.shift_start_date >= p_from) and (p_to is null or s.shift_end_date <= p_to)
  ), page as (
    select * from found s order by s.shift_start_date, s.bubble_id limit 1000 offset p_skip
  )
  select s.bubble_id, s.event, e.event_name, e.project_label, e.venue, v.name,
    jsonb_build_object('full_address', v.full_address, 'street_address', v.street_address, 'city', v.city, 'state', v.state,
      'zip_code', v.zip_code),
    public.venue_zone_first(v.time_zone, e.time_zone), f.facility_name, s.type, s.status, s.provider, s.shift_start_date,
    s.shift_end_date, s.confirmation, s.enroute, s.enroute_eta, s.clock_in, s.clock_out, s.shift_notes, s.tech_bag_required,
    coalesce(asked_for.bids, 0),
    (select count(*)::int from public.shift_trade_requests r where r.shift = s.bubble_id and r.status = 'pending'),
    s.id in (select shift_life.forsaken())
  from page s
  left join scheduling.bids_on(array(select id from page)) asked_for on asked_for.shift_id = s.id
  left join public.events e on e.bubble_id = s.event
  left join public.venues v on v.bubble_id = e.venue
  left join public.medical_facilities f on f.bubble_id = s.assigned_facility
  order by s.shift_start_date, s.bubble_id;
end $$;

-- Like `get_event_chart_counts`, for many events at once. Events without patients are left out.
create function public.get_chart_counts_of_events(p_event_ids text[])
returns table (event_id text, tpc integer, cip integer, htx integer)
language sql stable set search_path = '' as $$
  select wanted, c.tpc, c.cip, c.htx
  from (select distinct unnest(p_event_ids) as wanted) ids, public.get_event_chart_counts(wanted) c
  where c.tpc > 0
$$;
