-- Steps in the course of a chart, such as its completion or a request to delete it. Each is checked, and logged with the
-- person who took it.

create table public.chart_completion_log (
  id uuid primary key default gen_random_uuid(),
  chart_id uuid not null references public.charts on delete cascade,
  -- completed, resubmitted, reopened, moved, joined, received, deletion_requested, deletion_approved, deletion_rejected,
  -- deletion_withdrawn, protocol_opened, consult_requested; vitals_changed, vitals_removed, and so for treatments and
  -- injuries; name_changed, birth_date_changed, age_changed, allergies_changed, triage_changed, complaint_changed,
  -- alert_changed, capacity_changed; disposition_changed
  action text not null check (length(action) <= 100),
  actor_id uuid references auth.users,
  -- Whom or what the step was about.
  subject text,
  created_at timestamptz not null default now(),
  constraint "what phones send is short" check (action <> 'protocol_opened' or length(subject) <= 5000)
);
create index on public.chart_completion_log (chart_id, created_at);
alter table public.chart_completion_log enable row level security;
create policy "the log is seen with its chart" on public.chart_completion_log for select to authenticated
  using (exists (select from public.charts where id = chart_id));
create policy "who sees a chart adds to its log" on public.chart_completion_log for insert to authenticated
  with check (exists (select from public.charts where id = chart_id));
revoke insert, update, delete, truncate on public.chart_completion_log from authenticated;
grant insert (id, chart_id, action, actor_id, subject) on public.chart_completion_log to authenticated;

-- The server logs each step of a chart as it is taken. Some phones send these steps too, as anybody could, so they are
-- dropped. Only that somebody opened a protocol is taken from phones: the server can't see that.
create function charting.hear_phone() returns trigger language plpgsql set search_path = '' as $$
begin
  perform caller.must(exists (select from public.charts where id = new.chart_id));
  new.actor_id := auth.uid();
  return case when new.action = 'protocol_opened' then new end;
end $$;
create trigger hear_phone before insert on public.chart_completion_log
  for each row when (current_user = 'authenticated') execute function charting.hear_phone();

create function charting.note_step(chart uuid, action text, subject text default null) returns void
language sql security definer set search_path = '' as $$
  insert into public.chart_completion_log (chart_id, action, actor_id, subject)
  values (chart, action, auth.uid(), subject)
$$;

-- Whether a minor's guardian has to consent. The app, which shows this on the chart, goes by the same words and treatments.
-- A fast track is minor first aid: neither its complaint nor an "other" treatment needs consent.
create function charting.needs_guardian(chart public.charts) returns boolean
language sql stable security definer set search_path = '' as $$
  select coalesce(chart.minor and (
    chart.is_alert is false or chart.is_fast_track is not true and chart.chief_complaint ~* (
      'altered|confus|disorient|nause|vomit|emesis|n/v|throwing up|threw up|asthma|wheez|bronchospasm|of breath'
      || '|respiratory distress|unconscious|unrespons|syncope|faint|passed out|passing out|intox|etoh|alcohol|drunk'
      || '|overdose|under the influence|allerg|anaphyl|hives|urticaria|angioedema'
      || '|\m(ams|gcs|altmen|sob|diffbr|od)\M'
    )
    or exists (
      select from public.chart_treatments t where t.chart_id = chart.id
        and t.treatment_type in ('iv_inserted', 'medication', 'oxygen', 'cpr', 'suture', 'other')
        and not (t.treatment_type = 'other' and chart.is_fast_track is true)
    )
  ), false)
$$;

-- The first thing without which a chart can't be completed.
create function charting.missing_in(chart public.charts) returns text
language plpgsql stable security definer set search_path = '' as $$
declare
  ending constant text := chart.disposition;
  is_refusal constant boolean := ending in ('Refused Care', 'Refused Hospitalization');
  needs_signatures constant boolean := not (chart.patient_deceased is true
    or ending in ('Treated & Released', 'Transported to Hospital', 'Patient Eloped', 'Patient Deceased'));
begin
  if coalesce(ending, '') = '' then
    return 'Patient disposition not set — set it before completing the chart';
  elsif needs_signatures and not exists (
    -- A patient who signed that they consent to a treatment hasn't signed that they refuse care.
    select from public.chart_signatures s where s.chart_id = chart.id and sig_type = 'patient'
      and (refused_to_sign or signature_data <> '')
      and not (is_refusal and starts_with(coalesce(statement, ''), 'I consent'))
  ) then
    return 'Patient signature required — collect from the Actions tab';
  elsif needs_signatures and not exists (
    select from public.chart_signatures s where s.chart_id = chart.id and sig_type = 'witness'
      and (refused_to_sign or signature_data <> '')
  ) then
    return 'Witness signature required — collect from the Actions tab';
  elsif charting.needs_guardian(chart) and (charting.consent_of(chart.id)).status in ('completed', 'waived')
    is not true then
    return 'Guardian authorization required. Obtain consent or record an override from the Actions tab to discharge.';
  end if;
  return null;
end $$;

create function charting.complete(chart public.charts) returns public.charts
language plpgsql security definer set search_path = '' as $$
declare missing constant text := charting.missing_in(chart);
begin
  if missing is not null then
    raise exception '%', missing;
  end if;
  perform charting.note_step(chart.id, case when chart.chart_review_revision_requested then 'resubmitted'
    else 'completed' end);
  chart.chart_completed_at := coalesce(chart.chart_completed_at, now());
  chart.chart_completed_by := auth.uid();
  chart.chart_review_revision_requested := false;
  chart.pending_transport := false;
  return chart;
end $$;

-- A chart as text. Its log keeps this text before the chart changes.
create function charting.in_words(chart public.charts) returns text language sql stable set search_path = '' as $$
  select string_agg(key || ': ' || value, E'\n')
  from json_each_text(to_json(chart)) where key <> 'raw_bubble_data' and value <> ''
$$;

-- Whoever reopens a chart joins its care team. The log keeps what the chart said until then.
create function charting.reopen(before public.charts, chart public.charts) returns public.charts
language plpgsql security definer set search_path = '' as $$
declare opener constant text := (caller.person()).bubble_user_id;
begin
  perform charting.note_step(chart.id, 'reopened', charting.in_words(before));
  chart.chart_completed_at := null;
  chart.chart_completed_by := null;
  if opener <> all (chart.patient_care_team) then
    chart.patient_care_team := chart.patient_care_team || opener;
  end if;
  return chart;
end $$;

-- Completes a chart that reviewers sent back. The caller signs for it, whatever ids the phone sends.
create function public.qa_resubmit_chart(p_chart_id uuid, p_provider_profile_id uuid, p_caller_auth_uid uuid)
  returns void
language plpgsql security definer set search_path = '' as $$
declare chart public.charts;
begin
  select * into chart from public.charts where id = p_chart_id for no key update;
  perform caller.must(caller.treats(chart));
  -- The answer to an earlier request got lost: the chart is completed already.
  if chart.chart_status = 'completed' then
    return;
  end if;
  update public.charts set chart_status = 'completed' where id = p_chart_id;
end $$;

-- Flags the chart, notifies people who can decide on its deletion, and returns their accounts. A repeated request notifies
-- nobody again.
create function public.ask_for_chart_deletion(p_chart_id uuid) returns setof uuid
language plpgsql security definer set search_path = '' as $$
declare
  me staff.people := caller.person();
  chart public.charts;
begin
  select * into chart from public.charts where id = p_chart_id for no key update;
  perform caller.must(chart.id is not null and (caller.treats(chart) or caller.reads_all_charts()));
  if chart.is_deleted or chart.deletion_status = 'pending' then
    return;
  end if;
  update public.charts set deletion_status = 'pending', deletion_requested_by = me.bubble_user_id,
    deletion_requested_at = now()
  where id = p_chart_id;
  -- Lock screens show this text, so it must not name the patient.
  return query select public.add_app_notifications(array(
      select auth_user_id::text from staff.people
      where user_level >= 5 and (p_chart_auditing or p_event_ops) and not disabled
        and auth_user_id <> me.auth_user_id
    ), 'chart_review', 'Chart deletion requested',
    trim(me.full_name || ' asks to delete chart ' || coalesce(chart.slug, '')),
    jsonb_build_object('chartId', chart.id, 'initialTab', 'actions'));
end $$;

-- Somebody who goes on writing in a chart doesn't want it deleted, so the request ends, even if it was their own. A change
-- of the care team or of the crew's name isn't writing.
create function charting.withdraw_deletion(before public.charts, chart public.charts) returns public.charts
language plpgsql security definer set search_path = '' as $$
begin
  if chart is not distinct from before
    or (chart.patient_care_team, chart.met_by_unit) is distinct from (before.patient_care_team, before.met_by_unit) then
    return chart;
  end if;
  perform charting.note_step(chart.id, 'deletion_withdrawn');
  perform charting.tell_not_deleted(before, 'updated');
  chart.deletion_status := null;
  chart.deletion_requested_by := null;
  chart.deletion_requested_at := null;
  return chart;
end $$;

-- Calls everybody who is checked in at the event as a physician, and lets them open the chart. The log keeps their names, or
-- none if no physician is there.
create function charting.call_physicians(chart public.charts) returns public.charts
language plpgsql security definer set search_path = '' as $$
declare
  physicians constant staff.people[] := array(
    select p from public.shifts s join staff.people p on p.bubble_user_id = s.provider
    where s.event = chart.reference_event and s.type = 'Physician' and s.clock_in is not null and s.clock_out is null
      and shift_life.is_on(s.status) and not staff.is_gone(p)
    order by p.full_name
  );
  accounts constant uuid[] := array(select auth_user_id from unnest(physicians));
  data constant jsonb := jsonb_build_object('type', 'chart_review', 'chartId', chart.id);
  -- Lock screens show this text, so it must not name the patient.
  words constant text := (caller.person()).full_name || ' needs a physician' || coalesce(' at ' || (
    select facility_name from public.medical_facilities where bubble_id = chart.treatment_facility), '') || '.';
begin
  perform charting.note_step(chart.id, 'consult_requested',
    (select string_agg(full_name, ', ') from unnest(physicians)));
  perform public.add_app_notifications(accounts::text[], 'chart_review', 'Physician consult', words, data);
  perform phones.ring(accounts, 'dispatch', 'Physician consult', words, data);
  chart.patient_care_team := chart.patient_care_team || array(
    select bubble_user_id from unnest(physicians) where bubble_user_id <> all (chart.patient_care_team));
  return chart;
end $$;

-- People who cared for the patient may add to a completed chart until the event is over, but not weeks later.
create function charting.can_be_joined(chart public.charts) returns boolean
language sql stable security definer set search_path = '' as $$
  select chart.chart_status is distinct from 'completed' or coalesce(
    (select end_date > now() from public.events where bubble_id = chart.reference_event), false)
$$;

-- The caller joins a care team, or brings in a colleague who has cared for the patient too.
create function public.join_care_team(p_chart_id uuid, p_bubble_user_id text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  me staff.people := caller.person();
  chart public.charts;
begin
  select * into chart from public.charts where id = p_chart_id for no key update;
  perform caller.must(chart.id is not null and chart.is_deleted is not true and case
    when p_bubble_user_id = me.bubble_user_id
    then me.p_charting and caller.meets_patient(chart) and charting.can_be_joined(chart)
      or caller.reads_all_charts()
    else caller.treats(chart) and exists (
      select from staff.people p where bubble_user_id = p_bubble_user_id and not staff.is_gone(p)
    ) end);
  if p_bubble_user_id <> all (chart.patient_care_team) then
    update public.charts set patient_care_team = patient_care_team || p_bubble_user_id where id = p_chart_id;
    perform charting.note_step(p_chart_id, 'joined', p_bubble_user_id);
  end if;
end $$;

-- Who cares for patients at an event: everybody who works there and may document patients, perhaps also the caller.
create function public.get_event_providers(p_event_id text)
returns table (bubble_user_id text, supabase_uuid uuid, full_name text, primary_role text)
language sql stable security definer set search_path = '' as $$
  select p.bubble_user_id, p.auth_user_id, p.full_name, p.primary_role
  from staff.people p
  where (select caller.is_staff()) and p.p_charting and not staff.is_gone(p) and p.bubble_user_id in (
    select provider from public.shifts
    where event = p_event_id and shift_life.is_on(status)
  )
$$;

-- How many patients of an event haven't been discharged, leaving out charts that somebody wants deleted. People who work at
-- the event may ask this before they leave.
create function public.count_open_event_charts(p_event text) returns integer
language plpgsql stable security definer set search_path = '' as $$
begin
  perform caller.must(p_event in (select caller.events()) or caller.follows_patients());
  return (
    select count(*) from public.charts where reference_event = p_event and discharge_time is null
      and is_deleted is not true and deletion_status is distinct from 'pending'
  );
end $$;
