-- People who have applied, and the postings that brought them. Only people who recruit may read these records.

create schema hiring;
grant usage on schema hiring to authenticated, service_role;

create function hiring.recruits(person staff.people) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(person.p_recruitment and not staff.is_gone(person), false)
$$;

create function hiring.statuses() returns text[]
language sql immutable set search_path = '' as $$
  select array['New Candidate', 'Under Review', 'Contacted', 'Interview Scheduled', 'Ready for Onboard', 'Onboarded',
    'Rejected', 'Deferred', 'Archived']
$$;

create table public.campaigns (
  id uuid primary key default gen_random_uuid(),
  -- The posting's legacy id, and those of the candidates whom the older back end has linked to it.
  bubble_id text unique,
  candidates text[],
  title text check (length(title) <= 500),
  details_and_requirements text check (length(details_and_requirements) <= 50000),
  positions text[] check (length(positions::text) <= 5000),
  state text check (length(state) <= 100),
  status text not null default 'Accepting' check (length(status) <= 100),
  clicks integer default 0,
  created_date timestamptz default now()
);

create table public.candidates (
  id uuid primary key default gen_random_uuid(),
  bubble_id text unique,
  first_name text,
  last_name text,
  full_name text,
  email text,
  phone text,
  home_city text,
  home_state text,
  applied_position text,
  status text not null default 'New Candidate',
  source text,
  source_campaign_id uuid references public.campaigns on delete set null,
  -- The legacy id of the campaign.
  source_campaign text,
  resume text,
  cert_lic text,
  ref1_name text,
  ref1_email text,
  ref1_phone text,
  ref2_name text,
  ref2_email text,
  ref2_phone text,
  welcome_email_sent_at timestamptz,
  rejection_email_sent_at timestamptz,
  onboarded_user_id uuid references staff.people on delete set null,
  created_date timestamptz,
  created_at timestamptz not null default now(),
  applied_at timestamptz generated always as (coalesce(created_date, created_at)) stored
);
create index on public.candidates (applied_at desc, id);
create index on public.candidates (lower(trim(email)));
create index on public.candidates (source_campaign_id);
create index on public.candidates (source_campaign);

create table public.recruitment_activity (
  id uuid primary key default gen_random_uuid(),
  candidate_id uuid not null references public.candidates on delete cascade,
  event_type text not null,
  payload jsonb,
  actor_id uuid references staff.people on delete set null,
  created_at timestamptz not null default clock_timestamp(),
  -- The order of entries that were written at the same moment.
  number bigint generated always as identity
);
create index on public.recruitment_activity (candidate_id, created_at desc);

alter table public.campaigns enable row level security;
create policy "who recruits" on public.campaigns to authenticated
  using ((select hiring.recruits(caller.person()))) with check ((select hiring.recruits(caller.person())));
revoke insert, update, delete, truncate on public.campaigns from anon, authenticated;
grant insert (id, title, details_and_requirements, positions, state, status, created_date),
  update (title, details_and_requirements, positions, state, status) on public.campaigns to authenticated;

alter table public.candidates enable row level security;
create policy "who recruits" on public.candidates for select to authenticated
  using ((select hiring.recruits(caller.person())));
revoke insert, update, delete, truncate on public.candidates from anon, authenticated;

alter table public.recruitment_activity enable row level security;
create policy "who recruits" on public.recruitment_activity for select to authenticated
  using ((select hiring.recruits(caller.person())));
revoke insert, update, delete, truncate on public.recruitment_activity from anon, authenticated;

-- The firm's web site puts applicants' files here.
insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('candidate-files', 'candidate-files', false, 15728640, null);
create policy "who recruits opens what applicants sent" on storage.objects for select to authenticated
  using (bucket_id = 'candidate-files' and (select hiring.recruits(caller.person())));

create function hiring.record(candidate uuid, event_type text, payload jsonb default '{}') returns void
language sql security definer set search_path = '' as $$
  insert into public.recruitment_activity (candidate_id, event_type, payload, actor_id)
  values (candidate, event_type, jsonb_strip_nulls(payload), activity.actor())
$$;

create function hiring.name_candidate() returns trigger language plpgsql set search_path = '' as $$
begin
  new.full_name := coalesce(nullif(trim(new.full_name), ''),
    nullif(trim(concat_ws(' ', new.first_name, new.last_name)), ''));
  -- A candidate may be taken up again and then rejected anew, which needs another email.
  if new.status <> 'Rejected' then
    new.rejection_email_sent_at := null;
  end if;
  return new;
end $$;
create trigger name_candidate before insert or update on public.candidates
  for each row execute function hiring.name_candidate();

-- What a candidate's new status brings with it, whoever sets it. (The next file makes the interviews.)
create function hiring.follow_status() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    insert into public.recruitment_activity (candidate_id, event_type, payload, created_at)
    values (new.id, 'candidate_created', jsonb_strip_nulls(jsonb_build_object('source', new.source)), new.applied_at);
    return null;
  end if;
  perform hiring.record(new.id, 'status_change', jsonb_build_object('from_status', old.status, 'to_status', new.status));
  if new.status = 'Rejected' then
    perform hiring.close_offers(new.id, 'rejected');
    perform hiring.end_interviews(new.id);
  end if;
  return null;
end $$;
create trigger begin_history after insert on public.candidates
  for each row execute function hiring.follow_status();
create trigger follow_status after update of status on public.candidates for each row
  when (old.status is distinct from new.status) execute function hiring.follow_status();

-- People who text see the names of applicants. Numbers of staff, and those that somebody has named by hand, keep their
-- names.
create function hiring.known_by_phone() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  number constant text := texting.e164(new.phone);
begin
  insert into public.sms_contacts as held (phone_e164, display_name, candidate_id)
  select number, left(new.full_name, 200), new.id where number ~ '^\+\d{8,15}$'
  on conflict (phone_e164) do update
  set display_name = excluded.display_name, candidate_id = excluded.candidate_id, updated_at = now()
  where not held.is_internal and held.labeled_by is null and held.chat_user_id is null and held.bubble_user_id is null;
  return null;
end $$;
create trigger known_by_phone after insert or update of phone, full_name, first_name, last_name on public.candidates
  for each row execute function hiring.known_by_phone();

-- The actor is the caller, whatever the phone sends.
create function public.update_candidate_status(p_candidate_id uuid, p_new_status text, p_actor_id uuid default null)
returns void language plpgsql security definer set search_path = '' as $$
begin
  perform caller.must(hiring.recruits(caller.person()));
  if p_new_status <> all (hiring.statuses()) or p_new_status is null then
    raise exception 'There is no such status.' using errcode = '22023';
  end if;
  update public.candidates set status = p_new_status where id = p_candidate_id and status <> p_new_status;
  if not found and not exists (select from public.candidates where id = p_candidate_id) then
    raise exception 'Candidate not found.' using errcode = 'P0002';
  end if;
end $$;

-- A note that is sent again after a lost answer is stored once. Without an id, it is recognized by its words.
create function public.add_candidate_note(
  p_candidate_id uuid, p_text text, p_created_by_user_id uuid default null, p_id uuid default null
) returns void language plpgsql security definer set search_path = '' as $$
declare
  me staff.people := caller.person();
  note constant text := trim(p_text, E' \t\r\n');
begin
  perform caller.must(hiring.recruits(me));
  if coalesce(note, '') = '' then
    raise exception 'The note is empty.' using errcode = '22023';
  elsif length(note) > 20000 then
    raise exception 'This note is too long. Keep it below 20,000 characters.';
  end if;
  perform from public.candidates where id = p_candidate_id for no key update;
  if not found then
    raise exception 'Candidate not found.' using errcode = 'P0002';
  end if;
  if p_id is not null then
    insert into public.recruitment_activity (id, candidate_id, event_type, payload, actor_id)
    values (p_id, p_candidate_id, 'note_added', jsonb_build_object('text', note), me.id)
    on conflict (id) do nothing;
  elsif not exists (
    select from public.recruitment_activity
    where candidate_id = p_candidate_id and event_type = 'note_added' and actor_id = me.id and payload ->> 'text' = note
      and created_at > now() - interval '10 minutes'
  ) then
    perform hiring.record(p_candidate_id, 'note_added', jsonb_build_object('text', note));
  end if;
end $$;
