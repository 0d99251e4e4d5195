-- Interviews with applicants: free times, offers of some of them by mail, and what was booked. A free time may be offered
-- to several people; whoever books it first has it.

create table public.interview_slots (
  id uuid primary key default gen_random_uuid(),
  created_by uuid references staff.people on delete set null,
  start_time timestamptz not null check (start_time between '2000-01-01Z' and '2200-01-01Z'),
  end_time timestamptz not null,
  status text not null default 'available' check (status in ('available', 'booked')),
  notes text check (length(notes) <= 5000),
  created_at timestamptz not null default now(),
  constraint "it ends within a day" check (end_time > start_time and end_time <= start_time + interval '1 day')
);
create index on public.interview_slots (start_time) where status = 'available';

create table public.interview_availability_requests (
  id uuid primary key default gen_random_uuid(),
  candidate_id uuid not null references public.candidates on delete cascade,
  -- The hash of the secret in the mailed link. Only the applicant knows the link itself.
  token_hash text not null unique,
  expires_at timestamptz not null,
  responded_at timestamptz,
  closed_as text check (closed_as in ('withdrawn', 'replaced', 'rejected', 'hired')),
  created_at timestamptz not null default clock_timestamp()
);
create index on public.interview_availability_requests (candidate_id, created_at desc);

create table public.interview_request_slots (
  request_id uuid not null references public.interview_availability_requests on delete cascade,
  slot_id uuid not null references public.interview_slots on delete cascade,
  primary key (request_id, slot_id)
);
create index on public.interview_request_slots (slot_id);

create table public.interviews (
  id uuid primary key default gen_random_uuid(),
  candidate_id uuid not null references public.candidates on delete cascade,
  slot_id uuid references public.interview_slots on delete set null,
  availability_request_id uuid references public.interview_availability_requests on delete set null,
  status text not null default 'scheduled' check (status in ('scheduled', 'completed', 'no_show', 'cancelled')),
  google_meet_url text,
  outcome text check (outcome in ('ready_for_onboard', 'rejected', 'undecided')),
  notes text check (length(notes) <= 20000),
  -- The recruiter who gave the interview its status.
  recorded_by uuid references staff.people on delete set null,
  -- The candidate's status before the interview was booked, and before it had an outcome. If either is taken back, the
  -- candidate gets that status back.
  status_before text,
  status_before_outcome text,
  created_at timestamptz not null default clock_timestamp()
);
create unique index "a time is booked once" on public.interviews (slot_id) where status <> 'cancelled';
create index on public.interviews (candidate_id, created_at desc);
create index on public.interviews (availability_request_id);

do $$
declare name text;
begin
  foreach name in array
    array['interview_slots', 'interview_availability_requests', 'interview_request_slots', 'interviews'] loop
    execute format('alter table public.%I enable row level security', name);
    execute format('revoke insert, update, delete, truncate on public.%I from anon, authenticated', name);
    execute format('create policy "who recruits" on public.%I to authenticated
      using ((select hiring.recruits(caller.person()))) with check ((select hiring.recruits(caller.person())))', name);
  end loop;
end $$;
grant insert (id, created_by, start_time, end_time, notes) on public.interview_slots to authenticated;
grant update (status) on public.interviews to authenticated;

create function hiring.own_slot() returns trigger language plpgsql set search_path = '' as $$
begin
  new.created_by := coalesce((caller.person()).id, new.created_by);
  if auth.uid() is null then
    return new;
  elsif new.start_time < now() then
    raise exception 'Slot must be in the future.';
  elsif exists (
    select from public.interview_slots own
    -- A phone that got no answer sends the same slot again.
    where own.created_by = new.created_by and own.id <> new.id
      and own.start_time < new.end_time and own.end_time > new.start_time
  ) then
    raise exception 'You already have an interview slot at that time. Choose another time.';
  end if;
  return new;
end $$;
create trigger own_slot before insert on public.interview_slots for each row execute function hiring.own_slot();

-- People who no longer recruit aren't there at their free times. Interviews that are booked stay, for a colleague to take
-- over.
create function hiring.drop_free_times() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.interview_slots where created_by = new.id and status = 'available' and start_time > now();
  return null;
end $$;
create trigger drop_free_times after update of disabled, user_level, p_recruitment on staff.people for each row
  when (hiring.recruits(old) and not hiring.recruits(new)) execute function hiring.drop_free_times();

-- Phones mark only whether an interview took place or nobody came. All other changes go through the procedures below.
create function hiring.mark_interview() returns trigger
language plpgsql set search_path = '' as $$
begin
  if new.status = old.status then
    return new;
  elsif current_user <> 'authenticated' then
    new.recorded_by := activity.actor();
    return new;
  elsif old.status <> 'scheduled' then
    raise exception '%', case old.status when 'cancelled' then 'This interview was cancelled.'
      else 'This interview already has an outcome.' end;
  elsif new.status not in ('no_show', 'completed') then
    perform caller.must(false);
  end if;
  new.recorded_by := (caller.person()).id;
  perform hiring.record(new.candidate_id, 'status_change',
    jsonb_build_object('interview_status', new.status, 'interview_id', new.id));
  return new;
end $$;
create trigger mark_interview before update of status on public.interviews
  for each row execute function hiring.mark_interview();

-- The procedures below lock the candidate first, then the interviews, and then the times. Interviews need a lock of their
-- own, as phones mark them without locking the candidate.
create function hiring.lock_candidate(candidate uuid) returns public.candidates
language plpgsql set search_path = '' as $$
declare person public.candidates;
begin
  select * into person from public.candidates where id = candidate for no key update;
  if not found then
    raise exception 'Candidate not found.' using errcode = 'P0002';
  end if;
  perform from public.interviews where candidate_id = candidate order by id for no key update;
  return person;
end $$;

create function hiring.close_offers(candidate uuid, reason text) returns void
language sql set search_path = '' as $$
  update public.interview_availability_requests set closed_as = reason, expires_at = least(expires_at, now())
  where candidate_id = candidate and responded_at is null and closed_as is null and expires_at > now()
$$;

-- A candidate who has an account needs no interview any more, whatever else they have applied for. One that is booked
-- already stays, as the recruiter may still want it.
create function hiring.follow_account() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform hiring.close_offers(id, 'hired') from public.candidates
  where id = new.id or trim(email) <> '' and lower(trim(email)) = lower(trim(new.email));
  return null;
end $$;
create trigger follow_account after update of onboarded_user_id on public.candidates for each row
  when (old.onboarded_user_id is null and new.onboarded_user_id is not null) execute function hiring.follow_account();

create function hiring.check_not_rejected(person public.candidates) returns void
language plpgsql set search_path = '' as $$
begin
  if person.status = 'Rejected' then
    raise exception '% has been rejected. Change the status first.', coalesce(person.full_name, 'This candidate');
  end if;
end $$;

-- Refuses an interview with a candidate who was rejected, or who has another one that is still to come or waits for its
-- outcome.
create function hiring.check_can_meet(person public.candidates) returns void
language plpgsql set search_path = '' as $$
begin
  perform hiring.check_not_rejected(person);
  if exists (select from public.interviews where candidate_id = person.id and status = 'scheduled') then
    raise exception '% already has an interview.', coalesce(person.full_name, 'This candidate');
  end if;
end $$;

-- Tells the recruiter whose time it is that others have booked or cancelled an interview.
create function hiring.tell_interviewer(interview uuid) returns void
language sql security definer set search_path = '' as $$
  select market.tell(array(select owner where owner.id is distinct from activity.actor()),
    case meeting.status when 'scheduled' then 'You have a new interview' else 'Your interview was cancelled' end,
    concat_ws(' · ', to_char(slot.start_time at time zone zone, 'Dy, Mon FMDD, ')
      || public.clock_time(slot.start_time, zone, true), person.full_name),
    jsonb_build_object('type', 'interview', 'candidateId', person.id), 'admin',
    (meeting.id, '{}', meeting.status <> 'scheduled')::market.news, rights => '{p_recruitment}')
  from public.interviews meeting
  join public.candidates person on person.id = meeting.candidate_id
  join public.interview_slots slot on slot.id = meeting.slot_id
  join staff.people owner on owner.id = slot.created_by
  cross join coalesce(public.state_time_zone(owner.home_state_id), 'America/New_York') zone
  where meeting.id = interview
$$;

create function hiring.offer(candidate uuid, slots uuid[], token_hash text) returns void
language plpgsql set search_path = '' as $$
declare
  person public.candidates := hiring.lock_candidate(candidate);
  request uuid;
  last_start timestamptz;
  free integer;
begin
  if coalesce(person.email, '') !~ '^\s*[^\s@]+@[^\s@]+\.[^\s@]+\s*$' then
    raise exception 'There is no email address to send a booking link to. Schedule the interview directly instead.';
  end if;
  perform hiring.check_can_meet(person);
  select count(*), max(start_time) into free, last_start from public.interview_slots
  where id = any (slots) and status = 'available' and start_time > now();
  if free = 0 or free < (select count(distinct id) from unnest(slots) id) then
    raise exception 'One of these times is no longer free. Please choose again.';
  end if;
  perform hiring.close_offers(candidate, 'replaced');
  insert into public.interview_availability_requests (candidate_id, token_hash, expires_at)
  values (candidate, token_hash, least(now() + interval '7 days', last_start)) returning id into request;
  insert into public.interview_request_slots (request_id, slot_id) select distinct request, id from unnest(slots) id;
  perform hiring.record(candidate, 'email_sent', jsonb_build_object('request_id', request));
end $$;

-- Books an interview, and returns its id. Null if it was booked already, and only the answer got lost.
create function hiring.book(candidate uuid, slot uuid, request uuid default null) returns uuid
language plpgsql set search_path = '' as $$
declare
  person public.candidates := hiring.lock_candidate(candidate);
  booked uuid;
begin
  if exists (select from public.interviews where candidate_id = candidate and slot_id = slot and status = 'scheduled') then
    return null;
  end if;
  perform hiring.check_can_meet(person);
  -- The offer may have been withdrawn while the applicant was choosing a time.
  if request is not null and not exists (
    select from public.interview_availability_requests
    where id = request and responded_at is null and closed_as is null and expires_at > now()
  ) then
    raise exception 'This link is closed.';
  end if;
  update public.interview_slots set status = 'booked' where id = slot and status = 'available' and start_time > now();
  if not found then
    raise exception 'This time is no longer free. Please choose another one.';
  end if;
  insert into public.interviews (candidate_id, slot_id, availability_request_id, status_before)
  values (candidate, slot, request, person.status) returning id into booked;
  update public.interview_availability_requests set responded_at = now() where id = request;
  perform hiring.close_offers(candidate, 'replaced');
  perform hiring.record(candidate, 'interview_booked', jsonb_build_object('interview_id', booked));
  perform hiring.tell_interviewer(booked);
  update public.candidates set status = 'Interview Scheduled'
  where id = candidate and status in ('New Candidate', 'Under Review', 'Contacted', 'Deferred');
  return booked;
end $$;

-- Cancels an interview. False if it was cancelled already.
create function hiring.cancel(interview uuid, reason text default null) returns boolean
language plpgsql set search_path = '' as $$
declare meeting public.interviews;
begin
  perform hiring.lock_candidate((select candidate_id from public.interviews where id = interview));
  select * into meeting from public.interviews where id = interview;
  if meeting.status = 'cancelled' then
    return false;
  elsif meeting.status <> 'scheduled' then
    raise exception 'This interview already has an outcome.';
  end if;
  update public.interviews set status = 'cancelled' where id = interview;
  -- The time isn't offered again if its owner no longer recruits.
  update public.interview_slots slot set status = 'available'
  where id = meeting.slot_id and not exists (
    select from staff.people p where p.id = slot.created_by and not hiring.recruits(p)
  );
  perform hiring.record(meeting.candidate_id, 'interview_cancelled',
    jsonb_build_object('interview_id', interview, 'reason', nullif(trim(reason), '')));
  perform hiring.tell_interviewer(interview);
  update public.candidates set status = meeting.status_before
  where id = meeting.candidate_id and status = 'Interview Scheduled' and meeting.status_before is not null;
  return true;
end $$;

-- Cancels the interviews of somebody who is rejected. One that has begun waits for its outcome: nobody has said yet whether
-- they came.
create function hiring.end_interviews(candidate uuid) returns void
language sql set search_path = '' as $$
  select hiring.cancel(i.id) from public.interviews i left join public.interview_slots s on s.id = i.slot_id
  where i.candidate_id = candidate and i.status = 'scheduled' and (s.start_time <= now()) is not true
$$;

-- Withdraws an offer of interview times. False if the candidate has booked one already.
create function public.cancel_availability_request(p_request_id uuid, p_actor_id uuid default null) returns boolean
language plpgsql security definer set search_path = '' as $$
declare request public.interview_availability_requests;
begin
  perform caller.must(hiring.recruits(caller.person()));
  perform hiring.lock_candidate((select candidate_id from public.interview_availability_requests where id = p_request_id));
  update public.interview_availability_requests set closed_as = 'withdrawn', expires_at = least(expires_at, now())
  where id = p_request_id and responded_at is null and closed_as is null;
  select * into request from public.interview_availability_requests where id = p_request_id;
  return request.responded_at is null;
end $$;

-- Stores an interview's outcome. The same person can change it: the last outcome counts, and takes back what the one before
-- has changed.
create function public.complete_interview(
  p_interview_id uuid, p_outcome text, p_notes text default null, p_actor_id uuid default null
) returns void
language plpgsql security definer set search_path = '' as $$
declare
  me staff.people := caller.person();
  person public.candidates;
  meeting public.interviews;
  moves_on boolean;
begin
  perform caller.must(hiring.recruits(me));
  if p_outcome is null or p_outcome not in ('ready_for_onboard', 'rejected', 'undecided') then
    raise exception 'There is no such outcome.' using errcode = '22023';
  end if;
  person := hiring.lock_candidate((select candidate_id from public.interviews where id = p_interview_id));
  select * into meeting from public.interviews where id = p_interview_id;
  if meeting.status = 'cancelled' then
    raise exception 'This interview was cancelled.';
  elsif meeting.status <> 'scheduled' and meeting.recorded_by is distinct from me.id then
    raise exception 'This interview already has an outcome.';
  end if;
  -- A candidate who has an account already needn't be ready for onboarding any more.
  moves_on := p_outcome = 'ready_for_onboard' and person.onboarded_user_id is null;
  if moves_on then
    perform hiring.check_not_rejected(person);
  end if;
  if meeting.status_before_outcome is not null and person.status = 'Ready for Onboard' then
    person.status := meeting.status_before_outcome;
  end if;
  update public.interviews
  set status = 'completed', outcome = p_outcome, notes = nullif(trim(p_notes), ''),
    status_before_outcome = case when moves_on then person.status end
  where id = p_interview_id;
  -- If an applicant is rejected before the interview, the recruiter needn't come.
  if p_outcome = 'rejected' and meeting.outcome is distinct from p_outcome and exists (
    select from public.interview_slots where id = meeting.slot_id and start_time > now()
  ) then
    perform hiring.tell_interviewer(p_interview_id);
  end if;
  update public.candidates
  set status = case when moves_on then 'Ready for Onboard' else person.status end
  where id = person.id;
  delete from public.recruitment_activity
  where candidate_id = person.id and event_type = 'interview_completed'
    and payload ->> 'interview_id' = p_interview_id::text;
  perform hiring.record(person.id, 'interview_completed', jsonb_build_object('interview_id', p_interview_id,
    'outcome', p_outcome, 'note_preview', nullif(trim(p_notes), '')));
end $$;

-- The time zone where an applicant probably lives, for times in emails.
create function hiring.zone_of(person public.candidates) returns text
language sql stable set search_path = '' as $$
  select coalesce((
    select timezones[1] from public.us_states
    where lower(trim(person.home_state)) in (lower(abbreviation), lower(name), bubble_id)
  ), 'America/New_York')
$$;

-- What a mailed link shows: times to choose from, the interview that came of it, or why there is neither.
create function hiring.link(token_hash text) returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_build_object(
    'request', request.id,
    'candidate', person.id,
    'name', person.first_name,
    'email', trim(person.email),
    'zone', hiring.zone_of(person),
    'state', case when meeting.status = 'scheduled' and not exists (
        select from public.interview_slots where id = meeting.slot_id and end_time <= now()) then 'booked'
      when meeting.status = 'cancelled' then 'cancelled'
      when meeting.id is not null then 'over' when request.closed_as is not null then request.closed_as
      when request.expires_at <= now() then 'expired' else 'open' end,
    'interview', (
      select jsonb_build_object('slot', s.id, 'start', s.start_time, 'end', s.end_time, 'url', meeting.google_meet_url)
      from public.interview_slots s where s.id = meeting.slot_id),
    'slots', (
      select coalesce(jsonb_agg(jsonb_build_object('id', s.id, 'start', s.start_time, 'end', s.end_time)
        order by s.start_time), '[]')
      from public.interview_request_slots offered join public.interview_slots s on s.id = offered.slot_id
      where offered.request_id = request.id and s.status = 'available' and s.start_time > now()))
  from public.interview_availability_requests request
  join public.candidates person on person.id = request.candidate_id
  -- An interview that somebody has arranged with the candidate since counts too.
  left join lateral (
    select * from public.interviews i
    where i.candidate_id = person.id and (i.availability_request_id = request.id or i.status = 'scheduled')
    order by i.status = 'scheduled' desc, i.created_at desc limit 1
  ) meeting on true
  where request.token_hash = link.token_hash
$$;
