-- IV therapy appointments: one that runs now, its provider's next one, and two without a provider.
insert into hviv_customers (bubble_id, full_name, email, phone, waiver_signed)
select 'demo_iv_customer_' || number, name, lower(split_part(name, ' ', 1)) || '@guests.test', '212555019' || number, number <> 3
from (values (1, 'Clara Voss'), (2, 'Remy Oduya'), (3, 'Tess Hallorann'), (4, 'Ivo Marchetti')) customer (number, name)
on conflict do nothing;

insert into hviv_appointments (bubble_id, status, date, time, type, location_name, concierge_room, payment_status,
  payment_amount, gratuity, assigned_provider, customer)
select 'demo_iv_' || current_date || '_' || number, status, at::date, extract(hour from at), type,
  'Harbor Lounge', room, payment, 180, case payment when 'paid' then 20 end,
  provider.bubble_user_id, 'demo_iv_customer_' || number
from (values
  (1, 'in_progress', now() at time zone 'America/New_York', 'in_room', '1204', 'paid', 'marcus'),
  (2, 'confirmed', now() at time zone 'America/New_York' + interval '1 day', 'lounge', null, null, 'marcus'),
  (3, 'pending', now() at time zone 'America/New_York' + interval '26 hours', 'in_room', '807', null, null),
  (4, 'pending', now() at time zone 'America/New_York' + interval '2 days', 'lounge', null, 'paid', null)
) appointment (number, status, at, type, room, payment, who)
left join staff.people provider on provider.email = who || '@sentrova.test' and staff.gives_iv(provider)
where who is null or provider.id is not null
on conflict do nothing;

insert into hviv_line_items (id, appointment, item_name, qty, line_total)
select md5(a.bubble_id || item.name)::uuid, a.bubble_id, item.name, 1, item.price
from hviv_appointments a, (values ('Hydration Drip', 120), ('Vitamin B12', 60)) item (name, price)
where a.bubble_id like 'demo_iv_%' and a.created_at > now() - interval '1 minute'
on conflict do nothing;
