select setval('legacy.project_numbers', (select max(project_number) from projects));

-- Who asked for each project.
insert into rs_sessions (id, project_name, project_type, state, venue, company, contact_name, contact_email, contact_phone,
  notes, raw_bubble_data)
select md5('demo request ' || number)::uuid, project_name, event_type, state_abbr, venue_name, client_name, contact, email,
  phone, contact.notes, jsonb_build_object('on_site_contact', on_site, 'on_site_phone', on_site_phone,
    'billing_name', 'Accounts payable', 'billing_email', 'accounts@' || split_part(email, '@', 2))
from (values
  (1042, 'Imogen Ashby', 'imogen@tideline.test', '+44 20 7946 0018', 'Last year two runners collapsed at the bridge.',
    'Theo Marsh', '(212) 555-0171'),
  (1043, 'Felix Amara', 'felix@lanternpark.test', '(212) 555-0172', null, null, null),
  (1044, 'Wren Calloway', 'wren@longgrass.test', '(913) 555-0173', 'Camping opens a day before the music.',
    'Joss Lindqvist', '(913) 555-0174'),
  (1045, 'Dean Whitcombe', 'events@whitcombe.test', '(203) 555-0175', null, null, null),
  (1046, 'Priya Kestrel', 'priya@kestrel.test', '(212) 555-0176', 'Enter by the stage door.', null, null),
  (1047, 'Otto Gearing', 'otto@gearwheel.test', '(215) 555-0177', null, 'Lise Gearing', '(215) 555-0178')
) contact (number, contact, email, phone, notes, on_site, on_site_phone)
join projects on project_number = number;

update projects set source_session_id = md5('demo request ' || project_number)::uuid;

-- The only project without an event. Each demo day books the others for the days of their new events.
with days as (
  insert into rs_dates (session_id, date, start_time, end_time)
  select source_session_id, (created_at + interval '40 days')::date, '09:00', '18:00'
  from projects where project_number = 1047
  returning id, session_id
)
insert into rs_services (date_id, session_id, service_name, quantity)
select days.id, session_id, name, quantity from days, (values ('EMT', 4), ('Paramedic', 1)) service (name, quantity);
