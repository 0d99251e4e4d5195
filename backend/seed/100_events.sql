-- Venues in and around New York, where the demo firm works, and one in another time zone.
insert into venues (bubble_id, name, street_address, city, state, zip_code, full_address, type, division, main_poc_name,
  main_poc_phone, notes, is_restricted, active, created_date, modified_date)
select '1710000000000x' || lpad(number::text, 18, '0'), abbreviation || ' / ' || venue.name, street, city, bubble_id, zip,
  json_build_object('address', concat_ws(', ', street, city, abbreviation || ' ' || zip), 'lat', lat, 'lng', lng)::text,
  type, 'Halvoric', contact, phone, notes, type = 'Broadcast Studio', venue.name <> 'Dockside Annex',
  now() - interval '1 year', now() - interval '1 month'
from (values
  (1, 'NY', 'Tidewater Hall', '41 Ropewalk Street', 'Brooklyn', '11201', 40.7009, -73.9874, 'Concert Hall',
    'Iris Calloway', '7185550141', 'Crew entrance on the water side. The lift takes a stretcher.'),
  (2, 'NY', 'Ironbridge Arena', '900 Trestle Avenue', 'Queens', '11101', 40.7447, -73.9485, 'Arena',
    'Theo Marchetti', '7185550142', 'Ambulances wait at dock 3.'),
  (3, 'NY', 'Lantern Park Bandshell', '12 Lantern Park Drive', 'Manhattan', '10025', 40.7954, -73.9718, 'Park / Outdoor',
    'Joan Abara', '2125550143', null),
  (4, 'NY', 'Old Orchard Raceway', '77 Paddock Road', 'Yonkers', '10704', 40.9182, -73.8646, 'Race Track',
    'Wes Tillman', '9145550144', 'Cross the track only with a marshal.'),
  (5, 'NY', 'Kestrel Tower Studios', '230 Signal Street', 'Manhattan', '10019', 40.7651, -73.9857, 'Broadcast Studio',
    'Priya Nadkarni', '2125550145', 'Everybody on site is cleared by name. Bring a photo ID.'),
  (6, 'NJ', 'Palisade Stadium', '1 Goal Line Way', 'Harrison', '07029', 40.7369, -74.1502, 'Stadium',
    'Cole Whitaker', '9735550146', 'Treatment rooms behind sections 112 and 130.'),
  (7, 'NJ', 'Saltmarsh Fairgrounds', '550 Causeway Boulevard', 'Atlantic City', '08401', 39.3701, -74.4390, 'Fairgrounds',
    'Bea Lindqvist', '6095550147', null),
  (8, 'CT', 'Quarry Lane Amphitheater', '18 Quarry Lane', 'Hartford', '06120', 41.7858, -72.6652, 'Amphitheater',
    'Sam Okafor', '8605550148', 'Golf carts only beyond the upper gate.'),
  (9, 'CT', 'Whitcombe College Green', '4 Provost Walk', 'New Haven', '06511', 41.3128, -72.9251, 'University / Campus',
    'Dr. Lena Hart', '2035550149', null),
  (10, 'PA', 'Foundry Row Convention Center', '1600 Foundry Row', 'Philadelphia', '19107', 39.9546, -75.1603,
    'Convention Center', 'Marta Jimenez', '2155550150', 'First aid room on the mezzanine, next to hall C.'),
  (11, 'MA', 'Beacon Wharf Pavilion', '85 Beacon Wharf', 'Boston', '02210', 42.3498, -71.0425, 'Event Grounds',
    'Finn Doherty', '6175550151', null),
  (12, 'IL', 'Prairie Wind Festival Grounds', '3200 Lakeline Drive', 'Chicago', '60616', 41.8411, -87.6089,
    'Festival Grounds', 'Nell Brandt', '3125550152', 'Times are Central.'),
  (13, 'NY', 'Dockside Annex', '9 Slip Street', 'Staten Island', '10301', 40.6437, -74.0736, 'Other', 'Iris Calloway',
    '7185550141', 'Closed for rebuilding.')
) venue (number, state, name, street, city, zip, lat, lng, type, contact, phone, notes)
join us_states on abbreviation = venue.state;

insert into venue_authorized_users (venue_bubble_id, user_id)
select bubble_id, person.id
from venues, chat_users person
where is_restricted and split_part(email, '@', 1) in ('maya', 'owen', 'grace');
