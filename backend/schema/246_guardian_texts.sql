-- Once a minor's guardian was asked for consent by text, the guardian and the care team can write to each other: the
-- guardian by text, the care team in the chart.

-- Older requests for consent keep only the digits of a number. Ten digits are a number of the United States, more begin with
-- the country's code.
create function texting.with_country(digits text) returns text language sql immutable set search_path = '' as $$
  select case when digits like '+%' then digits when length(digits) = 10 then '+1' || digits else '+' || digits end
$$;
create index on public.guardian_authorizations (texting.with_country(guardian_phone)) where sms_sent_at is not null;

-- The request to the guardian who was texted last. Null if it was withdrawn, as its number was wrong: a stranger would read
-- about the patient.
create function texting.guardian_of(chart uuid) returns public.guardian_authorizations
language sql stable security definer set search_path = '' as $$
  select * from (
    select * from public.guardian_authorizations
    where chart_id = chart and sms_sent_at is not null order by sms_sent_at desc limit 1
  ) last where status is distinct from 'withdrawn'
$$;

-- The number to which the care team's messages in this conversation are texted. Null if no guardian can be reached.
create function texting.guardian_phone(thread uuid) returns text
language sql stable security definer set search_path = '' as $$
  select texting.with_country((texting.guardian_of(caller.uuid_in(chat.chart_of(chart_id)))).guardian_phone)
  from public.threads where id = thread
$$;

-- Begins or continues the conversation with a guardian who is texted the link. The number stays on one line, so that a wrong
-- one is easy to see.
create function texting.introduce_guardian(request uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  chart text;
  care_team text[];
  guardian text;
  number text;
  talk uuid;
begin
  select c.id, c.patient_care_team, nullif(trim(g.guardian_name), ''),
    translate(texting.written(texting.with_country(g.guardian_phone)), ' -', E'\u00a0\u2011')
  into chart, care_team, guardian, number
  from public.guardian_authorizations g join public.charts c on c.id = g.chart_id where g.id = request;
  insert into public.threads (type, chart_id, name)
  values ('chart_guardian', chart, left(concat_ws(' — ', 'Guardian', guardian), 500))
  on conflict (chart_id, type) do update set name = excluded.name
  returning id into talk;
  perform chat.let_care_team_in(array[chart], care_team);
  insert into public.messages (thread_id, is_system, text)
  values (talk, true, coalesce(guardian, 'The guardian') || ' was asked for consent by text: ' || number);
end $$;

-- Brings a guardian's text to the patient's care team. False if no guardian has this number, if nobody is left in the
-- conversation to read it, or after a day of silence: by then, the patient has mostly left, even if the chart is still open.
-- If the guardian has two children in care, the text goes to the latest conversation.
create function texting.reach_care_team(message uuid, outside text, words text, media jsonb) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  talk uuid;
  chart text;
  guardian text;
  listeners uuid[];
  data jsonb;
begin
  -- The conversation names the guardian who was texted. The request may name another one, who has consented verbally.
  select t.id, t.chart_id, coalesce(substring(t.name from '^Guardian — (.+)'), 'Guardian') into talk, chart, guardian
  from public.guardian_authorizations g
  join public.threads t on t.type = 'chart_guardian' and t.chart_id = g.chart_id::text
  where texting.with_country(g.guardian_phone) = outside and g.sms_sent_at is not null
    and g.id = (texting.guardian_of(g.chart_id)).id and caller.may_write_in(t.id)
    and t.updated_at > now() - interval '1 day' and exists (
      select from public.thread_members m join staff.people p on p.auth_user_id = m.user_id
      where m.thread_id = t.id and not staff.is_gone(p)
    )
  order by t.updated_at desc limit 1;
  if not found then
    return false;
  end if;

  insert into public.messages (id, thread_id, sender_name, text)
  values (message, talk, guardian, coalesce(trim(words), ''));
  insert into chat.announced_messages (message_id, phone) values (message, outside);
  insert into public.attachments (message_id, url, mime_type, file_name, file_size)
  select message, file ->> 'url', file ->> 'contentType', 'Attachment', (file ->> 'size')::bigint
  from jsonb_array_elements(media) file;

  listeners := array(
    select user_id from public.thread_members
    where thread_id = talk and not (muted and coalesce(muted_until > now(), true))
  );
  data := jsonb_build_object('type', 'guardian_thread_message', 'chartId', chart, 'messageId', message);
  perform public.add_app_notifications(listeners::text[], 'guardian_thread_message', guardian,
    coalesce(nullif(trim(words), ''), 'Photo'), data);
  -- Others may read a locked phone, and a guardian often has the same name as the patient.
  perform phones.ring(listeners, 'chat', 'Guardian', 'New message about a patient', data);
  return true;
end $$;

-- A message that seems to have failed may have reached the guardian before its writer discards it. The care team must know
-- what the guardian has read.
create function texting.keep_what_was_texted() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.messages (thread_id, is_system, text)
  select new.thread_id, true, 'The guardian did get this text: ' || new.text
  from chat.announced_messages where message_id = new.id and phone is not null;
  return null;
end $$;
create trigger keep_what_was_texted after update of is_deleted on public.messages
  for each row when (new.is_deleted and not old.is_deleted) execute function texting.keep_what_was_texted();

revoke execute on function texting.guardian_of, texting.guardian_phone, texting.introduce_guardian,
  texting.reach_care_team from public;
grant execute on function texting.guardian_phone, texting.introduce_guardian to service_role;
