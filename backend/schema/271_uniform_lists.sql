-- What managers see of all orders, counted and sorted here. An order stays in a section until somebody takes its next step.

-- Whether the goods are handed over in person. Parcels go by a carrier.
create function uniforms.is_handoff(ship_method text) returns boolean
language sql immutable as $$
  select coalesce(lower(trim(ship_method)), '') ~ '^(issue on shift|local drop-off.*)?$'
$$;

create function uniforms.is_over(status text) returns boolean
language sql immutable as $$
  select coalesce(lower(trim(status)) in ('cancelled', 'canceled', 'refunded'), false)
$$;

-- The sections in which an order is listed. An order with an open hand-off is among the deliveries, even while the rest of
-- it is still to be packed.
create function uniforms.sections(status text, has_handoff boolean) returns text[]
language sql immutable as $$
  select array_remove(array[
    case lower(trim(status))
      when 'pending' then 'new'
      when 'acknowledged' then 'pending'
      when 'on hold' then 'onhold'
      when 'shipped' then case when not has_handoff then 'shipments' end
      when 'delivered' then 'history'
      when 'cancelled' then 'history'
    end,
    case when has_handoff and lower(trim(status)) in ('pending', 'acknowledged', 'on hold', 'shipped') then 'deliveries' end
  ], null)
$$;

-- The next hand-off of each order.
create view uniforms.next_handoffs as
select distinct on (parent_order) id, parent_order, scheduled_date, shift_event_name, shift_venue_name, shift_time_zone
from public.uniform_shipments
where delivered_date is null and uniforms.is_handoff(ship_method)
order by parent_order, scheduled_date, created_date;

create function public.get_uniform_pipeline() returns table (section text, orders integer)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform caller.must(uniforms.may_run(caller.person()));
  return query
  select waiting.section, sum(alike.orders)::int
  from (
    select o.status, handoff.id is not null as has_handoff, count(*) as orders
    from public.orders o left join uniforms.next_handoffs handoff on handoff.parent_order = o.bubble_id
    group by 1, 2
  ) alike, unnest(uniforms.sections(alike.status, alike.has_handoff)) waiting (section)
  group by 1;
end $$;

-- The orders of a section, or all that a search finds by their number or their buyer's name. The newest come first, but
-- deliveries in the order of their hand-offs. The last three arguments name the row after which the next page begins.
create function public.get_uniform_orders(
  p_section text default null, p_search text default '', p_limit integer default 30, p_id uuid default null,
  p_created timestamptz default null, p_scheduled timestamptz default null
) returns table (id uuid, bubble_id text, order_id integer, status text, order_total numeric, notes text,
  created_date timestamptz, customer_name text, home_state_id text, line_count integer, scheduled_date timestamptz,
  shift_event_name text, shift_venue_name text, shift_time_zone text, not_refunded integer)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  query constant text := lower(trim(p_search));
  number constant numeric := substring(query from '^[+-]?\d{1,18}');
begin
  perform caller.must(uniforms.may_run(caller.person()));
  return query
  select page.*, next.scheduled_date, next.shift_event_name, next.shift_venue_name, next.shift_time_zone,
    (select uniforms.owed(o) from public.orders o where o.id = page.id)
  from (
    select o.id, o.bubble_id, o.order_id, o.status, o.order_total, left(o.notes, 200), o.created_date, buyer.full_name,
      buyer.home_state_id, (select count(*)::int from public.order_items line where line.order_id = o.id)
    from public.orders o
    left join staff.people buyer on buyer.bubble_user_id = o.customer
    left join uniforms.next_handoffs handoff on handoff.parent_order = o.bubble_id
    cross join lateral (
      select case when p_section = 'deliveries' then coalesce(handoff.scheduled_date, 'infinity') else 'infinity' end
        as scheduled, coalesce(o.created_date, '-infinity') as created
    ) place
    where (p_section is null or p_section = any (uniforms.sections(o.status, handoff.id is not null)))
      and (query = '' or strpos(staff.plain(buyer.full_name), staff.plain(query)) > 0
        or number is not null and (o.order_id = number or strpos(o.order_id::text, query) > 0))
      and (p_id is null or place.scheduled > coalesce(p_scheduled, 'infinity')
        or place.scheduled = coalesce(p_scheduled, 'infinity')
          and (place.created, o.id) < (coalesce(p_created, '-infinity'), p_id))
    order by place.scheduled, place.created desc, o.id desc
    limit least(p_limit, 100)
  ) page
  left join uniforms.next_handoffs next on next.parent_order = page.bubble_id and p_section = 'deliveries';
end $$;

-- The shifts at which somebody could be given their uniforms. People who have left the firm come to none of theirs.
create function public.get_recipient_shifts(p_recipient text) returns table (
  shift_id uuid, shift_start timestamptz, shift_end timestamptz, event_name text, venue_name text, time_zone text
)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform caller.must(uniforms.may_run(caller.person()));
  return query
  select s.id, s.shift_start_date, s.shift_end_date, case when e.bubble_id is not null then coalesce(e.event_name, 'Event') end,
    v.name, public.event_zone(s.event)
  from public.shifts s
  join staff.people recipient on recipient.bubble_user_id = s.provider and not staff.is_gone(recipient)
  left join public.events e on e.bubble_id = s.event
  left join public.venues v on v.bubble_id = e.venue
  where s.provider = p_recipient and s.shift_start_date > now() and shift_life.is_on(s.status)
  order by s.shift_start_date
  limit 50;
end $$;

-- The hand-offs that are still to be done. `by_whom` is the manager who has promised to do it, or null if they no longer run
-- the store.
create view uniforms.open_handoffs as
select s.*, o.order_id, promised.bubble_user_id as by_whom
from public.uniform_shipments s
join public.orders o on o.bubble_id = s.parent_order
left join staff.people promised on promised.bubble_user_id = s.fulfiller and uniforms.may_run(promised)
where s.delivered_date is null and uniforms.is_handoff(s.ship_method)
  and 'deliveries' = any (uniforms.sections(o.status, true));
create index on public.uniform_shipments (scheduled_date) where delivered_date is null and uniforms.is_handoff(ship_method);

-- For the list of tasks: uniforms that the caller has promised to hand over, and those that any manager may.
create function public.get_my_uniform_handoffs() returns table (
  shipment_id uuid, scheduled_date timestamptz, time_zone text, order_bubble_id text, event_name text, venue_name text
)
language sql stable security definer set search_path = '' as $$
  -- A hand-off without a shift is listed by its order.
  select id, scheduled_date, shift_time_zone, parent_order,
    coalesce(shift_event_name, concat_ws(' · ', 'Order #' || order_id,
      (select full_name from staff.people where bubble_user_id = customer))), shift_venue_name
  from uniforms.open_handoffs
  where (select uniforms.may_run(caller.person()))
    and (by_whom is null or by_whom = (select (caller.person()).bubble_user_id))
  order by scheduled_date
$$;
