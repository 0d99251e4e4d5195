-- One event runs now and one starts soon. Past events are only added on the first demo day.
with planned (number, name, venue, day, begins, hours, project, use_cad, instructions) as (values
  (1, 'Ironbridge Tip-Off Classic', 'Ironbridge Arena', 0, -3, 9, null, true,
    'Check in at dock 3. Uniform: red polo, black trousers.'),
  (2, 'Harbor Half Marathon', 'Palisade Stadium', 0, 2, 8, 1042, true,
    'Meet at the finish tent. Roads close half an hour before the start.'),
  (3, 'Lantern Park Jazz Night', 'Lantern Park Bandshell', 1, 17, 6, 1043, false, null),
  (4, 'Late Show Taping', 'Kestrel Tower Studios', 2, 15, 5, 1046, false, 'Bring a photo ID.'),
  (5, 'Founders Day', 'Whitcombe College Green', 4, 9, 8, 1045, false, null),
  (6, 'Prairie Wind Weekender', 'Prairie Wind Festival Grounds', 6, 11, 60, 1044, true, 'Travel is booked by the office.'),
  (7, 'Tidewater Gala', 'Tidewater Hall', -1, 18, 5, null, false, null),
  (8, 'Orchard Cup', 'Old Orchard Raceway', -5, 11, 8, null, true, null),
  (9, 'Saltmarsh County Fair', 'Saltmarsh Fairgrounds', -12, 10, 11, null, false, null)
), timed as (
  select planned.*, v.bubble_id as venue_id, left(v.name, 2) as state,
    -- `begins` counts from now for today's events, and from midnight at the venue for all others.
    case when day = 0 then date_trunc('hour', now())
      else (date_trunc('day', now() at time zone v.time_zone) + make_interval(days => day)) at time zone v.time_zone
    end + make_interval(hours => begins) as starts_at
  from planned join venues v on v.name like '% / ' || planned.venue
)
insert into events (bubble_id, event_name, venue, state, start_date, end_date, notes, division_visibility, ops_poc,
  project_id, project_label, confirmation_window_hours, use_cad, use_qr_bands, use_wrap_up, needs_aed, created_by,
  created_date, modified_date)
select platform.todays_event(number), name, venue_id, state, starts_at, starts_at + make_interval(hours => hours),
  instructions, '{Halvoric}', dispatcher.bubble_user_id, p.id, p.state_abbr || '-' || p.project_number, 48, use_cad,
  use_cad, use_cad, true, scheduler.bubble_user_id, starts_at - interval '30 days', least(now(), starts_at)
from timed
left join users dispatcher on dispatcher.email = 'dario@sentrova.test'
left join users scheduler on scheduler.email = 'sofia@sentrova.test'
left join projects p on p.project_number = timed.project
where day >= 0 or not exists (select from events);

-- The events to which a demo day may add records: its own, and earlier demo events that are over. People may be working at
-- any other.
create or replace temporary view demo_events as
select * from public.events
where starts_with(bubble_id, left(platform.todays_event(0), -2)) or bubble_id ~ '^\d+x0{16}\d\d$' and end_date < now();

insert into medical_facilities (bubble_id, facility_name, event, level, status, created_date, modified_date)
select bubble_id || '-' || number, facility.name, bubble_id, level, 'active', created_date, created_date
from demo_events, (values (1, 'Medical Aid Station', 'BLS'), (2, 'Field Response', 'BLS'), (3, 'Main Treatment Tent', 'ALS'))
  facility (number, name, level)
where number < 3 or use_cad
on conflict do nothing;
