-- Payments for uniforms, and refunds. Server functions ask the payment service. These procedures say how much is paid or
-- refunded, and store what the service answered.

-- Somebody's cart as they opened the payment page, with the prices of that moment.
create table uniforms.checkouts (
  id uuid primary key default gen_random_uuid(),
  person uuid not null references staff.people on delete cascade,
  lines jsonb not null,
  -- In cents.
  sub_total integer not null,
  -- The address to which the payment page leads back.
  return_to text not null,
  order_id uuid references public.orders on delete set null,
  created_at timestamptz not null default now()
);
create index on uniforms.checkouts (person, created_at desc);
grant all on uniforms.checkouts to service_role;

-- Whether somebody can still pay for this checkout. A buyer who has opened another one since pays only for that one, and
-- nobody pays for what is no longer sold.
create function uniforms.is_payable(checkout uniforms.checkouts) returns boolean
language sql stable set search_path = '' as $$
  select checkout.order_id is null and checkout.created_at > now() - interval '1 day'
    and checkout.id = (select id from uniforms.checkouts where person = checkout.person order by created_at desc limit 1)
    and uniforms.may_buy((select p from staff.people p where id = checkout.person))
    and not exists (
      select from jsonb_array_elements(checkout.lines) line
      left join uniforms.products p on p.id::text = line ->> 'product_id' and p.is_purchasable and p.status = 'Active'
      where p.id is null
    )
$$;

-- Opens the payment page for a cart. If a page that `is_payable` has the same lines, prices and way back, it is used again.
create function uniforms.open_checkout(buyer uuid, wanted jsonb, back text) returns uuid
language plpgsql set search_path = '' as $$
declare
  shopper staff.people;
  line jsonb;
  product uniforms.products;
  quantity integer;
  priced jsonb := '[]';
  sum integer := 0;
  opened uuid;
begin
  select * into shopper from staff.people where auth_user_id = buyer for no key update;
  if not uniforms.may_buy(shopper) then
    raise exception 'Your division can''t order here.';
  elsif jsonb_typeof(wanted) is distinct from 'array' or jsonb_array_length(wanted) not between 1 and 100 then
    raise exception 'Your cart is empty.';
  end if;
  for line in select * from jsonb_array_elements(wanted) loop
    select * into product from uniforms.products
    where id::text = line ->> 'product_id' and is_purchasable and status = 'Active';
    if not found then
      raise exception 'Something in your cart is no longer available. Please remove it.';
    elsif product.has_size and not coalesce(line ->> 'size' = any (case when product.available_sizes = '{}'
        then '{XS,S,M,L,XL,2XL,3XL}' else product.available_sizes end), false) then
      raise exception 'Please choose an available size for "%".', product.name;
    elsif product.available_colors <> '{}' and not coalesce(line ->> 'color' = any (product.available_colors), false) then
      raise exception 'Please choose an available color for "%".', product.name;
    elsif coalesce(line ->> 'qty', '') !~ '^[1-9]\d{0,2}$' then
      raise exception 'Please order between 1 and 999 of "%".', product.name;
    end if;
    quantity := (line ->> 'qty')::int;
    sum := sum + quantity * product.price;
    priced := priced || jsonb_build_object('product_id', product.id, 'name', product.name, 'qty', quantity,
      'size', case when product.has_size then line ->> 'size' end,
      'color', case when product.available_colors <> '{}' then line ->> 'color' end, 'total', quantity * product.price);
  end loop;
  select id into opened from uniforms.checkouts c
  where c.person = shopper.id and lines = priced and return_to = back and uniforms.is_payable(c);
  if opened is null then
    insert into uniforms.checkouts (person, lines, sub_total, return_to) values (shopper.id, priced, sum, back)
    returning id into opened;
  end if;
  return opened;
end $$;

-- Makes the order of a checkout that was paid. If the payment is reported again, this returns nothing.
create function uniforms.place_order(checkout uuid, intent text, charge text, shipping integer, address text)
returns table (order_key text, order_number integer, buyer text, pieces integer, total integer)
language plpgsql set search_path = '' as $$
declare
  paid uniforms.checkouts;
  person staff.people;
  made public.orders;
begin
  select * into strict paid from uniforms.checkouts where id = checkout for update;
  if paid.order_id is not null then return; end if;
  select * into person from staff.people where id = paid.person;
  insert into public.orders (bubble_id, customer, status, payment_status, order_total, sub_total, shipping_cost,
    shipping_address, charge_id, stripe_payment_intent_id)
  values ('stripe_' || intent, person.bubble_user_id, 'Pending', 'Paid', paid.sub_total + shipping, paid.sub_total, shipping,
    address, charge, intent)
  returning * into made;
  insert into public.order_items (order_id, product_id, item, size, notes, qty, line_total, place)
  select made.id, (line ->> 'product_id')::uuid, line ->> 'product_id', line ->> 'size', 'color: ' || (line ->> 'color'),
    (line ->> 'qty')::int, (line ->> 'total')::int, place
  from jsonb_array_elements(paid.lines) with ordinality lines (line, place);
  update uniforms.checkouts set order_id = made.id where id = checkout;
  return query select made.bubble_id, made.order_id, person.full_name,
    (select sum(qty)::int from public.order_items where order_items.order_id = made.id), made.order_total::int;
end $$;

-- Refunds ------------------------------------------------------------------------------------------------------------------

-- Each refund is stored before the payment service is asked for it, and the service knows it by this id. So if an answer
-- gets lost, the refund can be asked for again, and the money goes back once.
create table uniforms.refunds (
  id uuid primary key default gen_random_uuid(),
  order_id uuid not null references public.orders on delete cascade,
  -- Null when it is for the whole order.
  item_id uuid references public.order_items on delete set null,
  cancels boolean not null,
  -- The amount that the manager asked for, in cents. Null for all that was left.
  wanted integer,
  -- In cents. Zero for an order that is only cancelled.
  amount integer not null check (amount >= 0),
  asked_by uuid references staff.people on delete set null,
  -- The key that the manager's phone has given the refund, so that a repeated request counts once.
  key text,
  state text not null default 'asked' check (state in ('asked', 'done', 'refused')),
  reference text,
  created_at timestamptz not null default clock_timestamp(),
  unique (asked_by, key)
);
create index on uniforms.refunds (order_id);
grant all on uniforms.refunds to service_role;

create function uniforms.in_cents(parent public.orders, amount numeric) returns integer
language sql immutable set search_path = '' as $$
  select round(coalesce(amount, 0) * case when starts_with(parent.bubble_id, 'stripe_') then 1 else 100 end)::int
$$;

create function uniforms.in_dollars(cents integer) returns text
language sql immutable set search_path = '' as $$ select to_char(cents / 100.0, 'FM$9999990.00') $$;

-- How many cents of an order, or of one line, have gone back.
create function uniforms.returned(parent uuid, line uuid default null, states text[] default '{done}') returns integer
language sql stable set search_path = '' as $$
  select coalesce(sum(amount), 0)::int from uniforms.refunds
  where order_id = parent and state = any (states) and (line is null or item_id = line)
$$;

create function uniforms.is_paid(parent public.orders) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(nullif(parent.charge_id, ''), nullif(parent.stripe_payment_intent_id, '')) is not null
$$;

-- How many cents of an order can still go back. None if it is marked as refunded: the money may have gone back in another
-- way.
create function uniforms.unreturned(parent public.orders, states text[] default '{done}') returns integer
language sql stable set search_path = '' as $$
  select case when uniforms.is_paid(parent) and lower(trim(parent.payment_status)) is distinct from 'refunded'
    then greatest(uniforms.in_cents(parent, parent.order_total) - uniforms.returned(parent.id, null, states), 0) else 0 end
$$;

-- How many cents the buyer has paid for nothing: the order is over, or some of it is unavailable.
create function uniforms.owed(parent public.orders) returns integer
language sql stable set search_path = '' as $$
  select case when uniforms.is_over(parent.status) then uniforms.unreturned(parent) else least(uniforms.unreturned(parent), (
    select coalesce(sum(uniforms.in_cents(parent, line_total) - refunded), 0)::int
    from public.order_items where order_id = parent.id and lower(trim(status)) = 'unavailable'
  )) end
$$;

-- Decides how much is refunded: `wanted`, or all that is left. `seen` is how much of the line, or else of the order, had
-- been refunded when the manager looked. Two managers who each refund a part may both mean the same part. `seen_sent` is how
-- many shipments had left when the manager looked, so that nobody cancels an order that is on its way.
create function uniforms.begin_refund(
  account uuid, order_key text, line_id uuid, wanted integer, is_cancelling boolean, request_key text,
  seen integer default null, seen_sent integer default null
) returns uniforms.refunds language plpgsql set search_path = '' as $$
declare
  me staff.people;
  parent public.orders;
  line public.order_items;
  begun uniforms.refunds;
  amount integer;
  rest integer;
  gone integer;
  -- Refunds that were only asked for count too, as their money may be on its way.
  taken constant text[] := '{asked,done}';
begin
  select * into me from staff.people where auth_user_id = account;
  perform caller.must(uniforms.may_run(me));
  select * into parent from public.orders where bubble_id = order_key for no key update;
  if not found then
    raise exception 'This order no longer exists.' using errcode = 'P0002';
  elsif parent.customer = me.bubble_user_id then
    raise exception 'You can''t refund or cancel your own order.';
  end if;
  select * into begun from uniforms.refunds where asked_by = me.id and key = request_key;
  if found and (begun.order_id, begun.item_id, begun.cancels, begun.wanted)
    is distinct from (parent.id, line_id, is_cancelling, wanted)
  then
    raise exception 'Nothing more was refunded. Please open the order again.';
  elsif begun.state in ('asked', 'done') then
    return begun;
  end if;

  rest := uniforms.unreturned(parent, taken);
  if is_cancelling then
    if lower(parent.status) = 'cancelled' and rest = 0 then
      raise exception 'This order was already cancelled.';
    end if;
    amount := rest;
  elsif not uniforms.is_paid(parent) then
    raise exception 'This order has no payment on file.';
  elsif line_id is not null then
    select * into line from public.order_items where id = line_id and order_id = parent.id;
    if not found then
      raise exception 'This item no longer exists.' using errcode = 'P0002';
    end if;
    rest := least(rest, uniforms.in_cents(parent, line.line_total) - uniforms.returned(parent.id, line.id, taken));
  end if;
  amount := coalesce(amount, wanted, rest);
  gone := uniforms.returned(parent.id, line.id, taken);
  if not is_cancelling and rest <= 0 then
    raise exception 'This was already refunded.';
  elsif seen <> gone then
    raise exception '% was already refunded. Check the order before you refund more.', uniforms.in_dollars(gone);
  elsif seen_sent <> (select count(fulfillment_date) from public.uniform_shipments where parent_order = parent.bubble_id) then
    raise exception 'Part of this order has now been sent. Check it before you refund or cancel.';
  elsif amount > rest then
    raise exception 'Only % can still be refunded.', uniforms.in_dollars(rest);
  elsif amount <= 0 and not is_cancelling then
    raise exception 'The amount must be more than zero.';
  end if;
  insert into uniforms.refunds (order_id, item_id, cancels, wanted, amount, asked_by, key)
  values (parent.id, line.id, is_cancelling, wanted, amount, me.id, request_key)
  -- The payment service would repeat its answer to the refused one if it were asked under the same id.
  on conflict (asked_by, key) do update set id = excluded.id, amount = excluded.amount, state = 'asked'
  returning * into begun;
  return begun;
end $$;

-- Marks a refund as done once the payment service has made it, and updates the order. After a full refund or a cancellation,
-- nothing goes out any more that wasn't handed over or sent yet.
create function uniforms.finish_refund(refund_id uuid, payment_reference text) returns uniforms.refunds
language plpgsql set search_path = '' as $$
declare
  refund uniforms.refunds;
  parent public.orders;
  author staff.people;
  is_all boolean;
begin
  select o.* into parent from public.orders o join uniforms.refunds r on r.order_id = o.id where r.id = refund_id
  for no key update of o;
  update uniforms.refunds set state = 'done', reference = payment_reference where id = refund_id and state <> 'done'
  returning * into refund;
  if not found then
    select * into refund from uniforms.refunds where id = refund_id;
    return refund;
  end if;
  select * into author from staff.people where id = refund.asked_by;
  is_all := uniforms.returned(parent.id) >= uniforms.in_cents(parent, parent.order_total);

  if refund.item_id is not null then
    -- A line that is refunded in part is still sent.
    update public.order_items line set refunded = uniforms.returned(parent.id, line.id), refund_id = payment_reference,
      status = case when uniforms.returned(parent.id, line.id) >= uniforms.in_cents(parent, line.line_total)
        then 'Refunded' else line.status end
    where id = refund.item_id;
    perform uniforms.write_log(parent.bubble_id, format('%s refunded (%s).', coalesce(
      (select p.name from public.order_items i join uniforms.products p on p.id = i.product_id where i.id = refund.item_id),
      'One item'), uniforms.in_dollars(refund.amount)), author);
  elsif refund.cancels then
    perform uniforms.write_log(parent.bubble_id,
      'Order cancelled' || case when refund.amount > 0 then ' and refunded' else '' end || '.', author);
  else
    perform uniforms.write_log(parent.bubble_id,
      format('%s refund issued (%s).', case when is_all then 'Full' else 'Partial' end, uniforms.in_dollars(refund.amount)), author);
  end if;
  if refund.amount > 0 then
    update public.orders
    set refunded = uniforms.returned(parent.id), payment_status = case when is_all then 'Refunded' else 'Partially Refunded' end
    where id = parent.id;
  end if;
  if refund.cancels or refund.amount > 0 and is_all then
    -- An order that was cancelled before stays cancelled.
    update public.orders
    set status = case when refund.cancels or lower(status) = 'cancelled' then 'Cancelled' else 'Refunded' end
    where id = parent.id;
    update public.order_items line set status = case when refund.cancels then 'Cancelled' else 'Refunded' end
    where line.order_id = parent.id and uniforms.is_actionable(line.status) and (not uniforms.is_sent(line.status) or exists (
      select from public.uniform_shipments s where s.parent_order = parent.bubble_id and s.delivered_date is null
        and uniforms.is_handoff(s.ship_method) and s.items_contained && array[line.id::text, line.bubble_id]
    ));
  end if;
  return refund;
end $$;

revoke execute on function uniforms.open_checkout, uniforms.is_payable, uniforms.place_order, uniforms.begin_refund, uniforms.finish_refund
  from public;
grant execute on function uniforms.open_checkout, uniforms.is_payable, uniforms.place_order, uniforms.begin_refund, uniforms.finish_refund
  to service_role;
