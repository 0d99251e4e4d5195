-- The applicants, and the postings through which they came.
insert into campaigns (id, title, details_and_requirements, positions, state, status, clicks, created_date)
select md5('demo campaign ' || title)::uuid, title, details, positions, state, status, clicks, now() - ago
from (values
  ('NY Summer Festival Medics', 'Weekend crews at three open-air festivals. BLS is required, event experience is welcome.',
    '{EMT,Paramedic,RN}'::text[], 'NY', 'Accepting', 412, interval '20 days'),
  ('New Jersey Stadium Games', 'Game days from September on. We train you on site.', '{EMT,Paramedic}', 'NJ', 'Accepting',
    187, interval '9 days'),
  ('Hydration Clinic Nurses', 'IV therapy at hotels and events.', '{RN,"Nurse Practitioner"}', 'NY', 'Accepting', 64,
    interval '2 days'),
  ('Florida Spring Concerts', 'Three weeks of concerts in Miami and Orlando.', '{EMT,Lifeguard}', 'FL', 'Closed', 903,
    interval '200 days')
) posting (title, details, positions, state, status, clicks, ago);

insert into candidates (id, first_name, last_name, email, phone, home_city, home_state, applied_position, status, source,
  source_campaign_id, resume, cert_lic, onboarded_user_id, welcome_email_sent_at, created_date)
select md5('demo candidate ' || number)::uuid, first, last,
  coalesce(address, lower(first || '.' || last) || '@applicants.test'), '64655501' || lpad(number::text, 2, '0'),
  (array['Brooklyn', 'Newark', 'Albany', 'Miami', 'Hartford'])[place], (array['NY', 'NJ', 'NY', 'FL', 'CT'])[place],
  (array['EMT', 'Paramedic', 'RN', 'EMT', 'Lifeguard', 'Nurse Practitioner'])[number % 6 + 1], status,
  (array['Web site', 'Indeed', 'Referral', 'Job fair'])[number % 4 + 1],
  (select id from campaigns where title = (array['NY Summer Festival Medics', 'New Jersey Stadium Games',
    'NY Summer Festival Medics', 'Florida Spring Concerts', 'Hydration Clinic Nurses', null])[number % 6 + 1]),
  case when number % 3 = 1 then 'demo/resume.pdf' end, case when number % 5 = 1 then 'demo/resume.pdf' end,
  colleague.id, case when colleague.id is not null then now() - interval '20 days' end,
  now() - make_interval(days => number * number / 14, hours => number)
from (values
  (1, 'Priya', 'Raman', 'New Candidate', null), (2, 'Jonas', 'Feld', 'New Candidate', null),
  (3, 'Amara', 'Osei', 'New Candidate', null), (4, 'Theo', 'Lindqvist', 'New Candidate', null),
  (5, 'Camila', 'Duarte', 'New Candidate', null), (6, 'Noah', 'Whitfield', 'New Candidate', null),
  (7, 'Leila', 'Haddad', 'Under Review', null), (8, 'Marek', 'Dvorak', 'Under Review', null),
  (9, 'Sienna', 'Blake', 'Under Review', null), (10, 'Tomas', 'Rivera', 'Under Review', null),
  (11, 'Ingrid', 'Solberg', 'Contacted', null), (12, 'Caleb', 'Monroe', 'Contacted', null),
  (13, 'Yuki', 'Tanabe', 'Contacted', null), (14, 'Rosa', 'Bianchi', 'Contacted', null),
  (15, 'Felix', 'Arden', 'Interview Scheduled', null), (16, 'Naomi', 'Clarke', 'Interview Scheduled', null),
  (17, 'Devon', 'Pryce', 'Ready for Onboard', null), (18, 'Hanna', 'Kowalska', 'Ready for Onboard', null),
  (19, 'Elias', 'Moreau', 'Ready for Onboard', null), (20, 'Zoe', 'Carver', 'Under Review', null),
  (21, 'Ruth', 'Adeyemi', 'Onboarded', null), (22, 'Simon', 'Vance', 'Onboarded', null),
  (23, 'Hana', 'Wells', 'Onboarded', 'hana@sentrova.test'), (24, 'Bruno', 'Keller', 'Rejected', null),
  (25, 'Tessa', 'Holm', 'Rejected', null), (26, 'Omar', 'Saleh', 'Rejected', null),
  (27, 'Greta', 'Lang', 'Deferred', null), (28, 'Luis', 'Ferreira', 'Deferred', null),
  (29, 'Mina', 'Park', 'Deferred', null), (30, 'Paul', 'Renner', 'Archived', null),
  (31, 'Asha', 'Verma', 'Archived', null), (32, 'Dylan', 'Frost', 'Archived', null),
  (33, 'Nadia', 'Petrenko', 'Contacted', null), (34, 'Owen', 'Garrity', 'Under Review', null),
  (35, 'Selma', 'Yilmaz', 'New Candidate', null), (36, 'Hugo', 'Marchand', 'Rejected', null),
  -- Priya has applied twice, this time with capital letters in her address.
  (37, 'Priya', 'Raman', 'Archived', 'Priya.Raman@Applicants.test'), (38, 'Vera', 'Lund', 'Deferred', null),
  -- Kofi has left no address.
  (39, 'Kofi', 'Mensah', 'Contacted', ''), (40, 'June', 'Albright', 'Archived', null)
) person (number, first, last, status, address)
cross join lateral (select number % 5 + 1 as place) home
left join staff.people colleague on colleague.email = address;
