-- Reports that an event mails at set times, each about a stretch of time.

create schema reports;
grant usage on schema reports to service_role;

create table public.event_progress_report_schedules (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references public.events on delete cascade,
  label text check (length(label) <= 200),
  period_start_at timestamptz not null check (period_start_at >= '1900-01-01Z'),
  period_end_at timestamptz not null check (period_end_at < '2200-01-01Z'),
  enabled boolean not null default true,
  -- The server sets when the report is due, and when it went out.
  next_run_at timestamptz,
  last_run_at timestamptz,
  constraint "a report covers some time" check (period_start_at < period_end_at)
);
create index on public.event_progress_report_schedules (event_id, period_end_at);
create index on public.event_progress_report_schedules (next_run_at);

alter table public.event_progress_report_schedules enable row level security;
create policy "staff see when reports go out" on public.event_progress_report_schedules for select to authenticated
  using ((select caller.is_staff()));
create policy "event staff plan reports" on public.event_progress_report_schedules for insert to authenticated
  with check ((select caller.runs_events()));
create policy "event staff change reports" on public.event_progress_report_schedules for update to authenticated
  using ((select caller.runs_events()));
create policy "event staff take reports back" on public.event_progress_report_schedules for delete to authenticated
  using ((select caller.runs_events()));
revoke insert, update, truncate on public.event_progress_report_schedules from anon, authenticated;
grant insert (id, event_id, label, period_start_at, period_end_at, enabled),
  update (event_id, label, period_start_at, period_end_at, enabled)
  on public.event_progress_report_schedules to authenticated;

-- A report that would tell of a death waits until somebody has looked at it.
create table public.report_confirmation_requests (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references public.events on delete cascade,
  schedule_id uuid not null unique references public.event_progress_report_schedules on delete cascade,
  period_start_at timestamptz not null,
  period_end_at timestamptz not null,
  auto_deceased_count integer not null,
  status text not null default 'pending' check (status in ('pending', 'approved', 'rejected')),
  created_at timestamptz not null default now()
);
create index on public.report_confirmation_requests (event_id);
create index on public.report_confirmation_requests (period_end_at) where status = 'pending';
alter table public.report_confirmation_requests enable row level security;
create policy "event staff see what waits for them" on public.report_confirmation_requests for select to authenticated
  using ((select caller.runs_events()));
revoke insert, update, delete, truncate on public.report_confirmation_requests from anon, authenticated;

-- Each report goes out once, however its schedule is changed later. A report that is planned after its time is due at once.
create function reports.plan_run() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  new.next_run_at := case
    when new.enabled and new.last_run_at is null
      and not exists (select from public.report_confirmation_requests r where r.schedule_id = new.id)
    then greatest(new.period_end_at, now())
  end;
  return new;
end $$;
create trigger plan_run before insert or update of enabled, period_end_at, last_run_at
  on public.event_progress_report_schedules for each row execute function reports.plan_run();

create function reports.recipients_of(p_event public.events) returns text[]
language sql stable set search_path = '' as $$
  select coalesce(array_agg(distinct address), '{}')
  from (
    select coalesce(entry ->> 'email', entry #>> '{}') as address
    from jsonb_array_elements(case jsonb_typeof(p_event.progress_report_recipients)
      when 'array' then p_event.progress_report_recipients else '[]' end) entry
  ) listed
  where address like '%@%'
$$;

create function reports.left_at(chart public.charts) returns timestamptz language sql immutable as $$
  select coalesce(chart.disposition_at, chart.discharge_time, chart.intake_time, chart.created_at)
$$;

-- The numbers of patients in a report. Patients count as seen in the time in which they came. Those who were in care at the
-- end of the time count as such even if they have left since: a report may wait until somebody confirms it.
create function reports.counts(p_event text, p_from timestamptz, p_to timestamptz)
returns table (seen integer, taken_to_hospital integer, in_care integer)
language sql stable set search_path = '' as $$
  with patients as (
    select coalesce(intake_time, created_at) as came, reports.left_at(charts) as left_at, disposition,
      -- A chart may still be open when its patient has left, and a discharge may be planned. Whoever waits for an ambulance
      -- hasn't left.
      chart_status is distinct from 'completed' and deletion_status is distinct from 'pending'
        and (pending_transport or coalesce(discharge_time > now(), coalesce(disposition, '') = '')) as is_in_care
    from public.charts where reference_event = p_event and is_deleted is not true
  )
  select (count(*) filter (where came >= p_from and came < p_to))::int,
    (count(*) filter (where disposition = 'Transported to Hospital' and left_at >= p_from and left_at < p_to))::int,
    (count(*) filter (where came < p_to and (is_in_care or left_at >= p_to)))::int
  from patients
$$;

-- The charts whose deaths a report tells of, or has told of.
create table reports.told_deaths (
  chart_id uuid not null references public.charts on delete cascade,
  -- The report that waits to be confirmed. Null once it has gone out, so that the row stays if the report's schedule is
  -- deleted.
  waits_for uuid references public.event_progress_report_schedules on delete cascade
);
create index on reports.told_deaths (chart_id);
create index on reports.told_deaths (waits_for);
grant select, insert, update, delete on reports.told_deaths to service_role;

-- Notes and counts the deaths that a report is to tell of: those of its own time, and earlier ones that were charted too
-- late for their own report, unless another report tells of them.
create function reports.take_deaths(schedule uuid, p_event uuid, p_from timestamptz, p_to timestamptz) returns integer
language sql set search_path = '' as $$
  delete from reports.told_deaths where waits_for = schedule;
  with taken as (
    insert into reports.told_deaths (chart_id, waits_for)
    select c.id, schedule
    from public.events e join public.charts c on c.reference_event = e.bubble_id, reports.left_at(c) died_at
    where e.id = p_event and c.is_deleted is not true and (c.patient_deceased or c.disposition = 'Patient Deceased')
      and died_at < p_to and (died_at >= p_from or not exists (select from reports.told_deaths where chart_id = c.id)
        and died_at >= (select min(period_start_at) from public.event_progress_report_schedules where event_id = p_event))
    returning chart_id
  )
  select count(*)::int from taken
$$;

-- Counts the deaths anew for reports that wait to be confirmed, so that people confirm what the charts say now.
create function reports.follow_chart(before public.charts, after public.charts) returns void
language plpgsql set search_path = '' as $$
declare waiting public.report_confirmation_requests;
begin
  if (before.patient_deceased, before.disposition, before.disposition_at, before.discharge_time, before.intake_time,
      before.is_deleted, before.reference_event)
    is distinct from (after.patient_deceased, after.disposition, after.disposition_at, after.discharge_time,
      after.intake_time, after.is_deleted, after.reference_event)
    and (before.patient_deceased or after.patient_deceased or 'Patient Deceased' in (before.disposition, after.disposition))
  then
    for waiting in
      select r.* from public.report_confirmation_requests r join public.events e on e.id = r.event_id
      where r.status = 'pending' and e.bubble_id in (before.reference_event, after.reference_event)
      order by r.period_end_at, r.period_start_at, r.id for no key update of r
    loop
      update public.report_confirmation_requests
      set auto_deceased_count = reports.take_deaths(schedule_id, event_id, period_start_at, period_end_at)
      where id = waiting.id;
    end loop;
  end if;
end $$;

-- The reports that are due. Their event must take place, have reports switched on and name somebody to send them to. A
-- report that is a day late interests nobody.
create function reports.due_schedules() returns setof public.event_progress_report_schedules
language sql stable set search_path = '' as $$
  select s.* from public.event_progress_report_schedules s join public.events e on e.id = s.event_id
  where s.next_run_at <= now() and s.next_run_at > now() - interval '1 day' and e.use_progress_reports
    and e.status is distinct from 'Cancelled'
    and reports.recipients_of(e) <> '{}'
    -- The event may have been moved since the report was planned. But crews also work on the days before and after an event.
    and ((s.period_start_at <= e.end_date and s.period_end_at >= e.start_date) is not false or exists (
      select from public.shifts crew where crew.event = e.bubble_id and shift_life.is_on(crew.status)
        and shift_life.overlap(crew.shift_start_date, crew.shift_end_date, s.period_start_at, s.period_end_at)
    ))
$$;

-- The reports that are to be mailed now. If a report tells of a death, it is put aside for somebody to confirm.
create function reports.take_due()
returns table (schedule_id uuid, event_name text, label text, time_zone text, recipients text[], period_start_at timestamptz,
  period_end_at timestamptz, seen integer, taken_to_hospital integer, in_care integer, seen_so_far integer,
  taken_so_far integer)
language plpgsql set search_path = '' as $$
begin
  insert into public.report_confirmation_requests (event_id, schedule_id, period_start_at, period_end_at, auto_deceased_count)
  select s.event_id, s.id, s.period_start_at, s.period_end_at, deceased
  from (select * from reports.due_schedules() due order by due.period_end_at, due.period_start_at, due.id) s,
    reports.take_deaths(s.id, s.event_id, s.period_start_at, s.period_end_at) deceased
  where deceased > 0
  on conflict do nothing;
  update public.event_progress_report_schedules s set next_run_at = null
  where s.next_run_at is not null and s.id in (select r.schedule_id from public.report_confirmation_requests r);

  return query
  select s.id, e.event_name, s.label, public.event_zone(e.bubble_id), reports.recipients_of(e), s.period_start_at,
    s.period_end_at, c.seen, c.taken_to_hospital, c.in_care, so_far.seen, so_far.taken_to_hospital
  from reports.due_schedules() s join public.events e on e.id = s.event_id,
    reports.counts(e.bubble_id, s.period_start_at, s.period_end_at) c,
    reports.counts(e.bubble_id, '-infinity', s.period_end_at) so_far;
end $$;

alter publication supabase_realtime add table public.event_progress_report_schedules;
