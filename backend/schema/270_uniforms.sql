-- Uniforms and gear: what the store offers, and the orders of staff. Managers see every order, buyers their own.

create schema uniforms;
grant usage on schema uniforms to authenticated, service_role;

create function uniforms.may_run(person staff.people) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(person.user_level >= 5 and person.p_uniform_mgmt and not person.disabled, false)
$$;

-- The second division has a store of its own.
create function uniforms.may_buy(person staff.people) returns boolean
language sql immutable set search_path = '' as $$
  select person.id is not null and not person.disabled and person.home_division is distinct from 'Ostrel Safety'
$$;

-- The catalog --------------------------------------------------------------------------------------------------------------

create table uniforms.products (
  id uuid primary key default gen_random_uuid(),
  bubble_id text unique,
  name text not null check (trim(name) <> '' and length(name) <= 200),
  description text check (length(description) <= 5000),
  -- In cents.
  price integer not null default 0 check (price between 0 and 10000000),
  cost integer check (cost between 0 and 10000000),
  image text check (length(image) <= 2000),
  item_number text check (length(item_number) <= 100),
  has_size boolean not null default false,
  available_sizes text[] not null default '{}',
  available_colors text[] not null default '{}',
  is_purchasable boolean not null default false,
  inventory_qty integer check (inventory_qty between -1000000 and 1000000),
  status text not null default 'Active' check (status in ('Active', 'Inactive')),
  created_at timestamptz not null default now(),
  constraint "choices are few" check (length(concat(available_sizes, available_colors)) <= 5000)
);
grant all on uniforms.products to service_role;

-- What the firm pays for something is for managers only.
create view public.products with (security_barrier) as
select product.id, product.bubble_id, product.name, product.description, product.price,
  case when me.runs_store then product.cost end as cost,
  product.image, product.item_number, product.has_size, product.available_sizes, product.available_colors,
  product.is_purchasable,
  case when me.runs_store then product.inventory_qty end as inventory_qty,
  product.status, product.created_at
from uniforms.products product
cross join (
  select person.id is not null as is_known, uniforms.may_run(person) as runs_store from caller.person() person
) me
where me.is_known or current_user not in ('anon', 'authenticated', 'legacy_app');
revoke all on public.products from anon, authenticated;
grant select, insert, update on public.products to authenticated;

-- Managers write to `public.products` as if it were the table.
create function uniforms.save_product() returns trigger language plpgsql security definer set search_path = '' as $$
declare kept uniforms.products;
begin
  perform caller.must(uniforms.may_run(caller.person()));
  if tg_op = 'UPDATE' then
    select * into kept from uniforms.products where id = old.id for no key update;
  end if;
  kept := jsonb_populate_record(kept, case when tg_op = 'INSERT' then to_jsonb(new) else (
    select coalesce(jsonb_object_agg(key, value), '{}') from jsonb_each(to_jsonb(new))
    where value is distinct from to_jsonb(old) -> key
  ) end);
  kept.id := coalesce(old.id, new.id, gen_random_uuid());
  kept.name := coalesce(kept.name, '');
  kept.price := coalesce(kept.price, 0);
  kept.has_size := coalesce(kept.has_size, false);
  kept.available_sizes := coalesce(kept.available_sizes, '{}');
  kept.available_colors := coalesce(kept.available_colors, '{}');
  kept.is_purchasable := coalesce(kept.is_purchasable, false);
  kept.status := coalesce(kept.status, 'Active');
  kept.created_at := coalesce(kept.created_at, now());
  if tg_op = 'INSERT' then
    insert into uniforms.products select kept.*;
  else
    update uniforms.products set (bubble_id, name, description, price, cost, image, item_number, has_size, available_sizes,
        available_colors, is_purchasable, inventory_qty, status)
      = (kept.bubble_id, kept.name, kept.description, kept.price, kept.cost, kept.image, kept.item_number, kept.has_size,
        kept.available_sizes, kept.available_colors, kept.is_purchasable, kept.inventory_qty, kept.status)
    where id = kept.id;
  end if;
  new := jsonb_populate_record(new, to_jsonb(kept));
  return new;
end $$;
create trigger save_product instead of insert or update on public.products
  for each row execute function uniforms.save_product();

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
values ('product-images', 'product-images', true, 10485760, '{image/jpeg,image/png}');
create policy "managers add pictures of products" on storage.objects for insert to authenticated
  with check (bucket_id = 'product-images' and (select uniforms.may_run(caller.person())));
create policy "managers replace pictures of products" on storage.objects for update to authenticated
  using (bucket_id = 'product-images' and (select uniforms.may_run(caller.person())));
create policy "managers see pictures of products" on storage.objects for select to authenticated
  using (bucket_id = 'product-images' and (select uniforms.may_run(caller.person())));

-- Orders -----------------------------------------------------------------------------------------------------------

create sequence uniforms.order_numbers start 2001;
grant usage on sequence uniforms.order_numbers to service_role;

-- Amounts are in cents where the legacy id begins with "stripe_", and in dollars in every other order.
create table public.orders (
  id uuid primary key default gen_random_uuid(),
  bubble_id text not null unique,
  order_id integer default nextval('uniforms.order_numbers'),
  customer text references staff.people (bubble_user_id) on update cascade on delete set null,
  status text not null default 'Pending' check (length(status) <= 50),
  payment_status text check (length(payment_status) <= 50),
  order_total numeric,
  sub_total numeric,
  shipping_cost numeric,
  shipping_method text,
  shipping_tracking text check (length(shipping_tracking) <= 200),
  shipping_address text check (length(shipping_address) <= 2000),
  charge_id text,
  stripe_payment_intent_id text unique,
  -- How many cents of the order were refunded.
  refunded integer not null default 0,
  notes text check (length(notes) <= 20000),
  -- The legacy ids of its lines.
  items text[] not null default '{}',
  created_date timestamptz default now(),
  acknowledged_date timestamptz,
  acknowledged_by text,
  delivered_date timestamptz,
  delivery_method text,
  delivered_by text,
  created_at timestamptz not null default now()
);
create index on public.orders (customer, created_at desc);
create index on public.orders (created_date desc nulls last, id);

create table public.order_items (
  id uuid primary key default gen_random_uuid(),
  bubble_id text unique default 'item_' || gen_random_uuid(),
  order_id uuid not null references public.orders on delete cascade,
  -- The order's legacy id.
  parent_order text,
  product_id uuid references uniforms.products on delete set null,
  -- Names the product by either of its ids.
  item text check (length(item) <= 200),
  size text check (length(size) <= 50),
  -- The chosen color, such as "color: Black".
  notes text check (length(notes) <= 1000),
  qty integer default 1 check (qty between 1 and 10000),
  line_total numeric,
  status text not null default 'Pending' check (length(status) <= 50),
  refund_id text,
  -- How many cents of the line were refunded.
  refunded integer not null default 0,
  place integer not null default 0
);
create index on public.order_items (order_id, place, id);
create index on public.order_items (product_id);

create table public.order_logs (
  id uuid primary key default gen_random_uuid(),
  bubble_id text not null unique default 'log_' || gen_random_uuid(),
  parent_order text not null references public.orders (bubble_id) on update cascade on delete cascade,
  log text not null check (length(log) <= 20000),
  created_by text,
  created_date timestamptz default clock_timestamp()
);
create index on public.order_logs (parent_order, created_date desc);

create table public.uniform_shipments (
  id uuid primary key default gen_random_uuid(),
  bubble_id text not null unique default 'shipment_' || gen_random_uuid(),
  parent_order text not null references public.orders (bubble_id) on update cascade on delete cascade,
  customer text,
  ship_method text check (length(ship_method) <= 100),
  ship_tracking text check (length(ship_tracking) <= 200),
  -- In dollars.
  ship_cost numeric check (ship_cost between 0 and 100000),
  ship_notes text check (length(ship_notes) <= 5000),
  -- The ids of the order's lines that are in the shipment. Older shipments have their legacy ids.
  items_contained text[] not null default '{}',
  -- The manager who sent the shipment, or is to hand it over.
  fulfiller text default (caller.person()).bubble_user_id
    references staff.people (bubble_user_id) on update cascade on delete set null,
  -- When the shipment left: for a parcel when it was entered, for a hand-off when it was handed over.
  fulfillment_date timestamptz,
  signature text,
  delivered_date timestamptz,
  delivery_method text,
  delivered_by text,
  recipient_confirmed_id text,
  shift_id uuid,
  scheduled_date timestamptz,
  shift_event_name text,
  shift_venue_name text,
  shift_time_zone text,
  created_date timestamptz default clock_timestamp()
);
create index on public.uniform_shipments (parent_order, created_date desc);
create index on public.uniform_shipments (shift_id) where delivered_date is null;

-- Buyers see their own orders, and managers all of them.
alter table public.orders enable row level security;
create policy "buyers and managers" on public.orders for select to authenticated using (
  (select uniforms.may_run(caller.person())) or customer = (select (caller.person()).bubble_user_id)
);
create policy "managers" on public.orders for update to authenticated
  using ((select uniforms.may_run(caller.person())));
revoke insert, update, delete, truncate on public.orders from anon, authenticated;
grant update (status, shipping_address, notes, acknowledged_date, acknowledged_by, delivered_date, delivery_method,
  delivered_by) on public.orders to authenticated;

alter table public.order_items enable row level security;
create policy "of orders that one sees" on public.order_items for select to authenticated using (
  (select uniforms.may_run(caller.person())) or order_id in (select id from public.orders)
);
create policy "managers" on public.order_items for update to authenticated
  using ((select uniforms.may_run(caller.person())));
revoke insert, update, delete, truncate on public.order_items from anon, authenticated;
grant update (status, size, item, product_id, refund_id) on public.order_items to authenticated;

alter table public.order_logs enable row level security;
create policy "of orders that one sees" on public.order_logs for select to authenticated using (
  (select uniforms.may_run(caller.person())) or parent_order in (select bubble_id from public.orders)
);
create policy "managers" on public.order_logs for insert to authenticated
  with check ((select uniforms.may_run(caller.person())));
revoke insert, update, delete, truncate on public.order_logs from anon, authenticated;
grant insert (id, bubble_id, parent_order, log, created_by, created_date) on public.order_logs to authenticated;

alter table public.uniform_shipments enable row level security;
create policy "of orders that one sees" on public.uniform_shipments for select to authenticated using (
  (select uniforms.may_run(caller.person())) or parent_order in (select bubble_id from public.orders)
);
create policy "managers add" on public.uniform_shipments for insert to authenticated
  with check ((select uniforms.may_run(caller.person())));
create policy "managers change" on public.uniform_shipments for update to authenticated
  using ((select uniforms.may_run(caller.person())));
revoke insert, update, delete, truncate on public.uniform_shipments from anon, authenticated;
grant insert (id, bubble_id, parent_order, customer, ship_method, ship_tracking, ship_cost, ship_notes, items_contained,
  shift_id, scheduled_date, shift_event_name, shift_venue_name, shift_time_zone),
  update (ship_tracking, ship_cost, ship_notes, delivered_date, delivery_method, delivered_by, recipient_confirmed_id)
  on public.uniform_shipments to authenticated;

alter publication supabase_realtime add table public.orders, public.order_items, public.uniform_shipments;
