-- The life of an order after it was paid: acknowledged, packed, sent or handed over. What each step brings with it stands
-- here, so that two managers who work on the same order neither send anything twice nor undo each other's work.

create function uniforms.is_sent(item_status text) returns boolean
language sql immutable as $$ select coalesce(lower(trim(item_status)) in ('fulfilled', 'completed'), false) $$;

-- Whether the line still counts: it wasn't refunded or cancelled, and isn't unavailable.
create function uniforms.is_actionable(item_status text) returns boolean
language sql immutable as $$
  select coalesce(lower(trim(item_status)), '')
    not in ('refunded', 'partially refunded', 'cancelled', 'canceled', 'unavailable')
$$;

-- The status of an order of which some lines have gone out.
create function uniforms.progress(parent public.orders) returns text
language sql stable set search_path = '' as $$
  select case
    when exists (select from public.order_items
      where order_id = parent.id and uniforms.is_actionable(status) and not uniforms.is_sent(status)) then 'Acknowledged'
    -- Older orders may have no shipments, as nobody wrote down how they were sent. They stay "Shipped".
    when (select bool_and(delivered_date is not null) from public.uniform_shipments
      where parent_order = parent.bubble_id) then 'Delivered'
    else 'Shipped'
  end
$$;

create function uniforms.write_log(order_key text, words text, author staff.people) returns void
language sql set search_path = '' as $$
  insert into public.order_logs (parent_order, log, created_by) values (order_key, words, author.bubble_user_id)
$$;

-- The server sets who wrote a line of an order's history, and when.
create function uniforms.sign_log() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is not null then
    new.created_by := (caller.person()).bubble_user_id;
    new.created_date := clock_timestamp();
  end if;
  return new;
end $$;
create trigger sign_log before insert on public.order_logs for each row execute function uniforms.sign_log();

create function uniforms.sign_order() returns trigger language plpgsql security definer set search_path = '' as $$
declare me staff.people := caller.person();
begin
  if me.id is null then return new; end if;
  if new.status = 'Acknowledged' and old.acknowledged_date is null then
    new.acknowledged_date := now();
    new.acknowledged_by := me.bubble_user_id;
  elsif new.status = 'Delivered' and old.status <> 'Delivered' then
    new.delivered_date := now();
    new.delivered_by := me.bubble_user_id;
  end if;
  return new;
end $$;
create trigger sign_order before update of status, acknowledged_date, acknowledged_by, delivered_date, delivered_by
  on public.orders for each row execute function uniforms.sign_order();

-- Lines ------------------------------------------------------------------------------------------------------------

create function uniforms.place_item() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  -- Older lines name their product by its legacy id.
  if new.product_id is null or tg_op = 'UPDATE' and new.item is distinct from old.item then
    select id into new.product_id from uniforms.products where new.item in (id::text, bubble_id);
  end if;
  if tg_op = 'INSERT' then
    update public.orders set items = items || new.bubble_id where id = new.order_id returning bubble_id into new.parent_order;
  end if;
  return new;
end $$;
create trigger place_item before insert or update of item, product_id on public.order_items
  for each row execute function uniforms.place_item();

-- Refuses to change an order or a line that is over: phones may not have seen that yet.
create function uniforms.must_be_open(parent public.orders, line public.order_items) returns void
language plpgsql stable set search_path = '' as $$
begin
  if uniforms.is_over(parent.status) then
    raise exception 'This order was %.', case lower(parent.status) when 'refunded' then 'refunded' else 'cancelled' end;
  elsif uniforms.is_over(line.status) then
    raise exception 'This item was already %.', lower(line.status);
  end if;
end $$;

-- While money is on its way back, nobody knows yet what the buyer is still to get.
create function uniforms.must_be_settled(parent public.orders) returns void
language plpgsql stable set search_path = '' as $$
begin
  perform uniforms.must_be_open(parent, null);
  if exists (select from uniforms.refunds where order_id = parent.id and state = 'asked') then
    raise exception 'A refund for this order is in progress. Try again in a minute.';
  end if;
end $$;

-- Corrects one line of an order.
create function public.change_uniform_item(p_id uuid, p_change text, p_value text default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  me staff.people := caller.person();
  parent public.orders;
  line public.order_items;
  product uniforms.products;
  name text;
begin
  perform caller.must(uniforms.may_run(me));
  select o.* into parent from public.orders o join public.order_items i on i.order_id = o.id where i.id = p_id
  for no key update of o;
  select * into line from public.order_items where id = p_id;
  if not found then
    raise exception 'This item no longer exists.' using errcode = 'P0002';
  end if;
  -- An earlier request has done this, and only its answer got lost.
  if p_change = 'refunded' and line.status = 'Refunded' then return; end if;
  perform uniforms.must_be_open(parent, line);
  name := coalesce((select p.name from uniforms.products p where p.id = line.product_id), nullif(line.item, ''),
    'Unknown Product');
  case p_change
    when 'packed' then
      if uniforms.is_sent(line.status) or not uniforms.is_actionable(line.status) then
        raise exception 'This item has since been sent or closed.';
      end if;
      update public.order_items set status = case when p_value::boolean then 'Packed' else 'Pending' end where id = p_id;
    when 'status' then
      if p_value is null or p_value not in ('Pending', 'Unavailable') then
        raise exception 'An item can only be set to Pending or Unavailable.';
      elsif p_value <> line.status then
        update public.order_items set status = p_value where id = p_id;
        perform uniforms.write_log(parent.bubble_id, format('%s marked as %s.', name, upper(p_value)), me);
      end if;
    when 'size' then
      if p_value is distinct from line.size then
        update public.order_items set size = p_value where id = p_id;
        perform uniforms.write_log(parent.bubble_id,
          format('%s size changed from %s to %s.', name, coalesce(nullif(line.size, ''), 'N/A'), p_value), me);
      end if;
    when 'product' then
      select * into strict product from uniforms.products where id::text = p_value;
      if product.id is distinct from line.product_id then
        update public.order_items set item = p_value, product_id = product.id where id = p_id;
        perform uniforms.write_log(parent.bubble_id, format('Swapped %s for %s.', name, product.name), me);
      end if;
    when 'refunded' then
      if uniforms.is_paid(parent) then
        raise exception 'Already paid. Issue a refund instead.';
      end if;
      update public.order_items
      set status = 'Refunded', refund_id = 'manual_' || (extract(epoch from clock_timestamp()) * 1000)::bigint
      where id = p_id;
  end case;
end $$;

-- Older apps write to the lines directly.
create function uniforms.guard_item() returns trigger language plpgsql set search_path = '' as $$
declare parent public.orders;
begin
  if current_user <> 'authenticated' then return new; end if;
  select * into parent from public.orders where id = new.order_id;
  perform uniforms.must_be_open(parent, old);
  if new.status = 'Refunded' and uniforms.is_paid(parent) then
    raise exception 'Already paid. Issue a refund instead.';
  end if;
  return new;
end $$;
create trigger guard_item before update on public.order_items for each row execute function uniforms.guard_item();

-- A line that isn't handed over after all leaves its hand-off. If it is still to be sent, its order has to be packed again.
-- If it was the last open line, the order has come as far as its other lines, or is cancelled if there are none.
create function uniforms.follow_item() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  parent public.orders;
  was_sent constant boolean := uniforms.is_sent(old.status);
  -- Whether some of the order has gone out. A line that was refunded after it was sent counts too.
  has_left boolean := was_sent;
begin
  select * into parent from public.orders where id = new.order_id for no key update;
  if was_sent then
    update public.uniform_shipments
    set items_contained = array_remove(array_remove(items_contained, new.id::text), new.bubble_id)
    where parent_order = parent.bubble_id and delivered_date is null and uniforms.is_handoff(ship_method)
      and items_contained && array[new.id::text, new.bubble_id];
    has_left := not found;
    delete from public.uniform_shipments
    where parent_order = parent.bubble_id and delivered_date is null and uniforms.is_handoff(ship_method)
      and items_contained = '{}';
  end if;
  has_left := has_left or exists (select from public.uniform_shipments where parent_order = parent.bubble_id)
    or exists (select from public.order_items where order_id = parent.id and uniforms.is_sent(status));
  if uniforms.is_actionable(new.status) then
    update public.orders set status = 'Acknowledged' where id = parent.id and status in ('Shipped', 'Delivered');
  elsif has_left then
    update public.orders set status = uniforms.progress(parent)
    where id = parent.id and status in ('Acknowledged', 'Shipped');
  elsif not exists (select from public.order_items where order_id = parent.id and not uniforms.is_over(status)) then
    update public.orders set status = 'Cancelled'
    where id = parent.id and (status in ('Pending', 'Acknowledged', 'On Hold') or status = 'Shipped' and was_sent);
  elsif was_sent then
    update public.orders set status = 'Acknowledged' where id = parent.id and status = 'Shipped';
  end if;
  return null;
end $$;
create trigger follow_item after update of status on public.order_items for each row
  when (not uniforms.is_sent(new.status)
    and (uniforms.is_sent(old.status) or not (uniforms.is_actionable(old.status) and uniforms.is_actionable(new.status))))
  execute function uniforms.follow_item();

-- Steps ------------------------------------------------------------------------------------------------------------

-- Orders that somebody else has acknowledged meanwhile stay as they are.
create function public.acknowledge_uniform_orders(p_ids uuid[]) returns void
language plpgsql security definer set search_path = '' as $$
declare
  me staff.people := caller.person();
  taken text;
begin
  perform caller.must(uniforms.may_run(me));
  perform from public.orders where id = any (p_ids) order by id for no key update;
  for taken in
    update public.orders set status = 'Acknowledged' where id = any (p_ids) and lower(trim(status)) = 'pending'
    returning bubble_id
  loop
    perform uniforms.write_log(taken, 'Order acknowledged.', me);
  end loop;
end $$;

-- Sends lines of an order, or plans to hand them over. A request that is repeated with the same id does nothing more.
create function public.ship_uniform_items(
  p_id uuid, p_order text, p_items uuid[], p_method text, p_tracking text default '', p_cost numeric default 0,
  p_shift_id uuid default null
) returns void language plpgsql security definer set search_path = '' as $$
declare
  me staff.people := caller.person();
  parent public.orders;
  place record;
begin
  perform caller.must(uniforms.may_run(me));
  select * into parent from public.orders where bubble_id = p_order for no key update;
  if not found then
    raise exception 'This order no longer exists.' using errcode = 'P0002';
  elsif exists (select from public.uniform_shipments where id = p_id) then
    return;
  end if;
  perform uniforms.must_be_settled(parent);
  if coalesce(trim(p_method), '') = '' or coalesce(cardinality(p_items), 0) = 0 then
    raise exception 'Choose what to send, and how.';
  elsif (
    select count(*) from public.order_items where id = any (p_items) and order_id = parent.id
      and lower(trim(status)) not in ('fulfilled', 'refunded', 'cancelled', 'canceled', 'unavailable')
  ) <> (select count(distinct item) from unnest(p_items) item) then
    raise exception 'Part of this order has since been sent or closed. Please check it again.';
  end if;

  if not uniforms.is_handoff(p_method) then
    p_shift_id := null;
  elsif p_shift_id is not null then
    -- Somebody who moves the shift at this moment would miss the new hand-off, so they have to wait.
    perform from public.shifts where id = p_shift_id for share;
    select * into place from public.get_recipient_shifts(parent.customer) where shift_id = p_shift_id;
    if not found then
      raise exception 'This shift has started or changed. Please choose another one.';
    end if;
  end if;
  insert into public.uniform_shipments (id, parent_order, customer, ship_method, ship_tracking, ship_cost, ship_notes,
    items_contained, fulfiller, fulfillment_date)
  values (p_id, parent.bubble_id, parent.customer, p_method, coalesce(p_tracking, ''), coalesce(p_cost, 0), '', p_items::text[],
    me.bubble_user_id, case when not uniforms.is_handoff(p_method) then now() end);
  if p_shift_id is not null then
    update public.uniform_shipments set (shift_id, scheduled_date, shift_event_name, shift_venue_name, shift_time_zone)
      = (p_shift_id, place.shift_start, place.event_name, place.venue_name, place.time_zone)
    where id = p_id;
  end if;
  update public.order_items set status = 'Fulfilled' where id = any (p_items);
  update public.orders set status = uniforms.progress(parent) where id = parent.id;
end $$;

-- Marks a hand-off as done. The order is delivered once all of it has been sent and has arrived.
create function public.confirm_uniform_handoff(p_shipment_id uuid, p_method text, p_recipient text default null)
returns void language plpgsql security definer set search_path = '' as $$
declare
  me staff.people := caller.person();
  parent public.orders;
begin
  perform caller.must(uniforms.may_run(me));
  select * into parent from public.orders
  where bubble_id = (select parent_order from public.uniform_shipments where id = p_shipment_id) for no key update;
  if not found then
    raise exception 'This hand-off was called off.' using errcode = 'P0002';
  end if;
  perform uniforms.must_be_settled(parent);
  if p_method is null or p_method not in ('scan', 'manual') then
    raise exception 'The method is scan or manual.';
  end if;
  update public.uniform_shipments
  set delivered_date = now(), fulfillment_date = now(), delivery_method = p_method, delivered_by = me.bubble_user_id,
    recipient_confirmed_id = p_recipient
  where id = p_shipment_id and delivered_date is null;
  -- A colleague has confirmed this hand-off already, or only the answer to an earlier request got lost.
  if not found then return; end if;
  perform uniforms.write_log(parent.bubble_id, format('Delivered — %s — confirmed by %s.', p_method, me.full_name), me);
  if uniforms.progress(parent) = 'Delivered' then
    update public.orders set status = 'Delivered', delivery_method = p_method where id = parent.id;
  end if;
end $$;

create function uniforms.plan_of(handoff public.uniform_shipments) returns text[]
language sql immutable as $$ select array[extract(epoch from handoff.scheduled_date)::text, handoff.shift_venue_name] $$;

-- Tells the manager who brings the uniforms that a hand-off has changed, so that they don't go where nobody waits. They hear
-- nothing if it is as they know it.
create function uniforms.tell_of(before public.uniform_shipments, after public.uniform_shipments, shift public.shifts)
returns void language plpgsql set search_path = '' as $$
declare
  subject constant text := 'hand-off ' || after.id;
  known constant text[] := coalesce(market.unsay(subject), uniforms.plan_of(before));
  has_time constant boolean := known[1] = (uniforms.plan_of(after))[1];
begin
  perform market.tell(array[manager], 'A hand-off ' || case
      when after.scheduled_date is null then 'needs a new time'
      when known[1] is null then 'has a time again'
      when has_time then 'has a new location'
      else 'has a new time'
    end, concat_ws(' · ', 'Order #' || o.order_id, recipient.full_name, market.summary_of(shift),
      case when has_time then after.shift_venue_name end),
    jsonb_build_object('type', 'new_uniform_order', 'orderId', o.bubble_id), 'uniform', (subject, known, null)::market.news,
    array[null, 'hand-offs'], '{p_uniform_mgmt}')
  from public.orders o
  join staff.people manager on manager.bubble_user_id = after.fulfiller and uniforms.may_run(manager)
  left join staff.people recipient on recipient.bubble_user_id = o.customer
  -- Server functions that act for nobody send their notices themselves.
  where o.bubble_id = after.parent_order and activity.actor() <> manager.id and known <> uniforms.plan_of(after);
end $$;

-- Whether the hand-off is still to be done.
create function uniforms.still_awaits(subject text) returns boolean
language sql stable set search_path = '' as $$
  select exists (select from uniforms.open_handoffs where subject = 'hand-off ' || id)
$$;

-- A hand-off goes with its shift. When its recipient won't be there, it waits for another place and time, or until they have
-- that shift again.
create function uniforms.settle_handoffs(shift public.shifts) returns void
language plpgsql set search_path = '' as $$
declare
  holder constant text := (
    select bubble_user_id from staff.people p where bubble_user_id = shift_life.holder(shift) and not staff.is_gone(p)
  );
  before public.uniform_shipments;
  after public.uniform_shipments;
begin
  for before in
    select * from public.uniform_shipments where shift_id = shift.id and delivered_date is null order by id for no key update
  loop
    after := before;
    select shift.shift_start_date, coalesce(e.event_name, 'Event'), v.name, public.event_zone(e.bubble_id)
    into after.scheduled_date, after.shift_event_name, after.shift_venue_name, after.shift_time_zone
    from public.events e left join public.venues v on v.bubble_id = e.venue
    where e.bubble_id = shift.event and before.customer = holder;
    continue when after is not distinct from before;
    update public.uniform_shipments set (scheduled_date, shift_event_name, shift_venue_name, shift_time_zone)
      = (after.scheduled_date, after.shift_event_name, after.shift_venue_name, after.shift_time_zone)
    where id = before.id;
    if after.scheduled_date is null then
      perform uniforms.write_log(before.parent_order,
        'The hand-off needs a new time: its recipient no longer works that shift.', null);
    elsif before.scheduled_date is null then
      perform uniforms.write_log(before.parent_order,
        'The hand-off has a time again: its recipient works that shift after all.', null);
    end if;
    perform uniforms.tell_of(before, after, shift);
  end loop;
end $$;

create function uniforms.follow_shift(before public.shifts, after public.shifts) returns void
language plpgsql set search_path = '' as $$
begin
  if before.id is null or greatest(before.shift_end_date, after.shift_end_date) < now() then
    return;
  elsif after.id is null then
    before.status := 'Cancelled';
    perform uniforms.settle_handoffs(before);
  elsif (shift_life.holder(after), after.shift_start_date)
    is distinct from (shift_life.holder(before), before.shift_start_date)
  then
    perform uniforms.settle_handoffs(after);
  end if;
end $$;

-- People who are deactivated, or no longer staff, come to none of their shifts, so nobody can hand them uniforms there.
create function uniforms.follow_recipient() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform uniforms.settle_handoffs(s) from public.shifts s
  where s.provider = new.bubble_user_id and s.shift_end_date > now();
  return null;
end $$;
create trigger follow_recipient after update of disabled, user_level on staff.people for each row
  when (staff.is_gone(old) <> staff.is_gone(new)) execute function uniforms.follow_recipient();

-- If an event moves, the hand-offs at its shifts move too.
create function uniforms.follow_event() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform uniforms.settle_handoffs(s) from public.shifts s
  where s.event = new.bubble_id and s.id in (
    select shift_id from public.uniform_shipments where scheduled_date is not null and delivered_date is null
  ) order by s.shift_start_date;
  return null;
end $$;
create trigger move_handoffs after update on public.events for each row
  when ((old.event_name, old.venue, old.time_zone) is distinct from (new.event_name, new.venue, new.time_zone))
  execute function uniforms.follow_event();

-- If a manager no longer runs the store, any other manager can do the hand-offs that they have promised. These are theirs
-- again if they run the store again.
create function uniforms.follow_manager() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  is_back constant boolean := uniforms.may_run(new);
begin
  -- This update changes nothing in the shipments themselves. It tells phones that other managers may hand them over now, or
  -- no longer may.
  update public.uniform_shipments set fulfiller = fulfiller
  where id in (select id from uniforms.open_handoffs where fulfiller = new.bubble_user_id);
  perform market.tell(array(select p from staff.people p where uniforms.may_run(p) and p.id <> new.id),
    new.full_name || case when is_back then ' can hand over uniforms again' else ' can no longer hand over uniforms' end,
    concat_ws(' · ', 'Order #' || promised.order_id, nullif(market.summary_of(shift), '')),
    jsonb_build_object('type', 'new_uniform_order', 'orderId', promised.parent_order), 'uniform',
    ('uniforms ' || new.id, array[promised.id], is_back)::market.news, array[
      'This hand-off ' || case when is_back then 'is theirs again' else 'needs somebody else' end,
      'hand-offs ' || case when is_back then 'are theirs again' else 'need somebody else' end
    ], '{p_uniform_mgmt}')
  from (select * from uniforms.open_handoffs where fulfiller = new.bubble_user_id order by scheduled_date) promised
  left join public.shifts shift on shift.id = promised.shift_id and promised.scheduled_date is not null;
  return null;
end $$;
create trigger follow_manager after update of disabled, user_level, p_uniform_mgmt on staff.people for each row
  when (uniforms.may_run(old) <> uniforms.may_run(new)) execute function uniforms.follow_manager();
