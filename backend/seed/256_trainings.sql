insert into trainings (contractor, type, state, issue_date, expiration_date, attachment, verified)
select person.bubble_user_id, type, state, current_date - since, current_date - since + 730, attachment, verified
from (values
  ('maya', 'Basic EMT', 'New York', 701, null, true),
  ('maya', 'CPR/BLS', 'New York', 733, null, true),
  ('maya', 'CPR/BLS', 'New York', 3, 'demo/maya-cpr.pdf', false),
  ('owen', 'Paramedic', 'New Jersey', 300, null, true),
  ('grace', 'Registered Nurse', 'New York', 10, 'demo/grace-rn.pdf', false)
) training (name, type, state, since, attachment, verified)
join staff.people person on person.email = name || '@sentrova.test';
