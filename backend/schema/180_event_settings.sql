-- Who changed which settings of an event.

create table public.event_settings_events (
  id uuid primary key default gen_random_uuid(),
  event_bubble_id text not null references public.events (bubble_id) on update cascade on delete cascade,
  actor_auth_user_id uuid references auth.users on delete set null,
  field text not null,
  old_value jsonb,
  new_value jsonb,
  client_event_time timestamptz,
  server_event_time timestamptz not null default clock_timestamp()
);
create index on public.event_settings_events (event_bubble_id, server_event_time desc);
alter table public.event_settings_events enable row level security;
create policy "event staff follow settings" on public.event_settings_events for select to authenticated
  using ((select caller.runs_events()));
revoke insert, update, delete, truncate on public.event_settings_events from anon, authenticated;

-- Changes the named columns of an event, for a server function that has checked the caller's rights. The values in
-- `p_as_read` must still be the stored ones.
create function scheduling.change_event(
  p_event text, p_patch jsonb, p_actor uuid, p_at timestamptz, p_as_read jsonb default null
) returns void
language plpgsql set search_path = '' as $$
declare
  before public.events;
  wanted public.events;
  after public.events;
  editable constant text[] := '{event_name,notes,event_notes,start_date,end_date,division_visibility,venue,project_id,'
    'project_label,use_fast_track,use_web_requests,use_qr_bands,use_cad,use_progress_reports,use_wrap_up,'
    'use_hourly_count_sms,needs_ambulance,needs_aed,needs_epi,needs_wheelchair,progress_report_recipients,'
    'hourly_count_sms_recipients,hourly_count_sms_start_hour,hourly_count_sms_end_hour,hourly_count_sms_interval_hours}';
begin
  if p_patch ? 'venue' then
    -- Shifts may follow their event to another state. Whoever changes a shift locks it before its event.
    perform from public.shifts where event = p_event order by id for no key update;
  end if;
  select * into before from public.events where bubble_id = p_event for update;
  if not found then
    raise exception 'This event no longer exists.';
  elsif exists (select from jsonb_object_keys(p_patch) key where key <> all (editable)) then
    raise exception 'This setting can''t be changed here.';
  elsif exists (select from jsonb_each(p_as_read) where value is distinct from coalesce(to_jsonb(before) -> key, 'null')) then
    raise exception 'Somebody else has since changed this.' using errcode = 'PT409';
  end if;
  wanted := jsonb_populate_record(before, p_patch);
  if (p_patch ? 'start_date' or p_patch ? 'end_date') and (wanted.end_date > wanted.start_date) is not true then
    raise exception 'The event must end after it begins.';
  elsif p_patch ? 'event_name' and trim(coalesce(wanted.event_name, '')) = '' then
    raise exception 'Enter a name for the event.';
  end if;
  wanted.venue := nullif(wanted.venue, '');
  execute format('update public.events set %s, modified_date = now() where bubble_id = $2 returning *',
    (select string_agg(format('%1$I = ($1).%1$I', name), ', ') from unnest(editable) name))
  into after using wanted, p_event;
  -- Shifts to come that were offered in the event's old state only are now offered in its new one.
  update public.shifts set state_visibility = array[is_in.abbreviation], modified_date = now()
  from public.us_states was_in, public.us_states is_in
  where event = p_event and shift_start_date > now() and was_in.bubble_id <> is_in.bubble_id
    and coalesce(nullif(before.state, ''), (select v.state from public.venues v where v.bubble_id = before.venue))
      in (was_in.bubble_id, was_in.abbreviation)
    and after.state in (is_in.bubble_id, is_in.abbreviation)
    and state_visibility <> '{}' and state_visibility <@ array[was_in.bubble_id, was_in.abbreviation];
  insert into public.event_settings_events (event_bubble_id, actor_auth_user_id, field, old_value, new_value,
    client_event_time)
  select p_event, p_actor, key, to_jsonb(before) -> key, to_jsonb(after) -> key, p_at from unnest(editable) key
  where to_jsonb(before) -> key is distinct from to_jsonb(after) -> key;
end $$;
