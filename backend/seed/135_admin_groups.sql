insert into admin_groups (name, slug, description, sms_active, calls_active, briefing_active, escalation_active) values
  ('Operations', 'ops', 'Crews on the road and at events', true, true, true, true),
  ('Scheduling', 'sch', 'Questions about shifts', true, false, true, false);

insert into admin_group_members (group_id, user_id, role)
select g.id, u.id, member.role
from (values
  ('ops', 'dario', 'admin'), ('ops', 'marcus', 'moderator'), ('ops', 'ada', 'admin'),
  ('sch', 'sofia', 'admin'), ('sch', 'ada', 'member')
) member (slug, person, role)
join admin_groups g using (slug)
join chat_users u on split_part(email, '@', 1) = person;
