-- Marcus has equipped Owen at the start of his shift.
with handed_out as (
  insert into crew_turnouts (event_id, provider_id, provider_name, radio_number, radio_attachment, medical_bag, aed,
    vehicle_id, care_level, transport_capability, unit_bubble_id, unit_id_searchable, issued_by, issued_by_name, issued_at,
    updated_at)
  select s.event, owen.bubble_user_id, owen.full_name, 'CH-12', 'speaker_mic', true, true, 'Cart-07', 'ALS', 'seated_only',
    unit.bubble_id, unit.unit_id_searchable, marcus.bubble_user_id, marcus.full_name, s.clock_in, s.clock_in
  from shifts s join staff.people owen on owen.bubble_user_id = s.provider
  left join cad_units unit on unit.bubble_id = s.assigned_unit, staff.people marcus
  where starts_with(s.bubble_id, 'demo_') and s.clock_in is not null and s.clock_out is null and owen.email = 'owen@sentrova.test'
    and marcus.email = 'marcus@sentrova.test'
  limit 1
  on conflict do nothing returning *
)
insert into crew_turnout_logs (turnout_id, event_id, provider_id, action, details, actor_id, actor_name, request_id,
  logged_at)
select id, event_id, provider_id, 'issued', 'Issued to ' || provider_name || ': ' || turnout.items(handed_out), issued_by,
  issued_by_name, gen_random_uuid(), issued_at
from handed_out;
