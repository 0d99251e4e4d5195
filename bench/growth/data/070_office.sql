-- The office's records, people's notices, and the posts that they have shared.
set session_replication_role = replica;

insert into public.app_notifications (user_id, category, title, body, data, read, read_at, created_at)
select auth_user_id, category, 'New shifts near you', 'Three open shifts this weekend match your role.',
  jsonb_build_object('type', category), number > 3, case when number > 3 then now() end,
  now() - number * interval '15 days'
from staff.people, generate_series(1, 120) number,
  lateral (select (array['shift', 'chat', 'team'])[1 + number % 3] as category) kind
where auth_user_id is not null;

insert into public.projects (bubble_id, project_number, project_name, client_name, state_abbr, venue_name, guest_count,
  source_session_id, created_at)
select growth.legacy_id(9, number), 5000 + number, 'Season ' || number, 'Client ' || number % 300, 'NY', 'Arena', 5000,
  md5(number::text)::uuid, now() - number * interval '9 hours'
from generate_series(1, growth.part_of(5000)) number;
insert into public.rs_dates (bubble_id, session_id, date, start_time, end_time)
select growth.legacy_id(10, project_number * 3 + day), source_session_id, created_at::date + 40 + day, '10:00', '18:00'
from public.projects, generate_series(0, 2) day where project_number > 5000;
insert into public.rs_services (date_id, session_id, service_name, quantity)
select id, session_id, 'EMT', 3 from public.rs_dates;

insert into public.orders (bubble_id, customer, status, order_total, created_date, created_at)
select 'stripe_grown_' || number, (select legacy_id from growth.crew order by place offset number % 400 limit 1),
  case when number < 40 then growth.one_of('Pending', 'Acknowledged', 'Shipped') else 'Delivered' end, 4500, at, at
from generate_series(1, growth.part_of(5000)) number, lateral (select now() - number * interval '9 hours' as at) placed;
insert into public.order_items (order_id, parent_order, size, qty, line_total, status, place)
select id, bubble_id, 'M', 1, 2250, 'Fulfilled', place from public.orders, generate_series(1, 2) place
where bubble_id like 'stripe_grown_%';
insert into public.uniform_shipments (parent_order, ship_method, delivered_date)
select bubble_id, growth.one_of('Issue on Shift', 'Ship via UPS'), case when status <> 'Shipped' then created_at end
from public.orders where bubble_id like 'stripe_grown_%' and status in ('Shipped', 'Delivered');

insert into public.blocked_dates (date, state, reason, created_at)
select current_date + day, case when day % 5 > 0 then 'NY' end, 'Two stadium games already', now()
from generate_series(-900, 90, 3) day on conflict do nothing;
insert into public.event_settings_events (event_bubble_id, field, old_value, new_value, server_event_time)
select legacy_id, 'notes', '"Gate 1"', '"Gate 2"', starts - interval '9 days' from growth.events, generate_series(1, 3);

insert into public.trainings (contractor, type, state, issue_date, expiration_date, verified, created_at)
select legacy_id, growth.one_of('BLS card', 'EMT licence', 'Driving licence'), 'New York', current_date - 400 * number,
  current_date - 400 * number + 700, number > 1 or random() < 0.9, now() - number * interval '400 days'
from growth.crew, generate_series(1, 5) number;
insert into public.crew_turnouts (event_id, provider_id, provider_name, radio_number, medical_bag, status, issued_by,
  issued_at, updated_at)
select distinct on (s.event_id, p.id) s.event_id, p.bubble_user_id, p.full_name, s.number % 90, true,
  case s.status when 'In Progress' then 'active' else 'returned' end, p.bubble_user_id, s.starts, s.starts
from growth.shifts s join staff.people p on p.id = s.person
where s.unit is not null and s.status in ('In Progress', 'Completed') on conflict do nothing;
insert into public.crew_turnout_logs (turnout_id, event_id, provider_id, action, actor_id, request_id, logged_at)
select id, event_id, provider_id, step, issued_by, gen_random_uuid(), issued_at
from public.crew_turnouts, unnest('{issued,returned}'::text[]) step;

insert into public.feed_posts (author_id, image_url, caption, status, event_id, created_at)
select account, 'https://files.test/feed-images/' || number || '.jpg', 'A quiet night', 'approved', event_id, ends
from growth.shifts s join growth.crew on crew.id = s.person where number % 20 = 0 and status = 'Completed';
insert into public.feed_likes (post_id, user_id)
select post.id, account from public.feed_posts post, growth.crew where place % 500 = ascii(post.id::text) % 50
on conflict do nothing;
insert into public.feed_comments (post_id, author_id, text, created_at)
select id, author_id, 'Thanks, everybody!', created_at from public.feed_posts, generate_series(1, 3);
