-- A report that tells of deaths waits until somebody has checked how many. It then goes out with their count, or not at all.

alter table public.report_confirmation_requests
  add column deceased_count integer check (deceased_count between 0 and 100000),
  add column decided_by uuid references auth.users on delete set null,
  add column decided_at timestamptz;
alter publication supabase_realtime add table public.report_confirmation_requests;

-- The numbers of a report that waits to be confirmed. Without `deceased`, it has the charts' own count of deaths.
create function reports.confirmed_report(request_id uuid, deceased integer)
returns table (schedule_id uuid, event_name text, label text, time_zone text, recipients text[], period_start_at timestamptz,
  period_end_at timestamptz, seen integer, taken_to_hospital integer, in_care integer, seen_so_far integer,
  taken_so_far integer, deceased integer)
language sql stable set search_path = '' as $$
  select s.id, e.event_name, s.label, public.event_zone(e.bubble_id), reports.recipients_of(e), r.period_start_at,
    r.period_end_at, c.seen, c.taken_to_hospital, c.in_care, so_far.seen, so_far.taken_to_hospital,
    coalesce(confirmed_report.deceased, r.auto_deceased_count)
  from public.report_confirmation_requests r
  join public.event_progress_report_schedules s on s.id = r.schedule_id
  join public.events e on e.id = r.event_id,
    reports.counts(e.bubble_id, r.period_start_at, r.period_end_at) c,
    reports.counts(e.bubble_id, '-infinity', r.period_end_at) so_far
  where r.id = request_id
$$;

-- Decides on a report that waits to be confirmed. True for the first decision. If the same person sends the same decision
-- again, this returns false. Others are told who was quicker. `seen` is the charts' count of deaths when the decider looked.
create function reports.decide(request_id uuid, decision text, deceased integer, decider uuid, seen integer default null)
returns boolean
language plpgsql set search_path = '' as $$
declare request public.report_confirmation_requests;
begin
  select * into request from public.report_confirmation_requests where id = request_id for no key update;
  if not found then
    raise exception 'This report no longer exists.' using errcode = 'P0002';
  elsif request.status = 'pending' and decision = 'approved' and seen <> request.auto_deceased_count then
    raise exception 'The charts now show % deceased. Please check before you send this.',
      request.auto_deceased_count;
  elsif request.status = 'pending' then
    update public.report_confirmation_requests
    set status = decision, decided_by = decider, decided_at = now(),
      deceased_count = case when decision = 'approved' then coalesce(deceased, auto_deceased_count) end
    where id = request_id;
    if decision = 'approved' then
      update public.event_progress_report_schedules set last_run_at = now() where id = request.schedule_id;
      update reports.told_deaths set waits_for = null where waits_for = request.schedule_id;
    else
      -- The next report tells of the deaths in the rejected one.
      delete from reports.told_deaths where waits_for = request.schedule_id;
    end if;
    return true;
  elsif request.status = decision and request.decided_by = decider then
    return false;
  end if;
  raise exception '% has already % this report.',
    coalesce((select full_name from staff.people where auth_user_id = request.decided_by), 'Somebody else'), request.status
    using errcode = '23505';
end $$;
