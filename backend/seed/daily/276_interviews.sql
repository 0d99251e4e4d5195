-- Free times for interviews on the next days, an interview that has just begun, one tomorrow, and an applicant who hasn't
-- chosen a time yet.
insert into interview_slots (created_by, start_time, end_time)
select recruiter.id, start, start + interval '30 minutes'
from generate_series(1, 3) day, (values ('ruben', 0), ('marcus', 1), ('ruben', 3)) time (name, hour)
join staff.people recruiter on recruiter.email = name || '@sentrova.test' and hiring.recruits(recruiter),
lateral (select (date_trunc('day', now() at time zone 'America/New_York') + make_interval(days => day, hours => 10 + hour))
  at time zone 'America/New_York' as start) at
where not exists (select from interview_slots taken where taken.start_time = at.start);

with booked as (
  select c.id as candidate, md5('demo interview ' || now() || name)::uuid as slot,
    date_trunc('minute', now()) + away as start
  from (values ('Felix Arden', interval '-10 minutes'), ('Naomi Clarke', interval '1 day 2 hours')) meeting (name, away)
  join candidates c on c.full_name = name and c.status = 'Interview Scheduled'
  where not exists (select from interviews where candidate_id = c.id and status = 'scheduled')
), slots as (
  insert into interview_slots (id, created_by, start_time, end_time, status)
  select slot, ruben.id, start, start + interval '30 minutes', 'booked'
  from booked, staff.people ruben where ruben.email = 'ruben@sentrova.test' and hiring.recruits(ruben)
  returning id
)
insert into interviews (candidate_id, slot_id, google_meet_url, status_before)
select candidate, slot, 'https://meet.example/' || left(slot::text, 8), 'Contacted' from booked join slots on id = slot;

select hiring.offer(c.id, array(select id from interview_slots where status = 'available' and start_time > now()
  order by start_time limit 3), md5('demo offer ' || now()))
from candidates c where c.full_name = 'Ingrid Solberg' and c.status = 'Contacted' and c.email like '_%@_%._%'
  and not exists (select from interviews where candidate_id = c.id and status = 'scheduled')
  and exists (select from interview_slots where status = 'available' and start_time > now());
