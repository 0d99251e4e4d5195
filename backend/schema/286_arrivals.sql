-- Many forms send an id or a key of their own. A phone that got no answer asks by this whether the form has arrived.

create schema arrivals;

-- What somebody has deleted. A phone that sends its form once more must not bring it back.
create table arrivals.deleted (id text, kind text, primary key (id, kind));
create function arrivals.stay_deleted() returns trigger
language plpgsql security definer set search_path = '' as $$
declare sent constant text := to_jsonb(coalesce(new, old)) ->> tg_argv[0];
begin
  if tg_op = 'DELETE' then
    -- Only ids like these come from a form.
    insert into arrivals.deleted select sent, tg_table_name where sent ~ '^(local_|mob_|[\da-f]{8}-)' on conflict do nothing;
  elsif auth.uid() is not null and exists (select from arrivals.deleted where (id, kind) = (sent, tg_table_name)) then
    raise exception 'This was saved, but somebody has since deleted it.';
  end if;
  return coalesce(new, old);
end $$;
do $$ declare kind record; begin
  for kind in
    select * from (values ('events', 'bubble_id'), ('shifts', 'bubble_id'), ('medical_facilities', 'bubble_id'),
      ('event_progress_report_schedules', 'id'), ('projects', 'id'), ('support_items', 'id'), ('tasks', 'id'),
      ('threads', 'id'), ('uniform_shipments', 'id'), ('chart_vitals', 'id'), ('chart_treatments', 'id')) kinds (name, key)
  loop
    execute format('create trigger stay_deleted before insert or delete on public.%I for each row
      execute function arrivals.stay_deleted(%L)', kind.name, kind.key);
  end loop;
end $$;

-- Whether something with this id or key has arrived. That is also so if the caller may not read it, or if others have
-- changed it since.
create function public.has_arrived(id text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  sent constant text := id;
  sent_uuid constant uuid := case when id ~ '^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$' then id end;
  me constant staff.people := caller.person();
begin
  perform caller.must(me.id is not null);
  return exists (
    select 1 from arrivals.deleted t where t.id = sent
    union all select 1 from public.events t where t.bubble_id = sent
    union all select 1 from public.shifts t where t.bubble_id = sent
    union all select 1 from public.venues t where t.bubble_id = sent
    union all select 1 from public.medical_facilities t where t.bubble_id = sent
    -- Texts, refunds and some requests to server functions are known by a key that their sender has given. The money of a
    -- refund may be on its way, unless the refund was refused.
    union all select 1 from public.communication_logs t where t.initiated_by = me.auth_user_id and t.idempotency_key = sent
    union all select 1 from uniforms.refunds t where t.asked_by = me.id and t.key = sent and t.state <> 'refused'
    union all select 1 from functions.answered_requests t
      where t.person = me.id and t.function in ('submit-report', 'recruitment-request-interview') and t.key = sent
  ) or sent_uuid is not null and exists (
    select 1 from public.cad_incidents t where t.id = sent_uuid
    union all select 1 from public.cad_incident_logs t where t.id = sent_uuid
    union all select 1 from public.cad_units t where t.id = sent_uuid
    union all select 1 from public.cad_unit_history_log t where t.id = sent_uuid
    union all select 1 from public.cad_event_activity_log t where t.id = sent_uuid
    union all select 1 from public.incident_locations t where t.id = sent_uuid
    union all select 1 from public.crew_turnout_logs t where t.request_id = sent_uuid
    union all select 1 from public.ops_tasks t where t.id = sent_uuid
    union all select 1 from public.vehicle_maintenance_records t where t.id = sent_uuid
    union all select 1 from public.event_progress_report_schedules t where t.id = sent_uuid
    union all select 1 from public.charts t where t.id = sent_uuid
    union all select 1 from public.chart_vitals t where t.id = sent_uuid
    union all select 1 from public.chart_treatments t where t.id = sent_uuid
    union all select 1 from public.chart_signatures t where t.id = sent_uuid
    -- A guardian's consent is stored as a question first, so it has arrived only once it is answered.
    union all select 1 from public.guardian_authorizations t where t.id = sent_uuid and t.status <> 'pending'
    union all select 1 from public.threads t where t.id = sent_uuid
    union all select 1 from public.feed_posts t where t.id = sent_uuid
    union all select 1 from public.feed_comments t where t.id = sent_uuid
    union all select 1 from public.tasks t where t.id = sent_uuid
    union all select 1 from public.trainings t where t.id = sent_uuid
    union all select 1 from public.projects t where t.id = sent_uuid
    union all select 1 from public.project_notes t where t.id = sent_uuid
    union all select 1 from uniforms.products t where t.id = sent_uuid
    union all select 1 from public.uniform_shipments t where t.id = sent_uuid
    union all select 1 from public.order_logs t where t.id = sent_uuid
    union all select 1 from public.campaigns t where t.id = sent_uuid
    union all select 1 from public.interview_slots t where t.id = sent_uuid
    union all select 1 from public.recruitment_activity t where t.id = sent_uuid
    union all select 1 from public.support_items t where t.id = sent_uuid
  );
end $$;
