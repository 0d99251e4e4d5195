-- One person for each kind of work. Everybody's password is night-shift.

insert into platform.demo_people (name, email, work, role, level, state, phone, flags) values
  ('Maya Torres', 'maya@sentrova.test', 'Provider: EMT at events', 'EMT', 'Level 2 - Contractor', 'NY', '2125550101',
    '{charting,field_terminal,time_tracking,expense_reporting}'),
  ('Owen Reid', 'owen@sentrova.test', 'Provider: paramedic and crew lead', 'Paramedic', 'Level 3 - Auditor', 'NJ',
    '2015550102', '{charting,chart_auditing,field_terminal,time_tracking,expense_reporting,messaging_standard}'),
  ('Grace Lin', 'grace@sentrova.test', 'Provider: nurse, hydration clinics', 'RN', 'Level 2 - Contractor', 'NY',
    '2125550103', '{charting,hydration,field_terminal,time_tracking}'),
  ('Dario Petrov', 'dario@sentrova.test', 'Dispatcher', 'Operations', 'Level 4 - Operations', 'NY', '2125550104',
    '{dispatch_console,event_ops,field_terminal,messaging_standard,time_tracking,fleet}'),
  ('Sofia Marsh', 'sofia@sentrova.test', 'Scheduler', 'Operations', 'Level 5 - Senior', 'CT', '2035550105',
    '{scheduling,planning,event_ops,time_review,time_tracking,messaging_standard,project_hub_access,full_hub}'),
  ('Ruben Castle', 'ruben@sentrova.test', 'Recruiter', 'Operations', 'Level 5 - Senior', 'FL', '3055550106',
    '{recruitment,manage_users,time_tracking,messaging_standard}'),
  ('Uma Fields', 'uma@sentrova.test', 'Uniforms, travel and logistics', 'Logistics', 'Level 5 - Senior', 'NJ',
    '2015550107', '{uniform_mgmt,fleet,travel_coordination,time_tracking,messaging_standard}'),
  ('Marcus Hale', 'marcus@sentrova.test', 'Manager', 'Paramedic', 'Level 6 - Manager', 'NY', '2125550108',
    '{charting,chart_auditing,event_ops,dispatch_console,project_hub_access,hydration,fleet,planning,recruitment,scheduling,time_review,uniform_mgmt,field_terminal,messaging_standard,manage_users,expense_reporting,expense_review,time_tracking,full_hub}'),
  ('Elena Brooks', 'elena@sentrova.test', 'Executive', 'Physician', 'Level 7 - Executive', 'NY', '2125550109',
    '{charting,chart_auditing,event_ops,dispatch_console,project_hub_access,hydration,fleet,payroll,planning,recruitment,scheduling,time_review,uniform_mgmt,field_terminal,messaging_standard,can_give_admin,manage_users,expense_reporting,expense_review,time_tracking}'),
  ('Ada Novak', 'ada@sentrova.test', 'Administrator', 'Operations', 'Administrator', 'NY', '2125550110',
    '{charting,chart_auditing,event_ops,dispatch_console,project_hub_access,hydration,fleet,payroll,planning,recruitment,scheduling,time_review,uniform_mgmt,field_terminal,messaging_standard,can_give_admin,manage_users,expense_reporting,expense_review,time_tracking,full_hub}'),
  ('Vera Stone', 'vera@sentrova.test', 'Client of a venue', 'External', 'Level 1 - External', 'PA', '2155550111',
    '{}');

insert into platform.demo_people (name, email, work, home, role, level, state, phone, flags, disabled) values
  ('Milo Grant', 'milo@sentrova.test', 'Provider not yet moved to the hosted sign-in', 'legacy', 'EMT',
    'Level 2 - Contractor', 'NY', '2125550112', '{charting,field_terminal,time_tracking}', false),
  ('Hana Wells', 'hana@sentrova.test', 'Provider with a hosted account only', 'hosted', 'EMT', 'Level 2 - Contractor',
    'NY', '2125550113', '{charting,field_terminal,time_tracking}', false),
  ('Nico Frost', 'nico@sentrova.test', 'Former provider: deactivated', 'both', 'EMT', 'Level 2 - Contractor', 'NY',
    '2125550114', '{}', true);

insert into auth.users (email, encrypted_password)
select email, crypt('night-shift', gen_salt('bf', 6)) from platform.demo_people where home <> 'legacy' order by number;

insert into staff.people (
  bubble_user_id, auth_user_id, first_name, last_name, full_name, email, phone, phone_e164, home_state_id, home_division,
  authorized_states, primary_role, approved_roles, level_display, user_level, travel_mode, sms_enabled, disabled,
  p_charting, p_chart_auditing, p_event_ops, p_dispatch_console, p_project_hub_access, p_hydration, p_fleet, p_payroll,
  p_planning, p_recruitment, p_scheduling, p_time_review, p_uniform_mgmt, p_field_terminal, p_messaging_standard,
  p_can_give_admin, p_manage_users, p_expense_reporting, p_expense_review, p_time_tracking, p_full_hub,
  p_travel_coordination, bubble_created_date
)
select
  '1700000000000x' || lpad(number::text, 18, '0'), a.id, split_part(p.name, ' ', 1), split_part(p.name, ' ', 2), p.name,
  p.email, p.phone, '+1' || p.phone, s.bubble_id, 'Halvoric', array[s.bubble_id], p.role,
  array[p.role] || array(select 'Dispatcher' where work = 'Dispatcher'), level,
  case when level = 'Administrator' then 10 else substring(level from '\d+')::int end, 'driving', true, disabled,
  'charting' = any (flags), 'chart_auditing' = any (flags), 'event_ops' = any (flags),
  'dispatch_console' = any (flags), 'project_hub_access' = any (flags), 'hydration' = any (flags),
  'fleet' = any (flags), 'payroll' = any (flags), 'planning' = any (flags), 'recruitment' = any (flags),
  'scheduling' = any (flags), 'time_review' = any (flags), 'uniform_mgmt' = any (flags),
  'field_terminal' = any (flags), 'messaging_standard' = any (flags), 'can_give_admin' = any (flags),
  'manage_users' = any (flags), 'expense_reporting' = any (flags), 'expense_review' = any (flags),
  'time_tracking' = any (flags), 'full_hub' = any (flags), 'travel_coordination' = any (flags),
  now() - interval '2 years'
from platform.demo_people p
join public.us_states s on s.abbreviation = p.state
left join auth.users a on a.email = p.email
order by number;
