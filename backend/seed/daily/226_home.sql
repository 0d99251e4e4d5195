-- Owen tries what is new, and practices at an event that never takes place.
update staff.people set beta_tester = true where email = 'owen@sentrova.test';

insert into public.events (bubble_id, event_name, venue, state, start_date, end_date, notes, use_cad, use_qr_bands)
select 'demo_training', 'Crew Training Day', v.bubble_id, left(v.name, 2), now() - interval '400 days',
  now() - interval '399 days', 'Try everything. Nobody here is a real patient.', false, false
from public.venues v where v.name like '% / Whitcombe College Green'
on conflict do nothing;
