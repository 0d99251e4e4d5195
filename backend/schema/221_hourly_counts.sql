-- Texts that tell how many patients an event has had so far, at set hours of the event's time zone.

create table reports.sent_counts (
  event_id uuid not null references public.events on delete cascade,
  -- The beginning of the hour.
  hour timestamptz not null,
  primary key (event_id, hour)
);
grant select, insert on reports.sent_counts to service_role;

-- The texts that are due in this hour, each once. The last one may come as the event ends. Whoever has switched their alerts
-- off, or has answered "STOP", gets none.
create function reports.take_hourly_counts()
returns table (event_name text, told_at text, phones text[], patients integer, in_care integer, taken_to_hospital integer)
language sql set search_path = '' as $$
  with running as (
    select e.*, coalesce(public.event_zone(e.bubble_id), 'America/New_York') as zone
    from public.events e
    where e.use_hourly_count_sms and e.start_date <= now() and e.end_date > now() - interval '15 minutes'
      and e.status is distinct from 'Cancelled'
  ), by_clock as (
    select running.*, now() at time zone zone as local, coalesce(hourly_count_sms_start_hour, 10) as first,
      coalesce(hourly_count_sms_end_hour, 23) as last, coalesce(hourly_count_sms_interval_hours, 1) as step
    from running
  ), due as (
    select * from by_clock
    where extract(hour from local) between first and last and (extract(hour from local)::int - first) % step = 0
  ), taken as (
    insert into reports.sent_counts (event_id, hour)
    select id, date_trunc('hour', local) at time zone zone from due
    on conflict do nothing returning event_id
  )
  select due.event_name, public.clock_time(now(), due.zone), array(
      select distinct person.phone_e164 from public.chat_users person
      where person.id::text = any (due.hourly_count_sms_recipients) and person.phone_e164 <> ''
        and not coalesce(person.disabled, false) and person.sms_enabled is not false
    ), c.seen, c.in_care, c.taken_to_hospital
  from taken join due on due.id = taken.event_id, reports.counts(due.bubble_id, '-infinity', now()) c
$$;
