-- Uniform orders in every state. Each day adds some new ones, among them one that is handed over at the buyer's next shift.
-- All others are added once.
create temp table demo_order (key text, who text, status text, age interval, notes text);
create temp table demo_line (key text, product text, size text, color text, qty integer, status text);

insert into demo_order values
  ('maya_' || current_date, 'Maya', 'Pending', '2 hours', null),
  ('grace_' || current_date, 'Grace', 'Pending', '5 hours', 'Could it be there before the weekend?'),
  ('hana_' || current_date, 'Hana', 'Shipped', '1 day', null),
  ('owen', 'Owen', 'Acknowledged', '1 day 3 hours', null),
  ('dario', 'Dario', 'Acknowledged', '2 days', 'Leave it at the front desk.'),
  ('milo', 'Milo', 'On Hold', '6 days', 'Size 2XL is on its way to us.'),
  ('sofia', 'Sofia', 'Shipped', '5 days', null),
  ('ruben', 'Ruben', 'Cancelled', '12 days', null),
  -- This order is older than the app's store, and its amounts are in dollars.
  ('1690000000000x270', 'Maya', 'Delivered', '400 days', null);
insert into demo_line values
  ('maya_' || current_date, 'FP-100', 'M', 'Navy', 1, 'Pending'), ('maya_' || current_date, 'TS-210', 'M', null, 1, 'Pending'),
  ('grace_' || current_date, 'SJ-300', 'S', null, 1, 'Pending'),
  ('hana_' || current_date, 'BC-500', null, 'Red', 1, 'Fulfilled'), ('hana_' || current_date, 'TS-210', 'S', null, 2, 'Fulfilled'),
  ('owen', 'FP-100', 'L', 'Black', 2, 'Packed'), ('owen', 'CP-400', 'L', 'Black', 1, 'Pending'),
  ('owen', 'BC-500', null, 'Navy', 1, 'Pending'),
  ('dario', 'RS-310', 'L', null, 1, 'Pending'),
  ('milo', 'CP-400', '2XL', 'Navy', 2, 'Pending'),
  ('sofia', 'SJ-300', 'M', null, 1, 'Fulfilled'),
  ('ruben', 'TS-210', 'XL', null, 3, 'Cancelled'),
  ('1690000000000x270', 'TS-190', 'M', null, 2, 'Fulfilled');

insert into orders (bubble_id, customer, status, payment_status, order_total, sub_total, shipping_cost, shipping_address,
  charge_id, stripe_payment_intent_id, notes, created_date, created_at)
select case when is_old then key else 'stripe_pi_demo_' || key end, buyer.bubble_user_id, d.status,
  case when d.status = 'Cancelled' then 'Refunded' else 'Paid' end, (cents + 795) / unit, cents / unit, 795 / unit,
  buyer.full_name || E'\n12 Harbor Street\nBrooklyn, NY 11201', case when not is_old then 'ch_demo_' || key end,
  case when not is_old then 'pi_demo_' || key end, d.notes, now() - age, now() - age
from demo_order d join staff.people buyer on buyer.email = lower(who) || '@sentrova.test',
  lateral (select d.key ~ '^\d' as is_old, case when d.key ~ '^\d' then 100.0 else 1 end as unit) kind,
  lateral (
    select sum(line.qty * greatest(p.price, 1500)) as cents from demo_line line join uniforms.products p on p.item_number = product
    where line.key = d.key
  ) lines
order by age desc
on conflict do nothing;

insert into order_items (bubble_id, order_id, product_id, item, size, notes, qty, line_total, status, place)
select 'demo_item_' || d.key || '_' || product, o.id, p.id, p.bubble_id, size, 'color: ' || color, qty,
  qty * greatest(p.price, 1500) / case when starts_with(o.bubble_id, 'stripe_') then 1 else 100.0 end, d.status,
  row_number() over (partition by d.key order by product)
from demo_line d join uniforms.products p on p.item_number = product
join orders o on o.bubble_id in (d.key, 'stripe_pi_demo_' || d.key)
on conflict do nothing;

-- Dario's bank is looking into his payment: no money goes back meanwhile.
insert into payments.charges (intent, charge, amount, refusal)
select stripe_payment_intent_id, charge_id, order_total,
  case when bubble_id like '%_dario' then 'The buyer’s bank is looking into this payment. It can’t be refunded until that has ended.' end
from orders where stripe_payment_intent_id like 'pi_demo_%'
on conflict do nothing;

insert into uniform_shipments (bubble_id, parent_order, customer, ship_method, ship_tracking, ship_cost, items_contained,
  fulfiller, fulfillment_date, created_date)
select 'demo_shipment_sofia', bubble_id, customer, 'Ship via UPS', '1Z 999 AA1 01 2345 6784', 8.4, items,
  (select bubble_user_id from staff.people where email = 'uma@sentrova.test'), now() - interval '4 days', now() - interval '4 days'
from orders where bubble_id = 'stripe_pi_demo_sofia'
on conflict do nothing;

-- Uma gives Hana her things at her next shift.
insert into uniform_shipments (bubble_id, parent_order, customer, ship_method, items_contained, fulfiller, shift_id,
  scheduled_date, shift_event_name, shift_venue_name, shift_time_zone, created_date)
select 'demo_handoff_' || current_date, o.bubble_id, o.customer, 'Issue on Shift', o.items,
  (select bubble_user_id from staff.people where email = 'uma@sentrova.test'), shift.id, shift.shift_start_date, e.event_name, v.name,
  event_zone(shift.event), now() - interval '20 hours'
from orders o
cross join lateral (
  select * from shifts
  where starts_with(bubble_id, 'demo_') and provider = o.customer and shift_start_date > now() and shift_life.is_on(status)
  order by shift_start_date limit 1
) shift
left join events e on e.bubble_id = shift.event left join venues v on v.bubble_id = e.venue
where o.bubble_id = 'stripe_pi_demo_hana_' || current_date
on conflict do nothing;

insert into order_logs (bubble_id, parent_order, log, created_by, created_date)
select 'demo_log_' || bubble_id, bubble_id, 'Order acknowledged.',
  (select bubble_user_id from staff.people where email = 'marcus@sentrova.test'), created_date + interval '1 hour'
from orders where bubble_id ~ '^stripe_pi_demo_(owen|dario|sofia|hana)'
on conflict do nothing;
drop table demo_order, demo_line;
