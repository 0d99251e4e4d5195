-- The feed in which administrators follow what people and the system do. Everybody who may read `activity_events` may read
-- it.

create view public.activity_events_summary with (security_invoker) as
select event.id, event.occurred_at, event.trace_id, event.parent_event_id, event.kind, event.action, event.severity,
  event.actor_type, event.actor_id, event.client, event.entity_type, event.entity_id,
  coalesce(event.summary, initcap(replace(event.action, '_', ' '))) as summary, event.correlation_keys,
  event.details is not null as has_payload, actor.full_name as actor_display_name, actor.email as actor_email,
  actor.bubble_user_id as actor_bubble_user_id
from public.activity_events event
left join public.users actor on actor.id = event.actor_id;

-- The feed without events that followed from another event.
create view public.activity_events_top_level with (security_invoker) as
select * from public.activity_events_summary where parent_event_id is null;

revoke all on public.activity_events_summary, public.activity_events_top_level from anon, authenticated;
grant select on public.activity_events_summary, public.activity_events_top_level to authenticated;

-- Notices may be private, so the feed says only how many people were notified, and about what.
create function activity.on_notices() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.activity_events (kind, action, summary, actor_type, actor_id)
  select 'send', 'notice_sent', format('Notified %s %s about: %s', count(*),
      case when count(*) = 1 then 'person' else 'people' end, replace(category, '_', ' ')),
    case when activity.actor() is null then 'system' else 'user' end, activity.actor()
  from sent group by category;
  return null;
end $$;
create trigger on_notices after insert on public.app_notifications referencing new table as sent
  for each statement execute function activity.on_notices();

-- Records changes of accounts, even those that are made by hand or by their owners.
create function activity.on_account() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  quiet constant text[] := array['updated_at', 'last_active_at', 'last_action', 'bubble_modified_date'];
  changes text;
begin
  select string_agg(replace(key, '_', ' '), ', ' order by key) into changes from jsonb_each(to_jsonb(new)) now
  where key <> all (quiet) and value is distinct from to_jsonb(old) -> key;
  if changes is not null then
    insert into public.activity_events (kind, action, summary, entity_type, entity_id, subject_id, actor_type, actor_id)
    values ('db_change', 'user_row_updated', format('%s: %s', new.full_name, changes), 'user', new.bubble_user_id, new.id,
      case when activity.actor() is null then 'system' else 'user' end, activity.actor());
  end if;
  return null;
end $$;
create trigger on_account after update on staff.people for each row
  when (old.last_active_at is not distinct from new.last_active_at) execute function activity.on_account();
