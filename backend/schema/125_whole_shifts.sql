-- Shifts with what other tables know of them, as far as the caller may read it.

create view public.whole_shifts with (security_invoker) as
select s.id, s.bubble_id, s.provider, s.event, s.type, s.status, s.shift_start_date, s.shift_end_date,
  s.assigned_facility, s.assigned_unit, s.shift_notes, s.state_visibility, s.confirmation, s.enroute, s.clock_in,
  s.clock_out, s.last_extended_at, s.tech_bag_required, s.requires_wrap_up, s.wrap_up_completed, s.wrap_up_notes,
  s.wrap_up_released_by, s.wrap_up_submitted_at, s.trade_requested,
  e.event_name, e.notes as event_instructions, e.event_notes, e.division_visibility, e.confirmation_window_hours,
  public.venue_zone_first(v.time_zone, e.time_zone) as time_zone,
  e.venue, v.name as venue_name, v.full_address, v.street_address, v.city, v.state, v.zip_code, v.notes as venue_notes,
  v.main_poc_name, v.main_poc_phone,
  f.facility_name, u.unit_id_searchable as unit_name,
  coalesce(nullif(trim(contact.full_name), ''),
    concat_ws(' ', trim(contact.first_name), trim(contact.last_name))) as event_poc_name,
  contact.phone as event_poc_phone,
  -- The newest timesheet that names the shift. Older shifts list their timesheets by legacy ids.
  coalesce((
    select t.id::text from public.timesheets t
    where t.source_shift in (s.id::text, s.bubble_id) and t.status <> 'Discarded'
    order by t.time_start desc limit 1
  ), (
    select t.id::text from public.timesheets t where t.bubble_id = s.timesheets[cardinality(s.timesheets)]
  ), s.timesheets[cardinality(s.timesheets)]) as timesheet_id
from public.shifts s
left join public.events e on e.bubble_id = s.event
left join public.venues v on v.bubble_id = e.venue
left join public.medical_facilities f on f.bubble_id = s.assigned_facility
left join public.cad_units u on u.bubble_id = s.assigned_unit
left join lateral public.resolve_event_poc_contacts(array[e.ops_poc]) contact on true;

revoke all on public.whole_shifts from anon, authenticated;
grant select on public.whole_shifts to authenticated;
