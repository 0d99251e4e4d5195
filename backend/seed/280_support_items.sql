insert into support_items (section, title, subtitle, body, metadata)
select section, title, subtitle, body, metadata::jsonb from (values
  ('contacts', 'Dispatch Desk', 'Anything during an event', null,
    '{"phone": "212-555-0104", "canCall": true, "canText": true, "availability": "24/7", "timezone": "America/New_York"}'),
  ('contacts', 'Scheduling', 'Shifts, swaps and call-outs', null,
    '{"phone": "203-555-0105", "canCall": true, "canText": true, "availability": "Mon–Fri 8am–6pm"}'),
  ('contacts', 'West Coast Lead', 'Events in California and Nevada', null,
    '{"phone": "310-555-0120", "canCall": true, "canText": false, "availability": "Daily 9am–9pm", "timezone": "America/Los_Angeles"}'),

  ('departments', 'Payroll', null, 'Hours, rates and direct deposit.',
    '{"contactMethod": "email", "contactValue": "payroll@sentrova.test", "hours": "Mon–Fri 9am–5pm", "bestFor": ["Missing hours", "Pay stubs", "Tax forms"]}'),
  ('departments', 'Uniforms & Logistics', null, 'Polos, badges, radios and bags.',
    '{"contactMethod": "phone", "contactValue": "201-555-0107", "hours": "Mon–Fri 8am–4pm", "bestFor": ["Wrong size", "Lost badge", "Broken radio"]}'),
  ('departments', 'Recruitment', null, 'New colleagues and their first papers.',
    '{"contactMethod": "sms", "contactValue": "305-555-0106", "hours": "", "bestFor": ["Referrals", "Onboarding"]}'),

  ('reference', 'Radio channels', '1 dispatch, 2 medical, 3 logistics',
    'Channel 1: dispatch. Say your unit first, then wait to be called.' || chr(10) ||
    'Channel 2: medical talk between crews and tents.' || chr(10) || 'Channel 3: carts, water and supplies.', '{}'),
  ('reference', 'Phonetic alphabet', 'Alpha, Bravo, Charlie …',
    'Alpha Bravo Charlie Delta Echo Foxtrot Golf Hotel India Juliett Kilo Lima Mike November Oscar Papa Quebec Romeo Sierra Tango Uniform Victor Whiskey X-ray Yankee Zulu', '{}'),
  ('reference', 'Wristband colors', null, 'Red: now. Yellow: within the hour. Green: can wait. Black: deceased.', '{}'),

  ('policies', 'Heat illness protocol', null, null,
    '{"url": "https://sentrova.test/policies/heat-illness", "category": "Clinical"}'),
  ('policies', 'Narcotics hand-over', null, null,
    '{"url": "https://sentrova.test/policies/narcotics", "category": "Clinical"}'),
  ('policies', 'Social media at events', null, null, '{"url": "", "category": "HR"}'),

  ('faq', 'I can''t check in. What now?', null,
    'Check that location is switched on, and that you are at the venue. If it still fails, text dispatch: they can check you in.', '{}'),
  ('faq', 'Why don''t I see open shifts?', null,
    'You see shifts for your role, in the states where you are licensed. Ask scheduling if one is missing.', '{}'),
  ('faq', 'Does charting work without a signal?', null,
    'Yes. What you write stays on the phone and is sent once there is a connection again.', '{}'),

  ('checklist', 'Upload your certifications', 'Profile, then Training', null, '{}'),
  ('checklist', 'Order your uniform', 'Allow a week for delivery', null, '{}'),
  ('checklist', 'Set your availability', null, null, '{}'),
  ('checklist', 'Do a test check-in', 'With your lead, before your first shift', null, '{}'),

  ('escalation', 'Unsafe scene', null, null,
    '{"steps": ["Step back and keep your partner in sight", "Call dispatch on channel 1", "Wait for security before you go in"], "whoToCall": "Dispatch Desk"}'),
  ('escalation', 'A colleague is hurt', null, null,
    '{"steps": ["Treat them as a patient", "Tell dispatch and ask for cover", "Write down what happened the same day"], "whoToCall": "Shift lead, then the manager on call"}'),
  ('escalation', 'The press asks questions', null, 'Say nothing about patients.' || chr(10) || 'Lead them to the event''s press office.', '{}')
) item (section, title, subtitle, body, metadata);

insert into support_items (section, title, subtitle, body, metadata)
select 'manual', title, subtitle, body, jsonb_build_object('chapter', chapter, 'requiredLevel', level,
  'requiredFlags', array_remove(array[flag], null), 'tags', tags)
from (values
  ('getting-started', 'Your first shift', 'From the first notice to the check-out', 1, null, '{shift,start,first day}'::text[],
    E'Welcome to the crew. This is what a shift looks like in the app.\n\n## Before the day\n\n1. Open **Shifts** and confirm that you are coming.\n2. Read the event''s notes: where to park, what to wear.\n3. Charge your phone.\n\n## On site\n\n- Check in when you arrive. The app finds your position.\n- Your unit and your first post show on the dashboard.\n- Questions? [Call dispatch](tel:2125550104).\n\n> Late by more than five minutes? The app asks you why. A short answer is enough.'),
  ('getting-started', 'Allow location and notices', 'So that dispatch finds you and you hear of changes', 1, null, '{permissions,gps}',
    E'The app asks for two things: your **location** during a shift, and **notifications**.\n\nYour position is only sent while you are checked in.'),
  ('dashboard', 'What the home page shows', 'The next shift comes first', 1, null, '{home}',
    E'What matters now stands on top: your running shift, or the next one.\n\nBelow it are things that wait for you, then the photo feed. Pull the page down to load it again.'),
  ('shifts', 'Pick up an open shift', 'Claim, request or trade', 1, null, '{claim,request,trade}',
    E'### Find one\n\nOpen **Shifts**, then **Open**. You see what fits your role and your states.\n\n### Answer\n\n| You press | It means |\n|---|---|\n| Interested | A scheduler sees your bid |\n| Not available | You aren''t asked again |\n\nYou hear of the decision by a notice.'),
  ('comms', 'Write to your crew', 'Direct messages, groups and channels', 1, null, '{chat,message}',
    E'Every event has a chat of its own, and you are in it as long as you work there.\n\nWithout a signal, a message waits on your phone and is sent automatically.'),
  ('profile', 'Keep your certifications current', null, 1, null, '{training,license,expired}',
    E'Upload a new card before the old one expires. You are reminded 30 days before and on its last day.'),
  ('settings', 'Light, dark and large text', null, 1, null, '{theme,accessibility}',
    E'Choose the mode under **Settings**. Text grows with the size that you have set on your phone.'),
  ('charting', 'Start a patient''s chart', 'Intake in five steps', 2, 'charting', '{patient,intake,triage}',
    E'Tap **New patient**, then answer step by step.\n\n1. Who is it?\n2. What is wrong?\n3. How urgent is it?\n\n**Minor first aid** has a shorter way: fast track.'),
  ('charting', 'Audit a chart', 'What a reviewer looks at', 3, 'charting', '{review,quality}',
    E'Look at three things: are the vitals complete, does the narrative fit the treatment, is it signed?\n\nSend it back with a note that says what is missing.'),
  ('project-hub', 'Sign up for a project', null, 1, null, '{client,event}',
    E'Projects are events that a client has asked us to cover. Look through them and say where you would like to work.'),
  ('scheduling', 'Create an event and its shifts', null, 3, 'scheduling', '{event,publish}',
    E'1. Choose the venue and the days.\n2. Add shifts by role.\n3. **Publish** them: nobody sees them before.'),
  ('ops', 'Run the dispatch board', null, 4, 'eventOps', '{incident,unit}',
    E'Incidents stand on the left, units on the right. Drag nothing: tap an incident, then the unit that goes.'),
  ('uniforms-admin', 'Pack and ship an order', null, 5, 'uniformMgmt', '{uniform,order}',
    E'Acknowledge the order, pack it, then choose whether it is shipped or handed over.'),
  ('recruitment', 'Lead a candidate through', null, 3, 'recruitment', '{interview,candidate}',
    E'From *New Candidate* to the first day: offer times for an interview, note how it went, then create the login.'),
  ('time-expenses', 'Hours that are missing', 'Enter a shift afterwards', 1, null, '{timesheet,pay}',
    E'Open **Timesheets** and add what is missing. You can do this a few times a week; payroll looks at each one.'),
  ('user-mgmt', 'Add a contractor', null, 4, 'manageUsers', '{account,password}',
    E'They get an email with a link to set a password. It works for an hour.'),
  ('style-editor', 'Colors and logos', null, 6, null, '{brand}', E'What you change here shows on your own phone.'),
  ('support-admin', 'Keep this manual', 'Write, order and hide articles', 6, null, '{edit,markdown}',
    E'Open **Help & Support**, then **Edit Content**.\n\n- Hold a row to drag it.\n- Switch *Active* off to hide an item.\n\nArticles are written in markdown:\n\n```\n## A heading\n- a point\n**bold**\n```')
) article (chapter, title, subtitle, level, flag, tags, body);
