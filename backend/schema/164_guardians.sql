-- A minor's guardian consents on a web page or by word of mouth, or somebody decides to go on without them. When a guardian
-- answers, the record of this request becomes the newest, as others may have been made since.

create table public.guardian_authorizations (
  id uuid primary key default gen_random_uuid(),
  chart_id uuid not null references public.charts on delete cascade,
  guardian_name text,
  -- Digits only.
  guardian_phone text,
  guardian_relationship text,
  sms_sent_at timestamptz,
  -- Whoever has the link may answer.
  sms_link_token text unique default encode(extensions.gen_random_bytes(24), 'hex'),
  token_expires_at timestamptz default now() + interval '24 hours',
  authorize_treatment boolean,
  authorize_transport boolean,
  custody_contact text,
  -- A path in the bucket "guardian-id-uploads".
  id_attachment_url text,
  signature_data text,
  completed_at timestamptz,
  status text default 'pending'
    check (status in ('pending', 'sms_failed', 'completed', 'waived', 'expired', 'withdrawn')),
  completion_method text check (completion_method in ('web', 'verbal', 'waived')),
  waiver_reason text,
  completion_recorded_by uuid references staff.people (id) on delete set null,
  created_at timestamptz not null default clock_timestamp(),
  constraint "a consent is short" check (length(concat(guardian_name, guardian_phone, guardian_relationship,
    custody_contact, id_attachment_url, waiver_reason)) <= 20000 and length(signature_data) <= 2000000)
);
create index on public.guardian_authorizations (chart_id, created_at desc);
create index on public.guardian_authorizations (token_expires_at) where status = 'pending';

alter table public.guardian_authorizations enable row level security;
create policy "seen with the chart" on public.guardian_authorizations for select to authenticated
  using (exists (select from public.charts where id = chart_id));
create function caller.treats_chart(chart_id uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select coalesce((select caller.treats(c) and c.is_deleted is not true from public.charts c where c.id = chart_id),
    false)
$$;
create policy "asked by who treats the patient" on public.guardian_authorizations for insert to authenticated
  with check (caller.treats_chart(chart_id));
create policy "recorded by who treats the patient" on public.guardian_authorizations for update to authenticated
  using (caller.treats_chart(chart_id));

-- Phones can't make links, nor say that a text was sent or that a guardian answered on the page. They can't read links
-- either, as everybody who reads a chart could then answer as its guardian. `guardian_link_token` gives the link to those
-- who treat the patient.
revoke all on public.guardian_authorizations from authenticated;
grant select (id, chart_id, guardian_name, guardian_phone, guardian_relationship, sms_sent_at, token_expires_at,
  authorize_treatment, authorize_transport, custody_contact, id_attachment_url, signature_data, completed_at, status,
  completion_method, waiver_reason, completion_recorded_by, created_at)
  on public.guardian_authorizations to authenticated;
grant insert (id, chart_id, guardian_name, guardian_phone, guardian_relationship, token_expires_at, status,
  completed_at,
  completion_method, waiver_reason, completion_recorded_by) on public.guardian_authorizations to authenticated;
grant update (guardian_name, guardian_relationship, authorize_treatment, authorize_transport, custody_contact,
  signature_data, completed_at, status, completion_method, completion_recorded_by)
  on public.guardian_authorizations to authenticated;

-- The link's token, for the code that a guardian scans from the caller's screen.
create function public.guardian_link_token(p_request_id uuid) returns text
language plpgsql stable security definer set search_path = '' as $$
declare request public.guardian_authorizations;
begin
  select * into request from public.guardian_authorizations where id = p_request_id;
  perform caller.must(caller.treats_chart(request.chart_id));
  return request.sms_link_token;
end $$;

-- The consent that counts for a chart: the newest answer, override or open request. Requests that were withdrawn, that
-- failed or that ran out hide none of these.
create function charting.consent_of(chart uuid) returns public.guardian_authorizations
language sql stable security definer set search_path = '' as $$
  select * from public.guardian_authorizations where chart_id = chart
  order by status in ('completed', 'waived') or status = 'pending' and token_expires_at > now() desc, created_at desc
  limit 1
$$;

create function charting.guard_consent() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  before public.guardian_authorizations := case when tg_op = 'UPDATE' then old end;
  status_of_chart text;
begin
  select chart_status into status_of_chart from public.charts where id = new.chart_id for no key update;
  perform caller.must(caller.treats_chart(new.chart_id));
  -- A phone that got no answer sends the consent again.
  if before.status in ('completed', 'withdrawn') and (before.status, before.authorize_treatment,
    before.authorize_transport, before.custody_contact, before.signature_data) is not distinct from (new.status,
    new.authorize_treatment, new.authorize_transport, new.custody_contact, new.signature_data) then
    return before;
  end if;
  if tg_op = 'INSERT' and new.status = 'pending' and status_of_chart = 'completed' then
    raise exception 'This chart is completed. Re-open it to ask the guardian.';
  elsif before.status in ('completed', 'waived') then
    raise exception 'The guardian has already answered. Pull to refresh.';
  elsif before.status = 'withdrawn' then
    raise exception 'This request was withdrawn. Send a new one.';
  elsif tg_op = 'INSERT' and new.status not in ('pending', 'waived')
    or new.status = 'completed' and (new.completion_method is distinct from 'verbal'
      or num_nonnulls(new.authorize_treatment, new.authorize_transport, nullif(trim(new.guardian_name), ''),
        nullif(new.signature_data, '')) < 4)
    or new.status = 'waived' and coalesce(trim(new.waiver_reason), '') = '' then
    raise exception 'This consent isn''t complete' using errcode = '22023';
  end if;
  if new.status in ('completed', 'waived') then
    new.completion_recorded_by := (caller.person()).id;
    new.completed_at := now();
    new.created_at := clock_timestamp();
  else
    new.completion_recorded_by := null;
    new.completed_at := null;
    new.completion_method := null;
  end if;
  if new.status = 'waived' then
    new.sms_link_token := null;
    new.token_expires_at := null;
  end if;
  new.token_expires_at := least(new.token_expires_at, new.created_at + interval '24 hours');
  return new;
end $$;
create trigger guard before insert or update on public.guardian_authorizations
  for each row when (current_user = 'authenticated') execute function charting.guard_consent();

alter publication supabase_realtime add table public.guardian_authorizations;

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
values ('guardian-id-uploads', 'guardian-id-uploads', false, 10485760, '{image/jpeg,image/png,image/webp}');
-- The guardian's page puts their document into a folder that has the request's id as its name.
create policy "a guardian's document is seen with the chart" on storage.objects for select to authenticated using (
  bucket_id = 'guardian-id-uploads' and exists (
    select from public.guardian_authorizations where id = caller.uuid_in((storage.foldername(name))[1])
  )
);

-- Only the server calls the next three functions, for the guardian's page and to let requests expire.

-- What the guardian's page shows of a request. No row if the link was answered or withdrawn, has expired or never existed,
-- or if the chart was deleted.
create function public.guardian_request(p_token text)
returns table (id uuid, patient_name text, event_name text, guardian_name text, guardian_relationship text,
  expires_at timestamptz)
language sql stable set search_path = '' as $$
  select g.id, coalesce(nullif(c.patient_first_name, ''), nullif(c.patient_record, '')), e.event_name, g.guardian_name,
    g.guardian_relationship, g.token_expires_at
  from public.guardian_authorizations g
  join public.charts c on c.id = g.chart_id and c.is_deleted is not true
  left join public.events e on e.bubble_id = c.reference_event
  where g.sms_link_token = p_token and g.status in ('pending', 'sms_failed') and g.token_expires_at > now()
$$;

-- Stores a guardian's answer. False if the link was answered before, or isn't valid any more.
create function public.answer_guardian_request(p_token text, p_guardian_name text, p_relationship text,
  p_treatment boolean, p_transport boolean, p_custody_contact text, p_signature_data text,
    p_id_attachment_url text default null
) returns boolean
language plpgsql set search_path = '' as $$
declare answered uuid := (select id from public.guardian_request(p_token));
begin
  if p_treatment is null or p_transport is null or coalesce(p_signature_data, '') = ''
    or coalesce(trim(p_guardian_name), '') = ''
  then
    raise exception 'The answer isn''t complete' using errcode = '22023';
  end if;
  update public.guardian_authorizations
  set guardian_name = trim(p_guardian_name), guardian_relationship = coalesce(nullif(trim(p_relationship), ''),
    guardian_relationship),
    authorize_treatment = p_treatment, authorize_transport = p_transport,
    custody_contact = case when not p_transport then nullif(trim(p_custody_contact), '') end,
    signature_data = p_signature_data, id_attachment_url = p_id_attachment_url, completed_at = now(),
      status = 'completed',
    completion_method = 'web', created_at = clock_timestamp()
  where id = answered and status in ('pending', 'sms_failed');
  if not found then
    return false;
  end if;
  perform public.add_app_notifications(array(
      select bubble_user_id from staff.people p
      where bubble_user_id = any (patient_care_team) and not staff.is_gone(p)
    ), 'guardian_auth_completed', 'Guardian responded',
    'The guardian of ' || coalesce(patient_first_name, 'your patient') || ' has answered.',
    jsonb_build_object('chartId', id, 'initialTab', 'actions'))
  from public.charts where id = (select chart_id from public.guardian_authorizations where id = answered);
  return true;
end $$;

create function public.expire_guardian_requests() returns void language sql set search_path = '' as $$
  update public.guardian_authorizations set status = 'expired' where status = 'pending' and token_expires_at <= now()
$$;
revoke execute on function public.guardian_request, public.answer_guardian_request, public.expire_guardian_requests
  from authenticated;
