-- Maya has something to do each day. The demo's tasks are made anew, and those that she has entered herself stay.
insert into public.task_lists (owner)
select auth_user_id from staff.people where email = 'maya@sentrova.test'
on conflict do nothing;

delete from public.tasks using public.task_lists list, staff.people maya
where list.id = list_id and maya.auth_user_id = list.owner and maya.email = 'maya@sentrova.test'
  and title in ('Return the radio to the depot', 'Wash the red polo', 'Renew the EMT card', 'Buy new boots',
    'Send in the tax form');

insert into public.tasks (list_id, title, notes, due_date, status, completed_at)
select list.id, title, task.notes, current_date + days + time '12:00' at time zone 'UTC',
  case when done then 'done' else 'open' end, case when done then now() - interval '1 day' end
from (values
  ('Return the radio to the depot', 'Number 14. The charger goes with it.', -2, false),
  ('Wash the red polo', null, 0, false),
  ('Renew the EMT card', 'The course in Albany has places left.', 12, false),
  ('Buy new boots', null, null, false),
  ('Send in the tax form', null, -3, true)
) task (title, notes, days, done)
join staff.people maya on maya.email = 'maya@sentrova.test'
join public.task_lists list on list.owner = maya.auth_user_id;
