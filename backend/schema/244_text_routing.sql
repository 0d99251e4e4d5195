-- The way of a text: out through the telephone service, in through a small router, and from one team to another.

-- The firm's own number.
create function texting.office_number() returns text language sql immutable as $$ select '+12125550100' $$;

-- The people who read the texts that come to a team.
create function texting.readers(team public.admin_groups) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select m.user_id from public.admin_group_members m join staff.people p on p.auth_user_id = m.user_id
  where m.group_id = team.id and team.sms_active and not staff.is_gone(p)
$$;

-- Notifies people of a text. Without a channel, the notice leads to no conversation, as they may open none. A push has no
-- words of a guardian, who may write about the patient: others may read a locked phone, and other firms deliver the push.
create function texting.tell(people uuid[], tag text, outside text, words text, log uuid default null) returns void
language plpgsql set search_path = '' as $$
declare
  shown text := coalesce(nullif(trim(words), ''), 'Photo');
  data jsonb := jsonb_strip_nulls(jsonb_build_object(
    'type', case when tag is null then 'sms_routing' else 'sms_inbound' end, 'channelTag', tag, 'fromNumber', outside,
    'messageText', shown, 'messageId', log));
begin
  perform public.add_app_notifications(people::text[], 'admin', texting.name_of(outside), shown, data);
  if exists (
    select from public.guardian_authorizations
    where texting.with_country(guardian_phone) = outside and sms_sent_at is not null
  ) then
    shown := 'New text';
    data := data - 'messageText';
  end if;
  perform phones.ring(people, 'sms', texting.name_of(outside), shown, data);
end $$;

-- Notifies the people who read a channel that a text has come. Its conversation isn't resolved, snoozed or archived any
-- more.
create function texting.arrive(tag text, outside text, words text, log uuid) returns void
language sql security definer set search_path = '' as $$
  delete from public.sms_conversation_resolved where channel_tag = tag and phone_number = outside;
  delete from public.sms_conversation_snoozed where channel_tag = tag and phone_number = outside;
  delete from public.sms_conversation_archived where channel_tag = tag and phone_number = outside;
  select texting.tell(array(
    select texting.readers(g) from public.admin_groups g where g.slug = tag
    union all
    select auth_user_id from staff.people p where tag = 'pending' and user_level >= 7 and not staff.is_gone(p)
    except select user_id from public.sms_message_reads where communication_log_id = log
  ), tag, outside, words, log)
$$;

create function texting.follow_text() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  perform texting.arrive(new.channel_tag, new.phone, new.body, new.id);
  return null;
end $$;
create trigger arrive after insert on public.communication_logs for each row
  when (new.channel = 'sms' and new.direction = 'inbound' and not new.is_routine and new.channel_tag <> 'pending')
  execute function texting.follow_text();

-- Texts that change their team ---------------------------------------------------------------------------------------------

-- Moves texts to another team, where they arrive like new ones. Returns how many there were.
create function texting.move(moved uuid[], tag text) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  arrived record;
  count integer;
begin
  perform from public.admin_groups where slug = tag and sms_active for share;
  if not found then
    raise exception 'There is no such channel.';
  end if;
  -- The old channel gets a line about the move, as a colleague may be writing there just now. They may not be allowed to see
  -- the other team's texts.
  insert into public.communication_logs (direction, from_number, to_number, body, channel_tag)
  select 'system', phone, phone, format('%s moved %s to #%s', coalesce((caller.person()).full_name, 'The office'),
    case count(*) when 1 then 'a text' else count(*) || ' texts' end, tag), channel_tag
  from public.communication_logs
  where id = any (moved) and direction <> 'system' and channel_tag <> 'pending' and phone is not null
  group by phone, channel_tag;
  update public.communication_logs set channel_tag = tag, pending_routing = false where id = any (moved);
  get diagnostics count = row_count;
  for arrived in
    select distinct on (phone) id, phone, body from public.communication_logs
    where id = any (moved) and channel = 'sms' and direction = 'inbound' and not is_routine
    order by phone, created_at desc
  loop
    -- The new team may have written to this person since, about something else. So the text arrives as a new one.
    update public.communication_logs set moved_at = clock_timestamp() where id = arrived.id;
    perform texting.arrive(tag, arrived.phone, arrived.body, arrived.id);
  end loop;
  return count;
end $$;

-- Moves the whole conversation with somebody outside from one channel to another. If two people do this at once, the second
-- moves nothing.
create function public.assign_pending_to_channel(
  p_log_id uuid default null, p_channel_tag text default null, p_from_number text default null,
  p_source_channel text default 'pending'
) returns integer
language plpgsql security definer set search_path = '' as $$
declare moved uuid[];
begin
  perform caller.must(texting.works(p_source_channel) and texting.works(p_channel_tag));
  if p_source_channel = p_channel_tag then
    return 0;
  end if;
  -- If a text from this phone comes in right now, it and the move go one after the other.
  perform pg_advisory_xact_lock(hashtext('texting ' || p_from_number));
  moved := array(
    select id from public.communication_logs
    where phone = p_from_number and channel = 'sms' and channel_tag = p_source_channel
    order by id for no key update
  );
  if cardinality(moved) = 0 or p_log_id <> all (moved) then
    -- The text may be in the new channel already, and only the answer to an earlier request got lost.
    return (select count(*) from public.communication_logs where id = p_log_id and channel_tag = p_channel_tag);
  end if;
  delete from public.sms_conversation_resolved where channel_tag = p_source_channel and phone_number = p_from_number;
  delete from public.sms_conversation_snoozed where channel_tag = p_source_channel and phone_number = p_from_number;
  delete from public.sms_conversation_archived where channel_tag = p_source_channel and phone_number = p_from_number;
  return texting.move(moved, p_channel_tag);
end $$;

create function public.move_single_sms_message(p_log_ids uuid[], p_channel_tag text) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  moved constant uuid[] := array(
    select id from public.communication_logs
    where id = any (p_log_ids) and channel_tag <> p_channel_tag and texting.works(channel_tag)
    order by id for no key update
  );
begin
  perform caller.must(texting.works(p_channel_tag));
  return texting.move(moved, p_channel_tag);
end $$;

-- Outgoing texts and calls -------------------------------------------------------------------------------------------------

-- Who may text and call people without being in a channel's team.
create function texting.may_reach(person staff.people) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(person.user_level >= 6 or person.p_event_ops or person.p_dispatch_console, false)
$$;

-- Stores a text that is to be sent. If its key is known already, the text was sent before. The server function hands a new
-- text to the telephone service before the transaction ends. So a text that the service refuses was never sent, and leaves
-- no line. Without a channel, the text goes into the one of the sender's channels where its receiver was last, or else to
-- one of the sender's teams, so that somebody reads the answer. If the sender is in no team, it goes into 'pending', and
-- from there to the team that gets the answer, if any does.
create function texting.send(outside text, words text, tag text, project uuid, key text, media jsonb)
returns table (id uuid, channel_tag text, is_new boolean)
language plpgsql security definer set search_path = '' as $$
declare
  sender constant uuid := caller.account();
  target text := tag;
  file jsonb;
  stored text;
begin
  if tag is null then
    perform caller.must(texting.may_reach(caller.person()));
    target := coalesce((
      select l.channel_tag from public.communication_logs l
      where l.phone = outside and l.channel = 'sms' and l.channel_tag <> 'pending' and texting.works(l.channel_tag)
      order by l.created_at desc limit 1
    ), (
      select g.slug from public.admin_group_members m join public.admin_groups g on g.id = m.group_id
      where m.user_id = sender and g.sms_active order by m.created_at, g.slug limit 1
    ), 'pending');
  else
    perform caller.must(texting.works(tag) and tag <> 'pending');
  end if;
  if outside !~ '^\+\d{8,15}$' then
    raise exception 'Invalid phone number.';
  elsif coalesce(trim(words), '') = '' and jsonb_array_length(media) = 0 then
    raise exception 'There is nothing to send.';
  elsif length(words) > 1600 or jsonb_array_length(media) > 10 then
    raise exception 'A text can have up to 1,600 characters and 10 pictures.';
  end if;

  insert into public.communication_logs as log (direction, from_number, to_number, body, channel_tag, related_project_id,
    initiated_by, idempotency_key, status, twilio_sid, metadata)
  values ('outbound', texting.office_number(), outside, nullif(trim(words), ''), target, project, sender, key, 'queued',
    'SM' || encode(extensions.gen_random_bytes(16), 'hex'), case target when 'pending' then '{"ofNoTeam": true}'::jsonb end)
  on conflict (initiated_by, idempotency_key) do nothing
  returning log.id into send.id;
  is_new := found;
  if not found then
    select log.id, log.channel_tag into send.id, target from public.communication_logs log
    where initiated_by = sender and idempotency_key = key;
  else
    -- An archived conversation comes back, or nobody would find the text.
    delete from public.sms_conversation_archived archived
    where archived.channel_tag = target and archived.phone_number = outside;
  end if;
  for file in select jsonb_array_elements(media) where is_new loop
    stored := split_part(file ->> 'url', '/storage/v1/object/public/sms-media/', 2);
    if not exists (select from storage.objects where bucket_id = 'sms-media' and name = stored) then
      raise exception 'A picture wasn''t uploaded. Please try again.';
    end if;
    insert into public.communication_log_media (communication_log_id, storage_path, public_url, content_type, source)
    values (send.id, stored, file ->> 'url', file ->> 'contentType', 'upload');
  end loop;
  channel_tag := nullif(target, 'pending');
  return next;
end $$;

create function texting.call(outside text, project uuid) returns uuid
language plpgsql security definer set search_path = '' as $$
declare made uuid;
begin
  perform caller.must(texting.may_reach(caller.person()) or exists (select from texting.channels()));
  if outside !~ '^\+\d{8,15}$' then
    raise exception 'Invalid phone number.';
  end if;
  insert into public.communication_logs (direction, channel, from_number, to_number, related_project_id, initiated_by,
    status, twilio_sid)
  values ('outbound', 'voice', texting.office_number(), outside, project, caller.account(), 'queued',
    'CA' || encode(extensions.gen_random_bytes(16), 'hex'))
  returning id into made;
  return made;
end $$;

-- Incoming texts -----------------------------------------------------------------------------------------------------------

create function texting.menu() returns table (digit text, slug text, name text)
language sql stable security definer set search_path = '' as $$
  select (row_number() over (order by g.name))::text, g.slug, g.name from public.admin_groups g
  where exists (select from texting.readers(g)) order by g.name limit 9
$$;

-- The router's answer. It must stand after the text that it answers, which may have come within the same millisecond.
create function texting.reply(outside text, tag text, words text, flow text) returns text
language sql security definer set search_path = '' as $$
  insert into public.communication_logs (direction, from_number, to_number, body, channel_tag, sender_type, status,
    metadata, created_at)
  values ('outbound', texting.office_number(), outside, words, tag, 'agent', 'delivered',
    jsonb_build_object('routingFlow', flow), clock_timestamp() + interval '1 millisecond')
  returning body
$$;

-- The colleague who gets the answers from this number: the person who wrote to it last, if they are in no team. A text that
-- comes more than an hour after the first answer, or after three days without one, is about something else and doesn't go to
-- them.
create function texting.asker(outside text) returns uuid
language sql stable set search_path = '' as $$
  select p.auth_user_id from (
    select * from public.communication_logs where phone = outside and channel = 'sms' and direction = 'outbound'
      and not is_routine
    order by created_at desc limit 1
  ) last join staff.people p on p.auth_user_id = last.initiated_by and not staff.is_gone(p)
  cross join lateral (
    select min(created_at) as at from public.communication_logs
    where phone = outside and channel = 'sms' and direction = 'inbound' and not is_routine and created_at > last.created_at
  ) answer
  where last.metadata ? 'ofNoTeam' and coalesce(answer.at, now()) < last.created_at + interval '3 days'
    and coalesce(answer.at, now()) > now() - interval '1 hour'
$$;

-- Whether a text is one of the words that end automatic texts by law. They count only if they stand alone. A question ends
-- nothing.
create function texting.is_stop(words text) returns boolean language sql immutable set search_path = '' as $$
  select coalesce(words ~* '^\W*(stop|stopall|quit|end|revoke|opt\W?out|cancel|unsubscribe)[^\w?]*$', false)
$$;

-- Switches alerts by text off for staff who ask for it. Returns the answer to them: the telephone service, too, lets texts
-- through again after "START".
create function texting.opt_out(outside text) returns text
language plpgsql set search_path = '' as $$
begin
  update staff.people set sms_enabled = false where phone_e164 = outside;
  return case when found then
    'SMS alerts are now off. Reply START to turn them back on.' end;
end $$;

-- Takes a text from outside, and returns the router's answer. A number stays in the channel where it was last. Staff begin
-- with the schedulers. A stranger is asked for the team that they want, three times at most, as it may be a machine. It may
-- also be an emergency, so the people who read 'pending' are notified of up to three texts within an hour. Somebody who
-- answers a colleague isn't asked for a team. The folder of the text's files has the text's id as its name.
create function texting.receive(outside text, words text, media jsonb default '[]') returns text
language plpgsql security definer set search_path = '' as $$
declare
  home text;
  answer text;
  is_stop constant boolean := texting.is_stop(words);
  has_opted_in boolean := false;
  asker constant uuid := texting.asker(outside);
  team text;
  team_name text;
  asked integer;
  flow text;
  is_told boolean;
  text_id constant uuid := coalesce(caller.uuid_in(split_part(media #>> '{0,path}', '/', 1)), gen_random_uuid());
  choices constant text := (select string_agg(digit || ' for ' || name, E'\n' order by digit) from texting.menu());
begin
  -- Two texts from one phone are taken one after the other.
  perform pg_advisory_xact_lock(hashtext('texting ' || outside));
  select l.channel_tag into home
  from public.communication_logs l join public.admin_groups g on g.slug = l.channel_tag
  where l.phone = outside and l.channel = 'sms' and l.direction <> 'system' and exists (select from texting.readers(g))
  -- Somebody may switch off the team's texts at this moment.
  order by l.created_at desc limit 1 for share of g;
  if home is null and exists (select from staff.people p where phone_e164 = outside and not staff.is_gone(p)) then
    select slug into home from public.admin_groups g where slug = 'sch' and exists (select from texting.readers(g))
    for share;
  end if;
  select count(*) into asked from public.communication_logs
  where phone = outside and channel_tag = 'pending' and metadata ->> 'routingFlow' = 'menu';

  if words ~* '^\W*start[^\w?]*$' then
    update staff.people set sms_enabled = true where phone_e164 = outside;
    has_opted_in := found;
  end if;
  answer := case when is_stop then texting.opt_out(outside) else texting.take_code(outside, words) end;
  -- What a guardian writes is about a patient, so it goes to the care team and not to the office.
  if answer is null and texting.reach_care_team(text_id, outside, words, media) then
    return null;
  end if;
  -- The profile asks staff to text "START", so no team needs to read it.
  if has_opted_in then
    return null;
  end if;
  -- Somebody who was asked for a team while their own took no texts may still choose their own, but no other.
  if asker is null and (home is null and asked > 0 or exists (
    select from texting.unanswered(home, outside) join public.communication_logs using (id) where left_team is not null
  )) then
    select slug, name into team, team_name from texting.menu() where digit = trim(words) and slug = coalesce(home, slug);
  end if;
  -- People also see a mere "Cancel" or "Yes", though the router answers it. "Cancel" may mean the shift, and somebody who
  -- says "Yes" may never send the code.
  flow := case when answer is not null and texting.code_in(words) is not null then 'code'
    when team is not null or home is null and asked > 0 and asker is null and trim(words) ~ '^\d$' then 'selection' end;
  is_told := home is null and asker is null and flow is null and (
    select count(*) from public.communication_logs
    where phone = outside and metadata ? 'isTold' and created_at > now() - interval '1 hour'
  ) < 3;

  insert into public.communication_logs (id, direction, from_number, to_number, body, channel_tag, pending_routing, metadata,
    initiated_by, status)
  values (text_id, 'inbound', outside, texting.office_number(), nullif(trim(words), ''), coalesce(home, 'pending'),
    home is null and flow is null, case when flow is not null then jsonb_build_object('routingFlow', flow)
      when is_told then '{"isTold": true}' end, null, 'received');
  insert into public.communication_log_media (communication_log_id, storage_path, public_url, content_type, byte_size)
  select text_id, file ->> 'path', file ->> 'url', file ->> 'contentType', (file ->> 'size')::int
  from jsonb_array_elements(media) file;
  -- If a colleague without a team wrote to this number, their text goes to the team that gets the answer.
  update public.communication_logs set channel_tag = home
  where home is not null and phone = outside and channel_tag = 'pending' and metadata ? 'ofNoTeam';

  if asker is not null and flow is null then
    perform texting.tell(array[asker], null, outside, words);
  elsif is_told then
    perform texting.arrive('pending', outside, words, text_id);
  end if;

  if answer is not null then
    return texting.reply(outside, coalesce(home, 'pending'), answer, case when is_stop then 'stop' else 'code' end);
  elsif team is not null then
    perform texting.move(array(
      select id from public.communication_logs where phone = outside and channel = 'sms' and channel_tag = 'pending'
    ), team);
    return texting.reply(outside, team, 'Thank you. Your message has been sent to ' || team_name || '.',
      'confirmation');
  elsif home is null and asker is null and asked < 3 and not is_stop then
    update public.communication_logs set pending_attempts = asked + 1 where phone = outside and pending_routing;
    return texting.reply(outside, 'pending', case when asked > 0 then 'Sorry, we didn''t recognize that. ' else '' end
      || E'Which department would you like to reach? Reply with a number:\n' || choices, 'menu');
  end if;
  return null;
end $$;
revoke execute on function texting.receive, texting.reply, texting.move, texting.arrive, texting.readers from public;
grant execute on function texting.receive to service_role;
