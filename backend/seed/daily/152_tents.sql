-- Grace works in a tent, where the units bring their patients.
update public.shifts s set assigned_facility = tent.bubble_id
from public.users grace, public.medical_facilities tent
where grace.email = 'grace@sentrova.test' and s.provider = grace.bubble_user_id and starts_with(s.bubble_id, 'demo_')
  and s.clock_out is null and s.shift_end_date > now() and s.assigned_unit is null
  and tent.event = s.event and tent.facility_name = 'Main Treatment Tent';
