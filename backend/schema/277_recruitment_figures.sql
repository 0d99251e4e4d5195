-- What the recruiters' screens show.

-- Which posting brought which candidate. The older back end kept this in two ways of its own.
create view hiring.applications with (security_invoker) as
  select source_campaign_id as campaign, id as candidate from public.candidates where source_campaign_id is not null
  union select c.id, a.id from public.campaigns c join public.candidates a on a.source_campaign = c.bubble_id
  union select c.id, a.id from public.campaigns c, unnest(c.candidates) linked
    join public.candidates a on a.bubble_id = linked;
grant select on hiring.applications to authenticated, service_role;

create function hiring.summary(person public.candidates) returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_build_object('id', person.id, 'first_name', person.first_name, 'last_name', person.last_name,
    'full_name', person.full_name, 'email', person.email, 'phone', person.phone, 'status', person.status,
    'applied_position', person.applied_position, 'source', person.source, 'home_city', person.home_city,
    'home_state', person.home_state, 'created_date', person.created_date, 'created_at', person.created_at,
    'campaign', (select jsonb_build_object('title', title) from public.campaigns where id = person.source_campaign_id))
$$;

-- The name of the recruiter who holds an interview. If they no longer recruit, a colleague has to call the applicant.
create function hiring.interviewer(recruiter uuid) returns text
language sql stable security definer set search_path = '' as $$
  select coalesce(display_name, full_name) || case when hiring.recruits(p) then '' else ' (no longer recruits)' end
  from staff.people p where id = recruiter
$$;

create function public.recruitment_candidate_file(p_candidate_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare person public.candidates;
begin
  perform caller.must(hiring.recruits(caller.person()));
  select * into person from public.candidates where id = p_candidate_id;
  if not found then
    return null;
  end if;
  return jsonb_build_object(
    'candidate', to_jsonb(person) || hiring.summary(person),
    'activity', (
      select coalesce(jsonb_agg(to_jsonb(entry) - 'number' order by entry.created_at desc, entry.number desc), '[]') from (
        select a.id, a.event_type, a.payload, a.created_at, a.number,
          coalesce(actor.display_name, actor.full_name) as actor_name
        from public.recruitment_activity a left join staff.people actor on actor.id = a.actor_id
        where a.candidate_id = person.id order by a.created_at desc, a.number desc limit 50
      ) entry),
    'interviews', (
      select coalesce(jsonb_agg(jsonb_build_object('id', i.id, 'status', i.status, 'google_meet_url', i.google_meet_url,
        'start_time', s.start_time, 'end_time', s.end_time,
        'interviewer', hiring.interviewer(s.created_by)) order by i.created_at desc), '[]')
      from public.interviews i join public.interview_slots s on s.id = i.slot_id
      where i.candidate_id = person.id),
    -- Times that somebody else has taken are no longer on offer.
    'request', (
      select jsonb_build_object('id', r.id, 'expires_at', r.expires_at, 'slot_count', (
        select count(*) from public.interview_request_slots offered join public.interview_slots s on s.id = offered.slot_id
        where offered.request_id = r.id and s.status = 'available' and s.start_time > now()))
      from public.interview_availability_requests r
      where r.candidate_id = person.id and r.responded_at is null and r.expires_at > now()
      order by r.created_at desc limit 1),
    'other_applications', (
      select coalesce(jsonb_agg(hiring.summary(other) order by other.applied_at desc), '[]') from public.candidates other
      where lower(trim(other.email)) = lower(trim(person.email)) and trim(person.email) <> '' and other.id <> person.id)
  );
end $$;

-- The interviews that are booked. The limit counts only those that are still to come. One that has begun stays in the list
-- until it has an outcome.
create function public.recruitment_interviews(p_limit integer default 25)
returns table (id uuid, candidate_id uuid, google_meet_url text, start_time timestamptz, end_time timestamptz,
  full_name text, applied_position text, email text, phone text, interviewer text)
language sql stable set search_path = '' as $$
  with booked as (
    select i.id, i.candidate_id, i.google_meet_url, s.start_time, s.end_time, c.full_name, c.applied_position, c.email,
      c.phone, hiring.interviewer(s.created_by)
    from public.interviews i
    join public.interview_slots s on s.id = i.slot_id
    join public.candidates c on c.id = i.candidate_id
    where i.status = 'scheduled'
  )
  select * from booked where start_time <= now()
  union all (select * from booked where start_time > now() order by start_time, id limit p_limit)
  order by start_time, id
$$;

create function public.recruitment_campaign_candidates(
  p_campaign_id uuid, p_limit integer default 30, p_offset integer default 0
) returns jsonb language sql stable set search_path = '' as $$
  with found as (
    select c from public.candidates c
    where c.id in (select candidate from hiring.applications where campaign = p_campaign_id)
  )
  select jsonb_build_object('total', (select count(*) from found), 'rows', (
    select coalesce(jsonb_agg(hiring.summary(page.c) order by (page.c).applied_at desc, (page.c).id), '[]')
    from (select c from found order by (c).applied_at desc, (c).id limit p_limit offset p_offset) page))
$$;

create function public.recruitment_campaign_analytics(p_campaign_id uuid default null)
returns table (campaign_id uuid, title text, status text, state_abbreviation text, clicks integer, total_candidates integer,
  by_status jsonb, interviews_count integer, onboarded_count integer, conversion_pct numeric,
  first_application_at timestamptz, last_application_at timestamptz)
language sql stable set search_path = '' as $$
  with counted as (
    select a.campaign, c.status, count(*) as people,
      count(*) filter (where c.onboarded_user_id is not null or c.status = 'Onboarded') as onboarded,
      count(*) filter (where exists (
        select from public.interviews i where i.candidate_id = c.id and i.status = 'completed')) as interviewed,
      min(c.applied_at) as first, max(c.applied_at) as last
    from hiring.applications a join public.candidates c on c.id = a.candidate
    where p_campaign_id is null or a.campaign = p_campaign_id
    group by a.campaign, c.status
  ), summed as (
    select campaign, sum(people)::integer as people, sum(onboarded)::integer as onboarded,
      sum(interviewed)::integer as interviewed, jsonb_object_agg(status, people) as by_status, min(first) as first, max(last) as last
    from counted group by campaign
  )
  select c.id, c.title, c.status, coalesce(s.abbreviation, c.state), coalesce(c.clicks, 0), coalesce(n.people, 0),
    coalesce(n.by_status, '{}'), coalesce(n.interviewed, 0), coalesce(n.onboarded, 0),
    coalesce(round(100.0 * n.onboarded / n.people, 1), 0)::numeric, n.first, n.last
  from public.campaigns c
  left join summed n on n.campaign = c.id
  left join public.us_states s on c.state in (s.abbreviation, s.name, s.bubble_id)
  where p_campaign_id is null or c.id = p_campaign_id
  order by c.created_date desc nulls last, c.id
$$;

-- Repeat applicants: people who applied several times with the same email address, in upper or lower case.
create view hiring.repeated with (security_invoker) as
  select lower(trim(email)) as email, count(*)::integer as count, max(applied_at) as latest_at
  from public.candidates where trim(email) <> '' group by 1 having count(*) > 1;
grant select on hiring.repeated to authenticated, service_role;

create function public.recruitment_duplicate_emails() returns text[]
language sql stable set search_path = '' as $$
  select coalesce(array_agg(email), '{}') from hiring.repeated
$$;

create function public.recruitment_duplicate_groups(
  p_limit integer default 25, p_offset integer default 0, p_search text default null
) returns jsonb language sql stable set search_path = '' as $$
  with wanted as (
    select r.* from hiring.repeated r
    where coalesce(trim(p_search), '') = '' or strpos(r.email, lower(trim(p_search))) > 0 or exists (
      select from public.candidates c
      where lower(trim(c.email)) = r.email and strpos(staff.plain(c.full_name), staff.plain(p_search)) > 0)
  ), page as (
    select * from wanted order by latest_at desc, email limit p_limit offset p_offset
  ), applied as (
    select page.email, jsonb_agg(jsonb_build_object('id', c.id, 'full_name', c.full_name, 'status', c.status,
      'home_state', c.home_state, 'applied_position', c.applied_position, 'source', c.source,
      'campaign_title', k.title, 'applied_at', c.applied_at) order by c.applied_at desc, c.id) as candidates
    from page join public.candidates c on lower(trim(c.email)) = page.email
    left join public.campaigns k on k.id = c.source_campaign_id
    group by page.email
  )
  select jsonb_build_object('total_groups', (select count(*) from wanted), 'groups', (
    select coalesce(jsonb_agg(jsonb_build_object('email', page.email, 'count', page.count,
      'latest_application_at', page.latest_at, 'candidates', applied.candidates)
      order by page.latest_at desc, page.email), '[]')
    from page join applied using (email)))
$$;

create function public.recruitment_filter_options() returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_build_object(
    'states', coalesce(jsonb_agg(distinct home_state) filter (where home_state <> ''), '[]'),
    'positions', coalesce(jsonb_agg(distinct applied_position) filter (where applied_position <> ''), '[]'),
    'sources', coalesce(jsonb_agg(distinct source) filter (where source <> ''), '[]'))
  from public.candidates
$$;

-- Figures for the recruiters' overview. A candidate needs attention when they wait for an answer: three days after applying,
-- after an interview that has no outcome yet, or since the decision was put off or they didn't come.
create function public.recruitment_pipeline_stats() returns jsonb
language sql stable set search_path = '' as $$
  with waiting as (
    select i.candidate_id, s.start_time, s.end_time from public.interviews i
    join public.interview_slots s on s.id = i.slot_id where i.status = 'scheduled'
  ), counted as (
    select status, count(*) as people, count(*) filter (where applied_at > now() - interval '7 days') as new,
      count(*) filter (where status = 'New Candidate' and applied_at < now() - interval '3 days'
        or status = 'Interview Scheduled' and id not in (select candidate_id from waiting)
        or id in (select candidate_id from waiting where end_time < now())) as attention
    from public.candidates group by status
  )
  select jsonb_build_object(
    'by_status', coalesce(jsonb_object_agg(status, people), '{}'),
    'total_candidates', coalesce(sum(people), 0),
    'new_7d', coalesce(sum(new), 0),
    'needs_attention', coalesce(sum(attention), 0),
    'upcoming_interviews_7d',
      (select count(*) from waiting where end_time > now() and start_time < now() + interval '7 days'),
    'active_campaigns', (select count(*) from public.campaigns where status = 'Accepting'),
    'pending_requests', (
      select count(*) from public.interview_availability_requests where responded_at is null and expires_at > now()),
    'duplicate_groups', (select count(*) from hiring.repeated))
  from counted
$$;
