insert into legacy.accounts (user_id, email, encrypted_password)
select u.bubble_user_id, p.email, extensions.crypt('night-shift', extensions.gen_salt('bf', 6))
from platform.demo_people p join staff.people u using (email)
where p.home <> 'hosted'
on conflict do nothing;
