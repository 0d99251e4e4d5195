-- What the telephone service tells the firm's server: the texts that come in, and what became of those that went out.

-- The texts that were taken, by the service's ids. The service brings each text once, and the server also asks it for those
-- that may be missing. The entry 'begun' tells when the server first did so: somebody else has answered older texts.
create table texting.taken (
  sid text primary key,
  taken_at timestamptz not null default now()
);
grant all on texting.taken to service_role;

-- Takes a text from outside once, and returns the router's answer.
create function texting.take(sid text, outside text, words text, media jsonb) returns text
language plpgsql set search_path = '' as $$
begin
  insert into texting.taken values (sid) on conflict do nothing;
  return case when found then texting.receive(outside, words, media) end;
end $$;

-- Which of these texts are missing, the oldest first.
create function texting.missing(texts jsonb) returns setof text
language sql stable set search_path = '' as $$
  select sid from jsonb_to_recordset(texts) as listed (sid text, sent_at timestamptz)
  where sent_at > (select taken_at from texting.taken where sid = 'begun')
    and not exists (select from texting.taken where taken.sid = listed.sid)
  order by sent_at
$$;

-- Tells a care team that the guardian didn't get this message.
create function texting.say_not_texted(message uuid) returns void
language sql set search_path = '' as $$
  insert into public.messages (thread_id, is_system, text)
  select thread_id, true, 'The guardian didn''t get this text. Call them instead.' from public.messages where id = message
$$;

-- Notes what became of a text or a call. False if there is no such record yet: the report can come before the transaction
-- has ended in which the text was sent.
create function texting.note_outcome(record uuid, sid text, outcome text) returns boolean
language plpgsql set search_path = '' as $$
declare is_lost constant boolean := outcome in ('undelivered', 'failed');
begin
  -- A late report changes nothing that is final.
  update public.communication_logs
  set twilio_sid = sid, status = case when status in ('delivered', 'undelivered', 'failed') then status else outcome end
  where id = record;
  if found then
    return true;
  end if;
  perform from public.guardian_authorizations where id = record for no key update;
  if found then
    update public.guardian_authorizations set status = 'sms_failed'
    where id = record and status = 'pending' and is_lost;
    return true;
  end if;
  perform from chat.announced_messages where message_id = record;
  if not found then
    return false;
  end if;
  update chat.announced_messages set phone = null
  where message_id = record and phone is not null and is_lost;
  if found then
    perform texting.say_not_texted(record);
  end if;
  return true;
end $$;

revoke execute on function texting.take, texting.missing, texting.say_not_texted, texting.note_outcome from public;
grant execute on function texting.take, texting.missing, texting.say_not_texted, texting.note_outcome to service_role;
