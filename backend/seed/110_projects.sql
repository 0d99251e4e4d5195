insert into projects (bubble_id, project_number, project_name, client_name, state_abbr, venue_name, venue_address,
  event_type, guest_count, project_status, payment_status, include_hydration, created_at)
select '1720000000000x' || lpad(number::text, 18, '0'), number, project.name, client, left(v.name, 2), v.name,
  v.full_address::json ->> 'address', event_type, guests, status, payment, event_type = 'Race', now() - age
from (values
  (1042, 'Harbor Half Marathon', 'Tideline Running Club', 'Palisade Stadium', 'Race', 6200, 'Confirmed', 'Invoice Sent',
    interval '70 days'),
  (1043, 'Lantern Park Jazz Nights', 'Friends of Lantern Park', 'Lantern Park Bandshell', 'Concert', 1800, 'Published',
    'Paid', interval '52 days'),
  (1044, 'Prairie Wind Weekender', 'Longgrass Presents', 'Prairie Wind Festival Grounds', 'Festival', 24000,
    'In Progress', 'Quote Sent', interval '31 days'),
  (1045, 'Founders Day', 'Whitcombe College', 'Whitcombe College Green', 'Ceremony', 3500, 'Covered', 'Paid',
    interval '20 days'),
  (1046, 'Late Show Season 9', 'Kestrel Broadcasting', 'Kestrel Tower Studios', 'Taping', 240, 'Confirmed',
    'Invoice Sent', interval '12 days'),
  (1047, 'Regional Robotics Finals', 'Gearwheel Foundation', 'Foundry Row Convention Center', 'Convention', 5200, 'New',
    null, interval '2 days')
) project (number, name, client, venue, event_type, guests, status, payment, age)
join venues v on v.name like '% / ' || project.venue;
