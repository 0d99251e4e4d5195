-- Adds five years of work to the demo firm. `growth.size` is the part of the data that is made: 1 for all of it, less for a
-- first look.

create schema growth;
create function growth.part_of(whole integer) returns integer language sql stable as $$
  select ceil(whole * current_setting('growth.size')::float8)::integer
$$;
create function growth.one_of(variadic choices text[]) returns text language sql volatile as $$
  select choices[1 + floor(random() * cardinality(choices))]
$$;
-- A random number from 0 on. With `skew`, low numbers come more often, as some people work, write and ask a lot more than
-- others.
create function growth.number_below(below integer, skew float8 default 1) returns integer language sql volatile as $$
  select floor(power(random(), skew) * below)::integer
$$;
-- Legacy ids begin with a time.
create function growth.legacy_id(kind integer, number bigint) returns text language sql immutable as $$
  select format('%sx%s', 1600000000000 + kind, lpad(number::text, 18, '0'))
$$;

-- The states, beginning with those where most of the work is.
create table growth.states as
select bubble_id as state, abbreviation, metro[1] as city, timezones[1] as time_zone,
  row_number() over (order by abbreviation in ('NY', 'NJ', 'CT', 'PA') desc, abbreviation) - 1 as place
from public.us_states;

create table growth.newcomers as
select number, gen_random_uuid() as account, growth.legacy_id(1, number) as legacy_id,
  growth.one_of('Ava', 'Ben', 'Cleo', 'Dev', 'Esme', 'Finn', 'Gia', 'Hugo', 'Ines', 'Jude', 'Kira', 'Leo', 'Mina',
    'Noah', 'Opal', 'Pia', 'Quinn', 'Remy', 'Sana', 'Theo', 'Umar', 'Vida', 'Will', 'Yara', 'Zane') as first_name,
  growth.one_of('Abbott', 'Baptiste', 'Castell', 'Doyle', 'Emery', 'Farrow', 'Greer', 'Holt', 'Ivers', 'Joss', 'Kowal',
    'Lund', 'Moreau', 'Nash', 'Osei', 'Pruitt', 'Quade', 'Rowe', 'Sorel', 'Tamm', 'Udall', 'Voss', 'Wray', 'Yoo')
    || chr(97 + growth.number_below(26)) as last_name,
  growth.one_of('EMT', 'EMT', 'EMT', 'EMT', 'EMT', 'EMT', 'EMT', 'Paramedic', 'Paramedic', 'Paramedic', 'RN', 'RN',
    'Physician', 'Operations', 'Logistics') as role,
  case when number % 500 = 0 then 6 when number % 100 = 0 then 5 when number % 40 = 0 then 4 when number % 12 = 0 then 3
    else 2 end as level,
  growth.number_below(51, 2.5) as state
from generate_series(1, growth.part_of(5000)) number;

-- The new people have the same password as the demo firm's.
insert into auth.users (id, email, encrypted_password, created_at)
select account, 'grown' || number || '@sentrova.test', maya.encrypted_password, now() - interval '5 years'
from growth.newcomers, auth.users maya where maya.email = 'maya@sentrova.test';

insert into staff.people (bubble_user_id, auth_user_id, first_name, last_name, full_name, email, phone, phone_e164,
  home_state_id, home_division, authorized_states, primary_role, approved_roles, level_display, user_level, travel_mode,
  sms_enabled, disabled, avatar_url, notification_prefs, p_charting, p_chart_auditing, p_event_ops, p_dispatch_console,
  p_scheduling, p_time_review, p_field_terminal, p_time_tracking, bubble_created_date)
select legacy_id, account, first_name, last_name, first_name || ' ' || last_name,
  'grown' || number || '@sentrova.test', '212' || lpad(number::text, 7, '0'), '+1212' || lpad(number::text, 7, '0'),
  home.state, case when number % 5 = 0 then 'Meridian' else 'Halvoric' end, array[home.state], role,
  case role when 'Paramedic' then '{Paramedic,EMT}' else array[role] end, 'Level ' || level, level, 'driving', true,
  number % 9 = 0, 'https://pictures.test/' || account,
  case when number % 4 = 0 then '{"open_shift_alerts": "hourly_digest"}'::jsonb end,
  role in ('EMT', 'Paramedic', 'RN', 'Physician'), level = 3, level >= 4, number % 80 = 0, level >= 5, level >= 5, true,
  level >= 4, now() - interval '5 years'
from growth.newcomers join growth.states home on home.place = newcomers.state;

-- Everybody who may work shifts. The demo firm's own people come first, as those get the most of everything.
create table growth.crew as
select row_number() over (partition by primary_role order by email like 'grown%', bubble_user_id) - 1 as place, id,
  auth_user_id as account, bubble_user_id as legacy_id, primary_role as role, home_state_id as state
from staff.people
where not disabled and user_level > 1 and auth_user_id is not null and bubble_user_id is not null;
create unique index on growth.crew (role, place);
create table growth.crew_sizes as select role, count(*)::integer as size from growth.crew group by role;
analyze growth.crew, growth.crew_sizes;
